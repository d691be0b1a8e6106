// A sheet once more within its workbook.
#pragma once

namespace kx::sheet {

class xlsSheet;

// All that the sheet has: also the names that are local to it, such as its print area, and what its file says
// of it beyond the workbook. The copy keeps its own name.
void CopySheet(const xlsSheet& original, xlsSheet& copy);

}  // namespace kx::sheet
