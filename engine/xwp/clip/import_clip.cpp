/*
 * Makes from a clip what can be inserted in a target document: a copy of its text, frames, fields,
 * notes and headers that refers to the target's tables instead of the clip's. importInto runs one
 * Importer, whose maps keep the target id for each id of the clip, so that references from
 * different places still meet. The order matters: frames, fields and bookmarks get ids before the
 * cells that point at them, since a mark whose id is in no map is dropped. Text of the same file
 * keeps its looks and paragraph formats, yet gets new frame and field ids. Sections are placed
 * last, when changes are accepted.
 */
#include "engine/xwp/clip/clip_content.h"

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
#include <utility>

#include "engine/xwp/clip/carried_marks.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/accepted_changes.h"
#include "engine/xwp/edit/text_splice.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frames_in.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/tracked_text.h"

namespace kx {

// Lives for one import, and the main text, the notes and the headers have to go through the same
// object. Two imports share no ids, so pasting a clip twice gives two separate sets of frames and
// fields.
class CClipContent::Importer {
public:
    Importer(const CClipContent& clip, CWpDocument& target)
        : m_clip(clip),
          m_target(target),
          m_isSameFile(clip.isFrom(target)),
          m_nLastFieldId(target.m_FieldList->getMaxId()) {}

    // In the same file the indices are valid already. Otherwise the format is read from the clip's
    // tables and found in or added to the target's pool.
    ParagraphHead head(ParagraphHead source) {
        if (m_isSameFile) return source;
        CParaAttr format = m_clip.m_tables->paraAttrs.get(source.paraAttr);
        // A file has one distance for all its text.
        if (!m_target.m_bSlides) format.defaultTab = m_target.m_ParaAttrPool.m_Default.defaultTab;
        source.paraAttr = m_target.m_ParaAttrPool.findOrAdd(format);
        // style() gives 0 for an id that the clip's tables do not have; a paragraph then gets
        // style 1.
        source.styleId = std::max(style(source.styleId), 1);
        source.bulletId = list(source.bulletId);
        return source;
    }

    LevelFormat level(const LevelFormat& source) {
        LevelFormat copy{look(source.letters), look(source.bullet), source.paragraph, list(source.listId)};
        // kUnknown is not an index into the pool, so it is passed on before head() could look it
        // up.
        if (copy.paragraph == LevelFormat::kUnknown) return copy;
        // A head made only for this lets head() convert the format; the rest of its result is not
        // used.
        ParagraphHead paragraph;
        paragraph.paraAttr = source.paragraph;
        copy.paragraph = head(paragraph).paraAttr;
        return copy;
    }

    // Converts each look once, however many letters have it. Nothing called between try_emplace
    // and the assignment may come back to look(), since a rehash would make the iterator invalid.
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
        // Spaces mean the same in both documents, so the gaps are right as they are.
        if (m_clip.m_addsSpaces == m_target.m_bAddsSpaces) return;
        std::vector<CParaAttr> attrs;
        for (const int32_t* format : formats) attrs.push_back(m_target.m_ParaAttrPool.get(*format));
        // There is one gap more than paragraphs. With two, gap 0 lies between around.below and the
        // first one's spaceBefore, gap 1 between the two, and gap 2 between the second one's
        // spaceAfter and around.above. What is written to `around` changes only the local copy.
        for (size_t i = 0; i <= attrs.size(); ++i) {
            int32_t& below = i > 0 ? attrs[i - 1].spaceAfter : around.below;
            int32_t& above = i < attrs.size() ? attrs[i].spaceBefore : around.above;
            const ParagraphGap gap = convertGap({below, above}, m_target.m_bAddsSpaces);
            below = gap.below;
            above = gap.above;
        }
        // Each paragraph takes part in two gaps, so its format goes back to the pool only when
        // both are done. The pool's entry may serve other paragraphs and is not changed itself.
        for (size_t i = 0; i < attrs.size(); ++i) *formats[i] = m_target.m_ParaAttrPool.findOrAdd(attrs[i]);
    }

    // The pointers lead into text.heads, which must not grow or shrink until the gaps are done.
    void keepGaps(ParagraphHead& first, TextFragment& text, ParagraphGap around = {}) {
        std::vector<int32_t*> formats{&first.paraAttr};
        for (ParagraphHead& head : text.heads) formats.push_back(&head.paraAttr);
        keepGaps(formats, around);
    }

    // Does not adjust the gaps of its own text, because only the caller knows what surrounds it;
    // those of notes are done here, as nothing surrounds them.
    TextFragment fragment(const TextFragment& source) {
        TextFragment copy;
        // Ids for the frames and all their parts come first: a link can point at a frame, and
        // frame() expects to find the new ids in the map.
        for (const auto& [frame, below] : source.frames) {
            forEachPartOf(*frame,
                          [&](const CFrame& part) { m_frameIds[part.getId()] = m_target.newFrameId(); });
        }
        // Fields and bookmarks come before the frames, whose lines go through cells() as well and
        // need both maps.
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
        // By now the maps are filled, so what cells() does not find there has not been copied.
        copy.cells = cells(source.cells);
        return copy;
    }

    // For a header or footer of the clip. Those with the same text have one link.
    std::shared_ptr<CFrame> header(const CFrame& source) {
        // A header used by several sections is copied once. The reference stays valid while the
        // work goes on, since a std::map does not move its entries.
        std::shared_ptr<CFrame>& known = m_headers[&source];
        if (known) return known;
        // The source has to be the first frame of one of the clip's header texts; the result of
        // the search is used without asking.
        const auto own = std::ranges::find_if(m_clip.m_headers, [&](const TextFragment& each) {
            return each.frames.front().frame.get() == &source;
        });
        // fragment() reverses the order of the frames, so the header, first in the clip, is the
        // last one here.
        TextFragment copy = fragment(*own);
        ParagraphHead none;
        acceptChanges(m_target, none, copy);
        std::unique_ptr<CFrame> header = std::move(copy.frames.back().frame);
        copy.frames.pop_back();
        copy.cells = {};
        // The first header of a link gives its own new id as the link for all. If two have link 7
        // and the first becomes frame 40, both get link 40.
        if (const int32_t link = source.m_nLinkId; link != 0)
            header->m_nLinkId = m_headerLinks.try_emplace(link, header->getId()).first->second;
        // The header itself was taken out above, so what is left are the objects that came with
        // it.
        putObjectsBack(m_target, copy, nullptr);
        for (CLine& line : *header->getLineList()) rebindAnchors(m_target, line);
        return known = ownWithObjects(m_target, std::move(header));
    }

private:
    // Two lists stay two, even if they look the same.
    int32_t list(int32_t id) {
        // List ids count from 1 and positions from 0. An id without a list, such as 0, gives 0, no
        // list.
        const CNumberingDef* source = m_clip.m_tables->numbering.getAt(id - 1);
        if (!source) return 0;
        const auto [known, isNew] = m_lists.try_emplace(id);
        if (!isNew) return known->second;
        if (!m_target.m_Numbering) m_target.m_Numbering = MakePart<CNumberingTable>();
        CNumberingTable& lists = *m_target.m_Numbering;
        // Pictures and fonts are adopted before the comparison below, which would otherwise set
        // pictures of the clip against those of the target.
        CNumberingDef copy = adopted(*source);
        // The start is part of what is compared, so a list that goes on from elsewhere does not
        // become one that only looks the same.
        if (const auto start = m_clip.m_listStarts.find(id); start != m_clip.m_listStarts.end())
            copy.beginBelow(start->second.level, start->second.numbers);
        // The entry just made for this id still holds 0, which is no list's id, so it does not
        // count as taken.
        const auto isTaken = [&](int32_t other) {
            return std::ranges::any_of(m_lists, [&](const auto& each) { return each.second == other; });
        };
        // Takes the first equal list that no other list of the clip has got. If lists 3 and 5 of
        // the clip both equal list 2 here, 3 becomes 2, and 5 goes on to the next equal one or is
        // added.
        int32_t own = 1;
        while (own <= lists.getCount() && (isTaken(own) || *lists.getAt(own - 1) != copy)) ++own;
        // The search ended one past the old count, which is the id that the added list gets.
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

    // Index 0 stands in for a font that the clip does not know.
    int32_t font(int32_t index) {
        const FontRecord* record = m_clip.m_tables->fonts.getFont(index);
        return record ? m_target.m_FontTable->addFont(*record) : 0;
    }

    // A style of the same name in the target wins, even if it looks different, so the text then
    // takes on the target's version. Only a name not known here is added.
    int32_t style(int32_t id) {
        const CStyle* source = m_clip.m_tables->styles.findById(id);
        if (!source) return 0;
        if (const CStyle* known = m_target.m_StyleList->findByName(source->name)) return known->id;
        CStyle copy = *source;
        // The base style does not come along, so the copy holds the full formats that it had
        // through its bases. Without this, whatever it inherited would be lost.
        copy.charFormat = m_clip.m_tables->styles.resolveCharFormat(*source);
        copy.paraFormat = m_clip.m_tables->styles.resolveParaFormat(*source);
        copy.charFormat.attr.fontIdFar = font(copy.charFormat.attr.fontIdFar);
        copy.charFormat.attr.fontIdLatin = font(copy.charFormat.attr.fontIdLatin);
        copy.baseId = CStyle().id;
        // The following style is only looked up by name and not imported, which also keeps this
        // from running on through a chain of styles.
        const CStyle* next = m_clip.m_tables->styles.findNext(id);
        const CStyle* knownNext = next ? m_target.m_StyleList->findByName(next->name) : nullptr;
        CStyle& added = *m_target.m_StyleList->findById(m_target.m_StyleList->addStyle(copy));
        // A style with no next one is followed by itself. If there is one, it is the style of that
        // name here, or the default of a new CStyle where the name is not known.
        added.nextId = !next ? added.id : knownNext ? knownNext->id : CStyle().id;
        return added.id;
    }

    std::unique_ptr<CField> field(const CField& source) {
        std::unique_ptr<CField> copy = source.cloneField();
        // Stores the new id in three places at once: the counter, the map for the cells, and the
        // field.
        copy->m_nId = m_fieldIds[source.m_nId] = m_nLastFieldId = WrapAdd(m_nLastFieldId, 1);
        auto* link = dynamic_cast<CHyperlink*>(copy.get());
        // For a frame that is not in the clip, the map gives 0, and the link then has no anchor.
        if (link && link->m_nAnchorId != 0) link->m_nAnchorId = m_frameIds[link->m_nAnchorId];
        return copy;
    }

    // A name that the target already has stays with its own bookmark. The copy gets no entry in
    // the map, so cells() drops its marks.
    void addBookmark(const CBookmark& source, TextFragment& copy) {
        CBookmarkList& bookmarks = *m_target.m_BookmarkList;
        if (bookmarks.findByName(source.m_strName)) return;
        const int32_t id = copy.bookmarks.emplace_back(bookmarks.create(source.m_strName)).m_nId;
        // The list was only asked for an unused id. The bookmark itself travels in the fragment
        // and must not be in the document before its text is.
        bookmarks.removeById(id);
        m_bookmarkIds[source.m_nId] = id;
    }

    // The marks of the file have negative ids, and their data stays with the document. What another document
    // can have gets an id of that. 0 for any other.
    int32_t idOfFileMark(const CTextChar& cell) {
        if (!isFileMark(cell)) return 0;
        if (m_isSameFile) return cell.code;
        const auto mark = m_clip.m_marks.find(cell.code);
        if (mark == m_clip.m_marks.end()) return 0;
        // The data is added to the target once, at the first of its marks; the other end then
        // finds the same id.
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
            if (last && IsLineBreakChar(cell) && IsDeleted(m_target, cell) && isFileMark(*last))
                whole.insert(last);
            if (!isFileMark(cell)) continue;
            // An end closes its start, so the same id can begin again: start 5, end 5, start 5,
            // end 5 gives four whole marks. A start without an end, or an end without a start, is
            // not in the result.
            if (cell.getSubKind() & kBookmarkStart)
                open.emplace(cell.code, &cell);
            else if (const auto start = open.extract(cell.code))
                whole.insert({start.mapped(), &cell});
        }
        return whole;
    }

    // Marks whose object was not copied are dropped; the text of such a field becomes plain text.
    CTextCharArray cells(const CTextCharArray& source, bool keepsFileMarks = false) {
        // The looks are exchanged in a pass of their own, because the tests for deleted and
        // changed text ask the target document and need its indices.
        CTextCharArray adopted, copy;
        for (CTextChar cell : source) {
            cell.attrIndex = look(cell.attrIndex);
            adopted.add(cell);
        }
        // The set holds addresses of cells in `adopted`, which must not change from here on. Where
        // all file marks are kept, no search is needed.
        const auto whole = keepsFileMarks ? std::set<const CTextChar*>() : findWholeFileMarks(adopted);
        int fieldDepth = 0, changeDepth = 0;
        for (const CTextChar& original : adopted) {
            CTextChar cell = original;
            // Only marks with both ends count, so half a change does not protect the letters
            // behind it.
            if (m_isSameFile && whole.contains(&original) && isTrackedChange(m_target, cell))
                changeDepth += cell.getSubKind() & kBookmarkStart ? 1 : -1;
            // A part of a changed word comes without what the file says of the change.
            if (m_isSameFile && !keepsFileMarks && changeDepth == 0 && !IsLineBreakChar(cell)) {
                // If "cd" is copied out of a tracked "abcdef", neither mark comes along and the
                // depth is 0: inserted letters become ordinary ones, and deleted ones do not come
                // at all.
                if (IsDeleted(m_target, cell) && IsPlainTextCharacter(cell)) continue;
                cell = withoutChange(m_target, cell);
            }
            const CharKind kind = cell.getKind();
            const uint8_t fieldPart = GetFieldSubKind(cell);
            if (fieldPart & kFieldText) {
                // At depth 0 the start of the field was dropped, and its letters become plain
                // text. Within another field that was copied, the depth is 1 and they stay field
                // text.
                if (fieldDepth == 0) cell.setKindAndSubKind(CharKind::text, 0);
            } else if (const int32_t mark = idOfFileMark(cell);
                       mark != 0 && (keepsFileMarks || whole.contains(&original))) {
                cell.code = mark;
            } else if (kind != CharKind::text && kind != CharKind::note) {
                // Whatever is neither anchor nor field is looked up among the bookmarks. A file
                // mark without its other end was refused above and comes here too.
                const auto& ids = kind == CharKind::anchor  ? m_frameIds
                                  : kind == CharKind::field ? m_fieldIds
                                                            : m_bookmarkIds;
                const auto id = ids.find(cell.code);
                if (id == ids.end()) continue;
                cell.code = id->second;
                // Counted only after the id was found, so the marks of a dropped field do not
                // change the depth.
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
                // Takes over all cells of the next line and whether the paragraph ends there, and
                // then removes it. A paragraph laid out in three lines becomes one line after two
                // rounds.
                line->m_Chars.append(next.m_Chars.splitOff(0));
                line->m_bParaEnd = next.m_bParaEnd;
                lines.remove(next);
            }
            line->m_Chars = cells(line->m_Chars, keepsFileMarks);
            head(ParagraphHead(*line)).applyTo(*line);
            // Positions and breaks belong to the old lines and looks and have to be worked out
            // again.
            line->m_bNeedsLayout = true;
            line->m_bPositionsValid = false;
        }
        // Done after the joining, when each line is a paragraph; before that, lines within a
        // paragraph would be treated as having gaps.
        std::vector<int32_t*> formats;
        for (CLine& line : lines) formats.push_back(&line.m_nParaAttr);
        keepGaps(formats);
    }

    // One piece of a cell that a page break has cut, if only this page is copied.
    void makeWhole(CTableCell& piece) {
        piece.m_nPieceKind = PieceKind::whole;
        piece.getFrame()->m_nLinkId = 0;
        CLineList& lines = *piece.getFrame()->getLineList();
        // A piece can be without any line; it gets an empty one, which then takes the paragraph
        // mark.
        if (lines.isEmpty()) lines.append(std::make_unique<CLine>());
        lines.getFirst()->m_bParaStart = true;
        CLine& last = *lines.getLast();
        if (last.m_bParaEnd) return;
        last.m_bParaEnd = true;
        const CTextChar* before = last.getLastChar();
        const CTextChar mark(before ? before->attrIndex : 0, kParagraphMark);
        // Behind a line break, the mark would be an empty line, and the cell higher than its piece.
        if (before && before->getKind() == CharKind::text && before->code == kLineBreak)
            *last.m_Chars.getLast() = mark;
        else
            last.m_Chars.add(mark);
    }

    std::unique_ptr<CFrame> frame(const CFrame& source) {
        std::unique_ptr<CFrame> copy = source.clone();
        // Only a document filter of the same file can keep what the file says of a frame. Then all
        // its file marks stay, and it does not count as new.
        const bool isKept = m_isSameFile && m_target.m_pDocFilter &&
                            m_target.m_pDocFilter->noteCopy(getLastingId(source), m_frameIds[source.getId()]);
        forEachPartOf(*copy, [&](CFrame& part) {
            // The clone still has the id from the clip, which is needed for the map and for its
            // picture, so it is read before setId.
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

    // In the same file the picture refers to its source again, so the image need not be adopted.
    // Otherwise the target's pool takes the image, if there is one.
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
    // Counted here, since copied fields are not yet in the target's list, and its highest id would
    // be the same each time.
    int32_t m_nLastFieldId;
    std::unordered_map<int32_t, int32_t> m_looks;
    // The values also tell which lists of the target are taken.
    std::map<int32_t, int32_t> m_lists;
    std::map<int32_t, int32_t> m_frameIds;
    std::map<int32_t, int32_t> m_fieldIds;
    std::map<int32_t, int32_t> m_bookmarkIds;
    std::map<const CFrame*, std::shared_ptr<CFrame>> m_headers;  // in the target, by those in the clip
    std::map<int32_t, int32_t> m_headerLinks;
};

// Does not insert anything in the text, but it does add to the target's pools, styles, fonts and
// lists.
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
        // Entry i of m_sourceSections belongs to entry i of m_sections. If that section still
        // exists in the same document, its present format is copied, and its headers stay the ones
        // it has.
        const std::shared_ptr<const CSectionBreak> own = isOwnText ? m_sourceSections[i].lock() : nullptr;
        if (section.format) section.format = std::make_shared<CSectionBreak>(own ? *own : *section.format);
        if (section.format && section.format->furniture && !own)
            for (std::shared_ptr<CFrame>* header : getHeadersOf(*section.format->furniture))
                *header = importer.header(**header);
        // An empty break serves as a label on the head, as each has an address of its own.
        // Paragraph 0 is firstHead, and paragraph 3 is heads[2].
        const auto mark = std::make_shared<CSectionBreak>();
        (section.paragraph == 0 ? copy.firstHead : copy.text.heads[section.paragraph - 1]).section = mark;
        sections[mark] = std::move(section);
    }
    // Comes after the labels are set, as it can remove paragraphs and so shift their numbers.
    if (!isOwnText) acceptChanges(target, copy.firstHead, copy.text);
    // Takes the labels off again and notes where they are now. If a section began at paragraph 3
    // and one before it has gone, it is found at 2. A section whose head has gone is left out.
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
