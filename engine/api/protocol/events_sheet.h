// Requests about spreadsheets.
#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <vector>

namespace kx {

struct CellRange {
    int32_t row1 = 0;
    int32_t column1 = 0;
    int32_t row2 = 0;
    int32_t column2 = 0;
};

struct SheetColorEvent {
    uint16_t target = 0;  // 0 the text, 1 the cell
    uint32_t color = 0;
};

struct SheetAlignmentEvent {
    uint16_t horizontal = 0;  // as the codes of the alignment requests
    uint16_t vertical = 0;
};

struct SheetFormatEvent {
    int16_t category = 0;  // -1 changes nothing
    uint16_t decimalPlaces = 0;
    bool separator = false;
    uint16_t currency = 0;
    uint16_t negative = 0;
    uint16_t date = 0;
    uint16_t time = 0;
    uint16_t fraction = 0;
};

struct EditSheetsEvent {
    enum class Action : uint16_t { insert = 0, remove = 2, rename = 3, move = 4 };
    Action action = Action::insert;
    std::string name;
    uint16_t position = 0;
    uint16_t target = 0;
    uint16_t destination = 0;
    bool copy = false;  // insert: a copy of the current sheet
};

// shiftCells, insertRows and insertColumns.
struct SheetInsertEvent {
    uint16_t kind = 0;    // shiftCells: which way; the others: how many
    bool insert = false;  // else delete
    bool option = false;
};

// showRows, showColumns, rowHeight and columnWidth.
struct SheetLinesEvent {
    uint16_t value = 0;  // the size, or whether to show
    bool fit = false;    // the size to the contents
};

struct SortEvent {
    bool ascending = false;
    std::array<int32_t, 3> keys{};
};

struct InsertChartEvent {
    uint16_t type = 0;
    CellRange range;
    uint16_t seriesIn = 0;  // rows or columns
    std::string title;
    std::string xAxisTitle;
    std::string yAxisTitle;
    uint16_t legend = 0;
    uint16_t dimension = 0;
    bool stacked = false;
    bool percent = false;
    bool clustered = false;
};

struct ChartTitleEvent {
    uint16_t chart = 0;
    uint16_t style = 0;
    bool showTitle = false;
    bool showBorder = false;
};

struct ChartAxesEvent {
    uint16_t chart = 0;
    std::array<uint8_t, 5> exists{};
    std::array<uint8_t, 5> info{};
};

struct ChartDataLabelEvent {
    uint16_t chart = 0;
    uint16_t flags = 0;
    int16_t position = 0;
};

struct ChartFontEvent {
    std::string font;
    int32_t size = 0;
};

struct FilterCommandEvent {
    int32_t menu = 0;
    bool fixedItem = false;
    std::string text;
};

struct CommentEvent {
    std::string text;
};

}  // namespace kx
