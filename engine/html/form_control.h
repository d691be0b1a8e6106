// The form control that a frame represents. Controls have no function in a word processor: the frame shows
// their state, and saving writes them again.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kx {

struct FormControl {
    enum class Kind : uint8_t { checkBox, radioButton, button, textField, textArea, list };

    // How large the boxes are, in pixels: so much for each letter and line, and the room around them.
    static constexpr int32_t kLetterWidth = 7, kLineHeight = 15, kListLineHeight = 20;
    static constexpr int32_t kAroundField = 10, kBesideArea = 21, kAboveArea = 5;

    Kind kind = Kind::textField;
    bool isChecked = false;
    std::vector<std::u16string> options;  // of a list
    size_t selected = 0;
};

}  // namespace kx
