// The parts of the XLSX file that a workbook came from, for the file that it is saved as. Whatever the
// workbook has no place for goes over with all that it leads to; the cells that it names are those of today.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/common/xml/xml_source.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"
#include "engine/sheet/model/cells/shared_string.h"

namespace kx::xlsx::writer {

// The XML of a part, with the namespaces of the standard's usual form. A worksheet comes without the content
// of its "sheetData". Throws DamagedData.
std::string ReadSourcePart(const OpcPackage& package, const std::string& part);

class SourceParts {
public:
    // Null for a workbook that came from no XLSX file, or from one that is too damaged to be taken over.
    static std::unique_ptr<SourceParts> of(sheet::xlsWorkbook& workbook, OpcWriter& output);

    // What is too damaged to be taken over stays behind, and the file must not be overwritten.
    void noteLoss() { m_hasLoss = true; }
    bool hasLoss() const { return m_hasLoss; }

    XlsxWorkbook& file() const { return m_file; }
    const sheet::SourceCells& cells() const { return m_file.cells; }
    XmlSource workbook() const { return XmlSource::RootOf(m_workbook); }
    // Without text when the file has none.
    XmlSource styles() const { return m_styles.empty() ? XmlSource() : XmlSource::RootOf(m_styles); }

    // The file's element for a text with runs; without text for one that has changed.
    XmlSource elementOf(const sheet::SharedString& string) const;
    XmlSource sharedStrings() const { return m_strings.empty() ? XmlSource() : XmlSource::RootOf(m_strings); }

    // What the file's metadata has for a formula that still reads the same; null for most.
    const MarkedFormula* marksOfFormula(const sheet::xlsSheet& sheet, sheet::CellPosition cell) const;

    // Gives the name in the output; the same again for a part that is there already. `content` replaces its
    // own.
    std::string copyPart(const std::string& part, std::optional<std::string> content = {});
    // For a table that the sheet has not had in the file. Gives the id of its link.
    std::string addTable(const std::string& sheetPart, const sheet::xlsTable& table, const std::string& text);
    int64_t nextTableNumber() { return ++m_lastTableNumber; }
    // For one that two sheets cannot share: the next copy, with all but the pictures that it leads to, is
    // another one.
    void separate(const std::string& part);
    // The links of a part that `isKept` is true for, under their ids. `content` is for the first part that
    // they lead to.
    using LinkFilter = std::function<bool(const OpcRelationship&)>;
    void copyLinks(const std::string& from, const std::string& to, const LinkFilter& isKept,
                   std::optional<std::string> content = {});

private:
    SourceParts(XlsxWorkbook& file, OpcWriter& output);
    void readTables();
    void readRichTexts();
    void findMarkedFormulas();
    std::string newNameOf(const std::string& part) const;
    bool canCopy(const std::string& part) const;

    XlsxWorkbook& m_file;
    OpcWriter& m_output;
    bool m_hasLoss = false;
    std::string m_workbook;
    std::string m_styles;
    std::string m_strings;
    std::unordered_map<const std::vector<sheet::RichRun>*, std::pair<RefString, XmlSource>> m_richTexts;
    int64_t m_lastTableNumber = 0;
    std::map<std::pair<const sheet::xlsSheet*, sheet::CellPosition>, const MarkedFormula*> m_markedFormulas;
    std::map<std::string, std::string> m_names;  // in the output, by the PartKey in the file
};

}  // namespace kx::xlsx::writer
