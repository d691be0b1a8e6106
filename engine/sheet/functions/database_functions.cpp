// Aggregates of one column of a list, over the records that match a range of criteria.
//
// The first row of both ranges names the columns. A record passes when it meets all conditions of any one row
// of the criteria.
#include "engine/sheet/functions/criteria.h"
#include "engine/sheet/functions/function_tables.h"
#include "engine/sheet/functions/sample.h"

namespace kx::sheet {
namespace {

// Reads the criteria once, on construction, into `m_alternatives`: the outer list holds the rows
// of the criteria, of which one must hold, and each inner list the conditions of that row, which
// must hold together. `findMatchingRows` then tests the records against it. Columns are counted
// from 0 and rows from the headings, so row 1 is the first record.
class xlsDatabaseFilter {
public:
    xlsDatabaseFilter(FunctionCall& call, const SheetArea& database, const SheetArea& criteria)
        : m_call(call), m_database(database, call.cells()), m_criteria(criteria) {
        buildCriteria();
    }

    // By its heading or its number.
    std::optional<int32_t> findColumn(const xlsOperand& field) const {
        // Fractions are cut off, hence the bound of one more than the number of columns: of three
        // columns, 3.9 still picks the last, with index 2.
        if (field.isNumber() && field.getValue() >= 1 && field.getValue() < m_database.columns() + 1)
            return static_cast<int32_t>(field.getValue()) - 1;
        return field.isText() ? findColumnByHeader(field) : std::nullopt;
    }

    // Calls visit(row) for each match. Rows count from the headings.
    template <typename Visit>
    void findMatchingRows(Visit visit) const {
        for (int32_t row = 1; row < m_database.usedRows(); ++row) {
            const auto holds = [&](const CriteriaCondition& condition) {
                return testCondition(condition, row);
            };
            const auto allHold = [&](const auto& conditions) {
                return std::ranges::all_of(conditions, holds);
            };
            // An empty row of the criteria sets no condition, so it lets every record pass
            // whatever the other rows say.
            if (m_acceptsAll || std::ranges::any_of(m_alternatives, allHold)) visit(row);
        }
    }

    const xlsOperand& at(int32_t row, int32_t column) const { return m_database.at(row, column); }

private:
    struct CriteriaCondition {
        xlsCriteria criteria;
        std::optional<int32_t> column;  // without one, no record meets the criteria
        // Instead of both: a formula for the first record, which is evaluated for each record with shifted
        // references.
        const xlsCompiledFormula* computed;
        // The place of the condition on the sheet, from which the references of `computed` are
        // shifted.
        CellPosition cell;
    };

    std::optional<int32_t> findColumnByHeader(const xlsOperand& heading) const {
        // A blank heading finds nothing, and of several equal headings the leftmost wins.
        for (int32_t column = 0; column < m_database.columns() && !heading.isEmpty(); ++column)
            if (at(0, column).getType() == heading.getType() && at(0, column).compare(heading) == 0)
                return column;
        return std::nullopt;
    }

    void buildCriteria() {
        SheetArea conditions = m_criteria;
        // Keeps the row of the headings and moves the start of the area below it, so that headings
        // are not read as conditions.
        const int32_t headingRow = conditions.range.firstRow++;
        int32_t lastRow = headingRow;
        m_call.cells().forEachCell(conditions, [&](int32_t row, int32_t column, const xlsCell& cell) {
            // This must come before `lastRow` is updated: a row with nothing but blanks or empty
            // texts then opens no list and counts as empty below.
            if (!cell.hasValue() || (cell.value().isText() && cell.value().getText().isEmpty())) return;
            // Opens a new list at the first condition of each row. This relies on the cells coming
            // row by row; otherwise the conditions of one row would be split into several
            // alternatives.
            if (std::exchange(lastRow, row) != row) m_alternatives.emplace_back();

            const auto field =
                findColumnByHeader(m_call.cells().value(*conditions.sheet, headingRow, column));
            // A condition under an unknown heading is taken as a formula. If it is a constant,
            // `computed` is null too and its row of the criteria matches no record.
            m_alternatives.back().push_back(
                {{cell.value(), m_call.workbook(), xlsCriteria::PlainText::isBeginning},
                 field,
                 field ? nullptr : cell.formula().get(),
                 {row, column}});
        });
        // With three rows below the headings and conditions in only two of them, 2 < 3 shows that
        // one is empty.
        m_acceptsAll = std::ssize(m_alternatives) < conditions.range.getRowCount();
    }

    bool testCondition(const CriteriaCondition& condition, int32_t row) const {
        if (!condition.computed)
            return condition.column && condition.criteria.matches(at(row, *condition.column));
        // For the first record, row 1, the shift is 0 and the formula is evaluated at its own
        // cell; for row 3 it is evaluated two rows further down.
        const FormulaSite site(*m_criteria.sheet, condition.cell.row + row - 1, condition.cell.col);
        return m_call.interpreter().dereference(m_call.interpreter().evaluateAt(*condition.computed, site)) ==
               true;
    }

    FunctionCall& m_call;
    ValueGrid m_database;
    SheetArea m_criteria;
    std::vector<std::vector<CriteriaCondition>> m_alternatives;
    bool m_acceptsAll = false;  // a row of the criteria is empty
};

// Calls visit(value) with the field of each matching record, or with 1 if no field is given.
template <typename Visit>
void forEachField(FunctionCall& call, bool needsField, Visit visit) {
    const std::optional<SheetArea> database = call.area(0, CellError::Ref);
    const std::optional<SheetArea> criteria = call.area(2, CellError::Ref);
    // Must precede the filter, as the areas are dereferenced there.
    if (call.failed()) return;

    const xlsDatabaseFilter filter(call, *database, *criteria);
    const xlsOperand field = call.firstValue(1);
    if (const std::optional<int32_t> column = filter.findColumn(field))
        filter.findMatchingRows([&](int32_t row) { visit(filter.at(row, *column)); });
    else if (field.isEmpty() && !needsField)
        filter.findMatchingRows([&](int32_t) { visit(1); });
    else if (needsField)
        call.fail(1, field.isError() ? field.getErrorCode() : CellError::Value);
}

template <Aggregate kKind>
xlsEvaluator OfRecords(FunctionCall& call) {
    constexpr bool kCounts = kKind == Aggregate::Count || kKind == Aggregate::CountA;
    // The other aggregates ignore the transition setting of the call.
    constexpr bool kFollowsTransitionRules =
        kCounts || kKind == Aggregate::Sum || kKind == Aggregate::Average;
    AggregateAccumulator collector(kKind, kFollowsTransitionRules && call.usesTransitionRules());
    forEachField(call, !kCounts, [&](const xlsOperand& value) { collector.add(value); });
    return collector.result();
}

xlsEvaluator DGet(FunctionCall& call) {
    xlsOperand only;
    forEachField(call, true, [&](const xlsOperand& value) {
        // An empty `only` means that nothing was found yet. A second value turns it into an error,
        // which is not empty either, so further values leave it an error. Blank fields are passed
        // over: two matching records of which one has a blank field still give a result.
        if (!value.isEmpty()) only = only.isEmpty() ? value : CellError::Num;
    });
    return only.isEmpty() ? CellError::Value : only;
}

constexpr xlsFunctionDef kFunctions[] = {
    {"DAVERAGE", 42, 3, 3, "R", OfRecords<Aggregate::Average>},
    {"DCOUNT", 40, 3, 3, "R", OfRecords<Aggregate::Count>},
    {"DCOUNTA", 199, 3, 3, "R", OfRecords<Aggregate::CountA>},
    {"DGET", 235, 3, 3, "R", DGet},
    {"DMAX", 44, 3, 3, "R", OfRecords<Aggregate::Max>},
    {"DMIN", 43, 3, 3, "R", OfRecords<Aggregate::Min>},
    {"DPRODUCT", 189, 3, 3, "R", OfRecords<Aggregate::Product>},
    {"DSTDEV", 45, 3, 3, "R", OfRecords<Aggregate::StDev>},
    {"DSTDEVP", 195, 3, 3, "R", OfRecords<Aggregate::StDevP>},
    {"DSUM", 41, 3, 3, "R", OfRecords<Aggregate::Sum>},
    {"DVAR", 47, 3, 3, "R", OfRecords<Aggregate::Var>},
    {"DVARP", 196, 3, 3, "R", OfRecords<Aggregate::VarP>},
};

}  // namespace

FunctionTable xlsDatabaseFunctions() { return kFunctions; }

}  // namespace kx::sheet
