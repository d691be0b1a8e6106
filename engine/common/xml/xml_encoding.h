// The encodings of XML parts that expat does not know by itself, and characters that it does not accept.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace kx {

// Of one that has a byte for each character, by its name: "windows-1252", "ISO-8859-2". 0 for any other.
int SingleByteCodePage(std::string_view encoding);

// Some programs write characters that XML does not allow, as they are or by their numbers: control
// characters, which become blanks, and emoji in two halves, which are joined. Nothing moves. Not for UTF-16.
// Numbers that begin at `end` or later are left: a part of them may still be missing.
void RepairCharacters(std::span<char> xml, size_t end = SIZE_MAX);
// The longest that are repaired, with both halves.
constexpr size_t kLongestReference = 64;

// Whether the text is in UTF-8, by its declaration.
bool IsDeclaredUtf8(std::string_view xml);
// Each byte that is no UTF-8 becomes a question mark. Returns where the last character begins if the rest of
// it is missing, otherwise the size.
size_t RepairUtf8(std::span<char> xml);

}  // namespace kx
