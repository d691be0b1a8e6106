// What the writers of the parts share during one save. The sheets fill the tables as they go, and the tables
// are written after them.
#pragma once

#include <memory>
#include <span>
#include <unordered_map>

#include "engine/common/first_use_order.h"
#include "engine/common/xml/xml_source.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/ooxml/xlsx_writer/source/source_elements.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/cells/shared_string.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {
class xlsChartObject;
}
namespace kx::drawingml {
struct DmlRunProps;
}

namespace kx::xlsx {
struct TextMarks;
}

namespace kx::xlsx::writer {

inline const std::string kWorkbookPart = "xl/workbook.xml";

class SourceLegacyShapes;
class SourceParts;
class SourceSheetPart;

// Numbers for the records of a pool. Those that the file has keep theirs, and others follow.
template <typename Index>
class RecordNumbers {
public:
    // `pooled`: the index in the pool for each record of the file.
    void keep(std::span<const Index> pooled) {
        for (const Index index : pooled) m_kept.try_emplace(index, m_keptCount++);
    }
    int32_t numberOf(Index index) {
        const auto kept = m_kept.find(index);
        return kept != m_kept.end() ? kept->second : m_keptCount + m_added.numberOf(index);
    }
    int32_t size() const { return m_keptCount + m_added.size(); }
    // Without those of the file.
    const std::vector<Index>& added() const { return m_added.items(); }

private:
    std::unordered_map<Index, int32_t> m_kept;
    int32_t m_keptCount = 0;
    FirstUseOrder<Index> m_added;
};

struct SavedText : sheet::SharedString {
    const TextMarks* marks = nullptr;

    bool operator==(const SavedText&) const = default;
};

struct XlsxWriter {
    // Without `takesOverParts`, everything is written from the model.
    explicit XlsxWriter(sheet::xlsWorkbook& workbook, bool takesOverParts = true);
    ~XlsxWriter();

    // A part whose root is in the namespace of SpreadsheetML. `kind` names its content type and, unless it is
    // the workbook, its relationship from `source`, whose id is handed back.
    std::string writePart(const std::string& source, const std::string& part, std::string_view kind,
                          std::string_view rootName, const std::function<void(XmlWriter&)>& fill);
    std::string formulaText(const sheet::xlsCompiledFormula& formula, const sheet::FormulaSite& site);
    // Of one that could not be compiled.
    std::string formulaText(const RefString& formula, const sheet::FormulaSite& site) const;
    // Gives the id of a new relationship from `part` to a picture of the workbook, which is stored only once.
    // Empty for one that is missing.
    std::string relatePicture(const std::string& part, int32_t pictureIndex);
    // The same to the address of a link, which has one.
    std::string relateAddress(const std::string& part, const sheet::xlsHyperlink& link);

    sheet::xlsWorkbook& workbook;
    OpcWriter packageWriter;
    std::unique_ptr<SourceParts> source;  // null for a workbook that came from no XLSX file
    std::string bookType;                 // of the workbook's part
    RecordNumbers<sheet::XFIndex> formats;
    FirstUseOrder<std::string> ruleLooks;  // "dxf" elements of a workbook from an XLS file
    FirstUseOrder<SavedText, sheet::SharedString::Hash> strings;
    // Other workbooks that formulas refer to. Their links come after those that the workbook has kept from an
    // XLSX file.
    FirstUseOrder<const sheet::xlsExternBook*> otherBooks;
    bool hasKeptResults = false;  // of formulas that we cannot calculate
    int32_t nextShapeIdBlock = 1;
    int32_t drawingCount = 0;
    int32_t chartNumber = 0;
};

// All parts of the workbook's file.
void writePackage(XlsxWriter& save);

// Both give the id of the relationship from the workbook.
std::string writeWorksheet(XlsxWriter& save, sheet::xlsSheet& sheet);
std::vector<std::string> writeExternalLinks(XlsxWriter& save);
void writeStyles(XlsxWriter& save);
void writeSharedStrings(XlsxWriter& save);

// The parts of a worksheet.
void writeSheetViews(XmlElementNode& worksheet, const sheet::xlsSheet& sheet, const SourceSheetPart& source);
// `source` is the file's element, without text when there is none.
void writeAutoFilter(XmlElementNode& element, const sheet::xlsAutoFilter& filter, XmlSource source,
                     const FilterColumns& columnToday);
void writeSheetData(XlsxWriter& save, XmlWriter& xml, sheet::xlsSheet& sheet, const SourceSheetPart& source);
// Gives the id of its drawing part; empty for a sheet without drawing objects.
std::string writeDrawing(XlsxWriter& save, const sheet::xlsSheet& sheet, const std::string& sheetPart,
                         const SourceLegacyShapes& legacyShapes);
// Gives the id of its part. A chart that is not saved with its cells names the part of their workbook.
std::string writeChartPart(XlsxWriter& save, const chart::xlsChartObject& object,
                           const std::string& drawingPart, const std::string& workbookPart = {});
// The same for one that the XLSX file has: what has changed since it was read goes into the file's part.
std::string WriteChangedChart(XlsxWriter& save, const chart::xlsChartObject& object,
                              const chart::xlsChartObject& asRead, const std::string& sourcePart,
                              const std::string& drawingPart);
drawingml::DmlRunProps RunPropertiesOf(const sheet::xlsFont& font, const sheet::xlsPalette& palette);
// Gives the id of the drawing with their boxes, in which the other shapes lie too.
std::string writeComments(XlsxWriter& save, const sheet::xlsSheet& sheet, const std::string& sheetPart,
                          const SourceLegacyShapes& legacyShapes);
// A place in that drawing.
std::string BoxAnchorText(const sheet::xlsSheet& sheet, const sheet::xlsClientAnchor& box);

}  // namespace kx::xlsx::writer
