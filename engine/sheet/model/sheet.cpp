/*
 * Changes a sheet's parts and passes the news to its workbook. An edit is made first and reported
 * afterwards, so listeners find the new state; a sheet without an index takes the same edit but
 * reports nothing. Cell edits go through createCellAt and end in markRowsChanged, while edits that
 * resize or hide rows and columns end in invalidateAll. Neither of those two marks formulas for
 * recalculation, so the setters that need it do so themselves.
 */
#include "engine/sheet/model/sheet.h"

#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

constexpr size_t kLongestName = 31;

RefString getLabel(const xlsLabelVector& labels, int32_t index) {
    auto found = labels.find(index);
    return found == labels.end() ? RefString() : found->second;
}

// An empty text removes the entry, so no empty label is stored and getLabel's empty answer means
// the usual heading.
void setLabel(xlsLabelVector& labels, int32_t index, const RefString& text) {
    if (text.isEmpty())
        labels.erase(index);
    else
        labels[index] = text;
}

}  // namespace

xlsSheet::xlsSheet(xlsWorkbook& workbook) : m_workbook(workbook) { window.selection().selectCell({}); }

xlsSheet::~xlsSheet() = default;

void xlsSheet::setName(const RefString& name) {
    if (name == m_name) return;
    m_name = name;
    if (!isListed()) return;
    m_workbook.countChange();
    m_workbook.notifyAll(kSheetLayoutChanged);
}

// The length counts UTF-16 units, so a character outside the basic plane counts as two. An
// apostrophe is refused only at the ends: "Q'1" passes, "'Q1" and "Q1/2" do not.
bool xlsSheet::isValidName(std::u16string_view name) {
    return !name.empty() && name.size() <= kLongestName && name.find_first_of(u":\\/?*[]") == name.npos &&
           !name.starts_with('\'') && !name.ends_with('\'');
}

bool xlsSheet::renameSheet(const RefString& name) {
    const xlsSheet* namesake = m_workbook.findSheet(name.view());
    // Finding this very sheet is no conflict, so "sales" can become "Sales".
    if (!isValidName(name.view()) || (namesake && namesake != this)) return false;
    // Sheets that are not read yet refer to it by the old name.
    m_workbook.loadAllSheets();
    // Formulas and hyperlinks are rewritten before setName, so name() still gives the old name
    // during both passes.
    const FormulaRewrite rewrite = RenamingSheet(*this, name);
    RewriteStoredFormulas(m_workbook, rewrite);
    for (const auto& sheet : m_workbook.sheets())
        for (xlsHyperlink& link : sheet->hyperlinks) link.rewriteLocation(rewrite);
    setName(name);
    m_workbook.markChanged();
    return true;
}

void xlsSheet::clear() {
    window.reset();
    // The reset leaves nothing selected, so a cell is selected again as in the constructor.
    window.selection().selectCell({});
    drawings.reset();
    cells.clear();
    rowRuns = xlsSegmentList::forRows();
    colRuns = xlsSegmentList::forColumns();
    merged.clear();
    hyperlinks.clear();
    comments = {};
    autoFilterInfo.reset();
    pageSetup = {};
    cornerText = RefString();
    rowLabels.clear();
    colLabels.clear();
    backgroundPicture = -1;
    if (isListed()) m_workbook.markChanged();
    invalidateAll(Invalidation::window);
}

void xlsSheet::copyFrom(const xlsSheet& other) {
    if (&other == this) return;
    xlsEditContext context(other, *this);
    auto mapXF = [&](XFIndex xf) { return context.mapXF(xf); };
    cells = other.cells;
    rowRuns = other.rowRuns;
    colRuns = other.colRuns;
    // Has to come before the mapping below: it brings in headingXF with the other sheet's indices,
    // which are then translated in place.
    copyViewSettings(other);
    // Format indices belong to a workbook's pool. The cells and runs were copied as they are, so
    // each index is replaced here by its counterpart in the target's pool.
    if (context.needsMapping()) {
        cells.forEachCell(xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, xlsCell& cell) {
            cell = context.copyCell(cell, {row, col}, {row, col});
        });
        // Empty rows and columns get the default format of the target workbook.
        auto mapOwnXF = [&](XFIndex xf) { return xf == kDefaultXF ? xf : mapXF(xf); };
        rowRuns.mapXF(0, kLastRow, mapOwnXF);
        colRuns.mapXF(0, kLastColumn, mapOwnXF);
        std::ranges::transform(headingXF, headingXF.begin(), mapXF);
    }
    m_name = other.m_name;
    merged = other.merged;
    hyperlinks = other.hyperlinks;
    comments = other.comments;
    autoFilterInfo = other.autoFilterInfo;
    pageSetup = other.pageSetup;
    sheetKind = other.sheetKind;
    altExprEval = other.altExprEval;
    backgroundPicture = context.needsMapping() ? -1 : other.backgroundPicture;
    cornerText = other.cornerText;
    rowLabels = other.rowLabels;
    colLabels = other.colLabels;
    // Set before cloneFor, which receives this context.
    context.copiesWholeSheet = true;
    drawings = other.drawings ? other.drawings->cloneFor(*this, context) : nullptr;
    window.copyFrom(other.window);
    if (isListed()) m_workbook.markChanged();
    invalidateAll(Invalidation::window);
}

void xlsSheet::copyViewSettings(const xlsSheet& other) {
    protectedFlag = other.protectedFlag;
    protectionHash = other.protectionHash;
    protectionOptions = other.protectionOptions;
    headingXF = other.headingXF;
    visibility = other.visibility;
}

const xlsOperand& xlsSheet::valueAt(int32_t row, int32_t col) const {
    static const xlsOperand empty;
    const xlsCell* cell = getCell(row, col);
    return cell ? cell->value() : empty;
}

// Looking for the cell first keeps getRunXF, which can add a merged format to the workbook, for
// positions that really need a new cell.
xlsCell& xlsSheet::createCellAt(int32_t row, int32_t col) {
    xlsCell* cell = getCell(row, col);
    return cell ? *cell : cells.getOrCreateCell(row, col, getRunXF(row, col));
}

void xlsSheet::fillBlankCells(const xlsCellRange& range, XFIndex xf) {
    for (int32_t row = range.firstRow; row <= range.lastRow; ++row) {
        for (int32_t col = range.firstCol; col <= range.lastCol; ++col) cells.getOrCreateCell(row, col, xf);
    }
}

void xlsSheet::setCellValue(int32_t row, int32_t col, xlsOperand value) {
    xlsCell& cell = createCellAt(row, col);
    // Must be read before setValue replaces the content. Overwriting a formula is reported with
    // markChanged, a plain value only asks for recalculation.
    bool hadFormula = cell.hasFormula();
    cell.setValue(std::move(value));
    if (isListed()) {
        if (hadFormula)
            m_workbook.markChanged();
        else
            m_workbook.markForRecalculation();
    }
    markRowsChanged(row, row);
}

// For an array formula the block decides, not the given position: with the block B2:C3 all four
// cells share the formula, whichever was named. A null formula is handed to the single cell.
void xlsSheet::setCellFormula(int32_t row, int32_t col, const FormulaPtr& formula) {
    xlsCellRange block = formula && formula->isArray() ? *formula->arrayBlock() : xlsCellRange(row, col);
    for (row = block.firstRow; row <= block.lastRow; ++row) {
        for (col = block.firstCol; col <= block.lastCol; ++col) createCellAt(row, col).setFormula(formula);
    }
    if (!isListed()) return;
    m_workbook.getFormulaEngine();
    m_workbook.markChanged();
    markRowsChanged(block.firstRow, block.lastRow);
}

bool xlsSheet::setFormula(int32_t row, int32_t col, std::u16string_view text, const ParseOptions& options) {
    // Parsing comes before any change, so a text that fails leaves the cells as they were.
    FormulaPtr formula = parseFormulaText(text, FormulaSite(*this, row, col), options);
    if (!formula) return false;
    // A formula that cannot be calculated keeps the previous result, so the old values must go.
    cells.forEachCell(formula->arrayBlock().value_or(xlsCellRange(row, col)),
                      [](int32_t, int32_t, xlsCell& cell) { cell.setResult({}); });
    setCellFormula(row, col, formula);
    return true;
}

bool xlsSheet::setFormulaText(int32_t row, int32_t col, std::u16string_view text) {
    return setFormula(row, col, text, {});
}

// A new height moves all rows below it, so the whole sheet is reported and not just these rows.
void xlsSheet::setRowHeights(int32_t first, int32_t last, int32_t height, bool usesDefault, bool autoFlag) {
    rowRuns.setSize(first, last, height, usesDefault, autoFlag);
    invalidateAll();
}

void xlsSheet::setColumnWidths(int32_t first, int32_t last, int32_t width, bool usesDefault) {
    colRuns.setSize(first, last, width, usesDefault);
    invalidateAll();
}

void xlsSheet::setRowsHidden(int32_t first, int32_t last, bool hidden) {
    rowRuns.setHidden(first, last, hidden);
    if (isListed()) m_workbook.markForRecalculation();  // SUBTOTAL depends on hidden rows
    invalidateAll();
}

void xlsSheet::setColumnsHidden(int32_t first, int32_t last, bool hidden) {
    colRuns.setHidden(first, last, hidden);
    if (isListed()) m_workbook.markForRecalculation();
    invalidateAll();
}

void xlsSheet::setDefaultRowHeight(int32_t height) {
    rowRuns.setDefault(height, false);
    invalidateAll();
}

void xlsSheet::setDefaultColumnWidth(int32_t width) {
    colRuns.setDefault(width, false);
    invalidateAll();
}

RefString xlsSheet::getRowLabel(int32_t row) const { return getLabel(rowLabels, row); }

RefString xlsSheet::getColumnLabel(int32_t col) const { return getLabel(colLabels, col); }

void xlsSheet::setRowLabel(int32_t row, const RefString& text) {
    setLabel(rowLabels, row, text);
    markRowsChanged(row, row, true);
}

// Cell changes are reported by rows, so a column's heading is announced as a layout change of the
// entire sheet.
void xlsSheet::setColumnLabel(int32_t col, const RefString& text) {
    setLabel(colLabels, col, text);
    invalidateAll();
}

// Searches from the end, so the latest of several links on one range wins. The range must match
// exactly: A1 does not find a link on A1:B2. The pointer leads into the vector and is good only
// until links are added or removed.
xlsHyperlink* xlsSheet::findHyperlink(const xlsCellRange& range) {
    auto found = std::ranges::find(hyperlinks.rbegin(), hyperlinks.rend(), range, &xlsHyperlink::range);
    return found == hyperlinks.rend() ? nullptr : &*found;
}

void xlsSheet::setProtected(bool on) {
    protectedFlag = on;
    invalidateAll();
}

// The report covers these rows in full width, on this sheet alone. Formulas are not marked for
// recalculation here; a caller that changed values has to see to that.
void xlsSheet::markRowsChanged(int32_t firstRow, int32_t lastRow, bool withHeadings) {
    if (!isListed()) return;
    m_workbook.countChange();
    uint32_t detail = kCellFormats | kCellValues;
    if (withHeadings) detail |= kHeadings;
    m_workbook.notifyRangeChanged(kRowsChanged, detail,
                                  {m_index, m_index, xlsCellRange::wholeRows(firstRow, lastRow)});
}

void xlsSheet::invalidateAll(Invalidation what) {
    if (!isListed()) return;
    m_workbook.countChange();
    uint32_t flags = kSheetLayoutChanged;
    // The window flag is added to the layout flag and does not replace it.
    if (what == Invalidation::window) flags |= kSheetWindowChanged;
    m_workbook.notifyRangeChanged(flags, 0, {m_index, m_index, xlsCellRange::wholeSheet()});
}

void xlsSheet::notifyObjectChanged(xlsShapeBase& object, bool redraw, bool reselect) {
    if (!isListed()) return;
    m_workbook.countChange();
    m_workbook.forEachListener(
        [&](xlsWorkbookListener& listener) { listener.onObjectChanged(object, redraw, reselect); });
}

// Unlike the other notifiers here, this one leaves the workbook's change count alone.
void xlsSheet::notifySheetChanged() {
    if (!isListed()) return;
    m_workbook.forEachListener(
        [&](xlsWorkbookListener& listener) { listener.onSheetObjectsChanged(*this, true, false); });
}

}  // namespace kx::sheet
