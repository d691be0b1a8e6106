// From a VML record to the word processor's drawing object.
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

// With the record's form and all its looks, for a frame with this box. A type that is not known, and has no
// path, is a rectangle. The picture of a picture fill is the frame's to bring.
std::unique_ptr<CPresetShape> CreatePresetShape(const Shape& shape, const VxRect& box, OpcPackage& package);

// Stroke, fill and shadow alone. The package has the pictures of patterns.
void ConvertVmlShapeAttrs(const Shape& shape, CDrawObject& object, OpcPackage& package);
// Those of a picture, which has an outline only where it asks for one.
void ConvertVmlPictureAttrs(const Shape& shape, CDrawObject& object);
// Its angle and mirror image.
void ConvertVmlTurn(const Shape& shape, CDrawObject& object);

ImageAttributes ConvertVmlImage(const ImageData& image);

}  // namespace kx::vml
