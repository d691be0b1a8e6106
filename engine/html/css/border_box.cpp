/*
 * Turns border declarations of CSS into a style, width and colour for each side, and these into
 * the lines that the document model draws. The property name is taken apart at its hyphens to find
 * the side and the aspect, then each word of the value is parsed and merged into the sides
 * concerned. Values that no declaration gave stay empty, so that boxes can be merged in the order
 * of their rules. Defaults come in at the end, when a line is made.
 */
#include "engine/html/css/border_box.h"

#include "engine/common/xml/xml_values.h"
#include "engine/html/css/lengths.h"
#include "engine/html/text/ascii.h"
#include "engine/paint/pen_attributes.h"

namespace kx::html {

namespace {

// In twips, so one point. It is the keyword "medium" and also the width of a visible border that
// was given none.
constexpr int32_t kMediumWidth = 20;

std::optional<BorderStyle> borderStyleCode(std::string_view word) {
    using enum BorderStyle;
    constexpr Keyword<BorderStyle> kStyles[] = {{"none", none},
                                                {"hidden", none},
                                                {"solid", solid},
                                                {"dashed", dashed},
                                                {"dotted", dotted},
                                                {"double", doubled},
                                                {"groove", doubled},
                                                {"ridge", doubled},
                                                {"inset", doubled},
                                                {"outset", doubled},
                                                {"dot-dot-dash", dotDotDash}};
    return FindKeyword(kStyles, word);
}

// Tries a length first and the keywords after it. Negative widths become 0, which makes the border
// invisible, and wide ones stop at 1440 twips, an inch.
std::optional<int32_t> readBorderWidth(std::string_view word) {
    constexpr int32_t kWidest = 1440;
    constexpr Keyword<int32_t> kWidths[] = {{"thin", 15}, {"medium", kMediumWidth}, {"thick", 40}};
    const std::optional<CssLength> length = makeCssLength(word);
    if (!length) return FindKeyword(kWidths, word);
    if (length->kind == CssLength::Kind::percent) return std::nullopt;  // CSS has no such borders
    return std::clamp(lengthTextToTwips(word), 0, kWidest);
}

bool IsTransparent(std::string_view word) {
    // The lengths fit "#rgba" and "#rrggbbaa" with their hash. Such a colour is transparent if
    // parseHtmlColor finds nothing to paint in it.
    const bool hasOpacity = StartsNoCase(word, "rgb") || StartsNoCase(word, "hsl") ||
                            (word.starts_with('#') && (word.size() == 5 || word.size() == 9));
    return EqualsNoCase(word, "transparent") || (hasOpacity && !parseHtmlColor(word));
}

// Parses one word as the style, width or colour of a border, or only as `aspect` if that is given. Nothing
// for an invalid word.
std::optional<CssBorder> ReadWord(std::string_view word, std::string_view aspect) {
    const auto allows = [&](std::string_view name) { return aspect.empty() || aspect == name; };
    if (const auto color = parseHtmlColor(word); color && allows("color")) return CssBorder{.color = color};
    // A valid word that sets nothing: reading goes on, and toLine takes the colour of the text
    // where none is set.
    if (EqualsNoCase(word, "currentcolor") && allows("color")) return CssBorder();
    if (IsTransparent(word) && allows("color")) return CssBorder{.color = kNoColor};
    if (const auto style = borderStyleCode(word); style && allows("style")) return CssBorder{.style = style};
    if (const auto width = readBorderWidth(word); width && allows("width")) return CssBorder{.width = width};
    return std::nullopt;
}

}  // namespace

void CssBorder::merge(const CssBorder& other) {
    SetIfGiven(style, other.style);
    SetIfGiven(width, other.width);
    SetIfGiven(color, other.color);
}

CBorderLine CssBorder::toLine(uint32_t textColor) const {
    constexpr uint8_t kSingle = 1, kDouble = 2;
    // An empty style compares as less than none, so a border without a style is invisible, while
    // one without a width or colour can still be drawn.
    if (!isVisible()) return {.color = kNoColor, .dashStyle = 0, .compoundKind = 0, .width = 0};
    const uint8_t dash = style == BorderStyle::dashed       ? kPenDash
                         : style == BorderStyle::dotted     ? kPenDot
                         : style == BorderStyle::dotDotDash ? kPenLongDashDotDot
                                                            : kPenSolid;
    return {color.value_or(textColor), dash, style == BorderStyle::doubled ? kDouble : kSingle,
            width.value_or(kMediumWidth)};
}

void CssBorderBox::read(std::string_view property, std::string_view value) {
    constexpr Keyword<Side> kSideNames[] = {
        {"top", kTop}, {"right", kRight}, {"bottom", kBottom}, {"left", kLeft}};
    if (TakeUpTo(property, "-") != "border") return;
    // For "border-left-color" the side is left and the aspect "color". For "border-width" no side
    // is found, so the aspect is "width". For "border" it is empty and admits each kind of word.
    // An aspect such as "radius" admits none, which leaves the list of words empty.
    std::string_view behindSide = property;
    const std::optional<Side> only = FindKeyword(kSideNames, TakeUpTo(behindSide, "-"));
    const std::string_view aspect = only ? behindSide : property;

    std::vector<CssBorder> words;
    for (std::string_view word : Split(value)) {
        const std::optional<CssBorder> read = ReadWord(word, aspect);
        // The words before an unreadable one still count.
        if (!read) break;
        words.push_back(*read);
    }
    if (words.empty()) return;
    for (Side side : kSides) {
        if (only && side != only) continue;
        // With an aspect the words belong to different sides: "border-width: 1px 2px" gives 1px to
        // top and bottom, 2px to right and left. Without one, each side takes all the words.
        if (!aspect.empty())
            sides[side].merge(words[only ? 0 : ValueOfSide(side, words.size())]);
        else
            for (const CssBorder& word : words) sides[side].merge(word);
    }
}

void CssBorderBox::merge(const CssBorderBox& other) {
    for (Side side : kSides) sides[side].merge(other.sides[side]);
}

// Searches in the order top, right, bottom, left. The pointer leads into this box and is valid as
// long as it is.
const CssBorder* CssBorderBox::firstVisible() const {
    const auto found = std::ranges::find_if(sides, &CssBorder::isVisible);
    return found == sides.end() ? nullptr : &*found;
}

}  // namespace kx::html
