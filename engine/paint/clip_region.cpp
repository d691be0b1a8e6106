/*
 * Collects shapes and combines them, in the order they were added, into a mask with one byte of
 * coverage per pixel. The list of shapes is the lasting state. The mask is a cache that is dropped
 * whenever the shapes or the size change, and built again when it is next asked for. The size has
 * to be set before shapes are added, because setting it clears them. Where no mask can be built,
 * nothing is clipped.
 */
#include "engine/paint/clip_region.h"

#include <algorithm>
#include <utility>

#include "engine/paint/paint_path.h"
#include "engine/paint/raster/scan_converter.h"

namespace kx {

namespace {

// Adds coverage to a mask.
struct MaskSink {
    uint8_t* mask;
    int32_t width;

    // Positions aren't checked here; the clip box that buildMask() sets keeps them inside the
    // mask.
    void run(int x, int y, int length, uint8_t coverage) {
        uint8_t* pixels = mask + size_t(y) * size_t(width) + x;
        for (int i = 0; i < length; ++i) add(pixels[i], coverage);
    }
    void span(int x, int y, int length, const uint8_t* coverages) {
        uint8_t* pixels = mask + size_t(y) * size_t(width) + x;
        for (int i = 0; i < length; ++i) add(pixels[i], coverages[i]);
    }
    static void add(uint8_t& pixel, uint8_t coverage) {
        // Covers a share of what is still open: 128 on 128 gives 191. Full coverage is set
        // directly, as the formula would turn 0 into 254.
        pixel = coverage == 255 ? 255 : static_cast<uint8_t>(((pixel << 8) + (255 - pixel) * coverage) >> 8);
    }
};

// Unite never gets here, since buildMask() handles it; every mode without a case intersects. For
// both subtractions the slightest coverage removes the whole pixel.
uint8_t Combine(uint8_t region, uint8_t shape, CombineMode mode) {
    switch (mode) {
        case CombineMode::exclusiveOr:
            return region ^ shape;
        case CombineMode::subtract:
            return shape ? 0 : region;
        case CombineMode::subtractFrom:
            return region ? 0 : shape;
        default:
            return region & shape;
    }
}

// Twice the area, by the cross products of successive points. It is positive for clockwise
// outlines with y pointing down: the square (0,0), (10,0), (10,10), (0,10) gives 200.
double SignedArea(PaintPath& path) {
    double area = 0, x = 0, y = 0, nextX = 0, nextY = 0, startX = 0, startY = 0;
    path.rewind(0);
    for (unsigned command = path.vertex(&nextX, &nextY); !agg::is_stop(command);
         command = path.vertex(&nextX, &nextY)) {
        if (agg::is_move_to(command)) {
            // Closes the previous outline before the next one begins. For the first one all values
            // are 0.
            area += x * startY - startX * y;
            startX = nextX;
            startY = nextY;
        } else if (agg::is_vertex(command)) {
            area += x * nextY - nextX * y;
        } else {
            // Commands that end an outline carry no point, so the last position has to stay.
            continue;
        }
        x = nextX;
        y = nextY;
    }
    return area + x * startY - startX * y;
}

// Outlines that run in opposite directions would cancel where they overlap. Holes, which run against their
// own outline, stay.
void TurnClockwise(PaintPath& path) {
    // The sign of the whole path decides, and all its outlines are turned together, so a hole
    // still runs against its surroundings.
    if (SignedArea(path) >= 0) return;
    for (unsigned i = 0; i < path.total_vertices(); ++i) {
        if (agg::is_move_to(path.command(i))) path.invert_polygon(i);
    }
}

}  // namespace

ClipRegion& ClipRegion::operator=(const ClipRegion& other) {
    m_width = other.m_width;
    m_height = other.m_height;
    m_items = other.m_items;
    // The copy builds its own mask when one is needed.
    m_mask = {};
    return *this;
}

void ClipRegion::setSize(int32_t width, int32_t height) {
    clear();
    m_width = width;
    m_height = height;
}

void ClipRegion::clear() {
    m_items.clear();
    m_mask = {};
}

bool ClipRegion::addItem(PathRecord record, CombineMode mode) {
    GdiPathRecorder shape;
    shape.add(std::move(record));
    return addPath(shape, mode);
}

bool ClipRegion::addPath(const GdiPathRecorder& path, CombineMode mode) {
    if (path.isEmpty()) return false;
    // The first shape has nothing to combine with, and intersecting it with an empty region would
    // leave nothing, so its mode is replaced.
    m_items.push_back({path, m_items.empty() ? CombineMode::unite : mode});
    m_mask = {};
    return true;
}

bool ClipRegion::addRect(int32_t left, int32_t top, int32_t right, int32_t bottom, CombineMode mode) {
    return addItem(RectRecord{{left, top, right, bottom}}, mode);
}

bool ClipRegion::addEllipse(int32_t left, int32_t top, int32_t right, int32_t bottom, CombineMode mode) {
    return addItem(EllipseRecord{{left, top, right, bottom}}, mode);
}

bool ClipRegion::addPolygon(std::span<const VxPoint> points, CombineMode mode) {
    return points.size() >= 2 &&
           addItem(PointsRecord{PointsRecord::polygon, {points.begin(), points.end()}}, mode);
}

bool ClipRegion::addPolyPolygon(std::span<const VxPoint> points, std::span<const int32_t> counts,
                                CombineMode mode) {
    return addItem(PolyPolygonRecord{{points.begin(), points.end()}, {counts.begin(), counts.end()}}, mode);
}

// Shapes that are united one after the other make one outline, so that no seam shows between neighbours.
// Every other shape gets a mask of its own.
const uint8_t* ClipRegion::buildMask() {
    if (m_mask) return m_mask.data();
    if (m_items.empty() || m_width <= 0 || m_height <= 0) return nullptr;

    size_t size = size_t(m_width) * size_t(m_height);
    HeapBlock mask = HeapBlock::zeroed(size);
    HeapBlock shapeMask;
    if (!mask) return nullptr;

    ScanlineRasterizer rasterizer;
    rasterizer.setClipBox({0, 0, m_width, m_height});
    for (const Item& item : m_items) {
        PaintPath path;
        path.replayRecords(item.shape);
        TurnClockwise(path);
        if (item.mode == CombineMode::unite) {
            // Only collected here; it reaches the mask with the next sweep into it.
            rasterizer.addPath(path);
            continue;
        }
        // The united shapes so far must be in the mask before another mode is applied to it. With
        // A and B united, C subtracted and D united, A and B are swept here, C gets its own mask,
        // and D waits for the sweep after the loop.
        rasterizer.sweep(MaskSink{mask.data(), m_width});
        if (!shapeMask) {
            shapeMask = HeapBlock::zeroed(size);
            if (!shapeMask) return nullptr;
        } else {
            // The sink adds to what is there, so the previous shape has to be wiped out.
            std::ranges::fill(shapeMask.span(), 0);
        }
        rasterizer.addPath(path);
        rasterizer.sweep(MaskSink{shapeMask.data(), m_width});
        std::ranges::transform(
            mask.span(), shapeMask.span(), mask.data(),
            [&](uint8_t region, uint8_t shape) { return Combine(region, shape, item.mode); });
    }
    rasterizer.sweep(MaskSink{mask.data(), m_width});
    // Stored only when complete: after a lack of memory the next call starts afresh.
    m_mask = std::move(mask);
    return m_mask.data();
}

bool ClipRegion::isVisible(int32_t x, int32_t y) {
    const uint8_t* mask = buildMask();
    // This covers a region without shapes, without a size, or without memory for the mask. Once
    // there is a mask, points outside it are invisible.
    if (!mask) return true;
    return x >= 0 && y >= 0 && x < m_width && y < m_height &&
           mask[size_t(y) * size_t(m_width) + size_t(x)] != 0;
}

}  // namespace kx
