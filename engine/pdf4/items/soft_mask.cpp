/*
 * Renders a drawing into a layer and turns each pixel's alpha or luminosity into a coverage value
 * through the transfer table. The constructor measures the drawing; backdrop and transfer can be
 * changed afterwards and count from then on.
 */
#include "engine/pdf4/items/soft_mask.h"

#include <numeric>

#include "engine/image/bitmap/pixel_copy.h"

namespace kx::pdf {

namespace {

uint8_t LuminosityOf(CanvasColor colour) {
    return static_cast<uint8_t>(PaletteColor{colour.blue, colour.green, colour.red}.luminance());
}

}  // namespace

SoftMask::SoftMask(DisplayList drawing, Source from)
    : items(std::move(drawing)), box(BoundsOf(items)), source(from) {
    // The identity: each value stands for itself until the table is replaced.
    std::iota(transfer.begin(), transfer.end(), 0);
}

bool SoftMask::hidesOutside() const {
    // Outside the drawing alpha is 0 and luminosity is the backdrop's. A black backdrop with the
    // identity table gives 0, so nothing shows there.
    return transfer[source == Source::alpha ? 0 : LuminosityOf(CanvasColor::fromWord(backdrop))] == 0;
}

Coverage SoftMask::render(const RenderContext& context, const VxRect& area) const {
    if (!HasInside(area)) return {};
    const Layer layer(context, area);
    RenderContext inside = layer.context();
    // Back to the default colours, so that the page's paper and ink do not change the mask.
    inside.colours = {};
    if (source == Source::luminosity) inside.canvas.drawColor(backdrop);
    DrawItems(items, inside);

    Coverage coverage(area);
    for (int32_t y = area.top; y < area.bottom; ++y) {
        const auto* pixels = reinterpret_cast<const CanvasColor*>(layer.pixels().row(y - area.top));
        uint8_t* const values = coverage.at(area.left, y);
        for (int32_t x = 0; x < coverage.width(); ++x)
            values[x] = transfer[source == Source::alpha ? pixels[x].opacity : LuminosityOf(pixels[x])];
    }
    return coverage;
}

}  // namespace kx::pdf
