// Writes drawing objects in DrawingML (ECMA-376 19.3, 20.2, 20.5). Documents, sheets and slides use different
// prefixes for the outer elements; the inner ones are the same (properties.h). The part must declare that
// prefix and "a"; in a document, the graphic has both declarations.
//
//     DrawingMLWriter writer(Vocabulary::spreadsheet);
//     writer.writeShape(anchor, {{.id = 2, .name = u"Arrow"}, DmlShapeProps::of(item)});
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
    // Returns the parent for its members, whose boxes are in the coordinates of `memberSpace`. `element` is
    // for a slide's "p:spTree", which has the form of a group.
    XmlElementNode& writeGroup(XmlElementNode& parent, const DmlNonVisualProps& identity,
                               const Transform& transform, const VxRect& memberSpace,
                               std::string_view element = "grpSp") const;
    // Returns its "a:graphicData", for writeTable or WriteChartReference.
    XmlElementNode& writeGraphicFrame(XmlElementNode& parent, const DmlNonVisualProps& identity,
                                      const Transform& transform, GraphicKind kind) const;

private:
    XmlElementNode& add(XmlElementNode& parent, std::string_view name) const;
    std::string qualified(std::string_view name) const;
    XmlElementNode& writeNonVisual(XmlElementNode& object, std::string_view kind,
                                   const DmlNonVisualProps& identity) const;

    Vocabulary m_vocabulary;
};

// "a:graphic". Returns its "a:graphicData".
XmlElementNode& writeGraphic(XmlElementNode& parent, GraphicKind kind);
void WriteChartReference(XmlElementNode& graphicData, const std::string& relationId);
// "p:cNvPr", "wp:docPr" and the like.
void WriteDrawingProps(XmlElementNode& parent, std::string_view element, const DmlNonVisualProps& identity);

}  // namespace kx::drawingml
