// A table that runs over several pages has one anchor in the text for each of its parts. The number of parts
// depends on the layout, so stored positions count only the first of these anchors. These and all other
// characters are called lasting cells.
#pragma once

#include <cstdint>

namespace kx {

class CLine;
class CLocation;

// Whether the cells on both sides of a place are parts of one table. Nothing may be inserted there.
bool isBetweenTableParts(const CLocation& place);

// Of the cells from..to-1.
int32_t countLastingCells(CLine& line, int32_t from, int32_t to);
// Moves a place over this many lasting cells, and over the further parts of a table that ends them. False
// when the text is shorter.
bool advanceByLastingCells(CLocation& place, int32_t count);

}  // namespace kx
