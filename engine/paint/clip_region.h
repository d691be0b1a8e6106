// A clip region that is composed of shapes, and its mask with the coverage of each pixel. Used with
// RasterPainter::selectClipRegion.
//
// Each shape is combined with the previous ones; the mode of the first one is ignored. Coordinates are in
// pixels, and shapes exclude their right and bottom edges.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap.h"
#include "engine/paint/path_recorder.h"

namespace kx {

enum class CombineMode : uint8_t {
    unite,
    intersect,
    exclusiveOr,
    subtract,
    subtractFrom,  // the new shape minus the region
};

class ClipRegion {
public:
    ClipRegion() = default;
    ClipRegion(int32_t width, int32_t height) : m_width(width), m_height(height) {}
    ClipRegion(const ClipRegion& other) { *this = other; }
    ClipRegion& operator=(const ClipRegion& other);

    int32_t width() const { return m_width; }
    int32_t height() const { return m_height; }
    bool isEmpty() const { return m_items.empty(); }
    // Sets the size of the surface, and removes all shapes.
    void setSize(int32_t width, int32_t height);
    void clear();

    // These return false, and add nothing, if there are too few points.
    bool addRect(int32_t left, int32_t top, int32_t right, int32_t bottom, CombineMode mode);
    bool addEllipse(int32_t left, int32_t top, int32_t right, int32_t bottom, CombineMode mode);
    bool addPolygon(std::span<const VxPoint> points, CombineMode mode);
    bool addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts, CombineMode mode);
    bool addPath(const GdiPathRecorder& path, CombineMode mode);

    // Returns one byte for each pixel, from 0 outside to 255 inside, row by row without padding. Null if
    // there are no shapes, no size or no memory. Valid until the region changes.
    const uint8_t* buildMask();
    // Always true without a mask.
    bool isVisible(int32_t x, int32_t y);

private:
    struct Item {
        GdiPathRecorder shape;
        CombineMode mode;
    };

    bool addItem(PathRecord record, CombineMode mode);

    int32_t m_width = 0;
    int32_t m_height = 0;
    std::vector<Item> m_items;
    HeapBlock m_mask;
};

}  // namespace kx
