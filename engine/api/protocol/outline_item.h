// An entry of a PDF's outline (ISO 32000-1 12.3.3), for the app.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace kx {

struct VxOutlineItem {
    static constexpr int32_t kTopLevel = 0;  // as a handle: the parent of the first level
    static constexpr int16_t kUriAction = 3, kNoAction = 9;

    int32_t handle = 0;  // identifies the item while its document is open
    std::string title;   // UTF-8
    bool hasChildren = false;
    int16_t action = 0;
    std::string uri;               // of kUriAction
    std::array<float, 3> color{};  // red, green and blue, from 0 to 1
    int32_t fontStyle = 0;         // 1 italic, 2 bold
};

}  // namespace kx
