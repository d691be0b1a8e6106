/*
 * Finds the stored drawings of a diagram and scales the boxes of their shapes and texts. The
 * data's id leads from the given part to the data part, which in turn names relationships of the
 * given part; those lead to the drawings. ScaledDiagramDrawings returns the new XML of each
 * drawing and leaves storing it to the caller.
 */
#include "engine/ooxml/writer/diagram_drawing.h"

#include <cmath>
#include <utility>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/part_text.h"

namespace kx {

namespace {

// Turned by about 90 degrees, a box is as wide as its height says.
bool IsOnItsSide(int64_t rotation) {
    constexpr int64_t kDegree = 60'000;
    // Half a turn does not matter: 16,200,000 is 270 degrees, which leaves 90 and is on its side,
    // while 180 degrees leaves 0 and is not. With abs, turns to the left count like those to the
    // right.
    const int64_t degrees = std::abs(rotation / kDegree) % 180;
    return 45 <= degrees && degrees < 135;
}

// `place` has an offset and an extent, and turns about its centre.
std::string Scaled(XmlSource place, double scaleX, double scaleY, int64_t rotation) {
    const XmlSource from = place.child("off"), size = place.child("ext");
    if (!from || !size) return std::string(place.text);
    const auto scaled = [&](const char* start, const char* length, double scale, double ownScale) {
        const auto before = static_cast<double>(size.number(length));
        // The centre moves with the scale of its axis, and the box is laid around it again. With x
        // 100, cx 400 and both scales 2, the centre goes from 300 to 600, the width becomes 800
        // and x 200.
        const double centre = (static_cast<double>(from.number(start)) + before / 2) * scale;
        return std::pair(std::llround(centre - before * ownScale / 2), std::llround(before * ownScale));
    };
    // Offset and extent describe the box before its turn. On its side, its width runs down the
    // page and must grow with scaleY, though its centre still moves with scaleX.
    const bool isOnItsSide = IsOnItsSide(rotation);
    const auto [x, width] = scaled("x", "cx", scaleX, isOnItsSide ? scaleY : scaleX);
    const auto [y, height] = scaled("y", "cy", scaleY, isOnItsSide ? scaleX : scaleY);
    return place.withChildren([&](XmlSource child) {
        // withNumber returns text, which is wrapped again to set the second attribute.
        if (child.name() == "off") return XmlSource{child.withNumber("x", x)}.withNumber("y", y);
        if (child.name() == "ext") return XmlSource{child.withNumber("cx", width)}.withNumber("cy", height);
        return std::string(child.text);
    });
}

// The box of a shape's text turns with the shape, and by an angle of its own.
std::string ScaledShape(XmlSource shape, double scaleX, double scaleY) {
    // Read once from the shape, as the angle is needed for both boxes.
    const int64_t rotation = shape.child("spPr").child("xfrm").number("rot");
    const std::string scaled = shape.withDescendants(
        "xfrm", [&](XmlSource place) { return Scaled(place, scaleX, scaleY, rotation); });
    // The angles add up: a shape turned by 5,400,000 with text turned by -5,400,000 has upright
    // text, so the text's width follows scaleX although the shape's follows scaleY.
    return XmlSource{scaled}.withDescendants("txXfrm", [&](XmlSource place) {
        return Scaled(place, scaleX, scaleY, rotation + place.number("rot"));
    });
}

}  // namespace

std::vector<std::string> FindDiagramDrawings(OpcPackage& package, const std::string& part,
                                             std::string_view dataId) {
    const std::string dataPart = package.findPart(part, {{"diagramData", std::string(dataId)}});
    if (dataPart.empty()) return {};
    const std::string data = ReadXmlPart(package, dataPart);
    std::vector<std::string> links;
    // These ids belong to the relationships of `part`, not to those of the data part. An element
    // without a relId adds an empty string.
    for (const XmlSource& link : XmlSource::RootOf(data).descendants("dataModelExt"))
        links.emplace_back(link.attribute("relId").value_or(""));
    return links;
}

std::vector<DiagramDrawing> ScaledDiagramDrawings(OpcPackage& package, const std::string& part,
                                                  std::string_view dataId, double scaleX, double scaleY) {
    std::vector<DiagramDrawing> drawings;
    for (const std::string& id : FindDiagramDrawings(package, part, dataId)) {
        const OpcRelationship* drawing = package.relationshipsOf(part).findById(id);
        // Links that lead nowhere are skipped, so the result can be shorter than the list of ids.
        if (!drawing || !package.hasItem(drawing->target)) continue;
        const std::string text = ReadXmlPart(package, drawing->target);
        const XmlSource root = XmlSource::RootOf(text);
        const std::string scaled =
            root.withDescendants("sp", [&](XmlSource shape) { return ScaledShape(shape, scaleX, scaleY); });
        // Link and part name stay the same; only the root element in the text is exchanged.
        drawings.push_back({drawing->id, drawing->target, Replaced(text, root.text, scaled)});
    }
    return drawings;
}

}  // namespace kx
