// The window onto one sheet of a workbook at a time: its size, zoom and scroll position. Selection, frozen
// panes and the first cell are stored in the sheet's xlsSheetWindow, so that each sheet keeps its own and
// they are saved with the file.
//
// It caches no picture and gets no notifications: getLayout and paint use the present state of the sheet.
// Their cost depends only on the visible part.
#pragma once

#include "engine/sheet/view/sheet_layout.h"

namespace kx {
class EngineBitmap;
}

namespace kx::sheet {

class SheetView {
public:
    explicit SheetView(xlsSheet& sheet) { setActiveSheet(sheet); }

    xlsSheet& getActiveSheet() const { return *m_sheet; }
    // Also makes it the workbook's active sheet. Before a sheet is deleted, another one must be set.
    void setActiveSheet(xlsSheet& sheet);
    // Rows without a height in the file are fitted to their cells when they first come into view.
    const xlsSheetLayout& getLayout();

    VxPoint size() const { return m_options.size; }
    void resize(VxPoint size, int32_t dpi);
    int32_t zoom() const { return m_options.zoom; }
    // The content at `focus`, a point of the window, stays there.
    void setZoom(int32_t zoom, VxPoint focus = {});

    // Positive amounts scroll to the right and down. Returns the distances by which it has scrolled.
    VxPoint scrollByPixels(VxPoint pixels);
    bool canScroll(VxPoint way);
    void setScrollPosition(CellPosition first);
    void ensureCellVisible(CellPosition cell);
    // Freezes the rows above and the columns left of the active cell, or up to the middle of the window where
    // there are none.
    void toggleFreezePanes();

    // Cells, headings, selection and drawing objects; the bitmap is as large as the window.
    void paint(EngineBitmap& bitmap);

private:
    void layOut();

    xlsSheet* m_sheet = nullptr;
    xlsSheetLayout::Options m_options;
    xlsSheetLayout m_layout;
};

// Paints only the cells and drawing objects, for printing and thumbnails. `offset` pixels of the first one
// lie outside the bitmap.
struct SheetPiece {
    xlsCellRange cells = xlsCellRange::wholeSheet();
    VxPoint offset;
    int32_t dpi = xlsCharMetrics::kStandardDpi;
    int32_t zoom = 100;
    xlsSheetLayout::Medium medium = xlsSheetLayout::Medium::thumbnail;
    // Painted above and left of the cells; these must follow behind them.
    xlsSheetLayout::Lines titleRows;
    xlsSheetLayout::Lines titleColumns;
};
void paintSheetPiece(const xlsSheet& sheet, const SheetPiece& piece, EngineBitmap& bitmap);

}  // namespace kx::sheet
