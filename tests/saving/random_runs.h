// What a random run is told by the environment: KX_FILES names the documents to edit, or a folder of them.
#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/common/errors.h"

namespace kx {

inline int32_t Option(const char* name, int32_t usual) {
    return getenv(name) ? std::atoi(getenv(name)) : usual;
}
inline std::string Option(const char* name, const std::string& usual) {
    return getenv(name) ? getenv(name) : usual;
}

inline std::vector<std::filesystem::path> FilesToEdit(std::vector<std::filesystem::path> usual) {
    const std::filesystem::path others = Option("KX_FILES", "");
    if (others.empty()) return usual;
    if (!std::filesystem::is_directory(others)) return {others};
    return {std::filesystem::directory_iterator(others), std::filesystem::directory_iterator()};
}

// A bug that the engine has caught fails the test.
struct Defects : ErrorWatcher {
    Defects() : before(SetErrorWatcher(this)) {}
    ~Defects() { SetErrorWatcher(before); }
    void onDefect(const std::string& what) override { ADD_FAILURE() << what; }
    ErrorWatcher* before;
};

// Where two documents part.
inline std::string DifferenceOf(const std::vector<std::string>& was, const std::vector<std::string>& is) {
    const auto [a, b] = std::ranges::mismatch(was, is);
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
