// From what DrawingML says of a shape to the fills, lines and texts of a workbook. Charts use these too.
#pragma once

#include <functional>

#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/sheet/shapes/shape_base.h"
#include "engine/sheet/style/font.h"

namespace kx::xlsx {

class XlsxWorkbook;

// As XlsxWorkbook::pictureIndexOf. It may be empty.
using PictureIndexOf = std::function<int32_t(std::string_view part, std::string_view relationId)>;

// A gradient becomes the nearest of two colours.
void FillFromDrawing(const dml::ResolvedFill& drawn, const PictureIndexOf& pictureIndexOf,
                     sheet::xlsFillAttr& fill);
void XlsxFillFromDrawing(XlsxWorkbook& file, const dml::ResolvedFill& drawn, sheet::xlsFillAttr& fill);
void XlsxLineFromDrawing(const dml::ResolvedLine& drawn, sheet::xlsLineAttr& line);

// The fill, line and shadow of the object.
void applyLooks(XlsxWorkbook& file, const dml::ResolvedFill& fill, const dml::ResolvedLine& line,
                const std::optional<dml::ResolvedShadow>& shadow, sheet::xlsShapeBase& object);

// What it does not say stays.
void ApplyRunProperties(const dml::DmlRunProperties& run, const dml::ThemeContext& theme,
                        sheet::xlsFont& font);
// Adds its fonts to the workbook.
sheet::ShapeText ShapeTextFromDrawing(XlsxWorkbook& file, const dml::TextBodyHandler& body,
                                      const dml::StyleMatrixReference* fontRef);

}  // namespace kx::xlsx
