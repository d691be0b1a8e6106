// Requests about text: typing, formats, tables, links. They apply to word-processor documents, notes and the
// text of slides; the keys and some formats also to spreadsheets.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/api/protocol/gui_event_record.h"
#include "engine/common/geometry.h"

namespace kx {

// insertCharacter to caretPageDown.
struct KeyEvent {
    uint16_t key = 0;  // the character; for deleteCharacter 8 deletes backward
    uint16_t modifier = 0;
    uint16_t count = 0;
    bool extend = false;  // the selection
    bool flag = false;
};

struct TouchEvent {
    enum class Kind : int32_t { down, move, up, select, endSelection, cancel };
    Kind kind = Kind::down;
    VxPoint point;
    uint16_t modifier = 0;
};

struct InsertTextEvent {
    std::string text;
    int32_t committed = 0;  // 0 while the input method still composes
    int32_t cursor = 0;
    int32_t length = 0;  // in characters
};

// copy, cut, paste and pasteSpecial.
struct ClipboardEvent {
    uint16_t format = 0;
    std::string text;  // the text that another app has copied
};

struct FontEvent {
    enum Flag : uint32_t {
        kSuperscript = 0x1,
        kSubscript = 0x2,
        kImprint = 0x4,
        kEmboss = 0x8,
        kOutline = 0x20,
        kStrikeThrough = 0x80,
        kUnderline = 0x100,
        kItalic = 0x200,
        kBold = 0x400,
    };
    enum Mask : uint32_t {
        kSetsFont = 0x3,
        kSetsSize = 0x4,
        kSetsSizeOfLatin = 0x8,
        kSetsBold = 0x20,
        kSetsItalic = 0x40,
        kSetsUnderline = 0x80,
        kSetsStrikeThrough = 0x100,
        kSetsOutline = 0x200,
        kSetsSubscript = 0x1000,
        kSetsSuperscript = 0x2000,
        kSetsTextColor = 0x4000,
        kSetsHighlight = 0x8000,
        kSetsEmboss = 0x10000,
        kSetsImprint = 0x20000,
    };

    std::string font;
    uint16_t size = 0;   // points
    uint32_t mask = 0;   // which of the values to apply: Mask
    uint32_t flags = 0;  // Flag
    uint32_t textColor = kKeepColor;
    uint32_t highlightColor = kKeepColor;
    int32_t width = 0;  // of the preview
    int32_t height = 0;
    int32_t previewZoom = 0;  // percent
    bool recordUndo = true;
};

struct ParagraphEvent {
    int32_t verticalAlignment = 0;
    int32_t horizontalAlignment = 0;
    int32_t leftMargin = 0;  // this and the other distances: points
    int32_t rightMargin = 0;
    int32_t firstLineType = 0;
    int32_t firstLine = 0;
    int32_t lineSpacingRule = 0;
    int32_t lineSpacing = 0;
    int32_t spaceBefore = 0;
    int32_t spaceAfter = 0;
    int32_t direction = 0;
    uint16_t textFlow = 0;
    uint32_t mask = 0;  // which of the values to apply
};

// bullets and numbering.
struct ListEvent {
    uint16_t preset = 0;
    uint8_t level = 0;
};

struct ShowCaretEvent {
    VxRect place{0, 0, 0, 0};
    bool show = false;
};

struct BookmarkNameEvent {
    uint16_t action = 0;  // 0 add, 1 go there, 2 delete
    std::string name;
};

struct SetHyperlinkEvent {
    std::string text;  // empty removes the link
    std::string address;
};

struct FindTextEvent {
    uint16_t mode = 0;       // 0 find, 1 replace
    uint16_t direction = 0;  // 1 backward
    std::string text;
    std::string replacement;
};

struct PageSetupEvent {
    enum Value : uint32_t { kPaper = 1, kMargins = 2, kOrientation = 4, kColumns = 8 };

    uint32_t mask = 0;  // which of the values to apply
    uint16_t paper = 0;
    uint16_t marginSet = 0;
    int32_t left = 0;  // margins in millimetres
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    uint16_t orientation = 0;
    uint16_t columns = 0;
};

struct ColumnsEvent {
    int32_t columns = 0;
    int32_t option = 0;
};

struct PopupOffsetEvent {
    int32_t values[5] = {};
};

// ---- Tables

struct InsertTableEvent {
    uint16_t rows = 0;
    uint16_t columns = 0;
    uint32_t color = kKeepColor;
    int32_t style = 0;
};

// insertCells to splitCells, equalColumns to equalRowsAndColumns.
struct TableEvent {
    uint16_t side = 0;  // insertCells: 0 left, 1 right, 2 above, 3 below; deleteCells: 0 rows, 1 columns
    uint16_t rows = 0;  // splitCells
    uint16_t columns = 0;
};

struct CellBordersEvent {
    uint32_t mask = 0;
    int32_t style = 0;
    int32_t width = 0;  // twips
    uint32_t lineColor = kKeepColor;
    uint32_t fillColor = kKeepColor;
    bool recordUndo = false;
};

// The edges are left, top, right, bottom, inner vertical, inner horizontal and the two diagonals.
struct BordersEvent {
    uint32_t mask = 0;
    uint32_t styles = 0;  // four bits for each edge
    uint32_t edgeColors[8] = {kKeepColor, kKeepColor, kKeepColor, kKeepColor,
                              kKeepColor, kKeepColor, kKeepColor, kKeepColor};
    uint32_t fillColor = kKeepColor;
    bool recordUndo = false;
};

struct ColorsEvent {
    uint16_t kind = 0;
    uint32_t colors[2] = {kKeepColor, kKeepColor};
};

// ---- Charts in text

struct TextChartEvent {
    uint32_t changes = 0;  // 0 inserts a new chart
    uint16_t type = 0;
    std::vector<std::string> seriesNames;
    std::vector<std::string> itemNames;
    std::vector<std::string> values;  // series by series, an item each
    uint16_t seriesIn = 0;            // rows or columns
    std::string title;
    std::string xAxisTitle;
    std::string yAxisTitle;
    uint16_t legend = 0;
    uint16_t dimension = 0;
    uint16_t barType = 0;
    uint16_t style = 0;
};

}  // namespace kx
