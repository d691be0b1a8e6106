/*
 * Finds how narrow the content of a cell can get and how wide it is without wrapping.
 * measureCellContent feeds the characters and frames of each paragraph to a ParagraphWidths, which
 * tracks the widest unbreakable piece and the widest line. With the indents added, these become
 * the minimum and the maximum of the paragraph, and the cell takes the largest of each. A frame
 * found in the map of tables contributes the widths given there, while others are measured by
 * WidthsOfFrame.
 */
#include "engine/html/table/cell_content.h"

#include "engine/common/numbers.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx::html {

namespace {

class ParagraphWidths {
public:
    // Other programs have other fonts, and break a word that lacks room.
    void addLetter(int32_t width) {
        constexpr double kWiderFont = 1.06;
        addToWord(width * kWiderFont);
    }
    void addToWord(double width) {
        m_word += width;
        m_line += width;
        m_widestWord = std::max(m_widestWord, m_word);
        m_widestLine = std::max(m_widestLine, m_line);
    }
    // The space ends the word but does not raise m_widestLine, so blanks at the end of a line take
    // no room.
    void addSpace(int32_t width) { m_word = 0, m_line += width; }
    // Adds content with possible line breaks before and after it.
    void addItem(ContentWidths item) {
        // An item of {300, 1000} adds 700 and then 300 to the line, but only the 300 count as a
        // word.
        addSpace(item.maximum - item.minimum);
        addToWord(item.minimum);
        m_word = 0;
    }
    // Only letters get the allowance for other fonts. A CJK or Hangul character is an item of its
    // own, since a line may break on either side of it.
    void addCharacter(char32_t code, int32_t width) {
        if (code == u' ' || code == u'\t')
            addSpace(width);
        else if (IsCjkOrHangul(code))
            addItem({width, width});
        else
            addLetter(width);
    }
    void breakLine() { m_word = m_line = 0; }

    ContentWidths with(int32_t indent) const {
        return {ClampTwips(m_widestWord + indent), ClampTwips(m_widestLine + indent)};
    }

private:
    double m_word = 0, m_line = 0, m_widestWord = 0, m_widestLine = 0;
};

ContentWidths WidthsOfFrame(CharMetrics& metrics, CFrame& frame, const CCharAttr& look) {
    const int32_t width = frame.getWidth(FrameExtent::withDistancesAndLine);
    const CPictureFrame* picture = AsPictureFrame(&frame);
    if (!picture || !picture->hasSizeOfWords()) return {width, width};
    ParagraphWidths words;
    for (const char16_t unit : picture->m_strTag.view())
        words.addCharacter(unit, ToInt(metrics.measureExactly(look, unit)));
    // Such a picture may shrink to its longest word plus look.size, but its minimum never exceeds
    // its actual width.
    return {std::min(words.with(look.size).minimum, width), width};
}

}  // namespace

ContentWidths measureCellContent(const CWpDocument& document, const CLineList& text,
                                 const std::unordered_map<int32_t, ContentWidths>& tables) {
    CharMetrics metrics(document);
    ContentWidths all;
    for (const CLine& line : text) {
        ParagraphWidths paragraph;
        for (int32_t index = 0; index < line.getCharCount(); ++index) {
            const CTextChar& cell = *line.getChar(index);
            if (CFrame* frame = cell.getAnchoredFrame(&document)) {
                const bool takesRoom = frame->isInline() || frame->m_nWrapMode != WrapMode::none;
                if (!takesRoom) continue;  // it lies behind or in front of the text
                const auto table = tables.find(frame->getId());
                paragraph.addItem(table == tables.end()
                                      ? WidthsOfFrame(metrics, *frame, document.getCharAttr(cell))
                                      : table->second);
                continue;
            }
            if (!IsPlainTextCharacter(cell) || IsListLabelChar(cell)) continue;
            const int32_t width = metrics.getCharAdvance(nullptr, line.m_Chars, index, false);
            if (IsLineEndChar(cell))
                paragraph.breakLine();
            else
                paragraph.addCharacter(cell.code, width);
        }
        const CParaAttr& attr = document.m_ParaAttrPool.get(line.m_nParaAttr);
        // An indent of the first line takes room in either direction: 400 on the left and -200 for
        // the first line give 600.
        const ContentWidths widths =
            paragraph.with(attr.leftIndent + attr.rightIndent + std::abs(attr.firstIndent));
        all = {std::max(all.minimum, widths.minimum), std::max(all.maximum, widths.maximum)};
    }
    return all;
}

}  // namespace kx::html
