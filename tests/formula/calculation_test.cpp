/*
 * Recalculates small workbooks and compares their cells with values found another way: in plain
 * C++, by a second form of the same formula, or by hand. The tests write into a TestBook and read
 * through value(), which recalculates first, so a change between two reads also tests what is
 * calculated again. Random cases draw from fixed seeds, so a failure can be repeated.
 */
#include <numeric>
#include <random>

#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

// Takes indexes from 0, so (2, 3) is "D3". The column must be below 26, as it gives a single
// letter.
std::string NameOf(int row, int column) { return char('A' + column) + std::to_string(row + 1); }

// The cells depend on each other in an order that has nothing to do with their places.
TEST(Calculation, RandomWorkbooksEqualAPlainEvaluation) {
    constexpr int kSide = 10;
    std::mt19937 random(3);
    for (int round = 0; round < 30; ++round) {
        std::vector<int> order(kSide * kSide);
        std::iota(order.begin(), order.end(), 0);
        std::ranges::shuffle(order, random);
        const auto name = [&](size_t i) { return NameOf(order[i] / kSide, order[i] % kSide); };

        TestBook book;
        // The second seed changes one cell only. The formulas stay, so all that hangs on that cell
        // must be found again, also through INDIRECT.
        for (double seed : {1.0, 8.0}) {
            std::vector<double> expected{seed};
            book.set(name(0), seed);
            // Restarted for each seed, so the same choices are drawn and the expected values
            // belong to the formulas already entered.
            std::mt19937 same(round);
            for (size_t i = 1; i < order.size(); ++i) {
                // A formula refers only to cells earlier in the order, which keeps the book free
                // of circles.
                const size_t a = same() % i, b = same() % i;
                // The values are whole numbers and never negative, so they compare exactly and the
                // condition of IF always holds. SUM(A1:J10) covers the full grid and with it the
                // cell itself.
                const std::pair<std::string, double> forms[] = {
                    {"MOD(" + name(a) + "+" + name(b) + "+1,97)",
                     std::fmod(expected[a] + expected[b] + 1, 97)},
                    {"INDIRECT(\"" + name(a) + "\")+1", expected[a] + 1},
                    // The branch that is never taken would make a circle.
                    {"IF(" + name(a) + "+1>0," + name(b) + ",SUM(A1:J10))", expected[b]},
                };
                const auto& [formula, value] = forms[same() % std::size(forms)];
                if (seed == 1) book.enter(name(i), formula);
                expected.push_back(value);
            }
            for (size_t i = 0; i < order.size(); ++i) ASSERT_EQ(book.value(name(i)), expected[i]) << name(i);
            EXPECT_FALSE(book.engine().circularFound());
        }
    }
}

TEST(Calculation, AChainAgainstTheOrderOfTheCellsTakesNoStack) {
    TestBook book;
    const FormulaPtr next = parseFormulaText(u"A2+1", book.site("A1"));
    // One parsed formula serves all cells, as its reference is relative. The cell at index
    // kLastRow stays empty and counts as 0, so each cell above it adds 1 and A1 gets kLastRow.
    for (int32_t row = 0; row < kLastRow; ++row) book.sheet().setCellFormula(row, 0, next);
    EXPECT_EQ(book.value("A1"), kLastRow);
}

// Functions that search the same column again and again use an index of it.
TEST(Calculation, ManySearchesFindWhatASingleOneFinds) {
    constexpr int kRows = 80;
    // Many of these look alike: 0.3 and 0.1 + 0.2 differ in the last bits, 7 has the texts "007"
    // and " 7" beside it, and true the text "TRUE".
    const xlsOperand values[] = {1.0,
                                 2.0,
                                 7.0,
                                 0.3,
                                 0.1 + 0.2,
                                 -5.0,
                                 RefString("apple"),
                                 RefString("APPLE"),
                                 RefString("pear"),
                                 RefString("007"),
                                 RefString(" 7"),
                                 RefString("TRUE"),
                                 true,
                                 false,
                                 CellError::NA,
                                 {}};
    const char* const conditions[] = {"7",          "0.3",         "TRUE",    "\"apple\"", "\"a*\"",
                                      "\"<>7\"",    "\"<>apple\"", "\">=2\"", "\"<2\"",    "\"<=pear\"",
                                      "\">apple\"", "\"\"",        "\"<>\"",  "A9",        "\"#N/A\""};
    std::mt19937 random(5);
    TestBook book;
    for (int row = 1; row <= kRows; ++row) {
        book.set("A" + std::to_string(row), values[random() % std::size(values)]);
        // A different fraction in each row, so a sum or a lookup shows which rows were hit.
        book.set("B" + std::to_string(row), 1.0 / row);
    }
    std::vector<std::string> formulas;
    for (const std::string range : {"A1:A80", "A$5:A70", "A:A"}) {
        for (const std::string condition : conditions) {
            formulas.push_back("COUNTIF(" + range + "," + condition + ")");
            // B3 gives only the corner. The cells added take the shape of the searched range, so
            // A1:A80 goes with B3:B82.
            formulas.push_back("SUMIF(" + range + "," + condition + ",B3)");
            formulas.push_back("MATCH(" + condition + "," + range + ",0)");
            formulas.push_back("VLOOKUP(" + condition + ",A3:B80,2,0)");
        }
    }
    // The results in a searched column must be there before it gets an index.
    for (int row = 1; row <= kRows; ++row)
        book.enter("D" + std::to_string(row), "INDEX(A:A,81-" + std::to_string(row) + ")");
    // Column D holds column A upside down, D1 being A80, but as results of formulas.
    for (const std::string condition : conditions) formulas.push_back("COUNTIF(D1:D80," + condition + ")");
    for (size_t i = 0; i < formulas.size(); ++i) book.enter("C" + std::to_string(i + 1), formulas[i]);
    // Evaluated alone, the same text gives the expected value. It names the same cells from C1 as
    // from its own cell.
    for (size_t i = 0; i < formulas.size(); ++i)
        EXPECT_EQ(book.value("C" + std::to_string(i + 1)),
                  book.engine().evaluateFormulaText(Wide(formulas[i]), book.site("C1")))
            << formulas[i];
    EXPECT_FALSE(book.engine().circularFound());
}

// Each goes on from the one before it. With a second argument all is summed anew.
TEST(Calculation, RunningTotalsAreThoseOfPlainSums) {
    constexpr int kRows = 90;
    TestBook book;
    const auto name = [](char column, int row) { return column + std::to_string(row); };
    for (int row = 1; row <= kRows; ++row) {
        // Multiples of 3 hold formulas on column D in reverse: A3 takes D88 and A90 takes D1. The
        // other multiples of 10 stay empty.
        if (row % 3 == 0)
            book.enter(name('A', row), name('D', kRows + 1 - row) + "/7");  // calculated later
        else if (row % 10)
            book.set(name('A', row), row / 7.0);
        book.enter(name('D', row), "E1+" + std::to_string(row));
        // One range grows from the top, the other shrinks towards the bottom, and both contain the
        // cell of their own row.
        const std::string down = "A$1:A" + std::to_string(row), rest = name('A', row) + ":A$90";
        book.enter(name('B', row), "SUM(" + down + ")+SUM(" + rest + ")");
        book.enter(name('C', row), "SUM(" + down + ",0)+SUM(" + rest + ",0)");
    }
    // Each seed changes D and through it a third of column A, so totals kept from the round before
    // must not be used again.
    for (double seed : {1.0, 0.3, -40.0}) {
        book.set("E1", seed);
        for (int row = 1; row <= kRows; ++row)
            ASSERT_EQ(book.value(name('B', row)), book.value(name('C', row))) << row;
    }
    book.enter("A60", "1/0");
    // A60 lies in the lower range of B59 and in the upper range of B80, so each kind of total
    // meets the error.
    EXPECT_EQ(book.value("B59"), CellError::DivZero);
    EXPECT_EQ(book.value("B80"), CellError::DivZero);
    book.set("A60", 1.0);
    EXPECT_EQ(book.value("B80"), book.value("C80"));
}

TEST(Calculation, CirclesAreCalculatedOnceOrIterated) {
    TestBook book;
    book.enter("A1", "B1+1");
    book.enter("B1", "A1/2");
    // A cell still being calculated counts as 0. Starting from A1, B1 is 0/2 and A1 becomes 1;
    // starting from B1, A1 is 0+1 at once.
    EXPECT_EQ(book.value("A1"), 1);
    EXPECT_TRUE(book.engine().circularFound());

    book.workbook.calculation.iterate = true;
    book.workbook.markForRecalculation();
    // x = x/2 + 1 settles at 2. Each round only halves the distance, hence the tolerance.
    EXPECT_NEAR(book.value("A1").getValue(), 2, 0.002);
    book.enter("C1", "C1+1");
    // C1 never settles, so it starts from 0 and gains 1 in every permitted round.
    EXPECT_EQ(book.value("C1"), book.workbook.calculation.iterationCount);
}

TEST(Calculation, AnArrayFormulaFillsItsBlock) {
    TestBook book;
    book.enter("A1", "SUM(D3:D4)");
    book.enter("F1", "2");
    book.enter("F2", "3");
    // Counted from 0, the block is C3:D5. The product is {2,20;3,30}, so D3:D4 adds up to 50, and
    // row 5, for which there is no element, gets #N/A.
    book.enter("C3", "F1:F2*{1,10}", {.arrayBlock = xlsCellRange(2, 2, 4, 3)});
    EXPECT_EQ(book.value("A1"), 50);
    EXPECT_EQ(book.value("C4"), 3);
    EXPECT_EQ(book.value("D5"), CellError::NA);
    EXPECT_EQ(book.formula("D4"), "F1:F2*{1,10}");
}

TEST(Calculation, NamesRunTheirFormulasWhereTheyAreUsed) {
    TestBook book({"One", "Two"});
    // The row is relative and counted from row 1, so in Two!B3 the name means One!A3, which is 7.
    // Doubled adds 14, which makes 21.
    book.workbook.defineName("Left", u"One!$A1");
    book.workbook.defineName("Doubled", u"One!$A$1:$A$3*2");
    // The first definition gives the name something to refer to when the second is read. After
    // that it leads to itself and yields #NAME?.
    book.workbook.defineName("Itself", u"1");
    book.workbook.defineName("Itself", u"Itself+1");
    book.enter("A3", "7");
    book.enter("Two!B3", "Left+SUM(Doubled)");
    book.enter("B1", "Itself");
    EXPECT_EQ(book.value("Two!B3"), 21);
    EXPECT_EQ(book.value("B1"), CellError::Name);
}

TEST(Calculation, WhatWeCannotKnowKeepsTheResultOfTheFile) {
    TestBook book;
    xlsExternBook& closed = book.engine().findOrAddSupBook("C:\\Prices.xls");
    closed.findOrAddSheet("List");
    closed.beginSheetCache(0);
    // Only A1 and B1 are cached, as 4 and 5. C9 is therefore unknown and keeps 42, while B1*2 is
    // 10.
    closed.addCachedRow(0, 0, std::array<xlsOperand, 2>{4, 5});
    book.workbook.appendName().setNameText("_xlfn.MAXIFS");

    const std::pair<const char*, xlsOperand> cases[] = {
        {"_xlfn.MAXIFS(1,2)+1", 42},   {"CELL(\"filename\")", 42},  {"[Prices.xls]List!C9", 42},
        {"[Prices.xls]List!B1*2", 10}, {"#REF!+1", CellError::Ref}, {"CELL(\"adresse\",B1)", 42},
    };
    for (const auto& [formula, expected] : cases) {
        book.enter("A1", formula);
        // Set after the formula is entered, like a result read from a file. None of the formulas
        // could calculate 42.
        book.sheet().getCell(0, 0)->setResult(42);
        EXPECT_EQ(book.value("A1"), expected) << formula;
    }
    book.enter("A2", "SUM([Prices.xls]List!A1:B9)");
    EXPECT_EQ(book.value("A2"), 9);
}

TEST(Calculation, ACriterionBelowTheHeadingOfAColumnIsComparedWithIt) {
    TestBook book;
    const std::pair<const char*, xlsOperand> cells[] = {{"A1", RefString("Paid")},
                                                        {"B1", RefString("Sum")},
                                                        {"A2", true},
                                                        {"B2", 10},
                                                        {"A3", false},
                                                        {"B3", 20},
                                                        {"D1", RefString("Paid")}};
    for (const auto& [cell, value] : cells) book.set(cell, value);
    // Gives TRUE. As D1 names a column, only the row with Paid true is selected, with its 10.
    // Taken as a condition that holds for every record, it would give 30.
    book.enter("D2", "1=1");
    book.enter("F1", "DSUM(A1:B3,\"Sum\",D1:D2)");
    EXPECT_EQ(book.value("F1"), 10);
}

TEST(Calculation, LinksFollowWorkbooksThatOpenAndClose) {
    const auto engine = std::make_shared<xlsFormulaEngine>();
    TestBook book({"One"}, engine);
    engine->findOrAddSupBook("Prices.xls").findOrAddSheet("List");
    book.enter("A1", "[Prices.xls]List!A1+1");
    {
        // List is the second sheet here but the first in the link, so its position can't be used
        // to find it.
        TestBook prices({"Cover", "List"}, engine);
        prices.workbook.setName("/files/Prices.xls");
        prices.enter("List!A1", "2*3");
        engine->resolveExternalReferences();
        EXPECT_EQ(book.value("A1"), 7);
    }
    // The other workbook went with its block. A new calculation still has to give 2*3+1, and the
    // text keeps the link.
    book.workbook.markForRecalculation();
    EXPECT_EQ(book.value("A1"), 7);
    EXPECT_EQ(book.formula("A1"), "[Prices.xls]List!A1+1");
}

}  // namespace
}  // namespace kx::sheet
