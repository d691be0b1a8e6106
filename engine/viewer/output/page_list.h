// Parses and iterates the list of pages to print.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace kx {

// Parses a text such as "1,3,5-7". Pages that do not exist, and anything else in the text, are ignored.
std::vector<int32_t> ParsePageList(std::string_view text, int32_t pageCount);

// Returns the next page of the list, or 0 at its end. The position is kept in Status().print.
int32_t NextListPage(std::span<const int32_t> pages);

}  // namespace kx
