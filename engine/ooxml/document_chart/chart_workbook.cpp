/*
 * Carries the new numbers of a chart into the workbook embedded with it and points the series at
 * the cells there. ChartWorkbook opens the part, lets NumberTransfer change it and writes the
 * result to a new package. The transfer finds the cells of the former series, fits them to the new
 * counts and writes only what differs; where that is impossible, it copies the chart's own sheet
 * to a new one. After a recalculation it reads the cells again, so that the values stored with the
 * series match the workbook. takeNumbers() must come before addTo() for the numbers to be saved.
 */
#include "engine/ooxml/document_chart/chart_workbook.h"

#include <ranges>

#include "engine/common/stream/stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/office/workbook_file.h"
#include "engine/office/workbook_save.h"
#include "engine/ooxml/package/package.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx {

using namespace chart;
using sheet::SheetArea;
using sheet::xlsCellRange;
using sheet::xlsOperand;
using sheet::xlsSheet;

namespace {

constexpr ValueKind kKinds[] = {ValueKind::name, ValueKind::values, ValueKind::categories,
                                ValueKind::bubbleSizes};

// The cells of a series, by ValueKind. Values of which the file has no cells have none.
struct SeriesCells {
    // The number of a kind is its index, so the kinds must be numbered 0 to 3.
    std::array<std::optional<SheetArea>, 4> areas;

    std::optional<SheetArea>& operator[](ValueKind kind) { return areas[static_cast<size_t>(kind)]; }
    const std::optional<SheetArea>& operator[](ValueKind kind) const {
        return areas[static_cast<size_t>(kind)];
    }
};

bool AreSame(const std::optional<SheetArea>& one, const std::optional<SheetArea>& other) {
    return one && other && one->sheet == other->sheet && one->range == other->range;
}

// A cell that has only a format is free, and an invalid range counts as free too.
bool IsFree(const SheetArea& area) {
    bool isFree = true;
    if (!area.range.isInvalid())
        area.sheet->cells.forEachCell(area.range, [&](int32_t, int32_t, const sheet::xlsCell& cell) {
            isFree &= !cell.hasValue() && !cell.hasFormula();
        });
    return isFree;
}

bool IsBlank(const xlsOperand& item) { return item.isEmpty() || (item.isText() && toText(item).isEmpty()); }

// The series of a chart come before its trendlines, which have no values of their own.
size_t CountSeries(std::span<const xlsChartRef> series) {
    return static_cast<size_t>(std::ranges::count_if(
        series, [](const xlsChartRef& each) { return !each[ValueKind::values].isEmpty(); }));
}

// Moves the chart's numbers into the workbook. m_before, m_former and m_places are indexed alike
// by series: what was stored in the chart, where its cells were, and where they are now. run() is
// called once, after the constructor has found the former cells. The series passed as `before` are
// only referred to, so they must live until run() is done.
class NumberTransfer {
public:
    NumberTransfer(sheet::xlsWorkbook& cells, xlsChartObject& chart, const std::vector<xlsChartRef>& before)
        : m_cells(cells),
          m_home(*cells.getSheet(0)),
          m_chart(chart),
          m_before(std::span(before).first(CountSeries(before))),
          m_seriesCount(CountSeries(chart.refs)),
          m_pointCount(static_cast<int32_t>(chart.itemsOf(0, ValueKind::values).items.size())) {
        for (const xlsChartRef& series : m_before) {
            SeriesCells& found = m_former.emplace_back();
            for (const ValueKind kind : kKinds) found[kind] = areaOf(series[kind]);
        }
        // Comes last, because lacksCells() reads the areas found above.
        m_leavesOutHidden = chart.chart.data.plotVisibleOnly && lacksCells();
    }

    void run() {
        if (std::optional<std::vector<SeriesCells>> places = placesInTable()) {
            m_places = std::move(*places);
            for (int32_t series = 0; series < std::ssize(m_places); ++series)
                for (const ValueKind kind : kKinds) writeChanges(series, kind);
            clearLeftovers();
        } else {
            addTable();
        }
        // Must lie between writing and naming: nameCells() reads the cells, and formulas among
        // them may depend on numbers just written.
        m_cells.recalculateForSave();
        nameCells();
    }

private:
    std::optional<SheetArea> areaOf(const xlsSeriesFormula& source) const {
        const sheet::FormulaPtr formula =
            source.storedText.isEmpty()
                ? nullptr
                : parseFormulaText(source.storedText.view(), sheet::FormulaSite(m_home),
                                   {.kind = sheet::FormulaKind::Reference});
        const std::vector<SheetArea> areas = xlsSeriesFormula{formula}.areas(m_home);
        // Only one bounded area can be written to; several areas, or whole rows or columns, count
        // as having no cells.
        return areas.size() == 1 && !areas[0].range.isWholeLines() ? std::optional(areas[0]) : std::nullopt;
    }

    // Whether the chart has fewer values than cells. Some programs store those of hidden cells too.
    bool lacksCells() const {
        for (size_t series = 0; series < m_former.size(); ++series) {
            const std::optional<SheetArea>& area = m_former[series][ValueKind::values];
            const size_t known = m_before[series][ValueKind::values].cache.items.size();
            // 10 cells with 7 stored values are taken as a sign that hidden ones were dropped; one
            // such series settles it for all.
            if (area && area->range.cellCount() > static_cast<int64_t>(known)) return true;
        }
        return false;
    }

    bool isLeftOut(const xlsSheet& sheet, sheet::CellPosition cell) const {
        return m_leavesOutHidden && (sheet.isRowHidden(cell.row) || sheet.isColumnHidden(cell.col));
    }

    // The cells of a series' items. Of categories with several levels, these are the innermost, next to the
    // values.
    std::vector<sheet::CellPosition> cellsOf(const SheetArea& area, ValueKind kind, size_t count) const {
        const xlsCellRange& range = area.range;
        std::vector<sheet::CellPosition> across, down;
        for (int32_t col = range.firstCol; col <= range.lastCol; ++col)
            across.push_back({range.lastRow, col});
        for (int32_t row = range.firstRow; row <= range.lastRow; ++row) down.push_back({row, range.lastCol});
        // The cell of a name counts even if it is hidden.
        if (kind != ValueKind::name)
            for (auto* line : {&across, &down})
                std::erase_if(*line, [&](const auto& cell) { return isLeftOut(*area.sheet, cell); });
        // Categories in 4 rows and 2 columns with 4 items give 2 cells across and 4 down, so the
        // last column is used. If both directions fit, down wins unless there is a single row.
        // Hidden cells are gone before the counts are compared.
        const bool runsAcross = range.getRowCount() == 1 || (across.size() == count && down.size() != count);
        return runsAcross ? across : down;
    }

    const std::vector<xlsOperand>& newItems(int32_t series, ValueKind kind) const {
        return m_chart.itemsOf(series, kind).items;
    }
    // From this one on.
    bool hasItems(int32_t series, ValueKind kind, size_t first = 0) const {
        return !std::ranges::all_of(newItems(series, kind) | std::views::drop(first), IsBlank);
    }

    // The former cells, with more or fewer lines and columns; nothing where they are no table with room for
    // the numbers.
    std::optional<std::vector<SeriesCells>> placesInTable() const {
        if (m_former.empty() || !m_former[0][ValueKind::values]) return std::nullopt;
        size_t formerCount = 0;
        for (const xlsChartRef& series : m_before)
            formerCount = std::max(formerCount, series[ValueKind::values].cache.items.size());
        std::vector<SeriesCells> places = m_former;
        // With the same number of series and points the cells stay where they are, whatever their
        // layout; only a change of size needs a regular table.
        if (m_seriesCount != m_former.size() || static_cast<size_t>(m_pointCount) != formerCount) {
            if (!isTable()) return std::nullopt;
            places = stretched();
            if (!hasRoom(places)) return std::nullopt;
        }
        for (int32_t series = 0; series < std::ssize(places); ++series) {
            for (const ValueKind kind : {ValueKind::values, ValueKind::categories, ValueKind::bubbleSizes}) {
                // Categories are those of the first series, even where another one names fewer cells of them.
                if (kind == ValueKind::categories && series > 0 && !m_chart.chart.isScatterOrBubble())
                    continue;
                const std::optional<SheetArea>& place = places[series][kind];
                // A series without a place has room 0, so any item that is not blank sends the
                // numbers to a new sheet. Blank items at the end may lack cells.
                const size_t room = place ? cellsOf(*place, kind, newItems(series, kind).size()).size() : 0;
                if (hasItems(series, kind, room)) return std::nullopt;
            }
        }
        return places;
    }

    // Whether all values begin and end in the same rows, under their names.
    bool isTable() const {
        const SheetArea& first = *m_former[0][ValueKind::values];
        return std::ranges::all_of(m_former, [&](const SeriesCells& series) {
            return std::ranges::all_of(kKinds, [&](ValueKind kind) {
                const std::optional<SheetArea>& area = series[kind];
                // Names, categories and sizes may be missing; values may not.
                if (!area) return kind != ValueKind::values;
                if (area->sheet != first.sheet) return false;
                // Added series put their names in the row above the values, so that row must
                // exist.
                if (kind == ValueKind::name) return area->range.isSingleCell() && first.range.firstRow > 0;
                return area->range.firstRow == first.range.firstRow &&
                       area->range.lastRow == first.range.lastRow;
            });
        });
    }

    std::vector<SeriesCells> stretched() const {
        xlsCellRange all = m_former[0][ValueKind::values]->range;
        std::vector<SeriesCells> places = m_former;
        // Series that were dropped are cut off here; clearLeftovers() empties their cells later.
        places.resize(std::min(m_seriesCount, places.size()));
        for (SeriesCells& series : places) {
            for (const ValueKind kind : kKinds) {
                if (!series[kind]) continue;
                // Spans the cells of all kept series, so that new columns begin to the right of
                // them.
                all = all.united(series[kind]->range);
                if (kind != ValueKind::name) series[kind]->range.lastRow = lastRowOfPoints(*series[kind]);
            }
        }
        // A copy, because emplace_back below may move the elements of places while values still
        // refers to the first series.
        const SeriesCells first = places.front();
        const SheetArea& values = *first[ValueKind::values];
        while (places.size() < m_seriesCount) {
            // An added series shares the categories of the first. If the table ends in column 2,
            // it gets column 3, with its name one row above the values; its sizes, if the first
            // series has any, are its values.
            SeriesCells& added = places.emplace_back(first);
            const int32_t col = ++all.lastCol, row = values.range.firstRow;
            added[ValueKind::name] = {values.sheet, {row - 1, col}};
            added[ValueKind::values] = {values.sheet, {row, col, values.range.lastRow, col}};
            if (added[ValueKind::bubbleSizes]) added[ValueKind::bubbleSizes] = added[ValueKind::values];
        }
        return places;
    }

    // Where the points end that begin with the area.
    int32_t lastRowOfPoints(const SheetArea& area) const {
        const int32_t end = xlsCellRange::wholeSheet().lastRow;
        // From row 1 with 4 points and row 3 left out as hidden, this counts rows 1, 2, 4 and 5
        // and returns 5. With no points it returns the row above the area, and it stops at the end
        // of the sheet.
        int32_t row = area.range.firstRow - 1;
        for (int32_t left = m_pointCount; left > 0 && row < end;)
            left -= !isLeftOut(*area.sheet, {++row, area.range.firstCol});
        return row;
    }

    bool hasRoom(const std::vector<SeriesCells>& places) const {
        for (size_t series = 0; series < places.size(); ++series) {
            for (const ValueKind kind : kKinds) {
                std::optional<SheetArea> added = places[series][kind];
                if (!added) continue;
                if (added->range.isInvalid()) return false;
                const bool isNew = series >= m_former.size() && !AreSame(added, places[0][kind]);
                // For cells already in use only the lines below the former table must be free:
                // when rows 1 to 4 grow to 6, these are 5 and 6. Added series need their whole
                // column free, name included.
                if (!isNew) added->range.firstRow = m_former[0][ValueKind::values]->range.lastRow + 1;
                if (!(kind == ValueKind::name && !isNew) && !IsFree(*added)) return false;
            }
        }
        return true;
    }

    // Only what is new is written, so that formulas stay.
    void writeChanges(int32_t series, ValueKind kind) {
        const std::optional<SheetArea>& place = m_places[series][kind];
        // Categories shared with the first series are written once, with that series.
        if (!place || (series > 0 && AreSame(place, m_places[0][kind]))) return;
        const bool isKnown = series < std::ssize(m_before);
        const std::vector<xlsOperand> none, &items = newItems(series, kind),
                                            &before = isKnown ? m_before[series][kind].cache.items : none;
        const std::vector<sheet::CellPosition> cells = cellsOf(*place, kind, items.size());
        // Goes in order, so that a format taken from the line before carries on through several
        // new lines.
        for (size_t index = 0; index < std::min(items.size(), cells.size()); ++index) {
            // Compared with the value stored in the chart, not with the cell.
            if (index < before.size() && before[index] == items[index]) continue;
            const auto [row, col] = cells[index];
            place->sheet->setCellValue(row, col, items[index]);
            // A new line looks like the one before it.
            if (isKnown && index > 0 && index >= before.size())
                place->sheet->getCell(row, col)->setXFIndex(
                    place->sheet->getXFIndexAt(cells[index - 1].row, col));
        }
    }

    void clearLeftovers() {
        for (size_t series = 0; series < m_former.size(); ++series) {
            for (const ValueKind kind : kKinds) {
                std::optional<SheetArea> left = m_former[series][kind];
                if (!left || (series > 0 && AreSame(left, m_former[0][kind]))) continue;
                // When rows 1 to 6 shrink to 1 to 4, rows 5 and 6 are left; a dropped series keeps
                // its whole range here, name included. If nothing is left over, firstRow lies
                // behind lastRow. The places were copied from the former ones, so a kind found
                // there exists here too.
                if (series < m_places.size())
                    left->range.firstRow = m_places[series][kind]->range.lastRow + 1;
                if (left->range.firstRow <= left->range.lastRow) clear(*left);
            }
        }
    }

    void clear(const SheetArea& area) const {
        // Collected first, so that the cells do not change while forEachCell walks through them.
        // Hidden cells that the chart leaves out keep their contents.
        std::vector<sheet::CellPosition> used;
        area.sheet->cells.forEachCell(area.range, [&](int32_t row, int32_t col, const sheet::xlsCell&) {
            if (!isLeftOut(*area.sheet, {row, col})) used.push_back({row, col});
        });
        for (const auto [row, col] : used) area.sheet->setCellValue(row, col, {});
    }

    void addTable() {
        xlsSheet &own = m_chart.sheet(), &table = m_cells.addSheet();
        own.cells.forEachCell(
            xlsCellRange::wholeSheet(), [&](int32_t row, int32_t col, const sheet::xlsCell& cell) {
                table.setCellValue(row, col, cell.value());
                const xlsNumberFormat& format = own.getNumberFormatAt(row, col);
                if (format != xlsNumberFormat())
                    table.applyNumberFormat(xlsCellRange(row, col), m_cells.addNumFormat(format));
            });
        // With no former cells, nameCells() writes new formulas instead of keeping stored texts
        // that point to the old cells.
        m_former.clear();
        m_places.clear();
        for (const xlsChartRef& series : std::span(m_chart.refs).first(m_seriesCount)) {
            SeriesCells& places = m_places.emplace_back();
            for (const ValueKind kind : kKinds) {
                const std::vector<SheetArea> areas = series[kind].areas(own);
                // The copy has the same layout, so a range on the chart's sheet holds there as
                // well.
                if (!areas.empty()) places[kind] = {&table, areas[0].range};
            }
        }
    }

    // With their present values, since formulas may have other results now.
    void nameCells() {
        for (size_t series = 0; series < m_places.size(); ++series) {
            xlsChartRef formulas;
            for (const ValueKind kind : kKinds)
                if (const std::optional<SheetArea>& place = m_places[series][kind])
                    formulas[kind] = xlsSeriesFormula::buildRangeFormula(*place->sheet, place->range);
            // Hidden cells are left out here too, if they were before.
            const LoadedSeries values = loadValues(formulas, m_home, m_leavesOutHidden);
            for (const ValueKind kind : kKinds) {
                xlsSeriesFormula& named = m_chart.refs[series][kind];
                // A place that has not moved keeps the text of its formula as the file had it.
                const bool isSame =
                    series < m_former.size() && AreSame(m_places[series][kind], m_former[series][kind]);
                // Items without cells stay as stored values, if they are not all blank.
                if (!formulas[kind].formula)
                    named =
                        hasItems(static_cast<int32_t>(series), kind)
                            ? xlsSeriesFormula{.cache = m_chart.itemsOf(static_cast<int32_t>(series), kind)}
                            : xlsSeriesFormula();
                else
                    named = {.storedText =
                                 isSame ? m_before[series][kind].storedText
                                        : formulaToText(*formulas[kind].formula, sheet::FormulaSite(m_home)),
                             .cache = values[static_cast<size_t>(kind)]};
                // Programs write the same format of a cell differently.
                if (formulas[kind].formula && series < m_former.size() && m_former[series][kind])
                    named.cache.format = m_before[series][kind].cache.format;
            }
        }
        m_chart.markDataStale();
    }

    sheet::xlsWorkbook& m_cells;
    // The first sheet; formulas are parsed and written as seen from there.
    xlsSheet& m_home;
    xlsChartObject& m_chart;
    const std::span<const xlsChartRef> m_before;
    const size_t m_seriesCount;
    const int32_t m_pointCount;
    bool m_leavesOutHidden = false;  // hidden cells are not in the chart
    std::vector<SeriesCells> m_former;
    std::vector<SeriesCells> m_places;
};

// DamagedData and a lack of memory go to the caller as they are; other engine errors become
// kErrorCannotWriteFile but keep their message.
std::unique_ptr<sheet::xlsWorkbook> OpenToChange(std::shared_ptr<CStream> file) {
    try {
        return WorkbookOpen(std::move(file));
    } catch (const DamagedData&) {
        throw;
    } catch (const EngineError& error) {
        if (error.code() == kErrorOutOfMemory) throw;
        throw EngineError(kErrorCannotWriteFile, error.what());
    }
}

}  // namespace

ChartWorkbook::ChartWorkbook(OpcPackage& package, const std::string& part)
    : m_package(package), m_part(part), m_cells(OpenToChange(package.openItem(part))) {
    if (!m_cells->source()) throw DamagedData("a text in place of a workbook");
    // The formulas of a chart may refer to any sheet.
    m_cells->loadAllSheets();
}

void ChartWorkbook::takeNumbers(xlsChartObject& chart, const std::vector<xlsChartRef>& before) {
    NumberTransfer(*m_cells, chart, before).run();
}

std::string ChartWorkbook::addTo(OpcWriter& package) {
    // The whole workbook is built in memory first, so an error in WorkbookReplace leaves the
    // package without a new part.
    CMemStream file;
    WorkbookReplace(*m_cells, file);
    return package.copyPart(m_package, m_part, "embeddings/numbers", std::string(AsText(file.getBuffer())));
}

std::string AddChartWorkbook(OpcWriter& package, sheet::xlsWorkbook& cells) {
    const std::string part = "embeddings/numbers.xlsx";
    CMemStream file;
    WorkbookReplace(cells, file);
    // Back to the start, since copying begins at the current position.
    file.seek(0);
    package.openPart(part, OfficeContentType("spreadsheetml.sheet")).copyFrom(file, file.getSize());
    return part;
}

}  // namespace kx
