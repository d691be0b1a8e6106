// Laying a table out in the room that it has: its rows take the height of their text, those that have no room
// go on to the next part, and while there is room rows come back from there.
#pragma once

#include <cstdint>
#include <functional>

#include "engine/common/geometry.h"
#include "engine/xwp/compose/bounded.h"

namespace kx {

class CFrame;
class CPage;
class CTable;
class CTableCell;
class CWpDocument;
class LayoutPass;

struct TableRoom {
    int32_t bottom = kEndless;
    bool mustPlace = false;  // no other page would offer more, so something is placed in any case
    // By how much the bottom rises for the footnotes up to a number.
    std::function<int32_t(int32_t)> getFootnoteRoom = {};
};

// One part, with its top left corner at a point. Anchors of parts come and go behind its own; a later part
// may also hand its place and its rows to a new one. False, and nothing is placed, when it should begin on
// the next page.
bool fitTable(LayoutPass& pass, CFrame& table, CPage* page, VxPoint corner, const TableRoom& room);

// Lays out the rows around a cell where they are. False when the rest of the table has to follow.
bool refitCell(LayoutPass& pass, CTableCell& cell);

}  // namespace kx
