#include "engine/image/metafile/metafile_mapping.h"

namespace kx {

PlaneScale MetafileMapping::toPixels() const {
    // How many of them make a millimetre; none where the window counts.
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
        scaleY = -devicePixelsPerMillimetreY / units;
    } else if (mode != MetafileMapMode::text) {
        scaleX = QuotientOrOne(viewportExtent.x, windowExtent.x);
        scaleY = QuotientOrOne(viewportExtent.y, windowExtent.y);
    }
    const PlaneScale window{{scaleX, viewportOrigin.x - windowOrigin.x * scaleX},
                            {scaleY, viewportOrigin.y - windowOrigin.y * scaleY}};
    return world.combineScaleTransforms(window).combineScaleTransforms(device);
}

}  // namespace kx
