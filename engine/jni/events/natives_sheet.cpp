// Editing workbooks: sheets, cells, rows and columns, their formats, and charts.

#include "engine/api/protocol/events_sheet.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/jni/events/post.h"
#include "engine/jni/records/sheet_records.h"

namespace kx {
namespace {

using enum EventCode;

// ---- Sheets

void ISheetEdit(int32_t action, const std::string& name, uint16_t position, uint16_t target,
                uint16_t destination, ByteFlag copies) {
    using Action = EditSheetsEvent::Action;
    // The value must stay different from those of the Action enumerators used below, since two
    // equal case labels do not compile.
    constexpr int32_t kFormerlySelect = 1;  // IMovePage selects now, and this adds a sheet as 0 does
    // There is no default case, so an unknown action posts nothing and the app gets no error from
    // here.
    switch (action) {
        // Action is left out because its default already stands for inserting. Each case passes on
        // only the arguments that its action uses, so leftovers from the app in the other ones do
        // no harm.
        case static_cast<int32_t>(Action::insert):
            return Post(editSheets, EditSheetsEvent{.name = name, .position = position, .copy = copies});
        case kFormerlySelect:
            // An event with nothing but defaults: name and position from the app are deliberately
            // not passed on, unlike in the insertion above.
            return Post(editSheets, EditSheetsEvent{});
        case static_cast<int32_t>(Action::remove):
            return Post(editSheets, EditSheetsEvent{.action = Action::remove, .position = position});
        case static_cast<int32_t>(Action::rename):
            return Post(editSheets,
                        EditSheetsEvent{.action = Action::rename, .name = name, .position = position});
        case static_cast<int32_t>(Action::move):
            // The only action that needs target and destination besides the position.
            return Post(editSheets, EditSheetsEvent{.action = Action::move,
                                                    .position = position,
                                                    .target = target,
                                                    .destination = destination});
    }
}

void AddSheets(NativeTable& natives) {
    natives.add<ISheetEdit>("ISheetEdit");
    natives.add<PostPlain<freezePanes>>("ISheetFixFrame");
    natives.add<PostPlain<pageBreak>>("ISheetPageBreak");
    natives.add<PostPlain<protectSheet>>("ISheetProtection");
    natives.add<PostPlain<recalculate>>("ISheetRecalculate");
    // Replacing has no request of its own. The replacement text is sent along with every search,
    // and the options go through unchanged.
    natives.add(
        "ISheetFindReplace", [](const std::string& text, const std::string& replacement, uint32_t options) {
            Post(search, SheetFindEvent{.text = text, .replacement = replacement, .options = options});
        });
}

// ---- Cells, rows and columns

template <EventCode code>
void InsertLines(ByteFlag insert, uint16_t count, ByteFlag option) {
    // The count is carried in the member called kind. The same event type serves ISheetInsertCell,
    // which puts the direction of the shift there, so the meaning of kind depends on the event
    // code.
    Post(code, SheetInsertEvent{.kind = count, .insert = insert, .option = option});
}

template <EventCode ofRows, EventCode ofColumns>
void ChangeLines(int32_t columns, uint16_t value, ByteFlag fit) {
    // The first argument chooses between the two event codes, rows first and columns second, so
    // the template arguments must be given in that order. One function thus serves both visibility
    // and size.
    Post(Select(columns, {ofRows, ofColumns}), SheetLinesEvent{.value = value, .fit = fit});
}

void AddCells(NativeTable& natives) {
    natives.add<PostPlain<formulaRanges>>("ICharInput");
    natives.add<PostNumber<inputField, uint16_t>>("ISheetInputField");
    natives.add<PostPlain<focusSheet>>("ISheetFocus");
    natives.add<PostNumber<sheetFunction, uint16_t>>("ISheetFunction");
    natives.add("ISheetInsertCell", [](ByteFlag insert, int32_t shift) {
        // The shift is checked against the last known value before it is posted, so an additional
        // one needs a higher bound here.
        constexpr uint16_t kLastShift = 3;
        Post(shiftCells, SheetInsertEvent{.kind = KnownOrZero(shift, kLastShift), .insert = insert});
    });
    natives.add<InsertLines<insertRows>>("ISheetInsertRows");
    natives.add<InsertLines<insertColumns>>("ISheetInsertColumns");
    natives.add<ChangeLines<showRows, showColumns>>("ISheetShowHideRowCol");
    natives.add<ChangeLines<rowHeight, columnWidth>>("ISheetSetRowColSize");
    // The argument chooses one of three events by its place in the list, so their order must match
    // the numbers used by the app.
    natives.add("ISheetClear", [](int32_t what) {
        Post(Select(what, {clearFormats, clearContents, clearAll}));
    });
    // The three keys keep their order in the array, and one direction applies to all of them.
    natives.add("ISheetSort", [](ByteFlag ascending, int32_t firstKey, int32_t secondKey, int32_t thirdKey) {
        Post(sort, SortEvent{.ascending = ascending, .keys = {firstKey, secondKey, thirdKey}});
    });
    natives.add<PostPlain<toggleFilter>>("ISheetFilter");
    // Only exactly 1 marks a fixed item. A value of 2 counts as false, unlike the flags elsewhere
    // that take any nonzero number as true.
    natives.add("ISheetFilterCommand", [](int32_t menu, int32_t fixedItem, const std::string& text) {
        Post(filterCommand, FilterCommandEvent{.menu = menu, .fixedItem = fixedItem == 1, .text = text});
    });
}

// ---- Formats

void ISheetFormat(int16_t category, uint16_t decimalPlaces, ByteFlag separator, uint16_t currency,
                  uint16_t negative, uint16_t date, uint16_t time, uint16_t fraction) {
    Post(sheetFormat, SheetFormatEvent{.category = category,
                                       .decimalPlaces = decimalPlaces,
                                       .separator = separator,
                                       .currency = currency,
                                       .negative = negative,
                                       .date = date,
                                       .time = time,
                                       .fraction = fraction});
}

void ISheetBorder(Record<VxCellFormatInfo> format) {
    // The app may pass no record. Nothing is posted then and the borders stay as they are. The
    // check must come before read.
    if (!format) return;
    // Held in a local copy, so that styles and colours come from the same reading of the record.
    const VxCellFormatInfo given = format.read();
    BordersEvent event{.styles = given.borderStyles};
    // This copy does not check the size of its target, so edgeColors must have at least as many
    // elements as borderColors. Keep this in mind when changing either of them.
    std::ranges::copy(given.borderColors, event.edgeColors);
    Post(borders, event);
}

void AddFormats(NativeTable& natives) {
    natives.add<ISheetFormat>("ISheetFormat");
    natives.add("ISheetSetAlignment", [](uint16_t horizontal, uint16_t vertical) {
        Post(sheetAlignment, SheetAlignmentEvent{.horizontal = horizontal, .vertical = vertical});
    });
    // The app has no say in the target here: this request colours the fill and nothing else.
    natives.add("ISheetSetColor", [](JavaColor color) {
        constexpr uint16_t kFill = 1;
        Post(sheetColor, SheetColorEvent{.target = kFill, .color = color});
    });
    natives.add<ISheetBorder>("ISheetBorder");
    natives.add<PostPlain<mergeSheetCells>>("ISheetMerge");
    natives.add<PostPlain<wrapText>>("ISheetWrap");
}

// ---- Charts

void ISheetInsertChart(uint16_t type, Record<SheetRange> range, uint16_t seriesIn, const std::string& title,
                       const std::string& xAxisTitle, const std::string& yAxisTitle, uint16_t legend,
                       uint16_t dimension, bool stacked, bool percent, bool clustered) {
    // A chart needs its range, so a missing record ends the request without an event.
    if (!range) return;
    // Only the cells are taken out of the range record. The three shape options stay separate
    // flags, and no combination of them is rejected here.
    Post(insertChart, InsertChartEvent{.type = type,
                                       .range = range.read().cells,
                                       .seriesIn = seriesIn,
                                       .title = title,
                                       .xAxisTitle = xAxisTitle,
                                       .yAxisTitle = yAxisTitle,
                                       .legend = legend,
                                       .dimension = dimension,
                                       .stacked = stacked,
                                       .percent = percent,
                                       .clustered = clustered});
}

// Turns a list of any length into exactly five bytes. Surplus elements are dropped and missing
// ones stay zero.
std::array<uint8_t, 5> LowBytes(const std::vector<char16_t>& chars) {
    std::array<uint8_t, 5> bytes{};
    // Copying at most the smaller of the two sizes keeps both ends within bounds. Each 16-bit
    // element loses its high byte on the way: the elements 1 and 0x0102 give 1, 2, 0, 0, 0.
    std::copy_n(chars.begin(), std::min(chars.size(), bytes.size()), bytes.begin());
    return bytes;
}

void AddCharts(NativeTable& natives) {
    natives.add<ISheetInsertChart>("ISheetInsertChart");
    natives.add("IChartTitleInfo", [](uint16_t chart, uint16_t style, bool showTitle, bool showBorder) {
        Post(chartTitle,
             ChartTitleEvent{
                 .chart = chart, .style = style, .showTitle = showTitle, .showBorder = showBorder});
    });
    // Both lists are reduced in the same way, so element i of one still belongs to element i of
    // the other.
    natives.add("IChartAxesInfo", [](uint16_t chart, const std::vector<char16_t>& exists,
                                     const std::vector<char16_t>& info) {
        Post(chartAxes, ChartAxesEvent{.chart = chart, .exists = LowBytes(exists), .info = LowBytes(info)});
    });
    // The position is signed, unlike the chart number and the flags, so a negative value reaches
    // the event as such.
    natives.add("IChartDataLabelInfo", [](uint16_t chart, uint16_t flags, int16_t position) {
        Post(chartDataLabels, ChartDataLabelEvent{.chart = chart, .flags = flags, .position = position});
    });
    natives.add("IChartFontInfo", [](const std::string& font, int32_t size) {
        Post(chartFont, ChartFontEvent{.font = font, .size = size});
    });
}

}  // namespace

// The four groups only add names to the table and do not depend on each other, so their order is
// free.
void AddSheetNatives(NativeTable& natives) {
    AddSheets(natives);
    AddCells(natives);
    AddFormats(natives);
    AddCharts(natives);
}

}  // namespace kx
