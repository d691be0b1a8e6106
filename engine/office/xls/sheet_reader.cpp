// The substream of one sheet ([MS-XLS] 2.1.7.20.5).
#include <utility>

#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/office/xls/cell_records.h"
#include "engine/office/xls/sheet_settings.h"

namespace kx::xls {

using namespace sheet;

namespace {

// A tick and a yield come after 500 records, then after 1000, and so on. Records inside a custom
// view are counted but leave the loop body before the check.
constexpr size_t kRecordsPerStep = 500;

// Offers each record to the readers in turn until one takes it, starting with the cells.
void BiffSheetReader(BiffReader& file, xlsSheet& sheet) {
    BiffRecordStream& records = file.records;
    file.unreadFormulas.erase(&sheet);
    CellRecordReader cells(file, sheet);
    SheetSettingsReader settings(file, sheet);
    if (!records.isBiff8()) file.links.beginOlderSheet();

    bool hasMore = records.nextRecord();
    bool isInView = false;
    // The end record of a view already counts as outside, so it reaches the readers like other
    // records.
    for (size_t count = 1; hasMore && records.id() != Record::Eof; hasMore = records.nextRecord(), ++count) {
        // A custom view contains settings of the sheet again, which are skipped.
        isInView =
            records.id() == Record::UserSViewBegin || (isInView && records.id() != Record::UserSViewEnd);
        if (isInView) continue;
        bool isCell = true;
        try {
            isCell = cells.readRecord();
            if (!isCell && !settings.readRecord() && !file.links.readRecord(records) &&
                !ReadCalculationRecord(records, file.workbook.calculation)) {
                file.drawings.readSheetRecord(sheet);
            }
        } catch (const DamagedData&) {
            // `isCell` is still true if the cell reader threw, and false if a later reader did. So
            // lost cells mark the workbook as cut, but a lost setting does not.
            file.workbook.wasCutOnReading |= isCell;
        }
        if (count % kRecordsPerStep == 0) {
            ProgressTick();
            YieldToNextTask();
        }
    }
    // These formulas get their results from the cells of the sheet, so this waits until its
    // records are read.
    for (UnreadFormula& formula : file.unreadFormulas[&sheet])
        formula.result = sheet.valueAt(formula.cell.row, formula.cell.col);
    file.drawings.finishSheet(sheet);
    sheet.cells.compact();
    // Thrown last, so that what was read before the cut is already in the sheet.
    if (!hasMore) throw DamagedData("the sheet has no end");
}

void ShowUnsupported(xlsSheet& sheet) {
    constexpr int32_t kMessageWidth = 10240;
    sheet.cells.getOrCreateCell(0, 0).setValue(RefString("This type of sheet is not supported."));
    sheet.colRuns.setSize(0, 0, kMessageWidth);
}

}  // namespace

// The index in `cells.sheets()` is also the index in `sheetPositions`, so both must keep the same
// order. An entry without `original` must itself be an element of that list.
size_t BiffReader::positionOf(const SourceSheet& sheet) const {
    const SourceSheet* own = sheet.original ? cells.findByName(sheet.name.view()) : &sheet;
    return sheetPositions[own - cells.sheets().data()];
}

// Finds the sheets by walking over the substreams from the start, for a file whose list has wrong
// positions. The end of each substream is the start of the next: a workbook part and two sheets
// give three ends, of which the last is dropped. The result replaces the list only if the counts
// agree.
void BiffReader::findSheets() {
    if (std::exchange(hasSearchedSheets, true)) return;
    std::vector<size_t> found;
    records.seek(0);
    for (bool isWhole = true; isWhole && records.nextRecordIf(Record::Bof);) {
        isWhole = records.skipSubstream();
        found.push_back(records.nextPosition());
    }
    if (found.empty()) return;
    found.pop_back();  // where the last one ends
    if (found.size() == sheetPositions.size()) sheetPositions = std::move(found);
}

void BiffReader::loadSheet(xlsSheet& sheet) {
    const auto begin = [&] {
        records.seek(positionOf(*cells.find(sheet)));
        return records.nextRecordIf(Record::Bof);
    };
    if (!begin()) {
        findSheets();
        if (!begin()) throw DamagedData("no sheet where one is listed");
    }
    sheet.pageSetup = xlsPageSetup::ofFile();
    records.skip(sizeof(uint16_t));
    switch (static_cast<Substream>(records.readUInt16())) {
        case Substream::Worksheet:
            BiffSheetReader(*this, sheet);
            break;
        case Substream::Chart:
            sheet.sheetKind = SheetKind::chartSheet;
            sheet.window.showGridLines = false;
            drawings.readChartSheet(sheet);
            // The page settings and the zoom are in the same substream that the drawings have just
            // read, so it is read a second time.
            records.seek(positionOf(*cells.find(sheet)));
            records.nextRecord();
            SheetSettingsReader(*this, sheet).readChartSheet();
            break;
        default:
            hasSkippedContent = true;
            ShowUnsupported(sheet);
    }
    workbook.wasCutOnReading |= records.hasLostRecords();
    // Sheets still to be loaded need the shared strings. After the last one, the swap with an
    // empty vector gives up the storage too.
    if (--unreadSheetCount == 0) HeapVector<RichText>().swap(sharedStrings);
}

}  // namespace kx::xls
