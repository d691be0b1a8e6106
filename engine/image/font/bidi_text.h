// Hebrew and Arabic text: stored in reading order, drawn from right to left. These turn stored text into the
// order and the letter forms that drawing from left to right needs.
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
// Whether the first character with a direction of its own runs from right to left. With
// `punctuationCounts`, so does a text that begins with punctuation.
bool StartsRightToLeft(std::u16string_view text, bool punctuationCounts);

// A line as it is drawn from left to right, and the place that each character has in the stored text.
// `rightToLeft` is the direction of its paragraph.
struct ReorderedText {
    std::u16string text;
    std::vector<size_t> positions;
};
ReorderedText ReorderText(std::u16string_view text, bool rightToLeft);

// The same for a line that consists of pieces, each in a font of its own: in runs that each come from one
// piece. Positions count over all pieces.
struct DrawnRun : ReorderedText {
    size_t piece = 0;
};
std::vector<DrawnRun> ReorderLine(std::span<const std::u16string_view> pieces, bool rightToLeft);

}  // namespace kx
