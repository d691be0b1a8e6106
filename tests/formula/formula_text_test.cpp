/*
 * Turns formula text into tokens and back, and checks the printed form, the token classes, the
 * reasons for refusal and some values. The tests of the fixture share one kind of book, whose
 * names of sheets, formulas and files the parser must recognise; reprinted() takes a text there
 * and back. Random formulas are built in printed form, so the text itself is the expected result.
 * The last tests use the builder, the reading of typed values and the operand directly.
 */
#include <random>

#include "engine/sheet/formula/function_def.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

class FormulaText : public testing::Test {
protected:
    FormulaText() {
        book.workbook.defineName("Rate", u"One!$A$1");
        book.workbook.defineName("Q1.sales", u"1");
        book.engine().findOrAddSupBook("Prices.xls");
    }
    // Reads and prints from the same cell, so relative references come back unchanged. A formula
    // that was not read shows up as a difference in text.
    std::string reprinted(std::string_view text) {
        const FormulaPtr formula = parseFormulaText(Wide(text), book.site("C5"));
        return formula ? Utf16ToUtf8(formulaToText(*formula, book.site("C5")).view()) : "refused";
    }

    // One needs no quotes. The others do, for an apostrophe, for being a number and for looking
    // like a cell.
    TestBook book{{"One", "It's", "2020", "A1"}};
};

TEST_F(FormulaText, IsPrintedInOneForm) {
    // Corners are sorted with each $ kept on its own row or column, so $b$2:A1 is A1:$B$2. Ranges
    // as long as the larger grid of newer workbooks, such as A1:A1048576 or A2:XFD2, become whole
    // columns and rows. The sheets of a span follow their order in the book, so '2020:One' turns
    // round.
    const std::pair<const char*, const char*> cases[] = {
        {" sum ( a1 ,\n$b$2:A1 ) ", "SUM(A1,A1:$B$2)"},
        {"true+#n/a", "TRUE+#N/A"},
        {"WON(1)", "DOLLAR(1)"},
        {"JUNJA(\"a\")&DBCS(\"a\")", "JIS(\"a\")&JIS(\"a\")"},
        {"REGISTERID(1,2)", "REGISTER.ID(1,2)"},
        {"eDate(1,2)", "eDate(1,2)"},
        {"1.50e3+.5+1e21+1e-10", "1500+0.5+1E+21+1E-10"},
        {"0.10000000000000002", "0.10000000000000002"},
        {"A1:A1048576", "A:A"},
        {"$A$1:B100000+3:70000", "$A$1:B100000+3:70000"},
        {"A2:XFD2", "2:2"},
        {"one!rate", "One!Rate"},
        {"[0]!Rate", "Rate"},
        {"One!#REF!+#REF!#REF!", "#REF!+#REF!"},
        {"'2020:One'!B2", "'One:2020'!B2"},
        {"Prices.xls!'AB.C,It''s last'", "Prices.xls!'AB.C,It''s last'"},
        {"Prices.xls!売上・合計?", "Prices.xls!売上・合計?"},
    };
    for (const auto& [text, printed] : cases) EXPECT_EQ(reprinted(text), printed);
}

// The tokens as in files of other programs: a reference, a value or an array is wanted.
TEST_F(FormulaText, GetsTheClassesWithWhichOthersCalculateIt) {
    // The letters follow the tokens, operands before their function: in SUM(A1:A3,B1) both
    // operands are R and SUM itself is V. Operators and plain numbers have no letter.
    const std::pair<const char*, const char*> cases[] = {
        {"A1+B1", "VV"},
        {"SUM(A1:A3,B1)", "RRV"},
        {"ROWS({1;2})", "AV"},
        {"SUM(MMULT(A1:B2,A3:B4))", "AAAV"},
        {"INDEX(LINEST(A1:A6,B1:B6),2)", "RRAV"},
        {"LARGE(TREND(A1:A6,B1:B6),1)", "RRAV"},
        {"MMULT(A1:B2,A3:B4)+1", "AAV"},
        {"SUMPRODUCT((A1:A6>1)*B1:B6)", "AAV"},
        {"SUM(IF(A1>2,B1:B6))", "VRRV"},
    };
    for (const auto& [text, classes] : cases) {
        const FormulaPtr formula = parseFormulaText(Wide(text), book.site("C7"));
        std::string found;
        for (const xlsFormulaToken& token : formula->tokens()) {
            // The class sits above the low five bits, so 0x20, 0x40 and 0x60 pick R, V and A. A
            // question mark would show a token left without a class.
            if (token.ptg >= Ptg::Array) found += "?RVA"[static_cast<int>(token.operandClass) >> 5];
        }
        EXPECT_EQ(found, classes) << text;
    }
}

TEST_F(FormulaText, IsRefusedWithAReason) {
    // ABS(1,2) lacks a parenthesis because one must follow the only argument it takes. The two
    // longest texts have to be refused before a call for each level uses up the stack.
    const std::pair<std::string, ParseError> cases[] = {
        {"", ParseError::UnexpectedToken},
        {"1+", ParseError::UnexpectedToken},
        {"()", ParseError::UnexpectedToken},
        {"{1,2;3}", ParseError::UnexpectedToken},
        {"Nowhere!A1", ParseError::UnexpectedToken},
        {"[1]One!A1", ParseError::UnexpectedToken},
        {"MAXIFS(1,2)", ParseError::UnexpectedToken},
        {"A70000", ParseError::UnexpectedToken},
        {"5:55555559", ParseError::UnexpectedToken},
        {"5 :55555559", ParseError::UnexpectedToken},
        {"(1", ParseError::MissingParenthesis},
        {"ABS(1,2)", ParseError::MissingParenthesis},
        {"1)", ParseError::TextLeftOver},
        {"\"a", ParseError::UnterminatedText},
        {'"' + std::string(256, 'x') + '"', ParseError::TextTooLong},
        {"SUM()", ParseError::TooFewArguments},
        {"SUM(One!B:D)", ParseError::OwnCell},
        {std::string(100000, '(') + "1", ParseError::NestedTooDeep},
        {std::string(100000, '-') + "1", ParseError::NestedTooDeep},
    };
    for (const auto& [text, error] : cases) {
        // The option matters for One!B:D, which contains C5 on the first sheet.
        const ParsedFormula parsed = parseFormula(Wide(text), book.site("C5"), {.refuseOwnCell = true});
        EXPECT_FALSE(parsed.formula) << text.substr(0, 20);
        EXPECT_EQ(parsed.error, error) << text.substr(0, 20);
    }
}

TEST_F(FormulaText, ALongSumIsNotNested) {
    std::string sum = "1";
    // Adds 3999 terms to the first. They follow each other on one level, so the limit on nesting
    // must not count them.
    for (int i = 1; i < 4000; ++i) sum += "+1";
    EXPECT_EQ(book.engine().evaluateFormulaText(Wide(sum), book.site("A1")), 4000);
}

TEST_F(FormulaText, SixtyFourFunctionsMayBeNestedWithinOperators) {
    std::string text = "1";
    // A1 is empty, so each level takes the last branch and adds 1 to what is inside: 1 + 64 = 65.
    // Every function brings operators and parentheses with it, and the limit has to leave room for
    // them.
    for (int i = 0; i < 64; ++i) text = "IF(A1=1,0,1+1*(" + text + "))";
    EXPECT_EQ(book.engine().evaluateFormulaText(Wide(text), book.site("B1")), 65);
}

// Writes formulas just as the printer does, with sorted corners and quotes only where needed. Each
// inner call lowers the depth, and at 0 only references and constants are left, so it ends. Parts
// are joined without regard to precedence: 1+2 and 3 may be drawn as a product and give 1+2*3,
// which does no harm as only text is compared.
std::string RandomFormula(std::mt19937& random, int depth) {
    const auto pick = [&](std::initializer_list<const char*> choices) -> std::string {
        return choices.begin()[random() % choices.size()];
    };
    const auto inner = [&] { return RandomFormula(random, depth - 1); };
    const auto reference = [&] {
        return pick({"", "", "One!", "'It''s'!", "'2020'!", "'A1'!", "'One:It''s'!", "#REF!"}) +
               pick({"A1", "$B$7", "AB$65536", "$A1:C$9", "A:A", "$B:D", "3:$4"});
    };
    // Two of the nine numbers fall to the default, so operators between two parts come twice as
    // often as any other kind.
    switch (random() % (depth > 0 ? 9 : 2)) {
        case 0:
            return reference();
        case 1:
            return pick({"1", "0.25", "1E+300", "\"\"", "\"a\"\"b\"", "TRUE", "#DIV/0!",
                         "{1,-2;\"\"\"\",#N/A}", "Rate", "Q1.sales", "PI()"});
        case 2:
            return "(" + inner() + ")";
        case 3:
            return pick({"-", "+"}) + inner();
        case 4:
            return inner() + "%";
        // The parentheses keep the comma of a union from being read as one between arguments.
        case 5:
            return "(" + reference() + pick({",", " "}) + reference() + ")";
        case 6:
            // The second argument is left empty one time in four. All four functions take two or
            // three arguments.
            return pick({"IF(", "CHOOSE(", "SUM(", "GCD("}) + inner() + "," + (random() % 4 ? inner() : "") +
                   (random() % 2 ? "," + inner() : "") + ")";
        default:
            return inner() + pick({"+", "-", "*", "/", "^", "&", "<", "<=", "=", ">=", ">", "<>"}) + inner();
    }
}

TEST_F(FormulaText, RandomFormulasComeBackAsTheyWere) {
    std::mt19937 random(7);
    for (int i = 0; i < 10000; ++i) {
        const std::string text = RandomFormula(random, 4);
        ASSERT_EQ(reprinted(text), text);
    }
}

TEST_F(FormulaText, RelativePartsFollowTheCell) {
    const FormulaPtr formula = parseFormulaText(u"B4+$B4+B$4+A:A", book.site("C5"));
    // Seen from C5, B4 is one column to the left and one row up, which from E6 is D5. Parts with $
    // stay.
    EXPECT_EQ(formulaToText(*formula, book.site("E6")), "D5+$B5+D$4+C:C");
    // One row above row 1 wraps round to the last row, 65536.
    EXPECT_EQ(formulaToText(*formula, book.site("C1")), "B65536+$B65536+B$4+A:A");
}

TEST(FormulaBuilder, RefusesWhatIsNoExpression) {
    // Each step is wrong after a single number: Add and a SUM of two lack an operand, a second
    // constant leaves two results, and IF wants more than one argument.
    const std::function<void(xlsFormulaBuilder&)> afterOneNumber[] = {
        [](auto& builder) { builder.addOperator(Ptg::Add); },
        [](auto& builder) { builder.addOperator(Ptg::Func); },
        [](auto& builder) { builder.addConstant(2); },
        [](auto& builder) { builder.addFunction(kFunctionSum, 2); },
        [](auto& builder) { builder.addFunction(kFunctionIf, 1); },
        [](auto& builder) { builder.addFunction(kUserFunction, 0); },
        [](auto& builder) { builder.addFunction(380, 1); },
    };
    xlsFormulaBuilder builder;
    for (const auto& add : afterOneNumber) {
        // The same builder goes on after each refusal, so endFormula must leave nothing behind
        // that would spoil the next formula.
        builder.addConstant(1);
        add(builder);
        EXPECT_FALSE(builder.endFormula());
    }
    builder.addConstant(1);
    EXPECT_TRUE(builder.endFormula());
}

TEST(TypedText, SuggestsAFormat) {
    const TestBook book;
    // The format is empty where the typing suggests none. Decimals matter: 50% gives 9, but 12.5%
    // gives 10.
    const std::tuple<const char*, xlsOperand, std::optional<int32_t>> cases[] = {
        {" -1,234.5 ", -1234.5, {}}, {"$-5", -5, 5},
        {"5.25$", 5.25, 7},          {"50%", 0.5, 9},
        {"12.5%", 0.125, 10},        {"1e3", 1000, 11},
        {"1 1/2", 1.5, 13},          {"true", true, {}},
        {"2000-1-1", 36526, 14},     {"#ref!", CellError::Ref, {}},
    };
    for (const auto& [text, value, format] : cases) {
        const std::optional<TypedValue> typed = parseText(Wide(text), book.workbook);
        ASSERT_TRUE(typed) << text;
        EXPECT_EQ(typed->value, value);
        EXPECT_EQ(typed->suggestedFormat, format) << text;
    }
    // Among these are a wrong group of thousands (12,34), a number too large for a double (1e999)
    // and a fraction over 0. Spaces may stand before a number, but not before TRUE.
    for (const char* text : {"", ".", "-", "(5", "$5$", "1e", "1e999", "1 1/0", " TRUE", "12,34", "#REF!x"})
        EXPECT_FALSE(parseText(Wide(text), book.workbook)) << text;
}

TEST(Operand, SortsByTypeWithEmptyValuesLast) {
    // "a" comes before "B" although its character code is higher, so case does not count.
    const xlsOperand inOrder[] = {-1,    2.5,  RefString("a"),     RefString("B"),
                                  false, true, CellError::DivZero, {}};
    // Compares each pair both ways and each value with itself. The expected result is the sign of
    // i - j.
    for (size_t i = 0; i < std::size(inOrder); ++i)
        for (size_t j = 0; j < std::size(inOrder); ++j)
            EXPECT_EQ(inOrder[i].compareValues(inOrder[j], true, true), (i > j) - (i < j)) << i << " " << j;
}

TEST(Operand, IsAnRkNumberOnlyWhenNothingIsLost) {
    // The upper half of the double 100, whose two lowest bits are free for flags.
    EXPECT_EQ(xlsOperand(100).toRK(), 0x40590000u);
    // A whole number is shifted left by two bits, and the 2 added marks it as whole.
    EXPECT_EQ(xlsOperand(-123456789).toRK(), static_cast<uint32_t>(-123456789 * 4 + 2));
    EXPECT_FALSE(xlsOperand(0.1).toRK());
    // Whole numbers have 30 bits and end at 536870911. As a double this one has more digits than
    // the upper 30 bits can hold.
    EXPECT_FALSE(xlsOperand(1234567891).toRK());
}

}  // namespace
}  // namespace kx::sheet
