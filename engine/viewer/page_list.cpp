/*
 * Walks a list by advancing a shared cursor, which it never resets itself.
 */
#include "engine/viewer/page_list.h"

#include "engine/api/status.h"

namespace kx {

int32_t NextListPage(std::span<const int32_t> pages) {
    size_t& place = Status().print.listPlace;
    return place < pages.size() ? pages[place++] : 0;
}

}  // namespace kx
