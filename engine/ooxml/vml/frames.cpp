/*
 * Converts a parsed VML shape to a frame, and its style to an anchor. CreateFrame hands the shape
 * to a FrameBuilder, which chooses between group, picture and shape frame and calls itself for the
 * members of a group. The children of the outermost group are placed at the end, when the whole
 * tree exists. AnchorFromVmlStyle is independent of this and reads only the record.
 */
#include "engine/ooxml/vml/frames.h"

#include <algorithm>

#include "engine/ooxml/frames/placement_words.h"
#include "engine/ooxml/vml/shape_style.h"
#include "engine/shape/geometry/group_transform.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/model/line.h"

namespace kx::vml {

namespace {

// Lives for one CreateFrame call and holds references only, so the maker and the callback must
// outlive it.
struct FrameBuilder {
    const FrameMaker& maker;
    const TakeText& takeText;

    std::unique_ptr<CFrame> create(const Shape& shape, const VxRect& box) const {
        // A shape with a missing picture remains a picture, except for the area of a drawing canvas.
        const bool isEmptyImage = shape.shapeType == CPresetShape::kPictureFrame && !shape.fill.on &&
                                  (shape.imageData || !shape.isMember());
        // Text rules out a picture frame: such a shape becomes a shape frame, and withImage adds
        // its picture.
        const bool isImage = (shape.hasImage() || isEmptyImage) && !shape.text;
        std::unique_ptr<CFrame> frame = shape.kind == Shape::Kind::group ? createVmlGroupFrame(shape, box)
                                        : isImage                        ? createVmlPictureFrame(shape, box)
                                                                         : createVmlShapeFrame(shape, box);
        frame->m_nConnectId = shape.shapeNumber();
        frame->m_strTag = RefString(shape.altText);
        return frame;
    }

    // Each member's box is mapped from the group's coordinates into `box` before the member is
    // created, so nested groups resolve from the outside in.
    std::unique_ptr<CFrame> createVmlGroupFrame(const Shape& group, const VxRect& box) const {
        std::unique_ptr<CFrame> frame = createBareFrame(maker.document, FrameType::group, box);
        ConvertVmlTurn(group, *frame->getDrawObject());
        std::vector<const Shape*> members;
        for (const std::unique_ptr<Shape>& member : group.members) members.push_back(member.get());
        // Members are added in ascending z-order. One without a z-index counts as having that of
        // the group: in a group with 5, members with 0, 3 and 7 are added as 3, 0, 7. The stable
        // sort keeps file order among equals.
        std::ranges::stable_sort(members, {}, [&](const Shape* member) {
            return member->style.zIndex != 0 ? member->style.zIndex : group.style.zIndex;
        });
        for (const Shape* member : members) AddToGroup(*frame, create(*member, group.mapChild(box, *member)));
        // The members are at their places now, and must not be scaled again, unless the group lies on its
        // side.
        if (!IsSideways(frame->getRotation())) frame->getDrawObject()->m_bUprightBox = true;
        return frame;
    }

    std::unique_ptr<CFrame> createVmlPictureFrame(const Shape& shape, const VxRect& box) const {
        // A shape without image data gets here as an empty picture; the default ImageData stands
        // in for it, so no optional is dereferenced.
        const ImageData image = shape.imageData.value_or(ImageData());
        std::unique_ptr<CFrame> frame =
            maker.createPictureFrame(box, {shape.part, image.relationId}, ConvertVmlImage(image));
        ConvertVmlPictureAttrs(shape, *frame->getDrawObject());
        ConvertVmlTurn(shape, *frame->getDrawObject());
        return frame;
    }

    // The picture of a shape with a text box is placed behind the text.
    std::unique_ptr<CFrame> withImage(std::unique_ptr<CFrame> frame, const Shape& shape) const {
        // Needs shape.imageData, so call it only if the shape has an image. The frame is handed
        // over and may come back as another one; keep no pointer to the old.
        frame = maker.withPictureFill(std::move(frame), {shape.part, shape.imageData->relationId}, {});
        if (CPictureFrame* picture = AsPictureFrame(frame.get()))
            picture->setPictureAttr(ConvertVmlImage(*shape.imageData));
        return frame;
    }

    // Makes the outline with its text first, then the text settings, and last a picture: the
    // shape's own image takes precedence over a picture fill.
    std::unique_ptr<CFrame> createVmlShapeFrame(const Shape& shape, const VxRect& box) const {
        std::unique_ptr<CFrame> frame = maker.createShapeFrame(
            box, CreatePresetShape(shape, box, maker.package), shape.text ? takeText(*shape.text) : nullptr);
        frame->m_rcTextInset = shape.textInsets;
        frame->m_nTextAnchor = shape.style.textAnchor;
        SetTextDirection(*frame, shape.style.textDirection);
        // The frame grows with its text; its width follows too only if the text does not wrap.
        if (shape.style.fitShapeToText) {
            frame->m_Fit.rule = Autofit::growFrame;
            frame->m_Fit.autoWidth = !shape.style.wraps;
        }
        // Must follow the insets, anchor, direction and autofit set above, and precede the picture
        // steps, which may replace the frame.
        frame->updateTextRect();
        if (shape.hasImage()) return withImage(std::move(frame), shape);
        if (!shape.fill.on || !shape.fill.isPicture()) return frame;
        frame =
            maker.withPictureFill(std::move(frame), {shape.part, shape.fill.relationId}, shape.fill.tiles());
        // Decides what lies behind the picture: "none" leaves it without a backing, and another
        // text gives a solid one. An empty text keeps the kind that the picture fill has set.
        if (!shape.fill.colorBehind.empty())
            frame->m_pShapeAttr->m_Fill.kind =
                shape.fill.colorBehind == "none" ? FillKind::none : FillKind::solid;
        return frame;
    }
};

}  // namespace

std::unique_ptr<CFrame> CreateFrame(const FrameMaker& maker, const Shape& shape, const VxRect& box,
                                    const TakeText& takeText) {
    std::unique_ptr<CFrame> frame = FrameBuilder{maker, takeText}.create(shape, box);
    // Done here and not in create(), which also runs for nested groups, so that it happens once
    // for the whole tree.
    if (frame->getChildren()) placeGroupChildren(*frame);
    return frame;
}

word::FloatingAnchor AnchorFromVmlStyle(const Shape& shape) {
    const Style& style = shape.style;
    const VxRect box = shape.box();
    word::Placement placement{{.offset = box.left}, {.offset = box.top}};
    // A share replaces the whole axis, including the offset from the box. The base and alignment
    // must therefore be set afterwards, or this assignment would discard them.
    if (style.leftShare) placement.horizontal = {.share = *style.leftShare};
    if (style.topShare) placement.vertical = {.share = *style.topShare};
    SetPlacementBase(placement.horizontal, style.hRelative);
    SetPlacementAlignment(placement.horizontal, style.hPosition);
    SetPlacementBase(placement.vertical, style.vRelative);
    SetPlacementAlignment(placement.vertical, style.vPosition);
    // A negative z-index puts the shape behind the text; 0 counts as in front.
    return {.placement = placement,
            .wrap = shape.wrap.value_or(WrapMode::none),
            .distances = style.wrapDistances,
            .isBehindText = style.zIndex < 0,
            .mayOverlap = shape.allowOverlap,
            .isLaidOutInCell = shape.isLaidOutInCell,
            .zOrder = style.zIndex};
}

}  // namespace kx::vml
