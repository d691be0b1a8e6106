// Lays out a part of a table in the available room: the rows get the height of their text, those that do not
// fit move to the next part, and rows that fit are taken from there.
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
    bool mustPlace = false;  // no other page has more room, so something is placed in any case
    // The height that the footnotes up to a number take at the bottom.
    std::function<int32_t(int32_t)> getFootnoteRoom = {};
};

// Lays out one part, with its top left corner at a point. Later parts, with their anchors, may be created and
// destroyed. False, and nothing is placed, when it should begin on the next page.
bool fitTable(LayoutPass& pass, CFrame& table, CPage* page, VxPoint corner, const TableRoom& room);

// Lays out the rows of a cell at their place. False when the rest of the table must be laid out, too.
bool refitCell(LayoutPass& pass, CTableCell& cell);

}  // namespace kx
