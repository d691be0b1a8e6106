// The objects in a w:drawing. Newer programs write shapes and groups with separate elements ([MS-ODRAWXML]
// 2.13, 2.14), which are equal to those of DrawingML except for the text, which is a story.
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

// Like dml::createShape, but also for these shapes, their groups and a locked canvas. `depth` is the number
// of groups around it.
std::unique_ptr<dml::ShapeTreeElementHandler> CreateDrawingObject(DocxModel& model,
                                                                  const StoryContext& context,
                                                                  ElementEvent& event, int depth = 0);

}  // namespace kx::docx
