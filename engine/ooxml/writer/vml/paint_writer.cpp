/*
 * Turns the drawing attributes of the model into VML: each Write function adds attributes or a
 * child element to the shape element that it is given. Codes become words through tables indexed
 * by the code, and many values are left out where they equal the default that a reader assumes.
 * Dialect::note selects other number forms for notes, mostly plain integers in place of fractions.
 * The shape must have its type attribute before WriteStroke is called, since that decides which
 * corner is the default.
 */
#include "engine/ooxml/writer/vml/paint_writer.h"

#include <algorithm>
#include <cmath>

#include "engine/common/lengths.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/ooxml/writer/vml/values.h"
#include "engine/paint/gradient_rings.h"
#include "engine/xwp/drawing/preset_shape.h"

namespace kx::vml {
namespace {

constexpr uint8_t kOpaque = 255;
// A point has 12700 EMU and 20 twips, hence 635 EMU to the twip.
constexpr double kEmuPerTwip = 635;
// The value 1 in 16.16 fixed point, the form in which the model holds the matrix and the origin of
// a shadow.
constexpr double kFixedOne = 65536;

// Indexed by the model's numbers; null for the default.
// clang-format off
// Some programs know these in lower case only.
constexpr const char* kDashStyles[] = {
    nullptr, nullptr, "shortdot", "dot", "dash", "dashdot", "longdash", "longdashdot", "longdashdotdot",
    "shortdashdotdot"};
// A null entry makes AddName write nothing. Kind 1 is the single line, which WriteStroke counts as
// plain.
constexpr const char* kLineStyles[] = {nullptr, nullptr, "thinThin", "thickThin", "thinThick", "thickBetweenThin"};
constexpr const char* kLineCaps[] = {nullptr, "square", "round"};
// Has no null entries, unlike the other tables: WriteStroke asks for a name only when the join
// differs from the usual one, and then it has to be written, even if it is miter.
constexpr const char* kLineJoins[] = {"miter", "miter", "round", "bevel", "miter"};
constexpr const char* kArrowTypes[] = {nullptr, "block", "open", "classic", "diamond", "oval"};
// Types 0, 3 and 4 have no word here, so their shadow is written without a type and is told by its
// offsets and matrix.
constexpr const char* kShadowTypes[] = {nullptr, "double", "perspective", nullptr, nullptr, "emboss"};
constexpr const char* kRenderModes[] = {nullptr, "wireFrame", "boundingCube"};
// clang-format on

struct GradientStyle {
    // The key by which WriteGradientStyle searches. The numbers have a gap between 19 and 24, so
    // the table can't be indexed by them.
    int32_t style;
    int32_t angle;
    // The sign matters: styles 4 and 5 differ only by -50 and 50, which swaps the colours of the
    // middle and the edges.
    int32_t focus;                        // percent
    const char* focusPosition = nullptr;  // of a radial one
    bool isFromCorner = false;
};
// clang-format off
constexpr GradientStyle kGradientStyles[] = {
    {0, -90, 100}, {1, -90, 0}, {2, 0, 100}, {3, 0, 0}, {4, -90, -50}, {5, -90, 50}, {6, 0, 50}, {7, 0, -50},
    {8, -135, 100}, {9, -135, 0}, {10, -45, 100}, {11, -45, 0},
    {12, -135, -50}, {13, -135, 50}, {14, -45, -50}, {15, -45, 50},
    {16, 0, 100, "0,0", true}, {17, 0, 100, "1,0", true}, {18, 0, 100, "0,1", true}, {19, 0, 100, "1,1", true},
    {24, 0, 0, ".5,.5"}, {25, 0, 100, ".5,.5"}};
// clang-format on

void AddName(XmlElementNode& element, std::string_view attribute, std::span<const char* const> names,
             int32_t code) {
    // A code that is negative, past the end or null in the table leaves the attribute out. Callers
    // rely on this and pass codes unchecked, such as the negative type of a simple shadow.
    if (code >= 0 && code < std::ssize(names) && names[code]) element.addAttribute(attribute, names[code]);
}

// Notes store it as 0 to 255.
void AddOpacity(XmlElementNode& element, uint8_t opacity, Dialect dialect) {
    // Full opacity is the default and is left out. Half opacity, 128, is written as "128" in a
    // note and as the fraction 128 / 255 elsewhere.
    if (opacity == kOpaque) return;
    element.addAttribute("opacity",
                         dialect == Dialect::note ? std::to_string(opacity) : FractionText(opacity / 255.0));
}

// The size packs two choices of three into 1 to 9, with the length changing fastest. Size 6 gives
// 5 / 3 = 1, medium width, and 5 % 3 = 2, long. `name` is the stem of all three attributes, as in
// "startarrowwidth".
void AddArrow(XmlElementNode& stroke, const std::string& name, Arrowhead arrow) {
    constexpr const char* kWidths[] = {"narrow", "medium", "wide"};
    constexpr const char* kLengths[] = {"short", "medium", "long"};
    if (!arrow) return;
    AddName(stroke, name, kArrowTypes, static_cast<int32_t>(arrow.type));
    AddName(stroke, name + "width", kWidths, (arrow.size - 1) / 3);
    AddName(stroke, name + "length", kLengths, (arrow.size - 1) % 3);
}

void WriteGradientStyle(XmlElementNode& fill, int32_t number) {
    const GradientStyle* style = std::ranges::find(kGradientStyles, number, &GradientStyle::style);
    // An unknown number writes nothing, not even a type, so the fill keeps just the colours that
    // WriteFill has given it.
    if (style == std::end(kGradientStyles)) return;
    if (style->focusPosition)
        fill.addAttribute("focusposition", style->focusPosition).addAttribute("focussize", "");
    // Angle and focus are left out when 0. Style 4 gives angle -90, focus "-50%" and type
    // "gradient"; style 3 gives neither angle nor focus.
    if (style->angle != 0) fill.addIntAttribute("angle", style->angle);
    fill.addAttribute("method", "linear sigma");
    if (style->focus != 0) fill.addAttribute("focus", std::to_string(style->focus) + '%');
    fill.addAttribute("type", style->focusPosition ? "gradientRadial" : "gradient");
    // gradientRadial alone does not tell a gradient from a corner. The Office extension element
    // names the exact kind for readers that know it.
    if (style->isFromCorner)
        fill.addChildElement("o:fill").addAttribute("v:ext", "view").addAttribute("type", "gradientCenter");
}

// Writes each stop as position, space and colour, with ";" between stops. The order of the stops
// is kept and no stops give an empty text.
std::string StopsText(const ColorStops& stops) {
    std::string text;
    for (const ColorStop& stop : stops)
        text += (text.empty() ? "" : ";") + FractionText(stop.position) + ' ' + colorText(stop.color);
    return text;
}

// Of a shadow. Readers of notes take a number with a decimal point for a multiple of something else.
std::string OffsetText(double x, double y, Dialect dialect) {
    // For a note the offset is rounded to whole points, so that no decimal point can appear: 50
    // twips are 2.5 points, which become 3, or 60 twips.
    const auto text = [&](double twips) {
        return PointsText(dialect == Dialect::note ? std::round(twips / double{kTwipsPerPoint}) * kTwipsPerPoint
                                                   : twips);
    };
    return PairText(text(x), text(y));
}

// Values that are 0 are left empty.
std::string ShadowMatrixText(const CShapeAttr& shadow) {
    std::string text;
    // The order is that of the matrix attribute: both parts of x first, then both of y. Each value
    // is followed by a comma and the last comma is dropped, so four zeros give ",,,", by which
    // WriteShadow knows that there is no matrix.
    for (int32_t scale :
         {shadow.shadowScaleXToX, shadow.shadowScaleYToX, shadow.shadowScaleXToY, shadow.shadowScaleYToY})
        text += (scale != 0 ? FractionText(scale / kFixedOne) : "") + ',';
    text.pop_back();
    return text;
}

void AddScene(XmlElementNode& extrusion, const Scene3DProperties& scene) {
    // A default scene supplies the values to compare with. Its defaults must therefore stay those
    // that a reader assumes, or values that are left out would change their meaning.
    const Scene3DProperties usual;
    auto addLevel = [&](const char* name, double level, double usualLevel) {
        if (level != usualLevel) extrusion.addAttribute(name, FractionText(level));
    };
    // Compares and writes the direction only; the intensity of the same light goes through
    // addLevel.
    auto addLight = [&](const char* name, const Light& light, const Light& usualLight) {
        if (light.x != usualLight.x || light.y != usualLight.y)
            extrusion.addAttribute(name, PairText(light.x, light.y));
    };
    addLevel("brightness", scene.ambientIntensity, usual.ambientIntensity);
    addLevel("lightlevel", scene.keyLight.intensity, usual.keyLight.intensity);
    addLevel("lightlevel2", scene.fillLight.intensity, usual.fillLight.intensity);
    addLight("lightposition2", scene.fillLight, usual.fillLight);
    addLight("lightposition", scene.keyLight, usual.keyLight);
    if (scene.skewAngle != usual.skewAngle) extrusion.addAttribute("skewangle", DecimalText(scene.skewAngle));
    if (scene.skewAmount != usual.skewAmount) extrusion.addIntAttribute("skewamt", scene.skewAmount);
    AddName(extrusion, "render", kRenderModes, scene.renderMode);
    if (!scene.isParallel) extrusion.addAttribute("type", "perspective");
    if (scene.rotationX != 0 || scene.rotationY != 0)
        extrusion.addAttribute("rotationangle",
                               PairText(DecimalText(scene.rotationX), DecimalText(scene.rotationY)));
    if (scene.originX != usual.originX || scene.originY != usual.originY)
        extrusion.addAttribute("viewpointorigin",
                               PairText(DecimalText(scene.originX), DecimalText(scene.originY)));
    if (scene.viewpointX != usual.viewpointX || scene.viewpointY != usual.viewpointY)
        extrusion.addAttribute("viewpoint", PairText(scene.viewpointX, scene.viewpointY));
}

}  // namespace

void WriteStroke(XmlElementNode& shape, const CStrokeAttr& stroke, Dialect dialect) {
    if (!stroke.isVisible()) {
        shape.addAttribute("stroked", "f");
        return;
    }
    // Colour and weight are written even for a plain line. A width of 15 twips is "15twip" in a
    // note and 0.75 points elsewhere.
    shape.addAttribute("strokecolor", colorText(stroke.color))
        .addAttribute("strokeweight", dialect == Dialect::note ? std::to_string(stroke.width) + "twip"
                                                               : PointsText(stroke.width));
    // The shape types say that corners are mitred, elsewhere they are round.
    const LineJoin usualJoin = shape.findAttribute("type") ? LineJoin::miter : LineJoin::round;
    // A plain line is fully described by the two attributes above, so the child element is needed
    // only for some other property or an arrow.
    const bool isPlain = stroke.style == kPenSolid && stroke.kind == 1 && stroke.opacity == kOpaque &&
                         stroke.cap == LineCap::butt && stroke.join == usualJoin;
    if (isPlain && !stroke.start && !stroke.end) return;
    XmlElementNode& element = shape.addChildElement("v:stroke");
    AddName(element, "dashstyle", kDashStyles, stroke.style);
    AddName(element, "linestyle", kLineStyles, stroke.kind);
    AddName(element, "endcap", kLineCaps, static_cast<int32_t>(stroke.cap));
    // The join is compared with what the shape would get anyway: a round join is written for a
    // shape with a type and left out for one without.
    if (stroke.join != usualJoin)
        AddName(element, "joinstyle", kLineJoins, static_cast<int32_t>(stroke.join));
    AddOpacity(element, stroke.opacity, dialect);
    AddArrow(element, "startarrow", stroke.start);
    AddArrow(element, "endarrow", stroke.end);
}

void WriteFill(XmlElementNode& shape, const CFillAttr& fill, const FillPicture& picture, Dialect dialect) {
    const bool hasPicture = !picture.relationId.empty();
    // A picture fill counts as present only if its picture has a relationship; the other kinds are
    // judged by their own visibility. Either way "filled" has to be written as "f", because VML
    // fills a shape by default.
    if (fill.kind == FillKind::picture ? !hasPicture : !fill.isVisible()) {
        shape.addAttribute("filled", "f");
        return;
    }
    if (fill.kind != FillKind::picture) shape.addAttribute("fillcolor", colorText(fill.color));
    // An opaque solid fill is complete with fillcolor. A solid one that is partly transparent goes
    // on and gets an element with just the opacity.
    if (!hasPicture && fill.kind != FillKind::gradient && fill.opacity == kOpaque) return;
    XmlElementNode& element = shape.addChildElement("v:fill");
    AddOpacity(element, fill.opacity, dialect);
    if (hasPicture) element.addAttribute("r:id", picture.relationId);
    if (fill.kind == FillKind::picture) {
        // The colour that shows through the picture. Without a fill behind it the attribute is
        // left out, while an invisible one is written as "none".
        if (const CFillAttr* behind = picture.behind)
            element.addAttribute("color", behind->isVisible() ? colorText(behind->color) : "none");
        element.addAttribute("recolor", "t").addAttribute("rotate", fill.turns ? "t" : "f");
        element.addAttribute("type", picture.isTiled ? "tile" : "frame");
    } else if (hasPicture || fill.kind == FillKind::gradient) {
        // The second colour; the first is the fillcolor of the shape. A relationship on a fill
        // that is not of the picture kind holds the image of a pattern, which is drawn in these
        // two colours.
        element.addAttribute("color2", colorText(fill.backColor));
        if (!fill.stops.empty()) element.addAttribute("colors", StopsText(fill.stops));
        if (hasPicture)
            element.addAttribute("type", "pattern");
        else
            WriteGradientStyle(element, StyleWithoutRings(fill.gradientStyle));
        if (fill.kind == FillKind::gradient) element.addAttribute("rotate", fill.turns ? "t" : "f");
    }
}

// Writes the shadow as switched on in any case, so the caller must call this only for a shape that
// has one.
void WriteShadow(XmlElementNode& shape, const CShapeAttr& shadow, Dialect dialect) {
    XmlElementNode& element = shape.addChildElement("v:shadow").addAttribute("on", "t");
    AddName(element, "type", kShadowTypes, shadow.shadowType);
    element.addAttribute("color", colorText(shadow.color));
    AddOpacity(element, shadow.opacity, dialect);
    // A negative type marks a simple shadow, whose offset is in twips and which has no second
    // offset, origin or matrix. The others hold their offsets in EMU: 25400 / 635 = 40 twips, or 2
    // points.
    if (shadow.shadowType < 0) {
        element.addAttribute("offset", OffsetText(shadow.offset.x, shadow.offset.y, dialect));
        return;
    }
    const auto textOf = [&](VxPoint emu) {
        return OffsetText(emu.x / kEmuPerTwip, emu.y / kEmuPerTwip, dialect);
    };
    element.addAttribute("offset", textOf(shadow.shadowOffset));
    if (shadow.shadowSecondOffset != VxPoint())
        element.addAttribute("offset2", textOf(shadow.shadowSecondOffset));
    // The origin is a share of the shape's size in fixed point: 32768 is written as 0.5. An origin
    // of zero is the default.
    if (const VxPoint origin = shadow.shadowOrigin; origin != VxPoint())
        element.addAttribute("origin",
                             PairText(DecimalText(origin.x / kFixedOne), DecimalText(origin.y / kFixedOne)));
    if (const std::string matrix = ShadowMatrixText(shadow); matrix != ",,,")
        element.addAttribute("matrix", matrix);
}

void WriteExtrusion(XmlElementNode& shape, const CPresetShape& preset) {
    if (!preset.m_Object3D) return;
    // Declares two things: `object` is a reference to the shape's settings, `usual` a separate
    // object with the default values to compare with.
    const Object3DProperties &object = *preset.m_Object3D, usual;
    XmlElementNode& extrusion = shape.addChildElement("o:extrusion").addAttribute("v:ext", "view");
    // Settings are written even if the effect is off, so that they are not lost. Only this
    // attribute makes the shape appear in 3D.
    if (preset.is3D()) extrusion.addAttribute("on", "t");
    if (object.extrusionColor != 0) extrusion.addAttribute("color", colorText(object.extrusionColor));
    if (object.specularAmount != usual.specularAmount)
        extrusion.addAttribute("specularity", FractionText(object.specularAmount));
    if (object.diffuseAmount != usual.diffuseAmount)
        extrusion.addAttribute("diffusity", FractionText(object.diffuseAmount));
    // Goes from EMU over twips to points: 457200 / 635 = 720 twips, or 36 points.
    if (object.extrudeBackward != usual.extrudeBackward)
        extrusion.addAttribute("backdepth", PointsText(object.extrudeBackward / kEmuPerTwip));
    if (object.isMetallic) extrusion.addAttribute("metal", "t");
    // The scene has no element of its own. It adds to the extrusion, so without object settings it
    // is not written.
    if (preset.m_Scene3D) AddScene(extrusion, *preset.m_Scene3D);
}

void WritePictureData(XmlElementNode& shape, const std::string& relationId, const ImageAttributes& look,
                      uint8_t opacity, Dialect dialect) {
    XmlElementNode& image = shape.addChildElement("v:imagedata");
    image.addAttribute("r:id", relationId).addAttribute("o:title", "");
    const ImageCrop& crop = look.crop;
    // The crops are shares of the picture's size, and a side that is not cropped is left out.
    for (auto [name, share] : {std::pair("croptop", crop.top),
                               {"cropbottom", crop.bottom},
                               {"cropleft", crop.left},
                               {"cropright", crop.right}})
        if (share != 0) image.addAttribute(name, FractionText(share));

    // Notes take whole numbers that grow evenly with the percentage: a contrast of 20 gives a gain
    // of 1310720, a brightness of 10 a black level of 3270. The 64-bit factors keep the product
    // from overflowing. The branch returns, so the forms below are for the other dialects only.
    if (dialect == Dialect::note) {
        constexpr int64_t kGainPerPercent = 65536, kBlackLevelPerPercent = 327;
        if (look.contrast != 0) image.addIntAttribute("gain", look.contrast * kGainPerPercent);
        if (look.brightness != 0)
            image.addIntAttribute("blacklevel", look.brightness * kBlackLevelPerPercent);
        return AddOpacity(image, opacity, dialect);
    }
    // Gain is a factor with 1 for no change: a contrast of 50 gives 1 / (1 - 0.5) = 2, one of -50
    // gives 0.5. The cap of 0.999 prevents a division by zero at 100, which becomes a gain of
    // 1000.
    const double contrast = std::min(look.contrast / 100.0, 0.999);
    if (contrast != 0)
        image.addAttribute("gain", FractionText(contrast < 0 ? 1 + contrast : 1 / (1 - contrast)));
    // The full range of brightness, -100 to 100, maps to -0.5 to 0.5.
    if (look.brightness != 0) image.addAttribute("blacklevel", FractionText(look.brightness / 200.0));
    // Black and white sets both attributes, greyscale the first only.
    if (look.greyscale || look.blackAndWhite) image.addAttribute("grayscale", "t");
    if (look.blackAndWhite) image.addAttribute("bilevel", "t");
}

void WriteTextPath(XmlElementNode& shape, const TextPathProperties& path) {
    std::string face = path.fontName.isEmpty() ? "Arial Black" : Utf16ToUtf8(path.fontName);
    // These characters would end the quoted name or the declaration within the style. Erasing
    // single bytes is harmless to other letters, as UTF-8 never uses ASCII bytes inside a longer
    // character.
    std::erase_if(face, [](char letter) { return letter == ';' || letter == ':' || letter == '"'; });
    // The result reads like font-family:"Arial
    // Black";font-size:36pt;font-weight:bold;v-text-kern:t. Each optional part brings its own
    // leading semicolon, so any of them can be missing.
    std::string style = "font-family:\"" + face + "\";font-size:" + std::to_string(path.fontSize) + "pt";
    if (path.isBold) style += ";font-weight:bold";
    if (path.isItalic) style += ";font-style:italic";
    shape.addChildElement("v:textpath")
        .addAttribute("style", style + ";v-text-kern:t")
        .addAttribute("trim", "t")
        .addAttribute("fitpath", "t")
        .addAttribute("string", path.text);
}

}  // namespace kx::vml
