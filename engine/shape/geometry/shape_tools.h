// The pen and the brush that a shape is drawn with. For the files that draw shapes: callers see shape_draw.h.
#pragma once

#include <cstdint>

#include "engine/common/task/task.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/tool_selection.h"
#include "engine/shape/geometry/shape_draw.h"

namespace kx {

struct OutlinePath;
struct ShapePicture;

enum class ShapePass : uint8_t { shape, shadow };

void setupPen(RasterPen& pen, const ShapeItem& shape, const ShapePlace& place, ShapePass pass);
// A brush that fills nothing where the shape has no fill, or its picture cannot be decoded.
void setupFillBrush(RasterBrush& brush, const ShapeItem& shape, const ShapePlace& place,
                    const ShapePictures& pictures, ShapePass pass);

// Repeats the picture as its tiles say, at the zoom.
void setTextureBrush(RasterBrush& brush, const ShapePicture& look, EngineBitmap* picture,
                     const ShapePlace& place);

// Sets the painter up for a shape, and puts everything back when this goes. No other task runs meanwhile.
class ShapeTools {
public:
    ShapeTools(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures, ShapePass pass);
    ~ShapeTools();
    ShapeTools(const ShapeTools&) = delete;
    ShapeTools& operator=(const ShapeTools&) = delete;

    RasterPen pen;
    RasterBrush brush;

    // Strokes what the painter has recorded of this path of the shape.
    void strokePath(const OutlinePath& path);

private:
    NoYield m_noYield;
    RasterPainter& m_painter;
    const ShapeItem& m_shape;
    DrawingState m_stateBefore;
    std::optional<VxRect> m_boundsBefore;
    PenSelection m_penSelection;
    BrushSelection m_brushSelection;
};

}  // namespace kx
