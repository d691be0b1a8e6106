/*
 * Turns the property table of an OfficeArt shape into the fill, line, effects, geometry and text
 * box of a slide's shape. readShapeProperties comes first: it merges in the properties of the
 * master shape and then replaces scheme references by plain colours, so the functions that take
 * the table need neither the master nor the scheme. Pictures for fills, lines and frames are
 * fetched from the document by the number in the table. Absent properties get their defaults where
 * they are read, and some of these depend on the shape's type.
 */
#include "engine/ppt/read/shape_looks.h"

#include <algorithm>
#include <bit>
#include <tuple>

#include "engine/common/stream/byte_writer.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/art/apply_geometry.h"
#include "engine/office/art/apply_looks.h"
#include "engine/office/art/shape_codes.h"
#include "engine/office/art/tile_size.h"
#include "engine/shape/geometry/fill_patterns.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::ppt {

namespace {

using art::Property;

constexpr int32_t kArc = 19;

void Inherit(const art::CShapePropTable& master, art::CShapePropTable& table) {
    for (const auto& [id, property] : master.entries()) {
        // A set of flags has their values in the low half and, in the high half, which of them are
        // given. The shape's given flags win and the master supplies the rest: own 0x00010000 and
        // master 0x00030003 make 0x00030002, where flag 0 is off by the shape and flag 1 is on by
        // the master.
        if (const std::optional<uint32_t> own = table.get(id); own && IsBooleanSet(id)) {
            const uint32_t given = *own >> 16;
            table.addProperty(id, (*own & (given | given << 16)) | (property.value & ~given));
        } else if (!table.has(id) && property.isComplex) {
            table.addComplex(id, property.data);
        } else if (!table.has(id)) {
            table.addProperty(id, property.value);
        }
    }
}

std::optional<uint32_t> SchemeColor(const ColorScheme& scheme, uint32_t reference) {
    constexpr uint32_t fSchemeIndex = 0x08000000, kFlags = 0xFF000000;
    // The top byte must be exactly 8, and the low byte is the index. In the default scheme
    // 0x08000004 becomes 0xE3E0BB. For other values the result is empty and the callers keep the
    // colour they have.
    if ((reference & kFlags) != fSchemeIndex) return {};
    return scheme.GetSchemeColor(reference & 0xFF);
}

void ResolveShadeColors(const ColorScheme& scheme, art::CShapePropTable& table) {
    art::PropertyArray colors = table.getArray(Property::fillShadeColors);
    // Each element is a colour and a second number, which is copied unchanged. An array with
    // elements of another size stays as it is.
    if (colors.elementSize != art::kShadeColorSize) return;
    ByteWriter resolved;
    for (size_t i = 0; i < colors.count; ++i) {
        const uint32_t color = colors.elements.u32();
        resolved.u32(SchemeColor(scheme, color).value_or(color)).u32(colors.elements.u32());
    }
    table.addArray(Property::fillShadeColors, art::kShadeColorSize, resolved.data());
}

void ResolveSchemeColors(const ColorScheme& scheme, art::CShapePropTable& table) {
    for (const Property id : {Property::fillColor, Property::fillBackColor, Property::lineColor,
                              Property::lineBackColor, Property::shadowColor, Property::shadowHighlight,
                              Property::c3DExtrusionColor, Property::pictureTransparent}) {
        // An absent colour counts as 0 here, which is no reference, so it stays absent and later
        // defaults still apply.
        if (const auto color = SchemeColor(scheme, table.get(id).value_or(0))) table.addProperty(id, *color);
    }
    ResolveShadeColors(scheme, table);
}

// The number for FillPattern; 0 for a picture that is not one of the patterns.
int32_t DetectPatternFill(const SharedBytes& blip) {
    const auto bits = CFillAttr::readPatternBits(blip.span(), CFillAttr::PatternRows::padded);
    constexpr int32_t kFirstIndex = 2;
    // The numbers of FillPattern start two places later than the index found: 5 becomes 4, while
    // 1, 0 and negative results become 0.
    return bits ? std::max(PatternIndexFromBits(*bits) + 1 - kFirstIndex, 0) : 0;
}

// Arcs and brackets have no fill by default.
bool IsFilledByDefault(int32_t type) { return type != kArc && !IsBracketType(type); }

// A pen has only one colour, so for a patterned line the two colours are mixed in the proportions of the
// pattern.
void ApplyLinePattern(const art::CShapePropTable& table, const PptSourceFile& document,
                      ShapeLineFormat& line) {
    constexpr uint32_t msolinePattern = 1;
    constexpr int32_t kBits = 64;
    if (!line.isVisible() || table.get(Property::lineType) != msolinePattern) return;
    const StoredBytes blip = document.readBlipData(table.get(Property::lineFillBlip).value_or(0));
    const int32_t pattern = DetectPatternFill(blip.read());
    const uint32_t back = table.get(Property::lineBackColor).value_or(kWhite);
    // A value above kWhite is not a plain colour and cannot be mixed, so the line keeps its own.
    if (pattern == 0 || back > kWhite) return;
    int32_t backBits = 0;
    // The cast limits the count to the eight bits of a row, also when its value is negative.
    for (const auto row : FillPattern(pattern)) backBits += std::popcount(static_cast<uint8_t>(row));
    const auto mixed = [&](uint8_t (*channel)(uint32_t)) {
        // Set bits stand for the back colour. With 16 of 64 set, a back channel of 255 and a line
        // channel of 0 give 255 * 16 / 64 = 63.
        return static_cast<uint8_t>((channel(back) * backBits + channel(line.color) * (kBits - backBits)) /
                                    kBits);
    };
    line.color = MakeColor(mixed(RedOf), mixed(GreenOf), mixed(BlueOf));
}

uint16_t TextEffectAlignment(size_t gtextAlign) {
    return gtextAlign < std::size(art::kEffectAlignments) ? art::kEffectAlignments[gtextAlign] : uint16_t{0};
}

TextEffectRecord ReadTextEffect(const art::CShapePropTable& table, uint32_t color) {
    constexpr double kUsualSize = 36;
    // An absent flag does not equal true, so it counts as off.
    const auto has = [&](art::Flag flag) -> uint8_t { return table.get(flag) == true; };
    return {.text = art::ReadEffectText(table),
            .faceName = table.getText(Property::gtextFont),
            .fontSize = ToInt(table.getFixed(Property::gtextSize).value_or(kUsualSize)),
            .alignment = TextEffectAlignment(table.get(Property::gtextAlign).value_or(1)),
            .styles = {has(art::gtextFBold), has(art::gtextFItalic), has(art::gtextFUnderline),
                       has(art::gtextFStrikethrough)},
            .color = color,
            .mode = has(art::gtextFVertical)};
}

}  // namespace

art::CShapePropTable readShapeProperties(const art::COfficeArtShape& shape,
                                         const art::COfficeArtShape* master, const ColorScheme& scheme) {
    art::CShapePropTable table = shape.properties;
    // Must precede the resolving, so that inherited references also become colours, and by the
    // scheme passed in rather than one of the master's.
    if (master) Inherit(master->properties, table);
    ResolveSchemeColors(scheme, table);
    return table;
}

ShapeFillFormat readFill(const art::CShapePropTable& table, int32_t shapeType,
                         const PptSourceFile& document) {
    if (!table.get(art::fFilled).value_or(IsFilledByDefault(shapeType))) return {};
    CFillAttr attr;
    art::ApplyFillProperties(table, shapeType, attr);
    // The blip matters just for pictures and patterns; other fills are complete at this point.
    if (attr.kind != FillKind::picture && attr.kind != FillKind::pattern) return {attr.toShapeFill()};

    const StoredBytes blip = document.readBlipData(table.get(Property::fillBlip).value_or(0));
    if (attr.kind == FillKind::pattern) {
        attr.pattern = DetectPatternFill(blip.read());
        // A blip that is not one of the known patterns leaves a solid fill.
        if (attr.pattern == 0) attr.kind = FillKind::solid;
        return {attr.toShapeFill()};
    }
    // A picture fill whose picture cannot be found counts as no fill.
    if (!blip) return {};
    const bool isTiled = table.get(Property::fillType) == art::msofillTexture;
    const std::optional<PictureTiles> tiles =
        isTiled ? std::optional(art::ReadTiles(table, blip.read().span())) : std::nullopt;
    return {{.type = isTiled ? ShapeFill::Type::texture : ShapeFill::Type::picture,
             .opacity = attr.opacity,
             .picture = {.tiles = tiles}},
            {blip}};
}

void convertShapeProperties(const art::CShapePropTable& table, const PptSourceFile& document,
                            SlideShape& shape) {
    constexpr uint32_t msofillBackground = 9;
    // Must stay ahead of the rest, because geometry, default fill and line go by the type set
    // here. A text effect keeps its type even with a picture.
    if (table.has(Property::pib) && !IsTextEffectShapeType(shape.type)) {
        shape.type = kPictureFrameType;
        shape.picture = {{art::ReadPictureAttributes(table)},
                         {document.readBlipData(*table.get(Property::pib))}};
    }
    // The ids of the adjust values are consecutive, so the index is added to the first.
    for (int index = 0; index < std::ssize(shape.adjusts.values); ++index)
        shape.adjusts.values[index] = table.getSigned(Property::adjustValue + index);
    if (!IsTextEffectShapeType(shape.type) && !shape.picture) {
        if (const auto geometry = art::ReadOwnGeometry(table, shape.type)) shape.geometry = geometry;
    }

    shape.fill = readFill(table, shape.type, document);
    shape.hasBackgroundFill =
        shape.fill.type != ShapeFill::Type::none && table.get(Property::fillType) == msofillBackground;
    // Serves just to gather line, shadow and 3D settings, which are then copied to the shape.
    CPresetShape looks;
    art::ApplyLineProperties(table, shape.type, looks.m_Stroke);
    art::ApplyShadowProperties(table, looks);
    art::Apply3DProperties(table, looks);
    shape.line = looks.m_Stroke;
    // Changes the colour of the line, so it must follow the assignment above.
    ApplyLinePattern(table, document, shape.line);
    if (looks.m_Shadow) shape.shadow = looks.m_Shadow->toShapeShadow();
    shape.object3D = looks.m_Object3D;
    shape.scene3D = looks.m_Scene3D;
    // Takes the colour of the fill for the text, so the fill must have been read.
    if (IsTextEffectShapeType(shape.type)) shape.textEffect = ReadTextEffect(table, shape.fill.color);
    shape.isVisible = table.get(art::fHidden) != true;
}

ShapeTextFormat readTextBox(const art::CShapePropTable& table) {
    using enum ShapeTextFormat::Anchor;
    using enum ShapeTextFormat::Flow;
    // Indexed by the stored value, with the centring of the block as second member: 4 is middle
    // and centred. The last four repeat top and bottom. A value beyond the table keeps the default
    // of ShapeTextFormat.
    constexpr std::pair<ShapeTextFormat::Anchor, bool> kAnchors[] = {
        {top, false},   {middle, false}, {bottom, false}, {top, true}, {middle, true},
        {bottom, true}, {top, false},    {bottom, false}, {top, true}, {bottom, true}};
    constexpr ShapeTextFormat::Flow kFlows[] = {horizontal, eastAsian, up, down, horizontal, eastAsian};
    constexpr uint32_t msowrapNone = 2;

    ShapeTextFormat text;
    int side = 0;
    // The order must match the four consecutive ids that begin with dxTextLeft. An absent inset
    // keeps its default.
    for (int32_t* inset : {&text.insets.left, &text.insets.top, &text.insets.right, &text.insets.bottom}) {
        if (const auto emu = table.getSigned(Property::dxTextLeft + side++))
            *inset = MulDivRound(*emu, 1, art::kEmuInTwip);
    }
    if (const size_t anchor = table.get(Property::anchorText).value_or(0); anchor < std::size(kAnchors))
        std::tie(text.anchor, text.isBlockCentred) = kAnchors[anchor];
    if (const size_t flow = table.get(Property::txflTextFlow).value_or(0); flow < std::size(kFlows))
        text.flow = kFlows[flow];
    // In quarter turns: 3 gives 270 degrees, and the remainder brings 5 back to 90.
    text.rotation = static_cast<int32_t>(table.get(Property::cdirFont).value_or(0) % 4) * 90;
    // Text also wraps when the property is absent.
    text.wraps = table.get(Property::WrapText) != msowrapNone;
    if (table.get(art::fFitShapeToText) == true) text.autofit = ShapeTextFormat::Autofit::growShape;
    return text;
}

}  // namespace kx::ppt
