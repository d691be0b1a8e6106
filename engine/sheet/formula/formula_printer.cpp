/*
 * Writes a compiled formula back as text by running its tokens over a stack of strings. An operand
 * pushes its text, an operator or a call replaces the texts it uses with one, and the last one
 * left is the result. Each text remembers the level of its outermost operator, which decides where
 * parentheses are needed for the parser to read the same structure. A function that numbers the
 * workbooks, if given, switches the spelling of functions, books and addresses to that of XLSX
 * files.
 */
#include <charconv>
#include <cmath>

#include "engine/sheet/formula/extern_book.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/formula/referenced_sheet.h"
#include "engine/sheet/formula/table_reference.h"
#include "engine/sheet/formula/value_text.h"
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"

namespace kx::sheet {
namespace {

// The shortest text that reads back as the same number.
void appendNumber(xlsStringBuffer& out, double number) {
    // From 1e-9 up to, but not including, 1e21 the digits are written out; 1e21 itself becomes
    // 1E+21.
    const bool isPlain = number == 0 || (std::fabs(number) >= 1e-9 && std::fabs(number) < 1e21);
    // The longest plain text has a sign, "0.", 8 zeros and 17 digits, 28 characters in all, so the
    // end pointer is used without a check for errors.
    char digits[48];
    const auto end = std::to_chars(digits, std::end(digits), number,
                                   isPlain ? std::chars_format::fixed : std::chars_format::scientific);
    for (char digit : std::string_view(digits, end.ptr)) out += digit == 'e' ? 'E' : digit;
}

void appendConstant(xlsStringBuffer& out, const xlsOperand& value) {
    if (value.isNumber()) return appendNumber(out, value.getValue());
    if (!value.isText()) {
        out += toText(value).view();
        return;
    }
    out += '"';
    // Doubles the quotes that readQuoted() reduces to one, so a"b is written as "a""b".
    for (char16_t unit : value.getText().view()) out.append(unit == '"' ? 2 : 1, unit);
    out += '"';
}

void appendArray(xlsStringBuffer& out, const xlsOperandMatrix& array) {
    for (int32_t row = 0; row < array.getRows(); ++row) {
        for (int32_t column = 0; column < array.getColumns(); ++column) {
            // Each element brings the sign before it: the brace for the very first, a semicolon at
            // the start of later rows, a comma elsewhere.
            out += column > 0 ? ',' : row > 0 ? ';' : '{';
            const xlsOperand& element = array.element(row, column);
            // The parser wants a constant in every place of an array, so an empty element is
            // written as an empty text.
            appendConstant(out, element.isEmpty() ? xlsOperand(RefString()) : element);
        }
    }
    out += '}';
}

void appendWholeLine(xlsStringBuffer& out, void (*append)(xlsStringBuffer&, int32_t), int32_t index,
                     bool relative) {
    if (!relative) out += '$';
    append(out, index);
}

// Whether a&(b&c) is a&b&c. Sums and products are not always: each step rounds its result.
constexpr bool isAssociative(Ptg infix) { return infix == Ptg::Concat || IsReferenceOperator(infix); }

// In a call a comma separates the arguments, so a union needs parentheses there.
constexpr int levelInText(const xlsFormulaOperator& op) {
    // One past the loosest level, so the test for arguments encloses a union and nothing else.
    return op.ptg == Ptg::Union ? xlsFormulaOperator::kLoosestLevel + 1 : op.level;
}

// A piece of finished text on the stack. The tightest level, for constants, references and calls,
// is below that of any operator, so such a text never gets parentheses from precedence.
struct PrintedOperand {
    static constexpr int kTightest = -1;

    // Without parentheses to add, the level has to stay, as the text is still open to the
    // operators around it.
    void enclose(size_t parentheses = 1) {
        text.insert(0, parentheses, '(').append(parentheses, ')');
        if (parentheses > 0) level = kTightest;
    }
    // In XLS files parentheses have tokens of their own, which some programs leave out.
    void encloseIfLooserThan(int wanted) {
        if (level > wanted) enclose();
    }

    xlsStringBuffer text;
    int level = kTightest;  // of the operator that was applied last
};

// Processes the tokens like the interpreter, but with a stack of texts.
class xlsFormulaPrinter {
public:
    xlsFormulaPrinter(const FormulaSite& site, const BookNumbers& numberOf, bool namesTables)
        : m_site(site), m_numberOf(numberOf), m_namesTables(namesTables) {}

    // Expects the tokens in stack order, operands first. Tokens of the kind Attr have no text and
    // leave the stack alone.
    RefString print(const xlsCompiledFormula& formula) {
        for (const xlsFormulaToken& token : formula.tokens()) {
            if (token.ptg == Ptg::Attr) continue;
            if (token.call())
                appendCallText(*token.call());
            else if (token.operandCount() > 0)
                combineOperator(OperatorOf(token.ptg));
            else
                appendOperand(m_operands.emplace_back().text, token);
            // Comes before the next token uses the text. Enclosed text counts as tightest, so
            // precedence doesn't add a second pair.
            m_operands.back().enclose(token.parenCount);
        }
        return std::u16string_view(m_operands.back().text);
    }

private:
    void combineOperator(const xlsFormulaOperator& op) {
        const int level = levelInText(op);
        PrintedOperand& last = m_operands.back();
        switch (op.position) {
            case xlsFormulaOperator::kPrefix:
                // A sign and a percent sign can be applied in any order.
                last.encloseIfLooserThan(OperatorOf(Ptg::Percent).level);
                last.text.insert(0, op.text);
                break;
            case xlsFormulaOperator::kPostfix:
                last.encloseIfLooserThan(level);
                last.text += op.text;
                break;
            case xlsFormulaOperator::kInfix:
                PrintedOperand& left = m_operands.end()[-2];
                left.encloseIfLooserThan(level);
                // The parser groups equal levels to the left, so an equal right operand needs
                // parentheses: 1-(2-3) keeps them, while (1-2)-3 can do without. Associative
                // operators can drop them on both sides.
                last.encloseIfLooserThan(isAssociative(op.ptg) ? level : level - 1);
                left.text.append(op.text).append(last.text);
                m_operands.pop_back();
        }
        // After an infix operator the left text is on top and stands for the whole expression.
        m_operands.back().level = level;
    }

    void appendCallText(const TokenCall& call) {
        // The arguments are the topmost texts in the order of writing. For a user function the
        // first of them is its name, which is included in the count.
        const auto first = m_operands.end() - call.argumentCount;
        auto argument = first;
        xlsStringBuffer text;
        if (call.function->number == kUserFunction) {
            text = argument++->text;
        } else {
            if (m_numberOf) text = PrefixInXlsx(*call.function);
            appendAscii(text, call.function->name);
        }
        // A call whose name is gone becomes just the error, and its arguments are dropped with it.
        if (text != ErrorText(CellError::Ref)) {
            text += '(';
            for (; argument != m_operands.end(); ++argument) {
                argument->encloseIfLooserThan(xlsFormulaOperator::kLoosestLevel);
                text.append(argument->text).append(argument + 1 != m_operands.end(), ',');
            }
            text += ')';
        }
        m_operands.erase(first, m_operands.end());
        m_operands.push_back({std::move(text)});
    }

    void appendOperand(xlsStringBuffer& out, const xlsFormulaToken& token) const {
        if (const TokenReference* reference = token.reference()) {
            // The table number 0 stands for no table.
            const bool isOfTable = reference->table.table != 0;
            if (isOfTable && m_namesTables && appendTablePart(out, *reference)) return;
            // The parser stores a table's cells with their sheet even on the formula's own sheet.
            // An address written in place of the table's name doesn't need it there.
            const bool isOnOwnSheet = isOfTable && m_site.sheet && sheetOf(*reference) == m_site.sheet;
            if (reference->externSheet && !isOnOwnSheet) appendSheetPart(out, *reference->externSheet);
            // Not every program that reads XLSX files knows an address on a deleted sheet.
            if (m_numberOf && reference->externSheet && isDeleted(*reference->externSheet)) return;
            appendAddress(out, *reference, token.ptg == Ptg::Area || token.ptg == Ptg::Area3d);
        } else if (const TokenName* name = token.name()) {
            appendName(out, *name);
        } else if (token.ptg == Ptg::Array) {
            appendArray(out, *token.array());
        } else {
            appendConstant(out, token.constant());
        }
    }

    void appendName(xlsStringBuffer& out, const TokenName& name) const {
        if (!name.definedName) {
            // Only a name from another workbook gets a sheet part; one from an add-in is written
            // bare.
            if (name.externSheet->book->kind() == xlsExternBook::Kind::Workbook)
                appendSheetPart(out, *name.externSheet);
            // The items of other programs' data may have any characters.
            const std::u16string_view text = name.externName->name.view();
            const bool quoted = !IsPlainName(text);
            out.append(quoted, '\'');
            appendQuotedName(out, text);
            out.append(quoted, '\'');
            return;
        }
        // Has to come before the lookup of the sheet, since this number stands for no sheet at
        // all.
        if (name.definedName->getSheet() == xlsDefinedName::kDeletedSheet) {
            out += ErrorText(CellError::Ref);
            return;
        }
        // A name that is local to another sheet must be written with that sheet.
        const xlsSheet* home = m_site.workbook->getSheet(name.definedName->getSheet() - 1);
        // The name's sheet number is one above the sheet's index. On its own sheet a local name is
        // written bare, unless the formula gave a sheet with it.
        if (home && (home != m_site.sheet || name.externSheet)) {
            AppendSheetName(out, home->name().view());
            out += '!';
        } else if (name.externSheet && name.externSheet->hasSheets()) {
            appendSheetPart(out, *name.externSheet);
        }
        out += SpellingOfFunction(name.definedName->getNameText().view());
    }

    bool isOwn(const xlsExternBook& book) const { return book.workbook() == m_site.workbook; }
    // For the own workbook this is false even at book level, so isDeleted() then goes by
    // hasSheets().
    bool isWholeBook(const xlsExternSheet& sheets) const {
        return sheets.firstSheet == xlsExternSheet::kBookLevel && !isOwn(*sheets.book);
    }
    bool isDeleted(const xlsExternSheet& sheets) const {
        // An index behind the last sheet of the book counts as deleted too.
        return !isWholeBook(sheets) && (!sheets.hasSheets() || sheets.lastSheet >= sheets.book->sheetCount());
    }

    void appendSheetPart(xlsStringBuffer& out, const xlsExternSheet& sheets) const {
        if (isDeleted(sheets)) {
            out += ErrorText(CellError::Ref);
            return;
        }
        const xlsExternBook& book = *sheets.book;
        const bool isOwn = this->isOwn(book), isWholeBook = this->isWholeBook(sheets);

        xlsStringBuffer part;
        bool quoted = false;
        const auto add = [&](std::u16string_view before, const RefString& text,
                             std::u16string_view after = {}) {
            // One piece that needs quotes puts the whole part in quotes, as in '[My
            // Prices.xls]Jan:Dec'!. The brackets and the colon added around the pieces don't
            // count.
            quoted |= needsQuotes(text.view());
            part.append(before).append(text.view()).append(after);
        };
        // XLSX files give the number of the link, which findBook() resolves; other text has the
        // file's name. The name stands in brackets only before a sheet, and alone for a whole
        // workbook.
        if (!isOwn && m_numberOf)
            part.append(u"[").append(RefString::number(m_numberOf(book)).view()) += ']';
        else if (!isOwn)
            add(isWholeBook ? u"" : u"[", book.baseName(), isWholeBook ? u"" : u"]");
        if (!isWholeBook) add(u"", book.sheetNameAt(sheets.firstSheet));
        if (sheets.lastSheet != sheets.firstSheet) add(u":", book.sheetNameAt(sheets.lastSheet));

        out.append(quoted, '\'');
        appendQuotedName(out, part);
        out.append(quoted, '\'') += '!';
    }

    // Null for several, and for those of another workbook.
    xlsSheet* sheetOf(const TokenReference& reference) const {
        xlsSheet* sheet = referencedSheet(reference, m_site.sheet);
        return sheet && &sheet->workbook() == m_site.workbook ? sheet : nullptr;
    }

    // False as well if the reference isn't to a single sheet of this workbook, and appendAddress()
    // then writes the error.
    bool isEmptyLikeLastColumn(const TokenReference& reference, const xlsCellRange& range) const {
        xlsSheet* sheet = sheetOf(reference);
        return sheet && IsEmptyLikeLastColumn(*sheet, range);
    }

    // False where the cells are no longer what the table has there.
    bool appendTablePart(xlsStringBuffer& out, const TokenReference& reference) const {
        xlsSheet* const sheet = sheetOf(reference);
        const PlacedTable table{sheet, sheet ? findTable(*sheet, reference.table.table) : nullptr};
        if (!table) return false;
        const xlsCellRange range = reference.rangeFrom(m_site.row, m_site.column);
        // A name has no row of its own, so its rows can't be compared with those of the table. It
        // is enough that the columns lie within the table. Any other reference must cover exactly
        // the cells the table has for that part.
        const bool isOwnRowOfName = !m_site.sheet && reference.table.rows == TableRows::own;
        if (isOwnRowOfName
                ? range.firstCol < table.table->range.firstCol || range.lastCol > table.table->range.lastCol
                : table.table->cellsOf(reference.table, range) != range)
            return false;
        AppendTableReference(out, table, {reference.table, range}, m_site, bool(m_numberOf));
        return true;
    }

    CellPosition placeOf(const RefCorner& corner) const {
        CellPosition cell{corner.rowFrom(m_site.row), corner.columnFrom(m_site.column)};
        // A name's relative places are counted without a cell, so one among the last kFarthestBack
        // rows or columns means a step back over the edge. It keeps its distance from the end in
        // the grid of XLSX files: row kRowCount - 1 becomes kLargeGridRows - 1, and likewise for
        // columns.
        const bool isNameInXlsx = m_numberOf && !m_site.sheet;
        if (isNameInXlsx && corner.rowRelative && cell.row >= kRowCount - kFarthestBack)
            cell.row += kLargeGridRows - kRowCount;
        if (isNameInXlsx && corner.columnRelative && cell.col >= kColumnCount - kFarthestBack)
            cell.col -= kColumnCount - kLargeGridColumns;
        return cell;
    }

    void appendAddress(xlsStringBuffer& out, const TokenReference& reference, bool isArea) const {
        xlsCellRange range(placeOf(reference.first), placeOf(reference.last));
        // Relative corners can change places when they are moved. The ordered range serves only
        // the tests; the corners are written as they are stored.
        range.normalize();
        int32_t lastColumn = WrittenLastColumn(range);
        // Whole rows are written without columns, so the narrower grid of XLSX files doesn't
        // affect them. Other ranges that begin beyond it become the error, or are drawn back to
        // its last column if they are as empty as that one.
        if (m_numberOf && !range.spansAllColumns()) {
            if (range.firstCol >= kLargeGridColumns && !isEmptyLikeLastColumn(reference, range)) {
                out += ErrorText(CellError::Ref);
                return;
            }
            lastColumn = std::min(lastColumn, kLargeGridColumns - 1);
        }
        const auto appendCorner = [&](const RefCorner& corner, int32_t rowsBelow) {
            CellPosition cell = placeOf(corner);
            // Only the last corner gets this, so an area reaching below the grid keeps the row it
            // was written with.
            if (rowsBelow > 0) cell.row = kLastRow + rowsBelow;
            cell.col = std::min(cell.col, lastColumn);
            // Rows are tested first, so a range over the whole grid is written as rows. An area
            // with rows below the grid isn't a whole column, since that would lose its last row.
            if (range.spansAllColumns())
                appendWholeLine(out, AppendRowNumber, cell.row, corner.rowRelative);
            else if (range.spansAllRows() && reference.rowsBelow == 0)
                appendWholeLine(out, AppendColumnLetters, cell.col, corner.columnRelative);
            else
                AppendCellRefA1(out, cell, {!corner.rowRelative, !corner.columnRelative});
        };
        appendCorner(reference.first, 0);
        if (!isArea) return;
        out += ':';
        appendCorner(reference.last, reference.rowsBelow);
    }

    FormulaSite m_site;
    // Held by reference, so the caller's object has to outlive the printer. If it is empty, the
    // text isn't for an XLSX file.
    const BookNumbers& m_numberOf;
    bool m_namesTables;
    std::vector<PrintedOperand> m_operands;
};

}  // namespace

// Any cell of an array block gives the same text, as relative references are resolved from the
// block's first cell.
RefString formulaToText(const xlsCompiledFormula& formula, const FormulaSite& site,
                        const BookNumbers& numberOf, bool namesTables) {
    return xlsFormulaPrinter(site.baseOf(formula), numberOf, namesTables).print(formula);
}

}  // namespace kx::sheet
