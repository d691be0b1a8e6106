// Thai marks, which are drawn above or below the previous letter.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/image/font/text_measure.h"

namespace kx {

enum class ThaiKind : uint8_t { control = 0, upperMark = 1, upperVowel = 2, base = 3, lowerVowel = 4 };

constexpr bool IsThai(char16_t unit) { return unit >= 0x0E01 && unit <= 0x0E5B; }
ThaiKind ThaiClass(char16_t unit);
// Whether `unit` is drawn onto `previous` instead of after it.
bool IsThaiCombinable(char16_t previous, char16_t unit);

// Corrections of the width and position of a Thai character.
struct ThaiPlacement {
    int32_t advance = 0;  // added to the character's width
    int32_t x = 0;        // horizontal offset in pixels
    int32_t y = 0;
};
// All zero for other characters and for an index outside the text.
ThaiPlacement ThaiMarkOffset(const CTextMeasure& measure, std::u16string_view text, int32_t index);

// The width of a character that follows `previous` (0 at the start). A `knownWidth` above 0 is used instead
// of measuring.
int32_t ThaiCharWidthInContext(const CTextMeasure& measure, char16_t previous, char16_t unit,
                               int32_t knownWidth = 0);
// The same for any script, at an index of the text. A surrogate pair has its width in the first half.
int32_t GetCharWidthThaiAware(const CTextMeasure& measure, std::u16string_view text, size_t index);
int32_t ThaiStringWidth(const CTextMeasure& measure, std::u16string_view text);
int32_t StringWidthThaiAware(const CTextMeasure& measure, std::u16string_view text);

struct CharNeighbours {
    char16_t previous = 0;
    char16_t beforePrevious = 0;
    char16_t next = 0;
    char16_t afterNext = 0;
};
// The width of a character of any script in a text; no value for line ends, tabs and no-break spaces. An
// Arabic letter is replaced with its contextual form.
std::optional<int32_t> ScriptCharWidth(const CTextMeasure& measure, char16_t& unit,
                                       const CharNeighbours& neighbours);

}  // namespace kx
