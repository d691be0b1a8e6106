/*
 * Converts a frame into an OfficeArt shape, with its type, flags, group box and properties, and
 * writes such a shape as records. The parts that groups and shapes share come first, and a group
 * ends there. For other frames the geometry is settled before the rest, because picture, fill and
 * text depend on the shape type, and later steps may still change that type. Pictures go into the
 * shared blip store, and the properties keep their index. The boxes of nested groups are found by
 * GetGroupRect and GetFileBox, which call each other down the tree. BuildShapeProperties leaves
 * spid and childAnchor to its caller, who sets them before the records are written.
 */
#include "engine/office/art/build_shape.h"

#include <algorithm>
#include <utility>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/art/apply_shape.h"
#include "engine/office/art/build_geometry.h"
#include "engine/office/art/build_looks.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/art/shape_link.h"
#include "engine/office/art/tile_size.h"
#include "engine/office/word/bookmark_names.h"
#include "engine/paint/raster_painter.h"
#include "engine/shape/preset/preset_adjust.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/shape/preset/preset_types.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/plain_objects.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/drawing_outline.h"
#include "engine/xwp/export/paragraphs.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/frame/group_geometry.h"
#include "engine/xwp/frame/rotation.h"
#include "engine/xwp/frame/text_room.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_place.h"

namespace kx::art {

namespace {

using Shape = COfficeArtShape;

constexpr int32_t msosptNotPrimitive = 0;

// `left` is the first of four consecutive property ids, in the order of the list below. Sides
// equal to the standard are left out, as readers assume it. The factor 1.0 makes the product a
// double, so that a large length does not overflow before ToInt.
void WriteInsets(CShapePropTable& table, Property left, const FrameInsets& insets,
                 const FrameInsets& standard) {
    int side = 0;
    for (auto length : {&FrameInsets::left, &FrameInsets::top, &FrameInsets::right, &FrameInsets::bottom}) {
        if (insets.*length != standard.*length)
            table.addProperty(left + side, ToInt(1.0 * insets.*length * kEmuInTwip));
        ++side;
    }
}

// ---- Outlines

// Each function returns the type of the shape.
int32_t WritePlainGeometry(CShapePropTable& table, const CDrawObject& object, const VxRect& box) {
    // A figure with an outline of its own takes precedence over the tests by class below. The box
    // starts at 0, so its right and bottom are the width and height.
    if (const ShapeOutline outline = GetFigureOutline(object, {box.right, box.bottom});
        !outline.paths.empty()) {
        WriteCustomGeometry(table, outline, box.right, box.bottom);
        return msosptNotPrimitive;
    }
    if (dynamic_cast<const CLineObject*>(&object)) return CPresetShape::kLine;
    if (dynamic_cast<const CEllipseObject*>(&object)) return CPresetShape::kEllipse;
    const auto* rectangle = dynamic_cast<const CRectObject*>(&object);
    // Anything unknown is written as a rectangle too. For a rounded one the adjustment is a share
    // of kBinarySquare: a rounding of 100 gives half of it, 50 a quarter.
    if (!rectangle || rectangle->m_nRounding == 0) return CPresetShape::kRectangle;
    // The value is that of the radius.
    table.addProperty(Property::adjustValue, MulDivRound(rectangle->m_nRounding, kBinarySquare, 200));
    return CPresetShape::kRoundRectangle;
}

int32_t WritePresetGeometry(CShapePropTable& table, const CPresetShape& preset, const VxRect& box) {
    // A copy, so that asking for the geometry in an upright box does not change the preset of the
    // frame.
    CPresetShape upright = preset;
    upright.m_bUprightBox = true;
    const ShapeGeometry geometry = upright.toShapeItem(box).geometry;
    const std::optional<ShapeAdjusts> adjusts =
        FindBinaryAdjusts(geometry.type(), box.right, box.bottom, geometry.adjusts());
    // An arc of that type fills its whole frame.
    const bool isKnown = geometry.isPreset() && adjusts && geometry.type() <= CPresetShape::kTextBox &&
                         geometry.type() != msosptArc;
    // A preset that the format cannot express keeps its look as a custom outline. A text effect
    // keeps its type regardless, because the letters are fitted to the path of that type.
    if (!isKnown && !preset.isTextEffect()) {
        WriteCustomGeometry(table, geometry.outline(), box.right, box.bottom);
        return msosptNotPrimitive;
    }
    // Only a text effect gets here without adjustments. It is written with the defaults of its
    // type.
    if (!adjusts) return geometry.type();
    // The index also advances over values that are not given, so that the others keep their own
    // property: with a gap and then 5,400, the number goes to adjustValue + 1.
    for (int index = 0; const std::optional<int32_t>& value : adjusts->values) {
        if (value) table.addProperty(Property::adjustValue + index, *value);
        ++index;
    }
    return geometry.type();
}

// ---- Text and pictures

void WriteTextEffect(CShapePropTable& table, const TextPathProperties& path) {
    std::u16string lines(path.text.view());
    std::ranges::replace(lines, u'\v', u'\r');
    table.addText(Property::gtextUNICODE, lines);
    table.addText(Property::gtextFont, path.fontName.view());
    // The mask keeps the index within 0 to 3.
    table.addProperty(Property::gtextAlign, kGeoTextAlignments[path.alignment & 3]);
    table.addProperty(Property::gtextSize, static_cast<uint32_t>(path.fontSize) * kFixedUnit);
    // These are set even when they are off, so the file states each of them.
    const std::pair<Flag, bool> flags[] = {{fGtext, true},
                                           {gtextFVertical, path.isVertical},
                                           {gtextFBold, path.isBold},
                                           {gtextFItalic, path.isItalic},
                                           {gtextFUnderline, path.isUnderlined},
                                           {gtextFStrikethrough, path.isStruckOut}};
    for (const auto& [flag, isOn] : flags) table.set(flag, isOn);
}

// Expects the shape type to be settled: it decides which insets are written, and a plain rectangle
// with text becomes a text box at the end.
void WriteTextBoxProperties(Shape& shape, const CFrame& frame) {
    constexpr uint32_t msowrapNone = 2;
    CShapePropTable& table = shape.properties;
    const CPresetShape* preset = frame.m_pShapeAttr.get();
    // Custom outlines and plain rectangles have no text rectangle of a preset, so their insets are
    // written whole.
    const bool hasForm = preset && shape.shapeType > CPresetShape::kRectangle;
    // Readers add the distance to the text rectangle of the preset by themselves.
    WriteInsets(table, Property::dxTextLeft, hasForm ? getOwnTextInsets(frame) : frame.m_rcTextInset,
                kShapeTextInsets);
    if (BreaksNoLine(frame)) table.addProperty(Property::WrapText, msowrapNone);
    table.addProperty(Property::anchorText, static_cast<uint32_t>(frame.m_nTextAnchor));
    // A direction that is not in the table gives the size of the table as its index.
    const auto flow =
        static_cast<size_t>(std::ranges::find(kTextDirections, frame.m_nTextDirection) - kTextDirections);
    // Vertical text must not be written with code 0, so both that code and an unknown direction
    // become 1.
    if (frame.m_bVerticalText)
        table.addProperty(Property::txflTextFlow, flow == 0 || flow >= std::size(kTextDirections) ? 1 : flow);
    constexpr int32_t kQuarter = 90;
    // In text documents of this format, text does not turn with its shape, so it need not be turned back.
    const CWpDocument* document = frame.getOwnerDocument();
    const bool isOnSlide = document && document->m_bSlides;
    // Only whole quarter turns can be written. A rotation of 270 gives 3. One of -90 gives 3 as
    // well, because -1 as an unsigned number leaves a remainder of 3.
    if (isOnSlide && preset && preset->m_nTextRotation % kQuarter == 0 && preset->m_nTextRotation != 0)
        table.addProperty(Property::cdirFont, static_cast<uint32_t>(preset->m_nTextRotation / kQuarter) % 4);
    if (MayFitText(frame)) table.set(fFitShapeToText, true);
    if (shape.shapeType == CPresetShape::kRectangle && HasShapeText(frame))
        shape.shapeType = CPresetShape::kTextBox;
}

// Returns nothing for a picture that cannot be decoded, and the callers then store its original
// bytes. Lack of memory throws instead, so that it does not silently drop the effects.
std::optional<ExportedPicture> DrawEffects(const SharedBytes& encoded, const ImageAttributes& look) {
    EngineBitmap pixels;
    if (pixels.decodeMemory(encoded.span(), {.attributes = &look})) return PixelsToPngPicture(pixels);
    if (pixels.status() == kBitmapNoMemory) throw EngineError(kErrorOutOfMemory, "a picture with effects");
    return std::nullopt;
}

// For a picture without an encoded file, such as a chart. 0 for none.
uint32_t AddDrawnPicture(CPictureFrame& frame, BlipStoreWriter& blips) {
    const std::optional<ExportedPicture> png = DrawPictureObject(frame);
    return png ? blips.add(png->bytes.span()) : 0;
}

// Returns its number in the store, 0 for none.
uint32_t WritePictureProperties(CShapePropTable& table, CPictureFrame& frame, uint8_t opacity,
                                BlipStoreWriter& blips) {
    // A picture from the network is written as its address with link flags. The 0 tells the caller
    // that there is no blip to refer to.
    if (const std::u16string address = NetworkAddressOf(frame); !address.empty()) {
        constexpr uint32_t msoblipflagURL = 2, msoblipflagDoNotSave = 4, msoblipflagLinkToFile = 8;
        table.addText(Property::pibName, address);
        table.addProperty(Property::pibFlags, msoblipflagURL | msoblipflagDoNotSave | msoblipflagLinkToFile);
        return 0;
    }
    const SharedBytes encoded = frame.getEncodedData();
    if (!encoded) return AddDrawnPicture(frame, blips);
    ImageAttributes look = frame.getShownAttr();
    // The opacity of the fill is merged into the transparency of the picture, which can only be
    // drawn. With a transparency of 20 and an opacity of 128, 40 of the remaining 80 stay, so the
    // result is 60.
    look.transparency = 100 - MulDivRound(100 - look.transparency, opacity, UINT8_MAX);
    // The crop is taken out while the effects are drawn, so that the whole picture is stored and
    // the crop remains a property that can be edited.
    const ImageCrop crop = std::exchange(look.crop, {});
    const auto drawn = HasDrawnEffects(look) ? DrawEffects(encoded, look) : std::nullopt;
    // The pixels now contain the whole look. Writing brightness or contrast as well would apply
    // them twice.
    if (drawn) look = {};
    look.crop = crop;
    WritePictureAttributes(table, look);
    return blips.add(drawn ? drawn->bytes.span() : encoded.span());
}

// A picture that is cropped to a shape is written as the fill of that shape.
// `behind` is the fill that shows through the clear parts of a picture.
void WritePictureAndFill(Shape& shape, CFrame& frame, CFillAttr fill, const CFillAttr& behind,
                         BlipStoreWriter& blips) {
    CShapePropTable& table = shape.properties;
    CPictureFrame* picture = AsPictureFrame(&frame);
    // A plain rectangular picture becomes a picture frame with its own blip property. Any other
    // form has to carry the picture as its fill.
    const bool isFill = frame.m_nType != FrameType::rectangle || shape.shapeType != CPresetShape::kRectangle;
    uint32_t blip = !picture ? 0
                    : isFill ? AddFillPicture(*picture, blips, behind)
                             : WritePictureProperties(table, *picture, fill.opacity, blips);
    if (picture && !isFill) {
        shape.shapeType = CPresetShape::kPictureFrame;
        // The exchange clears the index, so that the picture is not used a second time as the fill
        // behind itself.
        if (blip != 0) table.addBlipId(Property::pib, std::exchange(blip, 0));
        const bool isDrawn = table.has(Property::pib) && !picture->getEncodedData();
        fill = isDrawn ? CFillAttr() : behind;  // the picture of a chart has it in it
    }
    // This comes after the picture has been dealt with, as the pattern may be that of the fill
    // behind it and needs the index for itself.
    if (fill.kind == FillKind::pattern && fill.isVisible()) blip = blips.addPattern(fill.pattern);
    WriteFillProperties(table, fill, blip, picture && picture->m_Tiles);
    if (picture && isFill && picture->m_Tiles)
        WriteTileSize(table, *picture->m_Tiles, picture->getEncodedData().span());
}

// Places inside the document start with #, followed by the name that their bookmark has in the
// file. Other targets are returned unchanged.
std::u16string AddressOf(const CWpDocument& document, const CHyperlink& link) {
    if (link.m_nLinkType == LinkType::documentTop) return u"#_top";
    const std::optional<std::u16string_view> place = getLinkedPlace(document, link);
    if (!place) return std::u16string(link.m_strTarget.view());
    return u'#' + std::u16string(word::BookmarkNames(*document.m_BookmarkList).inFile(*place));
}

void WriteGroupShapeProperties(CShapePropTable& table, const CWpDocument& document, const CFrame& frame) {
    WriteInsets(table, Property::dxWrapDistLeft, frame.m_rcWrapDist, kShapeWrapDistances);
    table.set(fBehindDocument, frame.m_bBehindText);
    if (!frame.m_bVisible) table.set(fHidden, true);
    if (!frame.m_strTag.isEmpty()) table.addText(Property::wzDescription, frame.m_strTag.view());
    const CField* field =
        frame.m_bHasHyperlink ? document.m_FieldList->findFrameHyperlink(frame.getId()) : nullptr;
    // The cast gives null both for a frame without a link and for a field of another class. Links
    // to memos are not written.
    if (const auto* link = dynamic_cast<const CHyperlink*>(field);
        link && link->m_nLinkType != LinkType::memo) {
        table.addComplex(Property::pihlShape, MakeShapeLink(AddressOf(document, *link)));
        table.set(fIsButton, true);
    }
}

void WriteFlips(Shape& shape, const CDrawObject& object) {
    // A line runs from the top left corner of its box unless it is mirrored.
    const auto* line = dynamic_cast<const CLineObject*>(&object);
    // The two conditions cancel each other: a line that runs from right to left gets the flag, but
    // not if its object is mirrored as well.
    if (object.m_bFlipH != (line && line->m_ptStart.x > line->m_ptEnd.x)) shape.flags |= Shape::kFlipH;
    if (object.m_bFlipV != (line && line->m_ptStart.y > line->m_ptEnd.y)) shape.flags |= Shape::kFlipV;
}

// Nothing for a picture without clear parts.
std::optional<ExportedPicture> DrawOnFill(const SharedBytes& encoded, const ImageAttributes& look,
                                          const CFillAttr& fill) {
    EngineBitmap pixels, filled;
    if (!pixels.decodeMemory(encoded.span(), {.attributes = &look}) || !pixels.mask()) return std::nullopt;
    // The picture may have two colours only.
    if (!filled.create(pixels.width(), pixels.height()))
        throw EngineError(kErrorOutOfMemory, "a picture on a fill");
    // The plain colour is the base for every kind of fill, and remains if the painter cannot be
    // attached. The picture has to be copied last, over the finished fill.
    filled.fill(fill.color);
    if (RasterPainter painter; fill.kind != FillKind::solid && painter.attachBitmap(&filled))
        FillRectShaded(fill, painter, VxRect(0, 0, filled.width(), filled.height()));
    filled.copyFrom(0, 0, pixels, 0, 0, pixels.width(), pixels.height());
    return PixelsToPngPicture(filled);
}

// The box around the members of a group, in their coordinates.
VxRect GetGroupRect(const CFrame& group) {
    // An empty group has no members to measure, so its own upright box is used.
    const CFrame* member = group.getChildren()->getFirst();
    if (!member) return GetUprightBox(group);
    // `box` is the result, made of the boxes as they are written. `seen` also takes in the frames
    // and the turned bounds of the members, and serves only for the comparison with the frame of
    // the group.
    VxRect box = GetFileBox(*member), seen = box;
    for (; member; member = member->getNextInList()) {
        if (member->getPrevInList()) box.unite(GetFileBox(*member));
        seen.unite(member->m_rcFrame);
        seen.unite(GetRotatedBounds(GetUprightBox(*member), member->getRotation()));
    }
    // A diagram in a text may be larger than its shapes. Of other groups, the file has the bounds before
    // members are turned: some readers stretch the members to fill the box.
    constexpr int32_t kRounding = 2;
    // The margin keeps rounding from counting as a difference: a frame that is 1 unit wider than
    // its members changes nothing, while one that is 50 wider enlarges the box.
    seen.inflate(kRounding, kRounding);
    if (group.m_pAnchorLine && group.getRotation() == 0 && !seen.contains(group.m_rcFrame))
        box.unite(group.m_rcFrame);
    return box;
}

}  // namespace

// Unlike WritePictureProperties, this draws the whole look into the pixels, crop included, because
// no picture attributes are written for a fill.
uint32_t AddFillPicture(CPictureFrame& frame, BlipStoreWriter& blips, const CFillAttr& behind) {
    const SharedBytes encoded = frame.getEncodedData();
    if (!encoded) return AddDrawnPicture(frame, blips);
    const ImageAttributes look = frame.getShownAttr();
    // The fill behind is drawn in only if it is fully opaque. Otherwise, or if the picture has no
    // clear parts, the steps below store the picture by itself.
    if (behind.isVisible() && behind.opacity == UINT8_MAX)
        if (const auto filled = DrawOnFill(encoded, look, behind)) return blips.add(filled->bytes.span());
    const auto drawn = look != ImageAttributes() ? DrawEffects(encoded, look) : std::nullopt;
    return blips.add(drawn ? drawn->bytes.span() : encoded.span());
}

bool HasShapeText(const CFrame& frame) {
    const CLine* first = frame.getFirstLine();
    // A single line with one character counts as empty. A second line is enough to count as text,
    // whatever it contains.
    return first && (first->getNextInList() || first->getCharCount() > 1);
}

// Outside slides, a frame without text can still qualify through its format.
bool TakesShapeText(const CWpDocument& document, const CFrame& frame) {
    // On a slide, the place for text matters before there is any.
    const bool isLine = frame.m_pShapeAttr && frame.m_pShapeAttr->isLine();
    return HasShapeText(frame) ||
           (document.m_bSlides ? frame.getFirstLine() && !isLine : hasFormatForText(frame));
}

VxRect GetFileBox(const CFrame& frame) {
    ShapePose pose = getPoseInGroup(frame);
    // The members may reach beyond the frame of the group. Their common box is therefore carried
    // through the same transform that takes the upright box of the group to its pose in the
    // parent.
    if (frame.getChildren())
        pose = GroupTransform(pose, ShapePose::ofBox(GetUprightBox(frame)), nullptr)
                   .apply(ShapePose::ofBox(GetGroupRect(frame)));
    // For a shape that lies on its side, the file has the box turned by a quarter: 200 by 100 is
    // written as 100 by 200.
    return IsSideways(pose.degrees) ? rotateBox90(pose.rect()) : pose.rect();
}

Shape BuildShapeProperties(const CWpDocument& document, CFrame& frame, BlipStoreWriter& blips) {
    Shape shape{.flags = Shape::kHaveAnchor};
    CShapePropTable& table = shape.properties;
    WriteGroupShapeProperties(table, document, frame);
    const int32_t angle = getPoseInGroup(frame).degrees;
    // Whole degrees in the upper part of a fixed-point number.
    if (angle != 0) table.addProperty(Property::rotation, angle * kFixedUnit);
    if (frame.getChildren()) {
        shape.flags |= Shape::kGroup;
        shape.groupRect = GetGroupRect(frame);
        // A group has no type, look or text of its own, so nothing below applies to it.
        return shape;
    }
    shape.flags |= Shape::kHaveSpt;

    const CDrawObject* object = frame.getDrawObject();
    const CPresetShape* preset = frame.m_pShapeAttr.get();
    const VxRect box(0, 0, frame.getWidth(), frame.getHeight());
    // The preset takes precedence over the class of the object. A frame with neither is a
    // rectangle, which lets a picture in it become a picture frame.
    shape.shapeType = preset   ? WritePresetGeometry(table, *preset, box)
                      : object ? WritePlainGeometry(table, *object, box)
                               : CPresetShape::kRectangle;
    if (object) WriteFlips(shape, *object);
    const CDrawAttr look = GetVisibleLook(frame);
    // If the fill of the object is itself a picture, there is nothing behind that picture to show
    // through.
    const bool hasFillBehind = object && object->m_Fill.kind != FillKind::picture;
    WritePictureAndFill(shape, frame, look.m_Fill, hasFillBehind ? object->m_Fill : CFillAttr(), blips);
    WriteLineProperties(table, look.m_Stroke);
    if (look.hasShadow()) WriteShadowProperties(table, *look.m_Shadow);
    if (preset) Write3DProperties(table, *preset);
    if (preset && preset->m_TextPath) WriteTextEffect(table, *preset->m_TextPath);
    // Text comes last because it may turn a rectangle into a text box. Done earlier, that would
    // make WritePictureAndFill take the picture of a plain frame for a fill.
    if (TakesShapeText(document, frame)) WriteTextBoxProperties(shape, frame);
    return shape;
}

void WriteShapeRecords(CStream& out, const Shape& shape) {
    constexpr uint8_t kGroupVersion = 1, kShapeVersion = 2;
    // Writes nothing without a rectangle, so the group record appears for groups and the anchor
    // for shapes that were given one.
    const auto writeRect = [&](RecordType type, uint8_t version, const std::optional<VxRect>& rect) {
        if (rect)
            WriteRecord(out, type, version, 0,
                        [&] { out << rect->left << rect->top << rect->right << rect->bottom; });
    };
    writeRect(kFSPGR, kGroupVersion, shape.groupRect);
    // The shape type is not part of the body but goes into the instance field of the record
    // header. For a group it stays at its initial value.
    WriteRecord(out, kFSP, kShapeVersion, static_cast<uint16_t>(shape.shapeType),
                [&] { out << shape.spid << shape.flags; });
    if (!shape.properties.entries().empty()) shape.properties.serialize(out);
    writeRect(kChildAnchor, 0, shape.childAnchor);
}

}  // namespace kx::art
