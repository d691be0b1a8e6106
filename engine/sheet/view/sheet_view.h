// The window onto one sheet of a workbook at a time: its size, zoom and scroll position. Selection, frozen
// panes and the first cell are those of the sheet's own xlsSheetWindow, so that each sheet keeps its own and
// a file gets them.
//
// It keeps no picture and hears of no change: `layout` and `paint` go by the sheet as it is then, and cost
// what is seen, wherever in the sheet that is.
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
    // Also makes it the workbook's active one. Show another before it is deleted.
    void setActiveSheet(xlsSheet& sheet);
    // Rows that have no height from their file are fitted to their cells when they first come into view.
    const SheetLayout& getLayout();

    VxPoint size() const { return m_options.size; }
    void resize(VxPoint size, int32_t dpi);
    int32_t zoom() const { return m_options.zoom; }
    // What lies at this point of the window stays there.
    void setZoom(int32_t zoom, VxPoint focus = {});

    // Positive amounts bring into view what lies right and below. Answers those along which it has moved.
    VxPoint scrollByPixels(VxPoint pixels);
    bool canScroll(VxPoint way);
    void scrollTo(CellPosition first);
    void ensureCellVisible(CellPosition cell);
    // Above and left of the active cell, or at the middle of the window when that would freeze nothing.
    void toggleFreezePanes();

    // Cells, headings, selection and drawing objects; the bitmap is as large as the window.
    void paint(EngineBitmap& bitmap);

private:
    void layOut();

    xlsSheet* m_sheet = nullptr;
    SheetLayout::Options m_options;
    SheetLayout m_layout;
};

// The cells and drawing objects alone, for paper and thumbnails. `offset` pixels of the first one lie outside
// the bitmap.
struct SheetPiece {
    xlsCellRange cells = xlsCellRange::wholeSheet();
    VxPoint offset;
    int32_t dpi = xlsCharMetrics::kStandardDpi;
    int32_t zoom = 100;
    SheetLayout::Medium medium = SheetLayout::Medium::thumbnail;
};
void paintSheetPiece(const xlsSheet& sheet, const SheetPiece& piece, EngineBitmap& bitmap);

}  // namespace kx::sheet
