// Drawing a table: its cells, their diagonals and their borders, and above a later part the heading rows.
#pragma once

#include "engine/common/geometry.h"

namespace kx {

class CTable;
struct FrameDrawing;

// Skips cells outside `visible`, in pixels. With guides, an invisible border is drawn as a light line. False
// for a table without rows.
bool drawTable(const FrameDrawing& drawing, const CTable& table, const VxRect& visible, bool withGuides);

}  // namespace kx
