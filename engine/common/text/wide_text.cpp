/*
 * Compares, cuts, changes and searches UTF-16 and 8-bit text, and converts between bytes and
 * double-byte codes. The functions share no state. The three CaseCmp functions go through
 * CompareNoCase, where AsUnit widens bytes so that both kinds of text compare by units. Cuts,
 * trims and GetDelimitedField return views of the caller's text, which must outlive them.
 */
#include "engine/common/text/wide_text.h"

#include <algorithm>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

constexpr std::u16string_view kSpaces = u"\t\n\r ";

// The overload for bytes gives the same unit whether char is signed or not: 0xE9 becomes 0xFFE9
// either way, as a negative char is widened with its sign.
char16_t AsUnit(char16_t unit) { return unit; }
// Bytes above 127 become units that no text holds.
char16_t AsUnit(char c) { return c < 0x80 ? c : static_cast<char16_t>(0xFF00 | c); }

template <typename A, typename B>
int CompareNoCase(A a, B b) {
    size_t common = std::min(a.size(), b.size());
    for (size_t i = 0; i < common; ++i) {
        int difference = ToLowerCode(AsUnit(a[i])) - ToLowerCode(AsUnit(b[i]));
        if (difference != 0) return difference < 0 ? -1 : 1;
    }
    return (a.size() > common) - (b.size() > common);
}

}  // namespace

int WStrLen(const char16_t* text) { return text ? static_cast<int>(std::u16string_view(text).size()) : 0; }

std::u16string_view WStrCut(std::u16string_view text, size_t count) {
    if (count >= text.size()) return text;
    // Steps back one unit if the cut would fall inside a pair; count > 0 guards text[count - 1].
    const bool cutsAPair = count > 0 && IsHighSurrogate(text[count - 1]) && IsLowSurrogate(text[count]);
    return text.substr(0, count - cutsAPair);
}

int WStrCopyN(std::span<char16_t> field, std::u16string_view text) {
    // There is no room for the terminator, and size() - 1 would wrap.
    if (field.empty()) return 0;
    text = WStrCut(text, field.size() - 1);
    std::ranges::copy(text, field.begin());
    field[text.size()] = 0;
    return static_cast<int>(text.size());
}

std::vector<uint8_t> WStrToLEBytes(std::u16string_view text) {
    std::vector<uint8_t> bytes;
    bytes.reserve(text.size() * 2 + 2);
    for (char16_t unit : text) {
        bytes.push_back(static_cast<uint8_t>(unit));
        bytes.push_back(static_cast<uint8_t>(unit >> 8));
    }
    bytes.insert(bytes.end(), 2, 0);
    return bytes;
}

int WStrCmp(std::u16string_view a, std::u16string_view b) {
    int difference = a.compare(b);
    return (difference > 0) - (difference < 0);
}

int WStrCaseCmp(std::u16string_view a, std::u16string_view b) { return CompareNoCase(a, b); }
int WStrCaseCmpA(std::u16string_view a, std::string_view b) { return CompareNoCase(a, b); }
int StrCaseCmp(std::string_view a, std::string_view b) { return CompareNoCase(a, b); }

int WStrNCmpA(std::u16string_view a, std::string_view b, int n) {
    std::u16string wide;
    // Each byte becomes one unit, so n counts bytes of b. A negative n compares nothing and gives
    // 0.
    for (char c : b.substr(0, std::max(n, 0))) wide += AsUnit(c);
    return WStrCmp(a.substr(0, std::max(n, 0)), wide);
}

void WStrLower(std::u16string& text) { std::transform(text.begin(), text.end(), text.begin(), ToLowerCode); }

std::u16string_view WStrTrimLeft(std::u16string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(kSpaces), text.size()));
    return text;
}

std::u16string_view WStrTrimRight(std::u16string_view text) {
    // In a text of spaces only, npos + 1 wraps to 0 and the result is empty.
    return text.substr(0, text.find_last_not_of(kSpaces) + 1);
}

void WStrReplaceAll(std::u16string& text, std::u16string_view from, std::u16string_view to,
                    bool caseSensitive) {
    // An empty text would be found at the same place without end.
    if (from.empty()) return;
    // Matches are sought in a copy, lowered if case is ignored, but the parts between them come
    // from the original; this needs lowering to keep every position. Inserted text is not searched
    // again: replacing "aa" by "b" in "aaa" gives "ba".
    std::u16string searched = text, wanted(from), result;
    if (!caseSensitive) {
        WStrLower(searched);
        WStrLower(wanted);
    }
    size_t done = 0;
    for (size_t at = searched.find(wanted); at != searched.npos; at = searched.find(wanted, done)) {
        result.append(text, done, at - done).append(to);
        done = at + wanted.size();
    }
    text = result.append(text, done);
}

bool IsAsciiOnly(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t unit) { return unit < 0x80; });
}

int CountRunOfCode(std::u16string_view text, int index) {
    size_t start = std::max(index, 0);
    // Past the end the result is still 1, so a caller that steps by it moves on.
    if (start >= text.size()) return 1;
    return static_cast<int>(std::min(text.find_first_not_of(text[start], start), text.size()) - start);
}

std::optional<std::string_view> GetDelimitedField(std::string_view text, int n, char separator) {
    // Each round drops one field with its separator: for "10,20,30" and n = 1, "10," goes and "20"
    // is returned. In "10," field 1 is empty, not missing.
    for (; n > 0; --n) {
        size_t end = text.find(separator);
        if (end == text.npos) return std::nullopt;
        text.remove_prefix(end + 1);
    }
    return text.substr(0, text.find(separator));
}

std::u16string PackDbcsString(std::string_view bytes) {
    std::u16string codes;
    for (size_t i = 0; i < bytes.size(); ++i) {
        uint8_t byte = bytes[i], next = i + 1 < bytes.size() ? bytes[i + 1] : 0;
        // B0 A1 becomes 0xB0A1. A lead byte at the end has next = 0 and stays a unit of its own.
        bool isPair = IsDbcsLeadPair(byte, next), isLineEnd = byte == '\r' && next == '\n';
        codes += static_cast<char16_t>(isPair ? byte << 8 | next : isLineEnd ? '\n' : byte);
        i += isPair || isLineEnd;
    }
    return codes;
}

std::string UnpackDbcsString(std::u16string_view codes) {
    std::string bytes;
    for (char16_t code : codes) {
        if (code == u'\n') bytes += '\r';
        if (code > 0xFF) bytes += static_cast<char>(code >> 8);
        // A byte above 0x80 written alone could be read back as the lead of a pair.
        bytes += static_cast<char>(code >= 0x80 && code <= 0xFF ? u' ' : code);
    }
    return bytes;
}

std::string RefStringToDbcsBytes(const RefString& codes) {
    std::string bytes;
    for (char16_t code : codes.view()) {
        if (code > 0xFF) bytes += static_cast<char>(code >> 8);
        if ((code & 0xFF) != 0) bytes += static_cast<char>(code);
    }
    return bytes;
}

void StrLowerDbcs(std::string& bytes) {
    // Whether a byte is the second of a pair depends on those before it, so the walk must begin at
    // the start.
    for (size_t i = 0; i < bytes.size(); ++i) {
        bool isPair = i + 1 < bytes.size() && IsDbcsLeadPair(bytes[i], bytes[i + 1]);
        if (isPair) {
            ++i;
        } else {
            bytes[i] = static_cast<char>(ToLowerCode(bytes[i]));
        }
    }
}

}  // namespace kx
