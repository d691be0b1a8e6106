// The formats of DrawingML text (ECMA-376 21.1.2): of runs, of paragraphs and their bullets, and the list
// styles that give a format to each level. Missing properties are inherited, so they are empty here.
#pragma once

#include <array>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/ooxml/drawing/theme.h"

namespace kx::dml {

struct DmlHyperlink {
    std::string part;
    std::string relationId;
    std::string action;
    std::u16string invalidUrl;
    std::u16string tgtFrame;
    std::u16string tooltip;
    bool endSnd = false;
    bool highlightClick = false;
    bool history = false;
    bool keepsTextColor = false;  // instead of using the theme's colour for links

    // The address; empty for a link with only an action.
    std::string target(OpcPackage& package) const;
};

// From hlinkClick, whose children are skipped.
DmlHyperlink createDmlHyperlink(ElementEvent& event);

// clang-format off
enum class Underline : uint8_t {
    none = 1, dash, dashHeavy, dashLong, dashLongHeavy, dbl, dotDash, dotDashHeavy, dotDotDash, dotDotDashHeavy,
    dotted, dottedHeavy, heavy, sng, wavy, wavyDbl, wavyHeavy, words
};
enum class Strike : uint8_t { none = 1, doubled, single };
enum class Capitals : uint8_t { none = 1, all, small };

enum class AutoNumberScheme : uint8_t {
    alphaLcParenBoth = 1, alphaLcParenR, alphaLcPeriod, alphaUcParenBoth, alphaUcParenR, alphaUcPeriod,
    arabic1Minus, arabic2Minus, arabicDbPeriod, arabicDbPlain, arabicParenBoth, arabicParenR, arabicPeriod,
    arabicPlain, circleNumDbPlain, circleNumWdBlackPlain, circleNumWdWhitePlain, ea1ChsPeriod, ea1ChsPlain,
    ea1ChtPeriod, ea1ChtPlain, ea1JpnChsDbPeriod, ea1JpnKorPeriod, ea1JpnKorPlain, hebrew2Minus,
    hindiAlpha1Period, hindiAlphaPeriod, hindiNumParenR, hindiNumPeriod, romanLcParenBoth, romanLcParenR,
    romanLcPeriod, romanUcParenBoth, romanUcParenR, romanUcPeriod, thaiAlphaParenBoth, thaiAlphaParenR,
    thaiAlphaPeriod, thaiNumParenBoth, thaiNumParenR, other
};
// clang-format on
// Empty for `other`.
std::string_view NameOfScheme(AutoNumberScheme scheme);

class DmlRunProperties : public ElementHandler {
public:
    std::optional<int32_t> size;      // hundredths of a point
    std::optional<int32_t> spacing;   // hundredths of a point, between characters
    std::optional<int32_t> kerning;   // hundredths of a point: from which size on
    std::optional<int32_t> baseline;  // percent, above 0 for a superscript
    std::optional<bool> bold;
    std::optional<bool> italic;
    std::optional<Underline> underline;
    std::optional<Strike> strike;
    std::optional<Capitals> caps;
    DmlFontCollection fonts;
    std::shared_ptr<DmlFill> fill;
    DmlColorHolder highlight;
    std::optional<DmlLineProperties> line;
    std::optional<DmlEffectContainer> effects;
    std::optional<DmlHyperlink> hyperlink;

    std::string lang;
    std::string altLang;
    std::string bookmark;
    std::optional<bool> dirty;
    std::optional<bool> err;
    std::optional<bool> kumimoji;
    std::optional<bool> noProof;
    std::optional<bool> normalizeH;
    std::optional<bool> smtClean;
    std::optional<int32_t> smtId;

    void startElement(ElementEvent& event) override;
};

// From rPr, defRPr or endParaRPr; it gets the element's children.
std::shared_ptr<DmlRunProperties> createDmlRunProperties(ElementEvent& event);

// Run properties from the nearest to the farthest inherited; any may be null.
using RunPropertiesChain = std::initializer_list<const DmlRunProperties*>;
// The first typeface in the chain for the script, resolved with the theme if there is one; otherwise a
// default.
std::u16string resolveLatinTypeface(RunPropertiesChain chain, const DmlTheme* theme);
std::u16string resolveEastAsianTypeface(RunPropertiesChain chain, const DmlTheme* theme);
std::u16string resolveSymbolTypeface(RunPropertiesChain chain);

struct DmlBulletProperties {
    // Also `character` if the paragraph only formats an inherited bullet.
    enum class Kind : uint8_t { autoNumber, picture, character };

    Kind kind = Kind::character;
    bool isNone = false;
    char16_t character = 0;
    std::optional<AutoNumberScheme> scheme;
    int32_t startAt = 1;
    std::optional<DmlBlipFill> picture;
    DmlColorHolder color;
    bool colorFollowsText = false;
    std::u16string typeface;
    bool typefaceFollowsText = false;
    std::optional<int32_t> sizePercent;
    std::optional<int32_t> sizePoints;

    // Whether it defines a bullet, or that there is none.
    bool choosesBullet() const { return isNone || kind != Kind::character || character != 0; }
};

struct TextSpacing {
    enum class Kind : uint8_t { line, before, after };

    bool isPercent = false;
    int32_t value = 0;  // percent, or twips
};

// In twips. `base` is the default, and the base of percentages.
int32_t spacingValue(int32_t base, const std::optional<TextSpacing>& spacing);

struct TextTabStop {
    enum class Alignment : uint8_t { center, decimal, left, right };

    Alignment alignment = Alignment::left;
    int32_t position = 0;  // twips
};

enum class TextAlignment : uint8_t { center = 1, distributed, justified, justifiedLow, left, right, other };
enum class FontAlignment : uint8_t { automatic = 1, bottom, baseline, center, top };

constexpr size_t kTextLevelCount = 9;

class DmlParagraphProperties : public ElementHandler {
public:
    std::optional<int32_t> level;  // below kTextLevelCount
    std::optional<TextAlignment> alignment;
    std::optional<FontAlignment> fontAlignment;
    // Twips.
    std::optional<int32_t> defaultTabSize;
    std::optional<int32_t> indent;
    std::optional<int32_t> leftMargin;
    std::optional<int32_t> rightMargin;
    std::vector<TextTabStop> tabStops;
    std::optional<bool> rightToLeft;
    bool eastAsianLineBreak = true;
    std::optional<bool> latinLineBreak;
    bool hangingPunctuation = false;
    std::optional<DmlBulletProperties> bullet;
    std::shared_ptr<DmlRunProperties> defaultRunProperties;

    const std::optional<TextSpacing>& spacingOf(TextSpacing::Kind kind) const {
        return m_spacings[static_cast<size_t>(kind)];
    }
    void setSpacing(TextSpacing::Kind kind, TextSpacing spacing) {
        m_spacings[static_cast<size_t>(kind)] = spacing;
    }

    void startElement(ElementEvent& event) override;

private:
    void readBullet(std::string_view name, ElementEvent& event);

    std::array<std::optional<TextSpacing>, 3> m_spacings;
};

// From pPr, defPPr, lvl1pPr and similar elements; it gets the element's children.
std::shared_ptr<DmlParagraphProperties> createDmlParagraphProperties(ElementEvent& event);

// The handler of lstStyle, and of the text styles of a slide master.
class DmlTextListStyle : public ElementHandler {
public:
    std::shared_ptr<DmlParagraphProperties> defaultLevel;
    std::array<std::shared_ptr<DmlParagraphProperties>, kTextLevelCount> levels;

    // Null if the style does not have it. A negative index means the first level.
    const DmlParagraphProperties* level(int32_t index) const;
    // The spacing of the default level, or else of this level.
    std::optional<TextSpacing> paragraphSpacing(int32_t levelIndex, TextSpacing::Kind kind) const;

    void startElement(ElementEvent& event) override;
};

}  // namespace kx::dml
