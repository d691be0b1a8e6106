#include "engine/common/xml/xml_encoding.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <ranges>
#include <string>
#include <string_view>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"

namespace kx {

int SingleByteCodePage(std::string_view encoding) {
    struct Family {
        std::string_view name;
        int first, last;
        int base;  // of its code pages
    };
    constexpr Family kFamilies[] = {
        {"windows-", 1250, 1258, 0}, {"cp", 1250, 1258, 0}, {"iso-8859-", 1, 15, 28590}};
    std::string name(encoding);
    StrToLowerInPlace(name);
    for (const auto& [family, first, last, base] : kFamilies) {
        const int number =
            name.starts_with(family) ? ParseBounded(name.substr(family.size())).value_or(0) : 0;
        if (number >= first && number <= last) return base + number;
    }
    return 0;
}

namespace {

constexpr bool IsControl(uint32_t c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; }

// "&#31;" or "&#x1F;".
struct Reference {
    size_t size = 0;  // 0 for anything else
    uint32_t character = 0;
};

Reference ReferenceAt(std::string_view xml) {
    if (!xml.starts_with("&#")) return {};
    const bool isHex = xml.substr(2).starts_with('x');
    const size_t start = isHex ? 3 : 2;
    const size_t end = xml.substr(0, kLongestReference / 2).find(';');
    if (end == xml.npos) return {};
    Reference reference{.size = end + 1};
    const char* const last = xml.data() + end;
    const auto [stop, error] =
        std::from_chars(xml.data() + start, last, reference.character, isHex ? 16 : 10);
    return stop == last && error == std::errc() ? reference : Reference();
}

// As long as the old one, with zeros in front.
void WriteReference(std::span<char> place, uint32_t character) {
    for (char& digit : place.subspan(2, place.size() - 3) | std::views::reverse) {
        digit = static_cast<char>('0' + character % 10);
        character /= 10;
    }
}

void RepairReference(std::span<char> xml) {
    constexpr uint32_t kReplacement = 0xFFFD, kTab = 9;
    const std::string_view text(xml.data(), xml.size());
    const Reference first = ReferenceAt(text);
    if (first.size == 0 || first.character > 0xFFFF) return;
    const auto unit = static_cast<char16_t>(first.character);
    if (IsControl(unit)) return WriteReference(xml.first(first.size), first.size > 4 ? ' ' : kTab);
    if (!IsSurrogate(unit)) return;
    const Reference second = IsHighSurrogate(unit) ? ReferenceAt(text.substr(first.size)) : Reference();
    const bool isPair = second.character <= 0xFFFF && IsLowSurrogate(static_cast<char16_t>(second.character));
    WriteReference(xml.first(first.size + (isPair ? second.size : 0)),
                   isPair ? JoinSurrogates(unit, static_cast<char16_t>(second.character)) : kReplacement);
}

// 0 for no UTF-8. The bytes that follow may be missing.
size_t LengthOfUtf8(std::string_view text) {
    const auto byte = [&](size_t i) { return static_cast<uint8_t>(text[i]); };
    const uint8_t lead = byte(0);
    const size_t length = lead < 0x80   ? 1
                          : lead < 0xC2 ? 0
                          : lead < 0xE0 ? 2
                          : lead < 0xF0 ? 3
                          : lead < 0xF5 ? 4
                                        : 0;
    for (size_t i = 1; i < std::min(length, text.size()); ++i)
        if ((byte(i) & 0xC0) != 0x80) return 0;
    if (length < 3 || text.size() < 2) return length;
    // Longer than necessary, half of a surrogate pair, beyond Unicode, or U+FFFE and U+FFFF.
    const uint8_t second = byte(1);
    const bool isWrong = (lead == 0xE0 && second < 0xA0) || (lead == 0xED && second >= 0xA0) ||
                         (lead == 0xF0 && second < 0x90) || (lead == 0xF4 && second >= 0x90) ||
                         (lead == 0xEF && second == 0xBF && text.size() > 2 && byte(2) >= 0xBE);
    return isWrong ? 0 : length;
}

}  // namespace

// Most of a file is ASCII, which is read eight bytes at a time.
static size_t LengthOfAscii(std::span<const char> text) {
    constexpr uint64_t kHighBits = 0x8080808080808080;
    size_t length = 0;
    for (uint64_t bytes = 0; length + sizeof bytes <= text.size(); length += sizeof bytes) {
        std::memcpy(&bytes, text.data() + length, sizeof bytes);
        if (bytes & kHighBits) break;
    }
    while (length < text.size() && static_cast<uint8_t>(text[length]) < 0x80) ++length;
    return length;
}

bool IsDeclaredUtf8(std::string_view xml) {
    constexpr std::string_view kEncoding = "encoding=";
    xml = xml.substr(0, xml.find("?>"));
    const size_t name = xml.find(kEncoding);
    if (!xml.starts_with("<?xml") || name == xml.npos) return true;
    std::string value(xml.substr(std::min(name + kEncoding.size() + 1, xml.size()), 5));
    StrToLowerInPlace(value);
    return value == "utf-8";
}

size_t RepairUtf8(std::span<char> xml) {
    size_t place = 0;
    while ((place += LengthOfAscii(xml.subspan(place))) < xml.size()) {
        const size_t length = LengthOfUtf8({xml.data() + place, xml.size() - place});
        if (length > xml.size() - place) return place;
        if (length == 0) xml[place] = '?';
        place += std::max<size_t>(length, 1);
    }
    return place;
}

// Eight bytes at a time: a file has few of them.
static void BlankControls(std::span<char> text) {
    constexpr uint64_t kEach = 0x0101010101010101;
    const auto blank = [](std::span<char> part) {
        std::ranges::replace_if(
            part, [](char c) { return IsControl(static_cast<uint8_t>(c)); }, ' ');
    };
    size_t place = 0;
    for (uint64_t bytes = 0; place + sizeof bytes <= text.size(); place += sizeof bytes) {
        std::memcpy(&bytes, text.data() + place, sizeof bytes);
        const bool hasLowByte = (bytes - kEach * ' ') & ~bytes & kEach * 0x80;
        if (hasLowByte) blank(text.subspan(place, sizeof bytes));
    }
    blank(text.subspan(place));
}

void RepairCharacters(std::span<char> xml, size_t end) {
    BlankControls(xml);
    const std::string_view text(xml.data(), std::min(end, xml.size()));
    for (size_t place = text.find('&'); place != text.npos; place = text.find('&', place + 1))
        RepairReference(xml.subspan(place));
}

}  // namespace kx
