/*
 * Draws small samples of a font or of table borders into one bitmap that belongs to the engine
 * context. Both functions resize that bitmap, paint the background, draw on it and return it
 * through ShowBitmap, so a second preview overwrites the first. The result is empty when the
 * bitmap cannot be had.
 */
#include "engine/viewer/output/preview_images.h"

#include <algorithm>

#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/platform_java.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/image/font/text_measure.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/view_images.h"
#include "engine/xwp/object/line_codes.h"

namespace kx {

namespace {

// Resizes and returns the context's sample bitmap. Null if there is no document or no memory.
EngineBitmap* NewSample(int32_t width, int32_t height) {
    EngineContext* context = GetEngineContext();
    // A context of kind pages gets no sample either. The callers' test for null also covers the
    // context, which DrawFontPreview dereferences later without a test of its own.
    if (!context || context->kind == DocumentKind::pages) return nullptr;
    EngineBitmap& sample = context->buffers.sample;
    return sample.create(width, height) ? &sample : nullptr;
}

std::u16string SampleText() {
    constexpr int32_t kSampleText = 21;
    constexpr size_t kLongest = 50;
    const auto text = LoadResString(kSampleText);
    return text ? text->text.substr(0, kLongest) : std::u16string();
}

// In pixels.
int32_t SizeOf(const FontEvent& font, int32_t dpi) {
    // Size 0 counts as 12 points, and a zoom of 10 or less as 75 percent. At 96 dpi such a font
    // has 16 pixels at full size, so 12 here, or 6 as superscript or subscript.
    constexpr int32_t kUsualPoints = 12;
    constexpr int32_t kSmallestZoom = 10, kUsualZoom = 75, kLargestZoom = 1000;
    const int32_t points = font.size == 0 ? kUsualPoints : font.size;
    const int32_t zoom =
        font.previewZoom > kSmallestZoom ? std::min(font.previewZoom, kLargestZoom) : kUsualZoom;
    const int32_t size = TwipsToPixels(points * kTwipsPerPoint, dpi, zoom);
    return font.flags & (FontEvent::kSuperscript | FontEvent::kSubscript) ? size / 2 : size;
}

}  // namespace

PictureResult DrawFontPreview(const FontEvent& font) {
    EngineBitmap* sample = NewSample(font.width, font.height);
    if (!sample) return {};
    RasterPainter painter;
    painter.attachBitmap(sample);
    const uint32_t background = font.highlightColor == kKeepColor ? kWhite : font.highlightColor;
    painter.fillSolidRect(0, 0, font.width, font.height, background);

    const int32_t size = SizeOf(font, GetEngineContext()->dpi);
    const bool isBold = font.flags & FontEvent::kBold;
    CTextMeasure text;
    text.setFaceName(Utf8ToUtf16(font.font));
    text.setFont(size, isBold, false, false, font.flags & FontEvent::kItalic);
    text.setOptionA(font.flags & FontEvent::kOutline);
    text.setOptionB(font.flags & FontEvent::kEmboss);
    text.setOptionC(font.flags & FontEvent::kImprint);
    text.setColor(font.textColor == kKeepColor ? 0 : font.textColor);

    const std::u16string words = SampleText();
    const int32_t width = text.getStringWidth(words);
    const int32_t x = (font.width - width) / 2;
    // The text is centred by its ascent. With a height of 100, a size of 40 and an ascent of 30, y
    // is 25 and the baseline, y + size, is 65, which leaves 35 pixels above the letters and 35
    // below.
    const int32_t y = (text.getAscent() + font.height - 2 * size) / 2;
    text.drawString(painter, x, y, words);

    // Under or through bold text the lines reach 5 pixels past the measured width.
    constexpr int32_t kBoldOverhang = 5;
    const int32_t end = x + width + (isBold ? kBoldOverhang : 0);
    RasterPen pen(kPenSolid, 1, text.getColor());
    painter.selectPen(&pen);
    const int32_t baseline = y + size;
    // Both lines follow the proportions of the font; the underline stays at least one pixel below
    // the baseline even if the descent is tiny.
    const int32_t below = baseline + std::max(text.getDescent() / 3, 1),
                  through = baseline - text.getAscent() / 3;
    if (font.flags & FontEvent::kUnderline) painter.drawLine(x, below, end, below);
    if (font.flags & FontEvent::kStrikeThrough) painter.drawLine(x, through, end, through);
    return ShowBitmap(sample);
}

// ---- Borders

namespace {

// The style number counts only with its flag; otherwise its value is ignored.
PenStyle PenOf(const BorderSample& sample) {
    return sample.flags & BorderSample::kHasLineStyle ? PenStyle{PenStyleOfLineCode(sample.lineStyle)}
                                                      : kPenSolid;
}

}  // namespace

PictureResult DrawBorderPreview(const BorderSample& sample) {
    constexpr int32_t kSideMargin = 20, kTopMargin = 5;
    constexpr uint32_t kAll = ~0u, kGuideColor = 0xDDDDDD;

    EngineBitmap* bitmap = NewSample(sample.width, sample.height);
    if (!bitmap) return {};
    const VxRect cells(kSideMargin, kTopMargin, sample.width - kSideMargin, sample.height - kTopMargin);
    const int32_t middleX = sample.width / 2, middleY = sample.height / 2;
    RasterPainter painter;
    painter.attachBitmap(bitmap);
    painter.fillSolidRect(0, 0, sample.width, sample.height, kWhite);
    const bool isFilled = sample.flags & BorderSample::kFilled;
    painter.fillSolidRect(cells.left, cells.top, cells.right, cells.bottom,
                          isFilled ? sample.fillColor : kWhite);

    struct Line {
        uint32_t bit;
        VxRect ends;
    };
    const Line lines[] = {
        {BorderSample::kLeft, {cells.left, cells.top, cells.left, cells.bottom}},
        {BorderSample::kInnerVertical, {middleX, cells.top, middleX, cells.bottom}},
        {BorderSample::kRight, {cells.right, cells.top, cells.right, cells.bottom}},
        {BorderSample::kTop, {cells.left, cells.top, cells.right, cells.top}},
        {BorderSample::kInnerHorizontal, {cells.left, middleY, cells.right, middleY}},
        {BorderSample::kBottom, {cells.left, cells.bottom, cells.right, cells.bottom}},
    };
    const auto drawLines = [&](RasterPen pen, uint32_t chosen) {
        const PenSelection selection(painter, pen);
        for (const auto& [bit, ends] : lines) {
            if (chosen & bit) painter.drawLine(ends.left, ends.top, ends.right, ends.bottom);
        }
    };
    // The pale guides go on all six lines first and the chosen borders are drawn over them, so a
    // guide remains where no border is set. With lines = 5, the left and right ones, bits 1 and 4,
    // are drawn again.
    drawLines({kPenDot, 1, kGuideColor}, kAll);
    // Without kHasLines the bits in lines are ignored. kThick gives 3 pixels, other widths give 1.
    if (sample.flags & BorderSample::kHasLines)
        drawLines({PenOf(sample), sample.lineWidth == BorderSample::kThick ? 3 : 1, 0u}, sample.lines);
    return ShowBitmap(bitmap);
}

}  // namespace kx
