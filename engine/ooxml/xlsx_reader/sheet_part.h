// A worksheet part (ECMA-376 18.3): columns, view, merged cells, protection, page, links, filter; the cells
// go to sheet_data.h.
#pragma once

#include "engine/ooxml/xlsx_reader/sheet_data.h"
#include "engine/sheet/layout/char_metrics.h"

namespace kx::xlsx {

// Returns the width in twips of a column that has room for this number of digits.
int32_t ReadColumnWidth(double digits, const sheet::xlsCharMetrics& metrics);

class XlsxSheetHandler : public ElementHandler {
public:
    XlsxSheetHandler(XlsxWorkbook& file, sheet::xlsSheet& sheet)
        : m_file(file),
          m_sheet(sheet),
          m_data(file, sheet),
          m_metrics(sheet::xlsCharMetrics::ofFile(file.workbook)) {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    // The ids of their shapes in the sheet's VML drawing.
    std::span<const std::string> embeddedObjects() const { return m_embeddedObjects; }

private:
    // In twips; 0 where the attribute is missing.
    int32_t widthOf(const AttributeReader& attributes, std::string_view name) const;
    void readProperties(const AttributeReader& attributes);
    void readDefaults(const AttributeReader& attributes);
    void readColumns(const AttributeReader& attributes);
    void readView(const AttributeReader& attributes);
    void readPane(const AttributeReader& attributes);
    void readSelection(const AttributeReader& attributes);
    void readMergedCells(const AttributeReader& attributes);
    void readProtection(const AttributeReader& attributes);
    void readMargins(const AttributeReader& attributes);
    void readPageSetup(const AttributeReader& attributes);
    void readFitToPage(const AttributeReader& attributes);
    void readPrintOptions(const AttributeReader& attributes);
    void readBreak(const AttributeReader& attributes);
    void readHyperlink(const AttributeReader& attributes);
    void readBackground(const AttributeReader& attributes);

    XlsxWorkbook& m_file;
    sheet::xlsSheet& m_sheet;
    XlsxCellHandler m_data;
    const sheet::xlsCharMetrics m_metrics;
    sheet::BreakList* m_breaks = nullptr;  // the list that is being read
    std::string m_part;
    std::string m_activePane = "topLeft";
    std::vector<std::string> m_embeddedObjects;
    bool m_hasView = false;
};

// Sets the kind and the address of a link from the target of its relationship.
void SetAddress(sheet::xlsHyperlink& link, std::string_view target);

}  // namespace kx::xlsx
