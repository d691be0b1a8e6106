#include "engine/pdf4/fonts/standard_fonts.h"

#include <algorithm>

#include "engine/common/platform.h"
#include "platform/canvas/typeface.h"

namespace kx::pdf {

namespace {

constexpr std::string_view kUrwFolder = "/usr/share/fonts/opentype/urw-base35/";
constexpr const char* kDesktopDisplayFont = "/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf";

struct NamedFont {
    std::string_view name;
    std::string_view file;
};

// In the order of StandardFont.
constexpr NamedFont kFonts[] = {
    {"Courier", "NimbusMonoPS-Regular.otf"},
    {"Courier-Bold", "NimbusMonoPS-Bold.otf"},
    {"Courier-BoldOblique", "NimbusMonoPS-BoldItalic.otf"},
    {"Courier-Oblique", "NimbusMonoPS-Italic.otf"},
    {"Helvetica", "NimbusSans-Regular.otf"},
    {"Helvetica-Bold", "NimbusSans-Bold.otf"},
    {"Helvetica-BoldOblique", "NimbusSans-BoldItalic.otf"},
    {"Helvetica-Oblique", "NimbusSans-Italic.otf"},
    {"Symbol", "StandardSymbolsPS.otf"},
    {"Times-Bold", "NimbusRoman-Bold.otf"},
    {"Times-BoldItalic", "NimbusRoman-BoldItalic.otf"},
    {"Times-Italic", "NimbusRoman-Italic.otf"},
    {"Times-Roman", "NimbusRoman-Regular.otf"},
    {"ZapfDingbats", "D050000L.otf"},
};

}  // namespace

std::optional<StandardFont> StandardFontNamed(std::string_view name) {
    const auto* found = std::ranges::find(kFonts, name, &NamedFont::name);
    if (found == std::end(kFonts)) return {};
    return static_cast<StandardFont>(found - kFonts);
}

StandardFont StandardFontLike(FontLook look) {
    using enum StandardFont;
    constexpr StandardFont kCourier[2][2] = {{courier, courierOblique}, {courierBold, courierBoldOblique}};
    constexpr StandardFont kTimes[2][2] = {{timesRoman, timesItalic}, {timesBold, timesBoldItalic}};
    constexpr StandardFont kHelvetica[2][2] = {{helvetica, helveticaOblique},
                                               {helveticaBold, helveticaBoldOblique}};
    return (look.isFixedWidth ? kCourier : look.isSerif ? kTimes : kHelvetica)[look.isBold][look.isItalic];
}

std::shared_ptr<Typeface> StandardFontSet::getFont(StandardFont font) {
    return fontOfFile(std::string(kUrwFolder).append(kFonts[static_cast<size_t>(font)].file));
}

std::shared_ptr<Typeface> StandardFontSet::fontOfFile(const std::string& path, int32_t face) {
    const auto [place, isNew] = m_typefaces.try_emplace({path, face});
    if (isNew) place->second = Typeface::fromFile(path, face);
    return place->second;
}

std::shared_ptr<Typeface> StandardFontSet::getDisplayFont() {
    const std::shared_ptr<Typeface> platforms = fontOfFile(BGetFontFilePath());
    return platforms ? platforms : fontOfFile(kDesktopDisplayFont);
}

}  // namespace kx::pdf
