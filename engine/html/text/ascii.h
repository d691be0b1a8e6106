// Helpers for parsing the ASCII syntax of HTML, CSS and MIME. Returned views point into the argument.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/text/characters.h"

namespace kx::html {

constexpr std::string_view kBlanks = " \t\n\v\f\r";

constexpr char Lowered(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; }

inline std::string Lowered(std::string_view text) {
    std::string lower(text);
    StrToLowerInPlace(lower);
    return lower;
}

constexpr bool EqualsNoCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, [](char x, char y) { return Lowered(x) == Lowered(y); });
}

constexpr bool StartsNoCase(std::string_view text, std::string_view start) {
    return EqualsNoCase(text.substr(0, start.size()), start);
}

constexpr size_t FindNoCase(std::string_view text, std::string_view wanted, size_t from = 0) {
    for (size_t at = from; at < text.size(); ++at)
        if (Lowered(text[at]) == Lowered(wanted.front()) && StartsNoCase(text.substr(at), wanted)) return at;
    return text.npos;
}

constexpr std::string_view Trimmed(std::string_view text, std::string_view unwanted = kBlanks) {
    text.remove_prefix(std::min(text.find_first_not_of(unwanted), text.size()));
    return text.substr(0, text.find_last_not_of(unwanted) + 1);
}

constexpr std::string_view Unquoted(std::string_view text) { return Trimmed(Trimmed(text), "\"'"); }

// Removes and returns the text before the first of these characters, or everything. That character is removed
// too.
constexpr std::string_view TakeUpTo(std::string_view& text, std::string_view separators) {
    const std::string_view piece = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(std::min(piece.size() + 1, text.size()));
    return piece;
}

// The pieces are trimmed; empty ones are left out.
inline std::vector<std::string_view> Split(std::string_view text, std::string_view separators = kBlanks) {
    std::vector<std::string_view> pieces;
    while (!text.empty()) {
        if (const std::string_view piece = Trimmed(TakeUpTo(text, separators)); !piece.empty())
            pieces.push_back(piece);
    }
    return pieces;
}

template <typename T>
struct Keyword {
    std::string_view name;
    T value;
};

// Ignores case.
template <typename T, size_t N>
constexpr std::optional<T> FindKeyword(const Keyword<T> (&table)[N], std::string_view name) {
    for (const Keyword<T>& row : table)
        if (EqualsNoCase(row.name, name)) return row.value;
    return std::nullopt;
}

// The table must be in ascending order. Case-sensitive.
template <typename T, size_t N>
constexpr std::optional<T> FindSorted(const Keyword<T> (&table)[N], std::string_view name) {
    const auto found = std::ranges::lower_bound(table, name, {}, &Keyword<T>::name);
    return found != std::end(table) && found->name == name ? std::optional(found->value) : std::nullopt;
}

}  // namespace kx::html
