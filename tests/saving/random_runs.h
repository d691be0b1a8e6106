// What a random run is told by the environment: KX_FILES names the documents to edit, or a folder of them.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/errors.h"

namespace kx {

// The usual value stands only if the variable is not set. One that is set but holds no number
// gives 0, as atoi does.
inline int32_t Option(const char* name, int32_t usual) {
    return getenv(name) ? std::atoi(getenv(name)) : usual;
}
inline std::string Option(const char* name, const std::string& usual) {
    return getenv(name) ? getenv(name) : usual;
}

// A single file is returned alone. A folder gives its direct entries, whatever their type and in
// no certain order; subfolders are not searched.
inline std::vector<std::filesystem::path> FilesToEdit(std::vector<std::filesystem::path> usual) {
    const std::filesystem::path others = Option("KX_FILES", "");
    if (others.empty()) return usual;
    if (!std::filesystem::is_directory(others)) return {others};
    return {std::filesystem::directory_iterator(others), std::filesystem::directory_iterator()};
}

// A bug that the engine has caught fails the test.
struct Defects : ErrorWatcher {
    // Keeps the watcher that was there and puts it back at the end, so these objects must be
    // destroyed in the reverse order of their making.
    Defects() : before(SetErrorWatcher(this)) {}
    ~Defects() { SetErrorWatcher(before); }
    void onDefect(const std::string& what) override { ADD_FAILURE() << what; }
    ErrorWatcher* before;
};

// Numbers behind a tilde are rounded by the formats.
inline bool IsSameLine(std::string_view one, std::string_view other) {
    // The text between the numbers must be equal, and each pair of numbers may differ by up to 10:
    // "a ~100 b" matches "a ~110 b" but not "a ~111 b".
    constexpr int32_t kRounding = 10;
    while (true) {
        const size_t length = std::min(one.find('~'), one.size());
        if (one.substr(0, length) != other.substr(0, std::min(other.find('~'), other.size()))) return false;
        // No number is left in the first line, so the other must end here as well.
        if (length == one.size()) return other.size() == length;
        int32_t numbers[2] = {};
        for (int i = 0; std::string_view * rest : {&one, &other}) {
            rest->remove_prefix(length + 1);
            const char* end = std::from_chars(rest->data(), rest->data() + rest->size(), numbers[i++]).ptr;
            rest->remove_prefix(end - rest->data());
        }
        if (std::abs(numbers[0] - numbers[1]) > kRounding) return false;
    }
}

// Where two documents part.
inline std::string DifferenceOf(const std::vector<std::string>& was, const std::vector<std::string>& is) {
    // Stops at the first pair of lines that differ or at the end of the shorter list, so a list
    // that merely goes on longer is a difference too. Up to five lines from there are shown of
    // each.
    const auto [a, b] = std::ranges::mismatch(was, is, IsSameLine);
    if (a == was.end() && b == is.end()) return "";
    std::string text;
    const auto show = [&](const char* name, const std::vector<std::string>& lines, auto from) {
        for (auto line = from; line != lines.end() && line < from + 5; ++line) text += name + *line + "\n";
    };
    show("  was ", was, a);
    show("  is  ", is, b);
    return text;
}

}  // namespace kx
