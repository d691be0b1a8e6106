// The records of a worksheet around its cells, in the order of [MS-XLS] 2.1.7.20.5.
#include <array>
#include <set>

#include "engine/common/text/wide_text.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_encoder.h"
#include "engine/image/codec/image_load.h"
#include "engine/office/xls/allowed_operations.h"
#include "engine/office/xls_writer/chart/chart_writer.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/office/xls_writer/source/kept_window.h"
#include "engine/office/xls_writer/xlsx_rules.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/saved_layout.h"

namespace kx::xls {

using namespace sheet;

namespace {

// The record for breaks is written once, so breaks past this number are dropped. Merged ranges go
// on in further records instead, and a selection is reduced to a window around its active range.
constexpr size_t kMostBreaks = 1026;
constexpr size_t kMergedRangesPerRecord = 1026;
constexpr size_t kMostSelectedRanges = 200;

// The count of iterations is brought into the range of a positive 16-bit number: 0 becomes 1, and
// 100000 becomes 32767. The reference mode does not come from the settings; it is written as 1.
void WriteCalculation(BiffRecordWriter& records, const CalculationSettings& settings) {
    records.beginRecord(Record::CalcMode).u16(settings.automatic);
    records.beginRecord(Record::CalcCount).u16(std::clamp<int32_t>(settings.iterationCount, 1, INT16_MAX));
    records.beginRecord(Record::CalcRefMode).u16(true);
    records.beginRecord(Record::CalcIter).u16(settings.iterate);
    records.beginRecord(Record::CalcDelta).f64(settings.maxChange);
    records.beginRecord(Record::CalcSaveRecalc).u16(settings.beforeSave);
}

void WriteDefaults(BiffRecordWriter& records, const SaveState& save, const XlsxRules& rules,
                   const xlsSheet& sheet) {
    records.beginRecord(Record::PrintRowCol)
        .u16(sheet.pageSetup.printHeadings || sheet.pageSetup.printHeadingsForced);
    records.beginRecord(Record::PrintGrid).u16(sheet.pageSetup.printGridlines);
    // The first four bytes stay zero. Then come the levels of rows and of columns, one more than
    // the deepest outline: depth 2 gives 3, and no outline gives 0.
    records.beginRecord(Record::Guts).u32(0);
    for (int32_t depth : {OutlineDepthOf(sheet.rowRuns), OutlineDepthOf(sheet.colRuns)})
        records.u16(depth > 0 ? depth + 1 : 0);

    // The run that is usual for the rows stands for those without a record of their own. Bit 0
    // says that the height was set by hand, so it is the inverse of the automatic flag.
    const RunFormat row = UsualRunOf(sheet.rowRuns);
    records.beginRecord(Record::DefaultRowHeight)
        .u16(AtBit(0, !row.autoFlag) | AtBit(1, row.hidden))
        .u16(row.size);

    // Only the position of the outline totals is taken from the original record, and only if that
    // has its two bytes. Otherwise the rules supply it. The other bits are made from the present
    // sheet.
    const KeptRecords::Entry* before = save.findKept(Record::WsBool, sheet);
    const bool isKept = before && before->data.size() >= sizeof(uint16_t);
    const OutlineTotals totals = isKept ? OutlineTotals::of(ByteReader(before->data).u16()) : rules.totals();
    constexpr uint32_t kPageBreaksAndOutlineShown = 0x0401;
    records.beginRecord(Record::WsBool)
        .u16(kPageBreaksAndOutlineShown | totals.options() | AtBit(8, sheet.pageSetup.fitToPage) |
             AtBit(14, sheet.altExprEval));
}

// [MS-XLS] 2.5.150 HorzBrk and 2.5.280 VertBrk, in order. Breaks of the original file that crossed only a
// part of the sheet still do.
void WriteBreaks(BiffRecordWriter& records, Record id, const BreakList& breaks, int32_t last,
                 int32_t lastAcross, const KeptRecords::Entry* before) {
    // Each entry is the index of the break, then the first and last cell across. The set sorts by
    // index first, which gives the record its order, and lets several partial breaks share one
    // index.
    std::set<std::array<uint16_t, 3>> all;
    BreakList others = breaks;
    for (ByteReader kept(before ? std::span<const uint8_t>(before->data) : std::span<const uint8_t>());
         kept.left() >= 3 * sizeof(uint16_t);) {
        const std::array<uint16_t, 3> entry{kept.u16(), kept.u16(), kept.u16()};
        // An original entry survives only while the sheet still has a break at its index. It is
        // also taken out of the others, so that no full break is added on top of the partial one.
        // With breaks 5 and 9 and the original entry (5, 0, 3), the result is (5, 0, 3) and (9, 0,
        // lastAcross).
        if (breaks.contains(entry[0])) all.insert(entry);
        others.erase(entry[0]);
    }
    // Breaks after the last row or column of the format are left out here. This also keeps the
    // cast to 16 bits from wrapping for large indexes.
    for (auto index = others.begin(); index != others.upper_bound(last); ++index)
        all.insert({static_cast<uint16_t>(*index), 0, static_cast<uint16_t>(lastAcross)});
    if (all.empty()) return;
    // The count must equal the number of entries that the loop below writes, so both use the same
    // limit. With 1030 breaks, the first 1026 by index are written.
    records.beginRecord(id).u16(std::min(all.size(), kMostBreaks));
    for (size_t count = 0; const auto& [index, first, end] : all)
        if (++count <= kMostBreaks) records.u16(index).u16(first).u16(end);
}

// [MS-XLS] 2.4.257 Setup: whether drafts are printed, where comments are, and what stands for errors.
uint16_t PrintOptionsOf(const KeptRecords::Entry* before) {
    // The options follow five 16-bit fields: paper, scale, first page and the two fit counts. They
    // therefore start at byte 10, and a record of fewer than 12 bytes yields no options.
    constexpr size_t kOptionsField = 10;
    constexpr uint16_t kDraft = 1 << 4, kComments = 1 << 5, kCommentsAtEnd = 1 << 9, kErrors = 3 << 10;
    if (!before || before->data.size() < kOptionsField + sizeof(uint16_t)) return 0;
    const uint16_t options = ByteReader(before->data).partAt(kOptionsField, sizeof(uint16_t)).u16();
    return options & (kDraft | kComments | kCommentsAtEnd | kErrors);
}

void WritePageSetup(BiffRecordWriter& records, const SaveState& save, const XlsxRules& rules,
                    const xlsSheet& sheet) {
    const xlsPageSetup& page = sheet.pageSetup;
    // For row breaks the limit is the last row, and each break reaches across to the last column.
    // For column breaks the two are exchanged.
    WriteBreaks(records, Record::HorizontalPageBreaks, page.rowBreaks, kLastRow, kLastBiffColumn,
                save.findKept(Record::HorizontalPageBreaks, sheet));
    WriteBreaks(records, Record::VerticalPageBreaks, page.columnBreaks, kLastBiffColumn, kLastRow,
                save.findKept(Record::VerticalPageBreaks, sheet));
    for (const auto& [id, text] :
         {std::pair(Record::Header, page.headerText), {Record::Footer, page.footerText}}) {
        // The record is written even without a text, and then has no data. A longer text is cut to
        // 255 characters.
        records.beginRecord(id);
        if (!text.isEmpty()) records.writeLongString(WStrCut(text.view(), UINT8_MAX));
    }
    records.beginRecord(Record::HCenter).u16(page.centerHorizontally);
    records.beginRecord(Record::VCenter).u16(page.centerVertically);
    records.beginRecord(Record::LeftMargin).f64(page.leftMargin);
    records.beginRecord(Record::RightMargin).f64(page.rightMargin);
    records.beginRecord(Record::TopMargin).f64(page.topMargin);
    records.beginRecord(Record::BottomMargin).f64(page.bottomMargin);

    // The settings of the printer have to come before Setup, and the kept headers after it.
    save.writeKept(records, KeptPlace::printer, sheet);
    // [MS-XLS] 2.4.257. Without printer settings, readers also ignore the scale and the orientation.
    const bool hasNoSettings = page.noPrinterSettings && !page.landscape && page.scale == 100;
    records.beginRecord(Record::Setup)
        .u16(page.paperSize)
        .u16(page.scale)
        .u16(page.pageStart)
        .u16(page.fitWidth)
        .u16(page.fitHeight);
    // Bits 1 and 7 are inverted against the fields of the page. The options from the original
    // record use bits 4, 5 and 9 to 11, so they cannot collide with the bits set here.
    records.u16(AtBit(0, page.leftToRight) | AtBit(1, !page.landscape) | AtBit(2, hasNoSettings) |
                AtBit(3, page.blackAndWhite) | AtBit(7, !page.autoPageStart) |
                PrintOptionsOf(save.findKept(Record::Setup, sheet)));
    records.u16(page.resolution)
        .u16(page.verticalResolution)
        .f64(page.headerMargin)
        .f64(page.footerMargin)
        .u16(page.copies);
    save.writeKept(records, KeptPlace::headers, sheet);
    rules.writeHeaders(records);
}

// [MS-XLS] 2.4.19: 24 bits for each pixel, the last row first.
void writeBackgroundPicture(BiffRecordWriter& records, xlsBlip* picture) {
    constexpr uint16_t kBitmapFormat = 9, kCoreHeaderSize = 12, kBitsPerPixel = 24;
    EngineBitmap bitmap;
    // Without a picture that can be decoded to pixels, no record is started at all.
    if (!picture || !bitmap.decodeMemory(picture->loadData().span(), {}) || !bitmap.hasPixels()) return;
    // Rows must fill multiples of four bytes. As three bytes per pixel are 3w, adding w % 4 is
    // enough: a width of 5 gives 15 + 1 = 16 bytes, and a width of 6 gives 18 + 2 = 20.
    const size_t padding = bitmap.width() % 4;
    // The size covers the core header and all padded rows, and must agree with what the loop
    // writes. A picture of 5 by 2 pixels has 12 + 16 * 2 = 44 bytes.
    records.beginRecord(Record::BkHim)
        .u16(kBitmapFormat)
        .u16(1)
        .u32(kCoreHeaderSize + (bitmap.width() * size_t{3} + padding) * bitmap.height());
    records.u32(kCoreHeaderSize).u16(bitmap.width()).u16(bitmap.height()).u16(1).u16(kBitsPerPixel);

    const PictureToSave source{*bitmap.pixels()};
    SavedRows rows(source);
    // Counts from the last row down to row 0; the decrement happens after the comparison, so y is
    // already a valid row in the body.
    for (int32_t y = bitmap.height(); y-- > 0;) {
        for (const PaletteColor& pixel : std::span(rows.row(y), bitmap.width()))
            records.u8(pixel.blue).u8(pixel.green).u8(pixel.red);
        records.zeros(padding);
    }
}

void WriteZoom(BiffRecordWriter& records, const xlsSheet& sheet) {
    // The zoom is stored as a fraction over 100, and a missing record means 100%. A zoom of 500 is
    // written as 400 / 100.
    const int32_t zoom = std::clamp(sheet.window.zoom, 10, 400);
    if (zoom != 100) records.beginRecord(Record::Scl).u16(zoom).u16(100);
}

// The window record of a chart sheet is shorter than that of a worksheet. Of the state of the
// window it holds only whether the tab is selected.
void WriteChartWindow(BiffRecordWriter& records, const xlsSheet& sheet) {
    records.beginRecord(Record::Window2)
        .u16(AtBit(9, sheet.workbook().window.isSheetSelected(sheet.index())))
        .zeros(8);
}

// Copies the chart sheet of the original file. Returns false if there is none, or it has changed.
bool WriteSourceChartSheet(BiffRecordWriter& records, std::span<const RawRecord> source,
                           const xlsSheet& sheet) {
    if (source.empty()) return false;
    WriteBof(records, Substream::Chart);
    for (const RawRecord& record : source) {
        // The window is made anew, because the selection of tabs belongs to the present workbook.
        // All other records are copied byte for byte.
        if (record.id == Record::Window2)
            WriteChartWindow(records, sheet);
        else
            records.beginRecord(record.id).bytes(record.data);
    }
    return true;
}

// Builds a chart sheet from the model, for charts that WriteSourceChartSheet could not copy. The
// page setup comes before the chart and the window after it.
void WriteChartSheet(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet,
                     const chart::xlsChartObject& chart) {
    constexpr uint16_t kFillsPage = 1;
    WriteBof(records, Substream::Chart);
    WritePageSetup(records, save, XlsxRules(save, sheet), sheet);
    records.beginRecord(Record::PrintSize).u16(kFillsPage);
    WriteChart(records, save, chart);
    WriteChartWindow(records, sheet);
    WriteZoom(records, sheet);
    records.beginRecord(Record::Eof);
}

// [MS-XLS] 2.4.346 Window2, 2.4.189 Pane and 2.4.248 Selection
void WriteWindow(BiffRecordWriter& records, const SaveState& save, const xlsSheet& sheet) {
    const xlsSheetWindow& window = sheet.window;
    const xlsWorkbookWindow& tabs = sheet.workbook().window;
    const SavedPanes panes(window);
    // What the workbook does not hold of the window comes from the original records: some option
    // bits, the colour of the grid lines, the two zooms, and a split that is not frozen.
    const auto kept =
        KeptWindow::of(save.findKept(Record::Window2, sheet), save.findKept(Record::Pane, sheet));
    records.beginRecord(Record::Window2);
    // Row and column headings share one bit in this format, so they are shown if either is. The
    // kept options are merged in as they are, already at their bit positions.
    records.u16(AtBit(0, window.showFormulas) | AtBit(1, window.showGridLines) |
                AtBit(2, window.showRowHeadings || window.showColumnHeadings) | AtBit(3, panes.isFrozen()) |
                AtBit(4, window.showZeros) | kept.options | AtBit(6, window.rightToLeft) |
                AtBit(7, window.showOutlineSymbols) | AtBit(9, tabs.isSheetSelected(sheet.index())) |
                AtBit(10, tabs.activeSheet == sheet.index()));
    records.cell(panes.corner).u16(kept.gridColor).u16(0);
    records.u16(kept.pageBreaksZoom).u16(kept.normalZoom).u32(0);
    save.writeKept(records, KeptPlace::window, sheet);
    WriteZoom(records, sheet);

    // The active pane of frozen panes follows from which sides are frozen: both give 0, only
    // columns give 1, only rows give 2. The Pane and Selection records must name the same pane, so
    // the value is worked out once for both.
    const uint32_t activePane =
        panes.isFrozen() ? AtBit(0, panes.rows == 0) | AtBit(1, panes.columns == 0) : kept.activePane;
    if (panes.isFrozen())
        records.beginRecord(Record::Pane)
            .u16(panes.columns)
            .u16(panes.rows)
            .cell(panes.scrolled)
            .u16(activePane);
    else if (!kept.split.empty())
        records.beginRecord(Record::Pane).bytes(kept.split);

    // A selection without ranges is saved as its active range alone, with index 0. The range is
    // held in a local variable because the span below may point to it until the end of the
    // function.
    const xlsSelection& selection = window.selection();
    const xlsCellRange activeRange = selection.activeRange();
    const size_t active = selection.ranges().empty() ? 0 : selection.activeRangeIndex();
    std::span<const xlsCellRange> ranges = selection.ranges();
    if (ranges.empty()) ranges = {&activeRange, 1};
    // Of more than the record holds, those up to the active one.
    const size_t first = active - std::min(active, kMostSelectedRanges - 1);
    ranges = ranges.subspan(first, std::min(ranges.size() - first, kMostSelectedRanges));
    records.beginRecord(Record::Selection)
        .u8(activePane)
        .cell(selection.activeCell())
        .u16(active - first)
        .u16(ranges.size());
    for (const xlsCellRange& range : ranges) records.shortRange(range);
}

// A record here means that the content is locked, so it is written when the permission is missing.
// If both are allowed, there is none.
void WriteProtectedContent(BiffRecordWriter& records, uint32_t allowed) {
    if (!Bit(allowed, kAllowsScenarios)) records.beginRecord(Record::ScenarioProtect).u16(true);
    if (!Bit(allowed, kAllowsObjects)) records.beginRecord(Record::ObjProtect).u16(true);
}

// The feature header of the sheet
void WriteAllowedOperations(BiffRecordWriter& records, uint32_t allowed) {
    // The header repeats the id of the record and is filled up with zeros to 12 bytes. The bits of
    // the allowed operations come last.
    records.beginRecord(Record::FeatHdr).u16(AtBit(0, Record::FeatHdr)).zeros(10);
    records.u16(kProtectionFeature).u8(1).u32(UINT32_MAX).u32(allowed);
}

void WriteMergedCells(BiffRecordWriter& records, const MergedRanges& merged) {
    // Ranges that lie wholly beyond the last column of the format are not asked for.
    const std::vector<xlsCellRange> ranges =
        merged.intersecting(xlsCellRange::wholeColumns(0, kLastBiffColumn));
    for (size_t index = 0; index < ranges.size(); ++index) {
        // Each record starts with its own count, which is the rest of the ranges up to the limit:
        // 1500 ranges become records of 1026 and 474.
        if (index % kMergedRangesPerRecord == 0)
            records.beginRecord(Record::MergeCells)
                .u16(std::min(ranges.size() - index, kMergedRangesPerRecord));
        records.range(ranges[index]);
    }
}

}  // namespace

// Writes the whole substream of a sheet in one of three ways: a copy of the original chart sheet,
// a chart sheet made from the model, or a worksheet. For a worksheet, the calls follow the order
// of records in the format, with the kept records put in between by their place. Moving a call
// therefore changes the file, even where the calls do not depend on each other.
void BiffSheetWriter(BiffRecordWriter& records, SaveState& save, const xlsSheet& sheet) {
    if (save.source && WriteSourceChartSheet(records, save.source->chartSheetOf(sheet), sheet)) return;
    if (const auto* chart = chart::xlsChartObject::ofChartSheet(sheet))
        return WriteChartSheet(records, save, sheet, *chart);
    const XlsxRules rules(save, sheet);
    WriteBof(records, Substream::Worksheet);
    WriteCalculation(records, save.workbook.calculation);
    WriteDefaults(records, save, rules, sheet);
    WritePageSetup(records, save, rules, sheet);
    writeBackgroundPicture(records, save.workbook.getBlip(sheet.backgroundPicture));
    // Window2 is kept of every sheet of the original file.
    const bool isProtectedAnew = sheet.protectedFlag && !save.findKept(Record::Window2, sheet);
    if (sheet.protectedFlag) {
        records.beginRecord(Record::Protect).u16(true);
        if (isProtectedAnew) WriteProtectedContent(records, AllowedOperationsOf(sheet));
        save.writeKept(records, KeptPlace::protection, sheet);
    }
    if (sheet.protectionHash != 0) records.beginRecord(Record::Password).u16(sheet.protectionHash);
    // A password that has no 16-bit hash cannot be written, and this loss is noted. The flag is
    // only ever added to, so that a later sheet does not clear what an earlier one found.
    save.isTruncated |= sheet.hasProtectionPassword() && sheet.protectionHash == 0;
    WriteColumns(records, save, sheet);
    save.writeKept(records, KeptPlace::scenarios, sheet);
    // The filter is written between the columns and the rows, and only if it has a range.
    if (sheet.autoFilterInfo && sheet.autoFilterInfo->hasFilterRange()) WriteFilter(records, save, sheet);
    WriteRows(records, save, sheet);
    save.objects.writeSheet(records, sheet);
    save.writeKept(records, KeptPlace::pivotTables, sheet);
    WriteWindow(records, save, sheet);
    save.writeKept(records, KeptPlace::customViews, sheet);
    WriteDefaultWidth(records, sheet);
    WriteMergedCells(records, sheet.merged);
    // Kept conditional formats and queries come before the formats that the rules write
    // themselves.
    save.writeKept(records, KeptPlace::rules, sheet);
    rules.writeFormats(records);
    for (const xlsHyperlink& link : sheet.hyperlinks) WriteHyperlink(records, link);
    rules.writeValidation(records);
    rules.writeTabColor(records);
    // Matches the condition for the locks above, so that a sheet of the original file does not get
    // a second feature header next to its kept one.
    if (isProtectedAnew) WriteAllowedOperations(records, AllowedOperationsOf(sheet));
    save.writeKept(records, KeptPlace::features, sheet);
    records.beginRecord(Record::Eof);
    // Texts of the corner and labels of rows and columns are not written by this function, so the
    // save counts as incomplete if there are any.
    save.isTruncated |= !sheet.cornerText.isEmpty() || !sheet.rowLabels.empty() || !sheet.colLabels.empty();
}

}  // namespace kx::xls
