// Converts DrawingML's fills, shadows and scenes to those of the slide model.
#pragma once

#include "engine/ooxml/pptx_reader/slide_context.h"

namespace kx::pptx {

ppt::ShapeFillFormat convertFill(const dml::ResolvedFill& fill, SlideContext& context);
ShapeShadowFormat convertShadow(const std::optional<dml::ResolvedShadow>& shadow);
// A translucent colour as it looks on another one.
uint32_t MixWithBackground(const dml::ResolvedColor& color, uint32_t background);
// Nothing when the picture cannot be read.
std::optional<ppt::SlidePicture> convertPicture(const dml::DmlBlipFill& blip, SlideContext& context);

// Sets the depth and viewing angle of the shape, if they are visible.
void applyCameraPreset(const dml::ShapePropertiesHandler& properties, ppt::SlideShape& shape);

}  // namespace kx::pptx
