/*
 * Builds the paragraphs of one text from the runs, spaces, frames and tables that it is given.
 * m_line is the open paragraph, m_lines holds the finished ones. Spaces, margins, paddings, labels
 * and carried marks are held back on arrival, and beginContent or beginParagraph puts them in once
 * something follows. breakParagraph closes the open paragraph and gathers margins, which applyGap
 * divides between it and the next. finish has to come last, as it gives the lines away.
 */
#include "engine/html/convert/story.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/common/text/scripts.h"
#include "engine/html/css/declarations.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/anchored_objects.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/start_indent.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/seen_characters.h"

namespace kx::html {

namespace {

bool EndsWithLineBreak(const CLine& line) {
    const CTextChar* last = line.getLastChar();
    return last && IsLineEndChar(*last);
}

// Besides the marks of bookmarks and the label of a list item.
bool IsSingleSpace(const CLine& line) {
    const auto isText = [](const CTextChar& cell) {
        return cell.getKind() != CharKind::bookmark && !IsListLabelChar(cell);
    };
    const CTextChar* last = line.getLastChar();
    return std::ranges::count_if(line.m_Chars, isText) == 1 && isText(*last) && IsPlainTextCharacter(*last) &&
           last->code == u' ';
}

// Mails and pages call the signs of a symbol font by letters.
std::u16string AsSigns(std::u16string_view text) {
    std::u16string signs(text);
    // Codes above the space and up to 0xFF get the bits of the symbol area; no-break spaces and
    // soft hyphens keep their meaning.
    for (char16_t& code : signs)
        if (code > u' ' && code <= 0xFF && code != kNoBreakSpace && code != kSoftHyphen) code |= kSymbolArea;
    return signs;
}

int32_t LargestSize(const CWpDocument& document, const CLine& line) {
    int32_t largest = 0;
    for (const CTextChar& cell : line.m_Chars)
        if (IsPlainTextCharacter(cell)) largest = std::max<int32_t>(largest, document.getCharAttr(cell).size);
    return largest;
}

}  // namespace

// ---- Within a paragraph

void Story::addText(std::u16string_view text, const Pen& pen) {
    constexpr std::u16string_view kClosing = u",.;:!?)]}»”’…";
    if (text.empty()) return;
    // Only a space that keepApart asked for goes away before closing punctuation; one that the
    // page itself has stays.
    if (m_space && !m_space->isInPage && kClosing.find(text.front()) != kClosing.npos) m_space.reset();
    beginContent(pen);
    if (m_font != pen.look.fontIdLatin) {
        m_font = pen.look.fontIdLatin;
        m_hasSigns = !SignsOfLook(m_document, pen.look).empty();
    }
    if (m_hasSigns)
        put(AsSigns(text), pen.look);
    else
        put(text, pen.look);
}

void Story::addSpace(const Pen& pen, bool isInLine) {
    const bool beginsPiece = m_isPiece && isInLine && !m_line && !m_hasBlocks;
    // Spaces in a row become one, with the look of the first. At the start of a paragraph or
    // behind a line break there is none, except for an inline space at the start of a piece.
    if (m_space) {
        m_space->isInPage = true;
        m_space->isInLine |= isInLine;
    } else if (beginsPiece || (m_line && !EndsWithLineBreak(*m_line))) {
        m_space = {pen.look, pen.link, true, isInLine};
    }
}

void Story::keepApart(const Pen& pen) {
    if (m_line && !m_space && !EndsWithLineBreak(*m_line)) m_space = {pen.look, pen.link, false};
}

void Story::addLineBreak(const Pen& pen) {
    m_space.reset();
    // Without the link, so that no field end stands behind the break and closeParagraph finds it
    // as the last character.
    beginContent(pen.withoutLink());
    m_line->m_Chars.add({m_document.m_CharAttrPool.findOrAdd(pen.look), kLineBreak});
}

void Story::addFrame(std::unique_ptr<CFrame> frame, const Pen& pen) {
    if (pen.link) m_document.m_FieldList->addFrameHyperlink(std::make_unique<CHyperlink>(*pen.link), *frame);
    if (frame->isInline()) {
        beginContent(pen.withoutLink());
        if (m_paragraph.lineRule == LineRule::exact) m_paragraph.lineRule = LineRule::atLeast;
    }
    if (!frame->isInline() && frame->m_nInlineAlign != InlineAlign::none)
        m_sidesInUse |= frame->m_nInlineAlign == InlineAlign::left ? kClearsLeft : kClearsRight;
    (m_line ? m_line->m_Chars : m_carried).add(anchor(std::move(frame), pen.look));
}

void Story::insertAnchorBookmark(const RefString& name) {
    const int32_t id = m_document.m_BookmarkList->create(name).m_nId;
    // Start and end stand side by side and wait in m_carried until the next content, whose place
    // they mark.
    for (BookmarkSubKind end : {kBookmarkStart, kBookmarkEnd}) m_carried.add(BookmarkMark(id, end));
}

void Story::beginComment(std::unique_ptr<CHyperlink> comment) {
    m_comments.push_back(&m_document.m_FieldList->addField(std::move(comment)));
    m_carried.add(FieldMark(*m_comments.back(), kFieldStart));
}

void Story::endComment() {
    m_carried.add(FieldMark(*m_comments.back(), kFieldEnd));
    m_comments.pop_back();
    // The end mark goes into the open line at once; held back, it would stretch the comment into
    // the next paragraph.
    if (m_line) m_line->m_Chars.append(std::exchange(m_carried, {}));
}

CTextChar Story::anchor(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    return adoptAnchoredFrame(m_document, std::move(frame), m_document.m_CharAttrPool.findOrAdd(look));
}

// What is typed behind the text begins with it, too.
static CCharAttr MarkLook(const Pen& pen) {
    CCharAttr look = pen.look;
    look.shaded = 0;
    look.textColor = pen.markColor;
    look.effects = pen.markEffects;
    return look;
}

// The order matters: the old link ends first, then come the waiting space and the carried marks,
// then the new link begins. So the space between two links belongs to neither.
void Story::beginContent(const Pen& pen) {
    if (!m_line) beginParagraph(pen);
    if (pen.link != m_link) switchLink(nullptr);
    if (std::optional<Space> space = std::exchange(m_space, std::nullopt)) {
        // A space from within a link that has ended would otherwise be underlined outside of it.
        if (space->link != m_link) space->look.effects &= ~kUnderline;
        put(u" ", space->look);
    }
    m_line->m_Chars.append(std::exchange(m_carried, {}));
    switchLink(pen.link);
    m_markLook = MarkLook(pen);
}

void Story::put(std::u16string_view text, CCharAttr look, uint8_t subKind) {
    CTextChar cell = CTextChar::make(0, 0, CharKind::text, subKind);
    if (m_field) m_field->m_strDisplay += RefString(text);
    // Text belongs to the link if one is open, else to the comment begun last. Labels come with a
    // sub kind of their own and keep it.
    if (const CField* field = m_field || m_comments.empty() ? m_field : m_comments.back();
        field && subKind == 0)
        cell.setKindAndSubKind(CharKind::field, FieldMarkSubKind(*field, kFieldText));
    CCharAttrPool& looks = m_document.m_CharAttrPool;
    // Direction is part of the look, so one run may need two entries of the pool. Each character
    // picks its own: Hebrew and Arabic the right-to-left one.
    const int32_t leftToRight = looks.findOrAdd(look);
    constexpr int32_t kLettersPerTurn = 1 << 16;
    look.rightToLeft = true;
    for (char16_t code : text) {
        // Control characters are left out, as they are marks in the model.
        cell.attrIndex = IsHebrewOrArabic(code) ? looks.findOrAdd(look) : leftToRight;
        if (code >= u' ' || code == u'\t') m_line->m_Chars.add(cell.withCode(code));
        if (m_line->getCharCount() % kLettersPerTurn == 0) YieldToNextTask();
    }
    m_characterCount += std::ssize(text);
    m_column += text.size();
}

void Story::switchLink(const std::shared_ptr<const CHyperlink>& link) {
    if (link == m_link) return;
    if (m_field) m_line->m_Chars.add(FieldMark(*std::exchange(m_field, nullptr), kFieldEnd));
    m_link = link;
    if (!link) return;
    // closeParagraph ends the link and the next content begins it again, so a link over three
    // paragraphs makes three fields, each from a clone.
    m_field = &static_cast<CHyperlink&>(m_document.m_FieldList->addField(link->cloneField()));
    m_line->m_Chars.add(FieldMark(*m_field, kFieldStart));
}

// ---- Between paragraphs

void Story::beginParagraph(const Pen& pen) {
    m_line = std::make_unique<CLine>();
    m_column = 0;
    m_paragraph = pen.paragraph;
    // Comes before applyGap, which clears the margin that is read here and compares the border
    // that is changed here. The label comes after both, since applyGap still asks for its id.
    separateBoxes(pen.box);
    applyGap();
    if (const std::optional<ItemLabel> label = std::exchange(m_label, std::nullopt)) applyLabel(*label);
}

// Consecutive paragraphs with the same border and background are in one box. So a box behind another one like
// it gets its colours in a shade that differs, which nobody sees.
void Story::separateBoxes(const HtmlElement* box) {
    constexpr uint32_t kLeastBlue = 0x010000;
    // Decided when the box changes and kept for its further paragraphs, which thus get the same
    // shade.
    if (const CLine* last = m_lines->getLast(); m_box != box) {
        const CParaAttr& above = m_document.m_ParaAttrPool.get(last ? last->m_nParaAttr : 0);
        const bool isFramed = m_paragraph.borderSides & (kBorderTop | kBorderBottom);
        // The paragraph above is compared with the colours it was stored with, so of three like
        // boxes in a row only the second is shifted.
        m_isOtherShade = last && above.border() == m_paragraph.border() &&
                         (isFramed || (m_margin > 0 && above.shading() == m_paragraph.shading()));
    }
    m_box = box;
    if (!m_isOtherShade) return;
    m_paragraph.borderColor ^= kLeastBlue;
    if (m_paragraph.shadeColor != ParaShading::kNone) m_paragraph.shadeColor ^= kLeastBlue;
}

// A box that goes on behind another one, or behind a paragraph of its own border, begins anew there.
int32_t Story::spaceForBorder(const CLine& above) const {
    const ParaBorder& border = m_paragraph.border();
    const bool begins = m_document.m_ParaAttrPool.get(above.m_nParaAttr).border() != border;
    return begins && (border.borderSides & kBorderTop) ? border.borderSpaceTop : 0;
}

// Half of a gap belongs to each of the two paragraphs, or all of it where they share it.
static ParagraphGap Divide(int32_t gap, const CWpDocument& document) {
    // A gap of 101 gives 51 to the lower paragraph and 50 to the upper one where the document adds
    // the two; otherwise both get 101.
    return document.m_bAddsSpaces ? ParagraphGap{gap - gap / 2, gap / 2} : ParagraphGap{gap, gap};
}

// The margins of a list are around all of its items, also of those that are written later.
void Story::applyGap() {
    // Taken out even when gaps are dropped, so that they do not reach a later paragraph.
    const int32_t margin = std::exchange(m_margin, 0), padding = std::exchange(m_padding, 0);
    const int32_t stated = std::exchange(m_statedMargin, 0);
    CLine* above = m_lines->getLast();
    const int32_t gap = std::max(margin + padding, above ? spaceForBorder(*above) : 0);
    if (m_gaps == Gaps::dropped || gap <= 0) return;
    if (!above) {
        // At the top of the text, padding and a margin that the page states count in full. The
        // usual margin counts only outside Gaps::between.
        m_paragraph.spaceBefore =
            padding + std::max(stated, m_gaps == Gaps::between ? 0 : Divide(margin, m_document).above);
        return;
    }
    // Behind a table, the line of the table takes the whole gap as its space after.
    const ParagraphGap divided = above->m_Holds.table ? ParagraphGap{0, gap} : Divide(gap, m_document);
    m_paragraph.spaceBefore = divided.above;
    const int32_t list = m_label ? m_label->bulletId : 0;
    const bool isSameList = list == above->m_nBulletId;
    // Where the numbering id changes, the spaces at the edge of a list are marked automatic:
    // before its first item and after its last.
    m_paragraph.automaticBefore = list != 0 && !isSameList;
    setSpaceAfter(*above, divided.below, above->m_nBulletId != 0 && !isSameList);
}

void Story::setSpaceAfter(CLine& line, int32_t space, bool isAutomatic) {
    // Entries of the pool can be shared by many paragraphs, so a changed copy is looked up instead
    // of changing the entry.
    CParaAttr paragraph = m_document.m_ParaAttrPool.get(line.m_nParaAttr);
    paragraph.spaceAfter = space;
    paragraph.automaticAfter = isAutomatic;
    line.m_nParaAttr = m_document.m_ParaAttrPool.findOrAdd(paragraph);
}

void Story::applyLabel(const ItemLabel& label) {
    CCharAttr look = label.look;
    look.effects &= kBold | kItalic;
    look.shaded = 0;
    const int32_t width = label.bulletId == 0 ? ItemLabel::kDefinitionWidth : ItemLabel::kWidth;
    int32_t& indent = StartIndentOf(m_paragraph);
    // The start indent goes back to where the label begins, but not below 0, and the negative
    // first indent holds the width of the label.
    indent = std::max(indent - width, 0);
    m_paragraph.firstIndent = -width;
    if (label.bulletId == 0) return put(label.text, look);
    put(label.text, look, kListLabel);
    m_line->m_nBulletId = label.bulletId;
    // The level is kept to four bits; the 0 to 8 that ConvertList gives fit.
    m_line->m_nLevel = static_cast<uint8_t>(label.level) & 15;
    m_line->m_nOutlineOrder = label.number;
    m_line->m_bRestartsNumbering = label.isFirst;
}

void Story::breakParagraph(Margin margin) {
    // Comes before m_hasBlocks is set, since closeParagraph reads that to see whether this line is
    // the whole piece.
    if (m_line) closeParagraph(0);
    m_hasBlocks = true;
    m_space.reset();
    // Margins collapse to the largest: 200 and then 300 give 300.
    m_margin = std::max(m_margin, margin.size);
    if (margin.isStated) m_statedMargin = std::max(m_statedMargin, margin.size);
}

// Floating frames take no line, but what follows cannot hold their anchors.
void Story::leaveCarriedFrames(const Pen& pen) {
    constexpr uint16_t kLowest = 20;
    const auto isAnchor = [](const CTextChar& cell) { return cell.getKind() == CharKind::anchor; };
    // Bookmarks and comment marks alone need no paragraph and stay carried.
    if (std::ranges::none_of(m_carried, isAnchor)) return;
    CCharAttr low = pen.look;
    low.size = low.size2 = kLowest;
    endParagraph({low, pen.paragraph, nullptr, pen.box});
}

// There is only one mark for both sides. A frame that would go on beside the text keeps it from being set.
void Story::clearSides(uint8_t sides, const Pen& pen) {
    breakParagraph();
    // With frames on both sides, clearing only the left does nothing.
    if (m_sidesInUse == 0 || (m_sidesInUse & ~sides) != 0) return;
    leaveCarriedFrames(pen);
    m_sidesInUse = 0;
    CLine* last = m_lines->getLast();
    if (last && !last->m_Holds.table && !last->endsWithPageBreak())
        last->m_Chars.getLast()->setSubKind(kEndsSides);
}

void Story::addPadding(int32_t padding) {
    constexpr int32_t kMost = 14400;
    if (padding <= 0) return;
    // The margin so far becomes part of the padding, so later ones no longer collapse with it:
    // margin 200, padding 100 and margin 300 make 600.
    m_padding = std::min(m_padding + std::exchange(m_margin, 0) + padding, kMost);
    m_statedMargin = 0;
}

void Story::endParagraph(const Pen& pen, uint8_t markSubKind) {
    m_space.reset();
    beginContent(pen.withoutLink());
    closeParagraph(markSubKind);
}

void Story::closeParagraph(uint8_t markSubKind) {
    // Needs m_line, as the end mark of the link goes into it.
    switchLink(nullptr);
    m_space.reset();
    // A line break at the end of a block has no effect, and a single space only gives it the height of a
    // line.
    const bool isAll = m_isPiece && !m_hasBlocks;
    if (EndsWithLineBreak(*m_line) || (IsSingleSpace(*m_line) && !isAll))
        m_line->m_Chars.removeAt(m_line->getCharCount() - 1);
    // The height may have been stated for smaller text.
    if (m_paragraph.lineRule == LineRule::exact && m_paragraph.lineValue < LargestSize(m_document, *m_line))
        m_paragraph.lineRule = LineRule::atLeast;
    m_line->m_Chars.add(CTextChar::make(kParagraphMark, m_document.m_CharAttrPool.findOrAdd(m_markLook),
                                        CharKind::text, markSubKind));
    m_line->m_nParaAttr = m_document.m_ParaAttrPool.findOrAdd(m_paragraph);
    m_line->m_bParaStart = m_line->m_bParaEnd = true;
    m_line->setUnplaced();
    rebindAnchors(m_document, *m_lines->append(std::move(m_line)));
}

void Story::breakPage(const Pen& pen) {
    breakParagraph();
    CLine* last = m_lines->getLast();
    // Where no paragraph mark is free to hold the break, a paragraph without text takes it, so a
    // second break in a row leaves an empty page.
    if (!last || last->m_Holds.table || last->endsWithPageBreak()) return endParagraph(pen, kPageBreak);
    last->m_Chars.getLast()->setSubKind(kPageBreak);
}

void Story::beginPage(const Pen& pen) {
    breakParagraph();
    // Does nothing at the start of the text or right behind a break, so that no empty page arises.
    if (const CLine* last = m_lines->getLast(); last && !last->endsWithPageBreak()) breakPage(pen);
}

void Story::addTable(std::unique_ptr<CFrame> table, const Pen& pen) {
    breakParagraph();
    if (!table->isInline()) return addFrame(std::move(table), pen.withoutLink());
    // The line of a table has no room for a label, so the label gets a paragraph of its own above.
    if (m_label) endParagraph(pen);
    leaveCarriedFrames(pen);
    // Not beginContent, which would put the carried marks beside the table; they go into its first
    // cell below.
    beginParagraph(pen);
    m_paragraph.lineRule = LineRule::percent;
    m_paragraph.lineValue = 100;
    m_markLook = MarkLook(pen);
    // The files of word processors have no paragraph around a table, so those beside it have all the space.
    if (CLine* above = m_lines->getLast()) {
        const CParaAttr& format = m_document.m_ParaAttrPool.get(above->m_nParaAttr);
        const ParagraphGap gap{format.spaceAfter, std::exchange(m_paragraph.spaceBefore, 0)};
        setSpaceAfter(*above, gap.size(m_document.m_bAddsSpaces), format.automaticAfter);
    }
    if (!m_carried.isEmpty()) moveBookmarksInto(*table->getTable());
    m_line->m_Chars.add(anchor(std::move(table), pen.look));
    m_line->m_Holds.table = true;
    closeParagraph(0);
}

// Into the first paragraph of the table, since the line that it is in has no text.
void Story::moveBookmarksInto(const CTable& table) {
    CLine& line = *table.getCellFrames().front()->getFirstLine();
    // A table at the start of the cell is entered in turn, until a line without one is found.
    if (line.m_Holds.table)
        return moveBookmarksInto(*line.getFirstChar()->getAnchoredFrame(&m_document)->getTable());
    int32_t at = 0;
    while (IsListLabelChar(*line.getChar(at))) ++at;
    line.m_Chars.insertAllAt(at, std::exchange(m_carried, {}));
    rebindAnchors(m_document, line);
}

// ---- Its lines

// Except the last line, which may still get a gap below it.
void Story::moveFinishedLinesTo(CLineList& lines) {
    while (m_lines->getFirst() != m_lines->getLast()) lines.append(m_lines->unlink(*m_lines->getFirst()));
}

std::unique_ptr<CLineList> Story::finish(const Pen& pen) {
    const CLine* last = m_lines->getLast();
    // Marks left over go in before the last paragraph mark, which saves an empty paragraph. Behind
    // a table they stay carried, and endParagraph below makes a paragraph for them.
    if (!m_line && last && !last->m_Holds.table) {
        CLine& line = *m_lines->getLast();
        line.m_Chars.insertAllAt(line.getCharCount() - 1, std::exchange(m_carried, {}));
        rebindAnchors(m_document, line);
    }
    // A pending space at the end of a piece is written out, where closing a paragraph would drop
    // it.
    if (m_isPiece && m_space && m_space->isInLine) {
        if (!m_line) beginParagraph(pen);
        if (m_space->link != m_link) switchLink(nullptr);
        put(u" ", m_space->look);
    }
    // Gives an empty text its one paragraph, so there is a last line for the space below.
    if ((!m_line && !last) || !m_carried.isEmpty()) endParagraph(pen);
    breakParagraph();
    // Padding and stated margins count at the bottom; a usual margin does not.
    if (const int32_t space = m_padding + m_statedMargin; space > 0 && m_gaps != Gaps::dropped)
        setSpaceAfter(*m_lines->getLast(), space,
                      m_gaps == Gaps::kept && m_lines->getLast()->m_nBulletId != 0);
    return std::move(m_lines);
}

}  // namespace kx::html
