// Drawing a table: its cells, their diagonals and their borders, and above a later part the heading rows.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CTable;
struct FrameDrawing;

// Cells outside `visible`, in pixels, are passed over. With guides, a border that is switched off or has no
// colour shows as a light line. False for a table without rows.
bool drawTable(const FrameDrawing& drawing, const CTable& table, const VxRect& visible, bool withGuides);

}  // namespace kx
