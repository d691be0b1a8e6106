// Triangles with colours that are interpolated between their corners: the recorded form of mesh shadings.
#pragma once

#include <array>

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

struct MeshVertex {
    float x = 0;  // base units
    float y = 0;
    // Red, green and blue from 0 to 255; in a mesh with a palette the first is the index.
    std::array<float, 3> colour{};
};

class PdfMeshItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::mesh;

    // Three vertices for each triangle. The palette is empty or has 256 colours.
    PdfMeshItem(std::vector<MeshVertex> vertices, std::vector<CanvasColor> palette);

    Kind kind() const override { return kKind; }
    size_t memorySize() const override { return sizeof *this + m_vertices.capacity() * sizeof(MeshVertex); }
    void draw(const RenderContext& context) const override;

private:
    std::vector<MeshVertex> m_vertices;
    std::vector<CanvasColor> m_palette;
};

}  // namespace kx::pdf
