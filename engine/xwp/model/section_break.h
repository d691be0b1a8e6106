// What a file says of the section that starts at a line: the page format from there on. The line owns it, and
// composing the line applies it once. Lengths are twips.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/model/page_setup.h"

namespace kx {

enum class BreakKind : uint8_t { page = 0, column = 1, continuous = 2, evenPage = 3, oddPage = 4 };

struct CSectionBreak {
    CPageSize pageSize;
    int32_t marginLeft = 0;  // a negative margin counts by its size
    int32_t marginTop = 0;
    int32_t marginRight = 0;
    int32_t marginBottom = 0;
    int32_t headerDistance = 0;  // from the page's edge
    int32_t footerDistance = 0;
    int32_t gutter = 0;

    BreakKind kind = BreakKind::page;
    int32_t columnCount = 1;
    int32_t columnGap = 0;
    bool equalWidth = true;
    std::vector<int32_t> columnWidths;  // one for each column, when they differ
    std::vector<int32_t> columnGaps;

    int32_t gridType = 0;  // 0 for no document grid
    int32_t linePitch = 0;
    int32_t masterPage = 0;  // its number, 0 for none
};

}  // namespace kx
