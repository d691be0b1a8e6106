// Makes rows as high, and columns as wide, as their cells need, whatever the zoom and the screen. Of merged
// cells only those within one row count, for its height, with a single line. It notifies nobody.
//
// Other programs keep the heights of rows that they open, but their lines are often higher than ours. So that
// they cut none off, a row has room for as many lines of theirs. They also have as many digits in a column as
// the file says, but these may be narrower than ours. So that they show no "###", a number has room in theirs.
#pragma once

#include "engine/paint/raster_painter.h"
#include "engine/sheet/model/cells/cell.h"
#include "engine/sheet/number_format/formatted_text.h"
#include "engine/sheet/paint/painter.h"

namespace kx::sheet {

class xlsSheet;

class AutoFit {
public:
    static constexpr int32_t kHighestRow = 8190;  // twips; files hold no more
    static constexpr int32_t kRowsFittedAtOnce = 1024;

    explicit AutoFit(xlsSheet& sheet);

    // In twips, and at least the sheet's default.
    int32_t neededHeight(int32_t row);
    // In twips; 0 when no cell in these rows has a value.
    int32_t neededWidth(int32_t col, int32_t firstRow = 0, int32_t lastRow = kLastRow);

    // In twips, on one line and with its margins; 0 without a cell.
    int32_t textWidth(CellPosition at);

    // The automatic rows are those whose height was not set by hand. If all are fitted, hidden ones become
    // visible. Columns are always fitted like that. May yield.
    enum class Rows : uint8_t { automatic, all };
    void autoFitRows(int32_t first, int32_t last, Rows which);
    // After an edit. If there are many rows, those behind `lastNeeded` are only marked, and fitted when they
    // come into view.
    void refitRows(int32_t first, int32_t last, int32_t lastNeeded = -1);
    void autoFitColumns(int32_t first, int32_t last);
    // Widens the columns for the numbers in these cells, unless their widths were set by hand. In the format
    // General only whole numbers need room: decimals and exponents take what there is.
    void widenForNumbers(const xlsCellRange& cells);
    // Sets the height of a row that has never had one of its own, if it needs it. Returns whether it did.
    // Objects that a file places by a distance from the corner of the sheet stay there.
    bool fitNewRow(int32_t row);

private:
    // In pixels. Files tell it only for the workbook's own font, by the usual height of a row.
    int32_t foreignLineHeight(const xlsXF& xf) const;
    // How wide a column is in which others have so many pixels.
    int32_t withForeignDigits(int32_t pixels) const;
    void useFont(uint16_t font);
    enum class Lines : uint8_t { asFormatted, one };
    struct TextSize {
        VxPoint pixels;
        int32_t lineCount = 0;  // from top to bottom
    };
    // Lines are broken at `room` pixels if the format wants that.
    TextSize measure(const xlsCell& cell, int32_t room, Lines lines = Lines::asFormatted);
    int32_t widthOfNumbers(const xlsCellRange& cells);

    xlsSheet& m_sheet;
    RasterPainter m_canvas;
    Painter m_painter;
    xlsFormattedText m_text;
    int32_t m_font = -1;
};

}  // namespace kx::sheet
