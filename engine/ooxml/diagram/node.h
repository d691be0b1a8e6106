// One shape of a diagram, or one box with other nodes, during the layout: an instance of a layout node of the
// definition for one point of the data. It has pointers into both.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/ooxml/diagram/conditions.h"

namespace kx::dml {

constexpr double kTwipsOfMillimetre = 1440 / 25.4;
// Lengths that differ by less count as equal.
constexpr double kDiagramTolerance = 0.01;

// Millimetres, from the corner of the diagram.
struct DiagramPosition {
    double x = 0;
    double y = 0;
};

struct DiagramSize {
    double width = 0;
    double height = 0;
};

struct DiagramBox {
    double left = 0;
    double top = 0;
    double width = 0;
    double height = 0;

    static DiagramBox Around(DiagramPosition centre, DiagramSize size) {
        return {centre.x - size.width / 2, centre.y - size.height / 2, size.width, size.height};
    }
    double right() const { return left + width; }
    double bottom() const { return top + height; }
    DiagramSize size() const { return {width, height}; }
    DiagramPosition centre() const { return {left + width / 2, top + height / 2}; }
    DiagramBox united(const DiagramBox& other) const;
};

struct DiagramValue {
    double number = 0;
    bool followsFont = false;  // it depends on the size of the text
    bool isUnbounded = false;
};

struct DiagramNode {
    using Algorithm = DiagramAlgorithm::Type;

    // ---- From the definition
    const DiagramLayoutNode& definition;
    const DiagramPoint& point;
    const DiagramPoint* presPoint = nullptr;
    DiagramNode* parent = nullptr;
    std::vector<std::unique_ptr<DiagramNode>> children = {};
    DiagramAlgorithm alg = {};
    DiagramShapeSpec shape = {};
    DiagramPoints dataPoints = {};
    std::vector<const DiagramConstraint*> constraints = {};
    std::vector<const DiagramRule*> rules = {};
    const DiagramLayoutVars* vars = nullptr;
    // Of a shape, the invisible box with the place of its text, if it has one; of that box, the shape.
    const DiagramNode* textPartner = nullptr;

    // ---- Results of the layout
    std::map<DiagramConstraintType, DiagramValue> constraintValues = {};
    DiagramBox box = {};
    int32_t rotation = 0;                    // degrees, in addition to that of the shape
    std::vector<DiagramPosition> line = {};  // of a connector that is a line
    double fontSize = 0;                     // points

    bool is(Algorithm type) const { return alg.type == type; }
    // Whether it only fills the gap between other nodes, as connectors and spaces do.
    bool isGap() const { return is(Algorithm::conn) || (is(Algorithm::sp) && !isVisible()); }
    bool isVisible() const { return !shape.type.empty() && !shape.hideGeom; }
    bool hasArrowAtBegin() const { return alg.param("begSty") == "arr"; }
    bool hasArrowAtEnd() const { return alg.param("endSty") != "noArr"; }
    bool matches(const DiagramNodeFilter& filter) const;
    // The value set by the author, or else by the definition, for this node or its nearest ancestor.
    std::string_view variable(std::string_view name) const;

    std::optional<DiagramValue> findValue(DiagramConstraintType type) const;
    double valueOf(DiagramConstraintType type, double fallback = 0) const;
    bool followsFont(DiagramConstraintType type) const {
        return findValue(type).value_or(DiagramValue()).followsFont;
    }

    // This node and all below it, each before its children.
    template <typename Visit>
    void forEach(const Visit& visit) {
        visit(*this);
        for (const auto& child : children) child->forEach(visit);
    }
    // Also moves its children.
    void moveBy(double dx, double dy);
};

}  // namespace kx::dml
