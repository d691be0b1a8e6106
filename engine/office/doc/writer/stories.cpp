/*
 * Turns paragraphs of the document model into the text, properties and position tables of a Word
 * binary file. For a paragraph, the blocks that the file keeps in front of it come first, then its
 * list properties, its characters and its mark, and endParagraph brings together what has been
 * gathered on the way. Notes, text boxes and framed paragraphs are written by nested writers,
 * which share the DocWriterState, so open comments, bookmarks, list counters and displaced frames
 * pass between stories. When m_state.numbers is set, the result has to match an existing file, and
 * several layout choices are switched off.
 */
#include "engine/office/doc/writer/stories.h"

#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/office/art/build_shape.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/doc/reader/attributes.h"
#include "engine/office/doc/reader/place_marks.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/doc/writer/instructions.h"
#include "engine/office/doc/writer/tables.h"
#include "engine/office/word/file_marks.h"
#include "engine/office/word/framed_paragraphs.h"
#include "engine/office/word/note_marks.h"
#include "engine/office/word/paragraph_end.h"
#include "engine/office/word/paragraph_text.h"
#include "engine/office/word/shade_padding.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/address_links.h"
#include "engine/xwp/frame/header_copies.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/style_list.h"

namespace kx::doc {

namespace {

bool IsText(const CTextChar& cell) { return IsPlainTextCharacter(cell) && !IsFieldResultChar(cell); }

// Gives null for a mark with neither reference bit, which is the number in front of the note's own
// text, and for a reference whose note is not in the text.
const std::vector<Paragraph>* FindNote(const DocumentText& text, const CTextChar& cell) {
    if (cell.getKind() != CharKind::note || !(cell.getSubKind() & (kFootnoteRef | kEndnoteRef)))
        return nullptr;
    const NotesByNumber& notes = cell.getSubKind() & kFootnoteRef ? text.footnotes : text.endnotes;
    const auto found = notes.find(cell.code);
    return found == notes.end() ? nullptr : &found->second;
}

// Removes the label from the cells when it can be written as a list.
void ApplyList(DocWriterState& state, TextPart part, const CLine& line, std::vector<CTextChar>& cells,
               const CCharAttr& mark, PropertyBuffer& papx) {
    // The label is one unbroken run of cells. Without one, both iterators are at the end of the
    // cells, so the erase below removes nothing, but a list of the existing file is still looked
    // up with an empty label.
    const auto first = std::ranges::find_if(cells, IsListLabelChar);
    const auto end = std::find_if_not(first, cells.end(), IsListLabelChar);
    std::u16string label;
    for (auto cell = first; cell != end; ++cell) label += static_cast<char16_t>(cell->code);
    const bool isSymbol = first != end && HasSymbolFont(state.document, state.document.getCharAttr(*first));
    if (state.numbers)
        if (const auto ilfo = state.fileLists.findFor(*state.numbers, line, label, isSymbol)) {
            papx.add(sprmPIlvl, line.m_nLevel).add(sprmPIlfo, *ilfo);
            return void(cells.erase(first, end));
        }
    if (label.empty()) return;
    const CCharAttr& look = state.document.getCharAttr(*first);
    // The label leaves the cells only once the list has taken its place. If no list can be
    // applied, it stays and is written with the other cells, so the number is not lost.
    if (state.lists.applyListToParagraph({part, line, label, look, state.inFile(look), state.inFile(mark)},
                                         papx))
        cells.erase(first, end);
}

// A drawing that is anchored in hidden text is shown, but readers would drop it with the text.
int32_t ShownLook(CWpDocument& document, int32_t attrIndex) {
    // Works on a copy, since other cells may share the pool entry. The shown variant is added to
    // the pool if it is not there yet.
    CCharAttr attr = document.m_CharAttrPool.get(attrIndex);
    if (!attr.hidden) return attrIndex;
    attr.hidden = false;
    return document.m_CharAttrPool.findOrAdd(attr);
}

// True for an empty text as well. The breaks matter because endWithBreak puts a break character in
// front of the next paragraph, whose text is then not empty although it has no content of its own.
bool HasOnlyBreaks(std::u16string_view text) {
    return std::ranges::all_of(text,
                               [](char16_t code) { return code == chPageBreak || code == chColumnBreak; });
}

// Some programs underline links and make them blue where the text does not say otherwise.
PropertyBuffer PlainSidesOfLink(const CCharAttr& attr) {
    // States "no underline" and "automatic colour" outright, and just for the sides that the text
    // leaves open, so a link that is underlined or coloured in the document keeps its look.
    PropertyBuffer look;
    if (!(attr.effects & kUnderline)) look.add(sprmCKul, 0);
    if (attr.textColor == 0 && !attr.shaded) look.add(sprmCCv, 0);
    return look;
}

// No colour means that what is behind the frame shows through, so the caller has to look further
// out. Gradients and pictures count as no colour too.
uint32_t FillOf(const CFrame& frame) {
    const CDrawObject* drawing = frame.getDrawObject();
    return drawing && drawing->m_Fill.kind == FillKind::solid ? drawing->m_Fill.color : kNoColor;
}

// Whether readers would show text without a colour of its own in white.
bool IsOnDark(const CWpDocument& document, const CLine& line) {
    constexpr int kDeepest = 64;  // in a damaged file a table may be anchored in itself
    // Goes from the inside out and stops at the first colour: the paragraph's shading, the frame
    // around it, then, through the cell, the frame around the table's anchor, and last the page.
    // For text in an unfilled cell of a table in a text box filled with dark blue, the first round
    // finds nothing and the second finds the blue.
    uint32_t color = document.m_ParaAttrPool.get(line.m_nParaAttr).shadeColor;
    const CLine* holder = &line;
    for (int depth = 0; holder && color == kNoColor && depth < kDeepest; ++depth) {
        const CFrame* frame = holder->getFrame();
        if (frame) color = FillOf(*frame);
        holder = frame && frame->m_pCell ? frame->m_pCell->getTableFrame()->m_pAnchorLine : nullptr;
    }
    if (color == kNoColor) color = static_cast<uint32_t>(document.m_nBackgroundColor);  // which may be none
    return color != kNoColor && BackdropOf(color) == word::Backdrop::dark;
}

// Keeps a pointer to the comment, which must outlive the list. Callers that give just a start
// leave the end of the range to endComment.
MarkedComment CommentAt(CpRange range, const CHyperlink& comment) {
    return {{range, std::u16string(comment.m_strTarget.view())}, &comment};
}

}  // namespace

// Depth 0 is text outside tables and adds nothing. A paragraph in a table within a table has depth
// 2.
void EncodeTableDepth(int32_t depth, PropertyBuffer& papx) {
    if (depth > 0) papx.add(sprmPFInTable, 1).add(sprmPItap, depth);
}

// ---- Paragraphs

void StoryWriter::write(std::span<const Paragraph> paragraphs, Ending ending) {
    // A story needs at least one paragraph mark, so an empty one gets a mark with default
    // properties.
    m_paragraphStart = m_text.end();
    if (paragraphs.empty()) endParagraph({}, {}, 0, ending);
    m_endsSection = ending == Ending::section;
    // A section mark on a last paragraph without text would take that paragraph's place. It is
    // therefore written as a common paragraph, and a thin one behind the loop carries the section
    // mark. A section with a single paragraph needs no such addition.
    const bool needsMark = m_endsSection && paragraphs.size() > 1 &&
                           !word::HoldsText(paragraphs.back().getChars(m_state.document));
    if (needsMark) ending = Ending::paragraph;
    for (size_t i = 0; i < paragraphs.size(); ++i) {
        // Must be set before the paragraph is written: the look of its mark, page breaks, joined
        // paragraphs and the ends of fields are all decided by what follows.
        m_following = paragraphs.subspan(i + 1);
        writeParagraph(paragraphs[i], m_following.empty() ? std::optional(ending) : std::nullopt);
        ProgressTick();
        YieldToNextTask();
    }
    if (needsMark) endThinParagraph(Ending::section);
}

// Ends a paragraph without height that only the format requires.
void StoryWriter::endThinParagraph(Ending ending) {
    // Twenty units of the line height make one point. The height is exact, so that the font of the
    // mark cannot enlarge it.
    constexpr int32_t kOnePoint = 20;
    CParaAttr attr;
    attr.lineRule = LineRule::exact;
    attr.lineValue = kOnePoint;
    // Properties are compared with those of the style m_istd, so style 0 is used for this one
    // paragraph, and the style of the surrounding text is back afterwards.
    const ScopedValue unstyled(m_istd, 0);
    endParagraph(attr, {}, 0, ending);
}

// `ending` is given for the last paragraph of the story.
void StoryWriter::writeParagraph(const Paragraph& source, std::optional<Ending> ending) {
    // Has to come before the flag is cleared: startParagraph turns m_startsPage, left by the break
    // before, into the "page break before" of this paragraph.
    CurrentParagraph paragraph = startParagraph(source);
    m_startsPage = false;
    // Loose frames are bound to the line but have no cell in the text. Their blocks go in front of
    // the paragraph and their anchors to its beginning.
    const auto [firstLoose, endLoose] = m_state.text.looseFrames.equal_range(&paragraph.line);
    for (auto loose = firstLoose; loose != endLoose; ++loose) writeBlocksOf(*loose->second);
    // Stops at the first inline table. What is anchored behind that belongs in front of the part
    // behind the table, and writeContent writes it there.
    writeBlocks(paragraph.line, upToTable(paragraph.cells));
    for (auto loose = firstLoose; loose != endLoose; ++loose) writeFrameAnchor(*loose->second, {});

    // Lets markParagraphEnd, which is reached through writeContent, give the number to the first
    // of several joined paragraphs. The old pointer comes back afterwards, because writeParagraph
    // is also called from within a paragraph, for notes and frames written as blocks.
    const ScopedValue current(m_list, &paragraph.list);
    ApplyList(m_state, m_storyKind, paragraph.line, paragraph.cells,
              m_state.document.getCharAttr(paragraph.mark), paragraph.list);
    writeContent(paragraph);
    const bool isBreak = IsPageBreakChar(paragraph.mark) || IsColumnBreakChar(paragraph.mark);
    // The end of the story goes before a break: a last paragraph that ends in a page break gets
    // the ending asked for, and no break.
    if (ending)
        endStory(paragraph, *ending);
    else if (isBreak && isBody())
        endWithBreak(paragraph);
    else
        endWithinStory(paragraph);
}

// Separates the mark from the text and settles the look it has in the file. The line and its
// attributes are left as they are, since the changes go to the copy in the result.
StoryWriter::CurrentParagraph StoryWriter::startParagraph(const Paragraph& source) const {
    CWpDocument& document = m_state.document;
    const CLine& line = *source.firstLine;
    CurrentParagraph paragraph{line, document.m_ParaAttrPool.get(line.m_nParaAttr),
                               source.getChars(document)};
    paragraph.attr.pageBreakBefore |= m_startsPage;
    word::SettleAutomaticSpaces(document, line, paragraph.attr);
    const word::ShadePadding padding = word::FindShadePadding(document, line);
    paragraph.attr.spaceBefore -= padding.above;
    paragraph.attr.spaceAfter -= padding.below;
    std::vector<CTextChar>& cells = paragraph.cells;
    if (cells.empty()) return paragraph;
    // A last cell that is no paragraph mark lends its look to the mark but stays in the text.
    paragraph.mark.attrIndex = cells.back().attrIndex;
    if (cells.back().code == kParagraphMark && IsText(cells.back())) {
        paragraph.mark = cells.back();
        // Needs the mark still among the cells, so it comes before pop_back. The adjustments below
        // look at the text without it.
        paragraph.mark.attrIndex = word::EndAttributeInFile(document, cells, m_following);
        cells.pop_back();
        // With a label, the look of the mark may also be that of the number, so it is not replaced
        // there.
        if (isBeforeTable() && std::ranges::none_of(cells, IsListLabelChar))
            paragraph.mark.attrIndex = lookBeforeTable(line, paragraph.mark.attrIndex, cells);
    }
    paragraph.mark.attrIndex = word::EndAttributeOfItem(document, paragraph.mark.attrIndex, cells);
    return paragraph;
}

bool StoryWriter::isBeforeTable() const {
    return !m_following.empty() &&
           word::BeginsWithTable(m_state.document, m_following.front().getChars(m_state.document));
}

// Some programs give the look of the mark in front of a table to all text of the paragraph that has only that
// of its style.
int32_t StoryWriter::lookBeforeTable(const CLine& line, int32_t mark,
                                     std::span<const CTextChar> cells) const {
    const auto isOther = [&](const CTextChar& cell) { return IsText(cell) && cell.attrIndex != mark; };
    CCharAttrPool& looks = m_state.document.m_CharAttrPool;
    // A hidden mark must stay hidden. If all text looks like the mark, readers that spread its
    // look change nothing, so it can stay too.
    if (looks.get(mark).hidden || std::ranges::none_of(cells, isOther)) return mark;
    const CStyle* style = m_state.styleAt(m_state.istdOf(line.m_nStyleId));
    return looks.findOrAdd(style ? style->charFormat.attr : CCharAttr());
}

// Gives all cells if no inline table stands in them. Callers compare the sizes to find out, and
// the cell behind the result is then that of the table. Floating tables do not divide the text.
std::span<const CTextChar> StoryWriter::upToTable(std::span<const CTextChar> cells) const {
    const auto isTable = [&](const CTextChar& cell) {
        const CFrame* frame = cell.getAnchoredFrame(&m_state.document);
        return frame && frame->getTable() && frame->isInline();
    };
    return {cells.begin(), std::ranges::find_if(cells, isTable)};
}

// What of the text is in front of the paragraph that has it.
void StoryWriter::writeBlocks(const CLine& line, std::span<const CTextChar> text) {
    for (const CTextChar& cell : text) {
        if (CFrame* frame = cell.getAnchoredFrame(&m_state.document)) writeBlocksOf(*frame);
        // A text box of this format cannot have notes, so their text is written as common
        // paragraphs in front of the one that refers to them. writeNoteReference then leaves just
        // the number in the text.
        if (const auto* note = m_storyKind == TextPart::textBoxes ? FindNote(m_state.text, cell) : nullptr)
            for (const Paragraph& ofNote : *note) writeParagraph(ofNote, {});
    }
    // Set behind the loop, because blocks are paragraphs too and leave their own style and
    // backdrop in these fields.
    m_istd = m_state.istdOf(line.m_nStyleId);
    m_isOnDark = IsOnDark(m_state.document, line);
}

// The counterpart of IsOnDark: black text without a colour of its own would turn white there, so
// the automatic colour is stated for it.
PropertyBuffer StoryWriter::blackOnDark(const CCharAttr& attr) const {
    PropertyBuffer look;
    if (m_isOnDark && attr.textColor == 0 && !attr.shaded) look.add(sprmCCv, 0);
    return look;
}

// Writes the text of the paragraph, divided where a table stands in it.
void StoryWriter::writeContent(CurrentParagraph& paragraph) {
    // For the cells "ab", table, "cd", the first round writes "ab", ends it as a paragraph and
    // writes the table. The second writes "cd" and returns without ending it, which is left to the
    // caller. If the table is the last cell, nothing is left, and the caller finds an empty text
    // behind it.
    for (std::span<const CTextChar> rest = paragraph.cells; !rest.empty();) {
        const std::span<const CTextChar> text = upToTable(rest);
        // The blocks of the first part have already been written by writeParagraph. Writing them
        // again would double them.
        if (paragraph.behindTable) writeBlocks(paragraph.line, text);
        writeCells(text);
        if (text.size() == rest.size()) return;
        // The label is that of what comes first.
        const std::u16string_view before = textOfParagraph();
        // Text that takes no room, such as anchors alone, must still end before the table, but a
        // line of full height would move the table down. Without text and number, no paragraph is
        // written at all.
        if (paragraph.list.size() == 0 && !before.empty() && !TakesRoom(before)) {
            endThinParagraph(Ending::paragraph);
        } else if (!before.empty() || paragraph.list.size() > 0) {
            // Empties the list, so the part behind the table gets no second number.
            endParagraph(paragraph.attr, std::exchange(paragraph.list, {}), paragraph.mark.attrIndex,
                         Ending::paragraph);
            paragraph.attr.pageBreakBefore = false;
        }
        writeTable(*rest[text.size()].getAnchoredFrame(&m_state.document), paragraph.attr);
        paragraph.attr.pageBreakBefore = false;  // only its first part begins a page
        // Remembers where the text behind the table begins. If the end of the text is still there
        // later, the table was the last thing in the paragraph.
        paragraph.behindTable = m_text.end();
        rest = rest.subspan(text.size() + 1);
    }
}

// A table ends its own paragraph, so when nothing but breaks is behind it and there is no number,
// no further paragraph is written. Marks without room that stand behind it still need a paragraph
// to hold them, and get a thin one.
void StoryWriter::endWithinStory(const CurrentParagraph& paragraph) {
    const bool isEmpty = HasOnlyBreaks(textOfParagraph()), isItem = paragraph.list.size() > 0;
    const bool hasMore = paragraph.behindTable && m_text.end() > *paragraph.behindTable;
    if (hasMore && !isItem && !TakesRoom(textOfParagraph())) return endThinParagraph(Ending::paragraph);
    if (!isEmpty || isItem || !paragraph.behindTable) endLastPart(paragraph, isEmpty, Ending::paragraph);
}

// Whether the next paragraph begins a page by itself, or can do so in place of the break: behind text, a
// break would need a line of its own. Alone, it has one, and only goes where the next paragraph has a box,
// which would be seen in front of it, too, unless the break is in the same. In front of a table, a break
// would need a paragraph on the table's page.
bool StoryWriter::canStartPage(const CParaAttr& ofBreak, bool isAlone) const {
    // Holds even for a break that stands alone, since what follows begins the page without any
    // help.
    if (word::IsPageBegunBy(m_state.document, m_following)) return true;
    if (m_following.empty()) return false;
    const std::vector<CTextChar> cells = m_following.front().getChars(m_state.document);
    if (word::BeginsWithTable(m_state.document, cells)) return true;
    // One without text is a paragraph of its own only where it ends the section.
    if (m_following.size() > 1 && m_following.front().lastLine->endsWithBreak() &&
        std::ranges::none_of(std::span(cells).first(cells.size() - 1), IsPlainTextCharacter))
        return false;
    const CParaAttr& next = m_state.document.m_ParaAttrPool.get(m_following.front().firstLine->m_nParaAttr);
    // The box of both paragraphs is the same, so a break character within it does no harm, and the
    // empty line of the break stays part of it.
    if (isAlone && next.borderSides == ofBreak.borderSides && next.shadeColor == ofBreak.shadeColor)
        return false;
    const bool hasBox = next.borderSides != 0 || next.shadeColor != CParaAttr::kNone;
    // A table in front was accepted above. One further on divides the next paragraph, so the break
    // is then kept as a character. A break alone before a paragraph without a box is kept as well.
    return (!isAlone || hasBox) && upToTable(cells).size() == cells.size();
}

// A break belongs to the paragraph that follows it.
void StoryWriter::endWithBreak(const CurrentParagraph& paragraph) {
    const bool isPage = IsPageBreakChar(paragraph.mark);
    // Here the paragraph keeps the break as its own mark, as in the file it is compared with, and
    // m_startsPage is not used.
    if (m_state.numbers) {
        Ending ending = isPage ? Ending::page : Ending::column;
        if (isPage && word::IsPageBegunBy(m_state.document, m_following)) ending = Ending::paragraph;
        return endParagraph(paragraph.attr, paragraph.list, paragraph.mark.attrIndex, ending);
    }
    const bool isEmpty = HasOnlyBreaks(textOfParagraph()), isAlone = isEmpty && paragraph.list.size() == 0;
    // Passed on to startParagraph of the next paragraph, which then begins the page itself.
    m_startsPage = isPage && canStartPage(paragraph.attr, isAlone);
    if (m_startsPage && isAlone && isBeforeTable()) return endThinParagraph(Ending::paragraph);
    // A break that stands alone and cannot be replaced gets no paragraph of its own. Its character
    // alone is appended and so becomes the first of the next paragraph.
    if (!isAlone || m_startsPage) endLastPart(paragraph, isEmpty, Ending::paragraph);
    if (m_startsPage) return;
    m_text.append(std::u16string(1, isPage ? chPageBreak : chColumnBreak),
                  m_state.encodeRunChpx(paragraph.mark.attrIndex, m_istd));
}

// All open fields must end within a story, so closing the outermost closes the rest. At the end of
// a section just those are closed that do not go on in the next one.
void StoryWriter::endStory(const CurrentParagraph& paragraph, Ending ending) {
    const bool isEmpty = HasOnlyBreaks(textOfParagraph());
    if (m_endsSection)
        endFieldsOfSection();
    else if (!m_openFields.empty())
        endFields(m_openFields.front());
    // endParagraph keeps open the comments whose end is still listed here. Emptied before the last
    // paragraph is ended, the list keeps none of them open.
    if (!m_endsSection && isBody()) m_state.fieldEnds.clear();  // so that no comment stays open
    endLastPart(paragraph, isEmpty, ending);
}

// What is behind the last table in it, or all. When that is empty, only the format requires it: in a header
// it would push the page's text down.
void StoryWriter::endLastPart(const CurrentParagraph& paragraph, bool isEmpty, Ending ending) {
    if (m_storyKind == TextPart::headers && paragraph.behindTable && isEmpty && paragraph.list.size() == 0)
        return endThinParagraph(ending);
    // An empty rest behind a table does not repeat the spacing, borders and shading of the
    // paragraph, which its first part already has.
    endParagraph(paragraph.behindTable && isEmpty ? CParaAttr() : paragraph.attr, paragraph.list,
                 paragraph.mark.attrIndex, ending);
}

// Links are closed at the end of their paragraph, and go on with the next text. Comments go on until their
// end.
void StoryWriter::endParagraph(const CParaAttr& attr, PropertyBuffer papx, int32_t markAttr, Ending ending) {
    // The steps up to the displaced frames add characters to this paragraph, so they must precede
    // its mark. A field that ended behind the mark would reach into the next paragraph.
    closeHyperlink();
    // Goes backwards, because endComment removes the entry from the same list. Comments whose end
    // is still to come stay open across the mark.
    for (size_t index = m_storyKind == TextPart::main ? m_state.openComments.size() : 0; index-- > 0;)
        if (const int32_t id = m_state.openComments[index].id; !m_state.fieldEnds.contains(id))
            endComment(id);
    m_changes.endAll();
    if (m_storyKind == TextPart::main) writeDisplacedComments();
    if (mayFloat()) writeDisplacedFrames();
    const bool isItem = papx.size() > 0;
    // Says that there is no list, which matters when the style of the paragraph has one.
    if (m_state.numbers && !isItem) papx.add(sprmPIlfo, 0);
    const CStyle* style = m_state.styleAt(m_istd);
    encodeParaProps(attr, papx, style ? style->paraFormat.attr : CParaAttr());
    // The line height follows the largest characters of the paragraph. Without shown text the
    // index is -1, and the look of the mark counts.
    encodeLineSpacing(m_state.document, attr,
                      m_state.document.m_CharAttrPool.get(m_largestAttr < 0 ? markAttr : m_largestAttr),
                      papx);
    // Properties are applied in their order, so those of the table depth, the surrounding frame
    // and the tracked change come behind those of the paragraph.
    EncodeTableDepth(m_tables.depth, papx);
    papx.append(m_tables.frame.data());
    papx.append(std::exchange(m_changeOfFormat, {}).data());
    // A section ends with the same character as a page. What makes it a section is the endSection
    // call further down.
    char16_t mark = ending == Ending::section || ending == Ending::page ? chPageBreak
                    : ending == Ending::column                          ? chColumnBreak
                                                                        : chParagraph;
    // The cell character closes cells of the outermost table. At depth 2 or more the mark stays a
    // paragraph mark, and a property says that it ends a cell.
    if (ending == Ending::cell && m_tables.depth == 1) mark = chCell;
    if (ending == Ending::cell && m_tables.depth > 1) papx.add(sprmPFInnerTableCell, 1);
    // The tracked change of the mark applies to what is written until clearCommon, which is the
    // mark alone. Both changes are taken out of their fields, so the next paragraph does not get
    // them too.
    m_text.addCommon(std::exchange(m_changeOfMark, {}));
    PropertyBuffer look;
    look.append(m_state.encodeRunChpx(markAttr, m_istd));
    // Some programs give a number the look of the last word, unless the mark says that it has another.
    if (const CCharAttrPool& pool = m_state.document.m_CharAttrPool; isItem && m_lastAttr >= 0)
        encodeCharProps(m_state.inFile(pool.get(markAttr)), look, m_state.inFile(pool.get(m_lastAttr)));
    look.append(blackOnDark(m_state.document.m_CharAttrPool.get(markAttr)).data());
    m_state.endParagraph(m_storyKind, mark, look.data(), papx, m_istd);
    m_text.clearCommon();
    if (ending == Ending::section) m_text.endSection();
    // Clears what belongs to one paragraph. Without this, a large word would raise the lines of
    // the next paragraph as well.
    m_paragraphStart = m_text.end();
    m_largestAttr = m_lastAttr = -1;
}

// To compare texts, an empty one counts too.
bool StoryWriter::hasText(const CFrame& frame) const {
    return m_state.numbers ? frame.getFirstLine() != nullptr : art::HasShapeText(frame);
}

// An edited file keeps its drawings as they are.
bool StoryWriter::needsFramedParagraphs(const CFrame& frame) const {
    // Depth 0 is required because framed paragraphs are placed on the page and not within a cell.
    return !m_state.numbers && mayFloat() && m_tables.depth == 0 &&
           word::NeedsFramedParagraphs(m_state.document, frame);
}

// The nested writer adds the same frame properties to each of its paragraphs, and readers put
// neighbours with equal ones into one frame. The flag in the height makes it a least height, so
// the frame can grow with its text.
void StoryWriter::writeFramedParagraphs(CFrame& frame) {
    const AbsolutePosition position = PositionOfFrame(m_state.document, frame);
    PropertyBuffer properties;
    properties.add(sprmPPc, position.positionCode())
        .add(sprmPDxaAbs, position.dxaAbs)
        .add(sprmPDyaAbs, position.dyaAbs)
        .add(sprmPDxaWidth, ShortLength(frame.getWidth()))
        .add(sprmPWHeightAbs,
             ShortLength(frame.m_pShapeAttr->m_nLeastHeight) | ParagraphFrame::kMinimumHeight)
        .add(sprmPWr, frame.m_nWrapMode == WrapMode::topAndBottom ? Fspa::topAndBottom : Fspa::square)
        .add(sprmPDxaFromText, ShortLength(frame.m_rcWrapDist.left))
        .add(sprmPDyaFromText, ShortLength(frame.m_rcWrapDist.top));
    StoryWriter(m_state, m_storyKind, {.frame = std::move(properties)})
        .write(CollectParagraphs(frame.getFirstLine()));
    // The nested writer has added to the same text. Without this, its paragraphs would count as
    // the beginning of the one that is still to be written.
    m_paragraphStart = m_text.end();
}

// Writes what the file has in front of the paragraph in which a frame is anchored: floating tables, framed
// paragraphs, and text that cannot float.
void StoryWriter::writeBlocksOf(CFrame& frame) {
    if (movesOut(frame)) return;
    if (frame.getTable()) {
        // An inline table is left to writeContent, which divides the paragraph there. One in a
        // group has no cell in the text and is written here.
        if (!frame.isInline() || (frame.getOwnerList() && frame.getOwnerList()->getGroup()))
            writeTable(frame, {});
    } else if (needsFramedParagraphs(frame)) {
        writeFramedParagraphs(frame);
    } else if (CFrameList* members = frame.getChildren()) {
        for (CFrame& member : *members) writeBlocksOf(member);
    } else if (!mayFloat() && hasText(frame)) {
        // Where nothing can float, the text of a box would be lost, so it becomes common
        // paragraphs. writeFrameAnchor writes nothing for such a box.
        for (const Paragraph& paragraph : CollectParagraphs(frame.getFirstLine()))
            writeParagraph(paragraph, {});
    }
}

void StoryWriter::writeTable(CFrame& frame, const CParaAttr& place) {
    // A table begins behind a paragraph mark, so text that is still open is ended first.
    if (m_text.end() != m_paragraphStart) endParagraph(place, {}, 0, Ending::paragraph);
    const std::optional<LastTable> before = std::exchange(m_lastTable, {});
    // Two tables with nothing between them could be read as one. If the last ended at position 120
    // and the text still ends there, a thin paragraph goes between those that would join. Any text
    // written since then has moved the end and separates them already.
    if (before && before->end == m_text.end() &&
        WouldJoin(m_state.document, *before->frame, before->place, frame, place))
        endThinParagraph(Ending::paragraph);
    m_text.separateMark();
    doc::writeTable(m_state, m_storyKind, frame, place, m_tables);
    m_paragraphStart = m_text.end();
    m_lastTable = {&frame, place, m_text.end()};
}

// ---- Characters

void StoryWriter::writeCells(std::span<const CTextChar> cells) {
    // What is only compared with a file has the links of that.
    const std::vector<AddressLink> addresses =
        m_state.numbers ? std::vector<AddressLink>() : FindAddressLinks(cells);
    // The addresses are spans into these cells and are found again by comparing pointers, so the
    // cells must not move during the loop.
    auto address = addresses.begin();
    while (!cells.empty()) {
        const CTextChar& first = cells.front();
        auto end = cells.begin() + 1;
        auto edge = cells.end();  // of an address
        // Keeps a run of equal text from crossing the edge of an address, which has to start and
        // end a field. With an address in cells 3 to 6, a run from cell 0 stops before 3, and one
        // from 3 stops before 7. The address is ignored as a link where a link or field is already
        // open.
        if (address != addresses.end()) {
            const auto [from, to] =
                std::pair(address->text.data(), address->text.data() + address->text.size());
            if (&first == from && m_links.empty() && m_openFields.empty()) m_links.push_back(&address->link);
            edge = cells.begin() + ((&first < from ? from : to) - &first);
        }
        const bool isMark = first.getKind() == CharKind::bookmark || first.getKind() == CharKind::field;
        // Opens a field only when something is there to show in it. As m_links outlives the
        // paragraph while endParagraph closes the field, this also continues a link in the next
        // paragraph. Bookmarks and field marks do not open it.
        if (!m_links.empty() && (IsText(first) || !isMark) &&
            std::ranges::count(m_openFields, kHyperlink) == 0)
            beginHyperlink(*m_links.back(), {});
        if (IsText(first)) {
            end =
                std::find_if(cells.begin(), edge, [&](const CTextChar& cell) { return !cell.isLike(first); });
            writeText({cells.begin(), end});
        } else {
            // What is behind the mark, for those that look ahead to their end or to the sign of a
            // note.
            m_rest = cells.subspan(1);
            writeMark(first);
        }
        // The piece just written reached the end of the address. The link is closed only if it was
        // opened for this address, since one that was ignored is not in m_links.
        if (address != addresses.end() &&
            &first + (end - cells.begin()) == address->text.data() + address->text.size()) {
            if (std::erase(m_links, &address->link) > 0) closeHyperlink();
            ++address;
        }
        cells = {end, cells.end()};
    }
}

void StoryWriter::writeText(std::span<const CTextChar> run) {
    // The text within a replaced mark has been written in another form by writeReplaced, and is
    // skipped until the end of that mark.
    if (m_replaced != 0) return;
    const CCharAttrPool& pool = m_state.document.m_CharAttrPool;
    const int32_t attrIndex = m_lastAttr = run.front().attrIndex;
    const CCharAttr& attr = pool.get(attrIndex);
    // The first of several equally large looks is kept. Together with m_lastAttr this is read by
    // endParagraph for the line height and the look of the number.
    if (m_largestAttr < 0 || attr.size > pool.get(m_largestAttr).size) m_largestAttr = attrIndex;
    std::u16string text;
    // Control codes other than those named here are left out. A paragraph mark that is still
    // within the text becomes a line break, because the real end of the paragraph is written by
    // endParagraph.
    for (const CTextChar& cell : run) {
        if (cell.code == kSoftHyphen)
            text += chSoftHyphen;
        else if (cell.code >= u' ')
            text += CharInFile(m_state.document, cell);
        if (cell.code == u'\t') text += chTab;
        if (cell.code == kLineBreak || cell.code == kParagraphMark) text += chLineBreak;
    }
    PropertyBuffer look = m_changes.lookOf(attrIndex, m_istd);
    look.append(blackOnDark(attr).data());
    if (std::ranges::count(m_openFields, kHyperlink) != 0) look.append(PlainSidesOfLink(attr).data());
    m_text.append(text, look.data());
}

void StoryWriter::writeMark(const CTextChar& cell) {
    const CWpDocument& document = m_state.document;
    const Grpprl chpx = chpxOf(cell.attrIndex);
    switch (cell.getKind()) {
        case CharKind::bookmark:
            return writeBookmarkMark(cell);
        case CharKind::note:
            return writeNoteReference(cell);
        case CharKind::field:
            return writeFieldMark(cell);
        case CharKind::anchor:
            // The anchor needs a shown look, unlike the other marks, which keep theirs even when
            // it is hidden.
            if (CFrame* frame = cell.getAnchoredFrame(&document))
                writeFrameAnchor(*frame, chpxOf(ShownLook(m_state.document, cell.attrIndex)));
            return;
        case CharKind::text:
            break;
    }
    const bool isField = (cell.getSubKind() & kPageNumberText) != 0;
    if (isField && cell.code == kPageCount)
        m_text.writeFieldBegin(fltNumPages, u" NUMPAGES ", chpx);
    else if (isField)
        m_text.writeFieldBegin(fltPage, PageInstruction(cell), chpx);
    // Also the result of the page fields above, which readers replace with the real number. With
    // m_state.numbers it is a fixed "1", which does not depend on the layout of the pages.
    m_text.append(m_state.numbers ? u"1" : getGeneratedText(document, document.m_Pages.getPage(1), cell),
                  chpx);
    if (isField) m_text.writeFieldEnd(chpx);
}

// ---- Notes, bookmarks, links and comments

// The reference comes next. Returns the part for the text.
TextPart StoryWriter::beginNote(bool isFootnote, bool isNumbered) {
    constexpr uint16_t kAutomaticNumber = 1;
    const TextPart part = isFootnote ? TextPart::footnotes : TextPart::endnotes;
    NotePlexes& plexes = isFootnote ? m_state.footnotes : m_state.endnotes;
    // Both tables are filled together, so that the entries of reference and text correspond. The
    // position is that of the next character, so nothing may be appended before the reference.
    plexes.references.add(m_text.end()).u16(isNumbered ? kAutomaticNumber : 0);
    plexes.texts.add(m_state[part].end());
    return part;
}

void StoryWriter::writeNoteReference(const CTextChar& cell) {
    const Grpprl chpx = chpxOf(word::LookInFileOfNoteMark(m_state.document, cell));
    const bool isOwnMark = !(cell.getSubKind() & (kFootnoteRef | kEndnoteRef));
    // A custom mark instead of a number is written as text.
    const bool hasOwnSign = m_state.document.getCharAttr(cell).hidden;
    // The sign of its own is already part of the note's text, so a number would be a second one.
    if (isOwnMark && hasOwnSign) return;
    if (isOwnMark && (m_storyKind == TextPart::footnotes || m_storyKind == TextPart::endnotes))
        return m_text.appendSpecial(chNoteNumber, chpx);
    const std::vector<Paragraph>* note = FindNote(m_state.text, cell);
    // Just the main text can refer to a note. Elsewhere, and for a reference without a note, the
    // number is written as common text.
    if (!note || m_storyKind != TextPart::main)
        return m_text.append(getGeneratedText(m_state.document, nullptr, cell), chpx);

    // The custom sign is expected right behind the reference, with at most bookmarks between. If
    // there is no plain character, the note would have no sign at all, so it is numbered after
    // all.
    const auto next = std::ranges::find_if(
        m_rest, [](const CTextChar& each) { return each.getKind() != CharKind::bookmark; });
    writeNote(cell, *note, !hasOwnSign || next == m_rest.end() || !IsPlainTextCharacter(*next));
}

void StoryWriter::writeNote(const CTextChar& reference, std::span<const Paragraph> text, bool isNumbered) {
    const bool isFootnote = (reference.getSubKind() & kFootnoteRef) != 0;
    const TextPart part = beginNote(isFootnote, isNumbered);
    if (isNumbered)
        m_text.appendSpecial(chNoteNumber, chpxOf(word::LookInFileOfNoteMark(m_state.document, reference)));
    word::ListCounters& lists = m_state.fileLists.counters();
    // Footnotes and endnotes each count their lists on their own, apart from the main text. The
    // counters are swapped in here and saved below before this scope ends, when those of the
    // surrounding text return. Saved later, they would be those of the text.
    const ScopedValue ownLists(lists, m_state.noteLists[isFootnote]);
    StoryWriter(m_state, part).write(text);
    m_state.noteLists[isFootnote] = lists;
    m_state[part].endStory();
}

// The copies of a header share theirs.
void StoryWriter::writeBookmarkMark(const CTextChar& cell) {
    if (word::FileMarks::isId(cell.code)) return writeFileMark(cell);
    const CBookmark* bookmark = m_state.document.m_BookmarkList->findById(cell.code);
    if (!bookmark || bookmark->m_strName.isEmpty()) return;
    // A new bookmark starts out empty at this place, and stays so if its end never comes or is in
    // another part. The second copy of a header finds its bookmark known, so it neither opens nor
    // extends it.
    const auto [known, isNew] = m_state.bookmarks.try_emplace(
        cell.code, MarkedRange{{m_text.end(), m_text.end()},
                               std::u16string(m_state.bookmarkNames.inFile(bookmark->m_strName.view())),
                               m_storyKind,
                               m_state.newShape});
    if (cell.getSubKind() & kBookmarkStart) {
        if (isNew) m_state.openBookmarks.insert(cell.code);
    } else if (m_state.openBookmarks.erase(cell.code) > 0 && known->second.part == m_storyKind) {
        known->second.range.end = m_text.end();
    }
}

void StoryWriter::writeFieldMark(const CTextChar& cell) {
    const auto* link = dynamic_cast<const CHyperlink*>(m_state.document.m_FieldList->findById(cell.code));
    if (!link) return;
    const bool isStart = (cell.getSubKind() & kFieldStart) != 0;
    // An open field ends at either mark of a link, and writeCells opens the next one for the
    // innermost link that remains. So a link within a link divides the outer one instead of
    // nesting in it.
    if (link->m_nLinkType != LinkType::memo) {
        closeHyperlink();
        if (isStart)
            m_links.push_back(link);
        else
            std::erase(m_links, link);
    } else if (m_storyKind != TextPart::main) {
        // Just the link is noted here, without a range. The next paragraph end of the main text
        // writes it as a comment on that place.
        if (isStart) m_state.displacedComments.push_back(link);
    } else if (isStart) {
        m_state.openComments.push_back({cell.code, CommentAt({m_text.end()}, *link)});
    } else {
        // The list holds the ends that are still ahead. Were this one left in it, endParagraph
        // would wait for an end that has passed.
        if (const auto end = m_state.fieldEnds.find(cell.code); end != m_state.fieldEnds.end())
            m_state.fieldEnds.erase(end);
        endComment(cell.code);
    }
}

// Of the marks from the document's file, this format supports fields and tracked changes.
void StoryWriter::writeFileMark(const CTextChar& cell) {
    using Kind = word::FileMark::Kind;
    if (const std::optional<Cp> place = PlaceOfMark(cell.code)) return m_text.markPlace(*place);
    // An id belongs to one of these uses, and the others ignore it: endFields does nothing for a
    // field that is not open.
    if (cell.getSubKind() & kBookmarkEnd) {
        if (cell.code == m_replaced) m_replaced = 0;
        m_changes.end(cell.code);
        return endFields(cell.code);
    }
    const word::FileMarks* marks = word::FileMarks::of(m_state.document);
    const word::FileMark* mark = marks ? marks->find(cell.code) : nullptr;
    // Relies on the order of the kinds: those from rows on are not marks within text and are
    // skipped.
    if (!mark || mark->kind >= Kind::rows) return;
    if (mark->kind == Kind::paragraphEnd) return markParagraphEnd(*mark);
    if (mark->change || mark->formatChange || mark->kind == Kind::look) return beginChange(cell.code, *mark);
    const bool isChoice = mark->form && mark->kind == Kind::markup;
    if (isChoice || mark->content == word::kNoBreakHyphen) return writeReplaced(cell, *mark);
    // A field is begun only when its end will be met too, so that no begin is left without its
    // end.
    if (mark->kind == Kind::field && word::IsFieldAlive(*mark, m_rest, cell.code) && hasFieldEnd(cell.code))
        beginField(cell, *mark);
}

void StoryWriter::beginField(const CTextChar& cell, const word::FileMark& field) {
    PropertyBuffer separator;
    // The number in the separator names the object that belongs to the field, and the set records
    // which objects are still in use.
    if (field.object != 0) {
        separator.add(sprmCPicLocation, field.object).add(sprmCFOle2, 1);
        m_state.objects.insert(field.object);
    }
    // Other programs give the whole result, and Word a new one, the look of the field's first characters.
    const std::span<const CTextChar> shown = word::CellsOfFileMark(m_rest, cell.code);
    const auto first = std::ranges::find_if(shown, IsText);
    const Grpprl look = first == shown.end() ? Grpprl() : chpxOf(first->attrIndex);
    m_text.writeFieldBegin(
        FieldCodeOf(field.content), m_state.bookmarkNames.inInstruction(Utf8ToUtf16(field.content)), look,
        separator.data(),
        field.form ? std::optional(m_state.addFormField(*field.form, cell.code)) : std::nullopt);
    m_openFields.push_back(cell.code);
    // What somebody has typed within its marks, such as those of an index entry, would not be shown there.
    if (field.isSilent) endFields(cell.code);
}

// Writes a check box, a drop-down list or a non-breaking hyphen, unless its text has been changed.
void StoryWriter::writeReplaced(const CTextChar& cell, const word::FileMark& mark) {
    const std::span<const CTextChar> shown = word::CellsOfFileMark(m_rest, cell.code);
    const bool isUnchanged = std::ranges::equal(shown, mark.text, [](const CTextChar& each, char16_t code) {
        return IsText(each) && each.code == code;
    });
    // The replacement stands for the original text, so any edit, or no text, leaves the cells to
    // be written as they are. Cells that reach to the end of the paragraph have no end mark in it
    // that would clear m_replaced.
    if (!isUnchanged || shown.empty() || shown.size() == m_rest.size()) return;
    m_replaced = cell.code;
    const Grpprl chpx = chpxOf(shown.front().attrIndex);
    if (!mark.form) return m_text.append(std::u16string(1, chNoBreakHyphen), chpx);
    const std::string_view instruction = mark.form->instruction();
    m_text.writeFieldBegin(FieldCodeOf(instruction), Utf8ToUtf16(instruction), chpx, {},
                           m_state.addFormField(*mark.form, cell.code));
    m_text.writeFieldEnd(chpx);
}

// ---- Tracked changes

void StoryWriter::beginChange(int32_t id, const word::FileMark& mark) {
    // Markup here holds deleted text, which is complete in itself. Other changes apply to the text
    // that follows, until writeFileMark meets their end.
    if (mark.kind != word::FileMark::Kind::markup) return m_changes.begin(id);
    if (mark.change) writeHidden(id, *mark.change);
}

// Deleted text that is not shown. The lines of the paragraph are not as high as it may be.
void StoryWriter::writeHidden(int32_t id, const word::TrackedChange& change) {
    // The hidden text goes through writeText, which records its looks. The scoped values drop
    // these again, so that they affect neither the line height nor the number of the shown
    // paragraph.
    const ScopedValue ofShownText(m_largestAttr, -1);
    const ScopedValue lastShown(m_lastAttr, -1);
    m_changes.begin(id);
    for (std::span<const CTextChar> text(change.hiddenText.begin(), change.hiddenText.end());
         !text.empty();) {
        const CTextChar& first = text.front();
        const auto end =
            std::ranges::find_if(text, [&](const CTextChar& cell) { return !cell.isLike(first); });
        if (IsText(first))
            writeText({text.begin(), end});
        else if (m_storyKind == TextPart::main)
            writeHiddenMark(first, change);
        text = text.subspan(IsText(first) ? end - text.begin() : 1);
    }
    // Ends comments whose end was not within the hidden text. Hidden ids are complements, so that
    // they cannot meet shown ones: comment 5 is open as -6. One that has already ended is no
    // longer found and is skipped.
    for (const auto& comment : change.hiddenComments) endComment(~comment->m_nId);
    m_changes.end(id);
}

void StoryWriter::writeHiddenMark(const CTextChar& mark, const word::TrackedChange& change) {
    const CHyperlink* comment = mark.getKind() == CharKind::field ? change.findComment(mark.code) : nullptr;
    if (comment && (mark.getSubKind() & kFieldStart))
        m_state.openComments.push_back({~mark.code, CommentAt({m_text.end()}, *comment)});
    else if (comment)
        endComment(~mark.code);
    else
        writeNote(mark, CollectParagraphs(change.hiddenNotes.at(mark.code)->getFirst()), true);
}

// Readers do not count it.
PropertyBuffer StoryWriter::listOfHidden(const word::JoinedParagraph& item) const {
    PropertyBuffer papx;
    if (item.hiddenList == 0) return papx;
    const std::optional<uint16_t> ilfo = m_state.numbers
                                             ? m_state.fileLists.findListOf(*m_state.numbers, item.hiddenList)
                                             : m_state.lists.listOfHidden(m_storyKind, item.hiddenList);
    if (ilfo) papx.add(sprmPIlvl, item.level).add(sprmPIlfo, *ilfo);
    return papx;
}

void StoryWriter::markParagraphEnd(const word::FileMark& mark) {
    const auto isMark = [](const CTextChar& cell) { return cell.getKind() == CharKind::bookmark; };
    // Unless it joins paragraphs, the mark describes the end of this one. With anything but
    // bookmarks behind it, the paragraph now ends elsewhere, and the mark no longer applies.
    if (!mark.joined && !std::ranges::all_of(m_rest, isMark)) return;
    if (!word::WouldJoinNow(m_state.document, mark, m_following))
        m_changeOfMark = EncodeChange(m_state, mark);
    if (mark.formatChange)
        m_changeOfFormat.add(sprmPPropRMark90, m_state.encodeAuthor(*mark.formatChange).operand());
    if (!mark.joined) return;
    // Several paragraphs of the file are shown as one, and each of these marks ends one of them.
    // The first with shown text takes the number and leaves the list empty, so the rest gets none.
    // The changes set above must be ready by now, since endParagraph uses them up.
    const bool hasLabel = mark.joined->list != 0 && m_largestAttr >= 0;  // which stands in front of its text
    endParagraph(m_state.document.m_ParaAttrPool.get(mark.joined->paraAttr),
                 hasLabel ? std::exchange(*m_list, {}) : listOfHidden(*mark.joined), mark.joined->mark,
                 Ending::paragraph);
}

void StoryWriter::beginHyperlink(const CHyperlink& link, Grpprl chpx) {
    // A place marked for the next text would otherwise fall on the field's code. It is taken back
    // and marked again behind the beginning of the field.
    const std::optional<Cp> placeOfText = m_text.takePlace();
    m_text.writeFieldBegin(fltHyperlink, HyperlinkInstruction(m_state, link), chpx);
    if (placeOfText) m_text.markPlace(*placeOfText);
    m_openFields.push_back(kHyperlink);
}

// Also ends the fields nested in it.
void StoryWriter::endFields(int32_t id) {
    const auto field = std::ranges::find(m_openFields, id);
    // Fields have to end in the reverse order of their beginnings. With 4, 7 and a link open,
    // ending 7 writes two ends and leaves 4. An id that is not open writes none.
    for (auto open = field; open != m_openFields.end(); ++open) m_text.writeFieldEnd({});
    m_openFields.erase(field, m_openFields.end());
}

// An index in columns has sections of its own.
bool StoryWriter::hasFieldEnd(int32_t id) const {
    if (word::HasFileMarkEnd(m_state.document, m_rest, m_following, id)) return true;
    const auto end = m_state.fileFieldEnds.find(id);
    return isBody() && end != m_state.fileFieldEnds.end() && end->second.section >= m_state.sections.size();
}

// But for those that go on with text of the next one.
void StoryWriter::endFieldsOfSection() {
    // With three sections in the list, a field that ends in section 2 is closed, one in section 3
    // just if no text precedes its end, and one in section 4 stays open. Closing the first such
    // field also closes those nested in it.
    const auto endsHere = [&](int32_t id) {
        const auto end = m_state.fileFieldEnds.find(id);
        const size_t next = m_state.sections.size();
        return end == m_state.fileFieldEnds.end() || end->second.section < next ||
               (end->second.section == next && !end->second.isBehindText);
    };
    const auto first = std::ranges::find_if(m_openFields, endsHere);
    if (first != m_openFields.end()) endFields(*first);
}

void StoryWriter::endComment(int32_t id) {
    const auto open = std::ranges::find(m_state.openComments, id, &OpenComment::id);
    if (open == m_state.openComments.end()) return;
    // The range ends before the reference character, which is appended last. Comments are listed
    // in the order in which they end, which is also that of their reference characters in the
    // text.
    open->comment.range.end = m_text.end();
    m_state.comments.push_back(std::move(open->comment));
    m_state.openComments.erase(open);
    m_text.appendSpecial(chComment, {});
}

// Comments in text boxes and notes are moved to the end of the paragraph in which these are anchored.
void StoryWriter::writeDisplacedComments() {
    for (const CHyperlink* comment : std::exchange(m_state.displacedComments, {})) {
        m_state.comments.push_back(CommentAt({m_text.end(), m_text.end()}, *comment));
        m_text.appendSpecial(chComment, {});
    }
}

// ---- Frames

// An endnote may be on another page than the text that refers to it. What a file has in a paragraph with a
// frame stays there.
bool StoryWriter::movesOut(const CFrame& frame) const {
    const bool isInFile = m_state.numbers && m_state.numbers->shapes.contains(getLastingId(frame));
    return !mayFloat() && m_storyKind != TextPart::endnotes && frame.m_nWrapMode == WrapMode::none &&
           !isInFile && BoxAround(frame);
}

void StoryWriter::writeDisplacedFrames() {
    // Repeated, since writing a frame can write a text box, whose writer may displace further
    // frames into the same list.
    while (!m_state.displacedFrames.empty())
        for (CFrame* frame : std::exchange(m_state.displacedFrames, {})) writeFrameAnchor(*frame, {});
}

void StoryWriter::writeFrameAnchor(CFrame& frame, Grpprl chpx) {
    // These have already been written as blocks in front of the paragraph.
    if (frame.getTable() || needsFramedParagraphs(frame)) return;
    if (movesOut(frame)) return m_state.displacedFrames.push_back(&frame);
    const bool isPicture = AsPictureFrame(&frame) && frame.m_nType == FrameType::rectangle;
    // In a line of text a picture is a rectangle, but a shape that is filled with it can stand there too.
    const bool isCut = isPicture && frame.m_pShapeAttr && !FindPackageObject(frame);
    // A picture stands in the line when it is inline or nothing can float here. One that has to be
    // cut to the outline of its shape becomes a shape instead, even in the line, as long as shapes
    // are possible.
    if (isPicture && !(isCut && mayFloat()) && (frame.isInline() || !mayFloat())) {
        writeInlinePicture(frame, chpx);
    } else if (mayFloat()) {
        writeShapeAnchor(frame, chpx);
    } else if (CFrameList* members = frame.getChildren()) {
        // Where nothing can float, a group is dissolved into its members. A member with text gets
        // nothing here, because writeBlocksOf has written that text already.
        for (CFrame& member : *members) writeFrameAnchor(member, chpx);
    } else if (!hasText(frame)) {
        writeInlinePicture(frame, chpx);  // a shape can be one too
    }
}

void StoryWriter::appendPicture(uint32_t fcPic, Grpprl chpx) {
    m_text.appendSpecial(chPicture, PropertyBuffer().append(chpx).add(sprmCPicLocation, fcPic).data());
}

void StoryWriter::writeInlinePicture(CFrame& frame, Grpprl chpx) {
    const auto* link =
        dynamic_cast<const CHyperlink*>(m_state.document.m_FieldList->findFrameHyperlink(frame.getId()));
    // A field of the surrounding text stays the only link, since links are not nested. The
    // object's field lies within the link, so they end in the reverse order.
    const bool opensLink = link && std::ranges::count(m_openFields, kHyperlink) == 0;
    if (opensLink) beginHyperlink(*link, chpx);
    const bool isObject = beginObject(frame, chpx);
    appendPicture(m_state.addInlinePicture(frame), chpx);
    if (isObject) m_text.writeFieldEnd(chpx);
    if (opensLink) closeHyperlink();
}

// A shape in the text is a field whose result is an empty picture that reserves its room.
void StoryWriter::writeShapeAnchor(CFrame& frame, Grpprl chpx) {
    if (frame.isInline()) m_text.writeFieldBegin(fltShape, u" SHAPE  \\* MERGEFORMAT ", chpx);
    const PlacedShape shape = placeShape(frame);
    // The anchor takes the position of the character appended next, so nothing may come between.
    m_state.drawings.addAnchor(m_storyKind, m_text.end(), shape);
    PropertyBuffer look;
    look.append(chpx);
    if (m_state.numbers) look.add(sprmCPicLocation, shape.spid);  // to know it again
    m_text.appendSpecial(chShape, look.data());
    if (!frame.isInline()) return;
    appendPicture(m_state.addPlaceholder(frame), chpx);
    m_text.writeFieldEnd(chpx);
}

bool StoryWriter::beginObject(CFrame& picture, Grpprl chpx) {
    constexpr uint32_t kFirstNumber = 1300000000;
    std::optional<PackageObject> object = FindPackageObject(picture);
    if (!object) return false;
    // The numbers count up from the first by the size of the map, so no entry may be removed while
    // writing. The field refers to the object by the same number.
    const uint32_t number = kFirstNumber + static_cast<uint32_t>(m_state.packageObjects.size());
    m_text.writeFieldBegin(fltEmbed, u" EMBED " + Utf8ToUtf16(object->programId) + u' ', chpx,
                           PropertyBuffer().add(sprmCPicLocation, number).add(sprmCFOle2, 1).data());
    m_state.packageObjects[number] = std::move(*object);
    return true;
}

PlacedShape StoryWriter::placeShape(CFrame& frame) {
    PlacedShape shape{&frame, m_state.numberOf(frame, m_storyKind)};
    const bool hasTextInFile = m_state.numbers && m_state.numbers->shapesWithText.contains(shape.spid);
    if (CFrameList* members = frame.getChildren()) {
        // Tables in a group have no shape of their own, and writeBlocksOf has put them in front of
        // the paragraph.
        for (CFrame& member : *members)
            if (!member.getTable()) shape.members.push_back(placeShape(member));
    } else if (hasTextInFile || art::TakesShapeText(m_state.document, frame)) {
        const TextPart part = m_storyKind == TextPart::main ? TextPart::textBoxes : TextPart::headerTextBoxes;
        const bool isNew = m_state.numbers && !hasTextInFile;
        // A shape that has no text in the existing file must not shift the text of the others. The
        // part is set aside, the new text is written into an empty one, and both are exchanged
        // back below.
        PartText others = isNew ? std::exchange(m_state[part], {}) : PartText();
        // Registered before the text is written, as it records where that begins.
        if (!isNew)
            shape.textNumber = m_state.drawings.addTextBox(m_storyKind, m_state[part].end(), shape.spid);
        const ScopedValue textOf(m_state.newShape, isNew ? shape.spid : 0);
        const Cp start = m_state[part].end();
        StoryWriter(m_state, part).write(CollectParagraphs(frame.getFirstLine()));
        // One character more than at the start is the paragraph mark alone: from 40 to 41 the box
        // is empty. If the file has such a box with one mark, it is ended the same way. Otherwise
        // a guard follows the text.
        const bool isEmpty = m_state[part].end() == start + 1;
        if (isEmpty && m_state.numbers && m_state.numbers->shapesWithOneMark.contains(shape.spid))
            m_state[part].endStory();
        else
            m_state[part].appendGuard();
        if (isNew)
            m_state.newShapeTexts.push_back(
                {shape.spid, part, std::exchange(m_state[part], std::move(others))});
    }
    return shape;
}

}  // namespace kx::doc
