// The objects that a w:drawing can hold. Newer programs write shapes and groups in a vocabulary of their own
// ([MS-ODRAWXML] 2.13, 2.14), which is that of DrawingML but for the text: that is a story.
#pragma once

#include <memory>

#include "engine/ooxml/docx_reader/story.h"
#include "engine/ooxml/drawing/shape_tree.h"

namespace kx::docx {

// wps:wsp. Its txBody has only the body's properties.
class TextBoxShape : public dml::ShapeHandler {
public:
    TextBoxShape(DocxModel& model, const StoryContext& context) : m_model(model), m_context(context) {}

    std::unique_ptr<Story> story;  // null without a text

    void startElement(ElementEvent& event) override;

private:
    DocxModel& m_model;
    const StoryContext& m_context;
};

// As dml::createShape, but also for these, for their groups and for a locked canvas. `depth` counts the
// groups around it.
std::unique_ptr<dml::ShapeTreeElementHandler> CreateDrawingObject(DocxModel& model,
                                                                  const StoryContext& context,
                                                                  ElementEvent& event, int depth = 0);

}  // namespace kx::docx
