/*
 * Collects the books, sheet ranges and names that formulas refer to, and turns them into the link
 * records of the workbook. The constructor registers the usable names of the workbook first, so
 * they get the lowest numbers in their own order. While formulas are encoded, indexOf and numberOf
 * hand out further numbers. At the end write() encodes the definitions of the names, which can
 * still add entries, and only then writes books, sheet ranges and names in the order of their
 * numbers. m_isWhole gathers along the way whether a definition was lost.
 */
#include "engine/office/xls_writer/link_writer.h"

#include "engine/office/xls/extern_name.h"
#include "engine/office/xls/link_table.h"
#include "engine/office/xls_writer/formula_encoder.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/model/workbook.h"

namespace kx::xls {

using namespace sheet;

namespace {

// [MS-XLS] 2.5.277 VirtualPath
std::u16string EncodeVirtualPath(std::u16string_view path) {
    // False beyond the end, so the tests below can look at index 1 or 2 of a short path.
    const auto separatesAt = [&](size_t index) {
        return index < path.size() && (path[index] == '/' || path[index] == '\\');
    };
    // A DDE link has this code between the program and its topic, and is not a path.
    if (path.find(kFolder) != path.npos) return std::u16string(path);
    // This prefix must go before the search for "://", or a local file would be taken for a web
    // address.
    if (path.starts_with(u"file:///")) path.remove_prefix(std::u16string_view(u"file:///").size());
    std::u16string encoded(1, kVolume);
    // A web address is kept as it is, after a mark and its length in a single unit.
    if (path.find(u"://") != path.npos)
        return encoded.append({kLongVolume, static_cast<char16_t>(path.size())}).append(path);

    // A path on a server, \\srv\share, begins with kVolume and '@', one with a single separator
    // with kRoot, and one with a drive with kVolume and its letter. So C:\dir\b.xls becomes
    // kVolume, kVolume, C, dir, kFolder, b.xls; the first kVolume opens each encoded path.
    if (separatesAt(0)) {
        encoded += separatesAt(1) ? std::u16string{kVolume, '@'} : std::u16string(1, kRoot);
        path.remove_prefix(separatesAt(1) ? 2 : 1);
    } else if (path.size() > 1 && path[1] == ':') {
        encoded += {kVolume, path[0]};
        path.remove_prefix(separatesAt(2) ? 3 : 2);
    }
    while (!path.empty()) {
        const bool goesUp = path.starts_with(u"..") && separatesAt(2);
        encoded += goesUp ? char16_t{kParent} : separatesAt(0) ? char16_t{kFolder} : path.front();
        path.remove_prefix(goesUp ? 3 : 1);
    }
    return encoded;
}

// As the XLS or XLSX file has it; empty if it is not known.
std::vector<uint8_t> DefinitionOf(const xlsExternName& name, const xlsExternBook& book,
                                  const xlsWorkbook& workbook) {
    // The definition stored with the name wins. Otherwise the first external reference to the same
    // book that has the name, in any case, supplies a text to encode.
    if (!name.definition.empty()) return name.definition;
    for (const XlsxExternalReference& link : workbook.externalReferences) {
        const auto known = std::ranges::find_if(link.names, [&](const XlsxExternalReference::Name& each) {
            return link.book == &book && equalsIgnoreCase(each.text.view(), name.name.view());
        });
        if (known != link.names.end()) return DefinitionOfExternName(known->refersTo.view(), book);
    }
    return {};
}

// [MS-XLS] 2.4.105
void WriteExternName(BiffRecordWriter& records, const xlsExternName& name,
                     std::span<const uint8_t> definition) {
    constexpr uint16_t kDataLinkFlags = 0x7FFE;  // of DDE and OLE links, whose item may have no value
    records.beginRecord(Record::ExternName).u16(name.flags).u32(0);
    records.writeShortString((name.addInFunction ? name.name.toUpper() : name.name).view());
    // An ordinary name without a known definition gets a formula of 2 bytes, the error token and
    // the code of #REF!.
    if (definition.empty() && !(name.flags & kDataLinkFlags))
        records.u16(2).u8(static_cast<uint8_t>(Ptg::Error)).u8(biffErrorCode(CellError::Ref));
    else
        records.bytes(definition);
}

// [MS-XLS] 2.4.352 XCT, and a 2.4.65 CRN for each cell.
void WriteCachedSheet(BiffRecordWriter& records, int32_t index,
                      const xlsExternBook::xlsExternCacheSheet& cells) {
    const auto fits = [](const auto& cell) { return cell.first.second <= kLastBiffColumn; };
    // The count has to match the number of Crn records that follow, so the loop below counts down
    // the same value. Cells beyond the last column are skipped before the countdown and use up
    // none of it.
    int64_t count = std::min<int64_t>(std::ranges::count_if(cells, fits), INT16_MAX);
    records.beginRecord(Record::Xct).u16(count).u16(index);
    for (const auto& cell : cells) {
        if (!fits(cell)) continue;
        if (count-- == 0) return;
        ByteWriter value;
        PutSerializedValue(value, cell.second);
        const auto [row, column] = cell.first;
        // The column appears twice because the record holds a run of cells, from its last column
        // to its first, and each run here is a single cell.
        records.beginRecord(Record::Crn).u8(column).u8(column).u16(row).bytes(value.data());
    }
}

// [MS-XLS] 2.4.150
void WriteName(BiffRecordWriter& records, const xlsDefinedName& name, const EncodedFormula& formula) {
    const xlsDefinedName::Options& options = name.options;
    // The length is stored in one byte, which is why the text is cut. A built-in name is a single
    // character, its code.
    const RefString text =
        name.builtInCode() ? RefString(char16_t{*name.builtInCode()}) : name.getNameText().left(UINT8_MAX);
    const bool isLater =
        IsNameOfLaterFunction(text.view());  // XLSX files do not mark these names as functions
    records.beginRecord(Record::Lbl)
        .u16(AtBit(0, options.hidden) | AtBit(1, options.function || isLater) | AtBit(2, options.command) |
             AtBit(3, options.macro || isLater) | AtBit(4, options.complex) |
             AtBit(5, name.builtInCode().has_value()) | AtBit(6, options.functionGroup));
    // The size counts the tokens alone; the values of the array constants follow them uncounted.
    records.u8(0).u8(text.length()).u16(formula.tokens.size()).u16(0).u16(name.getSheet()).u32(0);
    records.writeStringBody(text.view()).bytes(formula.tokens.data()).bytes(formula.arrays.data());
}

}  // namespace

LinkWriter::LinkWriter(xlsWorkbook& workbook) : m_workbook(workbook) {
    for (int32_t index = 0; index < workbook.getNameCount(); ++index) {
        const xlsDefinedName& name = *workbook.getName(index);
        // Names of a sheet beyond the last one are left out without counting as a loss.
        if (name.getSheet() > workbook.sheetCount()) continue;
        if (name.isUsable())
            numberOf(name);
        else
            m_isWhole &= name.formulaText.isEmpty();
    }
}

int32_t LinkWriter::indexOf(const xlsExternSheet& sheets) {
    // The book must be registered here: write() puts out the books before it looks up their
    // numbers for the sheet ranges, so a book first met there would have no record.
    m_books.numberOf(sheets.book);
    return m_sheets.numberOf(&sheets);
}

int32_t LinkWriter::indexOfWorkbook() {
    constexpr int32_t kLevel = xlsExternSheet::kBookLevel;
    xlsFormulaEngine& engine = m_workbook.getFormulaEngine();
    return indexOf(engine.findOrAddExternSheet(engine.findOrAddSupBook(m_workbook), kLevel, kLevel));
}

// A name of the workbook takes precedence. Otherwise a hidden macro function defined as #NAME? is
// made once for each name, regardless of case. It lives in a std::map, whose elements do not move,
// so the pointers kept in m_names stay valid.
xlsDefinedName* LinkWriter::nameOfFunction(std::u16string_view function) {
    const RefString text = NameOfFunction(function);
    if (!xlsDefinedName::isValidNameText(text.view())) return nullptr;
    if (xlsDefinedName* own = m_workbook.findName(text.view(), nullptr)) return own;
    const auto [entry, isNew] = m_functions.try_emplace(std::u16string(text.toUpper().view()), m_workbook);
    xlsDefinedName& name = entry->second;
    if (isNew) {
        name.setNameText(text);
        name.setDefinition(ErrorText(CellError::Name));
        name.options = {.hidden = true, .function = true, .macro = true};
    }
    return &name;
}

bool LinkWriter::write(BiffRecordWriter& records) {
    // Definitions may use further sheets and names.
    std::vector<EncodedFormula> definitions;
    // The size is read anew each time, since encodeFormula can append names through this object;
    // these are then encoded as well.
    while (std::ssize(definitions) < m_names.size()) {
        const xlsDefinedName& name = *m_names.items()[definitions.size()];
        std::optional<EncodedFormula> encoded =
            name.getFormula() ? encodeFormula(*name.getFormula(), {}, *this) : std::nullopt;
        m_isWhole &= encoded || (!name.getFormula() && name.formulaText.isEmpty());
        // A definition that could not be encoded still takes its place as an empty one, or the
        // numbers of the names after it would shift.
        definitions.push_back(std::move(encoded).value_or(EncodedFormula()));
    }

    for (const xlsExternBook* book : m_books.items()) writeBook(records, *book);
    if (m_sheets.size() > 0) {
        records.beginRecord(Record::ExternSheet).u16(m_sheets.size());
        for (const xlsExternSheet* sheets : m_sheets.items())
            records.u16(m_books.numberOf(sheets->book)).u16(sheets->firstSheet).u16(sheets->lastSheet);
    }
    for (size_t index = 0; index < definitions.size(); ++index)
        WriteName(records, *m_names.items()[index], definitions[index]);
    return m_isWhole;
}

// [MS-XLS] 2.4.271
void LinkWriter::writeBook(BiffRecordWriter& records, const xlsExternBook& book) {
    records.beginRecord(Record::SupBook);
    if (book.kind() == xlsExternBook::Kind::AddIns) {
        records.u16(1).u16(kAddInMark);
    } else if (book.workbook() == &m_workbook) {
        records.u16(book.sheetCount()).u16(kOwnWorkbookMark);
    } else {
        records.u16(book.sheetCount()).writeLongString(EncodeVirtualPath(book.fileName().view()));
        for (int32_t index = 0; index < book.sheetCount(); ++index)
            records.writeLongString(book.sheetNameAt(index).view());
    }
    // These records do not say which book they belong to, so they must directly follow its SupBook
    // record, in the order of their numbers.
    for (const xlsExternName* name : m_externNames[&book].items())
        WriteExternName(records, *name, DefinitionOf(*name, book, m_workbook));
    for (const auto& [index, cells] : book.cachedSheets()) WriteCachedSheet(records, index, cells);
}

}  // namespace kx::xls
