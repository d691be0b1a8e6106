// Converts the coordinates of a metafile to pixels.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

// For sizes that a file leaves out.
inline double QuotientOrOne(double a, double b) { return a == 0 || b == 0 ? 1 : a / b; }

// The transform that applies `first`, then `second`.
VxMatrix2D Combine(const VxMatrix2D& first, const VxMatrix2D& second);

enum class MetafileMapMode : int32_t {
    text = 1,
    lowMetric,    // tenths of a millimetre; y grows upwards in this and the next four
    highMetric,   // hundredths
    lowEnglish,   // hundredths of an inch
    highEnglish,  // thousandths
    twips,
    isotropic,  // the window's units
    anisotropic,
};

// Converts logical units to device units, and with `device` to pixels.
struct MetafileMapping {
    MetafileMapMode mode = MetafileMapMode::text;
    VxPoint windowOrigin;
    VxPoint windowExtent{1, 1};
    VxPoint viewportOrigin;
    VxPoint viewportExtent{1, 1};
    VxMatrix2D world;
    VxMatrix2D device;
    double devicePixelsPerMillimetreX = 1;
    double devicePixelsPerMillimetreY = 1;

    VxMatrix2D toPixels() const;
    // The rotation of the transform in degrees, clockwise.
    int32_t getTurn() const;
};

}  // namespace kx
