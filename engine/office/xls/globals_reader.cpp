// The first substream of a workbook ([MS-XLS] 2.1.7.20.3).
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/code_page.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/xls/digit_width.h"
#include "engine/office/xls/formula_decoder.h"
#include "engine/office/xls/style_records.h"
#include "engine/office/xls/xls_reader.h"

namespace kx::xls {

using namespace sheet;

namespace {

// After this many records or strings, step reports progress and lets other tasks run.
constexpr size_t kRecordsPerStep = 100;
constexpr size_t kStringsPerStep = 1000;

// Four stored numbers are replaced: 0x8000 becomes 10000, and 0x8001, 367 and 1200 become the
// Western page. UTF-16 in particular could not decode text of single bytes. Others, such as 1251,
// pass unchanged.
int CodePageOf(uint16_t code) {
    constexpr uint16_t kAppleRoman = 0x8000, kOldWestern = 0x8001, kAscii = 367, kUtf16 = 1200;
    constexpr int kCodePageMacRoman = 10000;
    if (code == kAppleRoman) return kCodePageMacRoman;
    return code == kOldWestern || code == kAscii || code == kUtf16 ? kCodePageWestern : code;
}

BiffVersion ReadVersion(CStream& stream) {
    // The stream is only borrowed, since the caller still has to hand it to the BiffReader. BIFF8
    // is assumed until the version is known.
    BiffRecordStream records(Borrowed(stream), BiffVersion::biff8);
    if (!records.nextRecordIf(Record::Bof)) throw DamagedData("no workbook stream");
    // The version is in the upper byte: 0x0600 gives 6 and 0x0500 gives 5.
    uint32_t version = Bits(records.readUInt16(), 8, 8);
    bool isGlobals = static_cast<Substream>(records.readUInt16()) == Substream::Globals;
    if (!isGlobals || (version != 5 && version != 6)) throw UnsupportedFile("unknown version of XLS");
    return version == 5 ? BiffVersion::biff5 : BiffVersion::biff8;
}

// Reads the globals in two stages. The loop in run stores what the records hold up to the end of
// the substream; finish then decodes the formulas of the names and completes the workbook.
// DamagedData from one record costs the rest of that record, while a missing end stops the reading
// with an exception.
class BiffWorkbookReader {
public:
    explicit BiffWorkbookReader(BiffReader& file)
        : m_file(file), m_records(file.records), m_workbook(file.workbook) {}

    void run() {
        // Steps onto the opening record, which ReadVersion has already checked. Left to the loop,
        // it would look like a nested substream to readRecord, which would skip the globals.
        m_records.nextRecord();
        for (size_t count = 1; advance(); ++count) {
            // Outside the try, so that DamagedData from here would end the reading instead of
            // being passed over as one bad record.
            if (m_records.id() == Record::FilePass) m_file.password = m_records.xlsPasswordOpen();
            try {
                readRecord();
            } catch (const DamagedData&) {
                // Damage to the shared texts or to the list of sheets loses content of the
                // workbook, so it is remembered there. Damage to other records is passed over
                // silently.
                m_workbook.wasCutOnReading |=
                    m_records.id() == Record::Sst || m_records.id() == Record::BoundSheet;
            }
            if (count % kRecordsPerStep == 0) step();
        }
        m_workbook.wasCutOnReading |= m_records.hasLostRecords();
        finish();
    }

private:
    // Formulas are read at the end, since they may refer to names and sheets that are listed later.
    struct PendingName {
        // Refers to the name in the workbook, which must therefore keep its place while more names
        // are appended.
        xlsDefinedName& name;
        uint16_t sheetNumber = 0;
        uint16_t tokenLength = 0;
        // The tokens and, behind the first tokenLength bytes, the data of array constants.
        std::vector<uint8_t> formula;
    };

    static void step() {
        ProgressTick();
        YieldToNextTask();
    }

    // Returns false at the end of the globals.
    bool advance() {
        if (!m_records.nextRecord()) throw DamagedData("the workbook ends before its sheets");
        return m_records.id() != Record::Eof;
    }

    void readRecord() {
        // The link table and the calculation settings are offered the record first; the switch
        // sees what neither of them takes.
        if (m_file.links.readRecord(m_records) || ReadCalculationRecord(m_records, m_workbook.calculation))
            return;
        switch (m_records.id()) {
            case Record::Bof:
                // A nested substream has an Eof of its own, which advance would take for the end
                // of the globals.
                m_records.skipSubstream();
                break;
            case Record::CodePage:
                m_records.setCodePage(CodePageOf(m_records.readUInt16()));
                break;
            case Record::Date1904:
                m_workbook.dateSystem = m_records.readFlag() ? DateSystem::from1904 : DateSystem::from1900;
                break;
            case Record::FileSharing:
                m_workbook.sharing.recommendsReading = m_records.readFlag();
                m_workbook.sharing.passwordHash = m_records.readUInt16();
                if (m_workbook.sharing.passwordHash != 0 && m_records.isBiff8())
                    m_workbook.sharing.author = m_records.readLongString();
                break;
            case Record::ObProj:
                m_file.hasSkippedContent |= !m_records.isBiff8();
                m_file.hasContentOfItsFormat = true;
                break;
            case Record::ObNoMacros:  // the project before it is empty
                m_file.hasContentOfItsFormat = false;
                break;
            case Record::Window1:
                readWindow();
                break;
            case Record::Font:
                ReadFont(m_records, m_workbook);
                break;
            case Record::Format:
                ReadNumberFormat(m_records, m_workbook);
                break;
            case Record::Xf:
                ReadXf(m_records, m_workbook);
                break;
            case Record::Palette:
                ReadPalette(m_records, m_workbook.palette);
                break;
            case Record::BoundSheet:
                readSheetEntry();
                break;
            case Record::MsoDrawingGroup:
                m_file.drawings.readDrawingGroup();
                break;
            case Record::Sst:
                readSharedStrings();
                break;
            case Record::Lbl:
                readName();
                break;
            default:
                break;
        }
    }

    void readWindow() {
        xlsWorkbookWindow& window = m_workbook.window;
        VxPoint origin{m_records.readInt16(), m_records.readInt16()};
        // The file stores a size, the rectangle its far corner: left 100 and width 500 give right
        // 600. Inside braces the reads happen in the order of the fields.
        window.rect = {origin.x, origin.y, origin.x + m_records.readUInt16(),
                       origin.y + m_records.readUInt16()};
        uint16_t options = m_records.readUInt16();
        window.hidden = Bit(options, 0);
        window.showSheetTabs = Bit(options, 5);
        // This number counts the sheets of the file, including those that are skipped, so finish
        // translates it with sheetAt.
        m_activeSheet = m_records.readUInt16();
        window.firstVisibleTab = m_records.readUInt16();
        m_records.skip(sizeof(uint16_t));  // how many tabs are selected
        window.tabRatio = m_records.readUInt16();
    }

    // Some writers store UTF-16 and call it single bytes. The second of these is then the upper half of a
    // letter.
    RefString readSheetName() {
        const RefString read = m_records.readShortString();
        const std::u16string_view units = read.view();
        // A name is taken as read if its length is odd or zero, or if its second unit is no
        // control character. The first two tests also ensure that units[1] exists.
        if (units.size() % 2 != 0 || units.empty() || units[1] >= ' ') return read;
        xlsStringBuffer name;
        // Joins pairs with the low byte first: 0x41 0x00 0x42 0x00 gives "AB", and 0x10 0x04 gives
        // the single letter 0x0410.
        for (size_t i = 0; i + 1 < units.size(); i += 2)
            name += static_cast<char16_t>(units[i] | units[i + 1] << 8);
        return RefString(name);
    }

    void readSheetEntry() {
        constexpr uint8_t kMacroSheet = 1, kChartSheet = 2, kModule = 6;
        size_t position = m_records.readUInt32();
        uint32_t visibility = Bits(m_records.readByte(), 0, 2);
        uint8_t kind = m_records.readByte();
        // Macro sheets and modules also get a position here and an empty entry in cells, so both
        // lists keep the numbering of the file.
        m_file.sheetPositions.push_back(position);
        if (kind == kMacroSheet || kind == kModule) {
            m_file.hasSkippedContent = true;
            m_file.cells.addSheet({});
            return;
        }

        xlsSheet& sheet = m_workbook.addSheet();
        SourceSheet& source = m_file.cells.addSheet({.sheet = &sheet});
        ++m_file.unreadSheetCount;
        sheet.isLoaded = false;
        // Two bits can also hold 3, which is limited to veryHidden.
        sheet.visibility = std::min(static_cast<SheetVisibility>(visibility), SheetVisibility::veryHidden);
        if (kind == kChartSheet) sheet.sheetKind = SheetKind::chartSheet;
        if (RefString name = readSheetName(); !name.isEmpty()) sheet.setName(name);
        // Read back from the sheet, since that keeps the name it got from addSheet when the record
        // has an empty one.
        source.name = sheet.name();
    }

    // Some writers store a wrong count, so the table is read up to the end of the records.
    void readSharedStrings() {
        m_records.skip(2 * sizeof(uint32_t));
        while (m_records.hasMore()) {
            m_file.sharedStrings.push_back(m_records.readUnicodeString(m_records.readUInt16()));
            // The whole table is a single record to the loop in run, so it has to pause by itself.
            if (m_file.sharedStrings.size() % kStringsPerStep == 0) step();
        }
    }

    void readName() {
        // Appended before any field is read, so that a damaged record still takes up its number.
        // Formulas refer to names by number.
        PendingName& pending = m_names.emplace_back(PendingName{m_workbook.appendName()});
        uint16_t options = m_records.readUInt16();
        pending.name.options = {Bit(options, 0), Bit(options, 1), Bit(options, 2),
                                Bit(options, 3), Bit(options, 4), static_cast<uint8_t>(Bits(options, 6, 6))};
        m_records.skip(1);  // the key of a macro
        uint8_t length = m_records.readByte();
        pending.tokenLength = m_records.readUInt16();
        m_records.skip(sizeof(uint16_t));
        pending.sheetNumber = m_records.readUInt16();
        m_records.skip(4);  // the lengths of texts behind the formula
        RefString text = m_records.readString(length);
        // A built-in name is stored as one character, whose value is its code.
        if (Bit(options, 5) && length == 1)
            pending.name.setBuiltInCode(static_cast<uint8_t>(text.at(0)));
        else
            pending.name.setNameText(text);
        pending.formula = m_records.readRest();
    }

    void finish() {
        for (PendingName& pending : m_names) {
            // The file numbers sheets from 1, and 0 marks a name of the whole workbook, for which
            // sheetAt gets -1 and has to return null. With a macro sheet in front, sheet 2 of the
            // file is at index 0 in the workbook, and the name gets 1.
            xlsSheet* sheet = m_file.links.sheetAt(pending.sheetNumber - 1);
            if (pending.sheetNumber != 0)
                pending.name.setSheet(sheet ? sheet->index() + 1 : xlsDefinedName::kDeletedSheet);
            // Its sheet does not exist in the workbook, so the name stays without a formula.
            if (pending.name.getSheet() == xlsDefinedName::kDeletedSheet) continue;
            const FormulaOwner owner{
                .kind = FormulaOwner::Kind::name,
                .home = sheet ? &m_workbook.getFormulaEngine().findOrAddExternSheet(*sheet) : nullptr};
            pending.name.setFormula(
                DecodeFormula(pending.formula, pending.tokenLength, owner, m_file.links, m_records));
        }
        m_file.drawings.finishGlobals();
        m_file.formatCount = m_workbook.formats.size();
        // Null if the active sheet was not kept or the number is out of range; the first sheet is
        // then made active.
        const xlsSheet* active = m_file.links.sheetAt(m_activeSheet);
        m_workbook.finishReading(active ? active->index() : 0);
        m_file.metrics = xlsCharMetrics::ofFile(m_workbook);
    }

    BiffReader& m_file;
    BiffRecordStream& m_records;
    xlsWorkbook& m_workbook;
    std::vector<PendingName> m_names;
    int32_t m_activeSheet = 0;
};

}  // namespace

// Returns false for a record of another kind without reading from it, so the caller can go on with
// its own cases.
bool ReadCalculationRecord(BiffRecordStream& records, CalculationSettings& settings) {
    switch (records.id()) {
        case Record::CalcCount:
            settings.iterationCount = records.readUInt16();
            break;
        case Record::CalcMode:
            settings.automatic = records.readFlag();
            break;
        case Record::CalcPrecision:
            // The record says whether full precision is used, the setting the opposite.
            settings.precisionAsDisplayed = !records.readFlag();
            break;
        case Record::CalcDelta:
            settings.maxChange = records.readDouble();
            break;
        case Record::CalcIter:
            settings.iterate = records.readFlag();
            break;
        case Record::CalcSaveRecalc:
            settings.beforeSave = records.readFlag();
            break;
        default:
            return false;
    }
    return true;
}

DocumentProperties BiffReader::properties() const {
    return file ? ReadSummaryStreams(CompoundFile(file)) : DocumentProperties();
}

static std::optional<int32_t> ReadDigitWidth(const std::shared_ptr<CStream>& file) {
    // The width is the first byte of the stream. Without a file or a stream, or with an empty
    // stream or a zero, there is no value.
    const auto stream = file ? CompoundFile(file).openStream(kDigitWidthStream) : nullptr;
    uint8_t pixels = 0;
    return stream && stream->read(&pixels, 1) == 1 && pixels > 0 ? std::optional<int32_t>(pixels)
                                                                 : std::nullopt;
}

// Those of other programs; on the sheet they are pictures.
static bool HasEmbeddedFiles(const std::shared_ptr<CStream>& file) {
    return file && std::ranges::any_of(CompoundFile(file).entries(), [](const CompoundDirEntry& entry) {
               return entry.kind != CompoundDirEntry::Kind::stream && entry.name.starts_with(u"MBD");
           });
}

std::unique_ptr<xlsWorkbook> ReadXlsWorkbook(std::shared_ptr<CStream> stream, std::shared_ptr<CStream> file) {
    auto workbook = std::make_unique<xlsWorkbook>();
    BiffVersion version = ReadVersion(*stream);
    auto source = std::make_unique<BiffReader>(*workbook, std::move(stream), version);
    source->file = std::move(file);
    // Stored before run, so that the workbook already has it when finish calls
    // xlsCharMetrics::ofFile.
    workbook->digitWidth = ReadDigitWidth(source->file);
    BiffWorkbookReader(*source).run();
    // This must come after run, where an ObNoMacros record sets the flag to false and would undo
    // it.
    source->hasContentOfItsFormat |= HasEmbeddedFiles(source->file);
    // The reader was built on *workbook and now belongs to it. Returning the pointer does not move
    // the workbook, so the reader's reference stays valid.
    workbook->setSource(std::move(source));
    return workbook;
}

}  // namespace kx::xls
