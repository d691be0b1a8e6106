/*
 * Collects the non-visual properties of a shape as its elements arrive, each branch filling its
 * own fields while the others keep their defaults. A wrapper such as nvSpPr is not among the
 * names, so the handler must be given the wrapper's children. Media is kept as a relationship id,
 * which MediaLink::path looks up later in the package.
 */
#include "engine/ooxml/drawing/non_visual.h"

#include "engine/ooxml/drawing/measures.h"
#include "engine/ooxml/package/package.h"

namespace kx::dml {

namespace {

constexpr Named<MediaLink::Kind> kMedia[] = {{"audioFile", MediaLink::Kind::audio},
                                             {"quickTimeFile", MediaLink::Kind::quickTime},
                                             {"videoFile", MediaLink::Kind::video}};

Connection ReadConnection(const AttributeReader& attributes) {
    return {attributes.number("id").value_or(0), attributes.number("idx").value_or(0)};
}

}  // namespace

std::string MediaLink::path(OpcPackage& package) const {
    return package.getMediaTarget(part, relationId, mediaKind == Kind::audio);
}

void NonVisualProperties::startElement(ElementEvent& event) {
    const std::string_view element = XmlLocalName(event.name);
    const AttributeReader attributes(event);
    if (element == "cNvPr") {
        id = ReadShapeId(attributes, "id");
        SetIfGiven(hidden, attributes.flag("hidden"));
        name = attributes.wideText("name");
        descr = attributes.wideText("descr");
    } else if (element == "cNvSpPr") {
        SetIfGiven(isTextBox, attributes.flag("txBox"));
    } else if (element == "nvPr") {
        SetIfGiven(isPhoto, attributes.flag("isPhoto"));
        SetIfGiven(userDrawn, attributes.flag("userDrawn"));
    } else if (element == "hlinkClick") {
        hyperlink = createDmlHyperlink(event);
    } else if (element == "ph") {
        placeholder.emplace(event);
    } else if (std::optional<MediaLink::Kind> kind = ValueOfName(kMedia, element)) {
        // Relationship ids are unique only within one part, so the name of the part is kept with
        // the id.
        media = {*kind, event.partName, std::string(attributes.text("r:link"))};
    } else if (element == "stCxn") {
        startConnection = ReadConnection(attributes);
    } else if (element == "endCxn") {
        endConnection = ReadConnection(attributes);
    } else if (element != "cNvCxnSpPr") {
        // cNvCxnSpPr has nothing to read itself, but it holds stCxn and endCxn; skipping it would
        // lose both connections.
        event.skip = true;
    }
}

}  // namespace kx::dml
