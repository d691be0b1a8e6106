/*
 * Takes the records of a sheet that are not cells: columns, default sizes, window, page setup,
 * protection, merged cells and notes. The reader of the sheet calls readRecord for one record at a
 * time, and the result tells whether it was taken or should be offered to the next reader. Sheets
 * with a chart use readChartSheet instead, which has its own loop and shares readPageRecord. Some
 * records depend on earlier ones: Window2 says whether Pane is about frozen cells, Pane decides
 * which Selection counts, and FilterMode must come before the records of the filter.
 */
#include "engine/office/xls/sheet_settings.h"

#include <cmath>
#include <iterator>

#include "engine/common/numbers.h"
#include "engine/office/xls/allowed_operations.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr int32_t kLeastZoom = 10;
constexpr int32_t kMostZoom = 400;

// The sheets here are wider than those of the file. What reached the last column there has to
// reach the last one here, or a setting for whole rows would stop in the middle.
int32_t OurLastColumn(int32_t column) { return column >= kLastBiffColumn ? kLastColumn : column; }

void ReadMargin(BiffRecordStream& records, double& inches) {
    // A margin that is negative or not a finite number leaves the earlier value.
    if (double value = records.readDouble(); std::isfinite(value) && value >= 0) inches = value;
}

}  // namespace

xlsCellRange ReadRange(BiffRecordStream& records) {
    xlsCellRange range;
    range.firstRow = records.readUInt16();
    range.lastRow = records.readUInt16();
    range.firstCol = records.readUInt16();
    range.lastCol = records.readUInt16();
    // Only ranges of whole rows are widened. Columns 0 to 255 become the full width, but 3 to 255
    // stay as they are.
    if (range.firstCol == 0) range.lastCol = OurLastColumn(range.lastCol);
    return range;
}

bool SheetSettingsReader::readRecord() {
    switch (m_records.id()) {
        case Record::ColInfo:
            readColumns();
            break;
        case Record::DxGCol:
            m_sheet.colRuns.setDefault(m_file.metrics.toTwips(m_records.readUInt16()), false);
            break;
        case Record::DefColWidth:
            m_sheet.colRuns.setDefault(m_file.metrics.defaultWidthFor(m_records.readUInt16()), false);
            break;
        case Record::SxView:
            m_file.hasSkippedContent |= !m_records.isBiff8();
            m_file.hasContentOfItsFormat = true;
            m_file.cells.addPivotTable(m_sheet, ReadRange(m_records));
            break;
        case Record::Table:
            m_file.hasSkippedContent = true;
            break;
        case Record::DefaultRowHeight:
            readDefaultRowHeight();
            break;
        case Record::MergeCells:
            readMergedCells();
            break;
        case Record::Window2:
            readWindow();
            break;
        case Record::Pane:
            readPane();
            break;
        case Record::Selection:
            readSelection();
            break;
        case Record::Scl:
            readZoom();
            break;
        case Record::Protect:
            m_sheet.protectedFlag = m_records.readFlag();
            break;
        case Record::Password:
            m_sheet.protectionHash = m_records.readUInt16();
            break;
        case Record::ObjProtect:
            forbid(kAllowsObjects);
            break;
        case Record::ScenarioProtect:
            forbid(kAllowsScenarios);
            break;
        case Record::FeatHdr:
            readAllowedOperations();
            break;
        case Record::Note:
            readNote();
            break;
        case Record::FilterMode:
            // Remembered for ReadFilterRecord, which gets it with each record offered to it later.
            m_isFiltered = true;
            break;
        case Record::WsBool: {
            uint16_t options = m_records.readUInt16();
            // The bits for the totals of outlines are in the same record, but RulesReader reads
            // them when they are needed.
            m_sheet.pageSetup.fitToPage = Bit(options, 8);
            m_sheet.altExprEval = Bit(options, 14);
            break;
        }
        default:
            // The first reader that knows the record ends the chain. If none does, the caller gets
            // false and tries its other readers.
            return readPageRecord() || ReadHyperlinkRecord(m_records, m_sheet) ||
                   ReadFilterRecord(m_records, m_sheet, m_isFiltered);
    }
    return true;
}

// Clears the bit of one operation and keeps the others, so the records for objects and scenarios
// can come in either order, before or after FeatHdr.
void SheetSettingsReader::forbid(int operation) {
    if (m_records.readFlag()) AllowOperations(m_sheet, AllowedOperationsOf(m_sheet) & ~(1U << operation));
}

// Other records tell of objects and scenarios.
void SheetSettingsReader::readAllowedOperations() {
    constexpr uint32_t kOthers = 1U << kAllowsObjects | 1U << kAllowsScenarios;
    m_records.skip(12);
    if (m_records.readUInt16() != kProtectionFeature) return;
    m_records.skip(5);
    // A record without the permissions leaves them unchanged.
    if (m_records.left() < sizeof(uint32_t)) return;
    // The bits for objects and scenarios come from their own records through forbid(). They are
    // carried over here, whatever this record has in their place.
    AllowOperations(m_sheet, (m_records.readUInt32() & ~kOthers) | (AllowedOperationsOf(m_sheet) & kOthers));
}

// [MS-XLS] 2.1.7.20.1. The chart has a record like that of the zoom, which is behind Window2.
void SheetSettingsReader::readChartSheet() {
    bool isWindow = false;
    while (m_records.nextRecord() && m_records.id() != Record::Eof) {
        isWindow |= m_records.id() == Record::Window2;
        if (isWindow && m_records.id() == Record::Scl)
            readZoom();
        else
            readPageRecord();
    }
}

// Has just the settings that sheets with cells and sheets with a chart have in common. False means
// that the record is of another kind and nothing was read from it.
bool SheetSettingsReader::readPageRecord() {
    xlsPageSetup& page = m_sheet.pageSetup;
    switch (m_records.id()) {
        case Record::PrintRowCol:
            page.printHeadings = m_records.readFlag();
            break;
        case Record::PrintGrid:
            page.printGridlines = m_records.readFlag();
            break;
        case Record::HCenter:
            page.centerHorizontally = m_records.readFlag();
            break;
        case Record::VCenter:
            page.centerVertically = m_records.readFlag();
            break;
        case Record::LeftMargin:
            ReadMargin(m_records, page.leftMargin);
            break;
        case Record::RightMargin:
            ReadMargin(m_records, page.rightMargin);
            break;
        case Record::TopMargin:
            ReadMargin(m_records, page.topMargin);
            break;
        case Record::BottomMargin:
            ReadMargin(m_records, page.bottomMargin);
            break;
        case Record::Header:
            // An empty record means that there is no header, and it has not even a length to read.
            // The same holds for the footer.
            page.headerText = m_records.left() ? m_records.readCountedString() : RefString();
            break;
        case Record::Footer:
            page.footerText = m_records.left() ? m_records.readCountedString() : RefString();
            break;
        case Record::Setup:
            readPageSetup();
            break;
        case Record::HorizontalPageBreaks:
            readBreaks(page.rowBreaks);
            break;
        case Record::VerticalPageBreaks:
            readBreaks(page.columnBreaks);
            break;
        default:
            return false;
    }
    return true;
}

void SheetSettingsReader::readColumns() {
    int32_t first = m_records.readUInt16();
    int32_t last = OurLastColumn(m_records.readUInt16());
    int32_t width = m_file.metrics.toTwips(m_records.readUInt16());
    XFIndex xf = m_file.knownXF(m_records.readUInt16());
    uint16_t options = m_records.readUInt16();
    // A range may start behind the last column of the format, and then there is nothing to set.
    if (first > kLastBiffColumn) return;
    // A width of 0 hides the columns even without the flag. Options of 0x1201 mean hidden,
    // collapsed and outline level 2.
    m_sheet.colRuns.setRange(first, last,
                             {.size = width,
                              .xf = xf,
                              .usesDefault = false,
                              .hidden = Bit(options, 0) || width == 0,
                              .collapsed = Bit(options, 12),
                              .level = static_cast<uint8_t>(Bits(options, 8, 3))});
}

void SheetSettingsReader::readDefaultRowHeight() {
    uint16_t options = m_records.readUInt16();
    // Must be tested before the next read. In the short form the single number is the height and
    // has the flag in bit 15: 0x80FF is a height of 255 with the flag set. In the long form the
    // flag is bit 0 and the height follows.
    bool isShortForm = m_records.left() == 0;
    auto height = static_cast<int32_t>(Bits(isShortForm ? options : m_records.readUInt16(), 0, 15));
    m_sheet.rowRuns.init(height > 0 ? height : xlsSegmentList::kDefaultRowHeight,
                         !Bit(options, isShortForm ? 15 : 0));
    if (!isShortForm && Bit(options, 1)) m_sheet.rowRuns.setHidden(0, kLastRow, true);
}

void SheetSettingsReader::readMergedCells() {
    for (uint16_t count = m_records.readUInt16(); count > 0; --count) {
        // A single cell has nothing to merge with.
        if (xlsCellRange range = ReadRange(m_records); !range.isSingleCell()) m_sheet.merged.add(range);
    }
}

void SheetSettingsReader::readWindow() {
    xlsSheetWindow& window = m_sheet.window;
    uint16_t options = m_records.readUInt16();
    window.showFormulas = Bit(options, 0);
    window.showGridLines = Bit(options, 1);
    window.showRowHeadings = window.showColumnHeadings = Bit(options, 2);
    // Kept for readPane, as the Pane record itself does not tell what its numbers mean.
    m_isFrozen = Bit(options, 3);
    window.showZeros = Bit(options, 4);
    window.defaultGridColor = Bit(options, 5);
    window.rightToLeft = Bit(options, 6);
    window.showOutlineSymbols = Bit(options, 7);
    // The values in braces are evaluated from left to right, so the row is read before the column,
    // as in the record.
    window.firstVisible = {m_records.readUInt16(),
                           std::min<int32_t>(m_records.readUInt16(), kLastBiffColumn)};
}

void SheetSettingsReader::readPane() {
    int32_t columns = m_records.readUInt16();
    int32_t rows = m_records.readUInt16();
    CellPosition scrolled{m_records.readUInt16(), m_records.readUInt16()};
    // The first two numbers count columns and rows only if the panes are frozen. Otherwise they
    // are distances on the screen, and the split is not taken over.
    if (m_isFrozen) m_sheet.window.freezeAtScrollPosition(rows, columns, scrolled);
}

// Each pane has one. That of the pane that scrolls in both directions is used.
void SheetSettingsReader::readSelection() {
    xlsSheetWindow& window = m_sheet.window;
    // The format numbers the panes 0 for bottom right, 1 for top right, 2 for bottom left and 3
    // for top left. Without frozen cells this gives 2 + 1 = 3, and with frozen rows alone 2. The
    // Pane record must have been read by then.
    int32_t scrolledPane = (window.frozenColumnCount > 0 ? 0 : 2) + (window.frozenRowCount > 0 ? 0 : 1);
    if (m_records.readByte() != scrolledPane) return;
    CellPosition active{m_records.readUInt16(), std::min<int32_t>(m_records.readUInt16(), kLastBiffColumn)};
    int32_t activeRange = m_records.readUInt16();
    std::vector<xlsCellRange> ranges;
    for (uint16_t count = m_records.readUInt16(); count > 0; --count) {
        xlsCellRange& range = ranges.emplace_back();
        range.firstRow = m_records.readUInt16();
        range.lastRow = m_records.readUInt16();
        // Columns have one byte here instead of two, so ReadRange does not fit.
        range.firstCol = m_records.readByte();
        range.lastCol = OurLastColumn(m_records.readByte());
    }
    window.selection().restore(ranges, active, activeRange);
}

void SheetSettingsReader::readZoom() {
    int32_t numerator = m_records.readInt16();
    // The zoom is a fraction: 3 and 4 give 75 percent. A denominator of 0 gives 0, and the zoom
    // then stays as it was. The numerator is read in a statement of its own because the order of
    // arguments is not fixed.
    int32_t percent = DivOrZero<int32_t>(numerator * 100, m_records.readInt16());
    if (percent > 0) m_sheet.window.zoom = std::clamp(percent, kLeastZoom, kMostZoom);
}

// The flag that tells whether the printer settings are valid comes after some of them, so these
// wait in local variables. The start page, the fit and the margins are used in both cases.
void SheetSettingsReader::readPageSetup() {
    xlsPageSetup& page = m_sheet.pageSetup;
    uint16_t paperSize = m_records.readUInt16();
    uint16_t scale = m_records.readUInt16();
    page.pageStart = m_records.readUInt16();
    page.fitWidth = m_records.readUInt16();
    page.fitHeight = m_records.readUInt16();
    uint16_t options = m_records.readUInt16();
    uint16_t resolution = m_records.readUInt16();
    uint16_t verticalResolution = m_records.readUInt16();
    ReadMargin(m_records, page.headerMargin);
    ReadMargin(m_records, page.footerMargin);
    page.noPrinterSettings = Bit(options, 2);
    if (page.noPrinterSettings) return;
    page.paperSize = paperSize;
    if (scale > 0) page.scale = scale;
    page.leftToRight = Bit(options, 0);
    // The bit stands for portrait, so it is inverted.
    page.landscape = !Bit(options, 1);
    page.blackAndWhite = Bit(options, 3);
    page.autoPageStart = !Bit(options, 7);
    page.resolution = resolution;
    page.verticalResolution = verticalResolution;
    page.copies = m_records.readUInt16();
}

// In BIFF8 each break is followed by the columns or rows that it reaches over: those of the area to print.
void SheetSettingsReader::readBreaks(BreakList& breaks) {
    const size_t count = m_records.readUInt16();
    // The size of the record decides, not the version. Two breaks need 12 bytes with their extents
    // and 4 without.
    const bool hasExtents = m_records.left() >= count * 3 * sizeof(uint16_t);
    for (size_t index = 0; index < count; ++index) {
        breaks.insert(m_records.readUInt16());
        if (hasExtents) m_records.skip(2 * sizeof(uint16_t));
    }
}

// The text is in a drawing object. In the older version it is here, possibly in several records.
void SheetSettingsReader::readNote() {
    CellCommentRecord comment{.cell = {m_records.readUInt16(), m_records.readUInt16()}};
    if (m_records.isBiff8()) {
        comment.alwaysShown = Bit(m_records.readUInt16(), 1);
        comment.objectId = m_records.readUInt16();
        comment.author = m_records.readLongString();
    } else {
        // This is the length of the whole text, which may be more than this record has.
        size_t length = m_records.readUInt16();
        std::vector<uint8_t> bytes = m_records.readRest();
        // Further pieces are Note records too, with three numbers before their bytes. Another kind
        // of record ends the text early and is left for the main loop.
        while (bytes.size() < length && m_records.nextRecordIf(Record::Note)) {
            m_records.skip(3 * sizeof(uint16_t));
            std::ranges::copy(m_records.readRest(), std::back_inserter(bytes));
        }
        // Decoded after joining, since a character of several bytes may be split between two
        // records.
        comment.runs.push_back({RefString(m_records.decodeBytes(bytes))});
    }
    // Tested at the end, so that the further records of a note outside the sheet are consumed as
    // well.
    if (comment.cell.isValid()) m_sheet.comments.comments.push_back(std::move(comment));
}

}  // namespace kx::xls
