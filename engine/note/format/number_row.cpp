/*
 * Prints and parses a row of numbers through the same calls: when parsing, each transfer consumes
 * one word from the front of the rest; otherwise it appends one to the text.
 */
#include "engine/note/format/number_row.h"

#include <charconv>
#include <cmath>

#include "engine/common/text/from_chars.h"

namespace kx::note {

namespace {

void Parse(std::string_view word, int64_t& value) {
    std::from_chars(word.data(), word.data() + word.size(), value);
}
void Parse(std::string_view word, double& value) { FromChars(word.data(), word.data() + word.size(), value); }

}  // namespace

template <typename T>
void NumberRow::transferNumber(T& value) {
    if (m_isParsed) {
        const std::string_view word = m_rest.substr(0, m_rest.find(' '));
        // An integer field with a missing or unreadable word keeps its value, but the word is
        // still consumed, so "5 x 7" sets the first and third of three fields.
        if (!word.empty()) Parse(word, value);
        m_rest.remove_prefix(std::min(word.size() + 1, m_rest.size()));
        return;
    }
    char digits[32];
    if (!m_text.empty()) m_text += ' ';
    m_text.append(digits, std::to_chars(digits, std::end(digits), value).ptr);
}

void NumberRow::transfer(int64_t& value) { transferNumber(value); }

void NumberRow::real(double& value) {
    constexpr double kLargest = 1e12;
    transferNumber(value);
    if (m_isParsed) value = std::isnan(value) ? 0 : std::clamp(value, -kLargest, kLargest);
}

size_t NumberRow::count(size_t present) {
    // The limit is the length before the count's own word is consumed: "9999 1 2" gives 8.
    // Printing does not limit.
    bounded(present, 0, static_cast<int64_t>(m_rest.size()));
    return present;
}

void Transfer(NumberRow& row, RefString& text) {
    std::vector<char16_t> units(text.view().begin(), text.view().end());
    row(units);
    if (row.isParsed()) text = std::u16string_view(units.data(), units.size());
}

}  // namespace kx::note
