// Writes the attributes and children of a VML shape for stroke, fill, shadow, extrusion and picture (ECMA-376
// Part 4, 19.1.2).
#pragma once

#include <string>

#include "engine/ooxml/writer/vml/vml_writer.h"

namespace kx {
class CPresetShape;
struct CFillAttr;
struct CShapeAttr;
struct CStrokeAttr;
struct ImageAttributes;
struct TextPathProperties;
}  // namespace kx

namespace kx::vml {

// The picture of a pattern or picture fill.
struct FillPicture {
    std::string relationId;  // empty for none
    bool isTiled = false;
    const CFillAttr* behind =
        nullptr;  // the shape's own fill, which stays; null where the picture is the fill
};

void WriteStroke(XmlElementNode& shape, const CStrokeAttr& stroke, Dialect dialect);
// Without the picture, a pattern is written as a solid fill, and a picture fill as none.
void WriteFill(XmlElementNode& shape, const CFillAttr& fill, const FillPicture& picture, Dialect dialect);
void WriteShadow(XmlElementNode& shape, const CShapeAttr& shadow, Dialect dialect);
// Does nothing for a flat shape.
void WriteExtrusion(XmlElementNode& shape, const CPresetShape& preset);
void WritePictureData(XmlElementNode& shape, const std::string& relationId, const ImageAttributes& look,
                      uint8_t opacity, Dialect dialect);
void WriteTextPath(XmlElementNode& shape, const TextPathProperties& path);

}  // namespace kx::vml
