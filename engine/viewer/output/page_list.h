// The pages that the user has chosen to print.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace kx {

// What a text such as "1,3,5-7" names, in its order. Pages that the document doesn't have are left out, and
// so is whatever else is there.
std::vector<int32_t> ParsePageList(std::string_view text, int32_t pageCount);

// The next one, in the order of the list; 0 when all have had their turn. Status().print keeps the place.
int32_t NextListPage(std::span<const int32_t> pages);

}  // namespace kx
