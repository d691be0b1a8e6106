// The auto filter of a sheet, and its last sort. The filter's range is in a hidden name.
#include "engine/common/text/wide_text.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/edit/filter_menus.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The record has two fixed places for conditions, so WriteFilter must not pass on a column that
// needs more.
constexpr size_t kCriteriaPerColumn = 2;

// PutCriterion writes the length of this text in a single byte and WriteColumn writes the
// characters later. Both must cut it here, or the length and the characters would disagree.
std::u16string_view TextOf(const xlsCustomFilter& criterion) {
    return WStrCut(criterion.value.getText().view(), UINT8_MAX);
}

// [MS-XLS] 2.5.5 AFDOper
void PutCriterion(BiffRecordWriter& records, const xlsCustomFilter& criterion) {
    // Whatever its type, a condition takes ten bytes: type, comparison and eight of value.
    // WriteColumn relies on this size when it fills an unused place.
    enum Type : uint8_t { kNumber = 4, kText = 6, kBoolErr = 8, kBlanks = 12, kNonBlanks = 14 };
    constexpr uint8_t kComparisons[] = {2, 5, 4, 6, 1, 3};  // in the order of FilterOperatorCode
    // Operator codes start at 1, so code 1 gives 2 and code 3 gives 4. The remainder keeps the
    // index inside the table.
    const uint8_t comparison =
        kComparisons[(static_cast<size_t>(criterion.op) - 1) % std::size(kComparisons)];
    const xlsOperand& value = criterion.value;
    // A condition without a value is about blanks: "equal" selects them and any other operator
    // selects the rest.
    if (value.isEmpty())
        records.u8(criterion.op == FilterOperatorCode::equal ? kBlanks : kNonBlanks).u8(comparison).zeros(8);
    else if (value.isNumber())
        records.u8(kNumber).u8(comparison).f64(value.getValue());
    else if (value.isText())
        records.u8(kText).u8(comparison).u32(0).u8(TextOf(criterion).size()).zeros(3);
    else
        records.u8(kBoolErr)
            .u8(comparison)
            .u8(value.isError() ? value.getBiffErrorCode() : value.isTrue())
            .u8(value.isError())
            .zeros(6);
}

// A list of values is written as conditions joined by "or".
std::vector<xlsCustomFilter> CriteriaOf(const xlsFilterColumn& column) {
    if (column.hasCustomFilters()) return column.customFilters;
    // The flag serves as a count: one default condition for the blanks, or none. Blanks and two
    // values thus give three conditions, one more than a record holds.
    std::vector<xlsCustomFilter> criteria(column.showsBlanks);
    for (const RefString& value : column.values) criteria.push_back({.value = patternOfText(value.view())});
    return criteria;
}

// If more values are shown than a column can list, or whole days, it may be possible to exclude the hidden
// ones instead.
xlsFilterColumn InFewConditions(const xlsSheet& sheet, const xlsFilterColumn& column) {
    if (column.dates.empty() && CriteriaOf(column).size() <= kCriteriaPerColumn) return column;
    // The conditions are joined by "and", since a row must differ from every hidden value. There
    // may still be more than two of them, so the caller counts again. The new column has only
    // these fields set, so other settings, such as hidesButton, must be read from the original.
    return {.columnId = column.columnId, .customFilters = hiddenValuesOf(sheet, column), .needsBoth = true};
}

// [MS-XLS] 2.4.6
void WriteColumn(BiffRecordWriter& records, const xlsFilterColumn& column,
                 std::span<const xlsCustomFilter> criteria) {
    constexpr uint32_t kJoinBits = 0b11, kSimpleBits = 0b1100;  // the latter for values chosen from a list
    const uint32_t options = column.hasCustomFilters() ? column.entryFlags : column.entryFlags | kSimpleBits;
    constexpr size_t kCriterionSize = 10;
    // The join bits are computed anew: 1 for "or", 0 for a single condition or for "and". Two
    // listed values with entry flags of 0 give 0b1101.
    records.beginRecord(Record::AutoFilter)
        .u16(column.columnId)
        .u16((options & ~kJoinBits) | (criteria.size() > 1 && !column.needsBoth));
    for (const xlsCustomFilter& criterion : criteria) PutCriterion(records, criterion);
    // One condition leaves ten bytes to fill. With more than two the unsigned subtraction would
    // wrap around.
    records.zeros((kCriteriaPerColumn - criteria.size()) * kCriterionSize);
    // The texts follow both places, in the order of their conditions.
    for (const xlsCustomFilter& criterion : criteria)
        if (criterion.value.isText()) records.writeStringBody(TextOf(criterion));
}

// [MS-XLS] 2.4.264 SortData, and its 2.5.242 SortCond12.
void WriteSort(BiffRecordWriter& records, const xlsSortState& sort) {
    constexpr uint32_t kOfAutoFilter = 2;
    // Leaves the record open, so that the writes after each call add the fields in which the two
    // records differ.
    const auto put = [&](Record id, uint32_t options, const xlsCellRange& range) {
        records.beginRecord(id).u16(AtBit(0, id)).zeros(10).u16(options);
        records.u32(range.firstRow)
            .u32(range.lastRow)
            .u32(range.firstCol)
            .u32(std::min(range.lastCol, kLastBiffColumn));
    };
    put(Record::SortData, AtBit(3, kOfAutoFilter), sort.range);
    // The number of conditions, 0 or 1. The second record follows only for 1.
    records.u32(sort.condition.has_value()).u32(0);
    if (!sort.condition) return;
    put(Record::ContinueFrt12, sort.condition->descending, sort.condition->range);
    records.zeros(12);
}

// Writes the unsupported conditions of the original file, for the columns that still have them.
void WriteKeptConditions(BiffRecordWriter& records, const KeptRecords& source, const xlsAutoFilter& filter) {
    // The column comes after the header, flags and range, as in WriteHiddenButton.
    constexpr size_t kColumnField = 12;
    // Outlives the loop step on purpose: the entries after an AutoFilter12 share its fate, and
    // those before the first one are dropped.
    bool isKept = false;
    for (const KeptRecords::Entry& entry : source.entries()) {
        if (entry.place != KeptPlace::filter) continue;
        if (entry.id == Record::AutoFilter12) {
            const bool hasColumn = entry.data.size() >= kColumnField + sizeof(uint16_t);
            const int32_t column =
                hasColumn ? ByteReader(entry.data).partAt(kColumnField, sizeof(uint16_t)).u16() : -1;
            isKept = std::ranges::any_of(filter.columns, [&](const xlsFilterColumn& current) {
                // A column with conditions of its own has them in an AutoFilter record already, so
                // its old record stays only if it hides the button.
                return current.columnId == column && (current.hidesButton || CriteriaOf(current).empty());
            });
        }
        if (isKept) records.beginRecord(entry.id).bytes(entry.data);
    }
}

// [MS-XLS] 2.4.7 AutoFilter12, without conditions.
void WriteHiddenButton(BiffRecordWriter& records, const xlsAutoFilter& filter,
                       const xlsFilterColumn& column) {
    constexpr uint16_t kHasRange = 1;
    constexpr size_t kSizeOfConditions = 42;
    records.beginRecord(Record::AutoFilter12)
        .u16(AtBit(0, Record::AutoFilter12))
        .u16(kHasRange)
        .range(filter.filterRange)
        .u16(column.columnId)
        .u32(true)
        .zeros(kSizeOfConditions);
}

}  // namespace

// The sheet must have an auto filter. Without buttons nothing is written, not even the sort.
void WriteFilter(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet) {
    const xlsAutoFilter& filter = *sheet.autoFilterInfo;
    const int32_t columnCount = FilterButtonCountOf(filter);
    if (columnCount == 0) return;
    if (filter.filterMode) records.beginRecord(Record::FilterMode);
    records.beginRecord(Record::AutoFilterInfo).u16(columnCount);
    for (const xlsFilterColumn& each : filter.columns) {
        if (each.columnId >= filter.filterRange.getColCount()) continue;
        const xlsFilterColumn column = InFewConditions(sheet, each);
        const std::vector<xlsCustomFilter> criteria = CriteriaOf(column);
        // Checked after the attempt to exclude hidden values. What doesn't fit is left out and
        // reported through the save state, while a column without conditions needs no record.
        if (criteria.size() > kCriteriaPerColumn || column.columnId >= columnCount)
            save.isTruncated = true;
        else if (!criteria.empty())
            WriteColumn(records, column, criteria);
        // With a source, WriteKeptConditions copies such records instead.
        if (each.hidesButton && !save.source && column.columnId < columnCount)
            WriteHiddenButton(records, filter, column);
    }
    if (save.source) WriteKeptConditions(records, save.source->recordsOf(sheet), filter);
    if (filter.sortState && !filter.sortState->range.isInvalid()) WriteSort(records, *filter.sortState);
}

}  // namespace kx::xls
