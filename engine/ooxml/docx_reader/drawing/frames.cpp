/*
 * Turns parsed drawing data into frames of the document. Text shapes start as a bare text-box
 * frame that takes over a CPresetShape and its lines; pictures start as a CPictureFrame whose
 * source is looked up in the package. A picture fill is laid over a finished shape frame by
 * replacing that frame with a picture frame that takes over its text. Callers still have to place
 * the result or add it to a group.
 */
#include "engine/ooxml/docx_reader/drawing/frames.h"

#include "engine/ooxml/docx_reader/model.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"

namespace kx::docx {

namespace {

// Asks the package whether the target exists before addImage is called, so an empty relation id or
// a target that the package lacks gives null and registers nothing.
PictureSource* FindPicture(OpcPackage& package, PictureReference picture) {
    const bool isThere = !picture.relationId.empty() &&
                         package.hasItem(package.getImageTarget(picture.part, picture.relationId));
    return isThere ? package.addImage(picture.part, picture.relationId) : nullptr;
}

}  // namespace

std::unique_ptr<CPictureFrame> CreatePictureFrame(DocxModel& model, const VxRect& box,
                                                  PictureReference picture, const ImageAttributes& look) {
    std::unique_ptr<CPictureFrame> frame = createPictureFrame(model.document, nullptr);
    // Without a source the frame still gets its box and attributes below, so a missing picture
    // keeps its room.
    if (PictureSource* source = FindPicture(model.reader.package, picture)) frame->setPictureSource(source);
    frame->setRect(box);
    frame->setPictureAttr(look);
    return frame;
}

std::unique_ptr<CFrame> CreateShapeFrame(DocxModel& model, const VxRect& box,
                                         std::unique_ptr<CPresetShape> shape,
                                         std::unique_ptr<CLineList> text) {
    std::unique_ptr<CFrame> frame = createBareFrame(model.document, FrameType::textBox, box);
    frame->m_pShapeAttr = std::move(shape);
    if (text) frame->setLineList(std::move(text));
    initFrameText(model.document, *frame);
    return frame;
}

// The frame must have a shape attribute, since its fill is written without a check. The caller
// must go on with the returned frame: when the picture exists, the one passed in is destroyed on
// return.
std::unique_ptr<CFrame> WithPictureFill(DocxModel& model, std::unique_ptr<CFrame> frame,
                                        PictureReference picture, bool isTiled) {
    PictureSource* source = FindPicture(model.reader.package, picture);
    // The kind is set before the frame is copied from below. A missing picture ends here, with the
    // same frame and no fill.
    frame->m_pShapeAttr->m_Fill.kind = source ? FillKind::picture : FillKind::none;
    if (!source) return frame;
    // Frames hang in these very lines, so they move and are not copied.
    std::unique_ptr<CLineList> text = frame->takeLineList();
    auto filled = std::make_unique<CPictureFrame>(*frame);
    filled->setLineList(std::move(text));
    filled->setPictureSource(source);
    filled->m_bTiled = isTiled;
    return filled;
}

void MakeTextVertical(CFrame& frame) {
    frame.m_bVerticalText = true;
    frame.m_nTextDirection = static_cast<uint8_t>(word::TextDirection::tbRlV);
}

std::unique_ptr<CFrame> CreatePlaceholderFrame(DocxModel& model, const VxRect& box) {
    constexpr uint32_t kLightGrey = 0xF0F0F0;
    auto shape = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    shape->m_bUprightBox = true;
    shape->m_Stroke.color = kNoColor;
    shape->m_Fill.kind = FillKind::solid;
    shape->m_Fill.color = kLightGrey;
    return CreateShapeFrame(model, box, std::move(shape));
}

void AddToGroup(CFrame& group, std::unique_ptr<CFrame> member) {
    if (member) group.getChildren()->append(std::move(member));
}

}  // namespace kx::docx
