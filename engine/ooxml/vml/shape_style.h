// Converts a VML record to a drawing object of the word processor.
#pragma once

#include <memory>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_attributes.h"

namespace kx {
class CDrawObject;
class CPresetShape;
class OpcPackage;
}  // namespace kx

namespace kx::vml {

class Shape;
struct ImageData;

// Converts outline, stroke, fill and effects, for a frame with this box. An unknown type without a path
// becomes a rectangle. The picture of a picture fill is added by the frame.
std::unique_ptr<CPresetShape> CreatePresetShape(const Shape& shape, const VxRect& box, OpcPackage& package);

// Only stroke, fill and shadow. The package has the pictures of patterns.
void ConvertVmlShapeAttrs(const Shape& shape, CDrawObject& object, OpcPackage& package);
// The same for a picture, which has no outline by default.
void ConvertVmlPictureAttrs(const Shape& shape, CDrawObject& object);
// Sets the rotation and flips.
void ConvertVmlTurn(const Shape& shape, CDrawObject& object);

ImageAttributes ConvertVmlImage(const ImageData& image);

}  // namespace kx::vml
