/*
 * Works out the room around the text of a line from its paragraph's attributes, the borders of a
 * table that it holds and the separator of endnotes. The room above, the drop of the text and the
 * spacing below are separate results, and getLineBottom adds the last to the placed baseline and
 * descent. Many rules hold only in the compatible layout (m_bCompatLayout); elsewhere the spacing
 * is simply halved around the text. Sums wrap instead of overflowing, since the values may come
 * from files.
 */
#include "engine/xwp/frame/line_metrics.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/text/scripts.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/line_spacing.h"

namespace kx {

// The imported values count only while the rule and value of the paragraph are still those that
// came with them. A change to either makes this false.
static bool HasSpacingOfFile(const CParaAttr& attr) {
    const ImportedSpacing& inFile = attr.importedSpacing;
    return inFile.present && inFile.lineRule == attr.lineRule && inFile.lineValue == attr.lineValue;
}

bool isSpacedByGrid(const CParaAttr& attr) {
    return attr.snapToGrid && (!attr.importedSpacing.present || HasSpacingOfFile(attr));
}

// The end character is looked up only for a cell in the compatible layout, so a null end also
// stands for every other case. Besides the line end, the line may hold bookmarks and nothing else.
bool mayTakeNoRoom(const CWpDocument& document, const CLine& line) {
    const CFrame* frame = document.m_bCompatLayout ? line.getFrame() : nullptr;
    const CTextChar* end = frame && frame->m_nType == FrameType::cell ? line.getLastChar() : nullptr;
    const auto showsNothing = [&](const CTextChar& cell) {
        return &cell == end || cell.getKind() == CharKind::bookmark;
    };
    return end && IsLineEndChar(*end) && std::ranges::all_of(line.m_Chars, showsNothing);
}

// The line before must hold the table, and nothing may follow: an empty paragraph between a table
// and more text keeps its height.
bool takesNoRoom(const CWpDocument& document, const CLine& line) {
    const CLine* before = mayTakeNoRoom(document, line) ? line.getPrevInList() : nullptr;
    return before && before->m_Holds.table && !line.getNextInList();
}

// Half of a table's outer border lies outside of its cells. In word processors a thick one covers no text.
// The usual thin one never reaches any.
static int32_t BorderBeyond(const CWpDocument& document, const CLine& line, CBorderLine CCellBorders::*side) {
    // The table counts when it is inline and anchored at the first character of the line.
    const CTextChar* first = document.m_bCompatLayout ? line.getFirstChar() : nullptr;
    const CFrame* frame = first ? first->getAnchoredFrame(&document) : nullptr;
    const CTable* table = frame && frame->isInline() ? frame->getTable() : nullptr;
    if (!table || table->isEmpty()) return 0;
    constexpr int32_t kThin = 10;
    int32_t widest = kThin;
    // The top side is that of the first row, the bottom side that of the last. The widest cell
    // border in the row decides.
    for (const CTableCell& cell : side == &CCellBorders::top ? *table->getFirst() : *table->getLast())
        widest = std::max(widest, (cell.m_Borders.*side).width);
    // A border of 30 reaches (30 - 10) / 2 = 10 beyond. Starting from the thin width keeps the
    // result from being negative.
    return (widest - kThin) / 2;
}

int32_t getSpacingBelow(const CWpDocument& document, const CLine& line, bool withoutSpaceAfter) {
    if (takesNoRoom(document, line)) return 0;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t spacing = WrapAdd(attr.getSpacingWithBorder(document, line),
                                    BorderBeyond(document, line, &CCellBorders::bottom));
    return line.m_bParaEnd && !withoutSpaceAfter ? WrapAdd(spacing, getSpaceBelow(document, line)) : spacing;
}

// In 240ths of a line, as in the file, or as it will be there. The lines of notes have no such unit: half of
// their spacing is above the text, where drawings over it expect it.
static int32_t SpacingInLines(const CWpDocument& document, const CLine& line, const CParaAttr& attr) {
    // An imported value is in 240ths only under rule 0. Other rules give a height instead of a
    // number of lines, so they count as single.
    if (HasSpacingOfFile(attr))
        return attr.importedSpacing.rule == 0 ? attr.importedSpacing.value : kSingleLineSpacing;
    const CTextChar* first = line.getFirstTextChar();
    if (attr.lineRule != LineRule::percent || !first || document.m_nTypeCode == DocumentType::note)
        return kSingleLineSpacing;
    const FontScript script = UsesEastAsianFont(first->code) ? FontScript::eastAsian : FontScript::latin;
    // The percentage is relative to the font size, so it is divided by the font's natural line
    // height. With 160 percent and a natural 128, the result is 1.25 lines, or 300 of 240.
    const double natural = NaturalLineHeightPercent(document, document.getCharAttr(*first), script);
    return ToInt(attr.lineValue / natural * kSingleLineSpacing);
}

int32_t getSpaceToNextLine(const CWpDocument& document, const CLine& line) {
    if (!document.m_bCompatLayout || line.m_Holds.table) return 0;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t spacing = SpacingInLines(document, line, attr);
    // Single or tighter spacing has no part that belongs to a further line. This also keeps the
    // divisor below above zero.
    if (spacing <= kSingleLineSpacing) return 0;
    const int32_t height = WrapAdd(line.getHeight(document), attr.getLineSpacingExtra(document, line));
    // The height includes the spacing. At 480, a height of 600 gives 600 * 240 / 480 = 300 for the
    // next line.
    return MulDivRound(height, spacing - kSingleLineSpacing, spacing);
}

// As word processors do it: the room that a line has at least is above its text, that of further lines below.
int32_t getTextDrop(const CWpDocument& document, const CLine& line) {
    constexpr int32_t kPercentAbove = 80;  // of an exact height
    if (takesNoRoom(document, line) || line.m_Holds.table) return 0;
    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    const int32_t spacing = attr.getLineSpacingExtra(document, line);
    if (!document.m_bCompatLayout) return spacing / 2;
    // An exact height of 400 puts the baseline 320 below the top. With an ascent of 280 the text
    // drops by 40; with an ascent above 320 the result is negative and the text moves up.
    if (attr.lineRule == LineRule::exact)
        return WrapSub(ToInt(attr.lineValue * kPercentAbove / 100), line.m_nAscent);
    if (attr.lineRule == LineRule::atLeast) return spacing;
    // The part for the next line stays below the text, and the rest is split evenly: spacing 340
    // with 300 for the next line gives a drop of 20.
    return WrapSub(spacing, getSpaceToNextLine(document, line)) / 2;
}

bool beginsEndnotes(const CLine& line) {
    // The first endnote is number 1 and text outside of notes has 0, so the separator belongs
    // where one follows the other in the body.
    if (line.m_nNoteId != 1 || !line.getFrame() || line.getFrame()->m_nType != FrameType::body) return false;
    const CLine* before = line.getPrevLine();
    return before && before->m_nNoteId == 0;
}

int32_t getRoomAbove(const CWpDocument& document, const CLine& line) {
    const CNoteSettings& notes = document.m_EndnoteSettings;
    const bool isSeparated = notes.hasSeparator && beginsEndnotes(line);
    const int32_t separator = WrapAdd(isSeparated ? WrapAdd(notes.gapAbove, notes.gapBelow) : 0,
                                      BorderBeyond(document, line, &CCellBorders::top));

    const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
    if (!document.m_bCompatLayout || !line.m_bParaStart || !(attr.borderSides & kBorderTop)) return separator;
    const CLine* before = line.getPrevInList();
    // Paragraphs with equal borders form one box, so a top border is drawn only where the line
    // before has a different one or is missing.
    const bool isInBox = before && document.m_ParaAttrPool.get(before->m_nParaAttr).border() == attr.border();
    if (!isInBox) return WrapAdd(separator, WrapAdd(attr.borderWidth, attr.borderSpaceTop));
    // A line between the paragraphs of a box is part of the room below the first.
    return attr.borderSides & kBorderBetweenParagraphs ? WrapAdd(separator, attr.borderSpaceTop) : separator;
}

int32_t getLineBottom(const CFrame& frame, const CLine& line) {
    const int32_t bottom = WrapAdd(line.m_nBaseline, line.m_nDescent);
    const CWpDocument* document = frame.getOwnerDocument();
    // Slides leave out the space after a paragraph, and the text of a slide (m_bSlideText) leaves
    // out all spacing.
    return !document || document->m_bSlideText
               ? bottom
               : WrapAdd(bottom, getSpacingBelow(*document, line, document->m_bSlides));
}

int32_t getBottomAsLast(const CFrame& frame, const CLine& line) {
    const int32_t bottom = getLineBottom(frame, line);
    const CWpDocument* document = frame.getOwnerDocument();
    const CLine* next = line.getNextInList();
    if (!document || document->m_bSlideText || !next || !line.m_bParaEnd) return bottom;
    const CParaAttr& attr = document->m_ParaAttrPool.get(line.m_nParaAttr);
    // The bottom border is added only if the next paragraph has the same border and none is set
    // between the two. A width of 10 and a space of 20 then move a bottom of 1000 to 1030.
    const bool isShared = (attr.borderSides & (kBorderBottom | kBorderBetweenParagraphs)) == kBorderBottom &&
                          document->m_ParaAttrPool.get(next->m_nParaAttr).border() == attr.border();
    return isShared ? WrapAdd(bottom, WrapAdd(attr.borderWidth, attr.borderSpaceBottom)) : bottom;
}

}  // namespace kx
