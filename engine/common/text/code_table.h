// A code page as a table: what its bytes and its pairs of bytes mean. All have ASCII below 0x80.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/icu.h"

namespace kx {

class CodeTable {
public:
    static constexpr char16_t kNothing = 0xFFFD;  // the meaning of a code without a character

    // The bytes from 0x80 on.
    using UpperHalf = std::array<char16_t, 128>;
    // Each pair of these two ranges, in their order.
    static constexpr uint8_t kFirstLead = 0x81, kLastLead = 0xFE, kFirstTrail = 0x40, kLastTrail = 0xFE;
    static constexpr size_t kTrails = kLastTrail - kFirstTrail + 1;
    static constexpr size_t kPairs = (kLastLead - kFirstLead + 1) * kTrails;
    // "\x81\x40" and so forth.
    static std::string pairAt(size_t index);

    // `pairs` is empty for a code page of single bytes.
    explicit CodeTable(const UpperHalf& bytes, std::u16string pairs = {});

    // All that it has beyond ASCII, each once and in order.
    std::u16string characters() const;
    // Which of the codes of a character is written. Nothing happens if this is none of them.
    void prefer(char16_t character, std::string_view code);

    std::u16string decode(std::string_view text) const;
    std::string encode(std::u16string_view text, Unmapped unmapped) const;

private:
    struct Code {
        char16_t character;
        uint16_t code;
    };

    char16_t meaningOf(char lead, char trail) const;
    const Code* find(char32_t character) const;

    UpperHalf m_bytes;
    std::u16string m_pairs;
    std::vector<Code> m_codes;  // by character, each once
};

}  // namespace kx
