/*
 * Replaces character references in text and attribute values, and finds the name for a character.
 * Decode walks the input: ReadNumber or lookupEntity recognises a reference and says how much of
 * the input it takes, and ToUnits turns its code into UTF-16. Those units wait until plain text or
 * the end follows, and are then converted to UTF-8 together. The Place decides whether a name
 * without a semicolon may be followed directly by a letter, a digit or "=".
 */
#include "engine/html/parse/entities.h"

#include <charconv>
#include <unordered_map>

#include "engine/common/text/code_page.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

constexpr Keyword<char32_t> kEntities[] = {
#include "engine/html/parse/entity_names.inc"
};

constexpr size_t kLongestName = 8;

enum class Place : uint8_t { text, attribute };

struct Reference {
    char32_t code;
    size_t length;  // behind the "&"
};

// For "#65;" the digits begin at 1 and end at 3, and the semicolon makes the length 4. Without
// digits the code stays 0, so "&#" and "&#x" remain text just as "&#0;" does.
std::optional<Reference> ReadNumber(std::string_view text) {
    const bool isHex = StartsNoCase(text, "#x");
    const char* digits = text.data() + (isHex ? 2 : 1);
    uint32_t code = 0;
    const auto [end, error] = std::from_chars(digits, text.data() + text.size(), code, isHex ? 16 : 10);
    // from_chars leaves the code unchanged on overflow, so it would still be 0 and the reference
    // would remain text. With this value, ToUnits gives "?".
    if (error == std::errc::result_out_of_range) code = UINT32_MAX;
    if (code == 0) return std::nullopt;
    const auto length = static_cast<size_t>(end - text.data());
    return Reference{code, length + text.substr(length).starts_with(';')};
}

std::optional<Reference> lookupEntity(std::string_view text, Place place) {
    size_t length = 0;
    while (length < std::min(text.size(), kLongestName) && IsAsciiAlnum(text[length])) ++length;
    const auto find = [&] { return FindSorted(kEntities, text.substr(0, length)); };
    if (const auto code = find(); code && text.substr(length).starts_with(';'))
        return Reference{*code, length + 1};
    for (; length > 0; --length) {
        const auto code = find();
        if (!code || *code > 0xFF) continue;
        const bool goesOn = length < text.size() && (IsAsciiAlnum(text[length]) || text[length] == '=');
        return place == Place::attribute && goesOn ? std::nullopt : std::optional(Reference{*code, length});
    }
    return std::nullopt;
}

std::u16string ToUnits(char32_t code) {
    // Pages use these control codes for the quotation marks and dashes of the Windows code page.
    if (code >= 0x80 && code < kNoBreakSpace)
        return MultiByteToWide(kCodePageWestern, std::string(1, char(code)));
    if (code > 0x10FFFF) return u"?";
    std::u16string units;
    AppendUtf16(units, code);
    return units;
}

std::string Decode(std::string_view text, Place place) {
    std::string decoded;
    std::u16string units;  // of consecutive references, since a surrogate pair may be written as two
    while (!text.empty()) {
        const std::string_view rest = text.substr(1);
        const auto reference = text.front() != '&'     ? std::nullopt
                               : rest.starts_with('#') ? ReadNumber(rest)
                                                       : lookupEntity(rest, place);
        if (reference) {
            units += rest.starts_with("nbsp") ? u" " : ToUnits(reference->code);
            text = rest.substr(reference->length);
            continue;
        }
        // The search starts at 1, so that an "&" that begins no reference is copied as text and
        // the loop moves on.
        const std::string_view plain = text.substr(0, text.find('&', 1));
        // The references before this text have to come first in the output.
        if (!units.empty()) decoded += Utf16ToUtf8(std::exchange(units, {}));
        decoded += plain;
        text.remove_prefix(plain.size());
    }
    return units.empty() ? decoded : decoded + Utf16ToUtf8(units);
}

}  // namespace

std::string decodeCharacterReferences(std::string_view text) { return Decode(text, Place::text); }
std::string resolveAttributeReference(std::string_view value) { return Decode(value, Place::attribute); }

std::string_view entityNameForCode(char32_t code) {
    // Upper-case names come first, so that the usual ones override them.
    static const auto names = [] {
        std::unordered_map<char32_t, std::string_view> byCode;
        for (const auto& [name, value] : kEntities)
            if (name != "apos") byCode[value] = name;
        return byCode;
    }();
    const auto found = names.find(code);
    return found == names.end() ? "" : found->second;
}

}  // namespace kx::html
