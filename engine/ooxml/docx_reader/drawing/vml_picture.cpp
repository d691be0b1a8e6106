/*
 * Collects one frame for each finished, visible VML shape in m_frames until the caller takes them.
 * A start element creates a shape, passes through as a fallback, or is skipped. The end of that
 * shape's element turns it into a frame with a size, a place, a wrap side and a link. An OLEObject
 * changes the last frame collected, so it has an effect only after the shape with its preview has
 * ended.
 */
#include "engine/ooxml/docx_reader/drawing/vml_picture.h"

#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/ooxml/vml/color.h"
#include "engine/ooxml/vml/frames.h"
#include "engine/xwp/drawing/picture_frame.h"

namespace kx::docx {

DocxPicture::DocxPicture(DocxModel& model, const StoryContext& context)
    : vml::Context(model.shapeTypes), m_model(model), m_context(context) {}

DocxPicture::~DocxPicture() = default;

void DocxPicture::startElement(ElementEvent& event) {
    if (XmlLocalName(event.name) == "OLEObject") readObject(event);
    m_shape = vml::CreateShape(*this, event);
    if (!m_shape && !FollowFallback(event)) event.skip = true;
}

void DocxPicture::endElement(ElementEvent& event) {
    // Only the end of the shape's own element finishes it. FinishShape runs for hidden shapes too,
    // since visibility is tested after it.
    if (!m_shape || event.target != m_shape.get()) return;
    if (vml::FinishShape(*this, *m_shape) && m_shape->style.visible) finishVmlElement(*m_shape);
    m_shape.reset();
}

std::unique_ptr<ElementHandler> DocxPicture::createTextHandler(const vml::Shape& shape) {
    if (m_context.depth >= StoryContext::kDeepest) return nullptr;
    StoryContext context = m_context.ofTextBox(word::BoxOfSize(ToInt(shape.style.width), 0).right);
    const bool isFilled = shape.fill.on && !shape.fill.color.empty();
    if (isFilled && DocxIsDarkColor(vml::ParseDocxColor(shape.fill.color))) context.backdrop = Backdrop::dark;
    return std::make_unique<Story>(m_model, context);
}

// The element follows that of its picture.
void DocxPicture::readObject(const ElementEvent& event) {
    CPictureFrame* picture = m_frames.empty() ? nullptr : AsPictureFrame(m_frames.back().get());
    // Without a preceding picture frame whose source is in the package, the object is ignored.
    const auto* preview =
        picture ? dynamic_cast<const OpcImageSource*>(picture->getPictureSource()) : nullptr;
    if (!preview) return;
    const AttributeReader attributes(event);
    EmbeddedObject object{event.partName, std::string(attributes.text("r:id")),
                          std::string(attributes.text("ProgID")), std::string(attributes.text("DrawAspect"))};
    // The reader's list owns the new source and the picture gets only a plain pointer, so the list
    // must live as long as the picture is shown.
    picture->setPictureSource(
        m_model.reader.objects.emplace_back(std::make_unique<OpcImageSource>(*preview, std::move(object)))
            .get());
}

void DocxPicture::finishVmlElement(const vml::Shape& shape) {
    const VxRect given = shape.box();
    // The subtraction has 64 bits, as edges far apart can differ by more than their own type
    // holds. For a rule, ruleShare counts in thousandths: 500 in a text 9000 wide gives 4500.
    VxRect box = word::BoxOfSize(int64_t{given.right} - given.left, int64_t{given.bottom} - given.top);
    // A horizontal rule without a width has that of the text, or a share of it.
    if (shape.kind == vml::Shape::Kind::rect && shape.style.width <= 0)
        box.right =
            shape.ruleShare > 0 ? MulDivRound(m_context.width, shape.ruleShare, 1000) : m_context.width;

    // The cast to Story holds because createTextHandler makes no other kind of handler.
    std::unique_ptr<CFrame> frame = vml::CreateFrame(
        m_model.frames, shape, box, [](ElementHandler& text) { return static_cast<Story&>(text).finish(); });
    if (shape.style.position == vml::Style::Position::absolute)
        m_model.place(m_context, vml::AnchorFromVmlStyle(shape), *frame);
    else
        frame->m_nInlineMode = CFrame::kInline;
    frame->m_nWrapSide = shape.wrapSide;
    ConvertHyperlink(m_model.document, shape.href, frame.get());
    m_frames.push_back(std::move(frame));
}

}  // namespace kx::docx
