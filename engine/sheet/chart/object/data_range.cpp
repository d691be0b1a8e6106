/*
 * Turns selected blocks of cells into the references of chart series, and finds the block again
 * from the references. On the way in, setDataRanges decides which numbers count as data, lets
 * BlockSplitter part each block into labels and data, collects one Line for each row or column,
 * and combines the lines into series for setSeriesRefs. On the way back, getDataRange joins the
 * ranges of the series and gives up when they do not form one rectangle. The geometry is written
 * for series in rows; for columns, ranges are transposed before and after.
 */
#include "engine/sheet/chart/object/data_range.h"

#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/number_format/number_format.h"

namespace kx::chart {

using sheet::CellPosition;
using sheet::SheetArea;
using sheet::xlsCellRange;
using sheet::xlsSheet;

// ---- Labels and data

namespace {

// What the data consist of, if the cells have no numbers of the kinds before it. Other dates and times are
// labels.
enum class DataKind : uint8_t { numbers, times, dates };

DataKind KindOfNumber(const xlsSheet& sheet, CellPosition cell) {
    const xlsNumberFormat& format = sheet.getNumberFormatAt(cell.row, cell.col);
    return !format.hasDateOrTime() ? DataKind::numbers : format.hasDate() ? DataKind::dates : DataKind::times;
}

DataKind KindOfData(std::span<const SheetArea> blocks) {
    // Starts at the last kind and only moves to earlier ones. One plain number among dates makes
    // the result numbers, and the dates become labels; if there are only dates, they are the data.
    // Without any number it stays at dates.
    DataKind kind = DataKind::dates;
    for (const SheetArea& block : blocks)
        block.sheet->cells.forEachCell(block.range, [&](int32_t row, int32_t col, const auto&) {
            if (block.sheet->valueAt(row, col).isNumber())
                kind = std::min(kind, KindOfNumber(*block.sheet, {row, col}));
        });
    return kind;
}

class BlockSplitter {
public:
    // Keeps a reference to the sheet but a copy of the range, so a temporary block will do as long
    // as the sheet lives.
    BlockSplitter(const SheetArea& block, DataKind kind)
        : m_sheet(*block.sheet), m_range(block.range), m_kind(kind) {}

    // Labels are above it and to its left.
    CellPosition firstDataCell() const {
        // A single row or column has no corner to judge by. With two or more of each, a blank
        // corner shows how far the labels reach, and otherwise the search starts from the numbers.
        if (m_range.getRowCount() == 1 || m_range.getColCount() == 1) return behindLeadingLabels();
        if (isBlankCell(m_range.topLeft())) return behindBlankCorner();
        return behindLabelsOf(lastNumber());
    }

    bool rangeHasNumber(const xlsCellRange& range) const {
        bool found = false;
        m_sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const auto&) {
            found |= isDataCell({row, col});
        });
        return found;
    }

    // Apart from blank cells.
    bool hasOnlyLabels(const xlsCellRange& range) const {
        bool hasLabel = false, hasOther = false;
        m_sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const auto&) {
            if (!isBlankCell({row, col})) (isLabel({row, col}) ? hasLabel : hasOther) = true;
        });
        // A blank range gives false, and a single number or error is enough to rule the range out.
        return hasLabel && !hasOther;
    }

    // An error counts as a number.
    bool isLabel(CellPosition cell) const {
        // What remains is not only text: where plain numbers are the data, a date is a label as
        // well.
        return !isBlankCell(cell) && !isDataCell(cell) && !m_sheet.valueAt(cell.row, cell.col).isError();
    }

private:
    bool isBlankCell(CellPosition cell) const { return !m_sheet.hasValue(cell.row, cell.col); }
    bool isDataCell(CellPosition cell) const {
        // Relies on the order of DataKind: when the data are times, plain numbers and times pass
        // and dates do not.
        return m_sheet.valueAt(cell.row, cell.col).isNumber() && KindOfNumber(m_sheet, cell) <= m_kind;
    }

    CellPosition behindLeadingLabels() const {
        const bool runsDown = m_range.getColCount() == 1;
        CellPosition cell = m_range.topLeft();
        // Passes over a run that is all blank or all filled, like the first cell. For Sales, 5, 7
        // it stops at 5; for Sales, a blank cell, 7 it stops at the blank one, which stays a gap
        // in the data. It does not go past the last cell, even if there is no number.
        while (cell != m_range.bottomRight() && !isDataCell(cell) &&
               isBlankCell(cell) == isBlankCell(m_range.topLeft())) {
            ++(runsDown ? cell.row : cell.col);
        }
        return cell;
    }

    // The labels are as many rows and columns as the top left corner has blank ones, unless the whole first
    // row or column is blank.
    CellPosition behindBlankCorner() const {
        // In A1:D5 with A1 and B1 blank and C1 filled, the column becomes C, so A and B hold
        // labels. The rows are then counted in column B, the last one with labels, which is why
        // the columns come first. The range has at least two rows and columns here, so the
        // fallback to the second one stays inside.
        CellPosition data{m_range.firstRow + 1, m_range.firstCol + 1};
        while (data.col <= m_range.lastCol && isBlankCell({m_range.firstRow, data.col})) ++data.col;
        if (data.col > m_range.lastCol) data.col = m_range.firstCol + 1;
        while (data.row <= m_range.lastRow && isBlankCell({data.row, data.col - 1})) ++data.row;
        if (data.row > m_range.lastRow) data.row = m_range.firstRow + 1;
        return data;
    }

    // In the last row that has one. The corner, if there is none at all.
    CellPosition lastNumber() const {
        std::optional<CellPosition> last;
        m_sheet.cells.forEachCell(m_range, [&](int32_t row, int32_t col, const auto&) {
            // Each hit replaces the one before, so the result depends on the order in which
            // forEachCell visits the cells.
            if (isDataCell({row, col})) last = {row, col};
        });
        return last.value_or(m_range.bottomRight());
    }

    // Searches to the left and upwards for the nearest labels.
    CellPosition behindLabelsOf(CellPosition number) const {
        const auto isInLabel = [&](CellPosition cell) {
            // A merged range has its content in the top left cell, so its other cells would look
            // blank and a wide heading would be missed.
            const xlsCellRange* merged = m_sheet.findMergedRange(cell.row, cell.col);
            return isLabel(merged ? merged->topLeft() : cell);
        };
        // Blank cells and errors do not stop the search, only labels do. With labels in row 1 and
        // column A and the last number in D4, it goes left to column B and up to row 2, so the
        // data start at B2. Without labels it ends at the edge of the range.
        CellPosition data = number;
        while (data.col > m_range.firstCol && !isInLabel({number.row, data.col - 1})) --data.col;
        while (data.row > m_range.firstRow && !isInLabel({data.row - 1, number.col})) --data.row;
        return data;
    }

    const xlsSheet& m_sheet;
    xlsCellRange m_range;
    DataKind m_kind;
};

// Limits whole rows and columns to the used cells.
SheetArea InUse(SheetArea block) {
    const xlsCellRange used = block.sheet->cells.getUsedRange();
    xlsCellRange& range = block.range;
    if (range.spansAllRows()) {
        // Column B selected as a whole, on a sheet used from row 3 to row 12, becomes B3:B12. On
        // an empty sheet the used range may be negative, and the limit of 0 leaves one valid cell.
        range.lastRow = std::max(used.lastRow, 0);
        range.firstRow = std::max(used.firstRow, 0);
    }
    if (range.spansAllColumns()) {
        range.lastCol = std::max(used.lastCol, 0);
        range.firstCol = std::max(used.firstCol, 0);
    }
    return block;
}

// A row or column of numbers, with the labels that belong to it.
struct Line {
    xlsSeriesFormula name, values, categories;
    bool hasNumber = false;
    // The number of cells in values, with or without numbers; texts only become categories if all
    // lines agree in it.
    int64_t length = 0;
};

// How many values each series has, by the first block with numbers; 0 without any.
int32_t CountValues(std::span<const SheetArea> blocks, DataKind kind, bool inRows) {
    for (const SheetArea& each : blocks) {
        const SheetArea block = InUse(each);
        const BlockSplitter splitter(block, kind);
        // Blocks of labels alone do not tell how long a series is, so they are passed over.
        if (!splitter.rangeHasNumber(block.range)) continue;
        const xlsCellRange data(splitter.firstDataCell(), block.range.bottomRight());
        return inRows ? data.getColCount() : data.getRowCount();
    }
    return 0;
}

// Written for series in rows; columns are handled as their transpose.
void addSeriesFromRange(std::vector<Line>& lines, const SheetArea& block, DataKind kind, bool inRows,
                        int32_t valueCount) {
    const BlockSplitter splitter(block, kind);
    // Transposing twice gives the original range, so this serves both for entering the row view
    // and for returning to real cells, which the splitter and the formulas need.
    const auto turned = [&](const xlsCellRange& range) { return inRows ? range : range.transposed(); };
    const auto cells = [&](const xlsCellRange& range) {
        // Where there are no labels, the range asked for ends before it begins, and this gives an
        // empty formula instead.
        return range.isInvalid() ? xlsSeriesFormula()
                                 : xlsSeriesFormula::buildRangeFormula(*block.sheet, turned(range));
    };
    const xlsCellRange all = turned(block.range);
    xlsCellRange data = turned({splitter.firstDataCell(), block.range.bottomRight()});
    // Labels that were selected apart from their numbers may have a heading, too.
    const bool isLineOfLabels = all.getRowCount() == 1 && !splitter.rangeHasNumber(block.range);
    // For a heading and four labels in A1:A5 beside four values, the data start at the second
    // cell, 4 - 4 + 1 = 1 counted from 0, and the heading is left over as the name. A shorter
    // block is used from its start.
    if (isLineOfLabels && valueCount > 0)
        data.firstCol = std::max(all.firstCol, all.lastCol - valueCount + 1);
    // Must follow the correction of the first column, so that the categories line up with the
    // values. If the data begin in the first row, there are none.
    const xlsSeriesFormula categories = cells({all.firstRow, data.firstCol, data.firstRow - 1, data.lastCol});
    // Remarks behind the numbers are no series.
    while (categories.formula && data.lastRow > data.firstRow &&
           splitter.hasOnlyLabels(turned({data.lastRow, data.firstCol, data.lastRow, data.lastCol})))
        --data.lastRow;
    // The limit keeps a huge selection from producing endless lines, and leaves room for bubble
    // series, which take two lines each. setDataRanges checks the final number of series.
    for (int32_t row = data.firstRow; row <= data.lastRow && lines.size() <= 3 * kMaxSeries; ++row) {
        const xlsCellRange values{row, data.firstCol, row, data.lastCol};
        // The cells to the left of the values make up the name, which may span several columns.
        lines.push_back({cells({row, all.firstCol, row, data.firstCol - 1}), cells(values), categories,
                         splitter.rangeHasNumber(turned(values)), values.cellCount()});
    }
}

// If there are no categories, lines of texts among lines of numbers become the categories.
void TakeTextsForCategories(std::vector<Line>& lines) {
    const auto isAsLong = [&](const Line& line) { return line.length == lines.front().length; };
    // Needs at least one line, which the first block provides. Lines of unequal length could not
    // share categories, and without any line of numbers there would be no series left.
    if (lines.front().categories.formula || !std::ranges::all_of(lines, isAsLong) ||
        std::ranges::none_of(lines, &Line::hasNumber))
        return;
    xlsSeriesFormula categories;
    for (const Line& line : lines) {
        // If there are several lines of texts, the last one wins, and all of them are removed
        // below.
        if (!line.hasNumber) categories = line.values;
    }
    std::erase_if(lines, [](const Line& line) { return !line.hasNumber; });
    // Only the first line needs them, since SeriesOf reads the categories there and gives them to
    // every series.
    lines.front().categories = categories;
}

// The first line holds the X values of scatter series; a bubble series takes two lines, the second for its
// sizes.
std::vector<xlsChartRef> SeriesOf(std::vector<Line> lines, ChartType type, bool hadXValues) {
    const bool isBubble = type == ChartType::bubble;
    if (!IsScatterOrBubble(type)) TakeTextsForCategories(lines);
    // Five lines for a bubble chart are X values and two pairs, so two series; four lines are two
    // pairs without X values. For other types, hadXValues keeps the first line as X only where no
    // categories were found.
    const bool startsWithX =
        lines.size() > 1 && (type == ChartType::scatter || (isBubble && lines.size() % 2 == 1) ||
                             (hadXValues && !lines.front().categories.formula));
    const xlsSeriesFormula categories = startsWithX ? lines.front().values : lines.front().categories;
    std::vector<xlsChartRef> series;
    // Starts at 1 if the first line has been used for X values, otherwise at 0.
    for (size_t line = startsWithX; line < lines.size(); line += isBubble ? 2 : 1) {
        // A last line without a partner still becomes a series, with empty sizes.
        const bool hasSizes = isBubble && line + 1 < lines.size();
        series.push_back({lines[line].name, lines[line].values, categories,
                          hasSizes ? lines[line + 1].values : xlsSeriesFormula()});
    }
    return series;
}

}  // namespace

bool setDataRanges(xlsChartObject& object, std::span<const SheetArea> blocks, bool hadXValues) {
    if (blocks.empty()) return false;
    std::vector<Line> lines;
    // Judged over all blocks together, so dates in one block become labels when another block,
    // selected apart from it, has plain numbers.
    const DataKind kind = KindOfData(blocks);
    const int32_t valueCount = CountValues(blocks, kind, object.seriesInRows);
    for (const SheetArea& block : blocks)
        addSeriesFromRange(lines, InUse(block), kind, object.seriesInRows, valueCount);
    std::vector<xlsChartRef> series = SeriesOf(std::move(lines), object.chart.type, hadXValues);
    // Up to here the object is untouched, so a false result leaves the chart as it was.
    if (std::ssize(series) > kMaxSeries) return false;

    object.setSeriesRefs(std::move(series));
    return true;
}

bool setDataRangeText(xlsChartObject& object, std::u16string_view text, bool seriesInRows) {
    if (text.starts_with(u'=')) text.remove_prefix(1);
    const xlsSeriesFormula typed{
        parseFormulaText(text, sheet::FormulaSite(object.sheet()), {.kind = sheet::FormulaKind::Reference})};
    // Text without any areas gives no blocks, and setDataRanges then returns false.
    const std::vector<SheetArea> blocks = typed.areas(object.sheet());
    // Has to come before the cells are examined, or labels and numbers could not be told apart.
    for (const SheetArea& block : blocks) block.sheet->workbook().ensureSheetLoaded(block.sheet->index());
    // Set beforehand because setDataRanges reads the direction from the object, and put back if
    // the range is refused.
    const bool before = std::exchange(object.seriesInRows, seriesInRows);
    if (setDataRanges(object, blocks)) return true;
    object.seriesInRows = before;
    return false;
}

// ---- Back to the block

std::optional<DataBlock> getDataRange(const xlsChartObject& object) {
    // Values in B2:B5 and C2:C5, names in B1 and C1 and categories in A2:A5 give A1:C5. Any gap,
    // other order or second sheet among the values gives no result.
    std::optional<DataBlock> block;
    xlsCellRange whole, previous;  // as for series in rows
    const auto cellsOf = [&](const xlsSeriesFormula& source) -> std::optional<xlsCellRange> {
        const std::vector<SheetArea> areas = source.areas(object.sheet());
        if (areas.size() != 1 || (block && areas[0].sheet != block->area.sheet)) return {};
        const xlsCellRange& range = areas[0].range;
        // The first values fix the sheet and the direction for all later ranges: four rows by one
        // column means series in columns. A single cell has no direction, so the setting of the
        // object decides.
        if (!block)
            block = {areas[0],
                     range.isSingleCell() ? object.seriesInRows : range.getRowCount() <= range.getColCount()};
        return block->seriesInRows ? range : range.transposed();
    };
    const auto liesOn = [](const xlsCellRange& upper, const xlsCellRange& lower) {
        return upper.lastRow + 1 == lower.firstRow && upper.firstCol == lower.firstCol &&
               upper.lastCol == lower.lastCol;
    };

    for (const xlsChartRef& series : object.refs) {
        // Trendlines have empty references and must not break the chain of neighbours.
        if (series[ValueKind::values].isEmpty()) continue;
        const bool isFirst = !block;
        const std::optional<xlsCellRange> values = cellsOf(series[ValueKind::values]);
        if (!values || (!isFirst && !liesOn(previous, *values))) return {};
        whole = isFirst ? *values : whole.united(*values);
        previous = *values;
        // The sizes of a bubble series lie between its values and the next series, so they become
        // the range that the next one has to follow. Sizes elsewhere are ignored.
        if (const auto sizes = cellsOf(series[ValueKind::bubbleSizes]); sizes && liesOn(previous, *sizes)) {
            whole = whole.united(previous = *sizes);
        }
        if (const auto name = cellsOf(series[ValueKind::name])) {
            // A name has to end right before its values and start in the same row. One that is not
            // a single area is ignored instead.
            if (name->firstRow != values->firstRow || name->lastCol + 1 != values->firstCol) return {};
            whole = whole.united(*name);
        }
        // Categories are looked at for the first series only, where they must lie directly above
        // the values.
        if (const auto categories = isFirst ? cellsOf(series[ValueKind::categories]) : std::nullopt) {
            if (!liesOn(*categories, *values)) return {};
            whole = whole.united(*categories);
        }
    }
    if (block) block->area.range = block->seriesInRows ? whole : whole.transposed();
    return block;
}

SheetArea withCategoryLabels(const DataBlock& block) {
    const auto turned = [&](const xlsCellRange& range) {
        return block.seriesInRows ? range : range.transposed();
    };
    xlsCellRange wider = turned(block.area.range);
    // Steps one row up and compares the old value, so a block that already starts at the edge is
    // returned as it is.
    if (wider.firstRow-- == 0) return block.area;
    const SheetArea candidate{block.area.sheet, turned(wider)};
    // The kind is found with the added line included, since its content may change what counts as
    // data.
    const BlockSplitter splitter(candidate, KindOfData({&candidate, 1}));
    const auto isLineOfLabels = [&](int32_t row) {
        // Tests the last column, because the first ones may hold the names of the series.
        return splitter.isLabel(turned({row, wider.lastCol}).topLeft());
    };
    // For A2:C5 with series in rows, C1 has to be a label and C2 must not be one, and the result
    // is A1:C5. If C2 is a label too, the block has its own labels already.
    return isLineOfLabels(wider.firstRow) && !isLineOfLabels(wider.firstRow + 1) ? candidate : block.area;
}

RefString getDataRangeText(const xlsChartObject& object) {
    const std::optional<DataBlock> block = getDataRange(object);
    // References that do not form one block have no text, and the result is empty.
    if (!block) return {};
    return formulaToText(*xlsSeriesFormula::buildRangeFormula(*block->area.sheet, block->area.range).formula,
                         sheet::FormulaSite(object.sheet()));
}

}  // namespace kx::chart
