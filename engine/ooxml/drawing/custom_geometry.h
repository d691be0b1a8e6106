// A custom outline (custGeom, ECMA-376 20.1.9.8), converted to the same type as the definitions of presets.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>

#include "engine/common/geometry.h"
#include "engine/common/xml/element_handler.h"
#include "engine/shape/geometry/shape_definition.h"

namespace kx {
class AttributeReader;
}

namespace kx::dml {

// Guides are in EMU, the results of the definition in twips. An undefined name is 0, and a path command with
// too few points is ignored.
class PathListHandler : public ElementHandler {
public:
    PathListHandler();

    // For ShapeGeometry::setCustom, after the element has ended.
    std::shared_ptr<const ShapeDefinition> definition() const { return m_definition; }
    // The value of this guide in avLst.
    std::optional<int32_t> adjustValue(const std::string& name) const;
    // For calculated outlines. In twips from the shape's corner.
    void addPolyline(std::span<const VxPoint> points);

    void startElement(ElementEvent& event) override;

private:
    void addAdjustValue(const AttributeReader& attributes);
    void addGuide(const AttributeReader& attributes);
    void startPath(const AttributeReader& attributes);
    void readPathCommand(std::string_view name, const AttributeReader& attributes);
    void addCommand();

    ShapeOperand operand(std::string_view text);
    ShapeOperand builtInGuide(std::string_view name);
    ShapeOperand compute(const ShapeFormula& formula);
    ShapeOperand twips(std::string_view text);
    ShapeOperand pathLength(std::string_view text, int32_t pathExtent);

    std::shared_ptr<ShapeDefinition> m_definition;
    std::unordered_map<std::string, ShapeOperand> m_guides;
    // The command whose points are being read.
    char m_command = 0;
    size_t m_operandsWanted = 0;
    std::vector<ShapeOperand> m_operands;
};

}  // namespace kx::dml
