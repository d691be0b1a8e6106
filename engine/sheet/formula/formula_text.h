// Formulas as text, without the leading "=": reading it and writing it.
#pragma once

#include <functional>
#include <optional>
#include <string_view>
#include <vector>

#include "engine/sheet/formula/formula_builder.h"

namespace kx::sheet {

class xlsExternBook;
class xlsSheet;
class xlsWorkbook;

// Where a formula is: its workbook resolves sheets and names, and relative references count from the
// cell. A defined name is at A1, and has a sheet only when it is local to one.
struct FormulaSite {
    FormulaSite(xlsSheet& sheet, int32_t row = 0, int32_t column = 0);
    explicit FormulaSite(xlsWorkbook& workbook) : workbook(&workbook) {}
    // Where the relative references of a formula here count from: for an array formula, its first cell.
    FormulaSite baseOf(const xlsCompiledFormula& formula) const;

    xlsWorkbook* workbook;
    xlsSheet* sheet = nullptr;
    int32_t row = 0;
    int32_t column = 0;
};

struct ParseOptions {
    FormulaKind kind = FormulaKind::Cell;
    // Makes it an array formula for these cells; the site is the first of them.
    std::optional<xlsCellRange> arrayBlock;
    // Refuses a formula that refers to the cell of its site.
    bool refuseOwnCell = false;
    // The name to call a function by that we do not know. Without one, what calls it is no formula.
    std::function<xlsDefinedName*(std::u16string_view)> nameOfFunction;
};

enum class ParseError : uint8_t {
    None,
    UnexpectedToken = 1,     // also a name, sheet or function that does not exist
    MissingParenthesis = 2,  // also too many arguments
    TextLeftOver = 4,
    UnterminatedText = 5,
    TextTooLong = 6,
    TooFewArguments = 7,
    OwnCell = 8,
    NestedTooDeep,
};

struct ParsedFormula {
    // A reference to cells of the formula's own sheet and where it is in the text, for an editor to mark.
    struct Span {
        xlsCellRange range;
        size_t textStart;
        size_t textEnd;
    };

    FormulaPtr formula;  // null after an error
    ParseError error = ParseError::None;
    std::vector<Span> references;  // those before the error, if there is one
};

// Names must be defined before a formula uses them, though they need not have their own formula yet.
ParsedFormula parseFormula(std::u16string_view text, const FormulaSite& site,
                           const ParseOptions& options = {});
// The formula alone; null when the text is none.
inline FormulaPtr parseFormulaText(std::u16string_view text, const FormulaSite& site,
                                   const ParseOptions& options = {}) {
    return parseFormula(text, site, options).formula;
}

// XLSX files give other workbooks numbers in place of their file names.
using BookNumbers = std::function<int32_t(const xlsExternBook&)>;
RefString formulaToText(const xlsCompiledFormula& formula, const FormulaSite& site,
                        const BookNumbers& numberOf = nullptr);

}  // namespace kx::sheet
