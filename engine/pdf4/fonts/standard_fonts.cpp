/*
 * Chooses and opens the fonts that stand in for those a document does not embed. A name is either
 * matched exactly or reduced to a look, which leads to one of fourteen standard fonts.
 * StandardFontSet then supplies that font from a built-in package or from an installed file, and
 * keeps whatever it has opened for later calls.
 */
#include "engine/pdf4/fonts/standard_fonts.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "platform/canvas/typeface.h"

namespace kx::pdf {

namespace {

// Upright and slanted fonts share a package and differ in `slant`; the name has to match exactly.
struct NamedFont {
    std::string_view name;
    std::string_view file;
    int32_t package;
    int32_t slant;
};

// In the order of StandardFontName.
constexpr NamedFont kFonts[] = {
    {"Courier", "NimbusMonoPS-Regular.otf", 0, 0},
    {"Courier-Bold", "NimbusMonoPS-Bold.otf", 1, 0},
    {"Courier-BoldOblique", "NimbusMonoPS-BoldItalic.otf", 1, 19},
    {"Courier-Oblique", "NimbusMonoPS-Italic.otf", 0, 19},
    {"Helvetica", "NimbusSans-Regular.otf", 2, 0},
    {"Helvetica-Bold", "NimbusSans-Bold.otf", 3, 0},
    {"Helvetica-BoldOblique", "NimbusSans-BoldItalic.otf", 3, 21},
    {"Helvetica-Oblique", "NimbusSans-Italic.otf", 2, 21},
    {"Symbol", "StandardSymbolsPS.otf", 4, 0},
    {"Times-Bold", "NimbusRoman-Bold.otf", 5, 0},
    {"Times-BoldItalic", "NimbusRoman-BoldItalic.otf", 5, 29},
    {"Times-Italic", "NimbusRoman-Italic.otf", 6, 29},
    {"Times-Roman", "NimbusRoman-Regular.otf", 6, 0},
    {"ZapfDingbats", "D050000L.otf", 7, 0},
};

}  // namespace

FontLook LookOfFont(std::string_view name, FontLook flags) {
    std::string words(name);
    StrToLowerInPlace(words);
    const auto says = [&words](auto... any) { return ((words.find(any) != words.npos) || ...); };
    // "Monotype" is the name of a foundry and says nothing about the width, though it contains
    // "mono".
    const bool isFixedWidth = says("courier", "consolas") || (says("mono") && !says("monotype"));
    const bool isSans =
        says("arial", "helvetica", "verdana", "tahoma", "calibri", "trebuchet", "segoe", "sans", "gothic");
    const bool isSerif = says("times", "georgia", "cambria", "garamond", "roman", "serif");
    // A sans name overrules both the serif flag and the word "serif": "MSSansSerif" contains both
    // words and counts as sans. The other three properties can only be added by the name, never
    // taken away.
    return {flags.isFixedWidth || isFixedWidth, !isSans && (flags.isSerif || isSerif),
            flags.isBold || says("bold"), flags.isItalic || says("italic", "oblique")};
}

std::optional<StandardFontName> StandardFontNamed(std::string_view name) {
    const auto* found = std::ranges::find(kFonts, name, &NamedFont::name);
    if (found == std::end(kFonts)) return {};
    // The place in kFonts is the value of the enumeration, so the two must keep the same order.
    return static_cast<StandardFontName>(found - kFonts);
}

StandardFontName StandardFontLike(FontLook look) {
    using enum StandardFontName;
    constexpr StandardFontName kCourier[2][2] = {{courier, courierOblique},
                                                 {courierBold, courierBoldOblique}};
    constexpr StandardFontName kTimes[2][2] = {{timesRoman, timesItalic}, {timesBold, timesBoldItalic}};
    constexpr StandardFontName kHelvetica[2][2] = {{helvetica, helveticaOblique},
                                                   {helveticaBold, helveticaBoldOblique}};
    // Weight picks the row and slope the column. Fixed width comes before serifs, so a typewriter
    // font with serifs becomes Courier.
    return (look.isFixedWidth ? kCourier : look.isSerif ? kTimes : kHelvetica)[look.isBold][look.isItalic];
}

// `number` has to be below kFontPackageCount. Fonts that use the same package share one copy.
const std::shared_ptr<const StandardFontPackage>& StandardFontSet::getPackage(int32_t number) {
    if (!m_packages[number])
        m_packages[number] = std::make_shared<StandardFontPackage>(StoredFontPackage(number));
    return m_packages[number];
}

StandardFont StandardFontSet::getFont(StandardFontName font) {
    const NamedFont& named = kFonts[static_cast<size_t>(font)];
    return {getPackage(named.package), named.slant};
}

std::shared_ptr<Typeface> StandardFontSet::installedFont(StandardFontName font) {
    // The folder and file name are simply joined, so the folder must end with a slash.
    return fontOfFile(std::string(m_urwFolder).append(kFonts[static_cast<size_t>(font)].file));
}

std::shared_ptr<Typeface> StandardFontSet::fontOfFile(const std::string& path, int32_t face) {
    // A file that cannot be opened leaves a null behind, and later calls do not try it again.
    // Faces of one collection file are kept apart by their index.
    const auto [place, isNew] = m_typefaces.try_emplace({path, face});
    if (isNew) place->second = Typeface::fromFile(path, face);
    return place->second;
}

}  // namespace kx::pdf
