/*
 * Saves a workbook as one BIFF8 stream: the globals, then the sheets in their order. The sheets
 * are written first, to a temporary file, since they fill the strings, links and number formats in
 * SaveState that the globals list. The globals then go to the real stream, the sheets are copied
 * behind them, and the offsets, unknown until then, are filled in. Encryption comes after that,
 * and at last the function of the caller commits or writes the storage.
 */
#include "engine/office/xls_writer/xls_writer.h"

#include <functional>

#include "engine/common/task/task.h"
#include "engine/office/storage/workbook_storage.h"
#include "engine/office/xls/digit_width.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/sheet/chart/object/chart_object.h"
#include "engine/sheet/model/partial_source.h"
#include "engine/sheet/text/locale.h"

namespace kx::xls {

using namespace sheet;

namespace {

constexpr size_t kRecordHeaderSize = 4;

// [MS-XLS] 2.4.345
void WriteWindow(BiffRecordWriter& records, const xlsWorkbookWindow& window) {
    constexpr uint32_t kBothScrollBars = 0x18;
    constexpr VxRect kUsualRect{360, 30, 26115, 11625};
    const VxRect& rect = window.rect.right > window.rect.left ? window.rect : kUsualRect;
    records.beginRecord(Record::Window1)
        .u16(rect.left)
        .u16(rect.top)
        .u16(rect.right - rect.left)
        .u16(rect.bottom - rect.top);
    records.u16(AtBit(0, window.hidden) | kBothScrollBars | AtBit(5, window.showSheetTabs));
    records.u16(window.activeSheet)
        .u16(window.firstVisibleTab)
        .u16(window.countSelected())
        .u16(window.tabRatio);
}

void WriteSharing(BiffRecordWriter& records, const FileSharing& sharing) {
    if (!sharing.recommendsReading && sharing.passwordHash == 0) return;
    records.beginRecord(Record::FileSharing).u16(sharing.recommendsReading).u16(sharing.passwordHash);
    // The author is stored only with a password. Otherwise a length of 0 ends the record, without
    // the byte of flags that writeLongString adds.
    if (sharing.passwordHash == 0)
        records.u16(0);
    else
        records.writeLongString(sharing.author.view());
}

void WriteSettings(BiffRecordWriter& records, const SaveState& save) {
    constexpr size_t kUserNameField = 112;
    constexpr uint16_t kUtf16CodePage = 1200;
    const xlsWorkbook& workbook = save.workbook;
    save.writeKept(records, KeptPlace::interface);
    // The field has a fixed size of 112 bytes: three for the length and flags of an empty string,
    // and 109 spaces.
    records.beginRecord(Record::WriteAccess)
        .writeLongString({})
        .bytes(std::vector<uint8_t>(kUserNameField - 3, ' '));
    WriteSharing(records, workbook.sharing);
    records.beginRecord(Record::CodePage).u16(kUtf16CodePage);
    save.writeKept(records, KeptPlace::program);
    // Where no kept records take this place, the workbook is marked as not protected.
    if (!save.writeKept(records, KeptPlace::protection)) records.beginRecord(Record::WinProtect).u16(false);
    WriteWindow(records, workbook.window);
    save.writeKept(records, KeptPlace::display);
    records.beginRecord(Record::Date1904).u16(workbook.dateSystem == DateSystem::from1904);
    // The record says whether to calculate with full precision, the opposite of the setting.
    records.beginRecord(Record::CalcPrecision).u16(!workbook.calculation.precisionAsDisplayed);
    save.writeKept(records, KeptPlace::refreshing);
}

// [MS-XLS] 2.4.265
void WriteSharedStrings(BiffRecordWriter& records, const SaveState& save) {
    records.beginRecord(Record::Sst).u32(save.stringCells).u32(save.strings.size());
    for (const SharedString& string : save.strings.items()) {
        const std::span<const RichRun> runs = string.richRuns();
        records.richString(string.text.view(), runs.size());
        // A run from character 5 in font 2 becomes 0x00020005. The font has to be the number in
        // the file.
        for (const RichRun& run : runs)
            records.u32(AtBit(0, run.start) | AtBit(16, save.styles.fontNumberOf(run.font)));
        YieldToNextTask();
    }
}

// Returns the positions of the fields for the offsets of the sheets, which must be filled in later.
std::vector<size_t> WriteGlobals(BiffRecordWriter& records, SaveState& save) {
    WriteBof(records, Substream::Globals);
    if (save.workbook.sharing.passwordHash != 0) records.beginRecord(Record::WriteProtect);
    // Readers need this before any enciphered record, so it precedes the settings.
    if (save.protection) records.beginRecord(Record::FilePass).bytes(save.protection->filePass().data());
    WriteSettings(records, save);
    save.styles.write(records);
    save.writeKept(records, KeptPlace::pivotCaches);
    save.writeKept(records, KeptPlace::beforeSheets);

    std::vector<size_t> fields;
    for (const auto& sheet : save.workbook.sheets()) {
        // The offset is the first field after the record header: for a record at 1000 it is at
        // 1004. It stays 0 until SaveWorkbook knows the size of the globals.
        fields.push_back(records.getOutputPosition() + kRecordHeaderSize);
        records.beginRecord(Record::BoundSheet)
            .u32(0)
            .u16(AtBit(0, sheet->visibility) |
                 AtBit(9, chart::xlsChartObject::ofChartSheet(*sheet) != nullptr))
            .writeShortString(sheet->name().view());
    }
    save.writeKept(records, KeptPlace::afterSheets);
    if (!save.writeKept(records, KeptPlace::country))
        records.beginRecord(Record::Country).u16(xlsLocale::localeId).u16(xlsLocale::localeId);
    save.isTruncated |= !save.links.write(records);
    save.writeKept(records, KeptPlace::names);
    if (!save.hasKeptResults) save.writeKept(records, KeptPlace::calculation);
    save.writeKept(records, KeptPlace::headerPictures);
    save.objects.writeDrawingGroup(records);
    WriteSharedStrings(records, save);
    save.writeKept(records, KeptPlace::theme);
    // Without the flush the record could still be in the writer when SaveWorkbook takes the size
    // and copies the sheets to the stream directly.
    records.beginRecord(Record::Eof).flushRecord();
    return fields;
}

}  // namespace

// [MS-XLS] 2.4.21
void WriteBof(BiffRecordWriter& records, Substream kind) {
    constexpr uint16_t kBiff8 = 0x0600, kBuild = 4307, kBuildYear = 1996, kLowestVersion = 6;
    records.beginRecord(Record::Bof)
        .u16(kBiff8)
        .u16(AtBit(0, kind))
        .u16(kBuild)
        .u16(kBuildYear)
        .u32(0)
        .u32(kLowestVersion);
}

// `store` takes the finished file.
static bool SaveWorkbook(xlsWorkbook& workbook,
                         const std::function<void(const SaveState&, WorkbookStorage&)>& store) {
    workbook.recalculateForSave();
    // The file needs a defined name for the range of a filter, which has to exist before the names
    // are written.
    for (const auto& sheet : workbook.sheets()) {
        const std::optional<xlsAutoFilter>& filter = sheet->autoFilterInfo;
        if (filter && filter->hasFilterRange()) defineFilterDatabase(*sheet, filter->filterRange);
    }
    SaveState save(workbook);
    const auto* source = dynamic_cast<const PartialWorkbookSource*>(workbook.source());
    if (source && !source->password.empty()) save.protection.emplace(source->password);

    CFile sheets = CFile::temporary();
    BiffRecordWriter sheetRecords(sheets);
    std::vector<size_t> starts;
    for (const auto& sheet : workbook.sheets()) {
        // Counted from the start of the temporary file; globalsSize is added below.
        starts.push_back(sheetRecords.getOutputPosition());
        BiffSheetWriter(sheetRecords, save, *sheet);
    }
    const size_t sheetsSize = sheetRecords.getOutputPosition();

    WorkbookStorage storage = save.source ? save.source->openStorage() : WorkbookStorage();
    if (source && !save.source) storage.setProperties(source->properties());
    std::shared_ptr<CStream> stream = storage.createStream(u"Workbook");
    // The offsets are filled in by going back in the stream, which has to happen to plain records.
    // With a password they are therefore built in a temporary file, and `enciphered` keeps the
    // real stream for the end.
    const std::shared_ptr<CStream> enciphered = stream;
    if (save.protection) stream = std::make_shared<CFile>(CFile::temporary());
    BiffRecordWriter records(*stream);
    const std::vector<size_t> fields = WriteGlobals(records, save);
    const size_t globalsSize = records.getOutputPosition();
    sheets.seek(0);
    stream->copyFrom(sheets, sheetsSize);
    // Both lists follow the order of the sheets. With globals of 9,000 bytes, a sheet at 2,500 in
    // the temporary file gets the offset 11,500.
    for (size_t index = 0; index < fields.size(); ++index) {
        stream->seek(fields[index]);
        *stream << static_cast<uint32_t>(globalsSize + starts[index]);
    }
    if (save.protection) save.protection->encryptRecords(*stream, *enciphered);
    if (workbook.digitWidth || workbook.origin() == xlsWorkbook::Origin::xlsx)
        *storage.createStream(kDigitWidthStream) << static_cast<uint8_t>(
            std::min<int32_t>(xlsCharMetrics::ofFile(workbook).digitWidth, UINT8_MAX));
    store(save, storage);
    return !save.isTruncated && save.styles.holdsAllFormats();
}

static void RefuseLoss(const SaveState& save) {
    if (save.source && save.source->hasLoss())
        throw EngineError(kErrorCannotWriteFile, "the file holds content that cannot be taken over");
}

// Refuses loss only where the target is the workbook's own file, since the content would then be
// gone for good; any other target leaves the original in place. The check comes before commit,
// while the old file is still untouched.
bool XlsFileSave(xlsWorkbook& workbook, const Utf8Text& target) {
    return SaveWorkbook(workbook, [&](const SaveState& save, WorkbookStorage& storage) {
        if (IsFileOf(workbook, target)) RefuseLoss(save);
        storage.commit(target);
    });
}

// Here the stream takes the place of the workbook's own file, so loss is refused in every case.
bool XlsFileWrite(xlsWorkbook& workbook, CStream& target) {
    return SaveWorkbook(workbook, [&](const SaveState& save, WorkbookStorage& storage) {
        RefuseLoss(save);
        storage.write(target);
    });
}

}  // namespace kx::xls
