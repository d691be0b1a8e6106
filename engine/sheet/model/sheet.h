// A worksheet. Its parts are public, and changing them directly notifies nobody, as readers need it. The
// member functions also count the change, mark the formulas for recalculation and notify the listeners. After
// changing the parts of a visible sheet directly, call markRowsChanged or invalidateAll.
//
// More operations: cell_text.h (values as text), range_services.h (clear, paste, check), data_edge.h,
// sort_lines.h.
#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/sheet/model/auto_filter.h"
#include "engine/sheet/model/cells/cell_store.h"
#include "engine/sheet/model/cells/merged_ranges.h"
#include "engine/sheet/model/cells/runs.h"
#include "engine/sheet/model/comments.h"
#include "engine/sheet/model/hyperlink.h"
#include "engine/sheet/model/page_setup.h"
#include "engine/sheet/model/sheet_drawings.h"
#include "engine/sheet/model/sheet_window.h"
#include "engine/sheet/model/table.h"

namespace kx::sheet {

class xlsNumberFormat;
class xlsWorkbook;
enum class FormatCategory : uint8_t;
struct ParseOptions;

enum class SheetVisibility : uint8_t { visible, hidden, veryHidden };
enum class SheetKind : uint8_t { worksheet, chartSheet };

// Headings in place of a row's number or a column's letters, by index.
using xlsLabelVector = std::map<int32_t, RefString>;

class xlsSheet {
public:
    enum Heading : uint8_t { kCornerBox, kRowHeadings, kColumnHeadings };

    CellStore cells;
    xlsSegmentList rowRuns = xlsSegmentList::forRows();
    xlsSegmentList colRuns = xlsSegmentList::forColumns();
    MergedRanges merged;
    std::vector<xlsHyperlink> hyperlinks;
    CellCommentList comments;
    std::vector<xlsTable> tables;  // see addTable
    std::optional<xlsAutoFilter> autoFilterInfo;
    xlsPageSetup pageSetup;
    xlsSheetWindow window{*this};

    SheetKind sheetKind = SheetKind::worksheet;
    SheetVisibility visibility = SheetVisibility::visible;
    bool isLoaded = true;  // else it must still be read from its file: xlsWorkbook::ensureSheetLoaded
    bool protectedFlag = false;
    uint16_t protectionHash = 0;  // of the password; 0 for none
    // The other attributes of ECMA-376 18.3.1.85, such as allowed operations and a stronger hash. Kept for
    // saving.
    std::map<std::string, std::string> protectionOptions;
    bool altExprEval = false;        // texts count as 0 in arithmetic
    int32_t backgroundPicture = -1;  // among the workbook's

    std::array<XFIndex, 3> headingXF{kDefaultXF, kDefaultXF, kDefaultXF};
    RefString cornerText;
    xlsLabelVector rowLabels;
    xlsLabelVector colLabels;

    // Null while the sheet has none.
    std::unique_ptr<SheetDrawings> drawings;

    // The workbook creates its own sheets. One that is not in its list is only a store, for undo and the
    // clipboard: it uses the workbook's pools, and notifies nobody.
    explicit xlsSheet(xlsWorkbook& workbook);
    ~xlsSheet();
    xlsSheet(const xlsSheet&) = delete;

    xlsWorkbook& workbook() const { return m_workbook; }
    // -1 for a sheet that the workbook does not list.
    int32_t index() const { return m_index; }
    bool isHidden() const { return visibility != SheetVisibility::visible; }

    const RefString& name() const { return m_name; }
    void setName(const RefString& name);
    // False when another sheet has that name, in any case, or files could not hold it.
    bool renameSheet(const RefString& name);
    static bool isValidName(std::u16string_view name);

    // Resets everything but the name, and the tables, which are read before the rest.
    void clear();
    // Everything, the name included. The other sheet may belong to another workbook.
    void copyFrom(const xlsSheet& other);
    // Protection, visibility and the formats of the headings.
    void copyViewSettings(const xlsSheet& other);

    // ---- Cells. Null where there is none; for how long a pointer is good, see cell_store.h.

    xlsCell* getCell(int32_t row, int32_t col) { return cells.getCell(row, col); }
    const xlsCell* getCell(int32_t row, int32_t col) const { return cells.getCell(row, col); }
    // The empty value for an empty position.
    const xlsOperand& valueAt(int32_t row, int32_t col) const;
    bool hasValue(int32_t row, int32_t col) const { return !valueAt(row, col).isEmpty(); }
    // The cell that is there, or a new one with the format of its row and column.
    xlsCell& createCellAt(int32_t row, int32_t col);
    // New cells wherever the range has none.
    void fillBlankCells(const xlsCellRange& range, XFIndex xf);

    // These do not calculate: call xlsWorkbook::recalculate.
    void setCellValue(int32_t row, int32_t col, xlsOperand value);
    void setCellText(int32_t row, int32_t col, const RefString& text) { setCellValue(row, col, text); }
    // An array formula goes into all cells of its block.
    void setCellFormula(int32_t row, int32_t col, const FormulaPtr& formula);
    // The text has no "=". False, and nothing changes, when it is no formula.
    bool setFormula(int32_t row, int32_t col, std::u16string_view text, const ParseOptions& options);
    bool setFormulaText(int32_t row, int32_t col, std::u16string_view text);

    // ---- Formats

    // The format of a new cell: that of its row or column, or both merged.
    XFIndex getRunXF(int32_t row, int32_t col) const;
    XFIndex getXFIndexAt(int32_t row, int32_t col) const;
    const xlsXF& getCellOrEmptyXF(int32_t row, int32_t col) const;
    const xlsNumberFormat& getNumberFormatAt(int32_t row, int32_t col) const;
    FormatCategory getNumberFormatCategory(int32_t row, int32_t col) const;
    // Applies `change` to the format of each position in the range. For whole rows and columns the new format
    // is stored in their runs; cells are created only where a row and a column with different formats cross.
    void changeFormats(const xlsCellRange& range, const std::function<void(xlsXF&)>& change);
    void applyNumberFormat(const xlsCellRange& range, int32_t formatIndex);
    // Gives a General cell whose formula results in a date or time, such as that of TODAY, a format for it.
    // Returns whether it did.
    bool applyAutoDateFormat(int32_t row, int32_t col);
    bool columnsHaveOtherXF(XFIndex xf) const;

    // ---- Rows and columns, in twips; 0 while hidden

    int32_t getRowHeight(int32_t row) const { return rowRuns.getSize(row); }
    int32_t getColumnWidth(int32_t col) const { return colRuns.getSize(col); }
    bool isRowHidden(int32_t row) const { return getRowHeight(row) <= 0; }
    bool isColumnHidden(int32_t col) const { return getColumnWidth(col) <= 0; }
    void setRowHeights(int32_t first, int32_t last, int32_t height, bool usesDefault = false,
                       bool autoFlag = false);
    void setColumnWidths(int32_t first, int32_t last, int32_t width, bool usesDefault = false);
    void setRowsHidden(int32_t first, int32_t last, bool hidden);
    void setColumnsHidden(int32_t first, int32_t last, bool hidden);
    void setDefaultRowHeight(int32_t height);
    void setDefaultColumnWidth(int32_t width);

    // Empty for the usual heading.
    RefString getRowLabel(int32_t row) const;
    RefString getColumnLabel(int32_t col) const;
    void setRowLabel(int32_t row, const RefString& text);
    void setColumnLabel(int32_t col, const RefString& text);

    const xlsCellRange* findMergedRange(int32_t row, int32_t col) const { return merged.find(row, col); }
    // The last one that was added for exactly this range.
    xlsHyperlink* findHyperlink(const xlsCellRange& range);
    void setProtected(bool on);
    bool hasProtectionPassword() const {
        return protectionHash != 0 || protectionOptions.contains("hashValue");
    }

    // ---- Notifications

    // Call this after changing values or formats in these rows.
    void markRowsChanged(int32_t firstRow, int32_t lastRow, bool withHeadings = false);
    enum class Invalidation : uint8_t { layout, window };
    void invalidateAll(Invalidation what = Invalidation::layout);
    void notifyObjectChanged(xlsShapeBase& object, bool redraw, bool reselect);
    void notifySheetChanged();

private:
    friend class xlsWorkbook;
    bool isListed() const { return m_index >= 0; }

    xlsWorkbook& m_workbook;
    int32_t m_index = -1;
    RefString m_name;
};

}  // namespace kx::sheet
