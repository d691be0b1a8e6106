/*
 * Reads a graphic frame: its position, the uri of its data, and the one object it holds.
 * startElement deals with the frame's own elements and passes the rest to readGraphic, which sets
 * the variant by the element's name. Tables and previews get handlers for their children, while
 * charts and diagrams are kept as relationship ids with the part they belong to.
 */
#include "engine/ooxml/drawing/graphic_frame.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::dml {

namespace {

OleGraphic ReadOleGraphic(const ElementEvent& event) {
    const AttributeReader attributes(event);
    return {.partName = event.partName,
            .relId = std::string(attributes.text("r:id")),
            .name = attributes.wideText("name"),
            .progId = std::string(attributes.text("progId")),
            .spid = std::string(attributes.text("spid")),
            .imgW = ReadTwips(attributes, "imgW").value_or(0),
            .imgH = ReadTwips(attributes, "imgH").value_or(0),
            .showAsIcon = attributes.flag("showAsIcon").value_or(false)};
}

}  // namespace

ChartGraphic ReadChartGraphic(const ElementEvent& event) {
    return {event.partName, std::string(AttributeReader(event).text("r:id"))};
}

DiagramGraphic ReadDiagramGraphic(const ElementEvent& event) {
    auto id = [&](std::string_view name) { return std::string(AttributeReader(event).text(name)); };
    return {event.partName, id("r:dm"), id("r:lo"), id("r:qs"), id("r:cs")};
}

void GraphicFrameHandler::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "xfrm")
        spPr.transform.read(event);
    else if (name == "graphicData")
        uri = AttributeReader(event).text("uri");
    else if (name != "graphic")
        readGraphic(name, event);
}

void GraphicFrameHandler::readGraphic(std::string_view name, ElementEvent& event) {
    // Null until an oleObj has been read. The order of the elements therefore decides what a pic
    // is: after an oleObj it is the preview, otherwise the base class gets it.
    auto* object = std::get_if<OleGraphic>(&graphic);
    if (name == "tbl") {
        graphic = TableGraphic{createTableHandler(event)};
    } else if (name == "chart") {
        graphic = ReadChartGraphic(event);
    } else if (name == "relIds") {
        // Only the first oleObj is stored; replacing it would also drop its preview.
        graphic = ReadDiagramGraphic(event);
    } else if (name == "oleObj" && !object) {
        graphic = ReadOleGraphic(event);
    } else if (name == "pic" && object) {
        object->preview = std::make_shared<PictureHandler>();
        HandChildrenTo(*object->preview, event);
    } else {
        ShapeTreeElementHandler::startElement(event);
    }
}

}  // namespace kx::dml
