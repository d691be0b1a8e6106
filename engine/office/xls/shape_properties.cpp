/*
 * Builds sheet shapes from the property table of a drawing object. createObject is the main path:
 * createKind chooses the class of the shape, then adjust values, fill, line, shadow and text
 * placement are filled in from the same table. Most properties are optional, and a missing one
 * generally leaves a default, which differs between pictures and other shapes. Colours go through
 * colorOf, and picture numbers through getPictureIndex, which translates them to indexes of the
 * workbook's pictures.
 */
#include "engine/office/xls/shape_properties.h"

#include "engine/image/bitmap/rgb.h"
#include "engine/office/art/apply_geometry.h"
#include "engine/office/art/apply_looks.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/art/tile_size.h"
#include "engine/office/common/gradient_direction.h"
#include "engine/office/storage/compound_stream_picture.h"
#include "engine/office/xls/shape_codes.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/shapes/freeform.h"
#include "engine/sheet/shapes/picture.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/shapes/wordart.h"
#include "engine/xwp/drawing/fill.h"

namespace kx::xls {

using namespace sheet;
using art::Property;

namespace {

constexpr uint32_t fSchemeIndex = 0x08000000;

// `otherwise` is already in twips and is returned unconverted. A stored 9525 EMU gives 15 twips.
int32_t TwipsOf(const art::CShapePropTable& table, Property id, int32_t otherwise) {
    const std::optional<int32_t> emu = table.getSigned(id);
    return emu ? MulDivRound(*emu, 1, art::kEmuInTwip) : otherwise;
}

void ReadTextEffect(const art::CShapePropTable& table, TextEffectRecord& effect) {
    effect.text = table.getText(Property::gtextUNICODE);
    effect.faceName = table.getText(Property::gtextFont);
    const uint32_t align = table.get(Property::gtextAlign).value_or(art::msoalignTextCenter);
    // A code outside the table leaves the alignment the effect already has.
    if (align < std::size(art::kEffectAlignments)) effect.alignment = art::kEffectAlignments[align];
    effect.mode = table.get(art::gtextFVertical) == true;
    // An empty optional compares as less than 1, so a missing size is rejected together with those
    // below 1, and the default stays.
    if (const auto size = table.getFixed(Property::gtextSize); size >= 1) effect.fontSize = ToInt(*size);
    effect.styles = {table.get(art::gtextFBold) == true, table.get(art::gtextFItalic) == true,
                     table.get(art::gtextFUnderline) == true, table.get(art::gtextFStrikethrough) == true};
}

}  // namespace

// A scheme index is an index of the palette. Those after its standard entries are system colours.
ColorValue ShapePropertyReader::colorOf(Property id) const {
    const auto indexIn = [&](Property color) -> std::optional<ColorValue> {
        const uint32_t value = m_table.get(color).value_or(0);
        // The flag alone is not enough: an index beyond the standard colours, such as a system
        // colour, is left to ResolveColor below.
        const bool isIndex = (value & fSchemeIndex) && IsStandardColor(RgbOf(value));
        return isIndex ? std::optional(RgbOf(value)) : std::nullopt;
    };
    // Returned as an index rather than as RGB, so that the colour stays tied to the palette.
    if (const auto index = indexIn(id)) return *index;

    // It may refer to another colour of the shape.
    art::CShapePropTable colors;
    // ResolveColor gets a small table of this colour and the three it may refer to. Palette
    // indexes among them are replaced by their actual colours first, because the palette belongs
    // to the workbook and is not passed on. Absent colours stay absent.
    for (const Property color : {id, Property::fillColor, Property::fillBackColor, Property::lineColor}) {
        if (const auto index = indexIn(color))
            colors.addProperty(color, m_workbook.palette.colorRef(*index));
        else if (m_table.has(color))
            colors.addProperty(color, *m_table.get(color));
    }
    // The drawing code and the sheet's model keep red and blue in opposite order.
    return ExplicitColor(SwapRedBlue(art::ResolveColor(colors, id)));
}

int32_t ShapePropertyReader::getPictureIndex(Property id) const {
    // Numbers count from 1, so 1 is m_pictures[0]. A missing number becomes 0 and gives -1, as
    // does one beyond the list.
    const size_t number = m_table.get(id).value_or(0);
    return number >= 1 && number <= m_pictures.size() ? m_pictures[number - 1] : -1;
}

// ---- Fill and line

// An unknown pattern is replaced by its colour. A chart has the bitmap itself in place of its number.
void ShapePropertyReader::readPattern(xlsFillAttr& fill) const {
    const xlsBlip* stored = m_workbook.getBlip(getPictureIndex(Property::fillBlip));
    CMemStream record(m_table.getData(Property::fillBlip));
    // Kept in a variable because the search below works on a span of its bytes.
    const HeapBlock own = ReadPictureRecord(record, 0);
    const int32_t pattern = CFillAttr::findPatternInPicture(stored ? stored->loadData().span() : own.span(),
                                                            CFillAttr::PatternRows::padded);
    // The fill stays solid in the foreground colour that fillAttributes has set.
    if (pattern < 0) return;
    fill.kind = xlsFillAttr::kFirstPattern + pattern;
    fill.swapPatternColors();
}

void ShapePropertyReader::readShade(xlsFillAttr& fill, uint32_t fillType) const {
    const int32_t focus = m_table.getSigned(Property::fillFocus).value_or(0);
    // Rounds the focus to the nearest of 0, 50 and 100 regardless of sign: -90 is forward, 60 is
    // there and back, 20 is neither.
    const bool isForward = std::abs(focus) > 75, isThereAndBack = !isForward && std::abs(focus) > 25;
    if (fillType == art::msofillShadeCenter || fillType == art::msofillShadeShape) {
        const double x = m_table.getFixed(Property::fillToLeft).value_or(0);
        const double y = m_table.getFixed(Property::fillToTop).value_or(0);
        // A target point strictly between the left and right edges means a shade from the centre.
        // At an edge it is a shade from a corner.
        if (x > 0 && x < 1) return fill.setGradient(GradientType::centre, isForward ? 1 : 2);
        if (!isForward) std::swap(fill.foreColor, fill.backColor);
        // The corners are numbered 1 to 4, by column and then by row: x = 1 and y = 0 gives 2, x =
        // 1 and y = 1 gives 4.
        return fill.setGradient(GradientType::corner, 1 + (x > 0) + 2 * (y > 0));
    }
    const auto direction = GradientDirection::nearest(m_table.getFixed(Property::fillAngle).value_or(0));
    // Relies on nearest returning one of the angles in kLinearShades, since the result is used
    // unchecked. Another angle there would need its own row in the table.
    const LinearShade* shade = std::ranges::find(kLinearShades, direction.angle, &LinearShade::angle);
    // A reversed direction is made up for by exchanging 100 and 0. Shades there and back keep the
    // sign of their focus instead.
    const int32_t usual = isThereAndBack                      ? (focus < 0 ? -50 : 50)
                          : isForward != direction.isReversed ? 100
                                                              : 0;
    // Each row of the table holds all four focuses, so the search succeeds. At angle 0, a focus of
    // -40 counts as -50, the fourth entry, and gives variant 4.
    fill.setGradient(static_cast<GradientType>(1 + (shade - kLinearShades)),
                     1 + static_cast<int32_t>(std::ranges::find(shade->focuses, usual) - shade->focuses));
}

void ShapePropertyReader::fillAttributes(xlsFillAttr& fill) const {
    // Set first because readPattern and readShade work on these two colours, and because fill
    // types not handled below remain solid.
    fill.set(xlsFillAttr::kSolid, colorOf(Property::fillColor), colorOf(Property::fillBackColor));
    const uint32_t type = m_table.get(Property::fillType).value_or(art::msofillSolid);
    // Only an explicit false removes the fill; a missing flag counts as filled.
    if (m_table.get(art::fFilled) == false) {
        fill.kind = xlsFillAttr::kNone;
    } else if (type == art::msofillPattern) {
        readPattern(fill);
    } else if (type == art::msofillTexture || type == art::msofillPicture) {
        fill.kind = type == art::msofillTexture ? xlsFillAttr::kTiledPicture : xlsFillAttr::kStretchedPicture;
        fill.pictureIndex = getPictureIndex(Property::fillBlip);
        // Only textures need the picture's data, to work out the size of their tiles. A stretched
        // picture needs just its index.
        xlsBlip* picture = type == art::msofillTexture ? m_workbook.getBlip(fill.pictureIndex) : nullptr;
        const SharedBytes file = picture ? picture->loadData() : SharedBytes();
        if (file) fill.tiles = art::ReadTiles(m_table, file.span());
    } else if (type >= art::msofillShade && type <= art::msofillShadeTitle) {
        readShade(fill, type);
    }
}

void ShapePropertyReader::lineAttributes(xlsLineAttr& line) const {
    // In twips: 0.75 points if no width is stored, and at most 22 inches.
    constexpr int32_t kUsualWidth = 15, kWidest = 31680;
    const uint32_t dashing = m_table.get(Property::lineDashing).value_or(0);
    const int32_t style = dashing < std::size(art::kDashStyles) ? art::kDashStyles[dashing] : int{kPenSolid};
    line.set(m_table.get(art::fLine) == false ? kPenNone : style, colorOf(Property::lineColor),
             std::clamp(TwipsOf(m_table, Property::lineWidth, kUsualWidth), 0, kWidest));
    // The size of the table stands for a missing value, so that missing and unknown joins both
    // fail the test below and become round.
    const uint32_t join = m_table.get(Property::lineJoinStyle).value_or(std::size(art::kLineJoins));
    line.strokeStyle = join < std::size(art::kLineJoins) ? art::kLineJoins[join] : LineJoin::round;
    line.startArrow = art::ReadArrowhead(m_table, art::kStartArrow);
    line.endArrow = art::ReadArrowhead(m_table, art::kEndArrow);
}

xlsShadow ShapePropertyReader::readShadow() const {
    xlsShadow shadow;
    const auto raw = [&](Property id, int32_t otherwise = 0) {
        return m_table.getSigned(id).value_or(otherwise);
    };
    // Kinds beyond emboss, the last one known here, are treated as emboss.
    shadow.kind = std::min(static_cast<xlsShadow::Kind>(raw(Property::shadowType)), xlsShadow::Kind::emboss);
    shadow.color = colorOf(Property::shadowColor);
    if (m_table.has(Property::shadowHighlight)) shadow.highlightColor = colorOf(Property::shadowHighlight);
    shadow.opacity = m_table.getOpacity(Property::shadowOpacity);
    shadow.blur = std::max(TwipsOf(m_table, Property::shadowSoftness, 0), 0);
    // Without stored offsets the first one keeps the default of xlsShadow, while the second
    // becomes 0.
    shadow.offset = {TwipsOf(m_table, Property::shadowOffsetX, shadow.offset.x),
                     TwipsOf(m_table, Property::shadowOffsetY, shadow.offset.y)};
    shadow.secondOffset = {TwipsOf(m_table, Property::shadowSecondOffsetX, 0),
                           TwipsOf(m_table, Property::shadowSecondOffsetY, 0)};
    // The property ids follow one another from shadowScaleXToX in the order of `scale`. An entry
    // without a property keeps its default.
    for (int index = 0; int32_t & scale : shadow.scale)
        scale = raw(Property::shadowScaleXToX + index++, scale);
    shadow.perspective = {raw(Property::shadowPerspectiveX), raw(Property::shadowPerspectiveY)};
    shadow.origin = {raw(Property::shadowOriginX), raw(Property::shadowOriginY)};
    return shadow;
}

void ShapePropertyReader::readTextPlace(ShapeText& text) const {
    constexpr uint32_t msowrapNone = 2;
    ShapeText::Insets& insets = text.insets;
    // The ids from dxTextLeft on are consecutive, so this list must keep the order left, top,
    // right, bottom.
    for (int side = 0; int32_t * inset : {&insets.left, &insets.top, &insets.right, &insets.bottom})
        *inset = TwipsOf(m_table, Property::dxTextLeft + side++, *inset);
    // Comes after the loop because automatic margins override stored insets.
    if (m_table.get(art::fAutoTextMargin) == true) insets = kAutomaticInsets;
    // A missing property also differs from msowrapNone, so text wraps by default.
    text.wrap = m_table.get(Property::WrapText) != msowrapNone;
}

// ---- The object

void ShapePropertyReader::readIdentity(ShapeProperties& object) const {
    object.name = RefString(m_table.getText(Property::wzName));
    object.altText = RefString(m_table.getText(Property::wzDescription));
    object.visible = m_table.get(art::fHidden) != true;
}

std::unique_ptr<xlsShapeBase> ShapePropertyReader::createKind(int32_t shapeType, xlsSheet& sheet) const {
    // Any type with a picture property becomes a picture, so this test comes before those of the
    // type.
    if (shapeType == kPictureShape || m_table.has(Property::pib)) {
        auto picture = std::make_unique<xlsShapeImage>(sheet);
        picture->pictureIndex = getPictureIndex(Property::pib);
        picture->pictureName = RefString(m_table.getText(Property::pibName));
        picture->look = art::ReadPictureAttributes(m_table);
        // A picture that cannot be found yields no shape, and createObject then returns null as
        // well.
        return picture->pictureIndex < 0 ? nullptr : std::move(picture);
    }
    if (IsTextEffectShapeType(shapeType)) {
        auto wordArt = std::make_unique<xlsShapeWordArt>(sheet, shapeType);
        ReadTextEffect(m_table, wordArt->effect);
        return wordArt;
    }
    std::unique_ptr<xlsShapeBase> preset = ShapeFactory(shapeType, sheet);
    // The vertices that files have for a preset are calculated from its adjust values, and are not needed.
    const bool followsAdjusts = m_table.has(Property::pGuides) || shapeType == kArcShape;
    const std::shared_ptr<const CustomGeometry> geometry = art::ReadCustomGeometry(m_table);
    // Without custom geometry the preset is returned, even if it is null. With it, only a preset
    // that follows its adjust values is kept.
    if (!geometry || (preset && followsAdjusts)) return preset;
    // The freeform keeps the type of the preset it replaces, and is a plain freeform if there was
    // none.
    auto freeform = std::make_unique<xlsShapeScribble>(sheet, preset ? shapeType : kFreeformShape);
    freeform->geometry = geometry;
    return freeform;
}

std::unique_ptr<xlsShapeBase> ShapePropertyReader::createObject(int32_t shapeType, xlsSheet& sheet) const {
    std::unique_ptr<xlsShapeBase> object = createKind(shapeType, sheet);
    if (!object) return nullptr;
    // The adjust properties have consecutive ids. Missing ones stay empty rather than 0, so they
    // can be told from a stored 0.
    for (int index = 0; std::optional<int32_t> & value : object->adjusts.values)
        value = m_table.getSigned(Property::adjustValue + index++);

    // Pictures have no fill and line by default.
    const bool isPicture = object->kind == kPictureShape;
    // The default depends on the object created, not on shapeType, since createKind can make a
    // picture from other types. Lines are never filled, even with the flag set.
    if (m_table.get(art::fFilled).value_or(!isPicture) && !IsLineType(shapeType))
        fillAttributes(object->fill);
    else
        object->fill.setFillKind(xlsFillAttr::kNone);
    // A picture gets a line only if the flag is explicitly true. Other shapes go through
    // lineAttributes in any case, which turns a false flag into kPenNone.
    if (!isPicture || m_table.get(art::fLine) == true) lineAttributes(object->line);
    object->opacity = m_table.getOpacity(Property::fillOpacity);
    // Stored styles are one lower than LineKind, so the limit lets through those up to the one
    // that becomes `triple`. Others leave the default.
    if (const auto style = m_table.get(Property::lineStyle); style && *style < uint32_t(LineKind::triple))
        object->lineKind = static_cast<LineKind>(*style + 1);
    if (m_table.get(art::fShadow) == true) object->shadow = readShadow();
    readTextPlace(object->text);
    return object;
}

}  // namespace kx::xls
