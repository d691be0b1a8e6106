/*
 * Reads a link to another workbook and hands its cached values to the formula engine.
 * ReadExternalLink finds the address through relationships and parses sheets, names and cells into
 * an XlsxExternalReference; AddLinkedBook then registers that book and copies the values, so it
 * needs a filled link.
 */
#include "engine/ooxml/xlsx_reader/external_link_part.h"

#include "engine/common/stream/local_path.h"
#include "engine/common/text/utf8.h"
#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/cell_reference.h"
#include "engine/sheet/formula/formula_engine.h"

namespace kx::xlsx {

using namespace sheet;

namespace {

class XlsxExternalLinkHandler : public ElementHandler {
public:
    explicit XlsxExternalLinkHandler(XlsxExternalReference& link) : m_link(link) {}

    void startElement(ElementEvent& event) override {
        const std::string_view name = XmlLocalName(event.name);
        const AttributeReader attributes(event);
        if (name == "sheetName") {
            m_link.sheets.push_back({Utf8ToEngineString(attributes.text("val"))});
        } else if (name == "definedName") {
            m_link.names.push_back({Utf8ToEngineString(attributes.text("name")),
                                    Utf8ToEngineString(attributes.text("refersTo")),
                                    attributes.number("sheetId", 0)});
        } else if (name == "sheetData") {
            // Cells find their sheet by its index among the sheet names, so those have to be read
            // first. A missing sheetId means sheet 0.
            m_sheet = attributes.number("sheetId", 0).value_or(0);
        } else if (name == "cell") {
            m_cell = ParseCellName(attributes.text("r"));
            m_type = attributes.find("t").value_or("n");
        }
    }

    void endElement(ElementEvent& event) override {
        // A value is dropped if its cell name did not parse or its sheet index is past the names
        // read.
        if (XmlLocalName(event.name) == "v" && m_cell && m_sheet < m_link.sheets.size())
            m_link.sheets[m_sheet].values[*m_cell] = valueOf(event.text);
    }

private:
    // Unreadable numbers become 0, unreadable booleans false and unknown error texts #N/A. Any
    // other type is kept as text.
    xlsOperand valueOf(std::string_view text) const {
        if (m_type == "n") return ParseReal(text).value_or(0);
        if (m_type == "b") return ParseBoolean(text).value_or(false);
        RefString string = Utf8ToEngineString(text);
        return m_type == "e" ? xlsOperand(parseErrorText(string.view()).value_or(CellError::NA))
                             : xlsOperand(string);
    }

    XlsxExternalReference& m_link;
    size_t m_sheet = 0;
    std::optional<CellPosition> m_cell;
    std::string m_type;
};

}  // namespace

XlsxExternalReference ReadExternalLink(OpcPackage& package, const std::string& id) {
    XlsxExternalReference link{Utf8ToRefString(package.getExternalLinkPath(id))};
    if (const std::string part = package.findPart({{"externalLink", id}}); !part.empty()) {
        // The type of the relationship differs when the other file was missing at the last save.
        for (const OpcRelationship& path : package.relationshipsOf(part).all()) {
            if (path.hasType(OfficeRelationshipType("externalLinkPath")) ||
                path.type.ends_with("/xlPathMissing"))
                link.address = path.target;
        }
    }
    XlsxExternalLinkHandler handler(link);
    package.parseExternalLink({&handler}, id);
    return link;
}

void AddLinkedBook(XlsxExternalReference& link, xlsFormulaEngine& engine) {
    // The address of the relationship wins over targetPath and is decoded first: "My%20Book.xlsx"
    // becomes "My Book.xlsx".
    const RefString path =
        link.address.empty() ? link.targetPath : Utf8ToRefString(DecodePercents(link.address));
    // Without a path link.book is not set, and no values are cached.
    if (path.isEmpty()) return;
    link.book = &engine.findOrAddSupBook(path);
    for (const XlsxExternalReference::Sheet& sheet : link.sheets) {
        // addCachedRow is given no sheet, so the cache of each sheet has to be begun before its
        // values are added, one cell at a time.
        link.book->beginSheetCache(link.book->findOrAddSheet(sheet.name));
        for (const auto& [cell, value] : sheet.values)
            if (cell.isValid()) link.book->addCachedRow(cell.row, cell.col, {&value, 1});
    }
}

}  // namespace kx::xlsx
