// Writes the frames of a slide as shapes of PresentationML (ECMA-376 19.3). All formats are written
// explicitly, so that they look the same with any master.
#pragma once

#include <map>
#include <set>
#include <string>

#include "engine/ooxml/writer/drawingml/shape_tree.h"
#include "engine/ooxml/writer/pptx/slide_package.h"

namespace kx {
class CFrame;
class CPresetShape;
}  // namespace kx

namespace kx::pptx {

class SlideShapeWriter {
public:
    // Determines the indexes of the placeholders.
    enum class Layout : uint8_t {
        ofSource,  // the present ones
        standard,  // default_placeholders.h
        none,      // of a master
    };

    explicit SlideShapeWriter(PartRelations& relations, Layout layout = Layout::ofSource)
        : m_relations(relations), m_layout(layout) {}

    // A frame keeps its id, unless that is taken.
    std::set<uint32_t> takenIds = {0, 1};
    std::map<int32_t, uint32_t> idOfFrame;  // by CFrame::m_nOrderId
    bool mirrorsTables = false;             // their columns count from the right
    // For a new slide: other programs find the Greek letters and signs of the Symbol font only by plain
    // letters. A text that is compared with that of its file keeps its codes.
    bool hasPlainSymbols = false;

    // ---- Each function returns XML
    std::string writeFrame(CFrame& frame);
    // The members of a turned group have slide coordinates with `writeFrame`, and here those of the upright
    // group.
    std::string writeNewFrame(CFrame& frame);
    // Without its members, which have slide coordinates.
    std::string writeEmptyGroup(const CFrame& group);
    // "p:bg"; empty for null.
    std::string writeBackgroundFill(CFrame* background);
    // "p:txBody"; with an empty text for null.
    std::string writeTextBody(const CFrame* frame);

private:
    void writeFrame(XmlElementNode& parent, CFrame& frame);
    XmlElementNode& writeGroup(XmlElementNode& parent, const CFrame& group);
    void writeShape(XmlElementNode& parent, CFrame& frame);
    // `preset` is the frame's shape, if it is one.
    void addText(CFrame& frame, const CPresetShape* preset, drawingml::DmlShape& shape);
    void writePicture(XmlElementNode& parent, CFrame& frame);

    drawingml::DmlNonVisualProps buildNonVisualProps(const CFrame& frame, std::u16string name);
    std::optional<drawingml::DmlPlaceholder> buildPlaceholder(const CFrame& frame);
    drawingml::Fill buildFill(CFrame& frame);
    drawingml::DmlTableContent buildTable(const CFrame& frame);  // tables.cpp
    drawingml::DmlTextBody buildTextBody(const CFrame& frame);   // text.cpp

    PartRelations& m_relations;
    Layout m_layout;
    uint32_t m_lastId = 1;
    uint32_t m_contentPlaceholders = 0;
    drawingml::DrawingMLWriter m_writer{drawingml::Vocabulary::presentation};
};

// "p:spTree" with these shapes.
std::string ShapeTreeText(std::string_view shapes);
// The bounds of a group's members.
VxRect BoundsOfMembers(const CFrame& group);

}  // namespace kx::pptx
