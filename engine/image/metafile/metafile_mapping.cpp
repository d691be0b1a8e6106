/*
 * Folds the world transform, the step from window to viewport and the device transform into one
 * matrix, in this order, and derives the rotation from the result.
 */
#include "engine/image/metafile/metafile_mapping.h"

#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"

namespace kx {

VxMatrix2D Combine(const VxMatrix2D& first, const VxMatrix2D& second) {
    VxMatrix2D both{.a = first.a * second.a + first.b * second.c,
                    .b = first.a * second.b + first.b * second.d,
                    .c = first.c * second.a + first.d * second.c,
                    .d = first.c * second.b + first.d * second.d};
    // The shift of the first transform is a point to the second, which scales and turns it and
    // adds its own shift.
    second.transformPoint(first.tx, first.ty, both.tx, both.ty);
    return both;
}

VxMatrix2D MetafileMapping::toPixels() const {
    // 0 for the modes that depend on the window and the viewport.
    auto unitsPerMillimetre = [this]() -> double {
        switch (mode) {
            case MetafileMapMode::lowMetric:
                return 10;
            case MetafileMapMode::highMetric:
                return 100;
            case MetafileMapMode::lowEnglish:
                return 100 / 25.4;
            case MetafileMapMode::highEnglish:
                return 1000 / 25.4;
            case MetafileMapMode::twips:
                return 1440 / 25.4;
            default:
                return 0;
        }
    };
    double scaleX = 1, scaleY = 1;
    if (const double units = unitsPerMillimetre(); units > 0) {
        scaleX = devicePixelsPerMillimetreX / units;
        // Negative because y grows upwards in these modes and downwards in pixels.
        scaleY = -devicePixelsPerMillimetreY / units;
    } else if (mode != MetafileMapMode::text) {
        scaleX = QuotientOrOne(viewportExtent.x, windowExtent.x);
        scaleY = QuotientOrOne(viewportExtent.y, windowExtent.y);
    }
    // Takes the window's origin to that of the viewport: with origins 100 and 10 and a scale of 2,
    // tx is 10 - 200 = -190, and 100 * 2 - 190 = 10.
    const VxMatrix2D window{.a = scaleX,
                            .d = scaleY,
                            .tx = viewportOrigin.x - windowOrigin.x * scaleX,
                            .ty = viewportOrigin.y - windowOrigin.y * scaleY};
    return Combine(Combine(world, window), device);
}

int32_t MetafileMapping::getTurn() const {
    // One negative scale is a mirroring and not a turn; two of them are a half turn.
    const bool isUpright = world.b == 0 && world.c == 0 && (world.a >= 0 || world.d >= 0);
    if (isUpright) return 0;
    const VxMatrix2D map = toPixels();
    return ToInt(std::round(RadToDeg(std::atan2(map.b, map.a))));
}

}  // namespace kx
