// How the coordinates of a metafile lead to pixels.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

// For sizes that a file leaves out.
inline double QuotientOrOne(double a, double b) { return a == 0 || b == 0 ? 1 : a / b; }

// Scales and moves along one axis.
struct AxisMap {
    double scale = 1;
    double offset = 0;

    double operator()(double value) const { return value * scale + offset; }
    AxisMap then(const AxisMap& next) const { return {scale * next.scale, next(offset)}; }
};

struct PlaneScale {
    AxisMap x;
    AxisMap y;

    PlaneScale combineScaleTransforms(const PlaneScale& next) const { return {x.then(next.x), y.then(next.y)}; }
};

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

// From the units of the records to those of the device, which `device` leads to pixels.
struct MetafileMapping {
    MetafileMapMode mode = MetafileMapMode::text;
    VxPoint windowOrigin;
    VxPoint windowExtent{1, 1};
    VxPoint viewportOrigin;
    VxPoint viewportExtent{1, 1};
    PlaneScale world;
    PlaneScale device;
    double devicePixelsPerMillimetreX = 1;
    double devicePixelsPerMillimetreY = 1;

    PlaneScale toPixels() const;
};

}  // namespace kx
