/*
 * Works out how many pixels a justified line must gain or lose, and measures its characters.
 * MeasureOf sets up a measure from a font record, and SpacedWidth uses such a measure for one
 * character at a time. JustifyTextBlockLine needs no measure: it takes the finished text width and
 * picks the places that share the difference.
 */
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

// Spaces after the last word do not count, unless there are no others.
int32_t CountSpaces(std::u16string_view text) {
    // In text of nothing but spaces the search returns npos, which wraps to 0 here, so all of them
    // are counted as trailing.
    const size_t behindLast = text.find_last_not_of(u' ') + 1;
    const auto spaces = std::ranges::count(text.substr(0, behindLast), u' ');
    return static_cast<int32_t>(spaces > 0 ? spaces : text.size() - behindLast);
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
    // A character without a width gets no spacing, and negative spacing cannot push a width below
    // 0.
    return width > 0 ? std::max(width + font.m_nLetterSpacing, 0) : width;
}

LineJustification JustifyTextBlockLine(const MemoTextBlock& block, const ViewScale& view, int32_t textWidth) {
    const int32_t available = TwipsToPixels(block.getWidth(), view.xDpi, view.zoom);
    if (available <= 0 || block.m_Paragraphs.empty()) return {};

    const std::u16string text = block.getText();
    // With 200 pixels available, "a b c" at 190 gives room 10 over 2 spaces; at 210 it gives -10
    // over all 5 characters.
    const int32_t room = available - TwipsToPixels(textWidth, view.xDpi, view.zoom);
    if (text.size() < 2 || std::abs(room) < kSmallestGap) return {};
    if (const int32_t spaces = CountSpaces(text); room > 0 && spaces > 0) return {room, spaces, true};
    return {room, static_cast<int32_t>(text.size())};
}

}  // namespace kx
