// The form control that a frame represents. Controls have no function in a word processor: the frame shows
// their state, and saving writes them again.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace kx {

struct FormControl {
    enum class Kind : uint8_t { checkBox, radioButton, button, textField, textArea, list };

    Kind kind = Kind::textField;
    bool isChecked = false;
    std::vector<std::u16string> options;  // of a list
    size_t selected = 0;
};

}  // namespace kx
