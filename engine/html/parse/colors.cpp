/*
 * Turns the colour text of HTML and CSS into a colour and an opacity. ParseTranslucentColor reads
 * names and hexadecimal digits itself and hands functions to ParseFunction, which splits the
 * arguments and picks a converter from a table. Colours inside a function go back through
 * ParseTranslucentColor, so the two call each other. The converters give only the colour;
 * ParseFunction reads the opacity, and UnlessTransparent turns an opacity of 0 into an empty
 * result. parseHtmlColor finally lays the colour on white.
 */
#include "engine/html/parse/colors.h"

#include <array>
#include <cmath>
#include <numbers>
#include <string>

#include "engine/common/numbers.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/color_names.h"
#include "engine/image/bitmap/rgb.h"

namespace kx::html {

namespace {

using Color = std::optional<TranslucentColor>;
using Numbers = std::array<double, 3>;

// An opacity above 1 passes unchanged, because on() clamps it later.
Color UnlessTransparent(uint32_t color, double opacity) {
    return opacity > 0 ? Color(TranslucentColor{color, opacity}) : std::nullopt;
}

// "0.5", or a percentage of `whole`. "none" is 0.
double AmountOf(std::string_view text, double whole = 1) {
    // "50%" of 255 is 50 * 255 / 100 = 127.5.
    return StrToDouble(text) * (text.ends_with('%') ? whole / 100 : 1);
}

// A fraction of a full turn.
double TurnsOf(std::string_view angle) {
    const double number = StrToDouble(angle);
    // "grad" also ends with "rad", so it must be tested first. A number without a unit counts as
    // degrees.
    const double turns = angle.ends_with("turn")   ? number
                         : angle.ends_with("grad") ? number / 400
                         : angle.ends_with("rad")  ? number / (2 * std::numbers::pi)
                                                   : number / 360;
    // Subtracting the floor brings negative angles into range, too: -90 degrees are -0.25 turns,
    // and -0.25 - (-1) = 0.75.
    return turns - std::floor(turns);
}

// The arguments, which are apart by blanks, commas or a slash. Functions among them stay whole.
std::vector<std::string_view> ArgumentsOf(std::string_view function) {
    TakeUpTo(function, "(");
    if (function.ends_with(')')) function.remove_suffix(1);
    std::vector<std::string_view> arguments;
    size_t start = 0;
    int depth = 0;
    // Goes one step past the end, where a blank is assumed, so that the last argument is stored
    // like the others.
    for (size_t at = 0; at <= function.size(); ++at) {
        const char c = at < function.size() ? function[at] : ' ';
        // "rgb(1 2 3) 20%" gives "rgb(1 2 3)" and "20%", since the inner blanks are at depth 1 and
        // do not separate.
        depth += (c == '(') - (c == ')');
        if (depth > 0 || (c != ' ' && c != ',' && c != '/')) continue;
        // In ", " the blank comes directly behind the comma, so there is nothing between them to
        // store.
        if (at > start) arguments.push_back(function.substr(start, at - start));
        start = at + 1;
    }
    return arguments;
}

// ---- Colour spaces. Each gets the first three arguments.

using Arguments = std::vector<std::string_view>;

uint32_t FromRgb(const Arguments& parts) {
    const auto channel = [&](size_t part) {
        // Clamped before the cast, since 300 would wrap around to 44 in a byte. "50%" is 127.5 and
        // rounds to 128.
        return static_cast<uint8_t>(std::clamp(ToInt(std::round(AmountOf(parts[part], 255))), 0, 255));
    };
    return MakeColor(channel(0), channel(1), channel(2));
}

uint32_t FromHsl(const Arguments& parts) {
    // The percent sign is not looked at here: saturation and lightness are divided by 100 either
    // way.
    return ColorOf(HslToRgb({TurnsOf(parts[0]), StrToDouble(parts[1]) / 100, StrToDouble(parts[2]) / 100}));
}

uint32_t FromHwb(const Arguments& parts) {
    double white = StrToDouble(parts[1]) / 100, black = StrToDouble(parts[2]) / 100;
    // Shares that add up to more than 1 are scaled down to a grey: 80% white and 40% black become
    // 2/3 and 1/3, which leaves nothing of the hue. Smaller sums stay as they are.
    const double sum = std::max(white + black, 1.0);
    white /= sum;
    black /= sum;
    const RgbFractions pure = HslToRgb({TurnsOf(parts[0]), 1, 0.5});
    // With 20% white and 20% black, a channel of 1 becomes 0.8 and one of 0 becomes 0.2.
    const auto mixed = [&](double channel) { return channel * (1 - white - black) + white; };
    return ColorOf({mixed(pure.red), mixed(pure.green), mixed(pure.blue)});
}

// Takes linear light and applies the sRGB curve: 0.5 becomes about 0.735.
uint32_t FromLinear(const Numbers& rgb) {
    const auto encoded = [](double light) {
        // Negative light, which colours outside of sRGB give, takes the straight branch. A power
        // of it would not be a number, and the clamp could not repair that.
        const double curved = light <= 0.0031308 ? 12.92 * light : 1.055 * std::pow(light, 1 / 2.4) - 0.055;
        return std::clamp(curved, 0.0, 1.0);
    };
    return ColorOf({encoded(rgb[0]), encoded(rgb[1]), encoded(rgb[2])});
}

Numbers Multiplied(const std::array<Numbers, 3>& matrix, const Numbers& vector) {
    // Must start at zero, as the loops add to it.
    Numbers product{};
    for (size_t row = 0; row < product.size(); ++row)
        for (size_t column = 0; column < vector.size(); ++column)
            product[row] += matrix[row][column] * vector[column];
    return product;
}

// Goes from Lab to XYZ, then to linear RGB. Lightness 100 with a and b at 0 makes all roots 1, so
// XYZ is the white point and the matrix gives white.
uint32_t FromLabNumbers(double lightness, double a, double b) {
    constexpr Numbers kWhitePoint{0.96422, 1, 0.82521};  // D50
    constexpr std::array<Numbers, 3> kToRgb{{{3.1338561, -1.6168667, -0.4906146},
                                             {-0.9787684, 1.9161415, 0.0334540},
                                             {0.0719453, -0.2289914, 1.4052427}}};
    const double y = (lightness + 16) / 116;
    const Numbers roots{y + a / 500, y, y - b / 200};
    Numbers xyz{};
    for (size_t i = 0; i < xyz.size(); ++i) {
        const double cube = std::pow(roots[i], 3);
        // Dark values lie on a straight line instead of the cube: for lightness 0 the root is
        // 16/116, and 116 * root - 16 is 0, so black is exact. 216.0 keeps the division from being
        // one of integers, which would give 0.
        xyz[i] = kWhitePoint[i] * (cube > 216.0 / 24389 ? cube : (116 * roots[i] - 16) * 27 / 24389);
    }
    return FromLinear(Multiplied(kToRgb, xyz));
}

uint32_t FromOklabNumbers(double lightness, double a, double b) {
    constexpr std::array<Numbers, 3> kToCones{{{1, 0.3963377774, 0.2158037573},
                                               {1, -0.1055613458, -0.0638541728},
                                               {1, -0.0894841775, -1.2914855480}}};
    constexpr std::array<Numbers, 3> kToRgb{{{4.0767416621, -3.3077115913, 0.2309699292},
                                             {-1.2684380046, 2.6097574011, -0.3413193965},
                                             {-0.0041960863, -0.7034186147, 1.7076147010}}};
    Numbers cones = Multiplied(kToCones, {lightness, a, b});
    // The cube keeps the sign of a negative value. Lightness 1 without a and b gives three ones,
    // and each row of kToRgb adds up to about 1: white.
    for (double& cone : cones) cone = std::pow(cone, 3);
    return FromLinear(Multiplied(kToRgb, cones));
}

uint32_t FromLab(const Arguments& parts) {
    // 100% stands for 125 on the two axes, so "-50%" is -62.5.
    return FromLabNumbers(AmountOf(parts[0], 100), AmountOf(parts[1], 125), AmountOf(parts[2], 125));
}

uint32_t FromOklab(const Arguments& parts) {
    return FromOklabNumbers(AmountOf(parts[0]), AmountOf(parts[1], 0.4), AmountOf(parts[2], 0.4));
}

uint32_t FromLch(const Arguments& parts) {
    // Chroma and hue are the polar form of a and b: the cosine gives a, the sine b.
    const double chroma = AmountOf(parts[1], 150), angle = TurnsOf(parts[2]) * 2 * std::numbers::pi;
    return FromLabNumbers(AmountOf(parts[0], 100), chroma * std::cos(angle), chroma * std::sin(angle));
}

uint32_t FromOklch(const Arguments& parts) {
    const double chroma = AmountOf(parts[1], 0.4), angle = TurnsOf(parts[2]) * 2 * std::numbers::pi;
    return FromOklabNumbers(AmountOf(parts[0]), chroma * std::cos(angle), chroma * std::sin(angle));
}

// The forms with and without "a" share a converter, because ParseFunction reads a fourth argument
// for both.
constexpr Keyword<uint32_t (*)(const Arguments&)> kSpaces[] = {
    {"rgb", FromRgb}, {"rgba", FromRgb}, {"hsl", FromHsl},     {"hsla", FromHsl},    {"hwb", FromHwb},
    {"lab", FromLab}, {"lch", FromLch},  {"oklab", FromOklab}, {"oklch", FromOklch},
};

// "color(display-p3 1 0.5 0)"
uint32_t FromNamedSpace(const Arguments& parts) {
    // Argument 0 is the name of the space, so the channels start at 1.
    const auto channel = [&](size_t part) { return std::clamp(AmountOf(parts[part]), 0.0, 1.0); };
    const Numbers rgb{channel(1), channel(2), channel(3)};
    return parts[0].ends_with("-linear") ? FromLinear(rgb) : ColorOf({rgb[0], rgb[1], rgb[2]});
}

// "color-mix(in oklab, red 20%, white)". Where nothing is given, both have the same share.
Color MixOf(const Arguments& parts) {
    struct Part {
        Color color;
        std::optional<double> share;
    };
    std::vector<Part> mixed;
    // Skips "in" and the name of the space. Further words that are no colour are passed over.
    for (size_t i = 2; i < parts.size(); ++i) {
        if (parts[i].ends_with('%')) {
            if (!mixed.empty()) mixed.back().share = AmountOf(parts[i]);
        } else if (const Color color = ParseTranslucentColor(parts[i]); color || parts[i] == "transparent") {
            // "transparent" is kept as an empty colour, so that it still counts as one of the two.
            mixed.push_back({color, std::nullopt});
        }
    }
    if (mixed.size() != 2) return std::nullopt;
    // "red, white 30%" gives red 1 - 0.3 = 0.7.
    const double first = std::clamp(mixed[0].share.value_or(1 - mixed[1].share.value_or(0.5)), 0.0, 1.0);
    const auto& [above, below] = std::pair(mixed[0].color, mixed[1].color);
    if (!above || !below) {
        // A transparent partner adds no colour of its own and only thins the other: red 20% with
        // transparent is red at opacity 0.2.
        const Color& only = above ? above : below;
        return only ? UnlessTransparent(only->color, only->opacity * (above ? first : 1 - first))
                    : std::nullopt;
    }
    // The share serves as an opacity: red at 0.2 on white is (255, 204, 204).
    return UnlessTransparent(TranslucentColor{above->color, first}.on(below->color),
                             above->opacity * first + below->opacity * (1 - first));
}

// One may have others in it, which is why only short ones are read.
Color ParseFunction(std::string_view function) {
    constexpr size_t kLongest = 1024;
    if (function.size() > kLongest) return std::nullopt;
    const std::string_view name = function.substr(0, function.find('('));
    Arguments parts = ArgumentsOf(function);
    if (name == "color-mix") return MixOf(parts);
    if (name == "light-dark") return parts.empty() ? std::nullopt : ParseTranslucentColor(parts.front());
    // "rgb(from red r g b / 50%)" changes another colour: mostly how much shines through.
    if (parts.size() > 1 && parts.front() == "from") {
        // The channels behind the colour are not evaluated. In the example above, the last
        // argument gives 0.5.
        const Color from = ParseTranslucentColor(parts[1]);
        const bool hasOpacity = function.find('/') != function.npos;
        return from ? UnlessTransparent(from->color, hasOpacity ? AmountOf(parts.back()) : from->opacity)
                    : std::nullopt;
    }
    const bool isNamedSpace = name == "color";
    const auto space = FindKeyword(kSpaces, name);
    // The opacity is the argument behind these: number 3 in "rgb(0 0 0 / 50%)", number 4 in
    // "color(srgb 1 0 0 / 50%)". Having at least this many also keeps the converters within the
    // vector.
    const size_t count = isNamedSpace ? 4 : 3;
    if ((!space && !isNamedSpace) || parts.size() < count) return std::nullopt;
    return UnlessTransparent(isNamedSpace ? FromNamedSpace(parts) : (*space)(parts),
                             parts.size() > count ? AmountOf(parts[count]) : 1);
}

}  // namespace

bool IsColorFunction(std::string_view text) {
    constexpr std::string_view kOthers[] = {"color", "color-mix", "light-dark"};
    const std::string name = Lowered(text.substr(0, text.find('(')));
    // Without a parenthesis the name is as long as the text, so a bare "color" is not a function.
    return name.size() < text.size() && (FindKeyword(kSpaces, name) || std::ranges::count(kOthers, name) > 0);
}

uint32_t TranslucentColor::on(uint32_t behind) const {
    const auto shown = [&](uint8_t above, uint8_t below) {
        // The difference is an int and may be negative: black at 0.25 on white is 255 - 63.75,
        // rounded to 191.
        return static_cast<uint8_t>(std::lround(below + (above - below) * std::clamp(opacity, 0.0, 1.0)));
    };
    return MakeColor(shown(RedOf(color), RedOf(behind)), shown(GreenOf(color), GreenOf(behind)),
                     shown(BlueOf(color), BlueOf(behind)));
}

std::optional<TranslucentColor> ParseTranslucentColor(std::string_view text) {
    std::string name = Lowered(Trimmed(text));
    if (name.find('(') != name.npos) return ParseFunction(name);
    if (name == "windowtext") return TranslucentColor();
    if (const auto color = ColorOfName(name)) return TranslucentColor{*color};
    if (name.starts_with('#')) {
        name.erase(0, 1);
        // Doubles the digits from the last to the first, so that an insertion does not shift those
        // still to be read: "f80", "f800", "f8800", "ff8800".
        if (name.size() == 3 || name.size() == 4)
            for (size_t digit = name.size(); digit-- > 0;) name.insert(digit, 1, name[digit]);
    }
    // Six or eight digits are accepted without "#", too; the short forms need it.
    if ((name.size() != 6 && name.size() != 8) || !std::ranges::all_of(name, IsHexDigit)) return std::nullopt;
    const double opacity = name.size() == 8 ? ParseHex(name.substr(6)) / 255.0 : 1;
    // The text has red first, but the colour keeps red in the lowest byte: "ff8800" becomes
    // 0x000088FF.
    return UnlessTransparent(SwapRedBlue(static_cast<uint32_t>(ParseHex(name.substr(0, 6)))), opacity);
}

std::optional<TranslucentColor> ParseGradient(std::string_view function) {
    std::optional<TranslucentColor> first;
    // Directions and positions such as "to" or "50%" are no colours and give nothing. The search
    // goes on behind the first colour, since a later "transparent" overrules it.
    for (const std::string_view part : ArgumentsOf(function)) {
        if (EqualsNoCase(part, "transparent")) return TranslucentColor{kNoColor};
        if (!first) first = ParseTranslucentColor(part);
    }
    return first;
}

std::optional<uint32_t> parseHtmlColor(std::string_view text) {
    const std::optional<TranslucentColor> color = ParseTranslucentColor(text);
    // "#00000080" has opacity 128/255 and gives the grey 127. A transparent colour gives no
    // result, not white.
    return color ? std::optional(color->on(kWhite)) : std::nullopt;
}

}  // namespace kx::html
