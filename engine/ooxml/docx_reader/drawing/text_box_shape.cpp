/*
 * Creates the handlers that read the objects of a drawing into a shape tree. CreateDrawingObject
 * picks a handler by element name and hands it the children; a DrawingGroup calls it again for
 * each child, one level deeper, and adopts what comes back. The text of a TextBoxShape is read
 * into a Story of its own. The handlers keep references to the model and the context, so both must
 * outlive them.
 */
#include "engine/ooxml/docx_reader/drawing/text_box_shape.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/docx_reader/drawing/drawing_attributes.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"

namespace kx::docx {

namespace {

// Bounds the recursion between CreateDrawingObject and DrawingGroup. The outermost group has depth
// 0; a group at depth 16 creates no more children.
constexpr int kDeepestGroup = 16;

class DrawingGroup : public dml::GroupShapeHandler {
public:
    DrawingGroup(DocxModel& model, const StoryContext& context, int depth)
        : m_model(model), m_context(context), m_depth(depth) {}

    // An element that yields no object, or lies too deep, is left to the general handling of
    // ShapeTreeElementHandler.
    void startElement(ElementEvent& event) override {
        if (auto child = m_depth < kDeepestGroup ? CreateDrawingObject(m_model, m_context, event, m_depth + 1)
                                                 : nullptr)
            adopt(std::move(child));
        else
            ShapeTreeElementHandler::startElement(event);
    }

private:
    DocxModel& m_model;
    const StoryContext& m_context;
    int m_depth;
};

// Its shapes do not fill it. Its first child is its background, which is as large as the canvas.
class DrawingCanvas : public DrawingGroup {
public:
    DrawingCanvas(DocxModel& model, const StoryContext& context, int depth)
        : DrawingGroup(model, context, depth) {
        // Adopted before anything is read, so children.front() is the background even in an empty
        // canvas.
        adopt(std::make_unique<dml::ShapeHandler>());
    }

    void startElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        // Both elements write to the same properties of the background shape, so they add up to
        // one look.
        if (name == "bg" || name == "whole")
            HandChildrenTo(children.front()->spPr, event);
        else
            DrawingGroup::startElement(event);
    }

    // The child extent equals the canvas's own and the offset is zero, so the shapes keep their
    // size and place: a canvas 914400 wide gets a child extent of 914400, a scale of 1.
    void fitChildBox() override {
        dml::ShapeTransform& background = children.front()->spPr.transform;
        spPr.transform.childOffset = background.offset = VxPoint();
        spPr.transform.childExtent = background.extent = spPr.transform.extent;
    }
};

}  // namespace

void TextBoxShape::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "bodyPr") {
        // The body handler gets the bodyPr event itself and not its children, as if it stood
        // inside a txBody.
        txBody.emplace().startElement(event);
    } else if (name == "txbx" && m_context.depth < StoryContext::kDeepest) {
        // The shape's properties must have been read by now, as the width and the backdrop for the
        // text come from them. An extent of 914400 gives 1440 twips; a missing one gives 0.
        const int32_t width = EmuToTwips(spPr.transform.extent.value_or(VxPoint()).point().x);
        StoryContext context = m_context.ofTextBox(width);
        // Only the copy of the context is marked dark, so the story around the shape keeps its own
        // backdrop.
        if (TakesLightText(*this, m_model.reader.theme)) context.backdrop = Backdrop::dark;
        story = std::make_unique<Story>(m_model, context);
        HandChildrenTo(*story, event);
    } else {
        ShapeHandler::startElement(event);
    }
}

// Names not listed here go to dml::createShape with the event, and its result is returned as it
// is, null included. Only for the handlers made here are the children handed over below.
std::unique_ptr<dml::ShapeTreeElementHandler> CreateDrawingObject(DocxModel& model,
                                                                  const StoryContext& context,
                                                                  ElementEvent& event, int depth) {
    const std::string_view name = XmlLocalName(event.name);
    std::unique_ptr<dml::ShapeTreeElementHandler> object;
    if (name == "wsp")
        object = std::make_unique<TextBoxShape>(model, context);
    else if (name == "wpc")
        object = std::make_unique<DrawingCanvas>(model, context, depth);
    else if (name == "lockedCanvas" || name == "wgp" || name == "grpSp")
        object = std::make_unique<DrawingGroup>(model, context, depth);
    else
        return dml::createShape(event);
    HandChildrenTo(*object, event);
    return object;
}

}  // namespace kx::docx
