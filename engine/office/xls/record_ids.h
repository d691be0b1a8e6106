// The records of XLS workbooks that we read or write, by their names in [MS-XLS] 2.3.
#pragma once

#include <cstddef>
#include <cstdint>

namespace kx::xls {

// The values are the numbers stored in files and must not change. Their order here has no meaning:
// CoordList stands before Scl although its number is higher.
enum class Record : uint16_t {
    BoolErrOld = 0x0005,
    Formula = 0x0006,
    Eof = 0x000A,
    CalcCount = 0x000C,
    CalcMode = 0x000D,
    CalcPrecision = 0x000E,
    CalcRefMode = 0x000F,
    CalcDelta = 0x0010,
    CalcIter = 0x0011,
    Protect = 0x0012,
    Password = 0x0013,
    Header = 0x0014,
    Footer = 0x0015,
    ExternCount = 0x0016,
    // Both versions use this number with different layouts, so a reader must check the version
    // first.
    ExternSheet = 0x0017,
    Lbl = 0x0018,
    WinProtect = 0x0019,
    VerticalPageBreaks = 0x001A,
    HorizontalPageBreaks = 0x001B,
    Note = 0x001C,
    Selection = 0x001D,
    Date1904 = 0x0022,
    ExternName = 0x0023,
    LeftMargin = 0x0026,
    RightMargin = 0x0027,
    TopMargin = 0x0028,
    BottomMargin = 0x0029,
    PrintRowCol = 0x002A,
    PrintGrid = 0x002B,
    FilePass = 0x002F,
    Font = 0x0031,
    Continue = 0x003C,
    Window1 = 0x003D,
    Pane = 0x0041,
    CodePage = 0x0042,
    DefColWidth = 0x0055,
    // Names the sheet for the Crn records after it, so the two must stay in this order.
    Xct = 0x0059,
    Crn = 0x005A,
    FileSharing = 0x005B,
    WriteAccess = 0x005C,
    Obj = 0x005D,
    CalcSaveRecalc = 0x005F,
    ColInfo = 0x007D,
    // Follows the Obj record of an older picture, as CoordList follows that of a polygon.
    ImData = 0x007F,
    Guts = 0x0080,
    WsBool = 0x0081,
    HCenter = 0x0083,
    VCenter = 0x0084,
    BoundSheet = 0x0085,
    WriteProtect = 0x0086,
    Country = 0x008C,
    Palette = 0x0092,
    DxGCol = 0x0099,
    FilterMode = 0x009B,
    AutoFilterInfo = 0x009D,
    AutoFilter = 0x009E,
    CoordList = 0x00A9,
    Scl = 0x00A0,
    Setup = 0x00A1,
    SxView = 0x00B0,
    MulRk = 0x00BD,
    MulBlank = 0x00BE,
    ObProj = 0x00D3,
    RString = 0x00D6,
    Xf = 0x00E0,
    MergeCells = 0x00E5,
    BkHim = 0x00E9,
    MsoDrawingGroup = 0x00EB,
    MsoDrawing = 0x00EC,
    Sst = 0x00FC,
    LabelSst = 0x00FD,
    SupBook = 0x01AE,
    CondFmt = 0x01B0,
    TxO = 0x01B6,
    HLink = 0x01B8,
    Dv = 0x01BE,
    Dimensions = 0x0200,
    Blank = 0x0201,
    Number = 0x0203,
    Label = 0x0204,
    BoolErr = 0x0205,
    String = 0x0207,
    Row = 0x0208,
    Array = 0x0221,
    DefaultRowHeight = 0x0225,
    Table = 0x0236,
    Window2 = 0x023E,
    Rk = 0x027E,
    Style = 0x0293,
    Format = 0x041E,
    ShrFmla = 0x04BC,
    HLinkTooltip = 0x0800,
    Bof = 0x0809,
    CondFmt12 = 0x0879,
    ContinueFrt12 = 0x087F,
    SortData = 0x0895,
};

// What a BOF record begins.
enum class Substream : uint16_t {
    // These values overlap with those of Record, as 0x0005 is also BoolErrOld; the separate enum
    // classes keep them from being mixed up.
    Globals = 0x0005,
    Module = 0x0006,
    Worksheet = 0x0010,
    Chart = 0x0020,
    Macro = 0x0040
};

// [MS-XLS] 2.4.122 Font
enum UnderlineCode : uint8_t { kNoUnderline = 0, kSingleUnderline = 1, kDoubleUnderline = 2 };

// The older one is that of the stream "Book", which we only read.
enum class BiffVersion : uint8_t { biff5, biff8 };

// Counted from 0, so a sheet has 256 columns.
constexpr int32_t kLastBiffColumn = 255;
// Also counted from 0: 16384 rows in the older version.
constexpr int32_t kLastBiff5Row = 16383;
// In bytes, without the header of the record. Longer data goes on in Continue records.
constexpr size_t kLongestRecord = 8224;

// `count` bits of a field, from bit `first` on.
constexpr uint32_t Bits(uint32_t field, int first, int count) { return field >> first & ((1u << count) - 1); }
// Index 0 is the lowest bit: Bit(0x0100, 8) is true. For Bits itself `count` must stay below 32,
// since shifting 1u by 32 is undefined.
constexpr bool Bit(uint32_t field, int index) { return Bits(field, index, 1) != 0; }

}  // namespace kx::xls
