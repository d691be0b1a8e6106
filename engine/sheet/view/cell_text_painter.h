// The texts of the cells of one pane. A text on one line extends over empty adjacent cells, and hides the
// grid lines between them; a number that does not fit loses digits, or becomes "###".
#pragma once

#include <set>

#include "engine/sheet/number_format/formatted_text.h"
#include "engine/sheet/paint/rich_text.h"
#include "engine/sheet/view/sheet_layout.h"

namespace kx::sheet {

// Between a text and each side of its cell, in pixels.
constexpr int32_t kCellTextMargin = 2;

// Whether the text of a cell with this format is broken into lines.
bool wrapsText(const xlsXF& xf);
// In twips.
int32_t indentOf(const xlsXF& xf);
// Clockwise; 0 for stacked letters.
int32_t textAngleOf(const xlsXF& xf);
// The size of the box around a text of this size after rotation.
VxPoint turnedSize(VxPoint size, int32_t degrees);

class CellTextPainter {
public:
    CellTextPainter(Painter& painter, const xlsSheetLayout& layout, const xlsSheetLayout::Pane& pane);

    // The cells that are not merged, and the texts that extend into the pane from either side.
    void paintRowCells(int32_t row);
    void paintBlock(const xlsCellRange& merged);
    // Whether a text that was painted extends from this cell into the next column.
    bool coversEdgeBehind(CellPosition cell) const { return m_coveredEdges.contains(cell); }

private:
    // The cell that is being painted.
    struct Job {
        const xlsCell& cell;
        xlsCellRange block;
        xlsXF xf;
        bool isText = false;
        bool mayOverflow = false;
        TextBoxFormat format;
        SheetRect box;
    };

    void drawCellText(const xlsCell& cell, const xlsCellRange& block, bool isMerged);
    bool takeText(const xlsCell& cell, CellPosition at);
    TextBoxFormat formatOf(const Job& job) const;
    void extendAcrossSelection(xlsCellRange& block) const;
    SheetRect textArea(const Job& job) const;
    void useFont(int32_t index);

    void paintLine(Job& job);
    int32_t fitLine(Job& job);
    int32_t measureLine(const Job& job);
    int32_t shrinkFont(const Job& job, int32_t width, int32_t room);
    int32_t shrinkRuns(const Job& job, int32_t width, int32_t room);
    void coverEdge(const Job& job, int32_t leftCol, int32_t rightCol, int32_t x);
    void coverEdgesWithin(const Job& job, const SheetRect& text);
    SheetRect overflow(const Job& job, const SheetRect& text);
    void drawLine(const Job& job, SheetRect place);

    void paintWrapped(const Job& job);
    void paintTurned(const Job& job);
    void paintStacked(const Job& job);
    std::optional<RichTextView> richTextOf(const Job& job) const;

    static constexpr int32_t kNoFont = -1;

    Painter& m_painter;
    const xlsSheetLayout& m_layout;
    const xlsSheetLayout::Pane& m_pane;
    const xlsSheet& m_sheet;
    xlsFormattedText m_text;
    int32_t m_font = kNoFont;  // the index of the painter's font in the workbook
    double m_runScale = 1;     // of the fonts of a text that has several
    std::set<CellPosition> m_coveredEdges;
};

}  // namespace kx::sheet
