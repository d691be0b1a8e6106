// Well-known fonts of documents, for which the engine has width tables (font_widths.h) and metric-compatible
// free fonts.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace kx {

enum class FontId : uint8_t {
    unknown,
    batang,
    gulim,
    timesNewRoman,
    arial,
    verdana,
    tahoma,
    gungsuh,
    dotum,
    palatino,
    comicSansMs,
    geneva,
    garamond,
    bodoni,
    adobeGaramond,
    malgunGothic,
    matisse,
    humanAmiche,
    monotypeCorsiva,
    interpark530,
    interpark540,
    interpark550,
    interparkMyeongjo,
    futura,
    hooge,
    arialNarrow,
    hyHeadline,
    calibri,
    georgia,
    cambria,
    trebuchetMs,
    castellar,
    centaur,
    centurySchoolbook,
    msPGothic,
    lucidaSansUnicode,
    newBaskerville,
    // Fixed pitch
    courierNew,
    batangChe,
    gulimChe,
    gungsuhChe,
    dotumChe,
    simSun,
    motoyaMaru,
    // Symbols instead of letters
    symbol,
    wingdings,
    wingdings2,
    wingdings3,
    webdings,
    zapfDingbats,
    mtExtra,
};

// Ignores case.
FontId FindFontId(std::u16string_view faceName);
// Of other fonts: whether the name is that of one without serifs, in any of its styles. Some programs tell of
// every font that it has them.
bool IsSansSerif(std::u16string_view faceName);

struct NamedFont {
    std::u16string_view name;
    FontId id;
};

// Free fonts with the same widths as a font, and similar letters.
std::span<const NamedFont> TwinFamilies();
// Empty when there is none.
std::u16string_view TwinFamily(FontId font);

// Substitutes for a font with serifs or of fixed pitch, the best first. Empty for other fonts.
std::span<const std::u16string_view> FamiliesLike(FontId font);

bool SameFaceName(std::u16string_view a, std::u16string_view b);

}  // namespace kx
