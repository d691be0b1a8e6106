// Converts the properties of a DrawingML shape, and those of its theme style, to the word processor's drawing
// object.
#pragma once

#include <memory>

#include "engine/image/bitmap/image_attributes.h"
#include "engine/ooxml/drawing/resolved_look.h"
#include "engine/ooxml/drawing/shape_tree.h"
#include "engine/xwp/drawing/draw_object.h"

namespace kx::docx {

// Sets the shape's outline, fill, line and effects. The picture of a picture fill is added by the frame.
std::unique_ptr<CPresetShape> CreatePresetShape(const dml::ShapeTreeElementHandler& shape,
                                                const dml::DmlTheme& theme);

// Whether text without a colour of its own is white on it.
bool TakesLightText(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme);
// The shape's own fill, or that of its theme style.
dml::ResolvedFill FindDrawingFill(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme);
CFillAttr ConvertDrawingFill(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme);
std::optional<CShapeAttr> ConvertDrawingShadow(const dml::ShapeTreeElementHandler& shape,
                                               const dml::DmlTheme& theme);
CStrokeAttr convertOutline(const dml::ShapeTreeElementHandler& shape, const dml::DmlTheme& theme);
// Sets the rotation and flips.
void ConvertTurn(const dml::ShapeTransform& transform, CDrawObject& object);
// The crop and the effects of a picture.
ImageAttributes ConvertBlip(const dml::DmlBlipFill& blip, const dml::DmlTheme& theme);

}  // namespace kx::docx
