#include "engine/viewer/memo/justify_line.h"

#include <algorithm>
#include <cstdlib>

#include "engine/common/numbers.h"
#include "engine/image/font/text_measure.h"
#include "engine/image/font/thai_vietnamese.h"
#include "engine/viewer/memo/memo_tables.h"
#include "engine/viewer/memo/memo_text.h"

namespace kx {

namespace {

constexpr int32_t kSmallestGap = 3;

int32_t CountSpaces(const std::u16string& text) {
    return static_cast<int32_t>(std::count(text.begin(), text.end(), u' '));
}

int32_t TrailingSpaces(const std::u16string& text) {
    int32_t count = 0;
    for (size_t i = text.size(); i > 1 && text[i - 1] == u' '; --i) ++count;
    return count;
}

}  // namespace

CTextMeasure MeasureOf(const MemoFontRecord& font, const ViewScale& view) {
    CTextMeasure measure;
    measure.setDeviceMetrics(MappingMode::twips, view.zoom, view.xDpi, view.yDpi);
    measure.setFaceName(font.m_FaceName);
    measure.setFont(font.m_nSize, font.m_bBold, font.m_bUnderline, font.m_bStrikeout, font.m_bItalic,
                    font.m_nShadowColor, 0, font.m_bOutline);
    measure.setScale(font.m_nScale);
    return measure;
}

int32_t SpacedWidth(const CTextMeasure& measure, const MemoFontRecord& font, std::u16string_view text,
                    size_t index) {
    const int32_t width = GetCharWidthThaiAware(measure, text, index);
    return width > 0 ? std::max(width + font.m_nLetterSpacing, 0) : width;
}

LineJustification JustifyTextBlockLine(const MemoTextBlock& block, std::span<const MemoFontRecord> fonts,
                                       const ViewScale& view, int32_t firstParagraphWidth) {
    const int32_t available = TwipsToPixels(block.getWidth(), view.xDpi, view.zoom);
    if (available <= 0 || block.m_Paragraphs.empty()) return {};

    int32_t spaces = CountSpaces(block.m_Paragraphs[0].m_Text);
    int32_t characters = static_cast<int32_t>(block.m_Paragraphs[0].m_Text.size());
    int32_t width = firstParagraphWidth;
    for (size_t p = 1; p < block.m_Paragraphs.size(); ++p) {
        const MemoParagraph& paragraph = block.m_Paragraphs[p];
        if (paragraph.m_nFontIndex >= fonts.size()) continue;
        const MemoFontRecord& font = fonts[paragraph.m_nFontIndex];
        const CTextMeasure measure = MeasureOf(font, view);
        for (size_t i = 0; i < paragraph.m_Text.size(); ++i) {
            if (paragraph.m_Text[i] == 0xA0) continue;
            width += SpacedWidth(measure, font, paragraph.m_Text, i);
            ++characters;
        }
        spaces += CountSpaces(paragraph.m_Text);
    }
    if (spaces > 2 && block.m_Layout.alignment == MemoAlignment::justified)
        spaces -= TrailingSpaces(block.m_Paragraphs.back().m_Text);

    const int32_t used = TwipsToPixels(width, view.xDpi, view.zoom);
    LineJustification line;
    line.gap = std::abs(available - used);
    if (characters < 2 || line.gap < kSmallestGap) return line;
    if (available > used && spaces > 0) {
        line.spaces = spaces;
        line.perSpace = line.gap / spaces;
        line.remainder = line.gap % spaces;
    } else {
        const int32_t sign = available < used ? -1 : 1;
        line.perCharacter = sign * (line.gap / characters);
        line.remainder = sign * (line.gap % characters);
    }
    return line;
}

}  // namespace kx
