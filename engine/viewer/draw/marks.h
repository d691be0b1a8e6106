// Lines and highlights that the user puts over pages. They are kept with the open document, in twips of their
// page.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

struct EngineContext;
class EngineBitmap;

struct LineMark {
    int32_t number = 0;
    int32_t page = 0;
    VxRect rect{0, 0, 0, 0};
};

struct LineMarks {
    std::vector<LineMark> list;
    int32_t lastNumber = 0;
};

// On the finished picture of the view. Both draw nothing when there is nothing to show.
void DrawMarkList(const EngineContext& context, EngineBitmap& screen);
// The text that was found or selected last.
void DrawHighlightRect(const EngineContext& context, EngineBitmap& screen);

}  // namespace kx
