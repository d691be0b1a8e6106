/*
 * Turns the text of a formula into compiled tokens by recursive descent. Each text gets a parser
 * of its own, which starts at the loosest operator level; the rules for operands, calls, arrays,
 * references and tables then call each other and share one scan position, one builder and one
 * result. Operands reach the builder before the operator or function that uses them, which gives
 * the order a stack machine needs. A rule that gives up a reading has to put the position back,
 * since the next attempt starts there. Lookups of sheets and books can add entries to the engine
 * even if the text fails later.
 */
#include <algorithm>

#include "engine/common/scoped_value.h"
#include "engine/common/text/characters.h"
#include "engine/sheet/formula/formula_engine.h"
#include "engine/sheet/formula/formula_text.h"
#include "engine/sheet/formula/function_def.h"
#include "engine/sheet/formula/later_functions.h"
#include "engine/sheet/formula/operators.h"
#include "engine/sheet/formula/table_reference.h"
#include "engine/sheet/model/workbook.h"
#include "engine/sheet/text/reference_text.h"
#include "engine/sheet/text/text_scanner.h"

namespace kx::sheet {
namespace {

// Other programs nest 64 functions, each of them perhaps within parentheses and operators. A level takes
// about 600 bytes of the task's stack.
constexpr int kDeepestNesting = 500;
// Counted in UTF-16 units after doubled quotes have become single ones. A text of exactly 255
// still passes.
constexpr size_t kLongestText = 255;
// Column indexes start at 0, so A to IV, 0 to 255, lie below this limit.
constexpr int32_t kOldGridColumns = 256;

// Units above 0xFF all pass, both halves of a surrogate pair among them. Digits and points can't
// begin a name, which leaves numbers to readConstant().
bool startsName(char16_t unit) { return isLetter(unit) || unit > 0xFF || unit == '_' || unit == '\\'; }
bool continuesName(char16_t unit) {
    return startsName(unit) || IsAsciiDigit(unit) || unit == '.' || unit == '?';
}
// The colon and the brackets let one scan cover Jan:Dec or [Book]Sheet. It also runs over a plain
// range such as A1:B2, and readSheetPart() goes back when no exclamation mark follows.
bool continuesSheetPart(char16_t unit) {
    return continuesName(unit) || unit == ':' || unit == '[' || unit == ']';
}

// A parser by precedence climbing. A rule that fails records the error and returns false, and so do all its
// callers.
class xlsFormulaParser {
public:
    xlsFormulaParser(std::u16string_view text, const FormulaSite& site, const ParseOptions& options)
        : m_text(text), m_site(site), m_options(options), m_engine(site.workbook->getFormulaEngine()) {}

    ParsedFormula parse() {
        // The end is checked only after a whole expression, so "1+2)" gives TextLeftOver instead
        // of a formula for 1+2.
        if (parseLevel(xlsFormulaOperator::kLoosestLevel) && (atEnd() || fail(ParseError::TextLeftOver))) {
            m_result.formula = m_options.arrayBlock ? m_builder.endArrayFormula(*m_options.arrayBlock)
                                                    : m_builder.endFormula(m_options.kind);
            if (!m_result.formula) fail(ParseError::UnexpectedToken);
        }
        return std::move(m_result);
    }

private:
    // Keeps the first error, which is nearest to the cause; rules further out often report a more
    // general one while they fail in turn.
    bool fail(ParseError error) {
        if (m_result.error == ParseError::None) m_result.error = error;
        return false;
    }
    bool atEnd() {
        m_text.skipWhitespace();
        return m_text.atEnd();
    }
    // The blanks stay skipped even if the unit isn't there. Where a blank could mean an
    // intersection, the caller has to seek back or use m_text.accept().
    bool accept(char16_t unit) {
        m_text.skipWhitespace();
        return m_text.accept(unit);
    }

    // ---- Operators

    // An expression whose operators bind at least as tightly as `level`.
    bool parseLevel(int level) {
        // Only success lowers the depth again. A failure ends the whole parse, so the count no
        // longer matters then.
        if (++m_depth > kDeepestNesting) return fail(ParseError::NestedTooDeep);
        if (!parsePrefixed(level)) return false;
        while (const xlsFormulaOperator* next = acceptOperator(level)) {
            // The tighter an operator binds, the lower its level. The right operand may hold only
            // tighter ones, so equal ones group to the left: in 1-2-3 the first minus takes just
            // 2, and the next round of the loop subtracts 3.
            if (next->position == xlsFormulaOperator::kInfix && !parseLevel(next->level - 1)) return false;
            m_builder.addOperator(next->ptg);
        }
        --m_depth;
        return true;
    }

    bool parsePrefixed(int level) {
        m_text.skipWhitespace();
        if (!m_text.peekIs('-') && !m_text.peekIs('+')) return parseOperand();
        const xlsFormulaOperator& sign = OperatorOf(m_text.next() == '-' ? Ptg::UnaryMinus : Ptg::UnaryPlus);
        // The operand of a looser sign would take in operators that belong to a level further out.
        if (sign.level > level) return fail(ParseError::UnexpectedToken);
        // Asking for the sign's own level lets it be repeated, as in --1.
        if (!parseLevel(sign.level)) return false;
        m_builder.addOperator(sign.ptg);
        return true;
    }

    const xlsFormulaOperator* acceptOperator(int level) {
        // Taken before any blanks. If the operator is too loose for this level, an outer one reads
        // it again and must see the blanks too, as they may be the operator themselves.
        const size_t start = m_text.pos();
        const xlsFormulaOperator* found = readOperator();
        if (found && found->level <= level) return found;
        m_text.seek(start);
        return nullptr;
    }

    const xlsFormulaOperator* readOperator() {
        const bool afterSpace = m_text.peekIs(' ');
        // Tested before a blank can count as an operator, so blanks before the end, a closing
        // parenthesis or a separating comma mean nothing.
        if (atEnd() || m_text.peekIs(')') || (m_inArguments && m_text.peekIs(','))) return nullptr;
        // The first text that fits wins, so where one operator's text begins another's, their
        // order in the list decides.
        for (const xlsFormulaOperator& candidate : FormulaOperators()) {
            if (candidate.position == xlsFormulaOperator::kPrefix) continue;
            if (!m_text.restText().starts_with(candidate.text)) continue;
            m_text.skip(candidate.text.size());
            return &candidate;
        }
        // A blank intersects only if no other operator follows it: "A1 + B1" adds, "A1 B1"
        // intersects.
        return afterSpace ? &OperatorOf(Ptg::Intersect) : nullptr;
    }

    // ---- Operands

    bool parseOperand() {
        if (m_text.accept('(')) return parseParenthesized();
        if (m_text.accept('{')) return parseArray();
        if (const xlsExternSheet* sheets = readSheetPart()) return parseQualified(*sheets);

        const size_t start = m_text.pos();
        const std::u16string_view word = readName();
        // Functions come before addresses, so LOG10(2) is a call although LOG10 looks like a cell
        // too. Blanks may stand before the parenthesis.
        if (const xlsFunctionDef* function = FindFunction(SpellingOfFunction(word)); function && accept('('))
            return parseCall(*function);
        // Goes back over blanks that accept() skipped. Other names need the parenthesis directly
        // behind them here, because "sales (A1)" with a defined name is an intersection. The last
        // line of this method allows blanks once every other reading has failed.
        m_text.seek(start + word.size());
        if (!word.empty() && m_text.accept('(')) return parseNamedCall(word);
        // The word is empty if the brackets stand alone, as in [Price]; TableNamed() then has only
        // the site to go by.
        if (m_text.peekIs('[')) return parseTableReference(start, word);

        m_text.seek(start);
        // A reference to the formula's own cell returns true with an error recorded, hence the
        // second test.
        if (readReference(nullptr)) return m_result.error == ParseError::None;
        if (const std::optional<xlsOperand> constant = readConstant()) {
            m_builder.addConstant(*constant);
            // Rows in another form, or none of the sheet's.
            return !constant->isNumber() || !accept(':') || fail(ParseError::UnexpectedToken);
        }
        if (xlsDefinedName* name = findName(readName(), *m_site.workbook, m_site.sheet)) {
            m_builder.addName({.definedName = name});
            return true;
        }
        m_text.seek(start + word.size());
        // A table's name without brackets. A defined name of the same spelling has been taken
        // before this.
        if (!word.empty() && findTable(*m_site.workbook, word)) return parseTableReference(start, word);
        return accept('(') ? parseNamedCall(word) : fail(ParseError::UnexpectedToken);
    }

    bool parseParenthesized() {
        {
            // Inside parentheses a comma unites references again, even within a call: SUM((A1,B1))
            // has one argument.
            const ScopedValue inside(m_inArguments, false);
            if (!parseLevel(xlsFormulaOperator::kLoosestLevel)) return false;
        }
        // Kept with the formula, so that the printer can write back parentheses that precedence
        // alone would not need.
        m_builder.parenthesizeLast();
        return accept(')') || fail(ParseError::MissingParenthesis);
    }

    // Returns a view of the scanned text and leaves the position behind it. The view is empty, and
    // the position unmoved, if no name begins here. Blanks are not skipped.
    std::u16string_view readName() {
        const size_t start = m_text.pos();
        if (!startsName(m_text.peek())) return {};
        while (continuesName(m_text.peek())) m_text.advance();
        return m_text.text().substr(start, m_text.pos() - start);
    }

    static xlsDefinedName* findName(std::u16string_view word, const xlsWorkbook& workbook,
                                    const xlsSheet* sheet) {
        constexpr std::u16string_view kBuiltInPrefix = u"_xlnm.";
        // XLSX files write built-in names with this prefix, while the workbook is asked for the
        // bare name.
        if (word.starts_with(kBuiltInPrefix)) word.remove_prefix(kBuiltInPrefix.size());
        return word.empty() ? nullptr : workbook.findName(word, sheet);
    }

    // ---- Constants

    std::optional<xlsOperand> readConstant() {
        if (m_text.peekIs('"')) return readString();
        if (const std::optional<CellError> error = parseErrorText(m_text.restText())) {
            m_text.skip(ErrorText(*error).size());
            return *error;
        }
        const size_t start = m_text.pos();
        const std::u16string_view word = readName();
        // The whole word has to match, so TRUE_COST is left to be read as a name.
        if (equalsIgnoreCase(word, u"TRUE")) return true;
        if (equalsIgnoreCase(word, u"FALSE")) return false;
        m_text.seek(start);
        return m_text.parseNumber();
    }

    // Reads a text in quotes, in which a doubled quote stands for a single one. The position is at the
    // opening quote.
    std::optional<std::u16string> readQuoted() {
        const char16_t quote = m_text.next();
        std::u16string content;
        while (!m_text.atEnd()) {
            const char16_t unit = m_text.next();
            // accept() takes the second quote of a pair and one is kept, so "a""b" gives a"b. A
            // single quote ends the text.
            if (unit == quote && !m_text.accept(quote)) return content;
            content += unit;
        }
        return std::nullopt;
    }

    std::optional<xlsOperand> readString() {
        const std::optional<std::u16string> text = readQuoted();
        if (text && text->size() <= kLongestText) return RefString(*text);
        // A more general error reported later doesn't replace this one.
        fail(text ? ParseError::TextTooLong : ParseError::UnterminatedText);
        return std::nullopt;
    }

    bool parseArray() {
        std::vector<xlsOperand> elements;
        size_t columns = 0;
        do {
            const size_t rowStart = elements.size();
            do {
                m_text.skipWhitespace();
                const std::optional<xlsOperand> element = readConstant();
                // Every place needs a constant; expressions, cell references and empty places are
                // refused.
                if (!element) return fail(ParseError::UnexpectedToken);
                elements.push_back(*element);
            } while (accept(','));
            // The first row sets the width, which is at least 1. For {1,2;3,4} it is 2, the second
            // row has 4 - 2 = 2 elements, and 4 / 2 gives 2 rows. {1,2;3} fails, as its second row
            // has only 3 - 2 = 1.
            if (rowStart == 0) columns = elements.size();
            if (elements.size() - rowStart != columns) return fail(ParseError::UnexpectedToken);
        } while (accept(';'));

        xlsOperandMatrix matrix(static_cast<int32_t>(elements.size() / columns),
                                static_cast<int32_t>(columns));
        std::ranges::move(elements, matrix.values().begin());
        m_builder.addArrayConstant(std::move(matrix));
        return accept('}') || fail(ParseError::UnexpectedToken);
    }

    // ---- Calls, from behind the opening parenthesis

    xlsDefinedName* findNameToCall(std::u16string_view word) const {
        // The word as written goes first, then its form from NameOfFunction(), and last the
        // caller's own lookup if the options have one.
        for (const RefString& text : {RefString(word), NameOfFunction(word)})
            if (xlsDefinedName* name = findName(text.view(), *m_site.workbook, m_site.sheet)) return name;
        return m_options.nameOfFunction ? m_options.nameOfFunction(word) : nullptr;
    }

    bool parseNamedCall(std::u16string_view word) {
        // An add-in function wins over a defined name of the same spelling.
        if (FindAddInFunction(word)) {
            xlsExternBook& book = m_engine.addInBook();
            m_builder.addName(
                {.externSheet = &bookLevelOf(book), .externName = &book.findOrAddExternName(word)});
        } else if (xlsDefinedName* name = findNameToCall(word)) {
            m_builder.addName({.definedName = name});
        } else {
            return fail(ParseError::UnexpectedToken);
        }
        // The name is already on the stack as the first operand, so counting starts at 1 and
        // f(2,3) ends with 3. The printer takes that operand off first to get the function's name.
        return parseCall(*GetFunctionDef(kUserFunction), 1);
    }

    bool parseCall(const xlsFunctionDef& function, int32_t count = 0) {
        const ScopedValue inside(m_inArguments, true);
        if (!accept(')')) {
            do {
                // An empty place counts as an argument: F(1,,2) has three and F(,) has two, while
                // F() has none. At the end of the text parseLevel() is left to report the error.
                if (!atEnd() && (m_text.peekIs(',') || m_text.peekIs(')')))
                    m_builder.addConstant({});
                else if (!parseLevel(xlsFormulaOperator::kLoosestLevel))
                    return false;
                ++count;
            } while (accept(','));
            // For a user function the count compared here, and with minArgs below, includes the
            // operand that holds the name.
            if (!accept(')') || count > function.maxArgs) return fail(ParseError::MissingParenthesis);
        }
        m_builder.addFunction(function.number, count);
        return count >= function.minArgs || fail(ParseError::TooFewArguments);
    }

    // ---- References

    bool readReference(const xlsExternSheet* sheets) {
        const size_t start = m_text.pos();
        // Where a name from the same start would end. isNameAfterAll() compares it with the end of
        // the address.
        const size_t nameEnd = start + readName().size();
        m_text.seek(start);
        std::optional<xlsRefParse> found = parseReference(m_text);
        if (!found) return false;
        if (isNameAfterAll(*found, start, nameEnd)) {
            m_text.seek(start);
            return false;
        }

        xlsCellRange& range = found->range;
        // Has to come first, as the tests for whole rows and columns below look at the extended
        // range.
        ExtendToOurGrid(range);
        // A whole column stays one wherever the formula is copied.
        if (range.spansAllRows() && found->rowsBelow == 0) found->first.row = found->last.row = true;
        if (range.spansAllColumns()) found->first.column = found->last.column = true;
        const auto corner = [this](CellPosition cell, Absolute absolute) {
            return RefCorner::at(cell.row, cell.col, !absolute.row, !absolute.column, m_site.row,
                                 m_site.column);
        };
        // Only an area carries rowsBelow, the distance of its written last row from the last row
        // of the grid. The printer adds it again.
        if (found->isRange)
            m_builder.addArea(corner(range.topLeft(), found->first), corner(range.bottomRight(), found->last),
                              sheets, found->rowsBelow);
        else
            m_builder.addCellRef(corner(range.topLeft(), found->first), sheets);

        // Only ranges on the formula's own sheet are listed, whether the text names that sheet or
        // not. The listed piece of text begins behind the exclamation mark.
        if (!sheets || (m_site.sheet && sheets->hasSheets() &&
                        *sheets == m_engine.findOrAddExternSheet(*m_site.sheet))) {
            m_result.references.push_back({range, start, m_text.pos()});
            // Only recorded, since the text was a valid reference; the callers look at
            // m_result.error.
            if (m_options.refuseOwnCell && range.contains(m_site.row, m_site.column))
                fail(ParseError::OwnCell);
        }
        return true;
    }

    // From behind the name of the table.
    bool parseTableReference(size_t start, std::u16string_view name) {
        const PlacedTable table = TableNamed(name, m_site);
        const bool hasItems = m_text.accept('[');
        const std::vector<TableItem> items = hasItems ? ReadTableItems(m_text) : std::vector<TableItem>();
        // Whether the items were read to their end shows in the bracket just before the position.
        if (hasItems && m_text.charAt(-1) != ']') return fail(ParseError::UnexpectedToken);
        // A defined name or a formula of the kind Reference has no row of its own to offer, so
        // FindTableCells() gets none.
        const bool isName = !m_site.sheet || m_options.kind == FormulaKind::Reference;
        const std::optional<TableCells> cells =
            table ? FindTableCells(table, items, isName ? std::nullopt : std::optional(m_site.row))
                  : std::nullopt;
        if (!cells) return fail(ParseError::UnexpectedToken);

        const auto& [part, range] = *cells;
        // The own row is stored as relative, so it moves with the formula. Columns are absolute,
        // and copies keep to the same columns of the table.
        const bool isOwnRow = part.rows == TableRows::own, isOwnSheet = table.sheet == m_site.sheet;
        const auto corner = [&](CellPosition cell) {
            return RefCorner::at(cell.row, cell.col, isOwnRow, false, m_site.row, m_site.column);
        };
        // With its sheet, copies on other sheets go on meaning the same table.
        m_builder.addTableCells(
            corner(range.topLeft()), corner(range.bottomRight()),
            isOwnRow && isOwnSheet ? nullptr : &m_engine.findOrAddExternSheet(*table.sheet), part);
        if (!isOwnSheet) return true;
        m_result.references.push_back({range, start, m_text.pos()});
        return !m_options.refuseOwnCell || !range.contains(m_site.row, m_site.column) ||
               fail(ParseError::OwnCell);
    }

    // "Q1.sales" begins like a cell reference, and "TAX1" is one only since sheets have more than 256
    // columns.
    bool isNameAfterAll(const xlsRefParse& found, size_t start, size_t nameEnd) const {
        // A1 ends with the word and lies in column 0, so it stays a cell. In Q1.sales the word
        // goes on behind the address, and TAX has the index 13569, so both are looked up as names.
        // If there is none, the address stands.
        if (nameEnd <= m_text.pos() && found.range.firstCol < kOldGridColumns) return false;
        return findName(m_text.text().substr(start, nameEnd - start), *m_site.workbook, m_site.sheet);
    }

    const xlsExternSheet& bookLevelOf(xlsExternBook& book) {
        return m_engine.findOrAddExternSheet(book, xlsExternSheet::kBookLevel, xlsExternSheet::kBookLevel);
    }

    // "Sheet1!", "'[Prices.xls]Jan:Dec'!", or the "#REF!" that stands for a deleted sheet before an address.
    const xlsExternSheet* readSheetPart() {
        const size_t start = m_text.pos();
        // Alone, #REF! is a constant. It is a sheet part only if an address, a name or another
        // error follows directly, as in #REF!A1.
        if (m_text.matchNoCase(ErrorText(CellError::Ref)) &&
            (continuesName(m_text.peek()) || m_text.peekIs('$') || m_text.peekIs('#'))) {
            return &m_engine.findOrAddExternSheet(m_engine.findOrAddSupBook(*m_site.workbook),
                                                  xlsExternSheet::kDeleted, xlsExternSheet::kDeleted);
        }
        m_text.seek(start);

        // The part can be a view of this string, which therefore has to live until resolveSheets()
        // returns.
        std::u16string quoted;
        std::u16string_view part;
        if (m_text.peekIs('\'')) {
            part = quoted = readQuoted().value_or(u"");
        } else {
            while (continuesSheetPart(m_text.peek())) m_text.advance();
            part = m_text.text().substr(start, m_text.pos() - start);
        }
        const xlsExternSheet* sheets = !part.empty() && m_text.accept('!') ? resolveSheets(part) : nullptr;
        // parseOperand() reads the same characters again as a name, an address or a constant.
        if (!sheets) m_text.seek(start);
        return sheets;
    }

    // By its file name, or by its number in the list of links of an XLSX file, where 0 is the workbook
    // itself.
    xlsExternBook* findBook(std::u16string_view name) {
        if (name == u"0") return &m_engine.findOrAddSupBook(*m_site.workbook);
        // Numbers start at 1, so [1] is the first link. If no link with a book has the number, the
        // text is still tried as a file name.
        for (int32_t number = 1; const XlsxExternalReference& link : m_site.workbook->externalReferences)
            if (RefString::number(number++) == name && link.book) return link.book;
        return m_engine.findSupBook(name);
    }

    const xlsExternSheet* resolveSheets(std::u16string_view part) {
        xlsExternBook* book = &m_engine.findOrAddSupBook(*m_site.workbook);
        const size_t open = part.find('[');
        // A search from npos finds nothing, so a closing bracket counts only behind an opening
        // one. In [Prices.xls]Jan:Dec they are at 0 and 11, which gives the 10 characters of
        // Prices.xls and leaves Jan:Dec. A path before the opening bracket is dropped. A sheet of
        // this workbook with brackets in its name goes first.
        const size_t close = part.find(']', open);
        if (close != part.npos && book->indexOfSheet(part) < 0) {
            book = findBook(part.substr(open + 1, close - open - 1));
            part.remove_prefix(close + 1);
            if (!book) return nullptr;
            if (part.empty()) return &bookLevelOf(*book);
        }

        // Without a colon both ends are the same sheet.
        const size_t colon = part.find(':');
        const int32_t first = book->indexOfSheet(part.substr(0, colon));
        const int32_t last = colon == part.npos ? first : book->indexOfSheet(part.substr(colon + 1));
        if (first >= 0 && last >= 0) return &m_engine.findOrAddExternSheet(*book, first, last);
        // Text that names no sheet may name a workbook, as in Prices.xls!rate.
        book = m_engine.findSupBook(part);
        return book ? &bookLevelOf(*book) : nullptr;
    }

    bool parseQualified(const xlsExternSheet& sheets) {
        // Once the address is lost, the sheet is dropped as well and only the error is kept.
        if (m_text.matchNoCase(ErrorText(CellError::Ref))) {
            m_builder.addConstant(CellError::Ref);
            return true;
        }
        // A whole workbook has names but no cells to address.
        if (sheets.firstSheet != xlsExternSheet::kBookLevel && readReference(&sheets))
            return m_result.error == ParseError::None;

        const std::u16string quoted = m_text.peekIs('\'') ? readQuoted().value_or(u"") : u"";
        const std::u16string_view word = quoted.empty() ? readName() : quoted;
        const xlsWorkbook* workbook = sheets.book->workbook();
        xlsDefinedName* name =
            workbook ? findName(word, *workbook, workbook->getSheet(sheets.firstSheet)) : nullptr;
        // If the book has its workbook at hand, the name must exist there. For any other book the
        // name is added unchecked.
        if (word.empty() || (workbook && !name)) return fail(ParseError::UnexpectedToken);
        if (workbook == m_site.workbook)
            m_builder.addName({.definedName = name, .externSheet = &sheets});
        else
            m_builder.addName(
                {.externSheet = &sheets, .externName = &sheets.book->findOrAddExternName(word)});
        // Directly behind the name only, since a blank before the parenthesis means an
        // intersection.
        return !m_text.accept('(') || parseCall(*GetFunctionDef(kUserFunction), 1);
    }

    xlsString m_text;
    // The site and the options belong to the caller of parseFormula(), so a parser must not
    // outlive that call.
    const FormulaSite& m_site;
    const ParseOptions& m_options;
    xlsFormulaEngine& m_engine;
    xlsFormulaBuilder m_builder;
    ParsedFormula m_result;
    int m_depth = 0;
    bool m_inArguments = false;  // a comma separates there, and unites references anywhere else
};

}  // namespace

FormulaSite::FormulaSite(xlsSheet& sheet, int32_t row, int32_t column)
    : workbook(&sheet.workbook()), sheet(&sheet), row(row), column(column) {}

// The relative references of an array block count from its first cell. If the block starts at row
// 4 and the text is wanted for row 6, the base is row 4; workbook and sheet stay the same.
FormulaSite FormulaSite::baseOf(const xlsCompiledFormula& formula) const {
    FormulaSite base = *this;
    if (const auto& block = formula.arrayBlock()) {
        base.row = block->firstRow;
        base.column = block->firstCol;
    }
    return base;
}

// The printer puts external names in quotes if this is false.
bool IsPlainName(std::u16string_view text) {
    return !text.empty() && startsName(text[0]) && std::ranges::all_of(text, continuesName);
}

ParsedFormula parseFormula(std::u16string_view text, const FormulaSite& site, const ParseOptions& options) {
    return xlsFormulaParser(text, site, options).parse();
}

}  // namespace kx::sheet
