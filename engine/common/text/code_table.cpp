/*
 * Translates between bytes and UTF-16 for a code page given as a table. Decoding looks meanings up
 * directly in the two tables, while encoding searches m_codes, the reverse list that the
 * constructor derives from them. The searches rely on that list being sorted with each character
 * once, so a preference changes only the codes in it. Bytes are compared as char with values from
 * 0x80 on, which needs an unsigned char.
 */
#include "engine/common/text/code_table.h"

#include <algorithm>

#include "engine/common/text/utf8.h"

namespace kx {

// Each lead byte has 191 trail bytes, so index 191 gives 0x82 0x40.
std::string CodeTable::pairAt(size_t index) {
    return {static_cast<char>(kFirstLead + index / kTrails),
            static_cast<char>(kFirstTrail + index % kTrails)};
}

CodeTable::CodeTable(const UpperHalf& bytes, std::u16string pairs)
    : m_bytes(bytes), m_pairs(std::move(pairs)) {
    for (size_t i = 0; i < m_bytes.size(); ++i)
        if (m_bytes[i] != kNothing) m_codes.push_back({m_bytes[i], static_cast<uint16_t>(0x80 + i)});
    for (size_t i = 0; i < m_pairs.size(); ++i) {
        const std::string pair = pairAt(i);
        if (m_pairs[i] != kNothing)
            m_codes.push_back({m_pairs[i], static_cast<uint16_t>(pair[0] << 8 | pair[1])});
    }
    // Single bytes were added first and pairs in ascending order. As the sort is stable, the code
    // kept for a character is its lowest single byte, or else its lowest pair.
    std::ranges::stable_sort(m_codes, {}, &Code::character);
    const auto others = std::ranges::unique(m_codes, {}, &Code::character);
    m_codes.erase(others.begin(), others.end());
    m_codes.shrink_to_fit();
}

std::u16string CodeTable::characters() const {
    std::u16string all;
    for (const Code& code : m_codes) all += code.character;
    return all;
}

void CodeTable::prefer(char16_t character, std::string_view code) {
    if (decode(code) != std::u16string_view(&character, 1)) return;
    for (Code& known : std::ranges::equal_range(m_codes, character, {}, &Code::character))
        known.code = static_cast<uint16_t>(code.size() == 1 ? code[0] : code[0] << 8 | code[1]);
}

char16_t CodeTable::meaningOf(char lead, char trail) const {
    // Pairs must be empty or have all kPairs entries, as the index reaches 24065.
    const bool isPair = !m_pairs.empty() && lead >= kFirstLead && lead <= kLastLead && trail >= kFirstTrail &&
                        trail <= kLastTrail;
    return isPair ? m_pairs[(lead - kFirstLead) * kTrails + (trail - kFirstTrail)] : kNothing;
}

const CodeTable::Code* CodeTable::find(char32_t character) const {
    const auto found = std::ranges::lower_bound(m_codes, character, {}, &Code::character);
    return found != m_codes.end() && found->character == character ? &*found : nullptr;
}

std::u16string CodeTable::decode(std::string_view text) const {
    std::u16string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char16_t character = text[i] < 0x80 ? text[i] : m_bytes[text[i] - 0x80];
        // Only a byte without a meaning of its own can lead a pair. At the end of the text it
        // stays U+FFFD.
        if (character == kNothing && !m_pairs.empty() && i + 1 < text.size()) {
            character = meaningOf(text[i], text[i + 1]);
            // A damaged pair takes no ASCII character along.
            if (character != kNothing || text[i + 1] >= 0x80) ++i;
        }
        result += character;
    }
    return result;
}

std::string CodeTable::encode(std::u16string_view text, Unmapped unmapped) const {
    std::string result;
    result.reserve(text.size());
    while (!text.empty()) {
        const char32_t character = TakeCharacter(text);
        if (character < 0x80) {
            result += static_cast<char>(character);
        } else if (const Code* found = find(character)) {
            // Pairs start at 0x8140, so a code above 0xFF takes two bytes.
            if (found->code > 0xFF) result += static_cast<char>(found->code >> 8);
            result += static_cast<char>(found->code);
        } else if (unmapped == Unmapped::questionMark) {
            result += '?';
        } else {
            result += "&#" + std::to_string(static_cast<uint32_t>(character)) + ";";
        }
    }
    return result;
}

}  // namespace kx
