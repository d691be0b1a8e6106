// Reads one w:pict or w:object, and converts its VML shapes to frames. An embedded object is shown by its
// preview picture, which has a reference to the object's data for saving.
#pragma once

#include <memory>
#include <vector>

#include "engine/ooxml/docx_reader/story.h"
#include "engine/ooxml/vml/shape.h"

namespace kx::docx {

class DocxPicture : public ElementHandler, private vml::Context {
public:
    DocxPicture(DocxModel& model, const StoryContext& context);
    ~DocxPicture() override;

    // Inline or floating; the caller anchors them in the text. Hidden shapes are left out.
    std::vector<std::unique_ptr<CFrame>> takeFrames() { return std::move(m_frames); }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    std::unique_ptr<ElementHandler> createTextHandler(const vml::Shape& shape) override;

    void finishVmlElement(const vml::Shape& shape);
    void readObject(const ElementEvent& event);

    DocxModel& m_model;
    const StoryContext& m_context;
    std::unique_ptr<vml::Shape> m_shape;
    std::vector<std::unique_ptr<CFrame>> m_frames;
};

}  // namespace kx::docx
