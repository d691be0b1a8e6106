// Parses and prints formulas, without the leading "=".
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

// The position of a formula: sheets and names are looked up in its workbook, and relative references count
// from the cell. For a defined name it is A1, with a sheet only if the name is local to one.
struct FormulaSite {
    FormulaSite(xlsSheet& sheet, int32_t row = 0, int32_t column = 0);
    explicit FormulaSite(xlsWorkbook& workbook) : workbook(&workbook) {}
    // The position from which the relative references of a formula here count: for an array formula, its
    // first cell.
    FormulaSite baseOf(const xlsCompiledFormula& formula) const;

    xlsWorkbook* workbook;
    xlsSheet* sheet = nullptr;
    int32_t row = 0;
    int32_t column = 0;
};

struct ParseOptions {
    FormulaKind kind = FormulaKind::Cell;
    // For an array formula: the cells that it fills. The site must be the first of them.
    std::optional<xlsCellRange> arrayBlock;
    // Refuses a formula that refers to the cell of its site.
    bool refuseOwnCell = false;
    // Returns the defined name for an unknown function. Without it, a formula with such a function is an
    // error.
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
// Only the formula; null after an error.
inline FormulaPtr parseFormulaText(std::u16string_view text, const FormulaSite& site,
                                   const ParseOptions& options = {}) {
    return parseFormula(text, site, options).formula;
}

// Whether the parser takes this text for a name, so that it needs no apostrophes.
bool IsPlainName(std::u16string_view text);

// In XLSX files other workbooks are referred to by number instead of file name. What names a table gets its
// cells where the reader has no tables.
using BookNumbers = std::function<int32_t(const xlsExternBook&)>;
RefString formulaToText(const xlsCompiledFormula& formula, const FormulaSite& site,
                        const BookNumbers& numberOf = nullptr, bool namesTables = true);

}  // namespace kx::sheet
