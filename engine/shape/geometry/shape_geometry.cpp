/*
 * Computes the outline of a shape when it is first asked for, from the custom geometry, the
 * definition or the preset, and keeps it in m_outline until a setter clears it.
 */
#include "engine/shape/geometry/shape_geometry.h"

#include "engine/shape/preset/preset_dispatch.h"

namespace kx {

const ShapeOutline& ShapeGeometry::outline() const {
    if (m_outline) return *m_outline;
    if (auto* custom = std::get_if<std::shared_ptr<const CustomGeometry>>(&m_custom)) {
        std::vector<int32_t> values;
        // An adjust value that was never set counts as 0.
        for (const std::optional<int32_t>& value : m_adjusts.values) values.push_back(value.value_or(0));
        return m_outline.emplace((*custom)->outline(m_nWidth, m_nHeight, values));
    }
    if (auto* custom = std::get_if<std::shared_ptr<const ShapeDefinition>>(&m_custom))
        return m_outline.emplace(
            (*custom)->outline(m_nWidth, m_nHeight, m_adjusts.withDefaults((*custom)->adjusts)));
    return m_outline.emplace(loadPreset(m_nShapeType, m_nWidth, m_nHeight, m_adjusts, m_nSymbolKind));
}

}  // namespace kx
