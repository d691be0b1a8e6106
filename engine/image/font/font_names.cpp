/*
 * Turns the font name of a document into a FontId, and a FontId into the names of free fonts that
 * can stand in for it. FindFontId tries a fixed beginning, then cuts off one script or style
 * ending, searches a table and finally looks for "mono" in the name. TwinFamily and FamiliesLike
 * lead from the id to a font of the same widths or to looser substitutes, while IsSansSerif works
 * on the name alone. The results point into constant tables, so they stay valid for the whole run.
 */
#include "engine/image/font/font_names.h"

#include <algorithm>

#include "engine/common/text/characters.h"

namespace kx {

namespace {

// The first entry that matches wins, and several names may share an id. A name that ends in one of
// kAdditions would never be found here, because FindFontId cuts that ending off before it
// searches.
constexpr NamedFont kNames[] = {
    {u"batang", FontId::batang},
    {u"바탕", FontId::batang},
    {u"견고딕", FontId::batang},
    {u"gulim", FontId::gulim},
    {u"굴림", FontId::gulim},
    {u"times new roman", FontId::timesNewRoman},
    {u"times", FontId::timesNewRoman},
    {u"times-roman", FontId::timesNewRoman},
    {u"timesnewromanpsmt", FontId::timesNewRoman},
    {u"tms rmn", FontId::timesNewRoman},
    {u"arial", FontId::arial},
    {u"verdana", FontId::verdana},
    {u"tahoma", FontId::tahoma},
    {u"궁서", FontId::gungsuh},
    {u"dotum", FontId::dotum},
    {u"돋움", FontId::dotum},
    {u"palatino", FontId::palatino},
    {u"palatino linotype", FontId::palatino},
    {u"book antiqua", FontId::palatino},
    {u"comic sans ms", FontId::comicSansMs},
    {u"geneva", FontId::geneva},
    {u"garamond", FontId::garamond},
    {u"bodoni", FontId::bodoni},
    {u"ibdkjk+agaramond", FontId::adobeGaramond},
    {u"matisseitc", FontId::matisse},
    {u"휴먼아미체", FontId::humanAmiche},
    {u"monotype corsiva", FontId::monotypeCorsiva},
    {u"interpark_go530", FontId::interpark530},
    {u"interpark_go540", FontId::interpark540},
    {u"interpark_go550", FontId::interpark550},
    {u"interpark_mj430", FontId::interparkMyeongjo},
    {u"futura", FontId::futura},
    {u"hooge 05_53", FontId::hooge},
    {u"arial narrow", FontId::arialNarrow},
    {u"hy헤드라인m", FontId::hyHeadline},
    {u"hygothic-extra", FontId::hyHeadline},
    {u"hy견고딕", FontId::hyHeadline},
    {u"calibri", FontId::calibri},
    {u"calibri light", FontId::calibri},
    {u"georgia", FontId::georgia},
    {u"cambria", FontId::cambria},
    {u"cambria math", FontId::cambria},
    {u"helvetica", FontId::arial},
    {u"trebuchet ms", FontId::trebuchetMs},
    {u"castellar", FontId::castellar},
    {u"centaur", FontId::centaur},
    {u"century schoolbook", FontId::centurySchoolbook},
    {u"ＭＳ Ｐゴシック", FontId::msPGothic},
    {u"ms pgothic", FontId::msPGothic},
    {u"lucida sans unicode", FontId::lucidaSansUnicode},
    {u"newbaskerville-roman", FontId::newBaskerville},
    {u"courier new", FontId::courierNew},
    {u"courier", FontId::courierNew},  // and the others in which code has to keep its columns
    {u"consolas", FontId::courierNew},
    {u"lucida console", FontId::courierNew},
    {u"menlo", FontId::courierNew},
    {u"monaco", FontId::courierNew},
    {u"monospace", FontId::courierNew},
    {u"source code pro", FontId::courierNew},
    {u"fira code", FontId::courierNew},
    {u"cascadia code", FontId::courierNew},
    {u"inconsolata", FontId::courierNew},
    {u"sans-serif", FontId::arial},
    {u"serif", FontId::timesNewRoman},
    {u"바탕체", FontId::batangChe},
    {u"batangche", FontId::batangChe},
    {u"굴림체", FontId::gulimChe},
    {u"gulimche", FontId::gulimChe},
    {u"궁서체", FontId::gungsuhChe},
    {u"gungsuhche", FontId::gungsuhChe},
    {u"돋움체", FontId::dotumChe},
    {u"dotumche", FontId::dotumChe},
    {u"simsun", FontId::simSun},
    {u"宋体", FontId::simSun},
    {u"nsimsun", FontId::simSun},
    {u"新宋体", FontId::simSun},
    {u"simhei", FontId::gulimChe},  // and the others that have the same widths
    {u"黑体", FontId::gulimChe},
    {u"fangsong", FontId::gulimChe},
    {u"仿宋", FontId::gulimChe},
    {u"仿宋_gb2312", FontId::gulimChe},
    {u"kaiti", FontId::gulimChe},
    {u"楷体", FontId::gulimChe},
    {u"楷体_gb2312", FontId::gulimChe},
    {u"youyuan", FontId::gulimChe},
    {u"幼圆", FontId::gulimChe},
    {u"mingliu", FontId::gulimChe},
    {u"細明體", FontId::gulimChe},
    {u"ms gothic", FontId::gulimChe},
    {u"ＭＳ ゴシック", FontId::gulimChe},
    {u"ms mincho", FontId::gulimChe},
    {u"ＭＳ 明朝", FontId::gulimChe},
    {u"motoyalmaru", FontId::motoyaMaru},
    {u"symbol", FontId::symbol},
    {u"wingdings", FontId::wingdings},
    {u"monotype sorts", FontId::zapfDingbats},
    {u"zapf dingbats", FontId::zapfDingbats},
    {u"zapfdingbats", FontId::zapfDingbats},
    {u"itc zapf dingbats", FontId::zapfDingbats},
    {u"wingdings 2", FontId::wingdings2},
    {u"wingdings 3", FontId::wingdings3},
    {u"webdings", FontId::webdings},
    {u"mt extra", FontId::mtExtra},
};

// Compared by its beginning and not through kNames, so a name with a style behind it needs no
// entry of its own.
constexpr std::u16string_view kMalgunGothic = u"맑은 고딕";  // with or without a style behind it

// TwinFamily returns the first entry with the id, so a second twin for the same font would only be
// seen through TwinFamilies.
constexpr NamedFont kTwins[] = {
    {u"Liberation Serif", FontId::timesNewRoman},
    {u"Liberation Sans", FontId::arial},
    {u"Liberation Mono", FontId::courierNew},
    {u"Nimbus Sans Narrow", FontId::arialNarrow},
    {u"Carlito", FontId::calibri},
    {u"Caladea", FontId::cambria},
    {u"P052", FontId::palatino},
    {u"C059", FontId::centurySchoolbook},
    {u"Z003", FontId::monotypeCorsiva},
};

// Besides those that have a twin.
constexpr FontId kFontsWithSerifs[] = {FontId::timesNewRoman, FontId::georgia,       FontId::garamond,
                                       FontId::adobeGaramond, FontId::bodoni,        FontId::centaur,
                                       FontId::castellar,     FontId::newBaskerville};
// In order of preference, as FamiliesLike returns the list unchanged.
constexpr std::u16string_view kFamiliesWithSerifs[] = {u"Liberation Serif", u"Noto Serif", u"Droid Serif"};

// Their Latin letters are all half as wide as an ideograph.
constexpr FontId kFontsOfFixedPitch[] = {FontId::batangChe, FontId::gulimChe, FontId::gungsuhChe,
                                         FontId::dotumChe,  FontId::simSun,   FontId::motoyaMaru};
// Courier New is not among the fonts above because it has a twin, which is also the first choice
// here.
constexpr std::u16string_view kFamiliesOfFixedPitch[] = {u"Liberation Mono", u"DejaVu Sans Mono",
                                                         u"Droid Sans Mono"};

// Older systems had a font for each script, and documents name styles like fonts.
constexpr std::u16string_view kAdditions[] = {u" cyr", u" ce", u" greek", u" tur", u" baltic", u" bold"};

// Cuts off one addition at most, the first in the list that fits: "Arial CYR" has 9 characters,
// less 4 for " cyr" leaves "Arial", but "Arial Bold CYR" becomes "Arial Bold".
std::u16string_view WithoutAddition(std::u16string_view faceName) {
    for (const std::u16string_view addition : kAdditions) {
        // The min keeps the subtraction from wrapping around for a name shorter than the addition.
        // The whole name is then compared, and differs by its length.
        const size_t length = faceName.size() - std::min(faceName.size(), addition.size());
        if (SameFaceName(faceName.substr(length), addition)) return faceName.substr(0, length);
    }
    return faceName;
}

// Matched at the beginning of a name only, and as whole words, so "inter" covers "Inter Tight" but
// not "Interstate".
constexpr std::u16string_view kSansSerif[] = {
    u"aptos",     u"avenir",  u"bahnschrift", u"barlow",     u"candara", u"corbel", u"frutiger",
    u"helvetica", u"inter",   u"lato",        u"montserrat", u"myriad",  u"nunito", u"optima",
    u"oswald",    u"poppins", u"quicksand",   u"raleway",    u"roboto",  u"rubik",  u"san francisco",
    u"segoe ui",  u"sf pro",  u"tenorite",    u"trebuchet",  u"tw cen",  u"ubuntu", u"univers"};

// "DejaVu Sans Mono", "SFMono-Regular"
bool SaysMono(std::u16string_view faceName) {
    // The first "mono" in the name decides. In "SFMono-Regular" it is found after two steps and
    // "Mono-Reg" is not "monotype", so the answer is true; a name that begins with the foundry's
    // "Monotype" gives false.
    constexpr std::u16string_view kMono = u"mono", kMonotype = u"monotype";
    for (; faceName.size() >= kMono.size(); faceName.remove_prefix(1))
        if (SameFaceName(faceName.substr(0, kMono.size()), kMono))
            return !SameFaceName(faceName.substr(0, kMonotype.size()), kMonotype);
    return false;
}

}  // namespace

// The form of std::equal with both ends also compares the lengths, so a mere beginning is not a
// match. Case is folded on both sides, so the tables may be written in either case.
bool SameFaceName(std::u16string_view a, std::u16string_view b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                      [](char16_t x, char16_t y) { return ToLowerCode(x) == ToLowerCode(y); });
}

FontId FindFontId(std::u16string_view faceName) {
    // This comes before the ending is cut off, and is the one comparison here that is exact to the
    // letter.
    if (faceName.starts_with(kMalgunGothic)) return FontId::malgunGothic;
    faceName = WithoutAddition(faceName);
    // The table goes before SaysMono, so that a listed name keeps its own id whatever words it
    // contains. "Courier New Greek" arrives here as "Courier New" and gets courierNew.
    for (const NamedFont& font : kNames)
        if (SameFaceName(font.name, faceName)) return font.id;
    // An unlisted font of fixed pitch is treated as Courier New, so that columns of code stay
    // aligned.
    return SaysMono(faceName) ? FontId::courierNew : FontId::unknown;
}

bool IsSansSerif(std::u16string_view faceName) {
    // Captures faceName by reference: the loop below shortens it, and the test then applies to
    // what is left. The length is compared first, so the character behind the name is read only if
    // there is one.
    const auto begins = [&](std::u16string_view name) {
        return SameFaceName(faceName.substr(0, name.size()), name) &&
               (faceName.size() == name.size() || faceName[name.size()] == u' ');
    };
    // These names are tested before the loop, while faceName is still complete; the three general
    // words may stand at the start of a later word, too.
    if (std::ranges::any_of(kSansSerif, begins)) return true;
    // "Open Sans", "Century Gothic"
    for (; !faceName.empty(); faceName.remove_prefix(std::min(faceName.find(u' '), faceName.size() - 1) + 1))
        if (begins(u"sans") || begins(u"gothic") || begins(u"grotesk")) return true;
    return false;
}

// The names are as written in the table, with capitals; compare them with SameFaceName.
std::span<const NamedFont> TwinFamilies() { return kTwins; }

// No font is in both lists, so the order of the two tests does not matter. An unknown font gets an
// empty span.
std::span<const std::u16string_view> FamiliesLike(FontId font) {
    if (std::ranges::count(kFontsWithSerifs, font) > 0) return kFamiliesWithSerifs;
    if (std::ranges::count(kFontsOfFixedPitch, font) > 0) return kFamiliesOfFixedPitch;
    return {};
}

// The search is by id, so all names of a font lead to the same twin: "helvetica" and "arial" both
// give "Liberation Sans".
std::u16string_view TwinFamily(FontId font) {
    for (const NamedFont& twin : kTwins)
        if (twin.id == font) return twin.name;
    return {};
}

}  // namespace kx
