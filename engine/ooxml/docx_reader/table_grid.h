// Calculates the edges of a table's columns.
#pragma once

#include <cstdint>
#include <vector>

namespace kx::docx {

class DocxTable;

// In twips, ascending from 0; one more than the columns of its widest row. Normally they come from the
// table's grid. If that is missing, inconsistent or never computed, as in many generated files, the preferred
// widths of the cells are used, and the rest of `available` is distributed evenly. With `mustFit`, a table in
// the text that may choose its width is not wider than that.
std::vector<int32_t> ComputeColumnEdges(DocxTable& table, int32_t available, bool mustFit);

}  // namespace kx::docx
