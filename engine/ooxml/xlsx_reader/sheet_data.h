// The rows and cells of a worksheet (ECMA-376 18.3.1.80).
#pragma once

#include <unordered_map>

#include "engine/common/xml/xml_values.h"
#include "engine/ooxml/xlsx_reader/filled_formula.h"
#include "engine/ooxml/xlsx_reader/rich_text.h"
#include "engine/sheet/model/load_guard.h"

namespace kx::xlsx {

// Gets the children of `sheetData`. Rows and cells without a position follow the one before.
class XlsxCellHandler : public ElementHandler {
public:
    XlsxCellHandler(XlsxWorkbook& file, sheet::xlsSheet& sheet)
        : m_file(file),
          m_sheet(sheet),
          m_guard(file.workbook),
          m_inlineText(file.workbook),
          m_findsFilled(!HasNamesLikeCells(file.workbook)) {}

    void startElement(ElementEvent& event) override;
    void endElement(ElementEvent& event) override;

    // To be called after the last row.
    void finish() { completeArraysAbove(sheet::kRowCount); }

    enum class CellType : uint8_t { number, sharedString, text, boolean, error, date };

private:
    struct FormulaHead {
        std::optional<int32_t> sharedIndex;
        std::optional<sheet::xlsCellRange> arrayBlock;
    };
    struct ReadFormula {
        sheet::FormulaPtr compiled;
        RefString text;              // for where it is not
        sheet::CellPosition master;  // where a shared one was read
    };

    // The last formula of a column that was parsed.
    struct FormulaAbove {
        std::string text;
        int32_t row = 0;
        sheet::FormulaPtr compiled;  // null for one that cannot be
    };

    void readRow(const AttributeReader& attributes);
    void completeArraysAbove(int32_t row);
    void addMissingCells(const sheet::FormulaPtr& array);
    void beginCell(XmlAttributes attributes);
    void beginFormula(const AttributeReader& attributes);
    void setValue(std::string_view text);
    void setFormula(sheet::xlsCell& cell, std::string_view text);
    ReadFormula parseFormula(std::string_view text);
    // The one that the cell shares with an earlier one.
    std::optional<ReadFormula> findSharedFormula() const;
    const FormulaAbove* findFilledFormula(std::string_view text) const;
    void setSharedString(size_t number);
    void storeText(RichText& text);
    void keepFormulaMarks();

    XlsxWorkbook& m_file;
    sheet::xlsSheet& m_sheet;
    sheet::SheetLoadGuard m_guard;
    XlsxSharedStringItem m_inlineText;
    std::unordered_map<int32_t, ReadFormula> m_sharedFormulas;
    std::unordered_map<int32_t, FormulaAbove> m_formulasAbove;  // by column
    bool m_findsFilled;
    std::vector<sheet::FormulaPtr> m_openArrays;  // those that reach to this row or further
    size_t m_rowsRead = 0;

    sheet::CellPosition m_at{-1, -1};
    sheet::xlsCell* m_cell = nullptr;  // null for one that cannot be kept
    CellType m_type = CellType::number;
    bool m_showsPhonetics = false;
    int32_t m_cellMetadata = 0;
    int32_t m_valueMetadata = 0;
    FormulaHead m_formula;
};

}  // namespace kx::xlsx
