// What the brush puts into an outline.
#include "engine/paint/figure.h"
#include "engine/paint/pixels565.h"
#include "engine/paint/raster_painter.h"
#include "engine/paint/scan_converter.h"

namespace kx {

void RasterPainter::fillWithBrush(PaintBox, bool) {
    m_rasterizer->fillRule = state.fillRule;
    m_rasterizer->renderSolid(*m_renderer, Rgba::of(m_brush->color(), state.opacity));
}

}  // namespace kx
