// Selects a pen or brush for a scope, and restores the previous one in the destructor.
#pragma once

#include "engine/paint/raster_painter.h"

namespace kx {

// The pen or brush belongs to the caller, who may change it meanwhile.
class PenSelection {
public:
    PenSelection(RasterPainter& painter, RasterPen& pen)
        : m_painter(painter), m_before(painter.selectPen(&pen)) {}
    ~PenSelection() { m_painter.selectPen(m_before); }
    PenSelection(const PenSelection&) = delete;
    PenSelection& operator=(const PenSelection&) = delete;

private:
    RasterPainter& m_painter;
    RasterPen* m_before;
};

class BrushSelection {
public:
    BrushSelection(RasterPainter& painter, RasterBrush& brush)
        : m_painter(painter), m_before(painter.selectBrush(&brush)) {}
    ~BrushSelection() { m_painter.selectBrush(m_before); }
    BrushSelection(const BrushSelection&) = delete;
    BrushSelection& operator=(const BrushSelection&) = delete;

private:
    RasterPainter& m_painter;
    RasterBrush* m_before;
};

// A plain line; the colour is 0x00BBGGRR.
inline void DrawLineWithPen(RasterPainter& painter, int32_t x1, int32_t y1, int32_t x2, int32_t y2,
                            int32_t width, uint32_t color) {
    RasterPen pen(kPenSolid, width, color);
    const PenSelection selection(painter, pen);
    painter.drawLine(x1, y1, x2, y2);
}

}  // namespace kx
