// Information about the edited text for the app's toolbars and menus. A refused query returns the defaults.
// Texts are UTF-8, colors are 0xBBGGRR with all bits set for none, and positions are in screen pixels unless
// noted otherwise.
#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/common/geometry.h"

namespace kx {

// ---- The state of the editor

// Bits of the edit status. Spreadsheets report kCanRedo, kCanUndo, kModified and kCanPasteCells only.
struct EditStatus {
    static constexpr uint32_t kCanRedo = 0x1;
    static constexpr uint32_t kCanUndo = 0x2;
    static constexpr uint32_t kIdle = 0x4;         // neither a job nor a page task runs
    static constexpr uint32_t kAtEndOfView = 0x8;  // web layout: the text reaches the end of the view
    static constexpr uint32_t kModified = 0x10;
    static constexpr uint32_t kInTable = 0x20;
    static constexpr uint32_t kCanPasteCells = 0x200;
    static constexpr uint32_t kHasCaretObject = 0x400;
    static constexpr uint32_t kCellsSelected = 0x800;
    static constexpr uint32_t kEditingText = 0x8000;  // a caret or a text selection is active
    static constexpr uint32_t kSecondView = 0x10000;
    static constexpr uint32_t kSeveralObjects = 0x20000;
    static constexpr uint32_t kAtField = 0x40000;
};

enum class VxObjectType : int32_t {
    none = 0,
    cells = 2,
    table = 4,
    picture = 5,
    shape = 6,
    textBox = 7,
    chart = 8,
    line = 9,
    group = 10,
    markedPicture = 13,
};

// The available commands of the edit menu.
struct VxOperationInfo {
    static constexpr int32_t kNoEditor = -1;  // as caretMode
    static constexpr int32_t kObjects = 7;    // likewise: objects are selected, or can be pasted

    int32_t caretMode = 0;  // 0 none, 1 a caret, 2 a text selection
    bool canCutAndCopy = false;
    bool canPaste = false;
    uint32_t status = 0;            // EditStatus
    bool isLargeSelection = false;  // of more than ten pages
    VxObjectType objectType = VxObjectType::none;
    bool hasOwnClipboardData = false;
};

// The size of the document and the scroll position, for the app's scroll bars.
struct VxScrollInfo {
    VxPoint size;
    VxPoint position;
    bool isHorizontal = false;
};

struct VxPaperLayout {
    int32_t orientation = 0;
    int32_t paper = 0;      // as PageSetupEvent::paper; 4 for any other size
    int32_t marginSet = 0;  // 0 normal, 1 narrow, 2 wide, 3 any other
    int32_t columns = 0;
    VxRect margins{0, 0, 0, 0};  // millimetres
};

// ---- The caret and its text

struct VxCaretInfo {
    uint16_t type = 0;
    VxPoint position;
    VxPoint size;
    uint8_t mode = 0;           // 0 while it is not shown
    bool hasOnlyMoved = false;  // the last request changed nothing else in the view
};

struct VxCharPosition {
    int32_t paragraph = 0;
    int32_t column = 0;  // the character within it
};

struct VxFontInfo {
    std::string font;
    uint16_t size = 0;   // points
    uint32_t flags = 0;  // as FontEvent::flags
    uint32_t mask = 0;   // which of the values are the same throughout the selection
    uint32_t textColor = 0;
    uint32_t highlightColor = 0;
};

// The codes are those of ParagraphEvent; distances are points.
struct VxParagraphInfo {
    int32_t verticalAlignment = 0;    // in its frame: 4 top, 5 middle, 6 bottom
    int32_t horizontalAlignment = 0;  // 0 left, 1 right, 2 centre, 3 justified
    int32_t leftMargin = 0;
    int32_t rightMargin = 0;
    int32_t firstLineType = 0;  // 1 for a hanging indent
    int32_t firstLine = 0;
    int32_t lineSpacingRule = 0;
    int32_t lineSpacing = 0;  // percent under rule 1
    int32_t spaceBefore = 0;
    int32_t spaceAfter = 0;
    int32_t lineHeight = 0;  // of the caret's line; -1 without one
    int32_t direction = 0;   // 1 for right to left
    int32_t textFlow = 0;
};

// A named style of paragraphs or characters.
struct VxStyleInfo {
    std::string name;
    int32_t id = 0;
    int32_t size = 0;    // points
    uint32_t flags = 0;  // as FontEvent::flags
    uint32_t textColor = 0;
    uint32_t highlightColor = 0;
    int32_t alignment = 0;  // as VxParagraphInfo::horizontalAlignment
};

// Whether text is highlighted.
enum class VxHighlight : int32_t { unknown = 0, none = 1, all = 2, some = 3 };

struct VxBulletInfo {
    int32_t mode = -1;  // bullets or numbers
    int32_t type = -1;  // the preset
};

struct VxHyperlinkInfo {
    bool isLink = false;
    std::string text;
    std::string address;       // with its scheme
    bool needsRedraw = false;  // `text` is the selection, not a link
};

// ---- Objects and tables

// The attributes of the selected drawing object. The codes are those of ObjectAttributesEvent and
// ImageEffectsEvent.
struct VxGraphicAttributes {
    uint32_t fillColor = 0;
    int32_t fillTransparency = 0;
    int32_t fillStyle = 0;
    int32_t gradient = 0;
    uint32_t lineColor = 0;
    int32_t lineTransparency = 0;
    int32_t lineWidth = 0;
    int32_t dash = 0;
    int32_t arrows = 0;
    VxObjectType objectType = VxObjectType::none;
    int32_t brightness = 0;
    int32_t contrast = 0;
    bool flip = false;
    bool mirror = false;
    int32_t shadowStyle = 0;
    int32_t shapeStyle = 0;
    int32_t shapeType = 0;
};

// The position of one of several selected objects on the screen, in the format of the first values of
// OnObjectPoints.
using VxObjectPoints = std::array<int32_t, 12>;

// The maximum number of rows and columns into which the current cell can be split.
struct VxSplitLimits {
    int32_t rows = 0;
    int32_t columns = 0;
};

// The numbers of the last row and the last column, from 0.
struct VxLastCell {
    int32_t row = 0;
    int32_t column = 0;
};

// The properties of the selected table cells; -1 where they differ. The codes are those of CellBordersEvent.
struct VxCellProperties {
    int32_t fillColor = -1;
    int32_t lineColor = -1;
    int32_t edges = -1;
    int32_t lineWidth = -1;
    int32_t lineStyle = -1;
};

// The borders of the selected cells of a table or a spreadsheet.
struct VxBorderInfo {
    uint16_t type = 0;
    uint16_t tableStyle = 0;
    uint32_t mask = 0;
    uint32_t styles = 0;                   // four bits for each edge
    std::array<uint32_t, 6> edgeColors{};  // left, top, right, bottom, inner vertical, inner horizontal
    uint32_t fillColor = 0;
};

}  // namespace kx
