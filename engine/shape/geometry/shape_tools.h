// The pen and the brush for drawing a shape. Internal to this folder: callers use shape_draw.h.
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
// The brush fills nothing if the shape has no fill, or if its picture cannot be decoded.
void setupFillBrush(RasterBrush& brush, const ShapeItem& shape, const ShapePlace& place,
                    const ShapePictures& pictures, ShapePass pass);

// Sets a brush that tiles the picture, scaled by the zoom.
void setTextureBrush(RasterBrush& brush, const ShapePicture& look, EngineBitmap* picture,
                     const ShapePlace& place);

// Sets up the painter for a shape, and restores it in the destructor. Does not yield meanwhile.
class ShapeTools {
public:
    ShapeTools(RasterPainter& painter, const ShapeItem& shape, const ShapePlace& place,
               const ShapePictures& pictures, ShapePass pass);
    ~ShapeTools();
    ShapeTools(const ShapeTools&) = delete;
    ShapeTools& operator=(const ShapeTools&) = delete;

    RasterPen pen;
    RasterBrush brush;

    // Strokes the recorded path of the painter, which is this path of the shape.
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
