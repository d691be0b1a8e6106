// Renders a chart of a document or a slide as a picture.
#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/ooxml/document_chart/document_chart.h"
#include "engine/paint/raster_painter.h"
#include "engine/sheet/paint/painter.h"

namespace kx {

namespace {

// At 1440 twips to an inch and 96 pixels to an inch, a pixel is 15 twips.
constexpr int32_t kResolution = 96, kTwipsPerPixel = 15;
constexpr int32_t kLongestSide = 4096, kGreatestZoom = 2000;
constexpr uint32_t kWhitePaper = 0xFFFFFF, kBlackPaper = 0;

bool Draw(EngineBitmap& bitmap, uint32_t paper, const chart::xlsChartObject& object, PixelSize size,
          int32_t zoom) {
    RasterPainter canvas;
    if (!bitmap.create(size.width, size.height) || !canvas.attachBitmap(&bitmap)) return false;
    // The paper must be there before the chart is drawn, since half transparent parts mix with it.
    bitmap.fill(paper);
    sheet::Painter painter(canvas, object.getFormatContext(), kResolution, zoom);
    object.draw(painter, {0, 0, size.width, size.height});
    return true;
}

// The painter does not produce an alpha channel, so it is calculated from the difference of a pixel on white
// and on black. The colours are those that give the same pixel on white paper again.
bool Unmix(const PixelBlock& onWhite, const PixelBlock& onBlack, EngineBitmap& bitmap) {
    if (!bitmap.createWithMask(onWhite.width, onWhite.height)) return false;
    for (int32_t y = 0; y < onWhite.height; ++y) {
        uint16_t* colors = bitmap.pixels()->row16(y);
        uint8_t* opacities = bitmap.mask()->row(y);
        for (int32_t x = 0; x < onWhite.width; ++x) {
            const PaletteColor light = FullRgb565ToBgr(onWhite.row16(y)[x]);
            // The paper shows through as the difference of the two greens, and what is left of 255
            // is the opacity: greens of 203 and 73 give 255 - 203 + 73 = 125. Green has the most
            // bits in RGB565. Rounding may push the sum above 255, hence the limit.
            const int32_t opacity =
                std::min(255 - light.green + FullRgb565ToBgr(onBlack.row16(y)[x]).green, 255);
            // For the same pixel, 255 - 52 * 255 / 125 gives a pure green of 149. Rounding could
            // take a part below 0.
            const auto pure = [&](int32_t part) { return std::max(255 - (255 - part) * 255 / opacity, 0); };
            opacities[x] = static_cast<uint8_t>(opacity);
            // At 0 this also avoids dividing by zero in pure(), and at 255 the colour needs no
            // change.
            colors[x] = opacity % 255 == 0 ? onWhite.row16(y)[x]
                                           : NearestRgb565(pure(light.red), pure(light.green), pure(light.blue));
        }
    }
    return true;
}

}  // namespace

bool RenderPackageChart(EngineBitmap& bitmap, const PackageChart& source, const PixelSize& wanted,
                        std::optional<VxPoint> frame) {
    const std::unique_ptr<DocumentChart> read = DocumentChart::read(source);
    if (!read) return false;
    const chart::xlsChartObject& object = read->object();

    const VxPoint twips = frame.value_or(source.surroundings.size);
    const PixelSize natural{twips.x / kTwipsPerPixel, twips.y / kTwipsPerPixel};
    PixelSize size = wanted.width > 0 && wanted.height > 0 ? wanted : natural;
    // A wanted size of 8192 by 2048 is halved to 4096 by 1024, which keeps the proportions.
    const double shrink = std::min(DivOrZero<double>(kLongestSide, std::max(size.width, size.height)), 1.0);
    size = {ToInt(size.width * shrink), ToInt(size.height * shrink)};
    // The zoom follows the width alone: a frame of 7200 twips is 480 pixels wide, so a picture of
    // 960 gets 200.
    const int32_t zoom = natural.width > 0
                             ? std::clamp(ToInt(100.0 * size.width / natural.width + 0.5), 1, kGreatestZoom)
                             : 100;

    const chart::xlsChartFrameFormat& area = object.chart.chartArea.frame;
    // An opaque chart area covers the paper, so one drawing is enough and no mask is made.
    if (area.fill.isVisible() && area.opacity == 255) return Draw(bitmap, kWhitePaper, object, size, zoom);
    EngineBitmap onWhite, onBlack;
    for (const auto& [picture, paper] :
         {std::pair(&onWhite, kWhitePaper), std::pair(&onBlack, kBlackPaper)}) {
        if (Draw(*picture, paper, object, size, zoom)) continue;
        bitmap = std::move(*picture);  // for its status
        return false;
    }
    return Unmix(*onWhite.pixels(), *onBlack.pixels(), bitmap);
}

}  // namespace kx
