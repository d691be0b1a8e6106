// A theme part (ECMA-376 20.1.6): the values of scheme colours, two sets of fonts, and the fills, lines and
// effects to which the styles of shapes refer.
//
//     dml::DmlTheme theme;
//     package.parseMainChild({&theme}, "theme");
//
// A missing or damaged part results in an empty theme, without any colours, fonts and styles.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/common/text/utf8_text.h"
#include "engine/ooxml/drawing/line.h"

namespace kx {
class OpcPackage;
}

namespace kx::dml {

// Typefaces by script; empty where none is given.
class DmlFontCollection : public ElementHandler {
public:
    std::u16string latin;
    std::u16string eastAsian;
    std::u16string complexScript;
    std::u16string symbol;

    void startElement(ElementEvent& event) override;
};

// References to the theme's "major" or "minor" fonts; empty for any other index of a font reference.
DmlFontCollection ThemeFontsOf(std::string_view fontIdx);

class DmlExtraColorScheme : public ElementHandler {
public:
    DmlColorScheme colorScheme;

    void startElement(ElementEvent& event) override;
};

class DmlTheme : public ElementHandler {
public:
    DmlColorScheme colorScheme;
    std::optional<DmlFontCollection> majorFont;
    std::optional<DmlFontCollection> minorFont;
    DmlFillList fillStyles;
    DmlFillList backgroundFillStyles;
    DmlLineStyleList lineStyles;
    std::vector<DmlEffectContainer> effectStyles;
    std::vector<DmlExtraColorScheme> extraColorSchemes;

    // Returns false when the master has no readable theme.
    bool loadForMaster(OpcPackage& package, const Utf8Text& masterId);

    // By the index of a style reference, from 1; background fills from 1001. Null for an unknown index.
    const DmlFill* fillStyle(int32_t index) const;
    const DmlLineProperties* lineStyle(int32_t index) const;
    const DmlEffectContainer* effectStyle(int32_t index) const;

    // Resolves references like "+mj-lt" and "+mn-ea" to a typeface. Returns other names, and references to
    // missing fonts, unchanged.
    std::u16string resolveThemeFontRef(std::u16string typeface) const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
