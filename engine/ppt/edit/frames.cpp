/*
 * Converts the shapes of a slide, its background and its notes into the frames of the document
 * model. ConvertShapeToFrame is the hub: it splits or adapts a shape, hands it to the table,
 * group, picture or text converter, and calls itself for the members of a group. The converters
 * share helpers for fill, line, pose and text. The fill has to come before the text, because it
 * may replace the frame object, while applyText records facts under the frame's address. Those
 * facts and the pictures of texts stay in maps of the converter.
 */
#include "engine/ppt/edit/frames.h"

#include <algorithm>

#include "engine/paint/gradient_rings.h"
#include "engine/ppt/display/text_height.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/compose/char_class.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/frame/frame_turns.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/table/table_build.h"

namespace kx::ppt {

namespace {

// ---- Fills and lines

int32_t GradientStyleOf(const ShapeFill& fill) {
    constexpr int32_t kStyles = 26, kFromCentre = 25;
    // Rings are matched by their centre before the search, which compares type and variant only.
    if (const auto centre = RingCentreOf(fill.gradientVariant);
        centre && GradientType{fill.gradientType} == GradientType::focus)
        return RingStyleOf(*centre);
    CFillAttr tried{.kind = FillKind::gradient};
    // The style is found by converting back: each candidate goes through toShapeFill until one
    // yields the same type and variant. A change to that conversion therefore changes what is
    // found here. A gradient that no style yields gets kFromCentre.
    for (tried.gradientStyle = 0; tried.gradientStyle < kStyles; ++tried.gradientStyle) {
        const ShapeFill drawn = tried.toShapeFill();
        if (drawn.gradientType == fill.gradientType && drawn.gradientVariant == fill.gradientVariant)
            return tried.gradientStyle;
    }
    return kFromCentre;
}

CFillAttr ToFillAttr(const ShapeFill& fill) {
    using enum ShapeFill::Type;
    if (fill.type == none) return {};
    // Solid is the starting point for each type but none. A pattern whose number is below 1 or
    // above kFillPatternCount matches no branch below and stays a solid fill in its colours.
    CFillAttr attr{.kind = FillKind::solid, .opacity = fill.opacity, .turns = fill.turns};
    if (fill.color != kNoColor) attr.color = fill.color;
    if (fill.backColor != kNoColor) attr.backColor = fill.backColor;
    if (fill.type == gradient) {
        attr.kind = FillKind::gradient;
        attr.gradientStyle = GradientStyleOf(fill);
        attr.stops = fill.stops;
    } else if (fill.type == pattern && fill.pattern >= 1 && fill.pattern <= kFillPatternCount) {
        attr.kind = FillKind::pattern;
        attr.pattern = fill.pattern;
    } else if (fill.type == picture || fill.type == texture) {
        // Only the kind is set, as CFillAttr gets no image here. ApplyFillToFrame supplies the
        // image or sets the kind back to none.
        attr.kind = FillKind::picture;
    }
    return attr;
}

// The opacity of a picture frame's fill is that of its picture, so what is behind that has its own in the
// colours.
void MoveOpacityToColors(CFillAttr& fill) {
    const uint8_t opacity = std::exchange(fill.opacity, uint8_t{255});
    if (opacity == 255 || (fill.kind != FillKind::solid && fill.kind != FillKind::gradient)) return;
    if (fill.kind == FillKind::solid) {
        // A plain colour has no stops that could hold an opacity, so it becomes a gradient from
        // the colour to itself, which looks the same.
        fill.kind = FillKind::gradient;
        fill.gradientStyle = 0;
        fill.backColor = fill.color;
    }
    if (fill.stops.empty()) fill.stops = {{0, fill.color}, {1, fill.backColor}};
    // The two opacities multiply, with 255 as fully opaque: a stop of 128 in a fill of 128 gets
    // 128 * 128 / 255 = 64.
    for (ColorStop& stop : fill.stops) stop.opacity = static_cast<uint8_t>(stop.opacity * opacity / 255);
}

// That of a picture is its frame's, where the user changes it.
void TakeTransparency(CPictureFrame& frame) {
    ImageAttributes look = frame.getPictureAttr();
    // The value is moved and not copied, so that the attributes and the frame do not both hold it.
    // Must run after applyImage, which sets the attributes it is taken from.
    const int32_t percent = std::exchange(look.transparency, 0);
    if (percent == 0) return;
    frame.setPictureAttr(look);
    frame.setTransparency(percent);
}

void ApplyPose(const ShapePose& pose, CDrawAttr& target) {
    target.m_nRotation = pose.degrees;
    target.m_bFlipH = pose.flipH;
    target.m_bFlipV = pose.flipV;
    target.m_bUprightBox = true;
}

void ApplyLineAndShadow(const SlideShape& shape, CDrawAttr& target) {
    // The cast assigns only the ShapeLineFormat part of the stroke; whatever else m_Stroke holds
    // is kept.
    static_cast<ShapeLineFormat&>(target.m_Stroke) = shape.line;
    if (shape.shadow.type != ShapeShadowFormat::Type::none) target.m_Shadow.emplace(shape.shadow);
}

TextPathProperties ToTextPath(const TextEffectRecord& effect) {
    return {.text = RefString(effect.text),
            .fontName = RefString(effect.faceName),
            .alignment = effect.alignment,
            .fontSize = effect.fontSize,
            .isVertical = effect.mode != 0,
            .isBold = effect.isBold(),
            .isItalic = effect.isItalic(),
            .isUnderlined = effect.styles[2] != 0,
            .isStruckOut = effect.styles[3] != 0,
            .color = effect.color};
}

std::unique_ptr<CPresetShape> MakePreset(const SlideShape& shape) {
    auto preset = std::make_unique<CPresetShape>();
    preset->m_nKind = shape.drawnType();
    preset->m_Geometry = shape.geometry;
    preset->m_AdjustValues = shape.adjusts.values;
    preset->m_bOoxmlAdjusts = shape.adjusts.inDrawingUnits;
    preset->m_Object3D = shape.object3D;
    preset->m_Scene3D = shape.scene3D;
    if (preset->isTextEffect()) preset->m_TextPath = ToTextPath(shape.textEffect);
    ApplyPose(shape.pose, *preset);
    ApplyLineAndShadow(shape, *preset);
    // Comes last, once the kind, the adjust values, the text path and the pose are set.
    preset->rebuildGeometry(shape.pose.rect());
    return preset;
}

// ---- Text

bool IsTitle(const SlideShape& shape) {
    return shape.placeholder && (shape.placeholder->type == PlaceholderType::title ||
                                 shape.placeholder->type == PlaceholderType::centredTitle);
}

TextAlignment DefaultParagraphAlignment(const SlideShape& shape) {
    using enum TextAlignment;
    // A placeholder decides by its role alone; the type of the shape counts only without one.
    if (shape.placeholder)
        return IsTitle(shape) || shape.placeholder->type == PlaceholderType::subtitle ? centre : left;
    constexpr int32_t kWithTextAtLeft[] = {msosptNotPrimitive, msosptUturnArrow, msosptTextBox};
    if (IsLineType(shape.type) || std::ranges::count(kWithTextAtLeft, shape.type)) return left;
    return shape.type == msosptBentArrow ? right : centre;
}

ShapeTextFormat::Anchor DefaultShapeAnchor(const SlideShape& shape) {
    using enum ShapeTextFormat::Anchor;
    // First and last type of each range, both included, so this depends on the numeric order of
    // the msospt constants. A single type is a range with equal ends.
    constexpr std::pair<int32_t, int32_t> kCallouts[] = {{msosptCallout1, msosptAccentBorderCallout3},
                                                         {msosptWedgeRectCallout, msosptWedgeEllipseCallout},
                                                         {msosptCloudCallout, msosptCloudCallout},
                                                         {msosptCallout90, msosptAccentBorderCallout90}};
    constexpr int32_t kWithTextAtTop[] = {msosptTextBox, msosptBentArrow, msosptBlockArc,
                                          msosptFlowChartMerge};
    constexpr int32_t kWithTextAtBottom[] = {msosptLeftUpArrow, msosptBentUpArrow, msosptUturnArrow,
                                             msosptFlowChartExtract, msosptLeftRightUpArrow};
    const int32_t type = shape.type;
    const auto holdsType = [type](const auto& range) { return range.first <= type && type <= range.second; };
    if (shape.placeholder || std::ranges::any_of(kCallouts, holdsType) ||
        std::ranges::count(kWithTextAtTop, type))
        return top;
    return std::ranges::count(kWithTextAtBottom, type) ? bottom : middle;
}

TextRunFormat DefaultCharAttrForPlaceholder(const SlideShape& shape) {
    // In twips, 20 to a point: 44 points for a title, 28 for an object and 32 for other
    // placeholders.
    constexpr int32_t kTitleSize = 880, kObjectSize = 560, kBodySize = 640;
    if (!shape.placeholder) return {};
    const bool isObject = shape.placeholder->type == PlaceholderType::object;
    return {.size = IsTitle(shape) ? kTitleSize : isObject ? kObjectSize : kBodySize};
}

// The format for new text in a shape without text.
ShapeTextFormat EmptyText(const SlideShape& shape) {
    // A text that exists but has no paragraphs keeps its own anchor, insets and flow; the default
    // anchor is only for a shape without any text format.
    ShapeTextFormat text = shape.text.value_or(ShapeTextFormat{.anchor = DefaultShapeAnchor(shape)});
    // One paragraph with one empty run, so that there is a run to carry the size for what is typed
    // later.
    text.paragraphs = {{.runs = {{.format = DefaultCharAttrForPlaceholder(shape)}},
                        .alignment = DefaultParagraphAlignment(shape)}};
    return text;
}

// Whether lines are broken at the width of the shape, and not only where the text says so.
bool FillsShape(const ShapeTextFormat& text, const SlideShape& shape) {
    constexpr int32_t kUnlimited = 1'000'000;
    const VxRect box = shape.textRect();
    // A line broken at the box's width makes the text higher than it is at a width no line
    // reaches. Equal heights mean that only the text's own breaks count.
    return TextHeight(text, box.right - box.left) > TextHeight(text, kUnlimited);
}

// A text direction, and the rotation that is still to be applied on top of it.
struct TextTurn {
    uint8_t direction = 0;
    int32_t degrees = 0;
};

// Text rotated by 90 degrees has lines of the box's height, so the rotation is converted to a text direction.
TextTurn MapVerticalTextMode(const ShapeTextFormat& text) {
    using enum ShapeTextFormat::Flow;
    if (text.flow == eastAsian) return {kVerticalEastAsian, text.rotation};
    if (text.flow == stacked) return {kStackedFromLeft, text.rotation};
    if (text.flow == stackedFromRight) return {kStacked, text.rotation};
    const int32_t flow = text.flow == down ? 90 : text.flow == up ? 270 : 0;
    // Adding 360 keeps the sum positive for a negative rotation: -90 with horizontal flow gives
    // 270, which becomes kBottomToTop with 0 degrees left. Flow up with a rotation of 90 gives
    // 360, so 0, and the text is plain horizontal again.
    const int32_t degrees = (text.rotation % 360 + 360 + flow) % 360;
    if (!IsSideways(degrees)) return {0, degrees};
    // Only the difference from the quarter turn remains as rotation, and it may be negative.
    return degrees < 180 ? TextTurn{kTopToBottom, degrees - 90} : TextTurn{kBottomToTop, degrees - 270};
}

FrameInsets InsetsOf(const SlideShape& shape, const ShapeTextFormat& text) {
    const VxRect box = shape.pose.rect(), inner = shape.textRect();
    // The distance from the shape's edge to its text area, plus the text's own inset. With the box
    // at 1000, the text area at 1200 and an inset of 144, the result is 344. The 1.0 makes the sum
    // a double, so that far apart coordinates do not overflow int32_t. For right and bottom the
    // operands are swapped, so that an inner edge inside the box counts as positive there too.
    const auto sum = [](int32_t a, int32_t b, int32_t inset) { return ToInt(1.0 * a - b + inset); };
    return {sum(inner.left, box.left, text.insets.left), sum(inner.top, box.top, text.insets.top),
            sum(box.right, inner.right, text.insets.right),
            sum(box.bottom, inner.bottom, text.insets.bottom)};
}

// Only a shape without an id in the file may become two frames.
bool NeedsTextApart(const SlideShape& shape) {
    if (shape.id != 0 || !shape.hasText() || shape.picture) return false;
    return shape.textBox && shape.textBox->degrees != shape.pose.degrees;
}

SlideShape TextAlone(const SlideShape& shape) {
    // The id, the placeholder, the description and the hyperlink are not taken over; they stay
    // with the bare shape. The text must exist, which NeedsTextApart has asked for.
    SlideShape box{.pose = shape.textPose(), .type = SlideShape::kTextBox, .text = shape.text};
    box.text->rotation = 0;
    return box;
}

// It waits for a picture, and not for text.
bool IsEmptyPicturePlaceholder(const SlideShape& shape) {
    return shape.placeholder && shape.placeholder->type == PlaceholderType::picture && !shape.picture &&
           !shape.isGroup() && !shape.hasText();
}

SlideShape WithoutPicture(SlideShape shape) {
    // convertPicture draws line and shadow directly on a rectangle, but builds a preset for other
    // types.
    if (shape.type == SlideShape::kTextBox) shape.type = SlideShape::kRectangle;
    // An empty picture is enough to send the shape to convertPicture, and it makes
    // IsEmptyPicturePlaceholder false, which ends the recursion in ConvertShapeToFrame.
    shape.picture.emplace();
    return shape;
}

void NoteOrigin(const SlideShape& shape, CFrame& frame) {
    frame.m_nShapeId = shape.id;
    frame.m_bVisible = shape.isVisible;
    frame.m_strTag = RefString(shape.description);
    if (!shape.placeholder) return;
    frame.m_nPlaceholderType = static_cast<int32_t>(shape.placeholder->type);
    frame.m_nPlaceholderIndex = shape.placeholder->index;
    frame.m_nPlaceholderSize = static_cast<uint8_t>(shape.placeholder->size);
    frame.m_nPlaceholderKind = shape.placeholder->kind;
}

}  // namespace

const ShapeFillFormat& FrameConverter::fillOf(const SlideShape& shape) const {
    // Returns a reference into the converter or into the shape, so it must not outlive the shape.
    return shape.hasBackgroundFill ? m_background : shape.fill;
}

void FrameConverter::applyImage(const SlideImage& image, const ShapePicture& look, CPictureFrame& frame) {
    if (image.data) {
        frame.setImage(m_document.m_ImagePool->addImage(image.data));
        if (CPictureData* picture = frame.getPictureData()) picture->partName = image.partName;
    } else {
        frame.setPictureSource(image.source);
    }
    // Set for an image that tests as empty, such as the one WithoutPicture adds.
    frame.m_bPictureMissing = !image;
    frame.m_Tiles = look.tiles;
    frame.setPictureAttr(look.attributes);
}

// May replace the frame by a picture frame made from it. Pointers and references to the old frame,
// `attr` included, are invalid after that, so callers use the fill first and take the frame's
// address or id only afterwards.
void FrameConverter::ApplyFillToFrame(const ShapeFillFormat& fill, std::unique_ptr<CFrame>& frame) {
    CFillAttr& attr = frame->getDrawObject()->m_Fill = ToFillAttr(fill);
    if (attr.kind != FillKind::picture) return;
    // Without an image the frame remains as it is and has no fill, instead of a picture fill with
    // nothing to show.
    if (!fill.image) {
        attr.kind = FillKind::none;
        return;
    }
    auto filled = std::make_unique<CPictureFrame>(*frame);
    applyImage(fill.image, fill.picture, *filled);
    frame = std::move(filled);
}

void FrameConverter::applyText(const SlideShape& shape, CFrame& frame) {
    // A copy, since the alignment of its paragraphs may be changed below.
    ShapeTextFormat content = shape.text && !shape.text->paragraphs.empty() ? *shape.text : EmptyText(shape);
    // Kept under the frame's address, with the values as they were before this method adapts the
    // text.
    textsAsRead[&frame] = {content.fittedScale, content.fitting != ShapeTextFormat::Fitting::none,
                           content.isBlockCentred};
    // Only the lines of a text can be centred here. One that is as wide as its shape has no room to be moved.
    if (content.isBlockCentred && !FillsShape(content, shape)) {
        for (TextParagraph& paragraph : content.paragraphs) paragraph.alignment = TextAlignment::centre;
    }
    frame.m_rcTextInset = InsetsOf(shape, content);
    // The value is carried over by number, so both enums must keep the same order. The same holds
    // for Autofit below.
    frame.m_nTextAnchor = TextAnchor{static_cast<uint8_t>(content.anchor)};
    const TextTurn turn = MapVerticalTextMode(content);
    frame.m_nTextDirection = turn.direction;
    if (frame.m_pShapeAttr) {
        frame.m_pShapeAttr->m_nTextRotation = turn.degrees;
        frame.m_pShapeAttr->m_nTextColumns = content.columns;
        frame.m_pShapeAttr->m_nColumnGap = content.columnGap;
    }
    frame.m_bVerticalText = frame.m_nTextDirection != 0;
    if (frame.m_nType == FrameType::textBox) {
        // Text in several columns gets no autofit, whatever its format says.
        const bool isFitted = content.columns == 1;
        frame.m_Fit = {.rule = isFitted ? Autofit{static_cast<uint8_t>(content.autofit)} : Autofit::none,
                       .mayOverflow = true,
                       .noWrap = !content.wraps};
    }
    // A shape without a fill shows the slide's background, so that is the colour the text is
    // converted against.
    const ShapeFillFormat& behind =
        fillOf(shape).type == ShapeFill::Type::none ? m_background : fillOf(shape);
    text.ConvertShapeText(content, behind.mainColor(), frame);
}

// It is only drawn, and belongs to no list.
std::unique_ptr<CPictureFrame> FrameConverter::convertTextPicture(const SlideShape& shape) {
    auto picture = std::make_unique<CPictureFrame>();
    picture->setRect(shape.pose.rect());
    applyImage(shape.textPicture->image, *shape.textPicture, *picture);
    ApplyPose(shape.pose, *picture->getDrawObject());
    // This picture does not pass through ConvertShapeToFrame, which sets the page for the frames
    // it adds.
    picture->setPage(m_document, &m_page, kAllParts);
    return picture;
}

std::unique_ptr<CFrame> FrameConverter::convertTextShape(const SlideShape& shape) {
    auto frame = createBareFrame(m_document, FrameType::textBox, shape.pose.rect());
    frame->m_pShapeAttr = MakePreset(shape);
    // Before NoteOrigin and applyText, so that the origin, the address in textsAsRead and the id
    // in textPictures belong to the frame that is returned.
    ApplyFillToFrame(fillOf(shape), frame);
    NoteOrigin(shape, *frame);
    applyText(shape, *frame);
    if (shape.textPicture) textPictures[frame->getId()] = convertTextPicture(shape);
    return frame;
}

std::unique_ptr<CFrame> FrameConverter::convertCell(const SlideShape& cell, const VxRect& rect) {
    auto frame = createCellFrame(m_document, &m_page, rect);
    // applyText stores the rotation and columns of the text only if the frame has shape
    // attributes.
    frame->m_pShapeAttr = std::make_unique<CPresetShape>(CPresetShape::kRectangle);
    static_cast<ShapeLineFormat&>(frame->m_pShapeAttr->m_Stroke) = {};
    ApplyFillToFrame(fillOf(cell), frame);
    frame->m_nShapeId = cell.id;
    applyText(cell, *frame);
    return frame;
}

std::unique_ptr<CFrame> FrameConverter::convertPicture(const SlideShape& shape) {
    std::unique_ptr<CPictureFrame> frame = XwpCreatePictureFrame(m_document, nullptr);
    frame->setRect(shape.pose.rect());
    applyImage(shape.picture->image, *shape.picture, *frame);
    frame->m_bFixedAngle = shape.picture->image.source;  // a chart
    ApplyPose(shape.pose, *frame->getDrawObject());
    const bool isRectangle = shape.type == kPictureFrameType || shape.type == SlideShape::kRectangle;
    if (isRectangle)
        ApplyLineAndShadow(shape, *frame->getDrawObject());
    else
        frame->m_pShapeAttr = MakePreset(shape);
    // Fetched only now, because MakePreset above may have put a new object in place of the one
    // that ApplyPose changed. That is also why MakePreset applies the pose itself.
    CFillAttr& behind = frame->getDrawObject()->m_Fill;
    // The frame's one picture is the shape's own, so a fill that has an image is not carried over.
    if (!shape.fill.image) behind = ToFillAttr(shape.fill);
    // Before TakeTransparency: the fill's opacity has to be moved into the colours before the
    // picture's transparency is set on the frame, or the two would be mixed up.
    MoveOpacityToColors(behind);
    TakeTransparency(*frame);
    NoteOrigin(shape, *frame);
    return frame;
}

// The box of a turned group before its members were turned with it.
static VxRect UprightBoxOf(const CFrameList& members, int32_t degrees) {
    // Any point would do as pivot, since the turn about it is undone at the end. There must be at
    // least one member.
    const VxPoint pivot = members.getFirst()->m_rcFrame.center();
    std::optional<VxRect> box;
    for (const CFrame& member : members) {
        const VxPoint centre = member.m_rcFrame.center();
        // Turns the member's centre back about the pivot and moves its box along, without turning
        // the box itself. What the member is turned beyond the group goes into its bounds: 30
        // degrees in a group at 90 leaves 300. Two squares of 20, one above the other with centres
        // 100 apart, in a group turned by 90, become a row of 120 by 20.
        const VxRect upright =
            VxRect(member.m_rcFrame).offsetByPoint(RotatePoint(-degrees, pivot, centre) -= centre);
        const VxRect bounds = GetRotatedBounds(upright, (getSeenAngle(member) - degrees + 360) % 360);
        if (box)
            box->unite(bounds);
        else
            box = bounds;
    }
    // The united box is still where the members were turned back to. Turning its centre forward
    // about the same pivot puts it where the group is seen, with its upright size.
    const VxPoint centre = box->center();
    return box->offsetByPoint(RotatePoint(degrees, pivot, centre) -= centre);
}

std::unique_ptr<CFrame> FrameConverter::ConvertGroupToFrame(const SlideShape& group) {
    std::vector<std::unique_ptr<CFrame>> members;
    for (const SlideShape& member : group.members) ConvertShapeToFrame(member, members);
    // A group of which nothing was converted gives no frame, and ConvertShapeToFrame then adds
    // none.
    if (members.empty()) return nullptr;
    // This rectangle is provisional. The final one is computed from the members, so they must be
    // appended first.
    auto frame = createBareFrame(m_document, FrameType::group, group.pose.rect());
    for (auto& member : members) frame->getChildren()->append(std::move(member));
    const ShapePose& pose = group.pose;
    // A single flip reverses the sense of the turn: 30 degrees become 330, and 0 stays 0. Two
    // flips cancel out in this respect.
    const int32_t angle = pose.flipH != pose.flipV ? (360 - pose.degrees) % 360 : pose.degrees;
    frame->setRect(UprightBoxOf(*frame->getChildren(), angle));
    frame->m_pShapeAttr->m_bUprightBox = true;
    setSeenAngle(*frame, angle);
    NoteOrigin(group, *frame);
    return frame;
}

void FrameConverter::ConvertShapeToFrame(const SlideShape& shape,
                                         std::vector<std::unique_ptr<CFrame>>& frames) {
    if (NeedsTextApart(shape)) {
        // Neither half is split again: the bare shape has no text, and TextAlone sets no separate
        // text box. The text's frame follows right behind that of its shape in `frames`.
        SlideShape bare = shape;
        bare.text.reset();
        ConvertShapeToFrame(bare, frames);
        return ConvertShapeToFrame(TextAlone(shape), frames);
    }
    if (IsEmptyPicturePlaceholder(shape)) return ConvertShapeToFrame(WithoutPicture(shape), frames);
    // A table that yields no frame falls through to the other converters, so it can still become a
    // group.
    std::unique_ptr<CFrame> frame =
        shape.role == SlideShape::Role::table ? ConvertTableGroup(shape) : nullptr;
    if (frame) {
        // The other converters note the origin themselves.
        NoteOrigin(shape, *frame);
    } else {
        frame = shape.isGroup() ? ConvertGroupToFrame(shape)
                : shape.picture ? convertPicture(shape)
                                : convertTextShape(shape);
    }
    if (!frame) return;
    frame->m_nPageNum = m_page.m_nPageNumber;
    frame->setPage(m_document, &m_page, kAllParts);
    if (!shape.hyperlink.empty()) text.MakeHyperlinkField(shape.hyperlink, *frame);
    // Moving the pointer leaves the frame at its address, so the key in textsAsRead still fits.
    frames.push_back(std::move(frame));
}

std::unique_ptr<CFrame> FrameConverter::convertBackground() {
    auto frame =
        createBareFrame(m_document, FrameType::rectangle, {0, 0, m_page.m_Size.width, m_page.m_Size.height});
    static_cast<ShapeLineFormat&>(frame->getDrawObject()->m_Stroke) = {};
    ApplyFillToFrame(m_background, frame);
    // Set after the fill, on the frame that is left when a picture fill has replaced the first
    // one.
    frame->m_bBehindText = frame->m_bNoOutline = true;
    frame->setPage(m_document, &m_page, kAllParts);
    return frame;
}

std::unique_ptr<CFrame> FrameConverter::ConvertNotesPlaceholders(const SlideShape& notes) {
    auto frame = createBareFrame(m_document, FrameType::placeholder, notes.pose.rect());
    NoteOrigin(notes, *frame);
    // After NoteOrigin, which writes the type and the visibility of the shape itself; both are
    // overridden here.
    frame->m_nPlaceholderType = static_cast<int32_t>(PlaceholderType::notesBody);
    frame->m_bVisible = false;
    // applyText sets m_Fit only for text boxes, so the overflow is allowed here.
    frame->m_bExcludedFromPage = frame->m_Fit.mayOverflow = true;
    applyText(notes, *frame);
    frame->setPage(m_document, &m_page, kAllParts);
    return frame;
}

}  // namespace kx::ppt
