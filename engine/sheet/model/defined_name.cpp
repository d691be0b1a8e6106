/*
 * Keeps a name's text and its built-in code in step, and turns its definition from text into a
 * formula and back. Text from a file waits in `formulaText` until `compileDeferred` parses it;
 * after that `getFormulaText` prints the formula instead. Parsing and printing both depend on the
 * sheet number, so that has to be set before the definition.
 */
#include "engine/sheet/model/defined_name.h"

#include "engine/common/text/characters.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {

namespace {

// The index is the built-in code, so the order is fixed: Print_Area is at 6 and _FilterDatabase at
// 13, as in BuiltInName.
constexpr std::u16string_view kBuiltInNames[] = {
    u"Consolidate_Area", u"Auto_Open",       u"Auto_Close",   u"Extract",         u"Database",
    u"Criteria",         u"Print_Area",      u"Print_Titles", u"Recorder",        u"Data_Form",
    u"Auto_Activate",    u"Auto_Deactivate", u"Sheet_Title",  u"_FilterDatabase",
};

FormulaSite SiteOf(xlsWorkbook& workbook, int32_t sheetNumber) {
    xlsSheet* sheet = workbook.getSheet(sheetNumber - 1);
    return sheet ? FormulaSite(*sheet) : FormulaSite(workbook);
}

}  // namespace

void xlsDefinedName::setNameText(const RefString& text) {
    m_text = text;
    m_workbook.noteNameText();
    // The comparison is exact, so "print_area" is an ordinary name. A name that had a code loses
    // it when its new text is not in the table.
    auto found = std::ranges::find(kBuiltInNames, text.view());
    m_builtInCode.reset();
    if (found != std::end(kBuiltInNames)) m_builtInCode = static_cast<uint8_t>(found - kBuiltInNames);
}

void xlsDefinedName::setBuiltInCode(uint8_t code) {
    m_builtInCode = code;
    m_text = code < std::size(kBuiltInNames) ? kBuiltInNames[code] : u"UnsupportedBuiltinName";
    m_workbook.noteNameText();
}

bool xlsDefinedName::setDefinition(std::u16string_view text) {
    FormulaPtr formula =
        parseFormulaText(text, SiteOf(m_workbook, m_sheet), {.kind = FormulaKind::Reference});
    if (!formula) return false;
    m_formula = std::move(formula);
    // Cleared only after parsing, because `compileDeferred` passes a view of this very text.
    formulaText = RefString();
    return true;
}

void xlsDefinedName::compileDeferred() {
    if (!formulaText.isEmpty()) setDefinition(formulaText.view());
}

RefString xlsDefinedName::getFormulaText(bool namesTables) const {
    return m_formula ? formulaToText(*m_formula, SiteOf(m_workbook, m_sheet), nullptr, namesTables)
                     : formulaText;
}

bool xlsDefinedName::isUsable() const {
    // Ordinary names have no code and pass as 0. A code of 14 or more is outside the table and
    // makes the name unusable.
    return m_formula && !m_text.isEmpty() && m_builtInCode.value_or(0) < std::size(kBuiltInNames);
}

bool xlsDefinedName::isValidNameText(std::u16string_view text) {
    auto begins = [](char16_t unit) {
        return unit <= 0xFF && (isLetter(unit) || unit == '_' || unit == '\\');
    };
    auto continues = [&](char16_t unit) {
        return begins(unit) || IsAsciiDigit(unit) || unit == '.' || unit == '?';
    };
    // The test for emptiness protects `text[0]`. "Tax_2" passes, "2nd" fails at its first
    // character, and "B3" fails because it reads as a cell.
    return !text.empty() && begins(text[0]) && std::ranges::all_of(text, continues) &&
           !parseRangeReference(text);
}

}  // namespace kx::sheet
