// From what DrawingML says of a shape to the fills, lines and texts of a workbook. Charts use these too.
#pragma once

#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/sheet/shapes/shape_base.h"

namespace kx::xlsx {

class XlsxWorkbook;

// A gradient becomes the nearest of two colours.
void XlsxFillFromDrawing(XlsxWorkbook& file, const dml::ResolvedFill& drawn, sheet::xlsFillAttr& fill);
void XlsxLineFromDrawing(const dml::ResolvedLine& drawn, sheet::xlsLineAttr& line);

// The fill, line and shadow of the object.
void applyLooks(XlsxWorkbook& file, const dml::ResolvedFill& fill, const dml::ResolvedLine& line,
                const std::optional<dml::ResolvedShadow>& shadow, sheet::xlsShapeBase& object);

// Adds its fonts to the workbook.
sheet::ShapeText ShapeTextFromDrawing(XlsxWorkbook& file, const dml::TextBodyHandler& body,
                                      const dml::StyleMatrixReference* fontRef);

}  // namespace kx::xlsx
