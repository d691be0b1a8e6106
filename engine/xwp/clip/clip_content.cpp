/*
 * Copies a range of text or a set of frames out of a document, with what their characters refer to
 * by id. The text constructor trims and copies the cells, takes sections, list numbers and plain
 * text from them, and then lets a Copier add frames, notes, fields and bookmarks, also from nested
 * text. copyHeaders does the same for the headers of copied sections. snapshotTables runs last,
 * because it copies the source's pools and goes through what was gathered. m_firstHead describes
 * paragraph 0 of the text, m_text.heads[i] paragraph i + 1.
 */
#include "engine/xwp/clip/clip_content.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>

#include "engine/image/bitmap/picture_source.h"
#include "engine/xwp/clip/carried_marks.h"
#include "engine/xwp/clip/legible_text.h"
#include "engine/xwp/clip/plain_clip.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

bool HasTabs(const std::u16string& text) { return text.find(u'\t') != std::u16string::npos; }

using SourcePictures = std::unordered_map<int32_t, PictureSource*>;

// The sets remember what was met across calls, so one instance has to serve a whole text: a field
// may start in one line of a frame and end in another, which are separate calls.
class Copier {
public:
    Copier(CWpDocument& source, SourcePictures& pictures) : m_source(source), m_pictures(pictures) {}

    void addFrame(const CFrame& frame, TextFragment& fragment) {
        if (!m_frames.insert(frame.getId()).second) return;
        // Refers to the frame itself, not to its place in the list, so it stays valid when nested
        // frames make the list grow.
        CFrame& copy = *fragment.frames.emplace_back(frame.clone()).frame;
        forEachPartOf(copy, [&](CFrame& part) {
            part.m_pPage = nullptr;
            if (CPictureFrame* picture = AsPictureFrame(&part)) takePicture(*picture);
            if (const CField* link = m_source.m_FieldList->findFrameHyperlink(part.getId())) {
                fragment.fields.push_back(link->cloneField());
            }
            // The copied lines still hold ids of the source, so what they refer to is looked up
            // there. It lands in the same fragment, beside this frame.
            for (CLine* line = part.getLineList() ? part.getLineList()->getFirst() : nullptr; line;
                 line = line->getNextInList()) {
                addObjects(line->m_Chars, fragment);
            }
        });
    }

    void addObjects(const CTextCharArray& cells, TextFragment& fragment) {
        for (const CTextChar& cell : cells) {
            if (const CFrame* frame = cell.getAnchoredFrame(&m_source)) {
                addFrame(*frame, fragment);
            } else if (IsNoteReference(cell)) {
                addNote(cell, fragment);
            } else if (GetFieldSubKind(cell) & kFieldEnd) {
                // Fields and bookmarks are added at their end, and only if the start was met. One
                // that begins before the range would have only half of its marks.
                const CField* field = m_source.m_FieldList->findById(cell.code);
                if (field && m_open.contains({CharKind::field, cell.code}))
                    fragment.fields.push_back(field->cloneField());
            } else if (cell.getKind() == CharKind::bookmark && (cell.getSubKind() & kBookmarkEnd)) {
                const CBookmark* bookmark = m_source.m_BookmarkList->findById(cell.code);
                if (bookmark && m_open.contains({CharKind::bookmark, cell.code}))
                    fragment.bookmarks.push_back(*bookmark);
            } else if (!IsPlainTextCharacter(cell)) {
                m_open.insert({cell.getKind(), cell.code});
            }
        }
    }

private:
    // The picture sources of a file are destroyed with its document.
    void takePicture(CPictureFrame& picture) {
        PictureSource* source = picture.getPictureSource();
        if (!source || picture.ownsPictureSource()) return;
        m_pictures[picture.getId()] = source;
        if (std::shared_ptr<PictureSource> copy = source->copyOutOfDocument())
            return picture.setPictureSource(std::move(copy));
        // Read before setImage replaces the picture, and set again after it.
        const ImageAttributes look = picture.getShownAttr();
        picture.setImage(m_source.m_ImagePool->addImage(picture.getEncodedData()));
        picture.setPictureAttr(look);
    }

    void addNote(const CTextChar& reference, TextFragment& fragment) {
        // Each reference gets an entry, even without a valid range or when its text was copied
        // before. The text is then empty, but entries and references stay in step.
        NoteText note;
        const CRange range = getNoteRange(m_source, reference);
        if (range.isValid() && m_notes.insert(range.start.line).second) {
            note.firstHead = ParagraphHead(*range.start.line);
            note.text = copyCells(range);
            addObjects(note.text.cells, note.text);
        }
        fragment.notes.push_back(std::move(note));
    }

    CWpDocument& m_source;
    SourcePictures& m_pictures;
    std::set<int32_t> m_frames;
    std::set<const CLine*> m_notes;
    std::set<std::pair<CharKind, int32_t>> m_open;  // the start marks met
};

CTextCharArray WithoutLabels(const CTextCharArray& cells) {
    CTextCharArray rest;
    for (const CTextChar& cell : cells)
        if (!IsListLabelChar(cell)) rest.add(cell);
    return rest;
}

}  // namespace

// Extends the range by the marks beside it, which belong to the first and the last character.
static CRange WithOuterMarks(CRange range) {
    // A selected word lies between the marks of a bookmark around it. Without this step Copier
    // would meet neither mark and leave the bookmark out.
    const auto isMark = [](const CTextChar* cell, BookmarkSubKind end) {
        return cell && cell->getKind() == CharKind::bookmark && (cell->getSubKind() & end);
    };
    while (isMark(range.start.getCharAround(Side::before), kBookmarkStart)) range.start.moveBack();
    while (isMark(range.end.getCharAround(Side::after), kBookmarkEnd)) range.end.moveForward();
    return range;
}

// A selection to the start of an item ends behind its label, which stays with the item's text.
static CRange WithoutLastLabel(CRange range) {
    CLine& last = *range.end.line->getParaFirstLine();
    // Only when the range began in an earlier paragraph; within one item the end could fall before
    // the start.
    if (&last != range.start.line->getParaFirstLine() && isAtTextStart(range.end))
        range.end = getLabelRange(last).start;
    return range;
}

// A part of a text that was deleted or inserted while changes were tracked has marks of its own for that.
static TextFragment CopyText(const CWpDocument& source, const CRange& range, std::span<const int32_t> left) {
    TextFragment text = copyCells(range);
    // The range may begin inside these changes, so their start marks go in front. followChange
    // keeps the list current, and what is still open after the last cell gets an end mark below.
    std::vector<CTextChar> open = findChangesAround(source, range.start);
    CTextCharArray cells;
    for (const CTextChar& start : open) cells.add(start);
    for (const CTextChar& cell : text.cells) {
        followChange(source, cell, open);
        // Copier finds frames through their anchors, so dropping those named in left keeps the
        // frames out too.
        if (cell.getKind() != CharKind::anchor || std::ranges::find(left, cell.code) == left.end())
            cells.add(cell);
    }
    // From the back, so that the change opened last is closed first.
    for (; !open.empty(); open.pop_back()) {
        cells.add(open.back());
        cells.getLast()->setSubKind(kBookmarkEnd);
    }
    // One that ends or begins beside the range has nothing in it.
    for (int32_t i = cells.getCount() - 1; i > 0; --i) {
        const CTextChar &start = *cells.getAt(i - 1), &end = *cells.getAt(i);
        if (end.code != start.code || !isTrackedChange(source, end) || !isTrackedChange(source, start))
            continue;
        if ((start.getSubKind() & kBookmarkStart) && (end.getSubKind() & kBookmarkEnd)) {
            // The pair is at i - 1 and i, so the second removal is one place lower. Going
            // backwards keeps the cells still to be checked in place.
            cells.removeAt(i);
            cells.removeAt(--i);
        }
    }
    text.cells = std::move(cells);
    return text;
}

// Leaves the paragraphs without sections, and without the break that a continuous one makes of the mark
// before it. A new page or column remains one.
void CClipContent::takeSections(const CRange& range) {
    const auto take = [&](size_t paragraph, ParagraphHead& head) {
        if (head.section) m_sections.push_back({paragraph, head.section->kind, head.section});
        head.takeSectionOf({});
    };
    const bool beginsParagraph = isAtTextStart(range.start);
    take(0, m_firstHead);
    // The first head loses its section in either case, but that is kept only if the range starts
    // with the paragraph.
    if (!beginsParagraph) m_sections.clear();
    size_t paragraph = 0;
    for (CTextChar& cell : m_text.cells) {
        // The first break ends paragraph 0 and leads to heads[0], which is paragraph 1. Breaks
        // beyond the last head are passed over.
        if (!IsLineBreakChar(cell) || paragraph == m_text.heads.size()) continue;
        ParagraphHead& head = m_text.heads[paragraph++];
        // Has to come before take, which empties head.section.
        if (head.section && head.section->kind == BreakKind::continuous && IsColumnBreakChar(cell))
            cell.setSubKind(0);
        take(paragraph, head);
    }
    // The last one ends with the text. The only one of a document is its paper, which does not go along.
    const CLocation end = ToEditablePlace(range.end);
    // The final break of a text may lie just outside the range, so the end counts as reached when
    // that break comes next.
    const CTextChar* next = end.getCharAround(Side::after);
    const bool reachesEnd = next && IsLineBreakChar(*next) && EndsText(*end.line);
    const bool isOnlyOne = m_sections.size() == 1 && m_sections[0].paragraph == 0 &&
                           !range.start.line->getParaFirstLine()->getPrevLine();
    // Only the format is dropped. The entry stays with its paragraph and kind.
    if (!m_sections.empty() && (!reachesEnd || isOnlyOne)) m_sections.back().format = nullptr;
    for (ClipSection& section : m_sections) {
        // Runs parallel to m_sections, with null where a format was dropped. It keeps the source's
        // own objects, while the clip changes the copies made below.
        m_sourceSections.push_back(section.format);
        if (!section.format) continue;
        section.format = std::make_shared<CSectionBreak>(*section.format);
        section.format->masterPage = section.format->firstMasterPage = 0;
    }
}

void CClipContent::noteListStarts(CWpDocument& source, const CRange& range) {
    // 0 counts as known, so paragraphs with that id give no entry. Any other list is judged by its
    // first paragraph in the range: copying items 3 to 5 notes the numbers of item 3. If that
    // paragraph has level 0, the list gets no entry.
    std::set<int32_t> known{0};
    ItemNumbers numbers(source);
    for (const CLine* first : getParagraphs(range))
        if (known.insert(first->m_nBulletId).second && first->m_nLevel > 0)
            m_listStarts[first->m_nBulletId] = {first->m_nLevel, numbers.of(*first)};
}

// The last paragraph of a web page has no space below itself. Where it is copied to, it has as much as above.
static int32_t FormatOfLast(CWpDocument& source, const CRange& range, int32_t format) {
    if (!IsWebType(source.m_nTypeCode) || range.end.line->getParaLastLine()->getNextLine()) return format;
    CParaAttr attr = source.m_ParaAttrPool.get(format);
    // With 200 above and 0 below it gets 200 below. This may add a format to the source's pool, so
    // it has to run before snapshotTables copies the pool.
    attr.spaceAfter = std::max(attr.spaceAfter, attr.spaceBefore);
    return source.m_ParaAttrPool.findOrAdd(attr);
}

// What the paragraphs before and behind a text have of the gaps there. At the ends of a web page, where each
// has half of its gaps, the other half is missing: the gap is as wide as that on the paragraph's other side.
static ParagraphGap SpacesAround(const CWpDocument& source, const CRange& range) {
    CLine &first = *range.start.line->getParaFirstLine(), &last = *range.end.line->getParaFirstLine();
    const CLine &endOfFirst = *first.getParaLastLine(), &endOfLast = *last.getParaLastLine();
    const CLine *before = first.getPrevLine(), *behind = endOfLast.getNextLine();
    const auto missingHalf = [&](const CLine* upper, const CLine* lower, int32_t own) {
        if (!upper || !lower || !IsWebType(source.m_nTypeCode)) return 0;
        // With 100 below the first paragraph and 100 above the second, their gap is 200. If the
        // first has 100 above itself, another 100 is missing there.
        return std::max(getSpaceBelow(source, *upper) + getSpaceAbove(source, *lower) - own, 0);
    };
    const int32_t above = getSpaceAbove(source, first),
                  below = std::max(getSpaceBelow(source, endOfLast), getSpaceAbove(source, last));
    return {
        before ? getSpaceBelow(source, *before) : missingHalf(&endOfFirst, endOfFirst.getNextLine(), above),
        behind ? getSpaceAbove(source, *behind) : missingHalf(last.getPrevLine(), &last, below)};
}

// Copied cells are in no page.
static uint32_t UsualTextColor(CWpDocument& source, const CPage* page) {
    // Without a page the one with the caret decides.
    if (!page && source.m_Caret->isInText()) page = source.m_Caret->getLine()->getPage();
    return source.m_bSlides ? NewTextColorOn(source, page) : 0;
}

template <typename Place>
static std::optional<uint32_t> ColorBehind(CWpDocument& source, const Place& place) {
    return source.m_bSlides ? std::nullopt : std::optional(getColorBehind(source, place));
}

// The range is trimmed from the inside out: first the label at its end, then emptied fields, and
// last the outer marks, which have to be looked for beside the final ends. If whole is given, its
// tables are shared instead of copied again.
CClipContent::CClipContent(CWpDocument& source, const CRange& range, const CClipContent* whole,
                           std::span<const int32_t> left)
    : m_colorBehind(ColorBehind(source, *range.start.line)),
      m_isFromSlides(source.m_bSlides),
      m_usualTextColor(UsualTextColor(source, range.start.line->getPage())),
      m_addsSpaces(source.m_bAddsSpaces),
      m_spacesAround(SpacesAround(source, range)),
      m_firstHead(*range.start.line->getParaFirstLine()),
      m_text(CopyText(source, WithOuterMarks(withEmptiedFields(WithoutLastLabel(range))), left)),
      m_tables(whole ? whole->m_tables : nullptr) {
    // Without a break in the text the first paragraph is also the last.
    int32_t& formatOfLast = (m_text.heads.empty() ? m_firstHead : m_text.heads.back()).paraAttr;
    formatOfLast = FormatOfLast(source, range, formatOfLast);
    takeSections(range);
    noteListStarts(source, range);
    if (source.m_bSlides) {
        int level = m_firstHead.level;
        for (const ParagraphHead& head : m_text.heads) level = std::max<int>(level, head.level);
        // One entry for each level from 0 to the deepest, so that a level is its index.
        for (int each = 0; each <= level; ++each)
            m_levels.push_back(formatOfLevel(source, *range.start.line->getFrame(), each));
    }
    // What the user selects begins behind the label of its first item.
    const auto text = std::ranges::find_if(m_text.cells, IsPlainTextCharacter);
    CTextCharArray label;
    if (text != m_text.cells.end() && !IsListLabelChar(*text))
        label = copyCells(getLabelRange(*range.start.line->getParaFirstLine())).cells;
    // The plain text gets the label only if the selection starts with the item and goes past its
    // end. Of an item "1. Milk", the word alone gives "Milk"; selecting on into the next item puts
    // the number in front. The cells get the label in both cases.
    const bool isWholeItem = isAtTextStart(range.start) && std::ranges::any_of(m_text.cells, IsLineBreakChar);
    const std::u16string ownLabel = isWholeItem ? toPlainClip(source, label) : std::u16string();
    m_plainText = ownLabel + toPlainClip(source, m_text.cells);
    if (HasTabs(m_plainText))
        m_textForSheet = ownLabel + toPlainClip(source, m_text.cells, ClipTabs::ofColumns);
    if (!label.isEmpty() || std::ranges::any_of(m_text.cells, IsListLabelChar))
        m_textForList = toPlainClip(source, WithoutLabels(m_text.cells));
    // Comes after the plain texts, which have ownLabel already and would show it twice, and before
    // Copier, which then sees the label's characters too.
    m_text.cells.insertAllAt(0, label);
    Copier(source, m_sourcePictures).addObjects(m_text.cells, m_text);
    copyHeaders(source);
    snapshotTables(source);
}

// Sections that share one in the source share its copy, which the clip owns.
void CClipContent::copyHeaders(CWpDocument& source) {
    std::map<const CFrame*, CFrame*> copies;
    for (const ClipSection& section : m_sections) {
        if (!section.format || !section.format->furniture) continue;
        for (std::shared_ptr<CFrame>* header : getHeadersOf(*section.format->furniture)) {
            // A slot in the map, null when a header is met for the first time. Filling it lets the
            // next section with that header find the copy.
            CFrame*& copy = copies[header->get()];
            if (!copy) {
                TextFragment& text = m_headers.emplace_back();
                text.cells.add(CTextChar::make((*header)->getId(), 0, CharKind::anchor, 0));
                Copier(source, m_sourcePictures).addFrame(**header, text);
                // addFrame enters the header before anything nested in it, so it is the front one.
                // The section then points to it without owning it, so it must not be used after
                // m_headers is gone.
                copy = text.frames.front().frame.get();
            }
            *header = {std::shared_ptr<CFrame>(), copy};
        }
    }
}

CClipContent::CClipContent(CWpDocument& source, std::span<const CFrame* const> frames, Kind kind)
    : m_kind(kind),
      m_colorBehind(ColorBehind(source, static_cast<const CPage*>(nullptr))),
      m_isFromSlides(source.m_bSlides),
      m_usualTextColor(UsualTextColor(source, frames.empty() ? nullptr : frames.front()->m_pPage)),
      m_addsSpaces(source.m_bAddsSpaces) {
    const CLine* line =
        frames.empty() || !frames.front()->isInline() ? nullptr : frames.front()->m_pAnchorLine;
    // A first frame within a line brings the format of its paragraph; any other leaves the
    // default.
    if (line) m_firstHead.paraAttr = line->m_nParaAttr;
    Copier copier(source, m_sourcePictures);
    for (const CFrame* frame : frames) {
        m_text.cells.add(CTextChar::make(frame->getId(), 0, CharKind::anchor, 0));
        copier.addFrame(*frame, m_text);
    }
    const auto textOf = [&](const CFrame& frame, ClipTabs tabs) {
        std::u16string text = toPlainClip(source, frame, tabs);
        // Cuts off one closing line end, so that pasted text doesn't bring an empty line.
        if (text.ends_with(u"\r\n")) text.resize(text.size() - 2);
        return text;
    };
    if (frames.size() == 1) m_plainText = textOf(*frames.front(), ClipTabs::ofCells);
    if (HasTabs(m_plainText)) m_textForSheet = textOf(*frames.front(), ClipTabs::ofColumns);
    snapshotTables(source);
}

CClipContent::~CClipContent() = default;

void CClipContent::snapshotTables(const CWpDocument& source) {
    if (!m_tables)
        m_tables = std::make_shared<const Tables>(
            source.m_CharAttrPool, source.m_ParaAttrPool, *source.m_FontTable, *source.m_StyleList,
            source.m_Numbering ? *source.m_Numbering : CNumberingTable());
    if (source.m_Editor) m_sourceLife = source.m_Editor->m_DocumentLife;
    copyMarks(source, m_text);
    for (const TextFragment& header : m_headers) copyMarks(source, header);
}

void CClipContent::copyMarks(const CWpDocument& source, const TextFragment& text) {
    const auto* carrier = dynamic_cast<const MarkCarrier*>(source.m_pDocFilter.get());
    if (!carrier) return;
    const auto copyIn = [&](const CTextCharArray& cells) {
        // Many cells can bear the same id, but it is stored once. A mark that can't be copied
        // gives null and gets no entry.
        for (const CTextChar& cell : cells)
            if (isFileMark(cell) && !m_marks.contains(cell.code))
                if (auto mark = carrier->copyMark(cell.code)) m_marks[cell.code] = std::move(mark);
    };
    copyIn(text.cells);
    for (const NoteText& note : text.notes) copyMarks(source, note.text);
    for (const auto& [frame, below] : text.frames)
        forEachPartOf(*frame, [&](const CFrame& part) {
            for (const CLine* line = part.getFirstLine(); line; line = line->getNextInList())
                copyIn(line->m_Chars);
        });
}

bool CClipContent::isFrom(const CWpDocument& document) const {
    // Compares the lives of documents, not their addresses, which a later document could have
    // again. Once the source's life has ended, lock() gives null.
    return document.m_Editor && m_sourceLife.lock() == document.m_Editor->m_DocumentLife;
}

bool CClipContent::hasTable() const {
    // Tables nested in other frames count, since addFrame puts them into the same list. Those in
    // notes and headers don't, as these have fragments of their own.
    return std::ranges::any_of(m_text.frames,
                               [](const auto& held) { return held.frame->getTable() != nullptr; });
}

}  // namespace kx
