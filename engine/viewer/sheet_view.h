// The sheet of a workbook as it is drawn in the viewer.
#pragma once

namespace kx {

class EngineBitmap;
struct PageView;

// The cells from view.grid on, with all that stands over them, as large as the bitmap.
void PaintSheetView(const PageView& view, EngineBitmap& bitmap);

}  // namespace kx
