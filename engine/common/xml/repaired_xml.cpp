/*
 * Overwrites characters that XML forbids without changing the number of bytes. The stream reads
 * into the caller's buffer behind the bytes held back last time, settles the encoding once from
 * the first piece, then repairs control characters and references, and after them UTF-8. What may
 * be cut off at the end of a piece is kept for the next call, so that each repair sees whole
 * characters and references.
 */
#include "engine/common/xml/repaired_xml.h"

#include <algorithm>
#include <charconv>
#include <cstring>
#include <ranges>
#include <string_view>
#include <utility>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"

namespace kx {

namespace {

// The longest number of a character that is repaired, with both halves.
constexpr size_t kLongestReference = 64;

constexpr bool IsControl(uint32_t c) { return c < ' ' && c != '\t' && c != '\n' && c != '\r'; }

// "&#31;" or "&#x1F;".
struct Reference {
    size_t size = 0;  // 0 for anything else
    uint32_t character = 0;
};

// The semicolon must be among the first 32 bytes, so that two halves fit into kLongestReference.
// The number has to reach exactly up to it: "&#;", "&#12a;" and a number that overflows all give
// size 0.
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

// The new reference is as long as the old one, with zeros in front.
void WriteReference(std::span<char> place, uint32_t character) {
    // The span leaves out "&#" and the final semicolon; an "x" is overwritten, so the result is
    // decimal. "&#55357;&#56832;" has 13 places between them and becomes "&#0000000128512;".
    for (char& digit : place.subspan(2, place.size() - 3) | std::views::reverse) {
        digit = static_cast<char>('0' + character % 10);
        character /= 10;
    }
}

void RepairReference(std::span<char> xml) {
    constexpr uint32_t kReplacement = 0xFFFD, kTab = 9;
    const std::string_view text(xml.data(), xml.size());
    const Reference first = ReferenceAt(text);
    // Larger numbers are neither controls nor halves, and the cast below would cut them down to
    // something that might look like one.
    if (first.size == 0 || first.character > 0xFFFF) return;
    const auto unit = static_cast<char16_t>(first.character);
    // A blank is 32 and needs two digits. "&#1;" has four bytes and room for one digit, so it
    // becomes a tab.
    if (IsControl(unit)) return WriteReference(xml.first(first.size), first.size > 4 ? ' ' : kTab);
    if (!IsSurrogate(unit)) return;
    // If there is no second reference its character is 0, which is no low half, so the first is
    // replaced alone.
    const Reference second = IsHighSurrogate(unit) ? ReferenceAt(text.substr(first.size)) : Reference();
    const bool isPair = second.character <= 0xFFFF && IsLowSurrogate(static_cast<char16_t>(second.character));
    WriteReference(xml.first(first.size + (isPair ? second.size : 0)),
                   isPair ? JoinSurrogates(unit, static_cast<char16_t>(second.character)) : kReplacement);
}

// Eight bytes at a time: a file has few of them.
void BlankControls(std::span<char> text) {
    constexpr uint64_t kEach = 0x0101010101010101;
    const auto blank = [](std::span<char> part) {
        std::ranges::replace_if(
            part, [](char c) { return IsControl(static_cast<uint8_t>(c)); }, ' ');
    };
    size_t place = 0;
    for (uint64_t bytes = 0; place + sizeof bytes <= text.size(); place += sizeof bytes) {
        std::memcpy(&bytes, text.data() + place, sizeof bytes);
        // Subtracting 32 from a byte below it sets the high bit: 0x1F gives 0xFF. Bytes that had
        // that bit before are masked out. Tabs and line feeds are found as well, but `blank`
        // leaves them.
        const bool hasLowByte = (bytes - kEach * ' ') & ~bytes & kEach * 0x80;
        if (hasLowByte) blank(text.subspan(place, sizeof bytes));
    }
    blank(text.subspan(place));
}

// Most of a file is ASCII, which is read eight bytes at a time.
size_t LengthOfAscii(std::span<const char> text) {
    constexpr uint64_t kHighBits = 0x8080808080808080;
    size_t length = 0;
    for (uint64_t bytes = 0; length + sizeof bytes <= text.size(); length += sizeof bytes) {
        std::memcpy(&bytes, text.data() + length, sizeof bytes);
        if (bytes & kHighBits) break;
    }
    while (length < text.size() && static_cast<uint8_t>(text[length]) < 0x80) ++length;
    return length;
}

// By the declaration.
bool IsDeclaredUtf8(std::string_view xml) {
    constexpr std::string_view kEncoding = "encoding=";
    xml = xml.substr(0, xml.find("?>"));
    const size_t name = xml.find(kEncoding);
    if (!xml.starts_with("<?xml") || name == xml.npos) return true;
    // The added 1 skips the quotation mark. The minimum keeps substr from throwing when the text
    // ends right after the equals sign.
    std::string value(xml.substr(std::min(name + kEncoding.size() + 1, xml.size()), 5));
    StrToLowerInPlace(value);
    return value == "utf-8";
}

// Expat refuses the last two characters of the plane, too.
bool IsXmlCharacter(std::string_view bytes, char32_t character) {
    constexpr char32_t kReplacement = 0xFFFD;
    if (character == kReplacement) return bytes == "\uFFFD";  // otherwise it stands for damaged bytes
    return character != 0xFFFE && character != 0xFFFF;
}

}  // namespace

void RepairCharacters(std::span<char> xml, size_t end) {
    BlankControls(xml);
    const std::string_view text(xml.data(), std::min(end, xml.size()));
    // The search goes on one byte further, not behind the reference. The second half of a joined
    // pair is not met again, as its "&" is now a digit.
    for (size_t place = text.find('&'); place != text.npos; place = text.find('&', place + 1))
        RepairReference(xml.subspan(place));
}

size_t RepairUtf8(std::span<char> xml) {
    size_t place = 0;
    while ((place += LengthOfAscii(xml.subspan(place))) < xml.size()) {
        std::string_view rest(xml.data() + place, xml.size() - place);
        const char32_t character = TakeCharacter(rest);
        // What TakeCharacter removed from `rest` is the extent of the character in the buffer.
        const std::span<char> bytes = xml.subspan(place, xml.size() - place - rest.size());
        if (!IsXmlCharacter({bytes.data(), bytes.size()}, character)) {
            // A bad character at the very end may only be cut off, so it is left as it is and its
            // place is returned.
            if (rest.empty()) return place;
            std::ranges::fill(bytes, '?');
        }
        place += bytes.size();
    }
    return place;
}

size_t RepairedXml::read(void* buffer, size_t count) {
    char* const start = static_cast<char*>(buffer);
    // The exchange empties m_heldBack, so these bytes are delivered once. They must fit into
    // `count`.
    size_t size = std::exchange(m_heldBack, {}).copy(start, count);
    for (;;) {
        const size_t added = m_xml->read(start + size, count - size);
        size += added;
        const std::span<char> bytes(start, size);
        // XML begins with "<" or a byte order mark, and the letters of UTF-16 have such bytes, too.
        if (!m_isUtf16) {
            // In UTF-16 "<" is 3C 00 or 00 3C, and the byte order marks contain FE and FF. The
            // mark of UTF-8 begins with EF and does not match.
            m_isUtf16 = size >= 2 && (!bytes[0] || !bytes[1] || bytes[0] >= 0xFE);
            m_isUtf8 = IsDeclaredUtf8({start, size});
        }
        if (*m_isUtf16) return size;
        // A reference that begins in the last 64 bytes may go on in the next piece, except when
        // the input has ended.
        const size_t complete = added == 0 ? size : size - std::min(size, kLongestReference);
        RepairCharacters(bytes, complete);
        // Holds back from the first "&" in that tail: with 16384 bytes and one at 16380, four
        // bytes wait. Without one, npos is cut down to the size.
        size_t ready = std::min(std::string_view(start, size).find('&', complete), size);
        if (m_isUtf8) ready = std::min(ready, RepairUtf8(bytes));
        if (added == 0) return size;
        // Returning 0 would tell the caller that the part has ended, so more is read behind the
        // bytes that are there.
        if (ready == 0) continue;
        m_heldBack.assign(start + ready, size - ready);
        return ready;
    }
}

}  // namespace kx
