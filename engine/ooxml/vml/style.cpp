/*
 * Turns a CSS-like style text into the fields of a Style. Tables map property names to member
 * pointers or, where a value needs parsing of its own, to small readers. parseStyle cuts the text
 * into declarations with TakeField; applyDeclaration then asks the tables in turn and stores the
 * converted value. Names in no table are passed over, and a declaration touches only its own
 * fields, so a later call adds to what earlier ones left.
 */
#include "engine/ooxml/vml/style.h"

#include <algorithm>
#include <cmath>

#include "engine/common/numbers.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/compose/char_class.h"

namespace kx::vml {

namespace {

// The value of 1 in fixed-point numbers with 16 fraction bits, which the suffixes "fd" and "f"
// mark.
constexpr double kFixedOne = 65536;

// clang-format off
constexpr Named<double Style::*> kLengths[] = {
    {"margin-left", &Style::marginLeft}, {"margin-top", &Style::marginTop}, {"left", &Style::left},
    {"top", &Style::top}, {"width", &Style::width}, {"height", &Style::height}};
constexpr Named<std::string Style::*> kWords[] = {
    {"mso-position-horizontal", &Style::hPosition}, {"mso-position-horizontal-relative", &Style::hRelative},
    {"mso-position-vertical", &Style::vPosition}, {"mso-position-vertical-relative", &Style::vRelative}};
constexpr Named<int32_t FrameInsets::*> kWrapDistances[] = {
    {"mso-wrap-distance-left", &FrameInsets::left}, {"mso-wrap-distance-top", &FrameInsets::top},
    {"mso-wrap-distance-right", &FrameInsets::right}, {"mso-wrap-distance-bottom", &FrameInsets::bottom}};
// These mean "on" without a value.
constexpr Named<bool Style::*> kMarks[] = {
    {"flipX", &Style::flipX}, {"flipY", &Style::flipY}, {"underBasic", &Style::underBasic}};
constexpr Named<Style::Position> kPositions[] = {
    {"static", Style::Position::inLine}, {"absolute", Style::Position::absolute},
    {"relative", Style::Position::relative}};
// clang-format on

int32_t ParseRotation(std::string_view text) {
    // 2949120fd is 2949120 / 65536 = 45 degrees. Text that is no number counts as 0.
    const double degrees = ParseReal(text).value_or(0) / (text.ends_with("fd") ? kFixedOne : 1);
    // fmod keeps the sign, so -90 needs the 360 added to become 270; the second remainder brings
    // 45 + 360 = 405 back to 45. Taking fmod before ToInt also keeps huge angles within the range
    // of an int.
    return (ToInt(std::fmod(degrees, 360)) + 360) % 360;
}

std::string_view WithoutQuotes(std::string_view text) {
    // With fewer than two characters there is no pair to take off, and size() - 2 would wrap
    // round, so a single quote mark stays.
    return text.size() >= 2 && (text.front() == '"' || text.front() == '\'') ? text.substr(1, text.size() - 2)
                                                                             : text;
}

void ReadShare(std::optional<int32_t>& share, std::string_view value) {
    constexpr int32_t kFarthest = 10000;  // values below -10000 mean that there is none
    const std::optional<int32_t> given = ParseBounded(value);
    // Both limits are allowed. A value beyond them, such as -10001, or one that cannot be parsed
    // leaves the share of an earlier declaration in place.
    if (given && *given >= -kFarthest && *given <= kFarthest) share = given;
}

// The properties that are no length, word or mark.
constexpr Named<void (*)(Style&, std::string_view)> kReaders[] = {
    {"position", [](Style& style,
                    std::string_view value) { SetIfGiven(style.position, ValueOfName(kPositions, value)); }},
    {"z-index", [](Style& style, std::string_view value) { SetIfGiven(style.zIndex, ParseBounded(value)); }},
    {"mso-left-percent", [](Style& style, std::string_view value) { ReadShare(style.leftShare, value); }},
    {"mso-top-percent", [](Style& style, std::string_view value) { ReadShare(style.topShare, value); }},
    {"rotation", [](Style& style, std::string_view value) { style.rotation = ParseRotation(value); }},
    {"flip",
     [](Style& style, std::string_view value) {
         // Both flags are written, so "y" also clears a flipX set before, and "x y" sets both.
         style.flipX = value.find('x') != value.npos;
         style.flipY = value.find('y') != value.npos;
     }},
    {"visibility", [](Style& style, std::string_view value) { style.visible = value != "hidden"; }},
    {"v-text-anchor",
     [](Style& style, std::string_view value) {
         // Only the start is compared, so "middle-center" is middle too. Other words mean top.
         style.textAnchor = value.starts_with("middle")   ? TextAnchor::middle
                            : value.starts_with("bottom") ? TextAnchor::bottom
                                                          : TextAnchor::top;
     }},
    {"layout-flow",
     [](Style& style, std::string_view value) {
         // mso-layout-flow-alt says more than layout-flow can, so its result must win in whichever
         // order the two are given.
         if (style.textDirection == kBottomToTop) return;
         style.textDirection = value.starts_with("vertical") ? uint8_t{kVerticalEastAsian} : uint8_t{0};
     }},
    {"mso-layout-flow-alt",
     [](Style& style, std::string_view value) {
         if (value == "bottom-to-top") style.textDirection = kBottomToTop;
     }},
    {"mso-wrap-style", [](Style& style, std::string_view value) { style.wraps = value != "none"; }},
    {"mso-fit-shape-to-text",
     [](Style& style, std::string_view value) { SetIfGiven(style.fitShapeToText, ParseBoolean(value)); }},
    {"font-family",
     [](Style& style, std::string_view value) { style.fontFamily = Utf8ToUtf16(WithoutQuotes(value)); }},
    {"font-size",
     [](Style& style, std::string_view value) { style.fontSize = ParseBounded(value, 1, INT16_MAX); }},
    {"font-weight", [](Style& style, std::string_view value) { style.isBold = value == "bold"; }},
    {"font-style", [](Style& style, std::string_view value) { style.isItalic = value == "italic"; }},
};

}  // namespace

// From " width : 10pt; left:0" with ";" this returns "width : 10pt" and leaves " left:0". Both are
// views into the caller's characters, which must outlive them.
std::string_view TakeField(std::string_view& text, std::string_view separators) {
    constexpr std::string_view kBlanks = " \t\r\n";
    // For blanks alone the search gives npos; min turns that into the whole length, as
    // remove_prefix must not pass the end.
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view field = text.substr(0, text.find_first_of(separators));
    // Without a separator the field reaches the end, and min stops the extra 1 from overrunning.
    // Non-empty text gets shorter with each call, which is what ends the loop in parseStyle.
    text.remove_prefix(std::min(field.size() + 1, text.size()));
    // If nothing is left, npos + 1 wraps to 0 and the result is empty.
    return field.substr(0, field.find_last_not_of(kBlanks) + 1);
}

// The suffix changes only the divisor: "32768f" is 0.5.
std::optional<double> ParseVmlFraction(std::string_view text) {
    return ParseFraction(text, text.ends_with('f') ? kFixedOne : 1);
}

void Style::parseStyle(std::string_view text, LengthUnit bareUnit) {
    while (!text.empty()) {
        std::string_view declaration = TakeField(text, ";");
        const std::string_view name = TakeField(declaration, ":");
        // A second colon ends the value: "a:b:c" gives the name "a" and the value "b".
        applyDeclaration(name, TakeField(declaration, ":"), bareUnit);
    }
}

void Style::applyDeclaration(std::string_view name, std::string_view value, LengthUnit bareUnit) {
    if (const auto length = ValueOfName(kLengths, name)) {
        // A length that cannot be parsed leaves the field as it was.
        SetIfGiven(this->*(*length), ParseLength(value, bareUnit, LengthUnit::twip));
    } else if (const auto word = ValueOfName(kWords, name)) {
        this->*(*word) = value;
    } else if (const auto side = ValueOfName(kWrapDistances, name)) {
        // Bare numbers are points here, whatever `bareUnit` says, so "9" becomes 180 twips. A
        // value that cannot be parsed gives 0 and not the field's default.
        wrapDistances.*(*side) = ToInt(ParseLength(value, LengthUnit::point, LengthUnit::twip).value_or(0));
    } else if (const auto mark = ValueOfName(kMarks, name)) {
        this->*(*mark) = true;
    } else if (const auto read = ValueOfName(kReaders, name)) {
        (*read)(*this, value);
    }
}

}  // namespace kx::vml
