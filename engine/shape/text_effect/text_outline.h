// The text of a text effect as closed polygons, before it is bent.
#pragma once

#include <vector>

namespace kx {

struct TextEffectRecord;

struct OutlinePoint {
    double x = 0;
    double y = 0;
};

// The edges are short, so that a straight one can follow a curve.
struct TextOutline {
    std::vector<std::vector<OutlinePoint>> contours;
    OutlinePoint size;  // of the box around them, which begins at 0, 0

    // Moves the points to the origin and measures them. False when they cover no area.
    bool normalise();
};

// The values of TextEffectRecord::alignment.
enum class EffectAlignment { left, centre, right, stretch };

// Without contours when the text has nothing to be seen.
TextOutline buildOutline(const TextEffectRecord& effect);

}  // namespace kx
