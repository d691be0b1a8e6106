/*
 * Reads the formatting that selected cells have in common, and applies a partial change to a
 * range. In both directions an unset field means "leave open": collect unsets what differs, and
 * applyToRange writes only what is set, so mixed properties survive. Fonts, fills and borders are
 * entries of the workbook that formats refer to; a change alters a copy, adds it and stores the
 * new reference. Border lines take a separate path, because two adjacent cells share an edge and
 * either of them can hold its line.
 */
#include "engine/sheet/edit/format_change.h"

#include <map>
#include <set>

#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

using Change = xlsFormatChange;

// ---- Collecting

// The indexes at which the format can differ from that of the index before.
std::vector<int32_t> RunStarts(const xlsSegmentList& runs, int32_t first, int32_t last) {
    std::vector<int32_t> starts;
    // The first index counts as a start even in the middle of a run: with runs 0 to 4 and 5 to 9,
    // the range 2 to 7 gives 2 and 5.
    for (int32_t index = first; index <= last; index = runs.seek(index).lastIndex + 1)
        starts.push_back(index);
    return starts;
}

// Visits at least one position of each format in the range: all its cells, and an empty position in each area
// with one row format and one column format.
template <typename Visit>
void VisitFormats(const xlsSheet& sheet, const xlsCellRange& range, Visit visit) {
    sheet.cells.forEachCell(range, [&](int32_t row, int32_t col, const xlsCell&) { visit(row, col); });
    const std::vector<int32_t> columns = RunStarts(sheet.colRuns, range.firstCol, range.lastCol);
    for (const int32_t firstRow : RunStarts(sheet.rowRuns, range.firstRow, range.lastRow)) {
        const int32_t lastRow = std::min(sheet.rowRuns.seek(firstRow).lastIndex, range.lastRow);
        for (const int32_t firstCol : columns) {
            const int32_t lastCol = std::min(sheet.colRuns.seek(firstCol).lastIndex, range.lastCol);
            // Walks the area row by row to its first position without a cell. With cells at (0,0)
            // and (0,1) in a 2 by 2 area, that is (1,0). In a full area the walk passes lastRow
            // and nothing more is visited, as its cells have had their turn.
            CellPosition gap{firstRow, firstCol};
            while (gap.row <= lastRow && sheet.getCell(gap.row, gap.col))
                gap = gap.col < lastCol ? CellPosition{gap.row, gap.col + 1}
                                        : CellPosition{gap.row + 1, firstCol};
            if (gap.row <= lastRow) visit(gap.row, gap.col);
        }
    }
}

Change ValuesOf(const xlsWorkbook& workbook, const xlsXF& xf) {
    const xlsFont& font = workbook.getFontOfXF(xf);
    // The values are positional and must follow the order of the members. The sides are missing
    // here, since they depend on neighbouring cells; collect adds them.
    return {font.name,
            font.height,
            font.color,
            font.bold,
            font.italic,
            font.underline,
            font.strikeout,
            xf.horizontalAlign,
            xf.verticalAlign,
            xf.wrapText,
            workbook.getFillOfXF(xf),
            xf.numberFormat};
}

void KeepCommon(Change& common, const Change& other) {
    // A member that was reset stays so, because an unset optional differs from any value. A new
    // member must be added to the list below, or differences in it go unnoticed.
    const auto keep = [&](auto... members) {
        ((common.*members != other.*members ? (common.*members).reset() : void()), ...);
    };
    keep(&Change::fontName, &Change::fontHeight, &Change::fontColor, &Change::bold, &Change::italic,
         &Change::underline, &Change::strikeout, &Change::horizontalAlign, &Change::verticalAlign,
         &Change::wrapText, &Change::fill, &Change::numberFormatIndex);
}

// One side of some cells, and the side of the adjacent cells that shares this edge.
struct Edge {
    xlsCellRange cells;
    BorderLine xlsBorder::*own;
    BorderLine xlsBorder::*facing;
    CellPosition step;

    xlsCellRange neighbours() const {
        return {cells.firstRow + step.row, cells.firstCol + step.col, cells.lastRow + step.row,
                cells.lastCol + step.col};
    }
};

// The cells of an inner side are invalid where the range has no inside.
Edge EdgeOf(const xlsCellRange& range, size_t side) {
    const auto [top, left, bottom, right] = range;
    switch (side) {
        case Change::kLeft:
            return {{top, left, bottom, left}, &xlsBorder::left, &xlsBorder::right, {0, -1}};
        case Change::kTop:
            return {{top, left, top, right}, &xlsBorder::top, &xlsBorder::bottom, {-1, 0}};
        case Change::kRight:
            return {{top, right, bottom, right}, &xlsBorder::right, &xlsBorder::left, {0, 1}};
        case Change::kBottom:
            return {{bottom, left, bottom, right}, &xlsBorder::bottom, &xlsBorder::top, {1, 0}};
        case Change::kInnerVertical:
            // For columns 2 to 5 these are the right sides of 2 to 4, facing the left sides of 3
            // to 5. With a single column, the last column falls below the first, which makes the
            // range invalid.
            return {{top, left, bottom, right - 1}, &xlsBorder::right, &xlsBorder::left, {0, 1}};
        default:
            return {{top, left, bottom - 1, right}, &xlsBorder::bottom, &xlsBorder::top, {1, 0}};
    }
}

std::optional<BorderLine> CommonLine(const xlsSheet& sheet, std::span<const xlsCellRange> ranges,
                                     size_t side) {
    const auto borderAt = [&](CellPosition cell) {
        // A neighbour beyond the edge of the sheet counts as having no border.
        return cell.isValid() ? sheet.workbook().getBorderOfXF(sheet.getCellOrEmptyXF(cell.row, cell.col))
                              : xlsBorder();
    };
    std::optional<BorderLine> first;
    bool isMixed = false;
    for (const xlsCellRange& range : ranges) {
        const Edge edge = EdgeOf(range, side);
        if (edge.cells.isInvalid()) continue;
        VisitFormats(sheet, edge.cells, [&](int32_t row, int32_t col) {
            // VisitFormats cannot be stopped early, so the remaining visits return at once.
            if (isMixed) return;
            BorderLine line = borderAt({row, col}).*edge.own;
            // The line may be stored in the adjacent cell only, and it still lies on this edge.
            if (!line) line = borderAt({row + edge.step.row, col + edge.step.col}).*edge.facing;
            // Lines that are absent are made equal, so that leftover attributes in them do not
            // count as a difference.
            if (!line) line = {};
            if (!first) first = line;
            isMixed = *first != line;
        });
    }
    // Unset means mixed. Ranges without such an edge, like the inside of a single cell, give an
    // empty line instead.
    return isMixed ? std::nullopt : std::optional(first.value_or(BorderLine()));
}

// ---- Applying

void SetLine(xlsSheet& sheet, const xlsCellRange& cells, BorderLine xlsBorder::*side,
             const BorderLine& line) {
    xlsWorkbook& workbook = sheet.workbook();
    sheet.changeFormats(cells, [&](xlsXF& xf) {
        xlsBorder border = workbook.getBorderOfXF(xf);
        // Formats that already have this line stay untouched, and usedBorder is not set for them.
        if (std::exchange(border.*side, line) == line) return;
        xf.border = workbook.addBorder(border);
        xf.usedBorder = true;
    });
}

// Whole rows and columns get the inner lines on all their sides, so that they can be stored in the runs of
// rows and columns.
void ApplySide(xlsSheet& sheet, const xlsCellRange& range, size_t side, const BorderLine& line) {
    Edge edge = EdgeOf(range, side);
    // Whole columns span all rows, so their top and bottom sides are skipped, while their left and
    // right sides are set as usual.
    const bool isEndless = edge.step.row != 0 ? range.spansAllRows() : range.spansAllColumns();
    // Relies on the inner sides being numbered after the outer ones.
    const bool isInner = side >= Change::kInnerVertical;
    if (edge.cells.isInvalid() || (isEndless && !isInner)) return;
    SetLine(sheet, isEndless ? range : edge.cells, edge.own, line);
    // For an outer side the neighbour's line is cleared, so that the edge has one owner;
    // otherwise, removing a left line would leave the right line of the cell beside it. Inside the
    // range both cells get the line.
    SetLine(sheet, isEndless ? range : edge.neighbours(), edge.facing, isInner ? line : BorderLine());
}

// Changes the fonts of words that have one of their own.
void ApplyToRuns(xlsSheet& sheet, const xlsCellRange& range, const Change& change) {
    std::map<RichRuns, RichRuns> known;  // the cells go on sharing them
    sheet.cells.forEachCell(range, [&](int32_t, int32_t, xlsCell& cell) {
        const RichRuns old = cell.sharedRichRuns();
        if (!old) return;
        // Keys hold on to the old lists, so the address of a freed list cannot turn up again for
        // another one during the walk.
        RichRuns& changed = known[old];
        if (!changed) {
            std::vector<RichRun> runs = *old;
            for (RichRun& run : runs) {
                // Changed as a copy, since other cells may use the same font.
                xlsFont font = sheet.workbook().fonts[run.font];
                change.applyToFont(font);
                run.font = sheet.workbook().addFont(font);
            }
            changed = std::make_shared<const std::vector<RichRun>>(std::move(runs));
        }
        cell.setRichText(cell.value().getText(), changed);
    });
}

// Tells whether a value was given, not whether the field changed.
template <typename T>
bool Set(T& field, const std::optional<T>& value) {
    if (value) field = *value;
    return value.has_value();
}

}  // namespace

xlsFormatChange xlsFormatChange::collect(const xlsSheet& sheet, std::span<const xlsCellRange> ranges) {
    // Many cells share a format, so each distinct one is compared only once.
    std::set<XFIndex> formats;
    for (const xlsCellRange& range : ranges)
        VisitFormats(sheet, range,
                     [&](int32_t row, int32_t col) { formats.insert(sheet.getXFIndexAt(row, col)); });
    if (formats.empty()) return {};

    const xlsWorkbook& workbook = sheet.workbook();
    Change common = ValuesOf(workbook, workbook.getXF(*formats.begin()));
    for (const XFIndex index : formats) KeepCommon(common, ValuesOf(workbook, workbook.getXF(index)));
    for (size_t side = 0; side < kSideCount; ++side) common.sides[side] = CommonLine(sheet, ranges, side);
    return common;
}

bool xlsFormatChange::applyToFont(xlsFont& font) const {
    // An unset underline does not equal false, so it leaves both kinds alone.
    if (underline == false) font.underlineIsDouble = font.underlineIsAccounting = false;
    // The list evaluates every Set before max combines them; joining them with || would stop at
    // the first field that is given and skip the rest.
    return std::max({Set(font.name, fontName), Set(font.height, fontHeight), Set(font.color, fontColor),
                     Set(font.bold, bold), Set(font.italic, italic), Set(font.underline, underline),
                     Set(font.strikeout, strikeout)});
}

void xlsFormatChange::applyToRange(xlsSheet& sheet, const xlsCellRange& range) const {
    xlsWorkbook& workbook = sheet.workbook();
    sheet.changeFormats(range, [&](xlsXF& xf) {
        xlsFont font = workbook.getFontOfXF(xf);
        if (applyToFont(font)) {
            xf.font = workbook.addFont(font);
            xf.usedFont = true;
        }
        // The |= keeps a flag that was already set when this change has no value for the field.
        xf.usedAlignment |= Set(xf.horizontalAlign, horizontalAlign);
        xf.usedAlignment |= Set(xf.verticalAlign, verticalAlign);
        xf.usedAlignment |= Set(xf.wrapText, wrapText);
        xf.usedNumberFormat |= Set(xf.numberFormat, numberFormatIndex);
        if (fill) {
            xf.fill = workbook.addFill(*fill);
            xf.usedFill = true;
        }
    });
    // Applied to a throwaway font just to learn whether any font field is given; if not, the walk
    // over the cells is saved.
    if (xlsFont any; applyToFont(any)) ApplyToRuns(sheet, range, *this);
    for (size_t side = 0; side < kSideCount; ++side) {
        if (sides[side]) ApplySide(sheet, range, side, *sides[side]);
    }
}

}  // namespace kx::sheet
