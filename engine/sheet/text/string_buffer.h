// The buffer in which formulas, references and formatted values are built, and operations on texts for
// worksheet functions and the find command. For letter case see common/text/letter_case.h.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/common/text/letter_case.h"

namespace kx::sheet {

using xlsStringBuffer = std::u16string;

// ---- Appending

void appendAscii(xlsStringBuffer& out, std::string_view text);
void appendBoolean(xlsStringBuffer& out, bool value);
// Doubles the apostrophes, but does not add the enclosing ones.
void appendQuotedName(xlsStringBuffer& out, std::u16string_view name);
void appendInt(xlsStringBuffer& out, int64_t value);
// Zeros in front of the digits, up to `width` of them.
void appendIntPadded(xlsStringBuffer& out, int64_t value, int width);
// Capitals, no prefix.
void appendHex(xlsStringBuffer& out, uint32_t value);

// ---- Changing in place

// Drops the spaces at both ends and leaves one of each inner run.
void trimSpaces(xlsStringBuffer& text);
void toUpper(xlsStringBuffer& text);
void toLower(xlsStringBuffer& text);
void properCase(xlsStringBuffer& text);
// Removes the characters below the space.
void removeNonPrintable(xlsStringBuffer& text);
// The occurrence with the number `instance`, counted from 1, or all for 0. Returns how many were replaced.
int replaceText(xlsStringBuffer& text, std::u16string_view find, std::u16string_view with, int instance = 0);

// ---- Comparing and searching

bool equalsIgnoreCase(std::u16string_view a, std::u16string_view b);

// Characters match if this gives the same for both.
using CharacterForm = char16_t (*)(char16_t);

struct WildcardMatch {
    size_t position = 0;
    size_t length = 0;
    friend bool operator==(const WildcardMatch&, const WildcardMatch&) = default;
};
// The first and shortest match at or behind `from`. "?" is any character, "*" any run, and "~" makes the next
// one literal. Vietnamese letters match in composed and decomposed form.
std::optional<WildcardMatch> findWildcard(std::u16string_view text, size_t from, std::u16string_view pattern,
                                          CharacterForm form = ToCapitalLetter);

// ---- Characters

bool isLetter(char16_t unit);
bool isNameSpecialChar(char16_t unit);
// Whether a formula must put this sheet name between apostrophes: it has special characters, or would be read
// as a number or a cell.
bool needsQuotes(std::u16string_view sheetName);
constexpr bool IsPathSeparator(char16_t unit) { return unit == '\\' || unit == '/' || unit == ':'; }

}  // namespace kx::sheet
