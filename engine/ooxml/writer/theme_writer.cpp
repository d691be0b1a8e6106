/*
 * Builds DrawingML theme parts in two forms: a full theme of which the caller can set the name and
 * colours, and an override that pins the colours and fonts of one chart. WriteTheme fills one XML
 * tree through the small add helpers. They append children to the node they are given, so the
 * order of the calls is the order of the elements, which the schema fixes. A helper returns a node
 * where its caller has more to append, and nothing is output before the final write().
 * KeepThemeOfChart decides whether a copied chart needs an override and has WriteThemeOverride
 * fill it.
 */
#include "engine/ooxml/writer/theme_writer.h"

#include <algorithm>
#include <tuple>

#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/ooxml/chart_reader/embedded_chart.h"
#include "engine/ooxml/writer/opc_writer.h"

namespace kx {

using namespace std::literals;

namespace {

// One row per writing system. addFonts takes a pointer to `major` or `minor`, so that the same
// loop serves both font lists.
struct ScriptFonts {
    const char* script;
    const char* major;
    const char* minor;
};
constexpr ScriptFonts kScriptFonts[] = {
    {"Jpan", "ＭＳ Ｐゴシック", "ＭＳ Ｐゴシック"},
    {"Hang", "맑은 고딕", "맑은 고딕"},
    {"Hant", "新細明體", "新細明體"},
    {"Arab", "Times New Roman", "Arial"},
    {"Hebr", "Times New Roman", "Arial"},
    {"Thai", "Angsana New", "Cordia New"},
    {"Ethi", "Nyala", "Nyala"},
    {"Beng", "Vrinda", "Vrinda"},
    {"Gujr", "Shruti", "Shruti"},
    {"Khmr", "MoolBoran", "DaunPenh"},
    {"Knda", "Tunga", "Tunga"},
    {"Guru", "Raavi", "Raavi"},
    {"Cans", "Euphemia", "Euphemia"},
    {"Cher", "Plantagenet Cherokee", "Plantagenet Cherokee"},
    {"Yiii", "Microsoft Yi Baiti", "Microsoft Yi Baiti"},
    {"Tibt", "Microsoft Himalaya", "Microsoft Himalaya"},
    {"Thaa", "MV Boli", "MV Boli"},
    {"Deva", "Mangal", "Mangal"},
    {"Telu", "Gautami", "Gautami"},
    {"Taml", "Latha", "Latha"},
    {"Syrc", "Estrangelo Edessa", "Estrangelo Edessa"},
    {"Orya", "Kalinga", "Kalinga"},
    {"Mlym", "Kartika", "Kartika"},
    {"Laoo", "DokChampa", "DokChampa"},
    {"Sinh", "Iskoola Pota", "Iskoola Pota"},
    {"Mong", "Mongolian Baiti", "Mongolian Baiti"},
    {"Viet", "Times New Roman", "Arial"},
    {"Uigh", "Microsoft Uighur", "Microsoft Uighur"},
};

// The fallback colours as RRGGBB, in the order that the schema asks for after a:dk1 and a:lt1.
// Those two are not here because their fallback is a system colour, which addColorScheme writes
// itself.
constexpr std::pair<const char*, uint32_t> kColors[] = {
    {"a:dk2", 0x1F497D},     {"a:lt2", 0xEEECE1},      {"a:accent1", 0x4F81BD}, {"a:accent2", 0xC0504D},
    {"a:accent3", 0x9BBB59}, {"a:accent4", 0x8064A2},  {"a:accent5", 0x4BACC6}, {"a:accent6", 0xF79646},
    {"a:hlink", 0x0000FF},   {"a:folHlink", 0x800080},
};

// How a style changes the colour of a shape. All in percent; 0 means no change.
struct Tone {
    // Only addGradient reads the position; addTone ignores it, so a solid fill or a line can leave
    // it at 0.
    int32_t position = 0;  // in a gradient
    int32_t tint = 0;
    int32_t shade = 0;
    int32_t saturation = 0;
};
// DrawingML counts percentages in thousandths and angles in 60000ths of a degree, so 50% is
// written as 50000 and 90 degrees as 5400000.
constexpr int32_t kPercent = 1000;
constexpr int32_t kDegree = 60000;

void addTone(XmlElementNode& parent, const Tone& tone) {
    // phClr stands for the colour that a shape names when it refers to the style. The changes are
    // its children and are applied in their order. A tone of {0, 50, 0, 300} gives a tint of 50000
    // and a satMod of 300000, and no shade.
    XmlElementNode& color = parent.addChildElement("a:schemeClr").addAttribute("val", "phClr");
    for (const auto& [name, percent] :
         {std::pair("a:tint", tone.tint), {"a:shade", tone.shade}, {"a:satMod", tone.saturation}})
        if (percent != 0) color.addChildElement(name).addIntAttribute("val", percent * kPercent);
}

// Writes the stops only. The caller must add a direction to the returned node with runUpward or
// runOutward, which puts it after a:gsLst as the schema demands.
XmlElementNode& addGradient(XmlElementNode& parent, std::initializer_list<Tone> stops) {
    XmlElementNode& gradient = parent.addChildElement("a:gradFill").addAttribute("rotWithShape", "1");
    XmlElementNode& list = gradient.addChildElement("a:gsLst");
    for (const Tone& stop : stops)
        addTone(list.addChildElement("a:gs").addIntAttribute("pos", stop.position * kPercent), stop);
    return gradient;
}

void runUpward(XmlElementNode& gradient, bool isScaled) {
    // Angles run clockwise from the left-to-right direction, so 270 degrees, written as 16200000,
    // points from the bottom to the top. The flag becomes 1 or 0.
    gradient.addChildElement("a:lin")
        .addIntAttribute("ang", 270 * kDegree)
        .addIntAttribute("scaled", isScaled);
}

// The centre is at half the width and `top` percent of the height.
void runOutward(XmlElementNode& gradient, int32_t top) {
    // The four insets describe the rectangle at which the gradient ends. Left and right add up to
    // 100%, and so do top and bottom, so it shrinks to a point. A `top` of -80 gives t = -80000
    // and b = 180000, a centre above the shape.
    gradient.addChildElement("a:path")
        .addAttribute("path", "circle")
        .addChildElement("a:fillToRect")
        .addIntAttribute("l", 50 * kPercent)
        .addIntAttribute("t", top * kPercent)
        .addIntAttribute("r", 50 * kPercent)
        .addIntAttribute("b", (100 - top) * kPercent);
}

void addColorScheme(XmlElementNode& scheme, const ThemeColors& own) {
    // Writes the caller's colour for a slot and tells whether there was one. The first entry of a
    // name wins when it is given twice, and a name that is no slot is never looked up and so has
    // no effect.
    const auto addOwn = [&](std::string_view name) {
        const auto color = std::ranges::find(own, name, &ThemeColors::value_type::first);
        if (color == own.end()) return false;
        scheme.addChildElement(name).addChildElement("a:srgbClr").addColorAttribute("val", color->second);
        return true;
    };
    // Without a colour of the caller, text and background follow the system's window colours.
    // lastClr holds the value for readers that can't ask the system. A colour of the caller
    // replaces this by a fixed a:srgbClr.
    for (const auto& [name, system, color] :
         {std::tuple("a:dk1", "windowText", "000000"), {"a:lt1", "window", "FFFFFF"}})
        if (!addOwn(name))
            scheme.addChildElement(name)
                .addChildElement("a:sysClr")
                .addAttribute("val", system)
                .addAttribute("lastClr", color);
    for (const auto& [name, color] : kColors)
        if (!addOwn(name))
            scheme.addChildElement(name).addChildElement("a:srgbClr").addColorAttribute("val", color);
}

// `face` selects the column of kScriptFonts, for headings or for body text. The schema wants
// latin, ea and cs first and the fonts by script after them.
void addFonts(XmlElementNode& fonts, const char* ScriptFonts::*face) {
    fonts.addChildElement("a:latin").addAttribute("typeface", "맑은 고딕");
    for (const char* name : {"a:ea", "a:cs"}) fonts.addChildElement(name).addAttribute("typeface", "");
    for (const ScriptFonts& row : kScriptFonts)
        fonts.addChildElement("a:font")
            .addAttribute("script", row.script)
            .addAttribute("typeface", row.*face);
}

// Shapes refer to the entries of this list by position, counted from 1, so their order has a
// meaning: plain, then a light gradient, then a stronger one. The schema asks for at least three
// entries, here and in the other three lists of the format scheme.
void addFillStyles(XmlElementNode& list) {
    addTone(list.addChildElement("a:solidFill"), {});
    runUpward(addGradient(list, {{0, 50, 0, 300}, {35, 37, 0, 300}, {100, 15, 0, 350}}), true);
    runUpward(addGradient(list, {{0, 0, 51, 130}, {80, 0, 93, 130}, {100, 0, 94, 135}}), false);
}

void addLineStyles(XmlElementNode& list) {
    // Widths are in EMU, 12700 to the point: 0.75, 2 and 3 points. Only the thinnest line changes
    // the colour, with a shade of 95% and a saturation of 105%. An empty Tone keeps the colour of
    // the shape.
    for (const auto& [width, tone] : {std::pair(9525, Tone{0, 0, 95, 105}), {25400, {}}, {38100, {}}}) {
        XmlElementNode& line = list.addChildElement("a:ln").addIntAttribute("w", width);
        line.addAttribute("cap", "flat").addAttribute("cmpd", "sng").addAttribute("algn", "ctr");
        addTone(line.addChildElement("a:solidFill"), tone);
        line.addChildElement("a:prstDash").addAttribute("val", "solid");
    }
}

// `distance` is in EMU and `opacity` in percent. The style is returned so that 3D settings can
// follow the a:effectLst, the place that the schema gives them.
XmlElementNode& addShadowStyle(XmlElementNode& list, int32_t distance, int32_t opacity) {
    XmlElementNode& style = list.addChildElement("a:effectStyle");
    XmlElementNode& shadow = style.addChildElement("a:effectLst").addChildElement("a:outerShdw");
    // A direction of 90 degrees is straight down. As rotWithShape is 0, the shadow stays below the
    // shape when that is turned.
    shadow.addIntAttribute("blurRad", 40000)
        .addIntAttribute("dist", distance)
        .addIntAttribute("dir", 90 * kDegree)
        .addAttribute("rotWithShape", "0");
    // The colour is fixed black, not phClr, so the shadow does not depend on the colour of the
    // shape. An opacity of 38 becomes an alpha of 38000.
    shadow.addChildElement("a:srgbClr")
        .addAttribute("val", "000000")
        .addChildElement("a:alpha")
        .addIntAttribute("val", opacity * kPercent);
    return style;
}

void addEffectStyles(XmlElementNode& list) {
    addShadowStyle(list, 20000, 38);
    addShadowStyle(list, 23000, 35);
    // The third style has the same shadow as the second and differs by the light and the bevel
    // that are added to it below.
    XmlElementNode& raised = addShadowStyle(list, 23000, 35);
    // Only the revolution varies: 20 degrees are written as 1200000. Camera and light both take
    // their turn as a child element, added after their attributes are set.
    const auto turn = [](XmlElementNode& parent, int32_t degrees) {
        parent.addChildElement("a:rot")
            .addAttribute("lat", "0")
            .addAttribute("lon", "0")
            .addIntAttribute("rev", degrees * kDegree);
    };
    XmlElementNode& scene = raised.addChildElement("a:scene3d");
    turn(scene.addChildElement("a:camera").addAttribute("prst", "orthographicFront"), 0);
    turn(scene.addChildElement("a:lightRig").addAttribute("rig", "threePt").addAttribute("dir", "t"), 20);
    raised.addChildElement("a:sp3d")
        .addChildElement("a:bevelT")
        .addIntAttribute("w", 63500)
        .addIntAttribute("h", 25400);
}

// The backgrounds have their own list, to which references count from 1001. The second has its
// centre above the page, the third in the middle.
void addBackgroundStyles(XmlElementNode& list) {
    addTone(list.addChildElement("a:solidFill"), {});
    runOutward(addGradient(list, {{0, 40, 0, 350}, {40, 45, 99, 350}, {100, 0, 20, 255}}), -80);
    runOutward(addGradient(list, {{0, 80, 0, 300}, {100, 0, 30, 200}}), 50);
}

}  // namespace

void WriteTheme(OpcWriter& package, const std::string& source, const std::string& part,
                std::string_view themeName, const ThemeColors& colors) {
    package.relate(source, OfficeRelationshipType("theme"), part);
    // The root must get its namespace before the part is written, as each name below carries the
    // prefix a. `elements` is the parent of the three schemes, which have to come as colours,
    // fonts and formats.
    XmlWriter xml(package.openPart(part, OfficeContentType("theme+xml")), "a:theme");
    XmlElementNode& elements =
        xml.root().addNamespace("xmlns:a").addAttribute("name", themeName).addChildElement("a:themeElements");
    addColorScheme(elements.addChildElement("a:clrScheme").addAttribute("name", "Office"), colors);

    XmlElementNode& fonts = elements.addChildElement("a:fontScheme").addAttribute("name", "Office");
    addFonts(fonts.addChildElement("a:majorFont"), &ScriptFonts::major);
    addFonts(fonts.addChildElement("a:minorFont"), &ScriptFonts::minor);

    XmlElementNode& formats = elements.addChildElement("a:fmtScheme").addAttribute("name", "Office");
    addFillStyles(formats.addChildElement("a:fillStyleLst"));
    addLineStyles(formats.addChildElement("a:lnStyleLst"));
    addEffectStyles(formats.addChildElement("a:effectStyleLst"));
    addBackgroundStyles(formats.addChildElement("a:bgFillStyleLst"));

    // Both are written without content and belong after a:themeElements, so they are added to the
    // root and not to `elements`.
    xml.root().addChildElement("a:objectDefaults");
    xml.root().addChildElement("a:extraClrSchemeLst");
    xml.write();
}

// The slots of a colour scheme, and the names by which charts refer to them.
constexpr std::pair<const char*, const char*> kColorSlots[] = {
    {"a:dk1", "tx1"},         {"a:lt1", "bg1"},         {"a:dk2", "tx2"},         {"a:lt2", "bg2"},
    {"a:accent1", "accent1"}, {"a:accent2", "accent2"}, {"a:accent3", "accent3"}, {"a:accent4", "accent4"},
    {"a:accent5", "accent5"}, {"a:accent6", "accent6"}, {"a:hlink", "hlink"},     {"a:folHlink", "folHlink"}};

// Each slot gets the colour that its name has on the page, so that the page's colour map is not needed.
void WriteThemeOverride(CStream& part, const ChartSurroundings& chart) {
    const dml::DmlTheme& theme = chart.theme;
    XmlWriter xml(part, "a:themeOverride");
    xml.root().addNamespace("xmlns:a");
    // accent1 serves as the test for whether the theme has a colour scheme at all. Without one the
    // element is left out, and the fonts can still be written.
    if (theme.colorScheme.resolveSchemeColor("accent1", nullptr)) {
        XmlElementNode& scheme = xml.root().addChildElement("a:clrScheme").addAttribute("name", "Page");
        // The name goes through the chart's colour map: where that sends bg1 to dk1, a:lt1 gets
        // the dark colour. A name that doesn't resolve gets the default colour, because a colour
        // scheme must have all twelve slots. Resolved colours have red and blue the other way
        // round than the writer expects.
        for (const auto& [slot, name] : kColorSlots)
            scheme.addChildElement(slot)
                .addChildElement("a:srgbClr")
                .addColorAttribute("val",
                                   SwapRedBlue(theme.colorScheme.resolveSchemeColor(name, &chart.colorMap)
                                                   .value_or(dml::ResolvedColor())
                                                   .color));
    }
    // A font scheme needs both collections, so with only one of them none is written.
    if (theme.majorFont && theme.minorFont) {
        XmlElementNode& fonts = xml.root().addChildElement("a:fontScheme").addAttribute("name", "Page");
        for (const auto& [element, faces] :
             {std::pair("a:majorFont", &*theme.majorFont), {"a:minorFont", &*theme.minorFont}}) {
            XmlElementNode& font = fonts.addChildElement(element);
            font.addChildElement("a:latin").addAttribute("typeface", Utf16ToUtf8(faces->latin));
            font.addChildElement("a:ea").addAttribute("typeface", Utf16ToUtf8(faces->eastAsian));
            font.addChildElement("a:cs").addAttribute("typeface", Utf16ToUtf8(faces->complexScript));
        }
    }
    xml.write();
}

// Fonts count as equal when their three faces are; a missing collection equals one with three
// empty names. Colours are compared slot by slot with no colour map, and one that is missing on
// one side only is a difference.
static bool HaveSameColorsAndFonts(const dml::DmlTheme& one, const dml::DmlTheme& other) {
    const auto facesOf = [](const std::optional<dml::DmlFontCollection>& fonts) {
        return fonts ? std::tuple(fonts->latin, fonts->eastAsian, fonts->complexScript)
                     : std::tuple(u""s, u""s, u""s);
    };
    const auto colorIn = [](const dml::DmlTheme& theme, const char* name) {
        const std::optional<dml::ResolvedColor> color = theme.colorScheme.resolveSchemeColor(name, nullptr);
        return color ? std::optional(color->color) : std::nullopt;
    };
    return facesOf(one.majorFont) == facesOf(other.majorFont) &&
           facesOf(one.minorFont) == facesOf(other.minorFont) &&
           std::ranges::all_of(kColorSlots, [&](const auto& slot) {
               // Skips the "a:" of the element name, so that "a:accent1" is looked up as
               // "accent1".
               return colorIn(one, slot.first + 2) == colorIn(other, slot.first + 2);
           });
}

void KeepThemeOfChart(OpcWriter& package, const std::string& copy, const ChartSurroundings& chart,
                      const dml::DmlTheme& around) {
    const std::string type = OfficeRelationshipType("themeOverride");
    // A chart theme without colours ends this at once, even if its fonts differ. An existing
    // override is kept, so a second call for the same copy adds nothing.
    if (!chart.theme.colorScheme.resolveSchemeColor("accent1", nullptr) ||
        package.linksOf(copy).findFirstByType(type) || HaveSameColorsAndFonts(chart.theme, around))
        return;
    // The name is derived from that of the chart: "charts/chart3.xml" gives
    // "charts/chart3_theme.xml". It is therefore as unique as the name of the copy.
    const std::string part = copy.substr(0, copy.rfind('.')) + "_theme.xml";
    WriteThemeOverride(package.openPart(part, OfficeContentType("themeOverride+xml")), chart);
    package.relate(copy, type, part);
}

}  // namespace kx
