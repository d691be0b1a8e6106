#include "engine/xwp/clip/clip_content.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>

#include "engine/image/bitmap/picture_source.h"
#include "engine/xwp/clip/carried_marks.h"
#include "engine/xwp/clip/text_on_paper.h"
#include "engine/xwp/compose/plain_characters.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/accepted_changes.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/note_texts.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/table/table_build.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

namespace {

// A frame, its members and its cells: all that a clone of it contains.
template <typename Visit>
void ForEachPart(CFrame& frame, Visit visit) {
    visit(frame);
    if (const CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) ForEachPart(member, visit);
    } else if (const CTable* table = frame.getTable()) {
        for (CFrame* cell : table->getCellFrames()) ForEachPart(*cell, visit);
    }
}

// ---- Out of the source

using SourcePictures = std::unordered_map<int32_t, PictureSource*>;

class Copier {
public:
    Copier(CWpDocument& source, SourcePictures& pictures) : m_source(source), m_pictures(pictures) {}

    void addFrame(const CFrame& frame, TextFragment& fragment) {
        if (!m_frames.insert(frame.getId()).second) return;
        CFrame& copy = *fragment.frames.emplace_back(frame.clone()).frame;
        ForEachPart(copy, [&](CFrame& part) {
            part.m_pPage = nullptr;
            if (CPictureFrame* picture = AsPictureFrame(&part)) takePicture(*picture);
            if (const CField* link = m_source.m_FieldList->findFrameHyperlink(part.getId())) {
                fragment.fields.push_back(link->cloneField());
            }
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
        const ImageAttributes look = picture.getShownAttr();
        picture.setImage(m_source.m_ImagePool->addImage(picture.getEncodedData()));
        picture.setPictureAttr(look);
    }

    void addNote(const CTextChar& reference, TextFragment& fragment) {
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

void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                     bool inCell);

void AppendPlainText(const CWpDocument& document, const CFrame& frame, std::u16string& text, bool inCell) {
    if (const CTable* table = frame.getTable(); table && !inCell) {
        for (const auto& row : table->getRowFrames()) {
            if (!row.empty() && row.front() != table->getFirstCell()->getFrame()) text += u"\r\n";
            for (const CFrame* cell : row) {
                if (cell != row.front()) text += u'\t';
                AppendPlainText(document, *cell, text, true);
                // Its paragraphs are separated, not ended, by a blank.
                if (text.ends_with(u' ')) text.pop_back();
            }
        }
    }
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        AppendPlainText(document, line->m_Chars, text, inCell);
    }
}

void AppendPlainText(const CWpDocument& document, const CTextCharArray& cells, std::u16string& text,
                     bool inCell) {
    PlainCharacters characters(document);
    for (const CTextChar& cell : cells) {
        if (IsDeleted(cell)) continue;
        const CFrame* frame = cell.getAnchoredFrame(&document);
        if (frame && frame->getTable() && inCell) {
            for (const CFrame* held : frame->getTable()->getCellFrames())
                AppendPlainText(document, *held, text, true);
        } else if (frame && frame->getTable()) {
            AppendPlainText(document, *frame, text, false);
        } else if (IsLineEndChar(cell)) {
            text += inCell ? u" " : u"\r\n";
        } else if (frame || cell.getKind() == CharKind::note) {
            text += u' ';
        } else {
            text += characters.read(nullptr, cell);
        }
    }
}

CTextCharArray WithoutLabels(const CTextCharArray& cells) {
    CTextCharArray rest;
    for (const CTextChar& cell : cells)
        if (!IsListLabelChar(cell)) rest.add(cell);
    return rest;
}

}  // namespace

// Extends the range by the marks beside it, which belong to the first and the last character.
static CRange WithOuterMarks(CRange range) {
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
    if (&last != range.start.line->getParaFirstLine() && isAtTextStart(range.end))
        range.end = getLabelRange(last).start;
    return range;
}

// A part of a text that was deleted or inserted while changes were tracked has marks of its own for that.
static TextFragment CopyText(const CWpDocument& source, const CRange& range) {
    TextFragment text = copyCells(range);
    std::vector<CTextChar> open = findChangesAround(source, range.start);
    CTextCharArray cells;
    for (const CTextChar& start : open) cells.add(start);
    for (const CTextChar& cell : text.cells) followChange(source, cell, open);
    cells.append(std::move(text.cells));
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
    if (!beginsParagraph) m_sections.clear();
    size_t paragraph = 0;
    for (CTextChar& cell : m_text.cells) {
        if (!IsLineBreakChar(cell) || paragraph == m_text.heads.size()) continue;
        ParagraphHead& head = m_text.heads[paragraph++];
        if (head.section && head.section->kind == BreakKind::continuous && IsColumnBreakChar(cell))
            cell.setSubKind(0);
        take(paragraph, head);
    }
    // The last one ends with the text. The only one of a document is its paper, which does not go along.
    const CLocation end = ToEditablePlace(range.end);
    const CTextChar* next = end.getCharAround(Side::after);
    const bool reachesEnd = next && IsLineBreakChar(*next) && EndsText(*end.line);
    const bool isOnlyOne = m_sections.size() == 1 && m_sections[0].paragraph == 0 &&
                           !range.start.line->getParaFirstLine()->getPrevLine();
    if (!m_sections.empty() && (!reachesEnd || isOnlyOne)) m_sections.back().format = nullptr;
    for (ClipSection& section : m_sections) {
        m_sourceSections.push_back(section.format);
        if (!section.format) continue;
        section.format = std::make_shared<CSectionBreak>(*section.format);
        section.format->masterPage = section.format->firstMasterPage = 0;
    }
}

void CClipContent::noteListStarts(CWpDocument& source, const CRange& range) {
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
        return std::max(getSpaceBelow(source, *upper) + getSpaceAbove(source, *lower) - own, 0);
    };
    const int32_t above = getSpaceAbove(source, first),
                  below = std::max(getSpaceBelow(source, endOfLast), getSpaceAbove(source, last));
    return {
        before ? getSpaceBelow(source, *before) : missingHalf(&endOfFirst, endOfFirst.getNextLine(), above),
        behind ? getSpaceAbove(source, *behind) : missingHalf(last.getPrevLine(), &last, below)};
}

CClipContent::CClipContent(CWpDocument& source, const CRange& range, const CClipContent* whole)
    : m_isFromWhite(!source.m_bSlides && isOnWhite(source, *range.start.line)),
      m_isFromSlides(source.m_bSlides),
      m_addsSpaces(source.m_bAddsSpaces),
      m_spacesAround(SpacesAround(source, range)),
      m_firstHead(*range.start.line->getParaFirstLine()),
      m_text(CopyText(source, WithOuterMarks(withEmptiedFields(WithoutLastLabel(range))))),
      m_tables(whole ? whole->m_tables : nullptr) {
    int32_t& formatOfLast = (m_text.heads.empty() ? m_firstHead : m_text.heads.back()).paraAttr;
    formatOfLast = FormatOfLast(source, range, formatOfLast);
    takeSections(range);
    noteListStarts(source, range);
    if (source.m_bSlides) {
        int level = m_firstHead.level;
        for (const ParagraphHead& head : m_text.heads) level = std::max<int>(level, head.level);
        for (int each = 0; each <= level; ++each)
            m_levels.push_back(formatOfLevel(source, *range.start.line->getFrame(), each));
    }
    // What the user selects begins behind the label of its first item.
    const auto text = std::ranges::find_if(m_text.cells, IsPlainTextCharacter);
    CTextCharArray label;
    if (text != m_text.cells.end() && !IsListLabelChar(*text))
        label = copyCells(getLabelRange(*range.start.line->getParaFirstLine())).cells;
    const bool isWholeItem = isAtTextStart(range.start) && std::ranges::any_of(m_text.cells, IsLineBreakChar);
    if (isWholeItem) AppendPlainText(source, label, m_plainText, false);
    AppendPlainText(source, m_text.cells, m_plainText, false);
    if (!label.isEmpty() || std::ranges::any_of(m_text.cells, IsListLabelChar))
        AppendPlainText(source, WithoutLabels(m_text.cells), m_textForList.emplace(), false);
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
            CFrame*& copy = copies[header->get()];
            if (!copy) {
                TextFragment& text = m_headers.emplace_back();
                text.cells.add(CTextChar::make((*header)->getId(), 0, CharKind::anchor, 0));
                Copier(source, m_sourcePictures).addFrame(**header, text);
                copy = text.frames.front().frame.get();
            }
            *header = {std::shared_ptr<CFrame>(), copy};
        }
    }
}

CClipContent::CClipContent(CWpDocument& source, std::span<const CFrame* const> frames, Kind kind)
    : m_kind(kind),
      m_isFromWhite(!source.m_bSlides && isWhitePage(source, nullptr)),
      m_isFromSlides(source.m_bSlides),
      m_addsSpaces(source.m_bAddsSpaces) {
    Copier copier(source, m_sourcePictures);
    for (const CFrame* frame : frames) {
        m_text.cells.add(CTextChar::make(frame->getId(), 0, CharKind::anchor, 0));
        copier.addFrame(*frame, m_text);
    }
    if (frames.size() == 1) AppendPlainText(source, *frames.front(), m_plainText, false);
    if (m_plainText.ends_with(u"\r\n")) m_plainText.resize(m_plainText.size() - 2);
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

static bool IsFileMark(const CTextChar& cell) {
    return cell.getKind() == CharKind::bookmark && cell.code < 0;
}

void CClipContent::copyMarks(const CWpDocument& source, const TextFragment& text) {
    const auto* carrier = dynamic_cast<const MarkCarrier*>(source.m_pDocFilter.get());
    if (!carrier) return;
    const auto copyIn = [&](const CTextCharArray& cells) {
        for (const CTextChar& cell : cells)
            if (IsFileMark(cell) && !m_marks.contains(cell.code))
                if (auto mark = carrier->copyMark(cell.code)) m_marks[cell.code] = std::move(mark);
    };
    copyIn(text.cells);
    for (const NoteText& note : text.notes) copyMarks(source, note.text);
    for (const auto& [frame, below] : text.frames)
        ForEachPart(*frame, [&](const CFrame& part) {
            for (const CLine* line = part.getFirstLine(); line; line = line->getNextInList())
                copyIn(line->m_Chars);
        });
}

bool CClipContent::isFrom(const CWpDocument& document) const {
    return document.m_Editor && m_sourceLife.lock() == document.m_Editor->m_DocumentLife;
}

// ---- Into the target

class CClipContent::Importer {
public:
    Importer(const CClipContent& clip, CWpDocument& target)
        : m_clip(clip),
          m_target(target),
          m_isSameFile(clip.isFrom(target)),
          m_nLastFieldId(target.m_FieldList->getMaxId()) {}

    ParagraphHead head(ParagraphHead source) {
        if (m_isSameFile) return source;
        CParaAttr format = m_clip.m_tables->paraAttrs.get(source.paraAttr);
        // A file has one distance for all its text.
        if (!m_target.m_bSlides) format.defaultTab = m_target.m_ParaAttrPool.m_Default.defaultTab;
        source.paraAttr = m_target.m_ParaAttrPool.findOrAdd(format);
        source.styleId = std::max(style(source.styleId), 1);
        source.bulletId = list(source.bulletId);
        return source;
    }

    LevelFormat level(const LevelFormat& source) {
        LevelFormat copy{look(source.letters), look(source.bullet), source.paragraph, list(source.listId)};
        if (copy.paragraph == LevelFormat::kUnknown) return copy;
        ParagraphHead paragraph;
        paragraph.paraAttr = source.paragraph;
        copy.paragraph = head(paragraph).paraAttr;
        return copy;
    }

    int32_t look(int32_t index) {
        if (m_isSameFile) return index;
        const auto [known, isNew] = m_looks.try_emplace(index);
        if (isNew) {
            CCharAttr attr = m_clip.m_tables->charAttrs.get(index);
            attr.fontIdFar = font(attr.fontIdFar);
            attr.fontIdLatin = font(attr.fontIdLatin);
            attr.styleId = style(attr.styleId);
            known->second = m_target.m_CharAttrPool.findOrAdd(attr);
        }
        return known->second;
    }

    // The paragraphs of a text stand as far apart as they did, whether their spaces add up here or not.
    void keepGaps(std::span<int32_t* const> formats, ParagraphGap around = {}) {
        if (m_clip.m_addsSpaces == m_target.m_bAddsSpaces) return;
        std::vector<CParaAttr> attrs;
        for (const int32_t* format : formats) attrs.push_back(m_target.m_ParaAttrPool.get(*format));
        for (size_t i = 0; i <= attrs.size(); ++i) {
            int32_t& below = i > 0 ? attrs[i - 1].spaceAfter : around.below;
            int32_t& above = i < attrs.size() ? attrs[i].spaceBefore : around.above;
            const ParagraphGap gap = convertGap({below, above}, m_target.m_bAddsSpaces);
            below = gap.below;
            above = gap.above;
        }
        for (size_t i = 0; i < attrs.size(); ++i) *formats[i] = m_target.m_ParaAttrPool.findOrAdd(attrs[i]);
    }

    void keepGaps(ParagraphHead& first, TextFragment& text, ParagraphGap around = {}) {
        std::vector<int32_t*> formats{&first.paraAttr};
        for (ParagraphHead& head : text.heads) formats.push_back(&head.paraAttr);
        keepGaps(formats, around);
    }

    TextFragment fragment(const TextFragment& source) {
        TextFragment copy;
        for (const auto& [frame, below] : source.frames) {
            ForEachPart(*frame,
                        [&](const CFrame& part) { m_frameIds[part.getId()] = m_target.newFrameId(); });
        }
        for (const auto& field : source.fields) copy.fields.push_back(this->field(*field));
        for (const CBookmark& bookmark : source.bookmarks) addBookmark(bookmark, copy);
        // They are put back from the last to the first.
        for (const auto& [frame, below] : source.frames)
            copy.frames.emplace(copy.frames.begin(), this->frame(*frame));
        for (const ParagraphHead& paragraph : source.heads) copy.heads.push_back(head(paragraph));
        for (const NoteText& note : source.notes) {
            copy.notes.push_back({head(note.firstHead), fragment(note.text)});
            keepGaps(copy.notes.back().firstHead, copy.notes.back().text);
        }
        copy.cells = cells(source.cells);
        return copy;
    }

    // For a header or footer of the clip. Those with the same text have one link.
    std::shared_ptr<CFrame> header(const CFrame& source) {
        std::shared_ptr<CFrame>& known = m_headers[&source];
        if (known) return known;
        const auto own = std::ranges::find_if(m_clip.m_headers, [&](const TextFragment& each) {
            return each.frames.front().frame.get() == &source;
        });
        TextFragment copy = fragment(*own);
        ParagraphHead none;
        acceptChanges(m_target, none, copy);
        std::unique_ptr<CFrame> header = std::move(copy.frames.back().frame);
        copy.frames.pop_back();
        copy.cells = {};
        if (const int32_t link = source.m_nLinkId; link != 0)
            header->m_nLinkId = m_headerLinks.try_emplace(link, header->getId()).first->second;
        putObjectsBack(m_target, copy, nullptr);
        for (CLine& line : *header->getLineList()) rebindAnchors(m_target, line);
        return known = ownWithObjects(m_target, std::move(header));
    }

private:
    // Two lists stay two, even if they look the same.
    int32_t list(int32_t id) {
        const CNumberingDef* source = m_clip.m_tables->numbering.getAt(id - 1);
        if (!source) return 0;
        const auto [known, isNew] = m_lists.try_emplace(id);
        if (!isNew) return known->second;
        if (!m_target.m_Numbering) m_target.m_Numbering = MakePart<CNumberingTable>();
        CNumberingTable& lists = *m_target.m_Numbering;
        CNumberingDef copy = adopted(*source);
        if (const auto start = m_clip.m_listStarts.find(id); start != m_clip.m_listStarts.end())
            copy.beginBelow(start->second.level, start->second.numbers);
        const auto isTaken = [&](int32_t other) {
            return std::ranges::any_of(m_lists, [&](const auto& each) { return each.second == other; });
        };
        int32_t own = 1;
        while (own <= lists.getCount() && (isTaken(own) || *lists.getAt(own - 1) != copy)) ++own;
        if (own > lists.getCount()) lists.append(copy);
        return m_lists[id] = own;
    }

    CNumberingDef adopted(CNumberingDef list) {
        for (CNumberingLevel& level : list.levels) {
            level.bulletPicture = m_target.m_ImagePool->adopt(level.bulletPicture);
            if (!level.bulletFont.isEmpty()) m_target.m_FontTable->addFontByName(level.bulletFont);
        }
        return list;
    }

    int32_t font(int32_t index) {
        const FontRecord* record = m_clip.m_tables->fonts.getFont(index);
        return record ? m_target.m_FontTable->addFont(*record) : 0;
    }

    int32_t style(int32_t id) {
        const CStyle* source = m_clip.m_tables->styles.findById(id);
        if (!source) return 0;
        if (const CStyle* known = m_target.m_StyleList->findByName(source->name)) return known->id;
        CStyle copy = *source;
        copy.charFormat = m_clip.m_tables->styles.resolveCharFormat(*source);
        copy.paraFormat = m_clip.m_tables->styles.resolveParaFormat(*source);
        copy.charFormat.attr.fontIdFar = font(copy.charFormat.attr.fontIdFar);
        copy.charFormat.attr.fontIdLatin = font(copy.charFormat.attr.fontIdLatin);
        copy.baseId = copy.nextId = 1;
        return m_target.m_StyleList->addStyle(copy);
    }

    std::unique_ptr<CField> field(const CField& source) {
        std::unique_ptr<CField> copy = source.cloneField();
        copy->m_nId = m_fieldIds[source.m_nId] = m_nLastFieldId = WrapAdd(m_nLastFieldId, 1);
        auto* link = dynamic_cast<CHyperlink*>(copy.get());
        if (link && link->m_nAnchorId != 0) link->m_nAnchorId = m_frameIds[link->m_nAnchorId];
        return copy;
    }

    void addBookmark(const CBookmark& source, TextFragment& copy) {
        CBookmarkList& bookmarks = *m_target.m_BookmarkList;
        if (bookmarks.findByName(source.m_strName)) return;
        const int32_t id = copy.bookmarks.emplace_back(bookmarks.create(source.m_strName)).m_nId;
        bookmarks.removeById(id);
        m_bookmarkIds[source.m_nId] = id;
    }

    // The marks of the file have negative ids, and their data stays with the document. What another document
    // can have gets an id of that. 0 for any other.
    int32_t idOfFileMark(const CTextChar& cell) {
        if (!IsFileMark(cell)) return 0;
        if (m_isSameFile) return cell.code;
        const auto mark = m_clip.m_marks.find(cell.code);
        if (mark == m_clip.m_marks.end()) return 0;
        const auto [known, isNew] = m_markIds.try_emplace(cell.code);
        if (isNew)
            known->second = mark->second->addTo(m_target, {[this](int32_t index) { return look(index); },
                                                           [this](int32_t id) { return style(id); }});
        return known->second;
    }
    // Finds the marks whose other end is there, too, or the deleted end of a paragraph that they tell of. A
    // tracked change that ends and begins again has one id.
    std::set<const CTextChar*> findWholeFileMarks(const CTextCharArray& cells) const {
        std::map<int32_t, const CTextChar*> open;
        std::set<const CTextChar*> whole;
        const CTextChar* before = nullptr;
        for (const CTextChar& cell : cells) {
            const CTextChar* last = std::exchange(before, &cell);
            if (last && IsLineBreakChar(cell) && IsDeleted(cell) && IsFileMark(*last)) whole.insert(last);
            if (!IsFileMark(cell)) continue;
            if (cell.getSubKind() & kBookmarkStart)
                open.emplace(cell.code, &cell);
            else if (const auto start = open.extract(cell.code))
                whole.insert({start.mapped(), &cell});
        }
        return whole;
    }

    // Marks whose object was not copied are dropped; the text of such a field becomes plain text.
    CTextCharArray cells(const CTextCharArray& source, bool keepsFileMarks = false) {
        CTextCharArray adopted, copy;
        for (CTextChar cell : source) {
            cell.attrIndex = look(cell.attrIndex);  // which also tells its kind
            adopted.add(cell);
        }
        const auto whole = keepsFileMarks ? std::set<const CTextChar*>() : findWholeFileMarks(adopted);
        int fieldDepth = 0, changeDepth = 0;
        for (const CTextChar& original : adopted) {
            CTextChar cell = original;
            if (m_isSameFile && whole.contains(&original) && isTrackedChange(m_target, cell))
                changeDepth += cell.getSubKind() & kBookmarkStart ? 1 : -1;
            // A part of a changed word comes without what the file says of the change.
            if (m_isSameFile && !keepsFileMarks && changeDepth == 0 && !IsLineBreakChar(cell)) {
                if (IsDeleted(cell) && IsPlainTextCharacter(cell)) continue;
                cell = withoutChange(m_target, cell);
            }
            const CharKind kind = cell.getKind();
            const uint8_t fieldPart = GetFieldSubKind(cell);
            if (fieldPart & kFieldText) {
                if (fieldDepth == 0) cell.setKindAndSubKind(CharKind::text, 0);
            } else if (const int32_t mark = idOfFileMark(cell);
                       mark != 0 && (keepsFileMarks || whole.contains(&original))) {
                cell.code = mark;
            } else if (kind != CharKind::text && kind != CharKind::note) {
                const auto& ids = kind == CharKind::anchor  ? m_frameIds
                                  : kind == CharKind::field ? m_fieldIds
                                                            : m_bookmarkIds;
                const auto id = ids.find(cell.code);
                if (id == ids.end()) continue;
                cell.code = id->second;
                fieldDepth += fieldPart & kFieldStart ? 1 : fieldPart & kFieldEnd ? -1 : 0;
            }
            copy.add(cell);
        }
        return copy;
    }

    void text(CLineList& lines, bool keepsFileMarks) {
        // One line for each paragraph keeps a field's cells together.
        for (CLine* line = lines.getFirst(); line; line = line->getNextInList()) {
            while (!line->m_bParaEnd && line->getNextInList()) {
                CLine& next = *line->getNextInList();
                line->m_Chars.append(next.m_Chars.splitOff(0));
                line->m_bParaEnd = next.m_bParaEnd;
                lines.remove(next);
            }
            line->m_Chars = cells(line->m_Chars, keepsFileMarks);
            head(ParagraphHead(*line)).applyTo(*line);
            line->m_bNeedsLayout = true;
            line->m_bPositionsValid = false;
        }
        std::vector<int32_t*> formats;
        for (CLine& line : lines) formats.push_back(&line.m_nParaAttr);
        keepGaps(formats);
    }

    // One piece of a cell that a page break has cut, if only this page is copied.
    void makeWhole(CTableCell& piece) {
        piece.m_nPieceKind = PieceKind::whole;
        piece.getFrame()->m_nLinkId = 0;
        CLineList& lines = *piece.getFrame()->getLineList();
        if (lines.isEmpty()) lines.append(std::make_unique<CLine>());
        lines.getFirst()->m_bParaStart = true;
        CLine& last = *lines.getLast();
        if (last.m_bParaEnd) return;
        last.m_bParaEnd = true;
        const CTextChar* before = last.getLastChar();
        const CTextChar mark =
            CTextChar::make(kParagraphMark, before ? before->attrIndex : 0, CharKind::text, 0);
        // Behind a line break, the mark would be an empty line, and the cell higher than its piece.
        if (before && before->getKind() == CharKind::text && before->code == kLineBreak)
            *last.m_Chars.getLast() = mark;
        else
            last.m_Chars.add(mark);
    }

    std::unique_ptr<CFrame> frame(const CFrame& source) {
        std::unique_ptr<CFrame> copy = source.clone();
        const bool isKept = m_isSameFile && m_target.m_pDocFilter &&
                            m_target.m_pDocFilter->noteCopy(getLastingId(source), m_frameIds[source.getId()]);
        ForEachPart(*copy, [&](CFrame& part) {
            const int32_t own = part.getId();
            part.setId(part.m_nOrderId = m_frameIds[own]);
            part.m_bLaidOut = false;
            if (!isKept) part.m_nEditFlags |= kNewFrame;
            if (CTable* table = part.getTable()) table->m_nId = m_target.newTableId();
            if (CLineList* lines = part.getLineList()) text(*lines, isKept);
            if (part.m_pCell && part.m_pCell->isPiece()) makeWhole(*part.m_pCell);
            if (CPictureFrame* picture = AsPictureFrame(&part)) putPicture(*picture, own);
        });
        return copy;
    }

    void putPicture(CPictureFrame& picture, int32_t sourceId) {
        const auto own = m_clip.m_sourcePictures.find(sourceId);
        if (m_isSameFile && own != m_clip.m_sourcePictures.end()) {
            picture.setPictureSource(own->second);
        } else if (picture.getImage()) {
            picture.setImage(m_target.m_ImagePool->adopt(picture.getImage()));
        }
    }

    const CClipContent& m_clip;
    CWpDocument& m_target;
    const bool m_isSameFile;
    std::unordered_map<int32_t, int32_t> m_markIds;  // in the target, by those in the clip
    int32_t m_nLastFieldId;
    std::unordered_map<int32_t, int32_t> m_looks;
    std::map<int32_t, int32_t> m_lists;
    std::map<int32_t, int32_t> m_frameIds;
    std::map<int32_t, int32_t> m_fieldIds;
    std::map<int32_t, int32_t> m_bookmarkIds;
    std::map<const CFrame*, std::shared_ptr<CFrame>> m_headers;  // in the target, by those in the clip
    std::map<int32_t, int32_t> m_headerLinks;
};

CClipContent::Imported CClipContent::importInto(CWpDocument& target) const {
    Importer importer(*this, target);
    Imported copy{importer.head(m_firstHead), importer.fragment(m_text), {}, {}};
    importer.keepGaps(copy.firstHead, copy.text, m_spacesAround);
    for (const LevelFormat& level : m_levels) copy.levels.push_back(importer.level(level));
    const bool isOwnText = isFrom(target);
    // Paragraphs may go with deleted text, so their heads lead to the sections.
    std::map<std::shared_ptr<CSectionBreak>, ClipSection> sections;
    for (size_t i = 0; i < m_sections.size(); ++i) {
        ClipSection section = m_sections[i];
        const std::shared_ptr<const CSectionBreak> own = isOwnText ? m_sourceSections[i].lock() : nullptr;
        if (section.format) section.format = std::make_shared<CSectionBreak>(own ? *own : *section.format);
        if (section.format && section.format->furniture && !own)
            for (std::shared_ptr<CFrame>* header : getHeadersOf(*section.format->furniture))
                *header = importer.header(**header);
        const auto mark = std::make_shared<CSectionBreak>();
        (section.paragraph == 0 ? copy.firstHead : copy.text.heads[section.paragraph - 1]).section = mark;
        sections[mark] = std::move(section);
    }
    if (!isOwnText) acceptChanges(target, copy.firstHead, copy.text);
    for (size_t i = 0; i <= copy.text.heads.size() && !sections.empty(); ++i) {
        ParagraphHead& head = i == 0 ? copy.firstHead : copy.text.heads[i - 1];
        const auto found = sections.find(std::exchange(head.section, nullptr));
        if (found == sections.end()) continue;
        found->second.paragraph = i;
        copy.sections.push_back(std::move(found->second));
    }
    return copy;
}

}  // namespace kx
