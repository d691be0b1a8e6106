#include "engine/ooxml/docx_reader/drawing/vml_picture.h"

#include <algorithm>

#include "engine/ooxml/docx_reader/drawing/frames.h"
#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/docx_reader/parts/placement.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/vml/color.h"
#include "engine/ooxml/vml/shape_style.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/group_geometry.h"

namespace kx::docx {

namespace {

word::FloatingAnchor AnchorFromVmlStyle(const vml::Shape& shape) {
    const vml::Style& style = shape.style;
    const VxRect box = shape.box();
    Placement placement{{.offset = box.left}, {.offset = box.top}};
    SetPlacementBase(placement.horizontal, style.hRelative);
    SetPlacementAlignment(placement.horizontal, style.hPosition);
    SetPlacementBase(placement.vertical, style.vRelative);
    SetPlacementAlignment(placement.vertical, style.vPosition);
    return {placement, shape.wrap.value_or(WrapMode::none), style.wrapDistances, style.zIndex < 0,
            style.zIndex};
}

}  // namespace

DocxPicture::DocxPicture(DocxModel& model, const StoryContext& context)
    : vml::Context(model.shapeTypes), m_model(model), m_context(context) {}

DocxPicture::~DocxPicture() = default;

void DocxPicture::startElement(ElementEvent& event) {
    m_shape = vml::CreateShape(*this, event);
    if (!m_shape && !FollowFallback(event)) event.skip = true;
}

void DocxPicture::endElement(ElementEvent& event) {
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

void DocxPicture::finishVmlElement(const vml::Shape& shape) {
    const VxRect given = shape.box();
    VxRect box = word::BoxOfSize(int64_t{given.right} - given.left, int64_t{given.bottom} - given.top);
    // A horizontal rule has no width of its own.
    if (shape.kind == vml::Shape::Kind::rect && box.right == 0) box.right = m_context.width;

    std::unique_ptr<CFrame> frame = createFrame(shape, box);
    if (frame->getChildren()) placeGroupChildren(*frame);
    if (shape.style.position == vml::Style::Position::absolute)
        word::ApplyAnchor(m_model.roomOf(m_context), AnchorFromVmlStyle(shape), *frame);
    else
        frame->m_nInlineMode = CFrame::kInline;
    ConvertHyperlink(m_model.document, shape.href, frame.get());
    m_frames.push_back(std::move(frame));
}

std::unique_ptr<CFrame> DocxPicture::createFrame(const vml::Shape& shape, const VxRect& box) {
    const bool isImage = shape.imageData && !shape.imageData->relationId.empty() && !shape.text;
    std::unique_ptr<CFrame> frame = shape.kind == vml::Shape::Kind::group ? createGroupFrame(shape, box)
                                    : isImage                             ? createImageFrame(shape, box)
                                                                          : createShapeFrame(shape, box);
    frame->m_nConnectId = shape.shapeNumber();
    return frame;
}

std::unique_ptr<CFrame> DocxPicture::createGroupFrame(const vml::Shape& group, const VxRect& box) {
    std::unique_ptr<CFrame> frame = createBareFrame(m_model.document, FrameType::group, box);
    vml::ConvertVmlTurn(group, *frame->getDrawObject());
    std::vector<const vml::Shape*> members;
    for (const std::unique_ptr<vml::Shape>& member : group.members) members.push_back(member.get());
    std::ranges::stable_sort(members, {}, [](const vml::Shape* member) { return member->style.zIndex; });
    for (const vml::Shape* member : members)
        AddToGroup(*frame, createFrame(*member, group.mapChild(box, *member)));
    return frame;
}

std::unique_ptr<CFrame> DocxPicture::createImageFrame(const vml::Shape& shape, const VxRect& box) {
    std::unique_ptr<CFrame> frame = CreatePictureFrame(
        m_model, box, {shape.part, shape.imageData->relationId}, vml::ConvertVmlImage(*shape.imageData));
    vml::ConvertVmlTurn(shape, *frame->getDrawObject());
    return frame;
}

std::unique_ptr<CFrame> DocxPicture::createShapeFrame(const vml::Shape& shape, const VxRect& box) {
    std::unique_ptr<CFrame> frame =
        CreateShapeFrame(m_model, box, vml::CreatePresetShape(shape, box, m_model.reader.package),
                         shape.text ? static_cast<Story&>(*shape.text).finish() : nullptr);
    frame->m_rcTextInset = shape.textInsets;
    frame->m_nTextAnchor = shape.style.textAnchor;
    if (shape.style.isTextVertical) MakeTextVertical(*frame);
    if (shape.style.fitShapeToText) frame->m_nAutofit = Autofit::growFrame;
    frame->updateTextRect(false, false);
    if (!shape.fill.on || !shape.fill.isPicture()) return frame;
    return WithPictureFill(m_model, std::move(frame), {shape.part, shape.fill.relationId},
                           shape.fill.type == vml::Fill::Type::tile);
}

}  // namespace kx::docx
