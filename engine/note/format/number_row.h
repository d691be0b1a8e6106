// A value as numbers separated by blanks. One function for each type lists its fields, and is used for
// printing and for parsing:
//
//     void Transfer(NumberRow& row, Light& light) { row(light.x, light.y, light.z, light.intensity); }
//
// Parsing never fails: fields without a valid number in the text keep their values.
#pragma once

#include <algorithm>
#include <array>
#include <concepts>
#include <cstdint>
#include <limits>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/common/text/ref_string.h"

namespace kx::note {

class NumberRow {
public:
    NumberRow() = default;
    explicit NumberRow(std::string_view text) : m_rest(text), m_isParsed(true) {}

    template <typename... T>
    void operator()(T&... values) {
        (Transfer(*this, values), ...);
    }
    template <typename T>
    void bounded(T& value, int64_t lowest, int64_t highest) {
        auto number = static_cast<int64_t>(value);
        transfer(number);
        if (m_isParsed) value = static_cast<T>(std::clamp(number, lowest, highest));
    }
    void real(double& value);
    // The number of elements that follow, limited by the length of the text.
    size_t count(size_t present);

    bool isParsed() const { return m_isParsed; }
    bool isAtEnd() const { return m_isParsed && m_rest.empty(); }
    std::string takeText() { return std::move(m_text); }

private:
    template <typename T>
    void transferNumber(T& value);
    void transfer(int64_t& value);

    std::string m_text;
    std::string_view m_rest;
    bool m_isParsed = false;
};

template <std::integral T>
void Transfer(NumberRow& row, T& value) {
    row.bounded(value, std::numeric_limits<T>::min(), std::numeric_limits<T>::max());
}

inline void Transfer(NumberRow& row, double& value) { row.real(value); }

void Transfer(NumberRow& row, RefString& text);

template <typename T>
void Transfer(NumberRow& row, std::optional<T>& value) {
    bool isThere = value.has_value();
    row(isThere);
    if (!isThere) return value.reset();
    row(value ? *value : value.emplace());
}

template <typename T, size_t N>
void Transfer(NumberRow& row, std::array<T, N>& values) {
    for (T& value : values) row(value);
}

template <typename T>
void Transfer(NumberRow& row, std::vector<T>& values) {
    size_t count = row.count(values.size());
    if (row.isParsed()) values.clear();
    for (size_t i = 0; i < count && !row.isAtEnd(); ++i)
        row(row.isParsed() ? values.emplace_back() : values[i]);
}

}  // namespace kx::note
