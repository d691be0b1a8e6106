// A sheet once more within its workbook.
#pragma once

namespace kx::sheet {

class xlsSheet;

// All that the sheet has: also its names, and what its file says of it beyond the workbook. Names of the
// workbook for cells of the sheet become local to the copy, so that a sum there adds up the copied cells. The
// copy keeps its own name.
void CopySheet(const xlsSheet& original, xlsSheet& copy);

}  // namespace kx::sheet
