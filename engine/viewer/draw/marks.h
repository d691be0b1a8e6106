// Lines and highlights that the user draws over pages. They belong to the open document, in twips of their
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

// These draw on the finished bitmap of the view, and do nothing if there is nothing to show.
void DrawMarkList(const EngineContext& context, EngineBitmap& screen);
// Highlights the text that was found or selected last.
void DrawHighlightRect(const EngineContext& context, EngineBitmap& screen);

}  // namespace kx
