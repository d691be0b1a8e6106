// Reads one w:drawing (ECMA-376 20.4): its position and its DrawingML object. Unsupported content is replaced
// by a grey box of the same size.
#pragma once

#include <memory>
#include <optional>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/drawing/graphic_frame.h"
#include "engine/ooxml/frames/placement_words.h"

namespace kx::docx {

class DocxModel;
struct StoryContext;

class DocxDrawing : public ElementHandler {
public:
    DocxDrawing(DocxModel& model, const StoryContext& context) : m_model(model), m_context(context) {}

    // Inline or floating; the caller anchors the frame in the text. Null for a hidden drawing, and for one
    // without a size.
    std::unique_ptr<CFrame> finishDrawing();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void readPlacement(std::string_view name, const AttributeReader& attributes);
    void readAnchor(const AttributeReader& attributes);
    void readIdentity(const AttributeReader& attributes);
    void placeInText(CFrame& frame) const;
    bool readObject(std::string_view name, ElementEvent& event);

    DocxModel& m_model;
    const StoryContext& m_context;
    std::optional<VxPoint> m_extent;  // EMU
    FrameInsets m_effects;            // how far shadows and the like reach out of an object in the text
    std::optional<word::FloatingAnchor> m_anchor;
    word::AxisPlacement* m_axis = nullptr;  // the axis that is being read
    WrapSide m_wrapSide = WrapSide::both;
    std::u16string m_altText;
    bool m_isHidden = false;
    std::optional<dml::DmlHyperlink> m_hyperlink;
    std::unique_ptr<dml::ShapeTreeElementHandler> m_object;
};

}  // namespace kx::docx
