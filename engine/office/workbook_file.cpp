/*
 * Opens a workbook by matching the first eight bytes of the stream against known signatures and
 * passing the stream to the reader for that kind. Compound files, ZIP packages and bare BIFF
 * streams are tested first, because whatever is left is taken for text and pasted into the first
 * sheet of a new workbook. The overload with a path opens the file, calls the one for streams and
 * then names the workbook after the path.
 */
#include "engine/office/workbook_file.h"

#include "engine/common/stream/file.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"
#include "engine/html/table/table_text.h"
#include "engine/html/text/ascii.h"
#include "engine/office/crypto/package_decryptor.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/xls/xls_reader.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/sheet/edit/pasted_text.h"

namespace kx {

using sheet::xlsWorkbook;

namespace {

// Also the number of leading characters that OpenText searches for control characters.
constexpr size_t kShortestFile = 5;

std::unique_ptr<xlsWorkbook> OpenCompoundWorkbook(std::shared_ptr<CStream> file) {
    CompoundFile storage(file);
    // The order matters: if a file has both streams, "Workbook" is the one that is read.
    for (std::u16string_view name : {u"Workbook", u"Book"}) {
        if (std::unique_ptr<CStream> stream = storage.openStream(name))
            return xls::ReadXlsWorkbook(std::move(stream), std::move(file));
    }
    // A protected XLSX file is a compound file as well, with the encrypted package as one of its
    // streams.
    if (!storage.openStream(u"EncryptedPackage")) throw DamagedData("no workbook in the compound file");
    return xlsx::ReadXlsxWorkbook(DecryptPackage(storage));
}

// The BOF record of a workbook: some programs store the stream without a compound file around it.
bool IsWorkbookStream(std::string_view start) {
    constexpr size_t kBofSize = 8, kLaterBofSize = 16;
    ByteReader record(AsBytes(start));
    // The four fields read here, number, size, version and kind of substream, take 8 bytes
    // together, which is just what WorkbookOpen supplies.
    if (record.left() < kBofSize || record.u16() != static_cast<uint16_t>(xls::Record::Bof)) return false;
    const uint16_t size = record.u16();
    record.skip(sizeof(uint16_t));
    return (size == kBofSize || size == kLaterBofSize) &&
           record.u16() == static_cast<uint16_t>(xls::Substream::Globals);
}

// The BOF record of a worksheet in BIFF2, BIFF3 or BIFF4.
bool IsOldWorksheet(std::string_view start) {
    using namespace std::literals;
    // Number and size of the record, low byte first: 09 02 06 00 is record 0x0209 with 6 bytes.
    // The sv suffix keeps the zero bytes, at which a plain literal would end.
    bool isBof = start.starts_with("\x09\x00\x04\x00"sv) || start.starts_with("\x09\x02\x06\x00"sv) ||
                 start.starts_with("\x09\x04\x06\x00"sv);
    // The kind of substream follows the number, the size and the version, two bytes each, so its
    // low byte is at 6.
    return isBof && start.size() > 6 && start[6] == static_cast<char>(xls::Substream::Worksheet);
}

std::u16string DecodeText(std::string_view bytes) {
    // The byte order mark is cut off in both cases, so that it does not end up in the first cell.
    if (bytes.starts_with("\xFF\xFE")) return MultiByteToWide(kCodePageUtf16LittleEndian, bytes.substr(2));
    return DecodeUtf8OrCodePage(bytes.starts_with("\xEF\xBB\xBF") ? bytes.substr(3) : bytes);
}

std::unique_ptr<xlsWorkbook> OpenText(CStream& file) {
    HeapBlock bytes = file.readRest();
    std::u16string text = DecodeText(AsText(bytes.span()));
    auto isControl = [](char16_t unit) { return unit < ' ' && unit != '\t' && unit != '\n' && unit != '\r'; };
    // Control characters are looked for only at the start, but a NUL anywhere in the text rules it
    // out.
    if (std::ranges::any_of(text.substr(0, kShortestFile), isControl) || text.find(u'\0') != text.npos)
        throw DamagedData("neither a workbook nor text");
    // Programs export web pages and XML files under the name of a workbook.
    if (const size_t first = text.find_first_not_of(u" \t\r\n\uFEFF");
        first != text.npos && text[first] == '<') {
        // Markup is accepted only with at least one table cell in it; other XML would otherwise
        // land in the sheet as raw tags.
        if (html::FindNoCase(AsText(bytes.span()), "<td") == std::string_view::npos)
            throw EngineError(kErrorUnknownFileKind, "markup in place of a workbook");
        text = html::ReadTableText(AsText(bytes.span()));
    }

    auto workbook = std::make_unique<xlsWorkbook>();
    workbook->setupDefaults();
    if (!pasteText(*workbook->getSheet(0), text, {}, false))
        throw UnsupportedFile("more text than a sheet holds");
    return workbook;
}

}  // namespace

std::unique_ptr<xlsWorkbook> WorkbookOpen(std::shared_ptr<CStream> file) {
    uint8_t bytes[8];
    size_t size = file->read(bytes, sizeof bytes);
    std::string_view start(reinterpret_cast<const char*>(bytes), size);
    // The readers start at the current position, so the bytes used for the test have to be given
    // back.
    file->seek(0);
    if (size < kShortestFile) throw DamagedData("too short for a workbook");
    if (IsCompoundSignature({bytes, size})) return OpenCompoundWorkbook(std::move(file));
    if (start.starts_with("PK\x03\x04"))
        return xlsx::ReadXlsxWorkbook(std::make_unique<OpcPackage>(std::move(file)));
    if (IsWorkbookStream(start)) return xls::ReadXlsWorkbook(std::move(file));
    if (IsOldWorksheet(start)) throw EngineError(kErrorOldWorkbook, "a worksheet from before BIFF5");
    return OpenText(*file);
}

std::unique_ptr<xlsWorkbook> WorkbookOpen(const Utf8Text& path) {
    auto file = std::make_shared<CFile>(path, FileMode::read);
    // Taken before the move below, which leaves `file` empty.
    RefString name = Utf8ToRefString(file->getPath());
    std::unique_ptr<xlsWorkbook> workbook = WorkbookOpen(std::move(file));
    workbook->setName(name);
    return workbook;
}

}  // namespace kx
