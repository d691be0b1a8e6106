/*
 * Gathers the cells of one paragraph and then hands them to a line of the model. While text is
 * appended, the largest visible look, the use of East Asian characters, the presence of breaks and
 * a rough height are recorded along with the cells. finish() uses these to choose the line
 * spacing, complete the height and split the paragraph at its breaks. It adds to the height and
 * copies the cells out, so it is meant to be the last call, and a single one. The free functions
 * convert spaces, indents and alignment between the file and the model.
 */
#include "engine/office/word/paragraph_text.h"

#include <algorithm>

#include "engine/common/task/task.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/scripts.h"
#include "engine/office/common/line_heights.h"
#include "engine/office/common/word_codes.h"
#include "engine/office/word/section_pages.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_marks.h"

namespace kx::word {

namespace {

constexpr int32_t kPageAsInSection = 132;

// Characters without a capital, such as digits and blanks, are not small and so keep the full size
// among small capitals.
bool IsSmallLetter(char16_t code) { return ToCapitalLetter(code) != code; }

}  // namespace

void SettleAutomaticSpaces(const CWpDocument& document, const CLine& line, CParaAttr& attr) {
    for (const ParaSpace side : {kSpaceBefore, kSpaceAfter}) {
        // With spaces that add up, an automatic length of 100 stays automatic, while one of 240 is
        // replaced by the length that is seen and loses its flag.
        if (!(attr.*side.isAutomatic) || attr.*side.length == AutomaticSpacing(document.m_bAddsSpaces))
            continue;
        attr.*side.length = getSeenFormat(document, line).*side.length;
        attr.*side.isAutomatic = false;
    }
}

int32_t ParagraphText::internCharAttr(const CCharAttr& look) const {
    return m_document.m_CharAttrPool.findOrAdd(look);
}

void ParagraphText::appendText(std::u16string_view text, const CCharAttr& look, const CField* field) {
    // If both are set, all capitals win, and no letter gets the smaller size.
    if (look.smallCaps && !look.allCaps)
        appendSmallCapitals(text, look, field);
    else
        appendAsItIs(text, look, field);
}

void ParagraphText::appendAsItIs(std::u16string_view text, const CCharAttr& look, const CField* field) {
    constexpr int32_t kLettersPerTurn = 1 << 16;
    // Empty text must not reach the end of this method, or showsText() would become true without
    // any character.
    if (text.empty()) return;
    CTextChar cell(internCharAttr(look), 0);
    if (field) cell.setKindAndSubKind(CharKind::field, FieldMarkSubKind(*field, kFieldText));
    constexpr char16_t kBlankSign = kSymbolArea + u' ';
    const bool isSymbols = HasSymbolFont(m_document, look);
    for (char16_t code : text) {
        // In a symbol font only the blank of the symbol area is replaced; other codes are stored
        // as they are, without the mapping for ordinary text.
        const char16_t sign = code == kBlankSign ? u' ' : code;
        m_cells.add(cell.withCode(isSymbols ? sign : MapWordTextChar(code)));
        m_hasEastAsianText |= UsesEastAsianFont(code);
        // Counts all cells of the paragraph, not those of this call, so that many short runs let
        // other tasks have their turn too.
        if (m_cells.getCount() % kLettersPerTurn == 0) YieldToNextTask();
    }
    // Hidden text does not affect the line spacing. Of looks with equal size the first one stays.
    if (!look.hidden && (!m_largestLook || look.size > m_largestLook->size)) m_largestLook = look;
}

// The letters stay, and are shown as capitals because of their size (ShowsCapitals). The general font size is
// kept for writers.
void ParagraphText::appendSmallCapitals(std::u16string_view text, const CCharAttr& look,
                                        const CField* field) {
    constexpr int32_t kSmallPercent = 80;
    CCharAttr small = look;
    // Only the second size shrinks, rounded down: 240 gives 192, and 21 gives 16. The largest look
    // compares the general size and is not affected.
    small.size2 = static_cast<uint16_t>(small.size * kSmallPercent / 100);
    while (!text.empty()) {
        const bool isSmall = IsSmallLetter(text.front());
        // Splits the text into runs of one kind: "Word 1" becomes "W", "ord" and " 1", of which
        // only "ord" is small. The first character always belongs to its run, so each turn
        // shortens the text.
        const auto end =
            std::ranges::find_if(text, [&](char16_t code) { return IsSmallLetter(code) != isSmall; });
        appendAsItIs({text.begin(), end}, isSmall ? small : look, field);
        text = {end, text.end()};
    }
}

void ParagraphText::appendBreak(TextSubKind kind, const CCharAttr& look, const CSectionBreak& page) {
    m_cells.add(CTextChar::make(kParagraphMark, internCharAttr(look), CharKind::text, kind));
    m_hasBreaks = true;
    const VxRect area = TextAreaOf(page);
    // Where on the page the break will fall is unknown, so half a text area is assumed to stay
    // blank.
    m_height += (area.bottom - area.top) / 2;
}

void ParagraphText::appendPageNumber(std::optional<NumberFormat> format, const CCharAttr& look) {
    // Only the two Roman formats have codes of their own. Any other format is treated like none,
    // and the section decides.
    const int32_t code = format == NumberFormat::upperRoman   ? kPageUpperRoman
                         : format == NumberFormat::lowerRoman ? kPageLowerRoman
                                                              : kPageAsInSection;
    m_cells.add(CTextChar::make(code, internCharAttr(look), CharKind::text, kPageNumberText));
}

void ParagraphText::appendPageCount(const CCharAttr& look) {
    m_cells.add(CTextChar::make(kPageCount, internCharAttr(look), CharKind::text, kPageNumberText));
}

void ParagraphText::appendFrame(std::unique_ptr<CFrame> frame, const CCharAttr& look) {
    if (!frame) return;
    // The height must be read before the frame is moved away. Floating frames take no height from
    // the text.
    if (frame->isInline()) m_height += frame->getHeight();
    m_cells.add(adoptAnchoredFrame(m_document, std::move(frame), internCharAttr(look)));
}

int32_t ParagraphText::internParaAttr(const ParagraphFormat& format) const {
    CParaAttr attr = format.attr;
    const CCharAttr& largest = largestLook(format.mark);
    // One East Asian character is enough for the whole paragraph, even a hidden one.
    const FontScript script = m_hasEastAsianText ? FontScript::eastAsian : FontScript::latin;
    convertLineSpacing(format.spacing, {largest.size, NaturalLineHeightPercent(m_document, largest, script)},
                       attr);
    return m_document.m_ParaAttrPool.findOrAdd(attr);
}

// Assuming that an average letter is half as wide as the font size.
void ParagraphText::estimateHeight(const CParaAttr& attr, const CCharAttr& mark, int32_t width) {
    const int32_t size = largestLook(mark).size;
    // With 100 cells of size 240 and a width of 9000, the text is 12000 long and gives 1 + 1 = 2
    // lines. A width below the font size is raised to it, which also avoids a division by zero for
    // an empty width.
    const int64_t lineCount = 1 + int64_t{m_cells.getCount()} * size / 2 / std::max<int32_t>(width, size);
    const double extra = ImportLineSpacingExtra(attr.lineRule, attr.lineValue, size);
    m_height += lineCount * ToInt(size + extra) + attr.spaceBefore + attr.spaceAfter;
}

bool ParagraphText::showsAny() const {
    // Drawings and notes count even with a hidden look. A page number or a break alone does not
    // count, since neither sets the largest look.
    return showsText() || std::ranges::any_of(m_cells, [](const CTextChar& cell) {
               return cell.getKind() == CharKind::anchor || cell.getKind() == CharKind::note;
           });
}

void ParagraphText::finish(CLine& first, const CTextCharArray& lead, const ParagraphFormat& format,
                           int32_t width) {
    // The attribute comes first, because the estimate needs its converted line spacing, and the
    // lines split off later copy it.
    first.m_nParaAttr = internParaAttr(format);
    estimateHeight(m_document.m_ParaAttrPool.get(first.m_nParaAttr), format.mark, width);
    first.m_nStyleId = format.styleId;
    first.m_bParaStart = first.m_bParaEnd = true;

    // A break at the end is used as the paragraph mark, so that the next page does not begin with an empty
    // line.
    if (m_hasBreaks) moveMarksBeforeLastBreak();
    first.m_Chars.append(lead);
    first.m_Chars.append(m_cells);
    if (m_cells.isEmpty() || !IsLineBreakChar(*m_cells.getLast()))
        first.m_Chars.add({internCharAttr(format.mark), kParagraphMark});
    // The lead may contain breaks that m_hasBreaks does not know of.
    if (m_hasBreaks || !lead.isEmpty()) divideAtBreaks(first);
    // The first line was the last of its list, so the lines behind it are those just split off.
    // Their cells have moved, and anchors must be bound to the line that now has them.
    for (CLine* line = &first; line; line = line->getNextInList()) rebindAnchors(m_document, *line);
}

void ParagraphText::moveMarksBeforeLastBreak() {
    const auto isMark = [](const CTextChar& cell) {
        return cell.getKind() == CharKind::bookmark || cell.getKind() == CharKind::field;
    };
    auto behind = m_cells.end();
    while (behind != m_cells.begin() && isMark(*std::prev(behind))) --behind;
    // Break, bookmark, field becomes bookmark, field, break, so finish() finds the break at the
    // end. If the last cell is a break already, nothing changes.
    if (behind != m_cells.begin() && IsLineBreakChar(*std::prev(behind)))
        std::rotate(std::prev(behind), behind, m_cells.end());
}

void ParagraphText::divideAtBreaks(CLine& first) {
    CParaAttr continued = m_document.m_ParaAttrPool.get(first.m_nParaAttr);
    continued.pageBreakBefore = false;
    // The last character ends the paragraph and is no place to divide. Going backwards keeps the
    // order, as each rest is inserted directly behind the first line: of "a|b|c", first "c" is
    // split off, then "b|" is put in front of it.
    for (int32_t index = first.getCharCount() - 2; index >= 0; --index) {
        if (!IsLineBreakChar(*first.getChar(index))) continue;
        CLine& rest = *first.getOwnerList()->insertAfter(
            &first, std::make_unique<CLine>(first.m_Chars.splitOff(index + 1)));
        rest.m_nParaAttr = m_document.m_ParaAttrPool.findOrAdd(continued);
        rest.m_nStyleId = first.m_nStyleId;
        rest.m_bParaStart = rest.m_bParaEnd = true;
    }
}

void SetIndents(CParaAttr& attr, int32_t start, int32_t end, int32_t firstLine) {
    attr.firstIndent = firstLine;
    // The left indent is that of the outermost line: a start of 720 with a first line of -360
    // gives 360, with one of 360 it stays 720. The text direction must be set before the call, as
    // it swaps the sides.
    attr.leftIndent = start + std::min(firstLine, 0);
    attr.rightIndent = end;
    if (attr.rightToLeft) std::swap(attr.leftIndent, attr.rightIndent);
}

void SetAlignment(CParaAttr& attr, ParaAlign align) {
    attr.align = align;
    // Both tests look at the parameter, not at the attribute, so the second cannot undo the first.
    if (attr.rightToLeft && align == ParaAlign::left) attr.align = ParaAlign::right;
    if (attr.rightToLeft && align == ParaAlign::right) attr.align = ParaAlign::left;
}

}  // namespace kx::word
