// Writes the conditional formats, the validation, the tab colour and the headers of the first and of even
// pages of a sheet from an XLSX file, and reads the place of its totals.
#pragma once

#include <span>

#include "engine/common/xml/xml_source.h"
#include "engine/office/xls/rule_scale.h"
#include "engine/office/xls/sheet_rules.h"
#include "engine/office/xls_writer/save_state.h"

namespace kx::sheet {
struct SourceSheet;
}

namespace kx::xlsx {
class XlsxWorkbook;
}

namespace kx::xls {

// The colours that the formats of conditional rules use. Empty for a workbook that is not from an XLSX file.
std::vector<sheet::ColorValue> ColorsOfXlsxRules(const sheet::xlsWorkbook& workbook);

class XlsxRules {
public:
    // Empty for other sheets.
    XlsxRules(SaveState& save, const sheet::xlsSheet& sheet);

    const OutlineTotals& totals() const { return m_totals; }
    // Each at its place in the worksheet ([MS-XLS] 2.1.7.20.5).
    void writeHeaders(BiffRecordWriter& records) const;
    void writeFormats(BiffRecordWriter& records) const;
    void writeValidation(BiffRecordWriter& records) const;
    void writeTabColor(BiffRecordWriter& records) const;

private:
    void readSheet(const xlsx::XlsxWorkbook& file, const sheet::SourceSheet& source,
                   std::span<const XmlSource> looks);
    void readHeaders(XmlSource element);
    void readFormat(XmlSource element, std::span<const XmlSource> allLooks);
    void readValidation(XmlSource element);
    // The differential format of a rule ([MS-XLS] 2.5.92). The other three return its parts, which are empty
    // without a source, and update the bits that describe them.
    ByteWriter looksOf(XmlSource dxf) const;
    ByteWriter bordersOf(XmlSource border, uint32_t& parts) const;
    ByteWriter fillOf(XmlSource pattern, uint32_t& parts) const;
    ByteWriter fontOf(XmlSource font, uint32_t& parts) const;
    std::optional<RuleScale> scaleOf(XmlSource rule) const;
    ByteWriter scaleRule(const RuleScale& scale, uint16_t priority, const sheet::xlsCellRange& cells) const;
    uint32_t colorOf(XmlSource color) const;
    std::vector<uint8_t> encode(std::string_view formula, sheet::CellPosition first,
                                sheet::FormulaKind kind) const;

    struct Format {
        std::vector<sheet::xlsCellRange> cells;
        std::vector<ByteWriter> rules;
        std::vector<ByteWriter> scales;
    };

    SaveState& m_save;
    const sheet::xlsSheet& m_sheet;
    std::vector<Format> m_formats;
    std::vector<ByteWriter> m_validations;
    std::optional<uint32_t> m_tabColor;
    OutlineTotals m_totals;
    OtherHeaders m_headers;
};

}  // namespace kx::xls
