// Writes drawing objects in DrawingML (ECMA-376 19.3, 20.2, 20.5). Documents, sheets and slides name the
// outer elements each with a prefix of their own; what is inside is the same (properties.h). The part
// declares that prefix and "a"; in a document, the graphic declares both itself.
//
//     DrawingMLWriter writer(Vocabulary::spreadsheet);
//     writer.writeShape(anchor, {.identity = {.id = 2, .name = u"Arrow"}, .properties =
//     ShapeProperties::of(item)});
#pragma once

#include <string>
#include <string_view>

#include "engine/ooxml/writer/drawingml/records.h"

namespace kx {
class XmlElementNode;
}

namespace kx::drawingml {

// A document has pictures and graphics only.
enum class Vocabulary : uint8_t { wordprocessing, spreadsheet, presentation };
enum class GraphicKind : uint8_t { picture, table, chart, diagram };

// All operations append to `parent`.
class DrawingMLWriter {
public:
    explicit DrawingMLWriter(Vocabulary vocabulary) : m_vocabulary(vocabulary) {}

    // A line or connector without text is written as a connector.
    XmlElementNode& writeShape(XmlElementNode& parent, const DmlShape& shape) const;
    XmlElementNode& writePicture(XmlElementNode& parent, const DmlPictureContent& picture) const;
    // Answers the parent of its members, whose boxes count in `memberSpace`. A slide's "p:spTree" is a group
    // by another name.
    XmlElementNode& writeGroup(XmlElementNode& parent, const DmlNonVisualProps& identity,
                               const Transform& transform, const VxRect& memberSpace,
                               std::string_view element = "grpSp") const;
    // Answers its "a:graphicData", for WriteTable or WriteChartReference.
    XmlElementNode& writeGraphicFrame(XmlElementNode& parent, const DmlNonVisualProps& identity,
                                      const VxRect& box, GraphicKind kind) const;

private:
    XmlElementNode& add(XmlElementNode& parent, std::string_view name) const;
    std::string qualified(std::string_view name) const;
    XmlElementNode& writeNonVisual(XmlElementNode& object, std::string_view kind,
                                   const DmlNonVisualProps& identity) const;

    Vocabulary m_vocabulary;
};

// "a:graphic". Answers its "a:graphicData".
XmlElementNode& writeGraphic(XmlElementNode& parent, GraphicKind kind);
void WriteChartReference(XmlElementNode& graphicData, const std::string& relationId);
// "p:cNvPr", "wp:docPr" and the like.
void WriteDrawingProps(XmlElementNode& parent, std::string_view element, const DmlNonVisualProps& identity);

}  // namespace kx::drawingml
