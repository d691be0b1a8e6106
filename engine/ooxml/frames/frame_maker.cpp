/*
 * Makes frames of the document model for the pictures and shapes of a package; the caller owns
 * what it gets. Pictures are looked up by part and relationship, and a failed lookup still gives a
 * frame: one without a source, or a shape without a fill. Shapes, grey placeholders among them,
 * pass through one createShapeFrame that also sets up their text.
 */
#include "engine/ooxml/frames/frame_maker.h"

#include "engine/common/text/utf8.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/package/package_pictures.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/line.h"

namespace kx {

PictureSource* FrameMaker::findPicture(PictureReference picture) const {
    // An empty id ends here without a query, and addImage is reached just for a target that the
    // package has.
    const bool isThere = !picture.relationId.empty() &&
                         package.hasItem(package.getImageTarget(picture.part, picture.relationId));
    return isThere ? package.addImage(picture.part, picture.relationId) : nullptr;
}

std::unique_ptr<CPictureFrame> FrameMaker::createPictureFrame(const VxRect& box, PictureReference picture,
                                                              const ImageAttributes& look) const {
    std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(document, nullptr);
    if (PictureSource* source = findPicture(picture)) {
        frame->setPictureSource(source);
    } else if (const OpcRelationship* link =
                   package.relationshipsOf(picture.part).findById(picture.relationId);
               link && link->isExternal) {
        // NetworkAddressOf reads the frame and not a string, so the path has to be stored before
        // it can be judged, and is taken back if no address results.
        frame->m_strPicturePath = Utf8ToRefString(link->target);
        // A path could be opened as one of this device.
        if (NetworkAddressOf(*frame).empty()) frame->m_strPicturePath = RefString();
    }
    frame->setRect(box);
    frame->setPictureAttr(look);
    return frame;
}

std::unique_ptr<CFrame> FrameMaker::createShapeFrame(const VxRect& box, std::unique_ptr<CPresetShape> shape,
                                                     std::unique_ptr<CLineList> text) const {
    std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::textBox, box);
    frame->m_pShapeAttr = std::move(shape);
    // The lines go in before initFrameText, so that it finds the text of the frame already in
    // place.
    if (text) frame->setLineList(std::move(text));
    initFrameText(document, *frame);
    return frame;
}

std::unique_ptr<CFrame> FrameMaker::createShapeFrame(const VxRect& box,
                                                     std::unique_ptr<CPresetShape> shape) const {
    return createShapeFrame(box, std::move(shape), nullptr);
}

std::unique_ptr<CFrame> FrameMaker::withPictureFill(std::unique_ptr<CFrame> frame, PictureReference picture,
                                                    const std::optional<PictureTiles>& tiles) const {
    PictureSource* source = findPicture(picture);
    // Needs a frame with shape attributes, as createShapeFrame makes it. Without a source the
    // frame is returned as it came, with its outline and no fill.
    frame->m_pShapeAttr->m_Fill.kind = source ? FillKind::picture : FillKind::none;
    if (!source) return frame;
    // Frames are anchored in these lines, so the lines are moved and not copied.
    std::unique_ptr<CLineList> text = frame->takeLineList();
    // Made after the lines were taken out, so the new frame starts without them and gets the
    // originals next.
    auto filled = std::make_unique<CPictureFrame>(*frame);
    filled->setLineList(std::move(text));
    filled->setPictureSource(source);
    filled->m_Tiles = tiles;
    return filled;
}

void SetTextDirection(CFrame& frame, uint8_t direction) {
    // Both members come from one value here, so they agree: directions from kVerticalEastAsian
    // upwards count as vertical.
    frame.m_bVerticalText = direction >= kVerticalEastAsian;
    frame.m_nTextDirection = direction;
}

std::unique_ptr<CFrame> FrameMaker::createPlaceholderFrame(const VxRect& box) const {
    constexpr uint32_t kLightGrey = 0xF0F0F0;
    auto shape = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    shape->m_bUprightBox = true;
    shape->m_Stroke.color = kNoColor;
    shape->m_Fill.kind = FillKind::solid;
    shape->m_Fill.color = kLightGrey;
    return createShapeFrame(box, std::move(shape));
}

void AddToGroup(CFrame& group, std::unique_ptr<CFrame> member) {
    if (member) group.getChildren()->append(std::move(member));
}

}  // namespace kx
