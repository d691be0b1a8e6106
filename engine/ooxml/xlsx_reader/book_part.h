// The workbook part (ECMA-376 18.2): the list of sheets, the defined names, and the settings of the whole.
#pragma once

#include <string>
#include <vector>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/xlsx_reader.h"

namespace kx::xlsx {

// The names get their formulas as text, to be compiled when all are known.
class XlsxBookHandler : public ElementHandler {
public:
    explicit XlsxBookHandler(XlsxWorkbook& file) : m_file(file) {}

    int32_t activeSheet() const { return m_activeSheet; }
    const std::vector<std::string>& externalLinkIds() const { return m_externalLinkIds; }

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

private:
    void readSheet(const AttributeReader& attributes);
    void readName(const AttributeReader& attributes);
    void readCalculation(const AttributeReader& attributes);

    XlsxWorkbook& m_file;
    sheet::xlsDefinedName* m_name = nullptr;
    int32_t m_activeSheet = 0;
    std::vector<std::string> m_externalLinkIds;
};

}  // namespace kx::xlsx
