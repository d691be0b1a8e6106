/*
 * Turns a drawing object into a shape type, an object type and a property table, all within the
 * constructor, so the caller reads finished members. The object is first converted to a ShapeItem,
 * whose fill, line and geometry are then written in turn. Pictures go to the shared blip store,
 * and the table refers to them by number. A picture cut to a shape replaces the shape type and the
 * geometry, so the outline must be written last. A chart gets only its name, description,
 * visibility and link.
 */
#include "engine/office/xls_writer/shape_writer.h"

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/art/build_geometry.h"
#include "engine/office/art/build_looks.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/art/tile_size.h"
#include "engine/office/xls/shape_codes.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/shape/preset/preset_dispatch.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_draw.h"
#include "engine/sheet/shapes/wordart.h"

namespace kx::xls {

using namespace sheet;
using art::Property;

namespace {

constexpr int32_t msosptNotPrimitive = 0;

// The format measures in EMU, 635 to a twip, so 144 twips, a tenth of an inch, become 91440.
void AddTwips(art::CShapePropTable& table, Property id, int32_t twips) {
    table.addProperty(id, MulDivRound(twips, art::kEmuInTwip, 1));
}

void AddText(art::CShapePropTable& table, Property id, std::u16string_view text) {
    if (!text.empty()) table.addText(id, text);
}

void WriteTextEffect(art::CShapePropTable& table, const TextEffectRecord& effect) {
    constexpr uint32_t kKernedAndFitted = 0xFFFF5700;
    AddText(table, Property::gtextUNICODE, effect.text);
    AddText(table, Property::gtextFont, effect.faceName);
    // The mask keeps the index within 0 to 3: an alignment of 5 picks entry 1.
    table.addProperty(Property::gtextAlign, art::kGeoTextAlignments[effect.alignment & 3]);
    table.addProperty(Property::gtextSize, MulDivRound(effect.fontSize, art::kFixedUnit, 1));
    table.addProperty(Property::gtextBooleans, kKernedAndFitted);
    // These flags are bits of gtextBooleans, so they are set after its constant value is added.
    // The list must keep the order of effect.styles.
    for (size_t index = 0; const art::Flag style : {art::gtextFBold, art::gtextFItalic, art::gtextFUnderline,
                                                    art::gtextFStrikethrough})
        table.set(style, effect.styles[index++] != 0);
    table.set(art::gtextFVertical, effect.mode != 0);
}

// The text of a shape with an explicit outline is in its whole frame, so the insets include the distance to
// the text rectangle.
ShapeText::Insets InsetsInFrame(ShapeText::Insets insets, const ShapeGeometry& geometry) {
    const ShapeRect& room = geometry.outline().text;
    const auto widen = [](int32_t& inset, double by, double side) {
        // In a frame 1000 wide with a text rectangle from 100 to 850, insets of 20 become 120 on
        // the left and 170 on the right. The clamp keeps a rectangle that reaches outside the
        // frame from reducing an inset.
        inset = ToInt(inset + std::clamp(by, 0.0, side));
    };
    widen(insets.left, room.left, geometry.width());
    widen(insets.top, room.top, geometry.height());
    widen(insets.right, geometry.width() - room.right, geometry.width());
    widen(insets.bottom, geometry.height() - room.bottom, geometry.height());
    return insets;
}

}  // namespace

// Kinds up to kTextBoxShape serve directly as type numbers of the format. Any other kind starts as
// msosptNotPrimitive, for which writeOutline writes the points of the outline.
ShapePropertyWriter::ShapePropertyWriter(const xlsShapeBase& object, art::BlipStoreWriter& pictures)
    : shapeType(object.kind <= kTextBoxShape ? object.kind : msosptNotPrimitive),
      objectType(object.getObjType()),
      m_object(object),
      m_pictures(pictures) {
    AddText(table, Property::wzName, object.name.view());
    AddText(table, Property::wzDescription, object.altText.view());
    table.set(art::fHidden, !object.visible);
    if (object.link.kind != xlsHyperlink::kUnknown)
        table.addComplex(Property::pihlShape, HyperlinkObjectOf(object.link).data());
    // The link object does not contain its tooltip, so that has a property of its own.
    AddText(table, kLinkTip, object.link.tooltip.view());
    if (object.kind == kChartShape) return;

    ShapeItem item = toShapeItem(object, object.frameToSave());
    if (item.rotation != 0) table.addProperty(Property::rotation, item.rotation * art::kFixedUnit);
    writeOfficeArtFillProps(item.fill);
    art::WriteLineProperties(table, item.line);
    if (object.shadow) writeOfficeArtShadowProps(*object.shadow);
    if (object.hasText()) writeTextPlace(object.text, item.geometry);

    if (const auto* picture = dynamic_cast<const xlsShapeImage*>(&object)) {
        writePicture(*picture, item);
    } else if (const auto* wordArt = dynamic_cast<const xlsShapeWordArt*>(&object)) {
        WriteTextEffect(table, wordArt->effect);
    }
    writeOutline(item.geometry);
}

uint32_t ShapePropertyWriter::writeBlip(int32_t pictureIndex) {
    xlsBlip* blip = m_object.sheet().workbook().getBlip(pictureIndex);
    const uint32_t number = blip ? m_pictures.add(blip->loadData().span()) : 0;
    // A missing blip also gives 0 but does not count as incomplete; only one that the store gave
    // no number does.
    isIncomplete |= blip && number == 0;
    return number;
}

uint32_t ShapePropertyWriter::writeBlip(int32_t pictureIndex, const ImageAttributes& effects) {
    xlsBlip* blip = m_object.sheet().workbook().getBlip(pictureIndex);
    EngineBitmap drawn;
    // The tests run in this order so that a null blip is not read and a picture without effects is
    // not decoded. One that cannot be decoded is stored as it is, without its effects, rather than
    // lost.
    if (effects == ImageAttributes() || !blip ||
        !drawn.decodeMemory(blip->loadData().span(), {.attributes = &effects}))
        return writeBlip(pictureIndex);
    return m_pictures.add(drawn.encodeToBuffer(kFormatPng).span());
}

// One that is cut to a shape becomes the fill of that shape.
void ShapePropertyWriter::writePicture(const xlsShapeImage& picture, ShapeItem& item) {
    if (picture.form != kPictureShape) {
        shapeType = picture.form <= kTextBoxShape ? picture.form : msosptNotPrimitive;
        objectType = ObjectType::drawing;
        item.geometry = picture.buildForm(item.box.width(), item.box.height());
        table.set(art::fFilled, true);
        table.addProperty(Property::fillType, art::msofillPicture);
        // This path writes no picture attributes, so the whole look, including the crop, is drawn
        // into the stored picture.
        return table.addBlipId(Property::fillBlip, writeBlip(picture.pictureIndex, picture.look));
    }
    ImageAttributes look = picture.look, drawn;
    if (art::HasDrawnEffects(look)) {
        // The crop is taken out first and stays a property, while the other effects move to drawn.
        // If it stayed in both, the picture would be cropped twice. Without drawn effects, drawn
        // keeps its defaults and the original picture is stored.
        const ImageCrop crop = std::exchange(look.crop, {});
        drawn = std::exchange(look, {.crop = crop});
    }
    table.addBlipId(Property::pib, writeBlip(picture.pictureIndex, drawn));
    AddText(table, Property::pibName, picture.pictureName.view());
    art::WritePictureAttributes(table, look);
}

void AddOpacity(art::CShapePropTable& table, Property id, uint8_t opacity) {
    // Full opacity is the default of the format and is left out. An opacity of 128 becomes 128 *
    // 65536 / 255 = 32896, about half of the fixed-point unit.
    if (opacity != UINT8_MAX) table.addProperty(id, opacity * art::kFixedUnit / UINT8_MAX);
}

void WriteShade(art::CShapePropTable& table, const ShapeFill& fill) {
    constexpr uint32_t kForward = 100;
    AddOpacity(table, Property::fillBackOpacity, fill.opacity);  // of its second colour
    const auto type = GradientType{fill.gradientType};
    // Variants count from 1 in the model and from 0 here; one out of range takes the nearest.
    const size_t variant = std::clamp<size_t>(fill.gradientVariant, 1, 4) - 1;
    if (type <= GradientType::diagonalUp) {
        // Linear types are numbered from 1, so a gradient fill must not arrive here with type 0.
        const LinearShade& shade = kLinearShades[fill.gradientType - 1];
        table.addProperty(Property::fillType, art::msofillShadeScale);
        table.addProperty(Property::fillAngle, shade.angle * art::kFixedUnit);
        return table.addProperty(Property::fillFocus, shade.focuses[variant]);
    }
    const bool isCorner = type == GradientType::corner;
    // For a corner, the low bit of the variant picks the side and the high bit the top or bottom:
    // gradientVariant 3 gives variant 2, so x is 0 and y is one unit, the lower left corner. Other
    // shades start from the middle.
    const uint32_t x = isCorner ? variant % 2 * art::kFixedUnit : art::kFixedUnit / 2;
    const uint32_t y = isCorner ? variant / 2 * art::kFixedUnit : art::kFixedUnit / 2;
    table.addProperty(Property::fillType, isCorner ? art::msofillShadeCenter : art::msofillShadeShape);
    table.addProperty(Property::fillFocus, isCorner || variant == 0 ? kForward : 0);
    // Left equals right and top equals bottom, so the shade starts from a point. The list follows
    // the numbering of the four properties.
    for (int side = 0; const uint32_t place : {x, y, x, y})
        table.addProperty(Property::fillToLeft + side++, place);
}

void ShapePropertyWriter::writeOfficeArtFillProps(const ShapeFill& fill) {
    using Type = ShapeFill::Type;
    // The flag is also written for a shape without fill, because the format takes a shape as
    // filled by default.
    table.set(art::fFilled, fill.type != Type::none);
    if (fill.type == Type::none) return;
    table.addProperty(Property::fillColor, fill.color);
    if (fill.backColor != kNoColor) table.addProperty(Property::fillBackColor, fill.backColor);
    AddOpacity(table, Property::fillOpacity, fill.opacity);
    if (fill.type == Type::gradient) {
        WriteShade(table, fill);
    } else if (fill.type == Type::pattern) {
        table.addProperty(Property::fillType, art::msofillPattern);
        table.addBlipId(Property::fillBlip, m_pictures.addPattern(fill.pattern));
    } else if (fill.type != Type::solid) {
        table.addProperty(Property::fillType, fill.picture.tiles ? art::msofillTexture : art::msofillPicture);
        // The blip index is read from the object's own fill, not from the converted one. A picture
        // used as a texture also needs its bytes below, to work out the size of a tile.
        table.addBlipId(Property::fillBlip, writeBlip(m_object.fill.pictureIndex));
        xlsBlip* picture = m_object.sheet().workbook().getBlip(m_object.fill.pictureIndex);
        if (picture && fill.picture.tiles)
            art::WriteTileSize(table, *fill.picture.tiles, picture->loadData().span());
    }
}

void ShapePropertyWriter::writeOfficeArtShadowProps(const xlsShadow& shadow) {
    table.set(art::fShadow, true);
    table.addProperty(Property::shadowType, static_cast<uint32_t>(shadow.kind));
    const xlsPalette& palette = m_object.sheet().workbook().palette;
    // The format has red in the lowest byte: 0xFF8000 from the palette is written as 0x0080FF.
    table.addProperty(Property::shadowColor, SwapRedBlue(palette.rgbOf(shadow.color)));
    if (shadow.highlightColor)
        table.addProperty(Property::shadowHighlight, SwapRedBlue(palette.rgbOf(*shadow.highlightColor)));
    AddOpacity(table, Property::shadowOpacity, shadow.opacity);
    if (shadow.blur > 0) AddTwips(table, Property::shadowSoftness, shadow.blur);
    // The four offsets are consecutive properties, so this order must not change.
    for (int index = 0; const int32_t twips :
                        {shadow.offset.x, shadow.offset.y, shadow.secondOffset.x, shadow.secondOffset.y})
        AddTwips(table, Property::shadowOffsetX + index++, twips);
    // Only a rich shadow has the matrix, perspective and origin below, and these are written
    // without conversion.
    if (shadow.kind != xlsShadow::Kind::rich) return;
    for (int index = 0; const int32_t scale : shadow.scale)
        table.addProperty(Property::shadowScaleXToX + index++, scale);
    table.addProperty(Property::shadowPerspectiveX, shadow.perspective.x);
    table.addProperty(Property::shadowPerspectiveY, shadow.perspective.y);
    table.addProperty(Property::shadowOriginX, shadow.origin.x);
    table.addProperty(Property::shadowOriginY, shadow.origin.y);
}

void ShapePropertyWriter::writeOutline(const ShapeGeometry& geometry) {
    const std::optional<ShapeAdjusts> adjusts =
        FindBinaryAdjusts(shapeType, geometry.width(), geometry.height(), m_object.adjusts);
    // A preset shape is stored by its type and adjust values alone. Without adjusts for that type,
    // or with a geometry that is not a preset, the points are written instead.
    if (!adjusts || !geometry.isPreset() || shapeType == msosptNotPrimitive) {
        size_t vertexCount = 0;
        for (const OutlinePath& path : geometry.outline().paths) vertexCount += path.points.size();
        // The count of vertices has 16 bits, so an outline of more than 65535 points is reported
        // as incomplete.
        isIncomplete |= vertexCount > UINT16_MAX;
        // For msosptNotPrimitive, the insets already include the distance to this rectangle, and
        // writing it too would count that twice.
        if (shapeType != msosptNotPrimitive) art::WriteTextRectangle(table, geometry.outline().text);
        return art::WriteCustomGeometry(table, geometry.outline(), geometry.width(), geometry.height());
    }
    for (int index = 0; const std::optional<int32_t>& value : adjusts->values) {
        if (value) table.addProperty(Property::adjustValue + index, *value);
        // The index also advances past an absent value, so each value keeps its place: with the
        // second absent, the third still goes to adjustValue + 2.
        ++index;
    }
}

void ShapePropertyWriter::writeTextPlace(const ShapeText& text, const ShapeGeometry& geometry) {
    constexpr uint32_t msowrapNone = 2;
    const ShapeText::Insets insets =
        shapeType == msosptNotPrimitive ? InsetsInFrame(text.insets, geometry) : text.insets;
    const auto [left, top, right, bottom] = insets;
    table.addProperty(Property::lTxid, 0);
    // The comparison uses the widened insets, so automatic margins are kept only if the text
    // rectangle added nothing to them.
    table.set(art::fAutoTextMargin, insets == kAutomaticInsets);
    for (int side = 0; const int32_t twips : {left, top, right, bottom})
        AddTwips(table, Property::dxTextLeft + side++, twips);
    // Wrapping is the default of the format, so only its absence is written.
    if (!text.wrap) table.addProperty(Property::WrapText, msowrapNone);
}

}  // namespace kx::xls
