// Converts Hebrew and Arabic text from logical order to visual order, with the letter forms for drawing from
// left to right.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace kx {

bool IsRtlChar(char16_t unit);
bool ContainsRtl(std::u16string_view text);
// Hebrew and basic Arabic letters only, not their presentation forms.
bool ContainsHebrewArabic(std::u16string_view text);
// Whether the first strong character is right-to-left. With `punctuationCounts`, also true for a text that
// begins with punctuation.
bool StartsRightToLeft(std::u16string_view text, bool punctuationCounts);

// The letters of a line in their joined forms. A lam that became one sign with its alef is 0.
std::u16string ShapeArabic(std::u16string_view text);

// A line in visual order, and the index of each character in the stored text. `rightToLeft` is the direction
// of its paragraph.
struct ReorderedText {
    std::u16string text;
    std::vector<size_t> positions;
};
ReorderedText ReorderText(std::u16string_view text, bool rightToLeft);

// The same for a line of several pieces with different fonts. The result consists of runs that belong to one
// piece each. Positions count over all pieces.
struct DrawnRun : ReorderedText {
    size_t piece = 0;
};
std::vector<DrawnRun> ReorderLine(std::span<const std::u16string_view> pieces, bool rightToLeft);

}  // namespace kx
