// The border lines of a cell. An edge between two cells is drawn once, and where thick borders meet, one runs
// through the corner and the other ends there.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/table/borders.h"

namespace kx {

class CTableCell;

bool IsDrawn(const CBorderLine& line);

struct BorderSegment {
    VxPoint from;  // twips
    VxPoint to;
    CBorderLine line;

    friend bool operator==(const BorderSegment&, const BorderSegment&) = default;
};

// Left, top, right and bottom, without those that a neighbour draws. Borders up to `thin` twips need no
// joins.
std::vector<BorderSegment> getBorderSegments(const CTableCell& cell, int32_t thin);

}  // namespace kx
