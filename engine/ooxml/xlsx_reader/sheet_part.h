// A worksheet part (ECMA-376 18.3): columns, view, merged cells, protection, page, links, filter; the cells
// go to sheet_data.h.
#pragma once

#include "engine/ooxml/xlsx_reader/sheet_data.h"

namespace kx::xlsx {

// The twips of a column that is so many digits wide.
int32_t ColumnWidthToTwips(double digits);

class XlsxSheetHandler : public ElementHandler {
public:
    XlsxSheetHandler(XlsxWorkbook& file, sheet::xlsSheet& sheet)
        : m_file(file), m_sheet(sheet), m_data(file, sheet) {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    // The ids of their shapes in the sheet's VML drawing.
    std::span<const std::string> embeddedObjects() const { return m_embeddedObjects; }

private:
    void readDefaults(const AttributeReader& attributes);
    void readColumns(const AttributeReader& attributes);
    void readView(const AttributeReader& attributes);
    void readPane(const AttributeReader& attributes);
    void readSelection(const AttributeReader& attributes);
    void readMergedCells(const AttributeReader& attributes);
    void readProtection(const AttributeReader& attributes);
    void readMargins(const AttributeReader& attributes);
    void readPageSetup(const AttributeReader& attributes);
    void readHyperlink(const AttributeReader& attributes);
    void readBackground(const AttributeReader& attributes);

    XlsxWorkbook& m_file;
    sheet::xlsSheet& m_sheet;
    SheetDataHandler m_data;
    std::string m_part;
    std::string m_activePane = "topLeft";
    std::vector<std::string> m_embeddedObjects;
    bool m_hasView = false;
};

}  // namespace kx::xlsx
