// A name for a formula, mostly for a range: of the whole workbook, or local to a sheet. Formulas point to it,
// so it lives as long as its workbook: deleting a name only removes its definition.
#pragma once

#include <optional>
#include <string_view>

#include "engine/common/text/ref_string.h"
#include "engine/sheet/formula/formula_ptr.h"

namespace kx::sheet {

class xlsWorkbook;

// [MS-XLS] 2.4.150 Lbl
enum class BuiltInName : uint8_t { printArea = 6, printTitles = 7, filterDatabase = 13 };

class xlsDefinedName {
public:
    static constexpr int32_t kWholeWorkbook = 0;
    static constexpr int32_t kDeletedSheet = -1;  // it has no definition then

    // Kept for saving.
    struct Options {
        bool hidden = false;
        bool function = false;
        bool command = false;
        bool macro = false;
        bool complex = false;
        uint8_t functionGroup = 0;
    };
    Options options;
    // The definition from an XLSX file until it is compiled. It stays here if it cannot be compiled.
    RefString formulaText;

    explicit xlsDefinedName(xlsWorkbook& workbook) : m_workbook(workbook) {}

    const RefString& getNameText() const { return m_text; }
    // A text such as "Print_Area" makes it a built-in name.
    void setNameText(const RefString& text);
    std::optional<uint8_t> builtInCode() const { return m_builtInCode; }
    void setBuiltInCode(uint8_t code);
    bool is(BuiltInName name) const { return m_builtInCode == static_cast<uint8_t>(name); }

    // One more than the index of its sheet, or kWholeWorkbook.
    int32_t getSheet() const { return m_sheet; }
    void setSheet(int32_t sheet) { m_sheet = sheet; }
    bool isLocalTo(int32_t sheetIndex) const { return m_sheet == sheetIndex + 1; }

    // Null without a definition. Relative references count from A1.
    const FormulaPtr& getFormula() const { return m_formula; }
    void setFormula(FormulaPtr formula) { m_formula = std::move(formula); }
    // False, and nothing changes, when the text is no formula.
    bool setDefinition(std::u16string_view text);
    void compileDeferred();
    // Without the names of tables it has their cells.
    RefString getFormulaText(bool namesTables = true) const;

    bool isUsable() const;
    static bool isValidNameText(std::u16string_view text);

private:
    xlsWorkbook& m_workbook;
    RefString m_text;
    std::optional<uint8_t> m_builtInCode;
    int32_t m_sheet = kWholeWorkbook;
    FormulaPtr m_formula;
};

}  // namespace kx::sheet
