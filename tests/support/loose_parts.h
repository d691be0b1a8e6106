// The parts of a package as one text, so that a small file shows all of them: a form feed is between the
// parts, and the first line of each is its name.
#pragma once

#include <algorithm>
#include <map>
#include <string>
#include <string_view>

namespace kx {

inline std::map<std::string, std::string> SplitLooseParts(std::string_view text) {
    constexpr size_t kLongestName = 20;
    std::map<std::string, std::string> parts;
    while (!text.empty()) {
        const std::string_view part = text.substr(0, text.find('\f'));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        const size_t nameEnd = part.find('\n');
        if (nameEnd < kLongestName) parts[std::string(part.substr(0, nameEnd))] = part.substr(nameEnd + 1);
    }
    return parts;
}

}  // namespace kx
