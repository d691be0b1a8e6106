// The outline of a text effect as closed polygons, before warping.
#pragma once

#include <string_view>
#include <vector>

namespace kx {

struct TextEffectRecord;

struct OutlinePoint {
    double x = 0;
    double y = 0;
};

// The edges are short, so that straight lines can be warped to curves.
struct TextOutline {
    std::vector<std::vector<OutlinePoint>> contours;
    OutlinePoint size;  // of the bounding box, which begins at 0, 0

    // Moves the points to the origin and computes the size. Returns false if they have no area.
    bool normalise();
};

// The values of TextEffectRecord::alignment.
enum class EffectAlignment { left, centre, right, stretch };

// Returns the lines as they are written. A line ends at a carriage return, a line feed, or both, and on
// slides at a vertical tab.
std::vector<std::u16string_view> LinesOfEffect(std::u16string_view text);

// Without contours when the text has nothing to be seen.
TextOutline buildOutline(const TextEffectRecord& effect);

}  // namespace kx
