// Converts a drawing object to the types of engine/shape, which draws the shapes of all documents.
#pragma once

#include "engine/shape/geometry/shape_draw.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::sheet {

class xlsPalette;

ShapeFill toShapeFill(const xlsFillAttr& own, uint8_t opacity, const xlsPalette& palette);
ShapeLineFormat toShapeLine(const xlsLineAttr& own, LineKind kind, const xlsPalette& palette);
// Returns the shape's outline, fill, line, shadow and rotation for drawing it in a frame in twips.
ShapeItem toShapeItem(const xlsShapeBase& shape, const SheetRect& frame);

class ShapeDrawing {
public:
    // Object and painter outlive it.
    ShapeDrawing(const xlsShapeBase& shape, Painter& painter, const SheetRect& frame);

    // Subclasses of xlsShapeBase add their own data here before they draw.
    ShapeItem item;
    ShapePictures pictures;

    // Shadow, outline and text.
    void draw() const;
    // In the colour and width of its line.
    void drawDashedFrame() const;

private:
    ShapePlace place() const;
    void drawText() const;

    const xlsShapeBase& m_shape;
    Painter& m_painter;
    SheetRect m_frame;
};

}  // namespace kx::sheet
