// Converts the fills of a workbook to brushes of the software painter. Colours are 0xBBGGRR.
#pragma once

#include <cstdint>

#include "engine/paint/brush_pen.h"

namespace kx::sheet {

class xlsPalette;
struct xlsFill;
struct xlsFillAttr;

// The gradient of one of the kinds xlsFillAttr::kFirstGradient to kLastGradient.
RasterBrush GradientKindBrush(int32_t kind, uint32_t fore, uint32_t back);

// Solid fills, patterns and gradients; a picture fill gives its fore colour, for when the picture is missing.
// The fore colour is darkened by `shade` percent.
RasterBrush FillBrush(const xlsFillAttr& fill, const xlsPalette& palette, int32_t shade = 100);

// Cells, and the older records of shapes and charts, number their patterns in another way ([MS-XLS] 2.5.111).
// These convert between that and xlsFillAttr::kind. None and solid are the same in both; a pattern that cells
// lack is solid there.
int32_t ShapePatternOf(int32_t cellPattern);
int32_t CellPatternOf(int32_t shapePattern);
RasterBrush CellBrush(const xlsFill& fill, const xlsPalette& palette);

}  // namespace kx::sheet
