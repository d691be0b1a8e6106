// One w:drawing (ECMA-376 20.4): where it is, and the DrawingML object that it shows. What cannot be
// shown keeps its room as a grey box.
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

    // Inline or floating, for the caller to hang into the text. Null for a drawing without a size.
    std::unique_ptr<CFrame> finishDrawing();

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void readPlacement(std::string_view name, const AttributeReader& attributes);
    void readAnchor(const AttributeReader& attributes);
    bool readObject(std::string_view name, ElementEvent& event);

    DocxModel& m_model;
    const StoryContext& m_context;
    std::optional<VxPoint> m_extent;  // EMU
    std::optional<word::FloatingAnchor> m_anchor;
    word::AxisPlacement* m_axis = nullptr;  // that is being read
    bool m_isOneSided = false;              // the text is on one side of it only
    std::u16string m_altText;
    std::optional<dml::DmlHyperlink> m_hyperlink;
    std::unique_ptr<dml::ShapeTreeElementHandler> m_object;
};

}  // namespace kx::docx
