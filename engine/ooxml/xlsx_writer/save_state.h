// What the writers of the parts share during one save. The sheets fill the tables as they go, and the tables
// are written after them.
#pragma once

#include "engine/common/first_use_order.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/ooxml/writer/opc_writer.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/cells/shared_string.h"
#include "engine/sheet/model/workbook.h"

namespace kx::chart {
class xlsChartObject;
}
namespace kx::drawingml {
struct RunProperties;
}

namespace kx::xlsx::writer {

inline const std::string kWorkbookPart = "xl/workbook.xml";

struct SaveState {
    explicit SaveState(sheet::xlsWorkbook& workbook);

    // A part whose root is in the namespace of SpreadsheetML. `kind` names its content type and, unless it is
    // the workbook, its relationship from `source`, whose id is handed back.
    std::string writePart(const std::string& source, const std::string& part, std::string_view kind,
                          std::string_view rootName, const std::function<void(XmlWriter&)>& fill);
    std::string formulaText(const sheet::xlsCompiledFormula& formula, const sheet::FormulaSite& site);

    sheet::xlsWorkbook& workbook;
    OpcWriter package;
    FirstUseOrder<sheet::XFIndex> formats;
    FirstUseOrder<sheet::SharedString, sheet::SharedString::Hash> strings;
    // Their links come behind those that the workbook has kept from an XLSX file.
    FirstUseOrder<const sheet::xlsExternBook*> otherBooks;
    int32_t nextShapeIdBlock = 1;
    int32_t drawingCount = 0;
    int32_t chartCount = 0;
};

// Both give the id of the relationship from the workbook.
std::string writeWorksheet(SaveState& save, sheet::xlsSheet& sheet);
std::vector<std::string> writeExternalLinks(SaveState& save);
void writeStyles(SaveState& save);
void writeSharedStrings(SaveState& save);

// The parts of a worksheet.
void writeSheetViews(XmlElementNode& worksheet, const sheet::xlsSheet& sheet);
void writeSheetData(SaveState& save, XmlWriter& xml, sheet::xlsSheet& sheet);
// Gives the id of its drawing part.
std::string WriteDrawing(SaveState& save, const sheet::xlsSheet& sheet, const std::string& sheetPart);
// Gives the id of its part. A chart that is not saved with its cells names the part of their workbook.
std::string WriteChart(SaveState& save, const chart::xlsChartObject& object, const std::string& drawingPart,
                       const std::string& workbookPart = {});
drawingml::RunProperties RunPropertiesOf(const sheet::xlsFont& font, const sheet::xlsPalette& palette);
// Gives the id of the drawing with their boxes.
std::string writeComments(SaveState& save, const sheet::xlsSheet& sheet, const std::string& sheetPart);

}  // namespace kx::xlsx::writer
