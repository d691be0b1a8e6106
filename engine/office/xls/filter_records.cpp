// The auto filter of a sheet, and its last sort.
#include "engine/office/xls/sheet_settings.h"
#include "engine/sheet/formula/compiled_formula.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::xls {

using namespace sheet;

namespace {

// ReadLaterCondition and ReadSortState skip a header of this size, the latter once more in the
// continuation record.
constexpr size_t kFutureHeaderSize = 12;

// The range is in a hidden name of the sheet.
void BeginFilter(xlsSheet& sheet) {
    const xlsDefinedName* name = sheet.workbook().findLocalName(u"_FilterDatabase", sheet.index());
    const TokenReference* reference = name ? name->getFormula()->singleReference() : nullptr;
    // Without the name, or when its formula is not one single reference, no filter is made and
    // ReadFilterRecord ignores the filter's other records. An existing filter is left as it is.
    if (reference && !sheet.autoFilterInfo)
        sheet.autoFilterInfo = xlsAutoFilter{.filterRange = reference->rangeFrom(0, 0)};
}

struct Criterion {
    xlsCustomFilter filter;
    std::optional<uint8_t> textLength;  // the text is stored after both criteria
};

// [MS-XLS] 2.5.5 AFDOper. Nothing for an unused one.
std::optional<Criterion> ReadCriterion(BiffRecordStream& records) {
    enum Type : uint8_t {
        kUnused = 0,
        kRk = 2,
        kNumber = 4,
        kText = 6,
        kBoolErr = 8,
        kBlanks = 12,
        kNonBlanks = 14
    };
    using enum FilterOperatorCode;
    // Indexed by the stored comparison: 1 is less than, 4 is greater than, 6 is greater than or
    // equal. Entry 0 and numbers past the end give equal.
    constexpr FilterOperatorCode kOperators[] = {
        equal, lessThan, equal, lessThanOrEqual, greaterThan, notEqual, greaterThanOrEqual};

    uint8_t type = records.readByte();
    uint8_t comparison = records.readByte();
    // The value takes eight bytes whatever its type. They are consumed before the type is looked
    // at, so an unused criterion also leaves the stream at the start of the next one.
    std::vector<uint8_t> bytes = records.readBytes(sizeof(double));
    ByteReader data(bytes);
    FilterOperatorCode op = comparison < std::size(kOperators) ? kOperators[comparison] : equal;
    switch (type) {
        case kUnused:
            return std::nullopt;
        case kRk:
            return Criterion{{op, DecodeRk(data.u32())}};
        case kNumber:
            return Criterion{{op, data.f64()}};
        case kText:
            // Byte 4 is the length of the text. The value stays empty until ReadFilterColumn reads
            // the text itself.
            return Criterion{{op}, bytes[4]};
        case kBoolErr:
            // Byte 1 tells an error code from a truth value, and byte 0 holds it: the bytes 1, 0
            // are TRUE.
            return Criterion{
                {op, bytes[1] ? xlsOperand(ErrorFromBiff(bytes[0])) : xlsOperand(bytes[0] != 0)}};
        case kBlanks:
            return Criterion{{equal}};
        case kNonBlanks:
            return Criterion{{notEqual}};
        default:
            throw DamagedData("unknown kind of filter criterion");
    }
}

// [MS-XLS] 2.4.6 fSimple1 and fSimple2: the conditions are values that were chosen from the list, where "~"
// stands before a character that is no wildcard.
void TakeAsValues(xlsFilterColumn& column) {
    // Bit 2 of the flags belongs to the first condition and bit 3 to the second. The counter
    // advances with each call, so the conditions must be tested in their order.
    const auto isSimple = [&, bit = 2](const xlsCustomFilter& filter) mutable {
        return Bit(column.entryFlags, bit++) && filter.op == FilterOperatorCode::equal &&
               (filter.value.isText() || filter.value.isEmpty());
    };
    // Chosen values are alternatives, so a column that needs both conditions stays a custom
    // filter.
    if (column.needsBoth || !std::ranges::all_of(column.customFilters, isSimple)) return;
    for (const xlsCustomFilter& filter : std::exchange(column.customFilters, {})) {
        if (filter.value.isEmpty()) {
            column.showsBlanks = true;
            continue;
        }
        std::u16string text(filter.value.getText().view());
        // Drops the sign before a wildcard and steps over the character that takes its place: in
        // a~*b the sign at 1 goes and the search continues at 2, behind the star. A sign at the
        // very end stays.
        for (size_t at = 0; (at = text.find('~', at)) != text.npos && at + 1 < text.size(); ++at)
            if (HasWildcards({&text[at + 1], 1})) text.erase(at, 1);
        column.values.push_back(RefString(text));
    }
}

xlsFilterColumn ReadFilterColumn(BiffRecordStream& records) {
    xlsFilterColumn column{.columnId = records.readUInt16(), .entryFlags = records.readUInt16()};
    // A braced list is evaluated from left to right, so both fixed parts are read before the loop
    // reaches the texts, which follow in the same order.
    for (std::optional<Criterion> criterion : {ReadCriterion(records), ReadCriterion(records)}) {
        if (!criterion) continue;
        if (criterion->textLength) criterion->filter.value = records.readString(*criterion->textLength);
        column.customFilters.push_back(criterion->filter);
    }
    // The two low bits say how the conditions are joined, with 0 for "and". A single condition has
    // no partner, so the count is tested too.
    column.needsBoth = column.customFilters.size() == 2 && Bits(column.entryFlags, 0, 2) == 0;
    TakeAsValues(column);
    return column;
}

bool HasConditions(const xlsFilterColumn& column) {
    return column.hasCustomFilters() || column.showsBlanks || !column.values.empty();
}

// [MS-XLS] 2.4.7 AutoFilter12: more than two values, a colour or a date, which are copied from the file when
// it is saved. Or only a hidden button.
void ReadLaterCondition(BiffRecordStream& records, xlsAutoFilter& filter) {
    constexpr size_t kConditionSize = 16;  // its kind and the numbers of its criteria
    records.skip(kFutureHeaderSize);
    const int32_t columnId = records.readUInt16();
    const bool hidesButton = records.readUInt32() != 0;
    const std::vector<uint8_t> condition = records.readBytes(std::min(records.left(), kConditionSize));
    // If these bytes are all zero, the record is only about the button, and a column that is
    // already known keeps its conditions.
    const bool hasCondition = std::ranges::any_of(condition, [](uint8_t byte) { return byte != 0; });
    const auto known = std::ranges::find(filter.columns, columnId, &xlsFilterColumn::columnId);
    if (known != filter.columns.end() && !hasCondition)
        known->hidesButton = hidesButton;
    else
        filter.columns.push_back({.columnId = columnId, .hidesButton = hidesButton});
    filter.filterMode |= hasCondition;
}

// [MS-XLS] 2.5.211 RFX
xlsCellRange ReadWideRange(BiffRecordStream& records) {
    xlsCellRange range;
    for (int32_t* bound : {&range.firstRow, &range.lastRow, &range.firstCol, &range.lastCol})
        *bound = records.readInt32();
    // The bounds are full 32-bit numbers from the file, so they are limited and put in order
    // before anything uses them.
    range.clamp();
    range.normalize();
    return range;
}

// [MS-XLS] 2.4.264 SortData, with the first of its 2.5.242 SortCond12.
xlsSortState ReadSortState(BiffRecordStream& records) {
    records.skip(kFutureHeaderSize + sizeof(uint16_t));
    xlsSortState state{ReadWideRange(records)};
    // The condition is in a continuation record. If none follows, the state has the sorted range
    // alone.
    if (records.nextRecordIf(Record::ContinueFrt12)) {
        records.skip(kFutureHeaderSize);
        bool descending = Bit(records.readUInt16(), 0);
        state.condition = {ReadWideRange(records), descending};
    }
    return state;
}

}  // namespace

bool ReadFilterRecord(BiffRecordStream& records, xlsSheet& sheet, bool isFiltered) {
    // A reference, so the filter that BeginFilter makes is visible here at once. While there is no
    // filter, its other records are dropped but still count as handled.
    std::optional<xlsAutoFilter>& filter = sheet.autoFilterInfo;
    switch (records.id()) {
        case Record::AutoFilterInfo:
            BeginFilter(sheet);
            if (filter) filter->filterMode |= isFiltered;
            break;
        case Record::AutoFilter:
            if (!filter) break;
            filter->columns.push_back(ReadFilterColumn(records));
            filter->filterMode |= HasConditions(filter->columns.back());
            break;
        case Record::AutoFilter12:
            if (filter) ReadLaterCondition(records, *filter);
            break;
        case Record::SortData:
            if (filter) filter->sortState = ReadSortState(records);
            break;
        default:
            return false;
    }
    return true;
}

}  // namespace kx::xls
