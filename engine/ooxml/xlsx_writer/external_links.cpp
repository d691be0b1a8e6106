// ECMA-376 18.14: the other workbooks that formulas refer to, with the values that were last seen there, and
// the data of other programs.
#include "engine/common/text/utf8.h"
#include "engine/office/xls/extern_name.h"
#include "engine/office/xls/record_ids.h"
#include "engine/ooxml/xlsx_writer/save_state.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/ooxml/xlsx_writer/values.h"
#include "engine/sheet/formula/extern_book.h"

namespace kx::xlsx::writer {

using namespace sheet;

namespace {

// Brings a book from the XLS model into the form of a link read from XLSX, so that one function
// can write both.
XlsxExternalReference linkTo(const xlsExternBook& book) {
    XlsxExternalReference link{book.fileName()};
    if (link.targetPath.at(1) == ':' || link.targetPath.startsWith("\\\\"))
        link.targetPath.prepend("file:///");
    for (int32_t index = 0; index < book.sheetCount(); ++index)
        link.sheets.push_back({book.sheetNameAt(index)});
    for (const auto& [index, cache] : book.cachedSheets()) {
        // Only sheetCount entries were added above, so a cached sheet with a higher index would
        // reach past the end of link.sheets.
        if (index >= book.sheetCount()) continue;
        for (const auto& [cell, value] : cache) link.sheets[index].values[{cell.first, cell.second}] = value;
    }
    for (const xlsExternName& name : book.externNames())
        link.names.push_back({name.name, xls::TextOfExternName(name.definition, book)});
    return link;
}

// Opens a row element whenever the row changes, which relies on the map sorting its cells by row
// first; otherwise a row would appear twice. An empty value still opens its row but adds no cell.
void writeValues(XmlElementNode& sheetData, const std::map<CellPosition, xlsOperand>& values) {
    XmlElementNode* row = nullptr;
    int32_t rowIndex = -1;
    for (const auto& [cell, value] : values) {
        // The exchange stores the new row and compares the old one in a single step. The initial
        // -1 equals no row, so the first cell opens one. Row 4 is written as r="5".
        if (std::exchange(rowIndex, cell.row) != cell.row)
            row = &sheetData.addChildElement("row").addIntAttribute("r", cell.row + 1);
        if (!row || value.isEmpty()) continue;
        const ValueText text = ValueTextOf(value);
        XmlElementNode& element = row->addChildElement("cell").addAttribute("r", CellText(cell));
        if (!text.type.empty()) element.addAttribute("t", text.type);
        XmlElementNode& content = element.addChildElement("v").addText(text.content);
        if (MustKeepSpaces(text.content)) content.addAttribute("xml:space", "preserve");
    }
}

// The order of names, defined names and data is that of the schema, and an empty list is left out
// with its element.
void writeExternalLink(XmlElementNode& element, const XlsxExternalReference& link) {
    if (!link.sheets.empty()) {
        XmlElementNode& list = element.addChildElement("sheetNames");
        for (const auto& sheet : link.sheets)
            list.addChildElement("sheetName").addAttribute("val", EscapedText(sheet.name));
    }
    if (!link.names.empty()) {
        XmlElementNode& list = element.addChildElement("definedNames");
        for (const auto& [text, refersTo, sheet] : link.names) {
            XmlElementNode& name =
                list.addChildElement("definedName").addAttribute("name", EscapedText(text));
            if (!refersTo.isEmpty()) name.addAttribute("refersTo", EscapedText(refersTo));
            if (sheet) name.addIntAttribute("sheetId", *sheet);
        }
    }
    if (link.sheets.empty()) return;
    XmlElementNode& dataSet = element.addChildElement("sheetDataSet");
    // The sheetId is the position in sheetNames, so both loops must go through the same list. A
    // sheet without values still gets its element.
    for (int32_t index = 0; const auto& sheet : link.sheets)
        writeValues(dataSet.addChildElement("sheetData").addIntAttribute("sheetId", index++), sheet.values);
}

// XLS files keep such a link as a workbook called "program<3>document", whose names are the items.
std::optional<std::pair<RefString, RefString>> programAndDocumentOf(const xlsExternBook& book) {
    constexpr char16_t kSeparator = 3;
    const RefString link = book.fileName();
    const size_t end = link.view().find(kSeparator);
    // No separator means an ordinary workbook, which the caller writes as an external book. The
    // split is at the first separator, so a later one stays in the document's name.
    if (end == std::u16string_view::npos) return std::nullopt;
    return std::pair(RefString(link.view().substr(0, end)), RefString(link.view().substr(end + 1)));
}

// The flags are those of [MS-XLS] 2.4.106 ExternName.
void writeDdeItems(XmlElementNode& link, const xlsExternBook& book) {
    if (book.externNames().empty()) return;
    XmlElementNode& list = link.addChildElement("ddeItems");
    for (const xlsExternName& item : book.externNames()) {
        XmlElementNode& element =
            list.addChildElement("ddeItem").addAttribute("name", EscapedText(item.name));
        // All three attributes are false by default, so only the bits that are set are written.
        for (const auto& [name, bit] : {std::pair("ole", 3), {"advise", 1}, {"preferPic", 2}})
            if (xls::Bit(item.flags, bit)) element.addAttribute(name, "1");
    }
}

}  // namespace

// Formulas refer to a book by its position in the returned list, so the order matters: references
// kept from the source, then those of the workbook, then the books that otherBooks has collected.
std::vector<std::string> writeExternalLinks(XlsxWriter& save) {
    std::vector<std::string> ids;
    // The name depends on how many ids there are, so it stays the same until writePart has added
    // one. With two ids present it is externalLink3.xml.
    const auto nextPart = [&] {
        return "xl/externalLinks/externalLink" + std::to_string(ids.size() + 1) + ".xml";
    };
    const auto writePart = [&](const auto& writeContent) {
        ids.push_back(save.writePart(kWorkbookPart, nextPart(), "externalLink", "externalLink",
                                     [&](XmlWriter& xml) { writeContent(xml.root()); }));
    };
    const auto write = [&](const XlsxExternalReference& link) {
        // The path is a relationship of the link part itself, so it has to be made before
        // writePart adds an id and nextPart moves on to another name.
        const std::string path = save.packageWriter.relateExternal(
            nextPart(), OfficeRelationshipType("externalLinkPath"),
            link.address.empty() ? Utf16ToUtf8(link.targetPath) : link.address);
        writePart([&](XmlElementNode& root) {
            writeExternalLink(root.addChildElement("externalBook").addAttribute("r:id", path), link);
        });
    };
    const XmlSource kept = save.source ? save.source->workbook().child("externalReferences") : XmlSource();
    for (const XmlSource& reference : kept.children())
        ids.push_back(AttributeText(reference, "r:id").value_or(""));
    // If the counts agree, the kept parts already stand for the workbook's references and nothing
    // is written. Without a source no ids were kept, so each reference gets a part.
    if (ids.size() != save.workbook.externalReferences.size())
        for (const XlsxExternalReference& link : save.workbook.externalReferences) write(link);
    for (const xlsExternBook* book : save.otherBooks.items()) {
        const auto source = programAndDocumentOf(*book);
        // A book whose name does not split into program and document is a real workbook; the
        // others become DDE links with their names as items.
        if (!source) {
            write(linkTo(*book));
            continue;
        }
        writePart([&](XmlElementNode& root) {
            writeDdeItems(root.addChildElement("ddeLink")
                              .addAttribute("ddeService", EscapedText(source->first))
                              .addAttribute("ddeTopic", EscapedText(source->second)),
                          *book);
        });
    }
    return ids;
}

}  // namespace kx::xlsx::writer
