// The built-in styles of word processors. Programs know them by these names, in any case, or by a number in
// all languages; the model has them as they are here.
#pragma once

#include <cstdint>
#include <string_view>

namespace kx {

struct OfficeStyle {
    std::u16string_view name;
    uint16_t sti;  // [MS-DOC] 2.9.260
};

// Null for any other style.
const OfficeStyle* FindOfficeStyle(std::u16string_view name);
const OfficeStyle* FindOfficeStyle(uint16_t sti);

// Any other name as it is.
std::u16string_view StyleNameInModel(std::u16string_view name);

}  // namespace kx
