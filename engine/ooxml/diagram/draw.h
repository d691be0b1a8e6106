// Converts a diagram after its layout to ordinary shapes.
#pragma once

#include <memory>
#include <vector>

#include "engine/ooxml/diagram/node.h"
#include "engine/ooxml/diagram/style.h"
#include "engine/ooxml/drawing/shape_tree.h"

namespace kx::dml {

using DiagramShapes = std::vector<std::unique_ptr<ShapeTreeElementHandler>>;

// From the back to the front; in EMU from the diagram's corner, and not yet placed.
DiagramShapes drawDiagram(DiagramNode& root, const DiagramStyleDef& styles, const ColorContext& colors);

// The preset and its adjust values.
ShapePropertiesHandler GeometryOfNode(const DiagramNode& node);

// A rectangle without fill and line.
std::unique_ptr<ShapeHandler> MakeTextOnlyShape(const ShapeTransform& transform, TextBodyHandler text,
                                                const std::optional<ShapeStyleHandler>& style);

}  // namespace kx::dml
