// What a worksheet takes over from its part in the XLSX file: the elements and attributes that the workbook
// has no place for. Everything here adds nothing for a sheet that the file does not have.
#pragma once

#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/ooxml/xlsx_writer/source/source_legacy.h"
#include "engine/ooxml/xlsx_writer/source/source_parts.h"
#include "engine/sheet/model/source_cells.h"

namespace kx::xlsx::writer {

class SourceSheetPart {
public:
    // `source` may be null. `part` is the sheet's in the output, which gets the links that are needed before
    // it gets any others.
    SourceSheetPart(SourceParts* source, const sheet::xlsSheet& sheet, const std::string& part);

    // The file's first element of this name, below the root or one of its children; without text when there
    // is none.
    XmlSource find(std::string_view name) const;
    void addNamespaces(XmlElementNode& root) const;
    // What the file says of the element beyond the `known` attributes.
    void addOtherAttributes(XmlElementNode& element, std::string_view known) const;
    // Adds the children that the file's element has under these names, in this order.
    void addOtherChildren(XmlElementNode& element, std::initializer_list<std::string_view> names) const;
    // The same for the children of the root, with their ranges and formulas as they read today. Only for
    // elements that the workbook's model has no place for.
    void addElements(XmlElementNode& root, std::initializer_list<std::string_view> names) const;
    // The elements of its columns, by the first that each of them is for today.
    std::map<int32_t, XmlSource> columns() const;
    // The same for its links and their cells.
    std::map<sheet::CellPosition, XmlSource> links() const;
    // For the sheet's own filter.
    FilterColumns filterColumns() const;
    // Texts that the headings of tables must have in place of what their cells hold.
    const std::map<sheet::CellPosition, RefString>& headings() const { return m_headings; }
    // Then the worksheet itself has none.
    bool hasFilterInTable() const { return m_hasFilterInTable; }
    const SourceLegacyShapes& legacyShapes() const { return *m_legacyShapes; }

private:
    bool isCopy() const { return m_file && m_file->original; }
    void readElements(XmlSource root);
    void takeMovedRules(const sheet::xlsSheet& sheet);
    void copyOthers(const std::string& part);
    void copyLinks(const std::string& part);
    void copyThreads(const std::string& part);
    bool isSummedUp(XmlSource threads, XmlSource entry, XmlSource today) const;
    void copyTables(sheet::xlsSheet& sheet, const std::string& part);

    SourceParts* m_source;
    const sheet::SourceSheet* m_file = nullptr;  // null for a new sheet
    std::string m_text;
    std::unique_ptr<SourceLegacyShapes> m_legacyShapes;
    std::map<std::string, std::string, std::less<>> m_today;  // by their names
    std::vector<std::string> m_otherRoots;  // without content, of sheets whose rules are on this one today
    std::map<sheet::CellPosition, RefString> m_headings;
    bool m_hasFilterInTable = false;
};

}  // namespace kx::xlsx::writer
