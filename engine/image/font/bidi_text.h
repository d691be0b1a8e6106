// Hebrew and Arabic text: stored in reading order, drawn from right to left. These turn stored text into the
// order and the letter forms that drawing from left to right needs.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx {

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

// ---- Lines that consist of pieces, each in a font of its own. Positions count over all pieces.

struct LanguageRun {
    uint16_t m_nLang = 0;  // a Windows language id
    uint16_t m_nFirst = 0xFFFF;
    uint16_t m_nLast = 0xFFFF;  // included
};

struct BidiLine {
    std::vector<std::u16string_view> pieces;
    std::vector<LanguageRun> languages;
    bool rightToLeft = false;
};

// Tags the right-to-left stretches of the line with an Arabic language run.
void MarkRtlRuns(BidiLine& line, int mode);

// The line as it is drawn from left to right, in runs that each come from one piece.
struct DrawnRun : ReorderedText {
    size_t piece = 0;
};
std::vector<DrawnRun> ReorderLine(const BidiLine& line, int mode);

}  // namespace kx
