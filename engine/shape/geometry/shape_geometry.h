// The geometry of a drawing object: a preset or a custom shape. The outline is computed on demand and cached
// until the next change.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <variant>

#include "engine/shape/geometry/custom_geometry.h"
#include "engine/shape/geometry/shape_adjusts.h"
#include "engine/shape/geometry/shape_definition.h"
#include "engine/shape/geometry/shape_outline.h"

namespace kx {

class ShapeGeometry {
public:
    explicit ShapeGeometry(int32_t shapeType) : m_nShapeType(shapeType) {}

    int32_t type() const { return m_nShapeType; }
    const ShapeAdjusts& adjusts() const { return m_adjusts; }
    int32_t width() const { return m_nWidth; }
    int32_t height() const { return m_nHeight; }

    // In twips.
    void setSize(int32_t width, int32_t height) { change().m_nWidth = width, m_nHeight = height; }
    // Ignores an index beyond the last value.
    void setAdjust(size_t index, int32_t value) {
        if (index < m_adjusts.values.size()) change().m_adjusts.values[index] = value;
    }
    void setDrawingUnits(bool inDrawingUnits) { change().m_adjusts.inDrawingUnits = inDrawingUnits; }
    void setBulletKind(uint8_t kind) { change().m_nSymbolKind = kind; }

    // Sets a custom shape instead of the preset. It is shared by copies.
    void setCustom(std::shared_ptr<const CustomGeometry> shape) { change().m_custom = std::move(shape); }
    void setCustom(std::shared_ptr<const ShapeDefinition> shape) { change().m_custom = std::move(shape); }

    // Sets the outline directly, for documents with their own rules for a preset. It is valid for the present
    // size, until the next change.
    void setOutline(ShapeOutline outline) { m_outline = std::move(outline); }

    bool isPreset() const { return std::holds_alternative<std::monostate>(m_custom); }
    const ShapeOutline& outline() const;

private:
    ShapeGeometry& change() { return m_outline.reset(), *this; }

    int32_t m_nShapeType;
    int32_t m_nWidth = 0;
    int32_t m_nHeight = 0;
    ShapeAdjusts m_adjusts;
    uint8_t m_nSymbolKind = 0;
    std::variant<std::monostate, std::shared_ptr<const CustomGeometry>,
                 std::shared_ptr<const ShapeDefinition>>
        m_custom;
    mutable std::optional<ShapeOutline> m_outline;
};

}  // namespace kx
