/*
 * Fills triangles with colours interpolated between their corners. PdfMeshItem::draw maps the
 * vertices to the pixels of a Layer, FillTriangle overwrites the pixels whose centres lie inside,
 * and the layer then goes onto the canvas with the opacity and blend mode of the item. Because of
 * the layer, a triangle replaces those it overlaps, and the opacity is applied once.
 */
#include "engine/pdf4/items/mesh_item.h"

#include <algorithm>
#include <cmath>

#include "engine/image/bitmap/pixel_copy.h"
#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

namespace {

MeshVertex Between(const MeshVertex& a, const MeshVertex& b, float share) {
    const auto mix = [share](float from, float to) { return from + (to - from) * share; };
    return {mix(a.x, b.x),
            mix(a.y, b.y),
            {mix(a.colour[0], b.colour[0]), mix(a.colour[1], b.colour[1]), mix(a.colour[2], b.colour[2])}};
}

// FillTriangle asks for rows with top.y <= y < bottom.y, so the divisor is not zero; a level edge
// has no such row.
MeshVertex OnEdge(const MeshVertex& top, const MeshVertex& bottom, float y) {
    return Between(top, bottom, (y - top.y) / (bottom.y - top.y));
}

// The first pixel whose centre is at or after a position. This rule leaves no seam between triangles that
// share an edge.
int32_t FirstPixelFrom(float place, int32_t count) {
    // The place 2.5 gives pixel 2, and 2.6 gives pixel 3: one triangle ends before the pixel that
    // its neighbour starts with.
    return std::clamp(ToInt(std::ceil(place - 0.5)), 0, count);
}

void FillTriangle(PixelBlock& target, std::array<MeshVertex, 3> corners,
                  std::span<const CanvasColor> palette) {
    std::ranges::sort(corners, {}, &MeshVertex::y);
    const auto& [top, middle, bottom] = corners;
    const auto level = [](float value) {
        return static_cast<uint8_t>(std::clamp(ToInt(value + 0.5f), 0, 255));
    };
    for (int32_t row = FirstPixelFrom(top.y, target.height), end = FirstPixelFrom(bottom.y, target.height);
         row < end; ++row) {
        const float y = static_cast<float>(row) + 0.5f;
        // The edge from top to bottom is one side, and the two shorter edges in turn are the
        // other. Which of them is on the left depends on where the middle corner lies.
        MeshVertex left = OnEdge(top, bottom, y);
        MeshVertex right = y < middle.y ? OnEdge(top, middle, y) : OnEdge(middle, bottom, y);
        if (left.x > right.x) std::swap(left, right);
        auto* pixels = reinterpret_cast<CanvasColor*>(target.row(row));
        for (int32_t x = FirstPixelFrom(left.x, target.width), last = FirstPixelFrom(right.x, target.width);
             x < last; ++x) {
            const auto [red, green, blue] =
                Between(left, right, (static_cast<float>(x) + 0.5f - left.x) / (right.x - left.x)).colour;
            // With a palette, the first colour component is the index, so the palette needs 256
            // entries to cover the levels 0 to 255.
            pixels[x] = palette.empty() ? CanvasColor{level(red), level(green), level(blue), 255}
                                        : palette[level(red)];
        }
    }
}

}  // namespace

PdfMeshItem::PdfMeshItem(std::vector<MeshVertex> vertices, std::vector<CanvasColor> palette)
    : m_vertices(std::move(vertices)), m_palette(std::move(palette)) {
    // minmax needs at least one element; without vertices the box keeps its default.
    if (m_vertices.empty()) return;
    const auto [left, right] = std::ranges::minmax(m_vertices, {}, &MeshVertex::x);
    const auto [top, bottom] = std::ranges::minmax(m_vertices, {}, &MeshVertex::y);
    box = {left.x, top.y, right.x, bottom.y};
}

void PdfMeshItem::draw(const RenderContext& context) const {
    const VxRect area = context.visiblePixels(box);
    if (!HasInside(area)) return;
    const Layer layer(context, area);
    const auto placed = [&](MeshVertex vertex) {
        const CanvasPoint point = layer.context().matrix.map({vertex.x, vertex.y});
        vertex.x = static_cast<float>(point.x);
        vertex.y = static_cast<float>(point.y);
        return vertex;
    };
    // One or two vertices left over at the end are ignored. Comparing i with size() - 2 instead
    // would wrap around for fewer than two vertices.
    for (size_t i = 0; i + 2 < m_vertices.size(); i += 3) {
        FillTriangle(*layer.context().canvas.target(),
                     {placed(m_vertices[i]), placed(m_vertices[i + 1]), placed(m_vertices[i + 2])},
                     m_palette);
    }
    layer.paintDown(paintIn(context));
}

}  // namespace kx::pdf
