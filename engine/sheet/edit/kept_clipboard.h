// What was copied in a workbook that has been closed since, for the next workbook. It waits in a workbook of
// its own: formulas keep their names and their references within the sheet, and have become values where they
// refer to other sheets. Names that the next workbook lacks are defined there, if they mean copied cells or
// no cells; formulas with other names become values.
#pragma once

#include "engine/sheet/edit/clipboard.h"

namespace kx::sheet {

// To be called before the workbook is closed; `sheet` is any one of its sheets. Does nothing for an empty
// clipboard, and for one that has what is kept already. Of more cells than one copies by hand only the text
// is kept.
void KeepClipboard(const SheetClipboard& clipboard, const xlsSheet& sheet);
// Null while nothing is kept.
const SheetClipboard* KeptClipboard();
// Where that is all.
const std::string& KeptText();
// What is kept, as a clipboard for the workbook of this sheet. It must not be null.
SheetClipboard KeptClipboardFor(xlsSheet& sheet);
// Drops the kept cells. Also to be called before the engine's heap ends, which holds their pictures.
void ForgetKeptClipboard();

}  // namespace kx::sheet
