// The pages that the user has chosen to print.
#pragma once

#include <cstdint>
#include <span>

namespace kx {

// The next one, in the order of the list; 0 when all have had their turn. Status().print keeps the place.
int32_t NextListPage(std::span<const int32_t> pages);

}  // namespace kx
