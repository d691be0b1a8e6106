/*
 * Translates fills, lines, shadows, 3-D effects and picture attributes into entries of a property
 * table. Fractions, angles and opacities become fixed-point numbers, and enumerations become their
 * index in the code tables of shape_codes.h. Values that a reader assumes anyway are often left
 * out: records with many members are compared with a default record, and full opacity is skipped.
 * Fills need the index of their blip beforehand, so the picture has to be stored first.
 */
#include "engine/office/art/build_looks.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/stream/byte_writer.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/office/art/shape_codes.h"
#include "engine/paint/gradient_rings.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::art {

namespace {

uint32_t ToFixed(double value) { return static_cast<uint32_t>(ToInt(RoundHalfAwayD(value * kFixedUnit))); }

// An opacity of 128 is written as 128 / 255 of kFixedUnit, and 255 writes nothing.
void WriteOpacity(CShapePropTable& table, Property id, uint8_t opacity) {
    if (opacity != UINT8_MAX) table.addProperty(id, ToFixed(opacity / 255.0));
}

// 0 for a value that is not in the table.
template <typename Value, size_t count>
uint32_t IndexIn(const Value (&codes)[count], Value value) {
    // For a missing value the search ends at count, and the remainder turns that into 0.
    return static_cast<uint32_t>(std::ranges::find(codes, value) - codes) % count;
}

// The styles form ranges that are tested from the highest down: shapes around the centre, then
// corners, then linear ones. The order of the tests matters, as each has a lower bound alone.
void WriteGradientFill(CShapePropTable& table, int32_t style) {
    const auto setCentre = [&](uint32_t x, uint32_t y) {
        for (Property id : {Property::fillToLeft, Property::fillToRight}) table.addProperty(id, x);
        for (Property id : {Property::fillToTop, Property::fillToBottom}) table.addProperty(id, y);
    };
    if (style >= kGradientToCentre) {
        table.addProperty(Property::fillType, msofillShadeShape);
        table.addProperty(Property::fillFocus, style == kGradientFromCentre ? 100 : 0);
        setCentre(kFixedUnit / 2, kFixedUnit / 2);
    } else if (style >= kGradientFromCorner) {
        table.addProperty(Property::fillType, msofillShadeCenter);
        // The lowest two bits of the style choose the corner: 1 is the right side, 2 the bottom,
        // and both together the bottom right corner.
        setCentre(style & 1 ? kFixedUnit : 0, style & 2 ? kFixedUnit : 0);
    } else {
        table.addProperty(Property::fillType, msofillShade);
        for (const LinearGradient& linear : kLinearGradients) {
            // Each linear gradient covers several styles of one angle. The position of the style
            // in that list selects its focus.
            if (std::ranges::count(linear.styles, style) == 0) continue;
            table.addProperty(Property::fillAngle, ToFixed(linear.angle));
            table.addProperty(Property::fillFocus, LinearGradient::kFocuses[IndexIn(linear.styles, style)]);
        }
    }
}

// Readers take the second colour for opaque unless its opacity is given.
void WriteGradientStops(CShapePropTable& table, const CFillAttr& fill) {
    WriteOpacity(table, Property::fillBackOpacity, fill.opacity);
    if (fill.stops.empty()) return;
    ByteWriter colors;
    for (const ColorStop& stop : fill.stops) colors.u32(RgbOf(stop.color)).u32(ToFixed(stop.position));
    table.addArray(Property::fillShadeColors, kShadeColorSize, colors.data());
    // Opacities are written for the two ends of the gradient, not for the stops between them. Each
    // is multiplied by that of the whole fill: 128 in a fill of 128 gives 128 * 128 / 65,025,
    // about 0.25.
    const uint8_t first = fill.stops.front().opacity, last = fill.stops.back().opacity;
    if (first == UINT8_MAX && last == UINT8_MAX) return;
    for (const auto& [id, opacity] :
         {std::pair(Property::fillOpacity, first), {Property::fillBackOpacity, last}})
        table.addProperty(id, ToFixed(opacity * fill.opacity / (255.0 * 255)));
}

void WriteArrowhead(CShapePropTable& table, const ArrowProperties& ids, const Arrowhead& arrow) {
    if (!arrow) return;
    table.addProperty(ids.type, IndexIn(kArrowheads, arrow.type));
    // The size counts from 1 through a 3 by 3 grid, with the length running fastest. Size 6 gives
    // (6 - 1) / 3 = 1 for the width and (6 - 1) % 3 = 2 for the length.
    table.addProperty(ids.width, (arrow.size - 1) / 3 % 3);
    table.addProperty(ids.length, (arrow.size - 1) % 3);
    table.set(fArrowheadsOK, true);
}

// Writes the members of a record (shape_codes.h) that differ from their defaults.
template <typename Record, typename VisitRecord>
void WriteChanges(CShapePropTable& table, const Record& record, VisitRecord visitRecord) {
    // Collects a record in a table of its own. The comparison below then works on the converted
    // numbers, so a difference that is lost in the rounding to fixed point is not written.
    const auto collect = [&](const Record& from) {
        CShapePropTable all;
        visitRecord(from, [&]<typename T>(Property id, const T& member) {
            if constexpr (std::is_floating_point_v<T>)
                all.addProperty(id, ToFixed(member));
            else
                all.addProperty(id, static_cast<uint32_t>(member));
        });
        return all;
    };
    const CShapePropTable own = collect(record), standard = collect(Record());
    for (const auto& [id, entry] : own.entries())
        if (standard.get(id) != entry.value) table.addProperty(id, entry.value);
}

}  // namespace

// Crop, brightness, contrast, the transparent colour, greyscale and black and white are not
// tested, because WritePictureAttributes has properties for them.
bool HasDrawnEffects(const ImageAttributes& look) {
    return look.transparency != 0 || look.blurRadius != 0 || look.invert || look.washout || look.sepia ||
           look.tintColor != 0 || look.lightenColor != 0;
}

void WriteFillProperties(CShapePropTable& table, const CFillAttr& fill, uint32_t blip, bool isTiled) {
    // A picture fill depends on its blip alone: if the picture could not be stored, the shape is
    // marked as not filled and gets no colours either.
    const bool isFilled = fill.kind == FillKind::picture ? blip != 0 : fill.isVisible();
    table.set(fFilled, isFilled);
    if (!isFilled) return;
    table.addProperty(Property::fillColor, RgbOf(fill.color));
    table.addProperty(Property::fillBackColor, RgbOf(fill.backColor));
    WriteOpacity(table, Property::fillOpacity, fill.opacity);
    if (fill.kind == FillKind::gradient) {
        WriteGradientFill(table, StyleWithoutRings(fill.gradientStyle));
        WriteGradientStops(table, fill);
    }
    // A gradient ends here with the type it was given above. A pattern without a blip gets no
    // type, which leaves its colours.
    if (blip == 0) return;
    table.addProperty(Property::fillType, fill.kind == FillKind::pattern ? msofillPattern
                                          : isTiled                      ? msofillTexture
                                                                         : msofillPicture);
    table.addBlipId(Property::fillBlip, blip);
}

void WriteLineProperties(CShapePropTable& table, const ShapeLineFormat& line) {
    // In twips, which is 22 inches or 1,584 points. The limit also keeps the product with
    // kEmuInTwip within 32 bits.
    constexpr int32_t kWidest = 31680;
    constexpr uint8_t kLastKind = 5;
    table.set(fLine, line.isVisible());
    if (!line.isVisible()) return;
    table.addProperty(Property::lineColor, RgbOf(line.color));
    WriteOpacity(table, Property::lineOpacity, line.opacity);
    table.addProperty(Property::lineWidth, std::clamp(line.width, 0, kWidest) * kEmuInTwip);
    // Kinds 1 to 5 become the codes 0 to 4, and higher kinds are written as code 0, a single line.
    table.addProperty(Property::lineStyle, line.kind <= kLastKind ? line.kind - 1 : 0);
    table.addProperty(Property::lineDashing, IndexIn(kDashStyles, line.style));
    if (line.cap != LineCap::butt) table.addProperty(Property::lineEndCapStyle, IndexIn(kLineCaps, line.cap));
    // Round ones too, as not every reader knows this default.
    table.addProperty(Property::lineJoinStyle, IndexIn(kLineJoins, line.join));
    WriteArrowhead(table, kStartArrow, line.start);
    WriteArrowhead(table, kEndArrow, line.end);
}

void WriteShadowProperties(CShapePropTable& table, const CShapeAttr& shadow) {
    // A copy, so that the offset can be converted without changing the shadow of the caller. Type
    // -1 has its offset in twips: 40 become 25,400 EMU. It is then written as type 0.
    CShapeAttr described = shadow;
    if (shadow.shadowType == -1)
        described.shadowOffset = {MulDivRound(shadow.offset.x, kEmuInTwip, 1),
                                  MulDivRound(shadow.offset.y, kEmuInTwip, 1)};
    table.addProperty(Property::shadowType, std::max(shadow.shadowType, 0));
    table.addProperty(Property::shadowColor, RgbOf(shadow.color));
    table.addProperty(Property::shadowHighlight, RgbOf(shadow.backColor));
    WriteOpacity(table, Property::shadowOpacity, shadow.opacity);
    if (shadow.blur > 0) table.addProperty(Property::shadowSoftness, ToInt(1.0 * shadow.blur * kEmuInTwip));
    WriteChanges(table, described, [](const auto& record, auto visit) { VisitShadow(record, visit); });
    table.set(fShadow, true);
}

void Write3DProperties(CShapePropTable& table, const CPresetShape& shape) {
    if (shape.m_Perspective) {
        WriteChanges(table, *shape.m_Perspective,
                     [](const auto& record, auto visit) { VisitPerspective(record, visit); });
        // Written when it is off too, so that the settings of a perspective survive without
        // showing it.
        table.set(fPerspective, shape.m_Perspective->isOn);
    }
    if (const auto& object = shape.m_Object3D) {
        WriteChanges(table, *object, [](const auto& record, auto visit) { VisitObject3D(record, visit); });
        // Whether the shape is extruded is decided by the shape, not by the presence of an object,
        // whose settings are written in either case.
        table.set(f3D, shape.is3D());
        if (object->isMetallic) table.set(fc3DMetallic, true);
        if (object->usesExtrusionColor) table.set(fc3DUseExtrusionColor, true);
    }
    if (shape.m_Scene3D)
        WriteChanges(table, *shape.m_Scene3D,
                     [](const auto& record, auto visit) { VisitScene3D(record, visit); });
}

void WritePictureAttributes(CShapePropTable& table, const ImageAttributes& look) {
    // A brightness of 50 becomes 0.25. Fractions of 0 are skipped below.
    const std::pair<Property, double> fractions[] = {{Property::cropFromTop, look.crop.top},
                                                     {Property::cropFromBottom, look.crop.bottom},
                                                     {Property::cropFromLeft, look.crop.left},
                                                     {Property::cropFromRight, look.crop.right},
                                                     {Property::pictureBrightness, look.brightness / 200.0}};
    for (const auto& [id, fraction] : fractions)
        if (fraction != 0) table.addProperty(id, ToFixed(fraction));
    // The property is a factor in which 1 means no change. A contrast of -50 gives 0.5 and one of
    // 50 gives 1 / (1 - 0.5) = 2. At 100 the divisor would be 0, so the largest number is written
    // instead.
    if (const double contrast = look.contrast / 100.0; contrast != 0)
        table.addProperty(
            Property::pictureContrast,
            contrast >= 1 ? INT32_MAX : ToFixed(contrast < 0 ? 1 + contrast : 1 / (1 - contrast)));
    if (look.transparentColor >= 0) table.addProperty(Property::pictureTransparent, look.transparentColor);
    if (look.blackAndWhite) table.set(fPictureBiLevel, true);
    // Black and white sets this flag as well as its own.
    if (look.blackAndWhite || look.greyscale) table.set(fPictureGray, true);
}

}  // namespace kx::art
