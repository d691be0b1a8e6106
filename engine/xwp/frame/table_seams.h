// A table that runs over several pages is in the text as one anchor for each of its parts. How many those
// are depends on the layout, so whatever counts cells for later counts the first alone: the lasting cells.
#pragma once

#include <cstdint>

namespace kx {

class CLine;
class CLocation;

// Whether the cells on both sides of a place are parts of one table. Nothing may be inserted there.
bool isBetweenTableParts(const CLocation& place);

// Of the cells from..to-1.
int32_t countLastingCells(CLine& line, int32_t from, int32_t to);
// Goes behind that many lasting cells, and the further parts of a table that is the last of them. False when
// the text ends before.
bool advanceByLastingCells(CLocation& place, int32_t count);

}  // namespace kx
