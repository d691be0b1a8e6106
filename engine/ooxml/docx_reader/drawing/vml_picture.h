// One w:pict or w:object: the VML shapes in it become frames. An embedded object shows its preview picture,
// which keeps its data for a save.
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

    // Inline or floating, for the caller to hang into the text. Hidden shapes make none.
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
