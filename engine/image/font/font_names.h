// The fonts that documents name and the engine knows: their widths (font_widths.h) and the free fonts made to
// the same measures.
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
    // Signs in place of letters
    symbol,
    wingdings,
    wingdings2,
    wingdings3,
    webdings,
};

// Capitals make no difference.
FontId FindFontId(std::u16string_view faceName);

struct NamedFont {
    std::u16string_view name;
    FontId id;
};

// Free families that have the same widths as a font, and much the same letters.
std::span<const NamedFont> TwinFamilies();
// Empty when there is none.
std::u16string_view TwinFamily(FontId font);

// Families whose letters may stand in for those of a font with serifs, the best first. None for other fonts.
std::span<const std::u16string_view> FamiliesLike(FontId font);

bool SameFaceName(std::u16string_view a, std::u16string_view b);

}  // namespace kx
