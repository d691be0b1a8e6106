// Colours, fills, lines and shadows (ECMA-376 20.1.8, 20.1.2.2.24).
#include <algorithm>
#include <cmath>

#include "engine/common/maths.h"
#include "engine/common/numbers.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/ooxml/drawing/fill.h"
#include "engine/ooxml/writer/drawingml/properties.h"

namespace kx::drawingml {
namespace {

constexpr uint8_t kOpaque = 255;
constexpr uint32_t kBlack = 0, kWhite = 0xFFFFFF;
// DrawingML counts percentages in thousandths, so whole percentages are multiples of this and 100
// * kPercent is the whole.
constexpr int32_t kPercent = 1000;
constexpr int32_t kWidestLine = 31680;

// Takes a share of 1, not a percentage: 0.5 becomes 50000. Values outside 0 to 1 pass through, so
// callers clamp where the attribute has a range.
int32_t ToPercentage(double fraction) { return ToInt(RoundHalfAwayD(fraction * 100 * kPercent)); }

// Readers round down to one of 256 steps, and people choose whole percentages.
int32_t OpacityPercentage(uint8_t opacity) {
    // `least` is the smallest percentage that still rounds down to `opacity`; `rounded` is the
    // next whole percent, used only if it reads back as the same step. 127 gives 49804, and 50000
    // also reads back as 127, so 50000 is written. 128 gives 50197, but 51000 would read back as
    // 130, so 50197 stays.
    constexpr int32_t kWhole = 100 * kPercent;
    const int32_t least = (opacity * kWhole + kOpaque - 1) / kOpaque,
                  rounded = (least + kPercent - 1) / kPercent * kPercent;
    return rounded * kOpaque / kWhole == opacity ? rounded : least;
}

XmlElementNode& AddValue(XmlElementNode& parent, std::string_view name, int32_t value) {
    return parent.addChildElement(name).addIntAttribute("val", value);
}

// Red is in the low byte of the model's colours but comes first in the attribute, hence the swap.
// Returns the colour element so that callers can add transforms such as "a:alpha" inside it.
XmlElementNode& AddRgb(XmlElementNode& parent, uint32_t color) {
    return parent.addChildElement("a:srgbClr").addColorAttribute("val", SwapRedBlue(RgbOf(color)));
}

// The sides are shares of the whole. A side of zero is left out, as that is the default of these
// attributes.
void AddSides(XmlElementNode& element, double left, double top, double right, double bottom) {
    for (auto [name, share] : {std::pair("l", left), {"t", top}, {"r", right}, {"b", bottom}})
        if (share != 0) element.addIntAttribute(name, ToPercentage(share));
}

void Write(XmlElementNode& parent, NoFill) { parent.addChildElement("a:noFill"); }

void Write(XmlElementNode& parent, SolidFill fill) {
    writeRgbColor(parent.addChildElement("a:solidFill"), fill);
}

void Write(XmlElementNode& parent, const GradientFill& fill) {
    XmlElementNode& gradient =
        parent.addChildElement("a:gradFill").addIntAttribute("rotWithShape", fill.turns);
    XmlElementNode& stops = gradient.addChildElement("a:gsLst");
    for (const GradientFill::Stop& stop : fill.stops)
        writeRgbColor(stops.addChildElement("a:gs").addIntAttribute(
                          "pos", ToPercentage(std::clamp(stop.position, 0.0, 1.0))),
                      stop.color);
    // Without a focus the gradient is linear and its angle counts; with one it runs along `path`
    // towards the focus and the angle is not written.
    if (!fill.focus) {
        gradient.addChildElement("a:lin")
            .addIntAttribute("ang", ToAngle(fill.angle))
            .addAttribute("scaled", "1");
        return;
    }
    // The focus is in percent. Each pair of opposite insets adds up to 1, so the rectangle shrinks
    // to a point: a focus of (25, 50) gives l 25000, t 50000, r 75000 and b 50000.
    const double x = fill.focus->x / 100.0, y = fill.focus->y / 100.0;
    AddSides(
        gradient.addChildElement("a:path").addAttribute("path", fill.path).addChildElement("a:fillToRect"), x,
        y, 1 - x, 1 - y);
}

void Write(XmlElementNode& parent, const PatternFill& fill) {
    const std::string_view name = dml::PatternName(fill.pattern);
    // "prst" must name a preset, so a pattern without a name becomes an even mixture of both
    // colours.
    XmlElementNode& pattern =
        parent.addChildElement("a:pattFill").addAttribute("prst", name.empty() ? "pct50" : name);
    AddRgb(pattern.addChildElement("a:fgClr"), fill.color);
    AddRgb(pattern.addChildElement("a:bgClr"), fill.backColor);
}

void Write(XmlElementNode& parent, const PictureFill& fill) {
    WritePictureFill(parent, "a:blipFill", fill).addIntAttribute("rotWithShape", fill.turns);
}

void AddDuotoneColor(XmlElementNode& duotone, uint32_t color) {
    if (color == kBlack || color == kWhite)
        duotone.addChildElement("a:prstClr").addAttribute("val", color == kBlack ? "black" : "white");
    else
        AddRgb(duotone, color);
}

void AddDuotone(XmlElementNode& blip, const ImageAttributes& look) {
    constexpr uint32_t kSepia = 0xA5C3D9;
    // Zero means that a colour is not set, so two zeros without sepia write no duotone.
    if (!look.sepia && look.tintColor == 0 && look.lightenColor == 0) return;
    XmlElementNode& duotone = blip.addChildElement("a:duotone");
    // A duotone needs exactly two colours, the one for dark tones first. If only `lightenColor` is
    // set, white takes the light end.
    if (!look.sepia) {
        AddDuotoneColor(duotone, look.lightenColor);
        return AddDuotoneColor(duotone, look.tintColor != 0 ? look.tintColor : kWhite);
    }
    AddDuotoneColor(duotone, kBlack);
    XmlElementNode& color = AddRgb(duotone, kSepia);
    AddValue(color, "a:tint", 50 * kPercent);
    AddValue(color, "a:satMod", 180 * kPercent);
}

void AddPictureEffects(XmlElementNode& blip, const PictureFill& fill) {
    constexpr int32_t kWashout = 70;
    const ImageAttributes& look = fill.look;
    // The fill's opacity and the picture's own transparency multiply: an opacity of 127 gives
    // 50000, and a transparency of 20 leaves 40000.
    const int32_t opacity =
        OpacityPercentage(fill.opacity) * (100 - std::clamp(look.transparency, 0, 100)) / 100;
    if (opacity < 100 * kPercent) blip.addChildElement("a:alphaModFix").addIntAttribute("amt", opacity);
    // Negative means no transparent colour; zero is black and counts as one. The colour is
    // replaced by itself at zero opacity.
    if (look.transparentColor >= 0) {
        const auto color = static_cast<uint32_t>(look.transparentColor);
        XmlElementNode& change = blip.addChildElement("a:clrChange");
        AddRgb(change.addChildElement("a:clrFrom"), color);
        writeRgbColor(change.addChildElement("a:clrTo"), {color, 0});
    }
    // Washout replaces the picture's own brightness and contrast instead of adding to them.
    const int32_t brightness = look.washout ? kWashout : look.brightness,
                  contrast = look.washout ? -kWashout : look.contrast;
    if (brightness != 0 || contrast != 0)
        blip.addChildElement("a:lum")
            .addIntAttribute("bright", std::clamp(brightness, -100, 100) * kPercent)
            .addIntAttribute("contrast", std::clamp(contrast, -100, 100) * kPercent);
    if (look.greyscale) blip.addChildElement("a:grayscl");
    if (look.blackAndWhite) blip.addChildElement("a:biLevel").addIntAttribute("thresh", 50 * kPercent);
    AddDuotone(blip, look);
}

// Below a quarter counts as the near edge and above three quarters as the far one; the limits
// themselves are centred. The vertical letter comes first: (1, 0) gives "tr", (0, 0.5) gives "l"
// and (0.5, 0.5) gives "ctr".
std::string AlignmentName(double x, double y) {
    const std::string_view down = y < 0.25 ? "t" : y > 0.75 ? "b" : "";
    const std::string_view across = x < 0.25 ? "l" : x > 0.75 ? "r" : "";
    const std::string name = std::string(down) + std::string(across);
    return name.empty() ? "ctr" : name;
}

void AddLineEnd(XmlElementNode& line, std::string_view element, Arrowhead arrow) {
    constexpr const char* kTypes[] = {"none", "triangle", "arrow", "stealth", "diamond", "oval"};
    constexpr const char* kSizes[] = {"sm", "med", "lg"};
    if (!arrow || static_cast<size_t>(arrow.type) >= std::size(kTypes)) return;
    // One number from 1 to 9 holds both dimensions, with the length changing fastest: 6 becomes 5,
    // which is width 1, "med", and length 2, "lg".
    const int32_t size = std::min<int32_t>(arrow.size, 9) - 1;
    line.addChildElement(element)
        .addAttribute("type", kTypes[static_cast<size_t>(arrow.type)])
        .addAttribute("w", kSizes[size / 3])
        .addAttribute("len", kSizes[size % 3]);
}

}  // namespace

void writeRgbColor(XmlElementNode& parent, SolidFill color) {
    XmlElementNode& rgb = AddRgb(parent, color.color);
    // A colour without "a:alpha" is opaque, so full opacity needs no child.
    if (color.opacity != kOpaque) AddValue(rgb, "a:alpha", OpacityPercentage(color.opacity));
}

void writeFill(XmlElementNode& parent, const Fill& fill) {
    // The overload of Write is chosen by the type held, so a new kind of fill needs its own
    // overload to compile.
    std::visit([&](const auto& kind) { Write(parent, kind); }, fill);
}

// The schema wants the blip first, then the crop, then the stretch or tile. The element is
// returned so that callers can add attributes that depend on where it is used.
XmlElementNode& WritePictureFill(XmlElementNode& parent, std::string_view element, const PictureFill& fill) {
    XmlElementNode& picture = parent.addChildElement(element);
    XmlElementNode& blip = picture.addChildElement("a:blip");
    // The prefix is declared on the blip itself, so the element does not rely on a declaration
    // further up.
    if (!fill.relationId.empty()) blip.addNamespace("xmlns:r").addAttribute("r:embed", fill.relationId);
    if (!fill.compression.empty()) blip.addAttribute("cstate", fill.compression);
    AddPictureEffects(blip, fill);
    if (const ImageCrop& crop = fill.look.crop)
        AddSides(picture.addChildElement("a:srcRect"), crop.left, crop.top, crop.right, crop.bottom);
    if (!fill.tiles) {
        picture.addChildElement("a:stretch").addChildElement("a:fillRect");
        return picture;
    }
    const bool isMirrored[] = {fill.tiles->mirrorsColumns, fill.tiles->mirrorsRows};
    picture.addChildElement("a:tile")
        .addIntAttribute("tx", ToEmu(fill.tiles->offset.x))
        .addIntAttribute("ty", ToEmu(fill.tiles->offset.y))
        .addIntAttribute("sx", ToPercentage(fill.tiles->scaleX))
        .addIntAttribute("sy", ToPercentage(fill.tiles->scaleY))
        .addAttribute("flip", isMirrored[0]   ? (isMirrored[1] ? "xy" : "x")
                              : isMirrored[1] ? "y"
                                              : "none")
        .addAttribute("algn", AlignmentName(fill.tiles->alignX, fill.tiles->alignY));
    return picture;
}

void writeLine(XmlElementNode& parent, const ShapeLineFormat& line, std::string_view element) {
    // By PenStyle and LineKind.
    constexpr const char* kDashes[] = {"solid",   "solid",  "sysDot",    "dot",          "dash",
                                       "dashDot", "lgDash", "lgDashDot", "lgDashDotDot", "sysDashDotDot"};
    constexpr const char* kCompounds[] = {"sng", "sng", "dbl", "thickThin", "thinThick", "tri"};
    XmlElementNode& stroke = parent.addChildElement(element);
    // A hidden line is written as an explicit "a:noFill", since leaving the fill out could let a
    // line from the shape's style show.
    if (!line.isVisible() || line.style == kPenNone) return Write(stroke, NoFill());
    stroke.addIntAttribute("w", ToEmu(std::clamp(line.width, 0, kWidestLine)));
    if (line.cap != LineCap::butt) stroke.addAttribute("cap", line.cap == LineCap::round ? "rnd" : "sq");
    // Kinds 0 and 1 are single lines, the default, so they are left out, as are kinds beyond the
    // table.
    if (line.kind > 1 && line.kind < std::size(kCompounds))
        stroke.addAttribute("cmpd", kCompounds[line.kind]);
    // From here the order is that of the schema: fill, dash, join, head end, tail end.
    Write(stroke, SolidFill{line.color, line.opacity});
    // A style beyond the table is drawn solid.
    stroke.addChildElement("a:prstDash")
        .addAttribute("val", kDashes[line.style < std::size(kDashes) ? line.style : 0]);
    stroke.addChildElement(line.join == LineJoin::round   ? "a:round"
                           : line.join == LineJoin::bevel ? "a:bevel"
                                                          : "a:miter");
    AddLineEnd(stroke, "a:headEnd", line.start);
    AddLineEnd(stroke, "a:tailEnd", line.end);
}

void writeEffectList(XmlElementNode& parent, const DmlOuterShadow& shadow) {
    // "dir" runs clockwise, hence the subtraction from a full turn. Together with "dist" it
    // replaces the x and y of the offset.
    const double direction = 360 - pointDirection({}, {1.0 * shadow.offset.x, 1.0 * shadow.offset.y});
    XmlElementNode& outer = parent.addChildElement("a:effectLst").addChildElement("a:outerShdw");
    if (shadow.blur > 0) outer.addIntAttribute("blurRad", ToEmu(shadow.blur));
    outer.addIntAttribute("dist", ToEmu(ToInt(std::hypot(shadow.offset.x, shadow.offset.y) + 0.5)));
    outer.addIntAttribute("dir", ToAngle(ToInt(direction + 0.5)));
    if (shadow.scaleX != 1 || shadow.scaleY != 1)
        outer.addIntAttribute("sx", ToPercentage(shadow.scaleX))
            .addIntAttribute("sy", ToPercentage(shadow.scaleY));
    // A slant is the tangent of the skew, so 1 becomes 45 degrees. Rounding comes after scaling to
    // the units of the attribute, which keeps fractions of a degree.
    for (const auto& [name, slant] : {std::pair("kx", shadow.slantX), {"ky", shadow.slantY}})
        if (slant != 0)
            outer.addIntAttribute(name, ToInt(std::round(RadToDeg(std::atan(slant)) * ToAngle(1))));
    // Without "rotWithShape" the default would turn the shadow with its shape.
    outer.addAttribute("algn", AlignmentName(shadow.alignX, shadow.alignY)).addAttribute("rotWithShape", "0");
    writeRgbColor(outer, shadow.color);
}

}  // namespace kx::drawingml
