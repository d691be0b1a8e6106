/*
 * Reads the place, size and picture link of one shape while the parser walks through a VML
 * drawing. Elements outside the wanted shape are skipped, except for the root that leads to it.
 * Once the shape is found, its style gives the points, its image data gives the relationship id,
 * and the text of its anchor, complete at the end tag, gives the cells.
 */
#include "engine/ooxml/package/vml_shape.h"

#include <algorithm>

#include "engine/common/numbers.h"

namespace kx {

namespace {

// Whether an element is within the wanted shape; kept in the event's data2.
enum Place : intptr_t { kOutside, kInShape };

// The points that a style like "width:96pt;left:12.5pt" gives for a property; 0 in any other unit.
double PointsOf(std::string_view style, std::string_view property) {
    while (!style.empty()) {
        std::string_view entry = style.substr(0, style.find(';'));
        style.remove_prefix(std::min(entry.size() + 1, style.size()));
        entry.remove_prefix(std::min(entry.find_first_not_of(' '), entry.size()));
        // The colon has to follow at once, so "width" does not match an entry such as
        // "width-percent:50".
        if (entry.starts_with(property) && entry.substr(property.size()).starts_with(':')) {
            return entry.ends_with("pt") ? AtoF(entry.substr(property.size() + 1)) : 0;
        }
    }
    return 0;
}

}  // namespace

void VmlShapeReader::startElement(ElementEvent& event) {
    std::string_view name = XmlLocalName(event.name);
    if (event.data2 == kInShape) {
        if (name == "imagedata") imageRelId = event.attributes.find("o:relid").value_or(imageRelId);
        event.wantEnd = name == "Anchor";
        // ClientData is entered just because Anchor lies within it.
        event.skip = name != "ClientData" && name != "Anchor";
        return;
    }
    bool isShape = name == "shape" &&
                   (event.attributes.find("id") == m_shapeId || event.attributes.find("o:spid") == m_shapeId);
    event.skip = name != "xml" && !isShape;
    if (!isShape) return;
    event.data2 = kInShape;
    std::string_view style = event.attributes.find("style").value_or("");
    left = PointsOf(style, "margin-left");
    top = PointsOf(style, "margin-top");
    width = PointsOf(style, "width");
    height = PointsOf(style, "height");
}

void VmlShapeReader::endElement(ElementEvent& event) {
    if (XmlLocalName(event.name) != "Anchor") return;
    std::string_view text = event.text;
    // The order of the fields is that of the text: "1,15,2,10,3,31,6,9" gives firstColumn 1,
    // leftOffset 15, firstRow 2 and, at the end, bottomOffset 9.
    for (int32_t* value : {&firstColumn, &leftOffset, &firstRow, &topOffset, &lastColumn, &rightOffset,
                           &lastRow, &bottomOffset}) {
        std::string_view field = text.substr(0, text.find(','));
        text.remove_prefix(std::min(field.size() + 1, text.size()));
        *value = std::abs(ParseDecimal(field));
    }
}

}  // namespace kx
