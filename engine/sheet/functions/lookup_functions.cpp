// Finding values in tables, computing references, and properties of references.
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/functions/criteria.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/text/row_column_notation.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

// Searches tables, computes references and reports the position and size of references for
// formulas. The search functions view one column or row of a grid as a Vector, let xlsLookupSearch
// choose how to look through it, and turn the index it returns, counted from 0, into a cell or a
// position. Errors are recorded on the call as they are met, so the code after a check often goes
// on and relies on the recorded failure. The reference functions work out a range and return it as
// a SheetArea instead of copying values. The table at the end ties the names of the functions to
// their handlers.
enum class Direction { Down, Across };
// Ascending and Descending name the order in which the keys are expected; both lead to the same
// binary search, with the comparison reversed for Descending.
enum class MatchMode { Exact, Ascending, Descending };

// A column or a row of a table.
struct Vector {
    // Only a reference, so the grid must outlive the Vector. The callers keep the grid in a local
    // variable for that reason.
    const ValueGrid& grid;
    Direction direction;
    // The column for Down or the row for Across, counted from 0. The default makes a new Vector
    // cover the first line of a table, which holds the keys.
    int32_t line = 0;

    int32_t size() const { return direction == Direction::Down ? grid.rows() : grid.columns(); }
    // Searches stop here instead of at size(), which spares them the unused rows at the end of a
    // tall area. Across has no such shortcut and covers the whole width.
    int32_t usedSize() const { return direction == Direction::Down ? grid.usedRows() : grid.columns(); }
    int32_t lineCount() const { return direction == Direction::Down ? grid.columns() : grid.rows(); }
    const xlsOperand& operator[](int32_t index) const {
        return direction == Direction::Down ? grid.at(index, line) : grid.at(line, index);
    }
};

// A square grid counts as Down, since only a strictly wider one is Across.
Direction longerSideOf(const ValueGrid& grid) {
    return grid.columns() > grid.rows() ? Direction::Across : Direction::Down;
}
bool isOneLine(const ValueGrid& grid) { return grid.rows() == 1 || grid.columns() == 1; }

// Scans from the start, so of several matching keys the first wins. This needs no sorted keys.
template <typename Matches>
std::optional<int32_t> findFirst(const Vector& keys, Matches matches) {
    for (int32_t index = 0, end = keys.usedSize(); index < end; ++index)
        if (matches(keys[index])) return index;
    return std::nullopt;
}

// Numbers and texts are equal as in comparisons.
std::optional<int32_t> findEqual(const Vector& keys, const xlsOperand& value) {
    // Two kinds of "nothing" must be kept apart: no value means that the index cannot answer and
    // the keys have to be scanned, while a negative number means that the index was searched
    // without a match. Rows are not indexed here, so Across is scanned.
    const auto indexed =
        keys.direction == Direction::Down ? keys.grid.findByIndex(keys.line, value) : std::nullopt;
    if (indexed) return *indexed < 0 ? std::nullopt : indexed;
    return findFirst(keys, [&](const xlsOperand& key) {
        // The types are compared first, so a number never equals a text that looks like it.
        return key.getType() == value.getType() && key.compare(value) == 0;
    });
}

// The last key that is not beyond the value, by binary search. Keys of another type are skipped.
std::optional<int32_t> findLastWithin(const Vector& keys, const xlsOperand& value, int sign) {
    // For the keys 10, 20, 20, 30 and the value 25, the probes are index 1, then 2, then 3. The
    // first two are within the value and the last is beyond it, so the result is 2, the later of
    // the equal keys.
    std::optional<int32_t> found;
    bool isExact = false;
    int32_t low = 0;
    int32_t high = keys.usedSize() - 1;
    while (low <= high) {
        const int32_t middle = (low + high) / 2;
        // Moves right to the nearest key of the value's type. If there is none up to high, the
        // right part has nothing to offer and is dropped as if its keys were too large.
        int32_t probe = middle;
        while (probe <= high && keys[probe].getType() != value.getType()) ++probe;
        const int order = probe > high ? 1 : sign * keys[probe].compare(value);
        // When the keys are not sorted, an exact match is only replaced by equal keys next to it.
        if (order > 0 || (isExact && order != 0)) {
            // Goes below middle, not just below probe, because the keys between them were skipped
            // for their type. This also makes the range shrink in each round.
            high = middle - 1;
        } else {
            // The key is within the value, so it is the best so far, and only keys to its right
            // can replace it.
            found = probe;
            isExact = order == 0;
            low = probe + 1;
        }
    }
    return found;
}

// Searches for the call's first argument. When nothing is found, the call fails.
std::optional<int32_t> xlsLookupSearch(FunctionCall& call, const Vector& keys, MatchMode mode) {
    // The steps are ordered: first the errors, including those the caller recorded before, then
    // the conversion of the value, then the choice of a search. The failed() test ends the
    // function before any key is read.
    xlsOperand value = call.value(0);
    if (value.isError()) call.fail(0, value.getErrorCode());
    if (call.failed()) return std::nullopt;
    const bool usesTransitionRules = call.usesTransitionRules();
    // An empty value is searched for as a number, so that it can meet numeric keys; the searches
    // compare types and would otherwise pass over them.
    if (value.isEmpty() || (value.isBoolean() && usesTransitionRules)) value = value.getValue();

    std::optional<int32_t> found;
    const std::u16string_view text = value.getText().view();
    // Under transition rules a text is matched by plain equality from the start, whatever the
    // mode. This case must come first, or a text would reach the binary search or be read as a
    // wildcard pattern.
    if (value.isText() && usesTransitionRules)
        found = findFirst(keys, [&](const xlsOperand& key) { return key == value; });
    else if (mode != MatchMode::Exact)
        found = findLastWithin(keys, value, mode == MatchMode::Ascending ? 1 : -1);
    else if (HasWildcards(text))
        found = findFirst(keys, [&](const xlsOperand& key) {
            return key.isText() && wildcardMatch(text, key.getText().view());
        });
    else
        found = findEqual(keys, value);
    // Turns an empty result into a failure of the call, so callers need only return when they get
    // no index.
    call.require(found.has_value(), usesTransitionRules ? CellError::Value : CellError::NA);
    return found;
}

// Looks for the value in the first line of the table and returns the cell at the same index of the
// requested line. Down searches the first column, as VLOOKUP does, and Across the first row, as
// HLOOKUP does.
template <Direction kDirection>
xlsEvaluator TableLookup(FunctionCall& call) {
    const ValueGrid table = call.grid(1);
    const Vector keys{table, kDirection};
    const int32_t line = call.integer(2);
    // An empty fourth argument means an exact match.
    const bool isSorted = call.count() < 4 || call.boolean(3);
    // These checks only record a failure. xlsLookupSearch returns nothing for a failed call, which
    // keeps line - 1 within the table below.
    call.require(line >= 1, CellError::Value);
    call.require(line <= keys.lineCount(), CellError::Ref);

    const auto found = xlsLookupSearch(call, keys, isSorted ? MatchMode::Ascending : MatchMode::Exact);
    if (!found) return {};
    // Under transition rules, asking for the key line itself with a text gives the position of the
    // match, counted from 1, instead of the key.
    if (line == 1 && call.usesTransitionRules() && call.value(0).isText()) return *found + 1;
    return Vector{table, kDirection, line - 1}[*found];
}

// The keys are the first line along the longer side. Without a third argument the result comes
// from the last line of the same table: 5 rows by 2 columns are searched in column 0 and answered
// from column 1.
xlsEvaluator Lookup(FunctionCall& call) {
    const ValueGrid table = call.grid(1);
    const Vector keys{table, longerSideOf(table)};
    const auto found = xlsLookupSearch(call, keys, MatchMode::Ascending);
    if (!found) return {};
    if (!call.has(2)) return Vector{table, keys.direction, keys.lineCount() - 1}[*found];

    const ValueGrid grid = call.grid(2);
    // The results have a direction of their own, so keys in a column may be answered from a row. A
    // single cell counts as Down.
    const Vector results{grid, longerSideOf(grid)};
    // If an area is too short, the cells after it are used; an array cannot be extended.
    if (!isOneLine(grid) || (*found >= results.size() && !call.argument(2).area())) return CellError::NA;
    return results[*found];
}

// Returns the position counted from 1. The type is truncated before its sign is tested, so 0.5 and
// -0.5 both ask for an exact match; a missing type means ascending keys.
xlsEvaluator Match(FunctionCall& call) {
    const ValueGrid grid = call.grid(1);
    const double type = call.count() < 3 ? 1 : std::trunc(call.number(2));
    call.require(isOneLine(grid), CellError::NA);
    const MatchMode mode = type > 0   ? MatchMode::Ascending
                           : type < 0 ? MatchMode::Descending
                                      : MatchMode::Exact;
    // The 1 that remains when nothing is found is only a filler, as the call has failed by then.
    return xlsLookupSearch(call, {grid, longerSideOf(grid)}, mode).value_or(0) + 1;
}

// ---- Computing references

// The part of an area or array of this size that INDEX selects, counted from 0.
xlsCellRange indexedPart(FunctionCall& call, int32_t rows, int32_t columns) {
    // A row or column of 0 selects all of them. With 3 rows and 4 columns, row 0 and column 2 give
    // rows 0 to 2 of column 1.
    int32_t row = call.integer(1);
    int32_t column = call.integer(2);
    // On a single row, the one number of a two-argument call picks a column.
    if (rows == 1 && call.count() == 2) std::swap(row, column);
    call.require(row >= 0 && column >= 0, CellError::Value);
    call.require(row <= rows && column <= columns, CellError::Ref);
    if (call.failed()) return {};
    return {std::max(row - 1, 0), std::max(column - 1, 0), (row ? row : rows) - 1,
            (column ? column : columns) - 1};
}

xlsEvaluator xlsIndexAreas(FunctionCall& call) {
    const int32_t areaNumber = call.integer(3, 1);
    if (areaNumber < 1) return CellError::Value;
    const std::span<const SheetArea> areas = call.argument(0).areas();
    // A plain value or array has no areas but still counts as one, hence the minimum of 1. If the
    // argument is itself an error, that error is preferred to #REF!.
    if (areaNumber > std::max<ptrdiff_t>(std::ssize(areas), 1))
        return call.argument(0).errorOr(CellError::Ref);

    if (!areas.empty()) {
        // Returning an area and not its values lets the result of INDEX serve as a reference. The
        // selected part is relative to the area, so its corner is added to both ends.
        const auto& [sheet, whole, rowsBelow] = areas[areaNumber - 1];
        const xlsCellRange part = indexedPart(call, whole.getRowCount(), whole.getColCount());
        return SheetArea{sheet,
                         {whole.firstRow + part.firstRow, whole.firstCol + part.firstCol,
                          whole.firstRow + part.lastRow, whole.firstCol + part.lastCol}};
    }
    const MatrixPtr array = call.toMatrix(0);
    const xlsCellRange part = indexedPart(call, array->getRows(), array->getColumns());
    // A single element is returned as a plain value, not as an array of one.
    if (part.isSingleCell()) return array->element(part.firstRow, part.firstCol);
    xlsOperandMatrix values(part.getRowCount(), part.getColCount());
    for (int32_t row = 0; row < values.getRows(); ++row)
        for (int32_t column = 0; column < values.getColumns(); ++column)
            values.element(row, column) = array->element(part.firstRow + row, part.firstCol + column);
    return values;
}

xlsEvaluator Offset(FunctionCall& call) {
    const std::optional<SheetArea> from = call.area(0, CellError::Value);
    if (!from) return {};
    // The limit keeps the sums of position, offset and size small enough for int32_t, while a row
    // offset this large still leads off the sheet.
    const auto amount = [&](size_t index, int32_t fallback) {
        return std::clamp(call.integer(index, fallback), -2 * kRowCount, 2 * kRowCount);
    };
    xlsCellRange range;
    // With a negative size, the area ends at the cell.
    const auto extend = [](int32_t at, int32_t size, int32_t& first, int32_t& last) {
        // At 5, a size of 3 gives 5 to 7 and a size of -3 gives 3 to 5.
        first = size < 0 ? at + size + 1 : at;
        last = size < 0 ? at : at + size - 1;
    };
    // Omitted sizes keep those of the original area, so only its position changes.
    extend(from->range.firstRow + amount(1, 0), amount(3, from->range.getRowCount()), range.firstRow,
           range.lastRow);
    extend(from->range.firstCol + amount(2, 0), amount(4, from->range.getColCount()), range.firstCol,
           range.lastCol);
    if (range.isInvalid()) return CellError::Ref;
    return SheetArea{from->sheet, range};
}

// Turns a text into a reference by parsing it as a formula and evaluating that at the calling
// cell. Row-column notation is first rewritten relative to this cell, since the parser is given
// one notation only.
xlsEvaluator Indirect(FunctionCall& call) {
    const RefString given = call.text(0);
    const FormulaSite& site = call.site();
    const xlsStringBuffer text = call.boolean(1, true)
                                     ? xlsStringBuffer(given.view())
                                     : FromRowColumnNotation(given.view(), {site.row, site.column});
    const FormulaPtr formula = parseFormulaText(text, site, {.kind = FormulaKind::Reference});
    if (!formula) return CellError::Ref;
    const xlsEvaluator result = call.interpreter().evaluateAt(*formula, site);
    // Text that parses but does not yield a reference ends as #REF!, just like text that does not
    // parse.
    return result.isReference() ? result : CellError::Ref;
}

xlsEvaluator Address(FunctionCall& call) {
    const int32_t row = call.integer(0);
    const int32_t column = call.integer(1);
    const int32_t kind = call.integer(2, 1);
    // Rows beyond this sheet's limit but within the large grid are reported apart, so this test
    // must precede the general range check.
    if (row > kRowCount && row <= kLargeGridRows) return Unavailable(call, CellError::Value);
    if (row < 1 || row > kRowCount || column < 1 || column > kColumnCount || kind < 1 || kind > 8)
        return CellError::Value;

    xlsStringBuffer text;
    if (call.has(4)) {
        if (const RefString sheet = call.text(4); !sheet.isEmpty()) AppendSheetName(text, sheet.view());
        // Added even if the sheet name is empty; only leaving out the argument leaves out the
        // mark.
        text += '!';
    }
    // The kinds are $A$1, A$1, $A1 and A1, twice.
    const Absolute absolute{.row = (kind - 1) % 4 < 2, .column = kind % 2 == 1};
    // The two writers count differently: the A1 one takes rows and columns from 0, the other from
    // 1.
    if (call.boolean(3, true))
        AppendCellRefA1(text, {row - 1, column - 1}, absolute);
    else
        AppendRowColumnRef(text, row, column, absolute);
    return TextResult(text);
}

// ---- Properties of references

template <Direction kDirection>
xlsEvaluator LineNumbers(FunctionCall& call) {
    constexpr bool kOfRows = kDirection == Direction::Down;
    // Without an argument the function describes the cells of the formula itself.
    xlsCellRange range = call.interpreter().ownCells();
    if (call.has(0)) range = call.area(0, CellError::Ref).value_or(SheetArea()).range;
    const int32_t first = (kOfRows ? range.firstRow : range.firstCol) + 1;
    const int32_t count = kOfRows ? range.getRowCount() : range.getColCount();
    // A formula that wants no array gets the first number only. Otherwise rows 3 to 5, counted
    // from 0, become a column of 4, 5 and 6.
    if (count == 1 || !call.wantsArray()) return first;

    xlsOperandMatrix numbers(kOfRows ? count : 1, kOfRows ? 1 : count);
    for (int32_t i = 0; i < count; ++i) numbers.values()[i] = first + i;
    return numbers;
}

template <Direction kDirection>
xlsEvaluator LineCount(FunctionCall& call) {
    // A text is refused before the grid is requested.
    const xlsOperand* value = call.argument(0).value();
    if (value && value->isText()) return CellError::Value;
    const SheetArea* area = call.argument(0).area();
    // An area may have rowsBelow beyond its grid. They count for ROWS but cannot affect the number
    // of columns.
    const bool endsBelow = area && kDirection == Direction::Down;
    return Vector{call.grid(0), kDirection}.size() + (endsBelow ? area->rowsBelow : 0);
}

xlsEvaluator Areas(FunctionCall& call) {
    if (!call.argument(0).isReference()) return call.argument(0).errorOr(CellError::Value);
    return static_cast<int32_t>(call.argument(0).areas().size());
}

// The result is the second argument if there is one, else the first; nothing is opened here.
xlsEvaluator Hyperlink(FunctionCall& call) { return call.value(call.has(1) ? 1 : 0); }

// OFFSET and INDIRECT can lead to cells that their arguments do not name, so they are volatile as
// well as returning references.
constexpr uint8_t kVolatileReference = xlsFunctionDef::kVolatile | xlsFunctionDef::kReturnsReference;
// The two numbers before the letters are the fewest and the most arguments. Handlers rely on them:
// VLOOKUP takes 3 or 4, so TableLookup tests only for the fourth. CHOOSE has no handler here.
constexpr xlsFunctionDef kFunctions[] = {
    {"ADDRESS", 219, 2, 5, "V", Address},
    {"AREAS", 75, 1, 1, "R", Areas},
    {"CHOOSE", kFunctionChoose, 2, kMostArguments, "VR", nullptr, xlsFunctionDef::kReturnsReference},
    {"COLUMN", 9, 0, 1, "R", LineNumbers<Direction::Across>},
    {"COLUMNS", 77, 1, 1, "R", LineCount<Direction::Across>, xlsFunctionDef::kVolatile},
    {"HLOOKUP", 101, 3, 4, "VRV", TableLookup<Direction::Across>},
    {"HYPERLINK", 359, 1, 2, "V", Hyperlink},
    {"INDEX", 29, 2, 4, "FV", xlsIndexAreas, xlsFunctionDef::kReturnsReference},
    {"INDIRECT", 148, 1, 2, "V", Indirect, kVolatileReference},
    {"LOOKUP", 28, 2, 3, "VF", Lookup},
    {"MATCH", 64, 2, 3, "VRV", Match},
    {"OFFSET", 78, 3, 5, "RV", Offset, kVolatileReference},
    {"ROW", 8, 0, 1, "R", LineNumbers<Direction::Down>},
    {"ROWS", 76, 1, 1, "R", LineCount<Direction::Down>, xlsFunctionDef::kVolatile},
    {"VLOOKUP", 102, 3, 4, "VRV", TableLookup<Direction::Down>},
};

}  // namespace

FunctionTable LookupFunctions() { return kFunctions; }

}  // namespace kx::sheet
