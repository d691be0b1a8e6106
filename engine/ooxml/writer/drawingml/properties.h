// Writes the visual properties of DrawingML, with the prefix "a" (ECMA-376 20.1): the same in documents,
// slides, sheets and charts. Each function appends to `parent`; they must be called in the order of the
// schema.
#pragma once

#include <string_view>

#include "engine/ooxml/writer/drawingml/records.h"

namespace kx {
class XmlElementNode;
}

namespace kx::drawingml {

constexpr int64_t ToEmu(int64_t twips) { return twips * 635; }
// In 60,000ths of a degree, within one turn.
constexpr int32_t ToAngle(int32_t degrees) { return (degrees % 360 + 360) % 360 * 60000; }

// ---- fill_line_effect.cpp

void writeRgbColor(XmlElementNode& parent, SolidFill color);
void writeFill(XmlElementNode& parent, const Fill& fill);
XmlElementNode& WritePictureFill(XmlElementNode& parent, std::string_view element, const PictureFill& fill);
// An invisible line is written as one without a fill.
void writeLine(XmlElementNode& parent, const ShapeLineFormat& line, std::string_view element = "a:ln");
void writeEffectList(XmlElementNode& parent, const DmlOuterShadow& shadow);

// ---- geometry.cpp

XmlElementNode& WriteTransform(XmlElementNode& parent, const Transform& transform,
                               std::string_view element = "a:xfrm");
// As a preset if DrawingML has an identical one, otherwise as a custom outline.
void WriteGeometry(XmlElementNode& parent, const ShapeGeometry& geometry);
// In twips from the corner of a shape of this size.
void writeCustomGeometry(XmlElementNode& parent, const ShapeOutline& outline, VxPoint size);
// Writes the element, such as "p:spPr", with all given properties.
void writeShapeProps(XmlElementNode& parent, std::string_view element, const DmlShapeProps& properties);

// ---- text_body.cpp

// "p:txBody", "c:rich" and the like.
void WriteTextBody(XmlElementNode& parent, std::string_view element, const DmlTextBody& body);
// "a:lvl1pPr" and so on.
void WriteListLevels(XmlElementNode& parent, const std::vector<DmlParaProps>& levels);
void WriteParagraph(XmlElementNode& parent, const DmlParagraph& paragraph);
void WriteRunProps(XmlElementNode& parent, std::string_view element, const DmlRunProps& properties);
// For the extensions of a link: it has the colour of its run instead of the theme's for links.
void WriteOwnLinkColor(XmlElementNode& extensions);
std::string_view AnchorName(Anchor anchor);

// ---- table.cpp

void writeTable(XmlElementNode& graphicData, const DmlTableContent& table);

}  // namespace kx::drawingml
