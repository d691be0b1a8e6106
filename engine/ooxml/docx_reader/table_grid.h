// The edges of a table's columns.
#pragma once

#include <cstdint>
#include <vector>

namespace kx::docx {

class DocxTable;

// From 0 on, ascending, in twips; one more than its widest row has columns. They are those of the table's
// grid. Where that is missing or makes no sense, as in many files that programs have put together, the widths
// that cells ask for count, and the rest of `available` is shared out evenly.
std::vector<int32_t> ComputeColumnEdges(DocxTable& table, int32_t available);

}  // namespace kx::docx
