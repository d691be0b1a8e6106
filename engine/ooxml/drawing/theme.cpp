/*
 * Reads a theme from element events and looks up the fonts, fills, lines and effects that shapes
 * refer to by name or number. DmlTheme receives the events and hands each list or font set to a
 * member that reads its children, while pure grouping elements pass through to the theme itself.
 * Lookups give null, or the unchanged name, where the theme has nothing to offer, and the pointers
 * they return point into the theme's own lists, so they must not outlive it or a new load.
 */
#include "engine/ooxml/drawing/theme.h"

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/package/element_flow.h"
#include "engine/ooxml/package/package.h"

namespace kx::dml {

namespace {

constexpr int32_t kBackgroundStyles = 1000;

constexpr Named<std::u16string DmlFontCollection::*> kScripts[] = {{"latin", &DmlFontCollection::latin},
                                                                   {"ea", &DmlFontCollection::eastAsian},
                                                                   {"cs", &DmlFontCollection::complexScript},
                                                                   {"sym", &DmlFontCollection::symbol}};

// Indexes count from 1 within each thousand: 2 and 1002 both mean the second style, while 0, 1000
// and negative numbers give null.
template <typename Style>
const Style* StyleAt(const std::vector<Style>& styles, int32_t index) {
    index %= kBackgroundStyles;
    return index >= 1 && index <= std::ssize(styles) ? &styles[static_cast<size_t>(index - 1)] : nullptr;
}

// Elements whose children must reach DmlTheme::startElement. For names missing here and there, the
// whole content is skipped.
bool OnlyGroups(std::string_view name) {
    return name == "theme" || name == "themeOverride" || name == "themeElements" || name == "fontScheme" ||
           name == "fmtScheme" || name == "effectStyleLst" || name == "extraClrSchemeLst";
}

}  // namespace

void DmlFontCollection::startElement(ElementEvent& event) {
    event.skip = true;
    const auto script = ValueOfName(kScripts, XmlLocalName(event.name));
    std::u16string typeface = script ? AttributeReader(event).wideText("typeface") : u"";
    // An empty typeface does not erase one that was set before.
    if (!typeface.empty()) this->*(*script) = std::move(typeface);
}

// Makes references rather than typefaces: "minor" gives "+mn-lt", "+mn-ea" and "+mn-cs", which
// resolveThemeFontRef later looks up. The symbol font stays empty.
DmlFontCollection ThemeFontsOf(std::string_view fontIdx) {
    DmlFontCollection fonts;
    if (fontIdx != "major" && fontIdx != "minor") return fonts;
    const std::u16string prefix = fontIdx == "major" ? u"+mj-" : u"+mn-";
    fonts.latin = prefix + u"lt";
    fonts.eastAsian = prefix + u"ea";
    fonts.complexScript = prefix + u"cs";
    return fonts;
}

// The colours and the map are siblings in the element but end up in one colour scheme.
void DmlExtraColorScheme::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "clrScheme")
        HandChildrenTo(colorScheme, event);
    else if (name == "clrMap")
        fillColorMap(colorScheme.map, event.attributes);
    else
        event.skip = true;
}

bool DmlTheme::loadForMaster(OpcPackage& package, const Utf8Text& masterId) {
    return package.parseMasterTheme({this}, masterId);
}

const DmlFill* DmlTheme::fillStyle(int32_t index) const {
    // The full index chooses the list, and StyleAt then reduces it: 3 is the third fill, 1003 the
    // third background fill.
    const auto* fill = StyleAt((index < kBackgroundStyles ? fillStyles : backgroundFillStyles).fills, index);
    return fill ? fill->get() : nullptr;
}

const DmlLineProperties* DmlTheme::lineStyle(int32_t index) const { return StyleAt(lineStyles.lines, index); }

const DmlEffectContainer* DmlTheme::effectStyle(int32_t index) const { return StyleAt(effectStyles, index); }

std::u16string DmlTheme::resolveThemeFontRef(std::u16string typeface) const {
    const bool isMajor = typeface.starts_with(u"+mj-");
    const std::optional<DmlFontCollection>& fonts = isMajor ? majorFont : minorFont;
    // Plain names also get as far as this with the minor fonts chosen, and are returned here.
    if (!fonts || !(isMajor || typeface.starts_with(u"+mn-"))) return typeface;
    const std::u16string_view script = std::u16string_view(typeface).substr(4);
    // The result may be empty if the theme names no typeface for the script, so callers need a
    // fallback.
    if (script == u"lt") return fonts->latin;
    if (script == u"ea") return fonts->eastAsian;
    if (script == u"cs") return fonts->complexScript;
    return typeface;
}

// Lists are emptied when their element starts, before its children arrive, so a second list
// replaces the first and the indexes begin at 1 again. An effect style is a handler inside a
// vector; that works because its children are finished before the next one is appended and may
// move it.
void DmlTheme::startElement(ElementEvent& event) {
    const std::string_view name = XmlLocalName(event.name);
    if (name == "clrScheme")
        HandChildrenTo(colorScheme, event);
    else if (name == "majorFont")
        HandChildrenTo(majorFont.emplace(), event);
    else if (name == "minorFont")
        HandChildrenTo(minorFont.emplace(), event);
    else if (name == "fillStyleLst")
        HandChildrenTo(fillStyles, event).fills.clear();
    else if (name == "bgFillStyleLst")
        HandChildrenTo(backgroundFillStyles, event).fills.clear();
    else if (name == "lnStyleLst")
        HandChildrenTo(lineStyles, event).lines.clear();
    else if (name == "effectStyleLst")
        effectStyles.clear();
    else if (name == "effectStyle")
        HandChildrenTo(effectStyles.emplace_back(), event);
    else if (name == "extraClrScheme")
        HandChildrenTo(extraColorSchemes.emplace_back(), event);
    else if (!OnlyGroups(name))
        event.skip = true;
}

}  // namespace kx::dml
