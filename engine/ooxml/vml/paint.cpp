/*
 * Turns the attributes of a VML shape's stroke, fill, shadow, image and extrusion elements into
 * typed records. The readAttributes methods write over the record they are called on and, in
 * general, leave a field alone if its attribute is missing. A caller can therefore layer its
 * sources, from the shape type through the shape to the child element, and the last one wins. The
 * extrusion differs in that it is built from defaults on each call. Words are looked up in the
 * tables at the top, while numbers pass through helpers that cut comma-separated fields off a text
 * from the left.
 */
#include "engine/ooxml/vml/paint.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/ooxml/vml/color.h"
#include "engine/ooxml/vml/style.h"

namespace kx::vml {

namespace {

// In twips, which makes 1584 points or 22 inches; readWeight cuts heavier strokes down to this.
constexpr int32_t kHeaviestStroke = 31680;

// In lower case, since files use both cases.
// clang-format off
constexpr Named<uint8_t> kDashStyles[] = {
    {"1 1", kPenDot}, {"dot", kPenDot}, {"shortdot", kPenDot}, {"dash", kPenDash}, {"shortdash", kPenDash},
    {"dashdot", kPenDashDot}, {"shortdashdot", kPenDashDot}, {"longdash", kPenLongDash},
    {"longdashdot", kPenLongDashDot}, {"longdashdotdot", kPenLongDashDotDot}, {"shortdashdotdot", 9}};
constexpr Named<uint8_t> kLineStyles[] = {
    {"thinthin", 2}, {"thickthin", 3}, {"thinthick", 4}, {"thickbetweenthin", 5}};
constexpr Named<LineCap> kLineCaps[] = {
    {"flat", LineCap::butt}, {"square", LineCap::square}, {"round", LineCap::round}};
constexpr Named<LineJoin> kLineJoins[] = {
    {"miter", LineJoin::miter}, {"round", LineJoin::round}, {"bevel", LineJoin::bevel}};
constexpr Named<ArrowheadType> kArrowTypes[] = {
    {"none", ArrowheadType::none}, {"block", ArrowheadType::triangle}, {"open", ArrowheadType::open},
    {"classic", ArrowheadType::stealth}, {"diamond", ArrowheadType::diamond}, {"oval", ArrowheadType::oval}};
// Positions on a scale from 0 to 2 that widths and lengths share. The middle step is not listed,
// since ReadArrow uses 1 for any word that is not found.
constexpr Named<int> kArrowSteps[] = {{"narrow", 0}, {"short", 0}, {"wide", 2}, {"long", 2}};
constexpr Named<Fill::Type> kFillTypes[] = {
    {"solid", Fill::Type::solid}, {"gradient", Fill::Type::gradient},
    {"gradientRadial", Fill::Type::gradientRadial}, {"pattern", Fill::Type::pattern}, {"tile", Fill::Type::tile},
    {"frame", Fill::Type::frame}};
constexpr Named<Shadow::Type> kShadowTypes[] = {
    {"double", Shadow::Type::doubled}, {"perspective", Shadow::Type::perspective},
    {"shaperelative", Shadow::Type::shapeRelative}, {"drawingrelative", Shadow::Type::drawingRelative},
    {"emboss", Shadow::Type::emboss}};
constexpr Named<int32_t> kRenderModes[] = {
    {"wireFrame", Scene3DProperties::kWireframe}, {"boundingCube", Scene3DProperties::kBoundingCube}};
// clang-format on

std::string SmallLetters(std::string_view text) {
    std::string result(text);
    for (char& letter : result)
        if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
    return result;
}

void ReadArrow(const AttributeReader& attributes, const std::string& name, Arrowhead& arrow) {
    attributes.update(name, kArrowTypes, arrow.type);
    // The measure is appended to the prefix, so "startarrow" and "width" look up
    // "startarrowwidth".
    auto step = [&](const char* measure) {
        return attributes.choice(name + measure, kArrowSteps).value_or(1);
    };
    // Numbers the nine pairs of width and length from 1 to 9 and leaves 0 for no arrowhead. Wide
    // and long give 2 * 3 + 2 + 1 = 9, and the middle step in both gives 1 * 3 + 1 + 1 = 5. The
    // type decides between the two cases, so it has to be read first.
    arrow.size =
        arrow.type == ArrowheadType::none ? 0 : static_cast<uint8_t>(step("width") * 3 + step("length") + 1);
}

// Values separated by commas, any of which may be missing.
void ReadFractions(std::string_view text, std::initializer_list<double*> fields) {
    // TakeField shortens the local view, so the targets are filled in order. In ",0.5" the empty
    // field uses up the first target, which keeps its value, and the second gets 0.5.
    for (double* field : fields) SetIfGiven(*field, ParseVmlFraction(TakeField(text, ",")));
}

// Bare numbers count as EMU already. A field that gives no length leaves its target as it was.
void ReadEmus(std::string_view text, std::initializer_list<int32_t*> fields) {
    for (int32_t* field : fields)
        if (auto emu = ParseLength(TakeField(text, ","), LengthUnit::emu, LengthUnit::emu))
            *field = ToInt(*emu);
}

void ReadShadowOffset(std::string_view text, double width, double height, VxPoint& offset) {
    for (auto [field, extent] : {std::pair(&offset.x, width), std::pair(&offset.y, height)}) {
        const std::string_view value = TakeField(text, ",");
        // A percentage is a share of the extent in twips, and the last factor turns twips into
        // EMU: 50% of a width of 2000 twips is 0.5 * 2000 * 635 = 635000. A percentage that cannot
        // be parsed sets the offset to 0, whereas a length that cannot be parsed keeps the former
        // one.
        if (value.ends_with('%'))
            *field =
                ToInt(ParseVmlFraction(value).value_or(0) * extent * static_cast<int32_t>(LengthUnit::twip));
        else
            ReadEmus(value, {field});
    }
}

// Amounts of light are fixed-point numbers, with or without the "f".
void ReadLevel(const AttributeReader& attributes, std::string_view name, double& level) {
    const std::optional<double> value = ParseVmlFraction(attributes.text(name));
    // Numbers above 2 are taken as fixed-point values without their suffix, so "32768" becomes
    // 0.5, while "0.5" and "1.5" stay as they are.
    if (value) level = *value > 2 ? *value / 65536 : *value;
}

// Starts from a default scene, so that ReadVmlExtrusion can tell by comparison whether the element
// changed anything.
Scene3DProperties ReadScene(const AttributeReader& attributes) {
    Scene3DProperties scene;
    ReadLevel(attributes, "brightness", scene.ambientIntensity);
    ReadLevel(attributes, "lightlevel", scene.keyLight.intensity);
    ReadLevel(attributes, "lightlevel2", scene.fillLight.intensity);
    ReadEmus(attributes.text("lightposition"), {&scene.keyLight.x, &scene.keyLight.y, &scene.keyLight.z});
    ReadEmus(attributes.text("lightposition2"), {&scene.fillLight.x, &scene.fillLight.y, &scene.fillLight.z});
    SetIfGiven(scene.skewAngle, attributes.real("skewangle"));
    SetIfGiven(scene.skewAmount, attributes.number("skewamt"));
    attributes.update("render", kRenderModes, scene.renderMode);
    ReadFractions(attributes.text("rotationangle"), {&scene.rotationX, &scene.rotationY});
    ReadFractions(attributes.text("viewpointorigin"), {&scene.originX, &scene.originY});
    ReadEmus(attributes.text("viewpoint"), {&scene.viewpointX, &scene.viewpointY, &scene.viewpointZ});
    // For other types the projection and switches of the default scene remain.
    if (attributes.text("type") == "perspective") {
        scene.isParallel = false;
        scene.switches = Scene3DProperties::kPerspective;
    }
    return scene;
}

}  // namespace

// "solid" is not in the table; it takes the same way to the solid pen as an unknown word.
uint8_t ParseDashStyle(std::string_view text) {
    return ValueOfName(kDashStyles, SmallLetters(text)).value_or(kPenSolid);
}

// Unknown words give 1, which is also the value of a new Stroke.
uint8_t ParseCompoundLineStyle(std::string_view text) {
    return ValueOfName(kLineStyles, SmallLetters(text)).value_or(1);
}

void Stroke::readAttributes(const AttributeReader& attributes, LengthUnit bareUnit) {
    SetIfGiven(on, attributes.flag("on"));
    SetIfGiven(color, attributes.find("color"));
    // Replaces a weight from the shape's strokeweight attribute, which was read earlier into the
    // same record.
    readWeight(attributes.text("weight"), bareUnit);
    ReadFractions(attributes.text("opacity"), {&opacity});
    if (auto text = attributes.find("dashstyle")) dashStyle = ParseDashStyle(*text);
    if (auto text = attributes.find("linestyle")) lineStyle = ParseCompoundLineStyle(*text);
    attributes.update("endcap", kLineCaps, cap);
    attributes.update("joinstyle", kLineJoins, join);
    ReadArrow(attributes, "startarrow", startArrow);
    ReadArrow(attributes, "endarrow", endArrow);
}

// Without a valid length the weight stays as it was, possibly empty, and the conversion then
// chooses the default. If bare numbers are EMU, "9525" gives 15 twips, as "0.75pt" does. Negative
// weights become 0.
void Stroke::readWeight(std::string_view text, LengthUnit bareUnit) {
    if (std::optional<double> twips = ParseLength(text, bareUnit, LengthUnit::twip))
        weight = std::clamp(ToInt(RoundHalfAwayD(*twips)), 0, kHeaviestStroke);
}

void Fill::readAttributes(const AttributeReader& attributes) {
    SetIfGiven(on, attributes.flag("on"));
    // Must come before the colours, because isPicture() tests the type.
    attributes.update("type", kFillTypes, type);
    SetIfGiven(color, attributes.find("color"));
    // Only the fill element's own colour is copied here; the shape's fillcolor attribute sets
    // `color` alone.
    if (isPicture()) SetIfGiven(colorBehind, attributes.find("color"));
    SetIfGiven(color2, attributes.find("color2"));
    SetIfGiven(colors, attributes.find("colors"));
    SetIfGiven(relationId, attributes.find("r:id"));
    ReadFractions(attributes.text("opacity"), {&opacity});
    SetIfGiven(rotate, attributes.flag("rotate"));
    SetIfGiven(angle, attributes.number("angle"));
    SetIfGiven(focus, attributes.number("focus"));
    ReadFractions(attributes.text("focusposition"), {&focusX, &focusY});
}

void Shadow::readAttributes(const AttributeReader& attributes, double width, double height) {
    SetIfGiven(on, attributes.flag("on"));
    attributes.update("type", kShadowTypes, type);
    SetIfGiven(color, attributes.find("color"));
    ReadFractions(attributes.text("opacity"), {&opacity});
    // The offset of a new record is 25400 EMU, or 2 points, and each axis keeps it unless the text
    // gives a value.
    ReadShadowOffset(attributes.text("offset"), width, height, offset);
    ReadShadowOffset(attributes.text("offset2"), width, height, offset2);
    ReadFractions(attributes.text("origin"), {&origin[0], &origin[1]});
    // Omitted entries keep their value, which is 0 in a new record: "1.5,,,1.5" sets only the
    // first and fourth.
    ReadFractions(attributes.text("matrix"),
                  {&matrix[0], &matrix[1], &matrix[2], &matrix[3], &matrix[4], &matrix[5]});
}

void ImageData::readAttributes(const AttributeReader& attributes) {
    SetIfGiven(relationId, attributes.find("r:id"));
    title = attributes.wideText("o:title");
    SetIfGiven(isGrayscale, attributes.flag("grayscale"));
    SetIfGiven(isBilevel, attributes.flag("bilevel"));
    // Pairs each attribute that holds a single fraction with the field it sets.
    const Named<double*> fractions[] = {{"cropleft", &crop.left},    {"croptop", &crop.top},
                                        {"cropright", &crop.right},  {"cropbottom", &crop.bottom},
                                        {"blacklevel", &blackLevel}, {"gain", &gain},
                                        {"opacity", &opacity}};
    for (const auto& [name, field] : fractions) ReadFractions(attributes.text(name), {field});
}

Extrusion ReadVmlExtrusion(const AttributeReader& attributes) {
    Extrusion extrusion;
    Object3DProperties& object = extrusion.object;
    SetIfGiven(object.isOn, attributes.flag("on"));
    SetIfGiven(object.isMetallic, attributes.flag("metal"));
    // The two flags are kept both as booleans and as bits of `switches`, so the bits are set after
    // the booleans have been read.
    if (object.isOn) object.switches |= Object3DProperties::kOn;
    if (object.isMetallic) object.switches |= Object3DProperties::kMetallic;
    if (std::optional<std::string_view> color = attributes.find("color")) {
        // No fill colour is known here, so a colour that is relative to the fill is worked out
        // from 0.
        object.extrusionColor = ParseVmlFillModifier(*color, 0);
        object.usesExtrusionColor = true;
    }
    ReadLevel(attributes, "specularity", object.specularAmount);
    ReadLevel(attributes, "diffusity", object.diffuseAmount);
    ReadEmus(attributes.text("backdepth"), {&object.extrudeBackward});
    // An element that only repeats default values for light and view counts as one without them,
    // and the scene stays empty.
    if (Scene3DProperties scene = ReadScene(attributes); scene != Scene3DProperties())
        extrusion.scene = scene;
    return extrusion;
}

}  // namespace kx::vml
