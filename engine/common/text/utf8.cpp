/*
 * Converts text one character at a time: each conversion loops TakeCharacter over a shrinking view
 * and appends the result in the other encoding. TakeCharacter removes at least one unit or byte
 * even from damaged input, so the loops end, and returns U+FFFD for what is no character.
 * IsUtf8Text and CutUtf8 look at the bytes and convert nothing.
 */
#include "engine/common/text/utf8.h"

#include <algorithm>

namespace kx {

namespace {

constexpr char32_t kDamaged = 0xFFFD;

bool IsContinuation(uint8_t byte) { return (byte & 0xC0) == 0x80; }

// How many bytes the character has that begins with this one; 0 when none does.
size_t SequenceLength(uint8_t first) {
    if (first < 0x80) return 1;
    if (first < 0xC0 || first >= 0xF8) return 0;
    return first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
}

void AppendUtf8(std::string& text, char32_t code) {
    int more = code < 0x80 ? 0 : code < 0x800 ? 1 : code < 0x10000 ? 2 : 3;
    constexpr uint8_t kLeads[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(kLeads[more] | code >> 6 * more);
    while (more-- > 0) text += static_cast<char>(0x80 | (code >> 6 * more & 0x3F));
}

}  // namespace

void AppendUtf16(std::u16string& text, char32_t character) {
    if (character >= 0x10000) {
        // 0xD7C0 is 0xD800 less 0x10000 >> 10, which saves a subtraction. U+1F600 gives 0xD7C0 +
        // 0x7D = 0xD83D, then 0xDE00.
        text += static_cast<char16_t>(0xD7C0 + (character >> 10));
        character = 0xDC00 | (character & 0x3FF);
    }
    text += static_cast<char16_t>(character);
}

char32_t TakeCharacter(std::u16string_view& text) {
    const char32_t character = CharacterAt(text, 0);
    text.remove_prefix(UnitsOf(character));
    return IsSurrogate(character) ? kDamaged : character;
}

char32_t TakeCharacter(std::string_view& text) {
    uint8_t first = text[0];
    size_t length = SequenceLength(first), taken = 1;
    char32_t code = length == 1 ? first : first & (0x7F >> length);
    // Stops at the first byte that is no continuation, so that a broken sequence does not swallow
    // the character behind it.
    while (taken < length && taken < text.size() && IsContinuation(text[taken])) {
        code = code << 6 | (text[taken++] & 0x3F);
    }
    text.remove_prefix(taken);
    constexpr char32_t kLowest[] = {0, 0, 0x80, 0x800, 0x10000};
    // kLowest rejects overlong forms: C0 80 decodes to 0, below the 0x80 where two bytes begin.
    bool isWhole = length != 0 && taken == length && code >= kLowest[length];
    bool isCharacter = code <= 0x10FFFF && (code < 0xD800 || code >= 0xE000);
    return isWhole && isCharacter ? code : kDamaged;
}

std::u16string Utf8ToUtf16(std::string_view text) {
    std::u16string result;
    result.reserve(text.size());
    while (!text.empty()) AppendUtf16(result, TakeCharacter(text));
    return result;
}

std::string Utf16ToUtf8(std::u16string_view text) {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) AppendUtf8(result, TakeCharacter(text));
    return result;
}

RefString Utf8ToRefString(std::string_view text) { return RefString(Utf8ToUtf16(text)); }

bool IsUtf8Text(std::string_view text) {
    while (!text.empty()) {
        const size_t length = SequenceLength(text[0]);
        if (length == 0) return false;
        // substr stops at the end of the text, which lets an incomplete last character pass.
        // length is not 0 here, so length - 1 cannot wrap.
        const std::string_view rest = text.substr(1, length - 1);
        if (!std::all_of(rest.begin(), rest.end(), IsContinuation)) return false;
        text.remove_prefix(std::min(length, text.size()));
    }
    return true;
}

std::string_view CutUtf8(std::string_view text, size_t size) {
    // Behind this check text[size] exists. Cutting the three bytes of "€" at 2 steps back over two
    // continuation bytes to 0.
    if (size >= text.size()) return text;
    while (size > 0 && IsContinuation(text[size])) --size;
    return text.substr(0, size);
}

}  // namespace kx
