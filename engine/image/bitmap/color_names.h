// The names of colours that web pages and drawings share: the keywords of CSS.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

// 0x00BBGGRR. In any case.
std::optional<uint32_t> ColorOfName(std::string_view name);

// "red", or "#ff8000" for a colour without one of the sixteen names that every reader knows.
std::string colorText(uint32_t color);

}  // namespace kx
