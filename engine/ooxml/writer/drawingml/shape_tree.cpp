/*
 * Writes the objects of a drawing: shapes, connectors, pictures, groups and the frames around
 * graphics such as tables and charts. The vocabularies share one structure, and DrawingMLWriter
 * puts the prefix of its own before the element names. An object starts with its non-visual
 * properties, and what follows is appended in the order of the schema. The writer's methods return
 * the element to go on with: a group for its members, or the graphicData of a frame for its
 * content.
 */
#include "engine/ooxml/writer/drawingml/shape_tree.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/drawingml/properties.h"

namespace kx::drawingml {
namespace {

constexpr int32_t kRectangleType = 1;

std::string GraphicUri(GraphicKind kind) {
    // Indexed by GraphicKind, so the two must keep the same order.
    constexpr const char* kNames[] = {"picture", "table", "chart", "diagram"};
    return std::string("http://schemas.openxmlformats.org/drawingml/2006/") +
           kNames[static_cast<size_t>(kind)];
}

// Values that are empty or equal to the schema's default, such as an index of 0, are omitted.
void WritePlaceholder(XmlElementNode& parent, const DmlPlaceholder& placeholder) {
    XmlElementNode& element = parent.addChildElement("p:ph");
    if (!placeholder.type.empty()) element.addAttribute("type", placeholder.type);
    if (!placeholder.size.empty()) element.addAttribute("sz", placeholder.size);
    if (placeholder.isVertical) element.addAttribute("orient", "vert");
    if (placeholder.index != 0) element.addIntAttribute("idx", placeholder.index);
}

// The references are in the order of the schema. Index 1 selects the first line style of the
// theme, while 0 for the fill and the effect means none.
void WriteConnectorStyle(XmlElementNode& style) {
    constexpr const char* kReferences[][3] = {{"a:lnRef", "1", "accent1"},
                                              {"a:fillRef", "0", "accent1"},
                                              {"a:effectRef", "0", "accent1"},
                                              {"a:fontRef", "minor", "tx1"}};
    for (const auto& [name, index, color] : kReferences)
        style.addChildElement(name)
            .addAttribute("idx", index)
            .addChildElement("a:schemeClr")
            .addAttribute("val", color);
}

// A line with text stays an ordinary shape, because a connector element cannot hold a text body. A
// body whose paragraphs have no runs counts as no text and is not written.
bool IsConnector(const DmlShape& shape) {
    const bool hasText =
        shape.textBody && std::ranges::any_of(shape.textBody->paragraphs,
                                              [](const auto& paragraph) { return !paragraph.runs.empty(); });
    return !hasText && !shape.nvProps.placeholder && shape.shapeProps.geometry &&
           IsLineType(shape.shapeProps.geometry->type());
}

}  // namespace

// Returns the inner graphicData, to which the caller appends the content announced by the uri.
XmlElementNode& writeGraphic(XmlElementNode& parent, GraphicKind kind) {
    return parent.addChildElement("a:graphic")
        .addNamespace("xmlns:a")
        .addChildElement("a:graphicData")
        .addAttribute("uri", GraphicUri(kind));
}

// The chart itself is a separate part, found through the relationship. Both prefixes are declared
// here, so the element does not depend on its ancestors for them.
void WriteChartReference(XmlElementNode& graphicData, const std::string& relationId) {
    graphicData.addChildElement("c:chart").addNamespace("xmlns:c").addNamespace("xmlns:r").addAttribute(
        "r:id", relationId);
}

void WriteDrawingProps(XmlElementNode& parent, std::string_view name, const DmlNonVisualProps& identity) {
    XmlElementNode& element = parent.addChildElement(name).addIntAttribute("id", identity.id);
    // The name is a required attribute and so written even if it is empty, unlike the description.
    element.addAttribute("name", std::u16string_view(identity.name));
    if (!identity.description.empty())
        element.addAttribute("descr", std::u16string_view(identity.description));
    if (identity.isHidden) element.addAttribute("hidden", "1");
    if (identity.hyperlinkId.empty() && identity.hyperlinkAction.empty()) return;
    XmlElementNode& link =
        element.addChildElement("a:hlinkClick").addNamespace("xmlns:a").addNamespace("xmlns:r");
    // Written even if it is empty, as for a link that has just an action.
    link.addAttribute("r:id", identity.hyperlinkId);
    if (!identity.hyperlinkAction.empty()) link.addAttribute("action", identity.hyperlinkAction);
}

// The vocabulary is the index of the prefix: "spPr" becomes "xdr:spPr" in a sheet and "p:spPr" on
// a slide.
std::string DrawingMLWriter::qualified(std::string_view name) const {
    constexpr const char* kPrefixes[] = {"pic:", "xdr:", "p:"};
    return std::string(kPrefixes[static_cast<size_t>(m_vocabulary)]).append(name);
}

XmlElementNode& DrawingMLWriter::add(XmlElementNode& parent, std::string_view name) const {
    return parent.addChildElement(qualified(name));
}

// Returns the element for properties specific to the kind of object, such as its locks.
XmlElementNode& DrawingMLWriter::writeNonVisual(XmlElementNode& object, std::string_view kind,
                                                const DmlNonVisualProps& identity) const {
    // For the kind "Sp" this gives nvSpPr, with cNvPr and then cNvSpPr inside.
    XmlElementNode& all = add(object, "nv" + std::string(kind) + "Pr");
    WriteDrawingProps(all, qualified("cNvPr"), identity);
    XmlElementNode& particular = add(all, "cNv" + std::string(kind) + "Pr");
    // Presentations have this third element, which the schema requires there even if it stays
    // empty.
    if (m_vocabulary == Vocabulary::presentation) {
        XmlElementNode& application = add(all, "nvPr");
        if (identity.isUserDrawn) application.addAttribute("userDrawn", "1");
        if (identity.placeholder) WritePlaceholder(application, *identity.placeholder);
    }
    return particular;
}

XmlElementNode& DrawingMLWriter::writeShape(XmlElementNode& parent, const DmlShape& shape) const {
    const bool isConnector = IsConnector(shape);
    XmlElementNode& element = add(parent, isConnector ? "cxnSp" : "sp");
    XmlElementNode& particular = writeNonVisual(element, isConnector ? "CxnSp" : "Sp", shape.nvProps);
    writeShapeProps(element, qualified("spPr"), shape.shapeProps);
    // A connector ends here, with a style after its visual properties but without the text box
    // mark, the locks or a text body.
    if (isConnector) {
        WriteConnectorStyle(add(element, "style"));
        return element;
    }
    // `particular` can still be filled after later elements were added, since its place in the
    // tree was fixed by writeNonVisual.
    if (shape.nvProps.isTextBox) particular.addAttribute("txBox", "1");
    if (shape.nvProps.isLocked)
        particular.addChildElement("a:spLocks")
            .addAttribute("noGrp", "1")
            .addAttribute("noChangeArrowheads", "1");
    if (shape.textBody) WriteTextBody(element, qualified("txBody"), *shape.textBody);
    return element;
}

XmlElementNode& DrawingMLWriter::writePicture(XmlElementNode& parent,
                                              const DmlPictureContent& picture) const {
    XmlElementNode& element = add(parent, "pic");
    // The picture declares its own prefix here; the namespace is the same string as the uri that
    // announces a picture.
    if (m_vocabulary == Vocabulary::wordprocessing)
        element.addAttribute("xmlns:pic", GraphicUri(GraphicKind::picture));
    writeNonVisual(element, "Pic", picture.nvPicProps)
        .addChildElement("a:picLocks")
        .addAttribute("noChangeAspect", "1");
    WritePictureFill(element, qualified("blipFill"), picture.blipFill);
    // A copy, in which defaults can be filled in: a rectangle for a missing geometry and an
    // explicit NoFill for a missing fill, which would otherwise be left to the reader.
    DmlShapeProps properties = picture.shapeProps;
    if (!properties.geometry) properties.geometry.emplace(kRectangleType);
    if (!properties.fill) properties.fill = NoFill();
    writeShapeProps(element, qualified("spPr"), properties);
    return element;
}

XmlElementNode& DrawingMLWriter::writeGroup(XmlElementNode& parent, const DmlNonVisualProps& identity,
                                            const Transform& transform, const VxRect& memberSpace,
                                            std::string_view name) const {
    XmlElementNode& group = add(parent, name);
    writeNonVisual(group, "GrpSp", identity);
    // The member space must follow the offset and extent written by WriteTransform. The reader
    // maps it onto the group's box: members in a space 2000 wide appear at half their width in a
    // box 1000 wide.
    XmlElementNode& place = WriteTransform(add(group, "grpSpPr"), transform);
    place.addChildElement("a:chOff")
        .addIntAttribute("x", ToEmu(memberSpace.left))
        .addIntAttribute("y", ToEmu(memberSpace.top));
    place.addChildElement("a:chExt")
        .addIntAttribute("cx", ToEmu(std::max(WrapSub(memberSpace.right, memberSpace.left), 0)))
        .addIntAttribute("cy", ToEmu(std::max(WrapSub(memberSpace.bottom, memberSpace.top), 0)));
    return group;
}

XmlElementNode& DrawingMLWriter::writeGraphicFrame(XmlElementNode& parent, const DmlNonVisualProps& identity,
                                                   const Transform& transform, GraphicKind kind) const {
    XmlElementNode& frame = add(parent, "graphicFrame");
    writeNonVisual(frame, "GraphicFrame", identity)
        .addChildElement("a:graphicFrameLocks")
        .addAttribute("noGrp", "1");
    // A frame holds its transform directly, with the prefix of the vocabulary, and not within an
    // element of shape properties.
    WriteTransform(frame, transform, qualified("xfrm"));
    return writeGraphic(frame, kind);
}

}  // namespace kx::drawingml
