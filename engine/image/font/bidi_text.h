// Hebrew and Arabic text: stored in reading order, drawn from right to left. These turn stored text into the
// order and the letter forms that drawing from left to right needs.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/common/ref_string.h"

namespace kx {

struct MemoTextBlock;

// Where a text comes from decides some rules. Document type codes are taken as they are.
constexpr int kBidiXlsWorkbook = 10;
constexpr int kBidiSheetText = 24;

bool IsRtlChar(char16_t unit);
// Arabic, Hebrew and Farsi language ids.
bool IsRtlLanguage(int languageId);
// The character that stands for this one where text runs the other way; most stand for themselves.
char16_t MirrorChar(char16_t unit);

bool ContainsRtl(std::u16string_view text);
// Hebrew and basic Arabic letters only, not their presentation forms.
bool ContainsHebrewArabic(std::u16string_view text);
// Whether the first character with a direction of its own runs from right to left. With
// `punctuationCounts`, so does a text that begins with punctuation.
bool StartsRightToLeft(std::u16string_view text, bool punctuationCounts);

// The text as it is drawn from left to right.
RefString ReorderRefString(std::u16string_view text, int mode, bool rightToLeftParagraph);
// The same, with the place that each character has in the text.
struct ReorderedText {
    std::u16string text;
    std::vector<size_t> positions;
};
ReorderedText ReorderText(std::u16string_view text, int mode, bool rightToLeftParagraph);

// Tags the right-to-left stretches of the block with an Arabic language run.
void MarkRtlRuns(MemoTextBlock& block, int mode);
// Fills `drawn` with the block as it is drawn from left to right, and answers where each of its characters
// stands in the block, counted over all paragraphs. Leaves it as it is, and answers nothing, when the block
// needs none.
std::vector<size_t> ReorderTextBlock(MemoTextBlock& block, MemoTextBlock& drawn, int mode);

}  // namespace kx
