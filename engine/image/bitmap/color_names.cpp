/*
 * Turns colour names into 0x00BBGGRR values and such values back into text. Both directions search
 * one sorted table that holds red in the high byte, so values are swapped on the way out and on
 * the way in. Drawing names are first tried as own colours, then with their shade prefix written
 * out, and at last as plain CSS names.
 */
#include "engine/image/bitmap/color_names.h"

#include <algorithm>
#include <cstdio>

#include "engine/common/text/characters.h"
#include "engine/common/xml/xml_values.h"
#include "engine/image/bitmap/pixel_color.h"

namespace kx {

namespace {

struct NamedColor {
    std::string_view name;
    uint32_t rgb;
};

// CSS Color Level 3, in ascending order, as 0xRRGGBB.
// clang-format off
constexpr NamedColor kColors[] = {
    {"aliceblue", 0xF0F8FF}, {"antiquewhite", 0xFAEBD7}, {"aqua", 0x00FFFF}, {"aquamarine", 0x7FFFD4},
    {"azure", 0xF0FFFF}, {"beige", 0xF5F5DC}, {"bisque", 0xFFE4C4}, {"black", 0x000000},
    {"blanchedalmond", 0xFFEBCD}, {"blue", 0x0000FF}, {"blueviolet", 0x8A2BE2}, {"brown", 0xA52A2A},
    {"burlywood", 0xDEB887}, {"cadetblue", 0x5F9EA0}, {"chartreuse", 0x7FFF00}, {"chocolate", 0xD2691E},
    {"coral", 0xFF7F50}, {"cornflowerblue", 0x6495ED}, {"cornsilk", 0xFFF8DC}, {"crimson", 0xDC143C},
    {"cyan", 0x00FFFF}, {"darkblue", 0x00008B}, {"darkcyan", 0x008B8B}, {"darkgoldenrod", 0xB8860B},
    {"darkgray", 0xA9A9A9}, {"darkgreen", 0x006400}, {"darkgrey", 0xA9A9A9}, {"darkkhaki", 0xBDB76B},
    {"darkmagenta", 0x8B008B}, {"darkolivegreen", 0x556B2F}, {"darkorange", 0xFF8C00},
    {"darkorchid", 0x9932CC}, {"darkred", 0x8B0000}, {"darksalmon", 0xE9967A}, {"darkseagreen", 0x8FBC8F},
    {"darkslateblue", 0x483D8B}, {"darkslategray", 0x2F4F4F}, {"darkslategrey", 0x2F4F4F},
    {"darkturquoise", 0x00CED1}, {"darkviolet", 0x9400D3}, {"deeppink", 0xFF1493}, {"deepskyblue", 0x00BFFF},
    {"dimgray", 0x696969}, {"dimgrey", 0x696969}, {"dodgerblue", 0x1E90FF}, {"firebrick", 0xB22222},
    {"floralwhite", 0xFFFAF0}, {"forestgreen", 0x228B22}, {"fuchsia", 0xFF00FF}, {"gainsboro", 0xDCDCDC},
    {"ghostwhite", 0xF8F8FF}, {"gold", 0xFFD700}, {"goldenrod", 0xDAA520}, {"gray", 0x808080},
    {"green", 0x008000}, {"greenyellow", 0xADFF2F}, {"grey", 0x808080}, {"honeydew", 0xF0FFF0},
    {"hotpink", 0xFF69B4}, {"indianred", 0xCD5C5C}, {"indigo", 0x4B0082}, {"ivory", 0xFFFFF0},
    {"khaki", 0xF0E68C}, {"lavender", 0xE6E6FA}, {"lavenderblush", 0xFFF0F5}, {"lawngreen", 0x7CFC00},
    {"lemonchiffon", 0xFFFACD}, {"lightblue", 0xADD8E6}, {"lightcoral", 0xF08080}, {"lightcyan", 0xE0FFFF},
    {"lightgoldenrodyellow", 0xFAFAD2}, {"lightgray", 0xD3D3D3}, {"lightgreen", 0x90EE90},
    {"lightgrey", 0xD3D3D3}, {"lightpink", 0xFFB6C1}, {"lightsalmon", 0xFFA07A}, {"lightseagreen", 0x20B2AA},
    {"lightskyblue", 0x87CEFA}, {"lightslategray", 0x778899}, {"lightslategrey", 0x778899},
    {"lightsteelblue", 0xB0C4DE}, {"lightyellow", 0xFFFFE0}, {"lime", 0x00FF00}, {"limegreen", 0x32CD32},
    {"linen", 0xFAF0E6}, {"magenta", 0xFF00FF}, {"maroon", 0x800000}, {"mediumaquamarine", 0x66CDAA},
    {"mediumblue", 0x0000CD}, {"mediumorchid", 0xBA55D3}, {"mediumpurple", 0x9370DB},
    {"mediumseagreen", 0x3CB371}, {"mediumslateblue", 0x7B68EE}, {"mediumspringgreen", 0x00FA9A},
    {"mediumturquoise", 0x48D1CC}, {"mediumvioletred", 0xC71585}, {"midnightblue", 0x191970},
    {"mintcream", 0xF5FFFA}, {"mistyrose", 0xFFE4E1}, {"moccasin", 0xFFE4B5}, {"navajowhite", 0xFFDEAD},
    {"navy", 0x000080}, {"oldlace", 0xFDF5E6}, {"olive", 0x808000}, {"olivedrab", 0x6B8E23},
    {"orange", 0xFFA500}, {"orangered", 0xFF4500}, {"orchid", 0xDA70D6}, {"palegoldenrod", 0xEEE8AA},
    {"palegreen", 0x98FB98}, {"paleturquoise", 0xAFEEEE}, {"palevioletred", 0xDB7093},
    {"papayawhip", 0xFFEFD5}, {"peachpuff", 0xFFDAB9}, {"peru", 0xCD853F}, {"pink", 0xFFC0CB},
    {"plum", 0xDDA0DD}, {"powderblue", 0xB0E0E6}, {"purple", 0x800080}, {"red", 0xFF0000},
    {"rosybrown", 0xBC8F8F}, {"royalblue", 0x4169E1}, {"saddlebrown", 0x8B4513}, {"salmon", 0xFA8072},
    {"sandybrown", 0xF4A460}, {"seagreen", 0x2E8B57}, {"seashell", 0xFFF5EE}, {"sienna", 0xA0522D},
    {"silver", 0xC0C0C0}, {"skyblue", 0x87CEEB}, {"slateblue", 0x6A5ACD}, {"slategray", 0x708090},
    {"slategrey", 0x708090}, {"snow", 0xFFFAFA}, {"springgreen", 0x00FF7F}, {"steelblue", 0x4682B4},
    {"tan", 0xD2B48C}, {"teal", 0x008080}, {"thistle", 0xD8BFD8}, {"tomato", 0xFF6347},
    {"turquoise", 0x40E0D0}, {"violet", 0xEE82EE}, {"wheat", 0xF5DEB3}, {"white", 0xFFFFFF},
    {"whitesmoke", 0xF5F5F5}, {"yellow", 0xFFFF00}, {"yellowgreen", 0x9ACD32}};
// clang-format on
static_assert(std::ranges::is_sorted(kColors, {}, &NamedColor::name));

// A binary search, which relies on the ascending order that the static_assert checks. The table is
// in lower case and the comparison is exact, so callers must pass lower case.
const NamedColor* Find(std::string_view name) {
    const NamedColor* found = std::ranges::lower_bound(kColors, name, {}, &NamedColor::name);
    // The search gives the first name that is not less, which need not be equal: "blux" lands on
    // "brown" and gives null. A name after "yellowgreen" lands on the end, which must be tested
    // before it is read.
    return found != std::end(kColors) && found->name == name ? found : nullptr;
}

}  // namespace

// Lowers a copy, since the view's characters can't be changed, and swaps the result: "Orange"
// finds 0xFFA500 and gives 0x00A5FF. Unknown and empty names give nullopt.
std::optional<uint32_t> ColorOfName(std::string_view name) {
    std::string lower(name);
    StrToLowerInPlace(lower);
    const NamedColor* found = Find(lower);
    return found ? std::optional(SwapRedBlue(found->rgb)) : std::nullopt;
}

std::optional<uint32_t> ColorOfDrawingName(std::string_view name) {
    // These values are already in 0x00BBGGRR order and are returned without a swap. They must be
    // tried first, because the expansion below would find the CSS colours, which differ in blue:
    // 0x8B here against 0x8F for "darkseagreen", and 0x78 against 0xD2 for "lightgoldenrodyellow".
    constexpr Named<uint32_t> kOwnColors[] = {{"dkSeaGreen", 0x8BBC8F}, {"ltGoldenrodYellow", 0x78FAFA}};
    if (const std::optional<uint32_t> own = ValueOfName(kOwnColors, name)) return own;
    constexpr Named<std::string_view> kShades[] = {{"dk", "dark"}, {"lt", "light"}, {"med", "medium"}};
    for (const auto& [prefix, shade] : kShades) {
        // The prefix must be in lower case, while the rest may have any case: "dkBlue" becomes
        // "darkBlue", is found as "darkblue" 0x00008B and gives 0x8B0000.
        if (!name.starts_with(prefix)) continue;
        // A failed expansion is no error, since full names can begin with a prefix too:
        // "mediumblue" becomes "mediumiumblue", which is not found, and the last line then looks
        // it up unchanged.
        if (const auto color = ColorOfName(std::string(shade).append(name.substr(prefix.size()))))
            return color;
    }
    return ColorOfName(name);
}

std::string colorText(uint32_t color) {
    const uint32_t rgb = SwapRedBlue(color);
    // Other names of the table are left out on purpose of the result: 0x00A5FF gives "#ffa500",
    // not "orange". Where two names share a value, the list decides, so 0x00FFFF in the table's
    // order is written "aqua" and not "cyan".
    for (std::string_view name : {"black", "maroon", "red", "green", "olive", "lime", "yellow", "navy",
                                  "purple", "teal", "gray", "silver", "blue", "fuchsia", "aqua", "white"}) {
        // The result of Find is used without a null test, so a name added to this list must also
        // be in the table.
        if (Find(name)->rgb == rgb) return std::string(name);
    }
    // Room for "#", six digits and the terminating zero. The digits are padded with zeros, so
    // 0x010000 gives "#000001".
    char digits[8];
    std::snprintf(digits, sizeof digits, "#%06x", rgb);
    return digits;
}

}  // namespace kx
