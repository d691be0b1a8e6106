/*
 * Turns a parsed OfficeArt shape into a frame in two steps. CreateFrameForShape picks the class of
 * the frame from the shape's flags, type and properties; ApplyShapeProperties then copies the
 * wrapping, rotation, fill, line, shadow, geometry and text settings into it. Both ask IsPicture,
 * so the look follows the same decision as the class. The second step depends on its order: the
 * blips refine a fill that is already converted, a text effect copies the fill's colour, and the
 * geometry is rebuilt after its inputs are set.
 */
#include "engine/office/art/apply_shape.h"

#include <algorithm>

#include "engine/image/bitmap/picture_source.h"
#include "engine/office/art/apply_geometry.h"
#include "engine/office/art/apply_looks.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/art/shape_link.h"
#include "engine/office/art/tile_size.h"
#include "engine/office/word/link_target.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/text/field_list.h"

namespace kx::art {

namespace {

// The area of a drawing canvas has the type of a picture, but none.
bool IsPicture(const COfficeArtShape& shape) {
    // Without a pib a member of a group is refused, but a top-level shape stays a picture whose
    // bitmap is missing.
    if (shape.shapeType == CPresetShape::kPictureFrame)
        return shape.properties.has(Property::pib) || !shape.has(shape.kChild);
    // Any other type with a pib is a picture too, unless it has text, which needs a text box
    // frame.
    return shape.properties.has(Property::pib) && shape.clientTextbox.empty();
}

// Text effects keep their type, and so do preset types that have a geometry here. Everything else
// becomes a freeform if it brings its own vertices, or a plain rectangle, so an unknown type still
// gets an outline.
CPresetShape::Kind KindOf(const COfficeArtShape& shape) {
    const int32_t type = shape.shapeType;
    if (IsTextEffectShapeType(type)) return CPresetShape::Kind{type};
    if (type < CPresetShape::kTextBox && type != CPresetShape::kFreeform && hasPresetGeometry(type))
        return CPresetShape::Kind{type};
    return shape.properties.has(Property::pVertices) ? CPresetShape::kFreeform : CPresetShape::kRectangle;
}

// The properties for left, top, right and bottom have consecutive ids.
FrameInsets ReadInsets(const CShapePropTable& table, Property left, FrameInsets insets) {
    // The counter advances for a missing property too, so the later sides keep their ids. A
    // missing side keeps the default passed in; 91440 EMU, for example, become 144 twips.
    int side = 0;
    for (int32_t* length : {&insets.left, &insets.top, &insets.right, &insets.bottom})
        if (const auto emu = table.getSigned(left + side++)) *length = MulDivRound(*emu, 1, kEmuInTwip);
    return insets;
}

void ApplyTransformProperties(const COfficeArtShape& shape, CDrawObject& target) {
    // A flip can be stored as a flag of the shape or as a property; either is enough.
    target.m_bFlipH = shape.has(shape.kFlipH) || shape.properties.get(fFlipH) == true;
    target.m_bFlipV = shape.has(shape.kFlipV) || shape.properties.get(fFlipV) == true;
    const int32_t degrees = ToInt(RoundHalfAwayD(shape.properties.getFixed(Property::rotation).value_or(0)));
    // The remainder of a negative number is negative in C++, hence the second step: -90 becomes
    // 270, and 450 becomes 90.
    target.m_nRotation = (degrees % 360 + 360) % 360;
    target.m_bUprightBox = false;
}

void ApplyTextBoxProperties(const CShapePropTable& table, CFrame& frame) {
    using enum TextAnchor;
    // Indexed by the value of anchorText. The centred and baseline variants are reduced to their
    // vertical part: 4 gives middle and 7 gives bottom.
    constexpr TextAnchor kAnchors[] = {top, middle, bottom, top, middle, bottom, top, bottom, top, bottom};
    constexpr uint32_t msowrapNone = 2, msotxflHorzA = 4;

    frame.m_rcTextInset = ReadInsets(table, Property::dxTextLeft, kShapeTextInsets);
    frame.m_Fit.noWrap = table.get(Property::WrapText) == msowrapNone;
    // A value beyond the table leaves the anchor that the frame already has; the text flow below
    // is treated likewise.
    if (const auto anchor = table.get(Property::anchorText); anchor && *anchor < std::size(kAnchors))
        frame.m_nTextAnchor = kAnchors[*anchor];
    if (const auto flow = table.get(Property::txflTextFlow); flow && *flow < std::size(kTextDirections)) {
        frame.m_nTextDirection = kTextDirections[*flow];
        frame.m_bVerticalText = *flow != 0 && *flow != msotxflHorzA;
    }
    if (table.get(fFitShapeToText) != true) return;
    frame.m_Fit.rule = Autofit::growFrame;
    // The width may grow just for text that isn't wrapped, since wrapped text needs a given width
    // to break its lines. This reads noWrap, which is set above.
    frame.m_Fit.autoWidth = frame.m_Fit.noWrap;
}

// The fill must have been converted before, because the text takes its colour from there.
void ApplyTextEffectProperties(const CShapePropTable& table, CPresetShape& target) {
    TextPathProperties& path = target.m_TextPath.emplace();
    path.text = RefString(ReadEffectText(table));
    path.fontName = RefString(table.getText(Property::gtextFont));
    const uint32_t align = table.get(Property::gtextAlign).value_or(msoalignTextCenter);
    if (align < std::size(kEffectAlignments)) path.alignment = kEffectAlignments[align];
    // An empty optional compares as less than 0, so a missing size is rejected together with zero
    // and negative ones, and the default size stays.
    if (const auto size = table.getFixed(Property::gtextSize); size > 0) path.fontSize = ToInt(*size);
    path.isVertical = table.get(gtextFVertical) == true;
    path.isBold = table.get(gtextFBold) == true;
    path.isItalic = table.get(gtextFItalic) == true;
    path.isUnderlined = table.get(gtextFUnderline) == true;
    path.isStruckOut = table.get(gtextFStrikethrough) == true;
    path.color = target.m_Fill.color;
}

void ApplyGeometryProperties(const CShapePropTable& table, CPresetShape& target) {
    // A missing property is assigned as well, so no earlier adjustment survives in its slot.
    for (int index = 0; index < std::ssize(target.m_AdjustValues); ++index)
        target.m_AdjustValues[index] = table.getSigned(Property::adjustValue + index);
    // A text effect keeps its preset path, even if the table has vertices.
    if (target.isTextEffect()) return;
    if (std::shared_ptr<const CustomGeometry> geometry = ReadOwnGeometry(table, target.m_nKind))
        target.m_Geometry = geometry;
}

void ApplyBlipProperties(const CShapePropTable& table, CPictureFrame& frame, const BlipFinder& findBlip) {
    // A picture frame that isn't a rectangle is a text box filled with a picture, so its bitmap
    // comes from fillBlip instead of pib.
    const bool isFill = frame.m_nType != FrameType::rectangle;
    PictureSource* source = findBlip(table.get(isFill ? Property::fillBlip : Property::pib).value_or(0));
    if (source) frame.setPictureSource(source);
    frame.m_strPicturePath = RefString(table.getText(Property::pibName));
    // Without a picture any other name would be opened as a path.
    if (!source && NetworkAddressOf(frame).empty()) frame.m_strPicturePath = RefString();
    CFillAttr& fill = frame.getDrawObject()->m_Fill;
    // A picture fill without its bitmap has nothing to paint.
    if (isFill && !source) fill.kind = FillKind::none;
    // The opacity of a fill behind a picture would be applied to the picture.
    if (!isFill) fill.opacity = UINT8_MAX;
    // Tiles are kept for textures alone; their size is worked out from the bitmap's data, so a
    // source is required.
    frame.m_Tiles.reset();
    if (isFill && source && table.get(Property::fillType) == msofillTexture)
        frame.m_Tiles = ReadTiles(table, source->getData().span());
    frame.setPictureAttr(ReadPictureAttributes(table));
}

// An unknown pattern is replaced by its colour.
void ApplyPattern(const CShapePropTable& table, CFillAttr& fill, const BlipFinder& findBlip) {
    PictureSource* source = findBlip(table.get(Property::fillBlip).value_or(0));
    const SharedBytes bitmap = source ? source->getData() : SharedBytes();
    // Shifted by one so that 0 can mean no pattern: index 3 is stored as 4, and -1 for not found
    // becomes 0.
    fill.pattern = CFillAttr::findPatternInPicture(bitmap.span(), CFillAttr::PatternRows::padded) + 1;
    // The assignment resets the other fields of the fill to their defaults.
    if (fill.pattern == 0) fill = {.kind = FillKind::solid, .color = fill.color, .opacity = fill.opacity};
}

// Holds what groups share with single shapes, so it runs before ApplyShapeProperties returns early
// for a group.
void ApplyGroupShapeProperties(CWpDocument& document, const CShapePropTable& table, CFrame& frame) {
    frame.m_rcWrapDist = ReadInsets(table, Property::dxWrapDistLeft, kShapeWrapDistances);
    frame.m_bBehindText = table.get(fBehindDocument) == true || table.get(fBackground) == true;
    frame.m_strTag = RefString(table.getText(Property::wzDescription));
    const std::u16string address = ReadShapeLink(table.getData(Property::pihlShape));
    if (const std::optional<word::LinkTarget> target = word::MakeLinkTarget(address, {}))
        document.m_FieldList->addFrameHyperlink(target->createHyperlink(), frame);
}

}  // namespace

std::unique_ptr<CFrame> CreateFrameForShape(CWpDocument& document, const COfficeArtShape& shape,
                                            const VxRect& box) {
    // The group flag is tested first and wins over a picture type or a pib.
    if (shape.has(shape.kGroup)) return createBareFrame(document, FrameType::group, box);
    if (IsPicture(shape)) {
        std::unique_ptr<CFrame> picture = XwpCreatePictureFrame(document, nullptr);
        picture->setRect(box);
        return picture;
    }
    std::unique_ptr<CFrame> frame = createBareFrame(document, FrameType::textBox, box);
    frame->m_pShapeAttr = std::make_unique<CPresetShape>(KindOf(shape));
    // The picture frame is built from the finished text box, so the shape attributes must be
    // attached before this line.
    if (shape.properties.hasPicture()) return std::make_unique<CPictureFrame>(*frame);
    return frame;
}

void ApplyShapeProperties(CWpDocument& document, CFrame& frame, const COfficeArtShape& shape,
                          const BlipFinder& findBlip) {
    const CShapePropTable& table = shape.properties;
    // A spid above 0x7FFFFFFF turns negative here but keeps its bits.
    frame.m_nConnectId = static_cast<int32_t>(shape.spid);
    ApplyGroupShapeProperties(document, table, frame);
    CDrawObject* target = frame.getDrawObject();
    if (!target) return;
    ApplyTransformProperties(shape, *target);
    // A group is rotated and flipped as a whole, but has no fill, line or geometry of its own.
    if (frame.m_nType == FrameType::group) return;

    // A picture recognised by its pib may have another shape type. It is passed on as a picture
    // frame, so that fill and line get the defaults of pictures.
    const int32_t type = IsPicture(shape) ? CPresetShape::kPictureFrame : shape.shapeType;
    ApplyFillProperties(table, type, target->m_Fill);
    if (target->m_Fill.kind == FillKind::pattern) ApplyPattern(table, target->m_Fill, findBlip);
    ApplyLineProperties(table, type, target->m_Stroke);
    ApplyShadowProperties(table, *target);
    // Must follow the fill, whose kind and opacity it may override.
    if (CPictureFrame* picture = AsPictureFrame(&frame)) ApplyBlipProperties(table, *picture, findBlip);

    CPresetShape* preset = frame.m_pShapeAttr.get();
    if (!preset) return;
    ApplyGeometryProperties(table, *preset);
    Apply3DProperties(table, *preset);
    if (preset->isTextEffect()) ApplyTextEffectProperties(table, *preset);
    // Uses the adjustments, own geometry, 3-D settings and text path from above, so a later change
    // to them would need another rebuild.
    preset->rebuildGeometry(frame.m_rcFrame);
    ApplyTextBoxProperties(table, frame);
    // Comes last because the text area depends on the insets that were just read.
    frame.updateTextRect();
}

}  // namespace kx::art
