// What lies under a point of the screen.
#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class MemoPage;

struct LinkState {
    int32_t selected = -1;  // the link that was touched once; -1 for none
    std::string target;     // kept for the next request
};

struct PagePoint {
    std::shared_ptr<MemoPage> page;  // null when the page there is not read
    int32_t number = 0;
    VxPoint point;  // twips
};
PagePoint ScreenPointToPage(const EngineContext& context, VxPoint point);

}  // namespace kx
