// The worksheet functions, against tests/data/sheet/functions.txt.
#include <fstream>
#include <random>
#include <set>

#include "engine/sheet/formula/function_def.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

// Text without the separator comes back as one part, and empty text as one empty part, so the
// result is never empty.
std::vector<std::string> Split(const std::string& text, const std::string& separator) {
    std::vector<std::string> parts;
    size_t start = 0;
    for (size_t end; (end = text.find(separator, start)) != text.npos; start = end + separator.size())
        parts.push_back(text.substr(start, end - start));
    parts.push_back(text.substr(start));
    return parts;
}

// Reads a value as the data file writes it: quotes mark text, # an error, and nothing at all an
// empty cell. What is left must be a number, as stod throws when it finds none.
xlsOperand ValueOf(const std::string& text) {
    if (text.empty()) return {};
    if (text[0] == '"') return RefString(Wide(text.substr(1, text.size() - 2)));
    if (text[0] == '#') return parseErrorText(Wide(text)).value();
    if (text == "TRUE" || text == "FALSE") return text == "TRUE";
    return std::stod(text);
}

class Functions : public testing::Test {
protected:
    // Runs anew for each test, so a test may change cells and settings without disturbing the
    // next.
    Functions() {
        std::ifstream file(KX_TEST_DATA "/sheet/functions.txt");
        for (std::string line; std::getline(file, line);) {
            // A comment has a space after its #, or nothing, so that other lines may begin with an
            // error such as #N/A.
            if (line.empty() || line == "#" || line.starts_with("# ")) continue;
            // A line with := fills cells. Any other is a case: the formula, the expected value
            // and, where it can't be exact, a tolerance.
            const std::vector<std::string> row = Split(line, " := ");
            if (row.size() == 1) {
                cases.push_back(Split(line, " | "));
                continue;
            }
            FormulaSite at = book.site(row[0]);
            // The values go to the right from the address, so "A1 := 1, 2" fills A1 and B1. The
            // cut pays no heed to quotes, so no text here may contain a comma followed by a space.
            for (const std::string& value : Split(row[1], ", "))
                at.sheet->setCellValue(at.row, at.column++, ValueOf(value));
        }
    }

    // Works in T2 of the first sheet, where each call replaces the formula before it. A formula
    // that refers to T2 would make a circle.
    xlsOperand evaluate(const std::string& formula) {
        const bool isArray = formula.starts_with("{=");
        // Drops the "{=" in front and the "}" behind, three characters in all. Counted from 0, row
        // 1 and column 19 are T2, so the block is that one cell.
        if (isArray)
            book.enter("T2", formula.substr(2, formula.size() - 3), {.arrayBlock = xlsCellRange(1, 19)});
        else
            book.enter("T2", formula);
        return book.value("T2");
    }

    TestBook book{{"Data", "Other sheet", "Third"}};
    std::vector<std::vector<std::string>> cases;
};

TEST_F(Functions, GiveWhatOthersCalculate) {
    for (const std::vector<std::string>& row : cases) {
        const xlsOperand expected = ValueOf(row.at(1));
        const xlsOperand actual = evaluate(row[0]);
        // The tolerance is a share of the expected value: 200 with 1E-6 allows 0.0002, and 0
        // allows nothing. A result that is no number goes to the other branch, so an error can't
        // pass as a value close enough.
        if (row.size() > 2 && actual.isNumber())
            EXPECT_NEAR(actual.getValue(), expected.getValue(),
                        std::fabs(expected.getValue()) * std::stod(row[2]))
                << row[0];
        else
            EXPECT_EQ(actual, expected) << row[0];
    }
}

TEST_F(Functions, AllAreFoundAndHaveACase) {
    int addIns = 0;
    std::set<int> numbers;
    for (const xlsFunctionDef* function : FunctionCatalog()) {
        const std::string name(function->name);
        addIns += function->isAddIn();
        numbers.insert(function->number);
        // Such an entry counts in the totals below, but is not looked up and needs no case.
        if (name == "*") continue;
        // The very same entry must come back, not just one with an equal name.
        EXPECT_EQ((function->isAddIn() ? FindAddInFunction : FindFunction)(Wide(name)), function) << name;
        EXPECT_TRUE(std::ranges::any_of(cases, [&](const auto& row) {
            return row[0].find(name + "(") != name.npos;
        })) << name;
    }
    EXPECT_EQ(addIns, 94);
    EXPECT_EQ(FunctionCatalog().size(), 262u + 94);
    EXPECT_EQ(numbers.size(), 258u);  // DOLLAR and WON are one, and so on
}

// Under the sanitizers this finds what reads out of bounds, and anywhere what never ends.
TEST_F(Functions, SurviveAnyArguments) {
    const std::vector<std::string> awkward = {"",           "0",
                                              "1",          "2",
                                              "-1",         "0.5",
                                              "4",          "39000",
                                              "40000",      "2958465",
                                              "1E+308",     "-1E+308",
                                              "2147483648", "1E-308",
                                              "\"\"",       "\"x*\"",
                                              "TRUE",       "#N/A",
                                              "S9",         "A1:A6",
                                              "H1:K5",      "{1,\"a\";#REF!,-2}",
                                              "(A1,B2)",    "Data:Third!A1"};
    std::mt19937 random(1);
    for (const xlsFunctionDef* function : FunctionCatalog()) {
        for (int round = 0; round < 150 && function->name != "*"; ++round) {
            // Up to three arguments more than the function needs, but no more than it takes.
            const size_t count = std::min<size_t>(function->minArgs + random() % 4, function->maxArgs);
            // The first 14 are numbers or nothing. Even rounds use only these, so that more calls
            // get past the checks of type and into the calculation.
            const size_t choices = round % 2 ? awkward.size() : 14;
            std::string formula = std::string(function->name) + "(";
            // A single argument is never the empty one, for then the call would have no argument
            // at all.
            for (size_t i = 0; i < count; ++i)
                formula +=
                    (i ? "," : "") + awkward[count == 1 ? 1 + random() % (choices - 1) : random() % choices];
            const xlsOperand result = evaluate(formula + ")");
            // A calculation that overflows must not hand on an infinity or a NaN.
            EXPECT_TRUE(std::isfinite(result.getValue())) << formula;
        }
    }
}

TEST_F(Functions, InversesUndoTheirDistributions) {
    for (const std::string p : {"1E-12", "0.001", "0.3", "0.5", "0.999"}) {
        // The result is divided by p to make the error relative. At 1E-12 a plain difference would
        // be small enough even for a result of 0.
        for (const std::string& there : {"NORMSDIST(NORMSINV(" + p + "))", "CHIDIST(CHIINV(" + p + ",7),7)",
                                         "TDIST(TINV(" + p + ",3),3,2)", "FDIST(FINV(" + p + ",40,2),40,2)",
                                         "GAMMADIST(GAMMAINV(" + p + ",0.3,2),0.3,2,TRUE)",
                                         "BETADIST(BETAINV(" + p + ",200,0.9),200,0.9)"})
            EXPECT_NEAR(evaluate(there).getValue() / std::stod(p), 1, 1e-10) << there;
    }
}

TEST_F(Functions, WorkingDaysAgreeWithEachOther) {
    // Seven starts in a row cover every day of the week, with the holidays close to them.
    for (int start = 40000; start < 40007; ++start) {
        for (int days = 1; days < 25; ++days) {
            const std::string holidays = ",{40003,40004,40009})";
            const std::string back =
                "WORKDAY(" + std::to_string(start + 14) + "," + std::to_string(-days) + holidays;
            // NETWORKDAYS counts both of its ends, but WORKDAY does not count its start. The range
            // therefore stops at start + 13, a day before the one counted back from.
            EXPECT_EQ(evaluate("NETWORKDAYS(" + back + "," + std::to_string(start + 13) + holidays), days)
                << back;
            // What WORKDAY returns is itself a working day, so counted alone it gives 1.
            EXPECT_EQ(evaluate("NETWORKDAYS(" + back + "," + back + holidays), 1) << back;
            const std::string end =
                "WORKDAY(" + std::to_string(start) + "," + std::to_string(days) + holidays;
            EXPECT_EQ(evaluate("NETWORKDAYS(" + std::to_string(start + 1) + "," + end + holidays), days)
                << end;
        }
    }
}

TEST_F(Functions, CountDatesAsTheWorkbookDoes) {
    book.workbook.dateSystem = DateSystem::from1904;
    // Day 0 is 1 January 1904, a Friday. Its weekday is thus 6, a month later is day 31, and a
    // month earlier lies before the calendar.
    EXPECT_EQ(evaluate("DATE(1904,1,2)"), 1);
    EXPECT_EQ(evaluate("YEAR(0)&WEEKDAY(0)"), RefString("19046"));
    EXPECT_EQ(evaluate("EDATE(0,1)"), 31);
    EXPECT_EQ(evaluate("EDATE(0,-1)"), CellError::Num);
}

TEST_F(Functions, WhatOnlyNewerProgramsCalculateKeepsTheResultOfItsFile) {
    for (const char* formula : {"ADDRESS(70000,1)", "CONVERT(1,\"ha\",\"m2\")"}) {
        EXPECT_TRUE(evaluate(formula).isError()) << formula;
        // Puts 5 in the place of the error, as a file would bring it. Neither formula uses S1, but
        // writing it changes the book before T2 is read again.
        book.sheet().getCell(1, 19)->setResult(5);
        book.set("S1", 1);
        EXPECT_EQ(book.value("T2"), 5) << formula;
    }
}

TEST_F(Functions, EndWhereTheirWorkWouldNot) {
    // Coupons on the last day of each quarter, counted from the day before the calendar begins.
    EXPECT_NEAR(evaluate("ACCRINT(391,0,39948,0.1,,4,4)").getValue(), 10831, 1);
    // A square of 4 million elements. A determinant or a product of that size takes billions of
    // steps, so both must give up with #NUM!.
    const std::string large = "ROW(1:2000)+TRANSPOSE(ROW(1:2000))";
    EXPECT_EQ(evaluate("{=MDETERM(" + large + ")}"), CellError::Num);
    EXPECT_EQ(evaluate("{=MMULT(" + large + "," + large + ")}"), CellError::Num);
    // The last row asks for 2000000 working days, about 2800000 calendar days, which is still
    // within the calendar. Counted day by day, all rows together would take some 50 billion steps.
    EXPECT_EQ(evaluate("{=SUM(WORKDAY(1,ROW(1:50000)*40)*0)}"), 0);
}

TEST_F(Functions, FollowTheTransitionRulesOfTheirSheet) {
    book.sheet().altExprEval = true;
    // Text counts as 0 under these rules, even if it reads as a number; otherwise this would be
    // 13.
    EXPECT_EQ(evaluate("\"12\"+1"), 1);
    // The remainder keeps the sign of the number divided. The usual rule gives 2.
    EXPECT_EQ(evaluate("MOD(-1,3)"), -1);
    EXPECT_EQ(evaluate("SUM(D1:D2)"), 1);
    EXPECT_EQ(evaluate("AVERAGE(B1:C1)"), 10);
    EXPECT_EQ(evaluate("MATCH(\"PEAR\",C1:C6)"), CellError::Value);
}

TEST_F(Functions, SubtotalLeavesOutSubtotalsAndWhatIsNotShown) {
    // Lies within the range summed below and must be left out, or its own 21 would make the total
    // 42.
    book.enter("A7", "SUBTOTAL(9,A1:A6)");
    // Rows count from 0, so row 3 is hidden inside the filter range A1:C4 and row 6 below it.
    book.sheet().setRowsHidden(2, 2, true);
    book.sheet().setRowsHidden(5, 5, true);
    book.sheet().autoFilterInfo = xlsAutoFilter{.filterRange = {0, 0, 3, 2}};
    EXPECT_EQ(evaluate("SUBTOTAL(9,A1:A7)"), 21);  // its buttons alone hide nothing
    book.sheet().autoFilterInfo->filterMode = true;
    // With the filter at work, 9 leaves out the 3 hidden in its range but still counts the 6
    // hidden outside it. 109 leaves out both.
    EXPECT_EQ(evaluate("SUBTOTAL(9,A1:A7)"), 21 - 3);
    EXPECT_EQ(evaluate("SUBTOTAL(109,A1:A7)"), 21 - 3 - 6);
}

TEST_F(Functions, AComputedCriterionMovesDownTheRecords) {
    // Written for the first record. For the next ones I2 becomes I3 and so on, while the range
    // with $ stays, so each is compared with the same average. The two that pass yield 14 and 10.
    book.enter("R2", "I2>AVERAGE($I$2:$I$5)-1");
    EXPECT_EQ(evaluate("DSUM(H1:K5,\"Yield\",R1:R2)"), 14 + 10);
}

}  // namespace
}  // namespace kx::sheet
