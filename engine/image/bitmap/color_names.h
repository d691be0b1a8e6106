// The colour names of CSS, which are used in web pages and drawings.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace kx {

// Returns 0x00BBGGRR. Ignores case.
std::optional<uint32_t> ColorOfName(std::string_view name);
// The same with the abbreviations that Office drawings use for some: "dkBlue".
std::optional<uint32_t> ColorOfDrawingName(std::string_view name);

// Returns a name like "red" for the sixteen basic colours, otherwise a number like "#ff8000".
std::string colorText(uint32_t color);

}  // namespace kx
