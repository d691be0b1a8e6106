// Typing into cells, and pointing at others.
#include <ranges>
#include <sstream>

#include "engine/api/protocol/app_codes.h"
#include "engine/office/workbook_file.h"
#include "engine/sheet/edit/cell_entry.h"
#include "engine/sheet/layout/char_metrics.h"
#include "engine/sheet/model/cells/typed_value.h"
#include "engine/sheet/number_format/number_format.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/shape_factory.h"
#include "engine/sheet/view/auto_fit.h"
#include "tests/sheet/edit/edited_book.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

using Entry = EditedBook;

// Each case goes into its own row of column A and is checked three ways: what the sheet displays,
// what the field would show for editing, and the type that is stored. The rows are used again
// further down, so the order of the cases matters.
TEST_F(Entry, TheWayOfTypingChoosesValueAndFormat) {
    const struct {
        const char *typed, *shown, *entry;
        ValueType type;
    } cases[] = {
        {"12.5", "12.5", "12.5", ValueType::Number},
        {"15%", "15%", "15%", ValueType::Number},
        {"2024-02-29", "2024-02-29", "2024-02-29", ValueType::Number},
        {"true", "TRUE", "TRUE", ValueType::Boolean},
        {"'007", "007", "'007", ValueType::Text},
        {"''tis", "'tis", "''tis", ValueType::Text},
        {"a\tb\r\nc", "a b\nc", "a b\nc", ValueType::Text},
        {"=sum(1,2", "3", "=SUM(1,2)", ValueType::Number},
        {"=\"(\"&1", "(1", "=\"(\"&1", ValueType::Text},
        {"36:30", "36:30:00", "36:30:00", ValueType::Number},
        {"１００", "100", "100", ValueType::Number},
        {"١٢٫٥", "12.5", "12.5", ValueType::Number},
        {"−５０％", "-50%", "-50%", ValueType::Number},
        {"￥500", "¥500", "500", ValueType::Number},
        {"＝ＳＵＭ（１，２）", "3", "=SUM(1,2)", ValueType::Number},
        {"＝\"１\"&2", "１2", "=\"１\"&2", ValueType::Text},
        {"=6×2÷3&\"×\"", "4×", "=6*2/3&\"×\"", ValueType::Text},
        {"＝ Title ＝", "＝ Title ＝", "'＝ Title ＝", ValueType::Text},
        {"Ａ１", "Ａ１", "Ａ１", ValueType::Text},
    };
    for (int32_t row = 0; const auto& each : cases) {
        const std::string cell = NameOf({row, 0});
        EXPECT_EQ(enter(cell, each.typed), kDone);
        EXPECT_EQ(shown(cell), each.shown);
        EXPECT_EQ(entries(cell), each.entry);
        // The row is counted up here, so the next line looks at the cell below, where Enter has
        // moved the selection.
        EXPECT_EQ(sheet().valueAt(row++, 0).getType(), each.type) << each.typed;
        EXPECT_EQ(selected(), NameOf({row, 0}));
    }
    // Row 6 has the case with a line break and row 5 a single line.
    EXPECT_GT(sheet().getRowHeight(6), sheet().getRowHeight(5));
    // A2 still has the percent format of "15%", so 50 is read as 50% and stored as 0.5. A6 and A5
    // held texts typed with an apostrophe, and what replaces them must not inherit that mark.
    enter("A2", "50");
    enter("A6", "=1+1");
    EXPECT_FALSE(sheet().getCellOrEmptyXF(5, 0).quotePrefix);
    enter("A5", "7");
    EXPECT_EQ(sheet().valueAt(1, 0), xlsOperand(0.5));
    EXPECT_EQ(entries("A5"), "7");
    // Now the value is rounded to what its format shows: 12.345 in the cell with whole percents is
    // shown as 12%, so 0.12 is stored.
    frame->getWorkbook().calculation.precisionAsDisplayed = true;
    enter("A2", "12.345");
    EXPECT_EQ(sheet().valueAt(1, 0), xlsOperand(0.12));
}

// The second entry meets the format of the first. A plain number keeps the currency or percent
// sign and gains decimals as needed, so 7.25 over 7% becomes 7.25%; a number typed with its own
// sign or as a date brings its own format.
TEST_F(Entry, WhatIsTypedOverAnotherNumberIsAllSeen) {
    const std::array<const char*, 3> cases[] = {
        {"$5", "$5.50", "$5.50"},
        {"7%", "7.5%", "7.50%"},
        {"$5.50", "$6", "$6.00"},
        {"10:00", "2024-03-15", "2024-03-15"},
        {"2024-03-15", "10:00", "10:00"},
        {"$5", "5.5", "$5.50"},
        {"7%", "7.25", "7.25%"},
        {"$5", "6", "$6"},
        {"$5", "€7.50", "€ 7.50"},
        {"-8 £", "9", "£9"},
        {"€7", "$5", "$5"},
        {"€7", "12,50 €", "12,50 €"},
    };
    for (const auto& [old, typed, expected] : cases) {
        // Removes the cell with its format, which would otherwise reach into the next case.
        sheet().cells.removeCells(Cells("A1"));
        enter("A1", old);
        enter("A1", typed);
        EXPECT_EQ(shown("A1"), expected) << old;
    }
}

TEST_F(Entry, ANumberWidensItsColumnAndTakesNoneFromThoseSetByHand) {
    const auto isWider = [&](int32_t column) {
        // Column 9 is never written to in these tests and so serves as the usual width.
        return sheet().colRuns.seek(column).size > sheet().colRuns.seek(9).size;
    };
    fill("A1:C1", {"1234567.5", "1234567.5", "a text that runs over the next cells"});
    // Column B gets the very size it would have anyway. Only the fact that it was set, not a
    // different width, can then keep it from growing when the format makes its number longer.
    sheet().colRuns.setSize(1, 1, sheet().colRuns.seek(9).size, false, false);
    select("A1:C1");
    ask(EventCode::sheetFormat, SheetFormatEvent{.category = 2, .decimalPlaces = 2, .currency = 1});
    EXPECT_TRUE(isWider(0));
    EXPECT_FALSE(isWider(1) || isWider(2));

    fill("D1:D2", {"8:30", "17:15"});
    // 8:30 less 17:15 is a negative time, which is shown as "###".
    enter("D3", "=D1-D2");
    EXPECT_EQ(shown("D3").substr(0, 3), "###");
    EXPECT_FALSE(isWider(3));  // no width would show it
}

TEST_F(Entry, AWholeNumberIsSeenWholeInOtherProgramsToo) {
    // The digit width is set before measuring, because both metrics are taken from this workbook.
    sheet().workbook().digitWidth = xlsCharMetrics::kXlsxDigitWidth;
    const xlsCharMetrics ours = xlsCharMetrics::ofFile(sheet().workbook());
    const xlsCharMetrics theirs = xlsCharMetrics::measured(sheet().workbook());
    // The test says something only if the two measures differ; were they equal, every column that
    // fits here would fit there too.
    ASSERT_LT(theirs.digitWidth, ours.digitWidth);
    const auto hasRoom = [&](int32_t column) {
        // Follows a width through a file: our twips become character units by our metrics, and
        // those become twips again by the narrower metrics of the others. The text must still fit
        // into the result.
        const int32_t width = theirs.toTwips(ours.toCharUnits(sheet().getColumnWidth(column)));
        return width >= AutoFit(sheet()).textWidth({0, column});
    };
    const auto isUsual = [&](int32_t column) {
        return sheet().getColumnWidth(column) == sheet().getColumnWidth(9);
    };
    // The date, the amount and the long number have to widen A to C, while D to F are left at the
    // usual width.
    fill("A1:F1", {"2026-12-31", "$12,345.50", "1712345678", "14:05", "0.123456789", "4111111111111111"});
    EXPECT_TRUE(hasRoom(0) && hasRoom(1) && hasRoom(2));
    EXPECT_TRUE(isUsual(3) && isUsual(4) && isUsual(5));

    select("G1");
    // Pasting widens the column as well, and the width belongs to the same step: one undo takes
    // back both. After redo, fitting the column by hand must leave room in other programs too.
    ask(EventCode::paste, ClipboardEvent{.text = "$123,456,789,012.50"});
    EXPECT_TRUE(hasRoom(6));
    ask(EventCode::undo);
    EXPECT_TRUE(isUsual(6));
    ask(EventCode::redo);
    AutoFit(sheet()).autoFitColumns(6, 6);
    EXPECT_TRUE(hasRoom(6));
}

// A new formula takes its format from what it calculates. Two dates subtracted give a count of
// days, 2020-03-01 less 2020-01-31 being 30, while a date plus 7 is still a date. Times that are
// multiplied by 24 become plain hours: (8.5 + 17.25) * 7.5 is 193.125, shown as $193.13.
TEST_F(Entry, AFormulaIsShownAsWhatItGives) {
    fill("B1:B9", {"2020-01-31", "8:30", "17:15", "$5", "$7.50", "25%", "3", "2020-03-01", "12.345"});
    // An amount divided by 7, 1.0714..., so that the last case has an operand with more decimals
    // than are shown: 5 less that is $3.93.
    enter("C1", "=B5/7");
    const std::pair<const char*, const char*> cases[] = {
        {"=B1+7", "2020-02-07"},     {"=B8-B1", "30"},           {"=MAX(B1,B8)", "2020-03-01"},
        {"=IF(B1>B8,1,2)", "2"},     {"=YEAR(B1)", "2020"},      {"=(B8-B1)/7", "4.2857142857"},
        {"=B3-B2", "8:45"},          {"=(B3-B2)*24", "8.75"},    {"=SUM(B2:B3)*24*B5", "$193.13"},
        {"=SUM(B2:B3,B3)", "43:00"}, {"=B4/2", "$2.50"},         {"=B4*B7", "$15"},
        {"=SUM(B4:B5)", "$12.50"},   {"=B5*(1+B6)", "$9.38"},    {"=B5/B4", "1.5"},
        {"=COUNT(B4:B5)", "2"},      {"=B6*2", "0.5"},           {"=VLOOKUP(5,B4:C7,1)", "$5"},
        {"=B9+1", "13.345"},         {"=B5&\"\"", "7.5"},        {"=MOD(B2-B3,1)", "15:15"},
        {"=MOD(B1,7)", "6"},         {"=PMT(0,3,-B4)", "$1.67"}, {"=B4-C1", "$3.93"},
    };
    for (const auto& [formula, expected] : cases) {
        // Without this the format found for one formula would still be there for the next, and the
        // result would depend on the order of the cases.
        sheet().cells.removeCells(Cells("A1"));
        EXPECT_EQ(enter("A1", formula), kDone) << formula;
        EXPECT_EQ(shown("A1"), expected) << formula;
    }
    // These depend on the day and hour of the run, so only the category of the format is compared,
    // not the text.
    for (const auto& [formula, category] : {std::pair("=TODAY()+7", FormatCategory::date),
                                            {"=+1+TODAY()", FormatCategory::date},
                                            {"=EDATE(TODAY()-B20,1)", FormatCategory::date},
                                            {"=TIME(9,30,0)-TIME(1,0,0)", FormatCategory::time},
                                            {"=INT((NOW()-B1)/365)", FormatCategory::general}}) {
        sheet().cells.removeCells(Cells("A1"));
        EXPECT_EQ(enter("A1", formula), kDone) << formula;
        EXPECT_EQ(sheet().getNumberFormatCategory(0, 0), category) << formula;
    }
}

// The format that is in the cell decides how an ambiguous date is read: 3/5/2026 in a d-mmm-yyyy
// cell is 5 March. If the preferred order gives no date, the other is tried, as with 12/25/2026
// where the day comes first.
TEST_F(Entry, DatesAndAmountsAreTypedAsTheirCellsShowThem) {
    for (const auto& [code, typed, expected] : std::initializer_list<std::array<const char*, 3>>{
             {"dd.mm.yyyy", "5.12.2026", "05.12.2026"},
             {"dd.mm.yyyy", "05.12.26", "05.12.2026"},
             {"dd/mm/yyyy", "05/12/2026", "05-12-2026"},
             {"dd/mm/yyyy", "2026-12-05", "05-12-2026"},
             {"dd/mm/yyyy", "12/25/2026", "25-12-2026"},
             {"mm/dd/yyyy", "05/12/2026", "05-12-2026"},
             {"dd/mm", "5/12", "05-12"},
             {"d-mmm-yyyy", "3/5/2026", "5-Mar-2026"},
             {"d-mmm-yyyy", "31/12/2026", "31-Dec-2026"},
             {"#,##0.00\\ \"€\"", "14.20 €", "14.20 €"},
             {"General", "Dec 5", "Dec 5"},
             {"General", "5-dec", "5-Dec"},
             {"General", "DEC5", "DEC5"},
         }) {
        // The format has to be in the cell before the entry, since it guides the reading and not
        // just the display.
        const uint16_t format =
            frame->getWorkbook().addNumFormat(xlsNumberFormat::fromFile(Utf8ToUtf16(code)));
        sheet().cells.removeCells(Cells("A1"));
        sheet().changeFormats(Cells("A1"), [&](xlsXF& xf) { xf.numberFormat = format; });
        enter("A1", typed);
        EXPECT_EQ(shown("A1"), expected) << code << " " << typed;
    }
}

// Opening a cell and pressing Enter without a change must not alter it. Each value is turned into
// the text of the field and read back, in all formats below and both date systems.
TEST_F(Entry, WhatTheFieldShowsIsTheSameValueWhenItIsEnteredAgain) {
    // Dates and times are counted in days, and a day has 86,400,000 milliseconds.
    constexpr double kMillisecond = 1.0 / 86400000;
    // The codes are parted by "|", so none may contain one. An unfinished code is among them on
    // purpose.
    constexpr std::u16string_view kCodes =
        uR"(dd/mm/yyyy|dd.mm.yy|d/m|mm/dd/yyyy|d-mmm-yyyy|mmmm yyyy|yyyy-mm-dd hh:mm|ddd d.m.|yyyy|[h]:mm|)"
        uR"(dd/mm/yyyy h:mm AM/PM|[mm]:ss.00|hh:mm:ss.000|0.0%|#,##0%;[Red]-#,##0%|0.00E+00%|# ?/8|0.000|0,|)"
        uR"("$"#,##0;("$"#,##0)|[$€-2] #,##0.00|[$£-809]#,##0|0" kg"|[>100]0.0;0|;;;|@|0;-0;;@|@" m"|)"
        uR"([$-411]ge.m.d|broken [|0.0"%")";
    std::vector<std::u16string> codes;
    for (const auto code : std::views::split(kCodes, u'|')) codes.emplace_back(code.begin(), code.end());
    for (int id = 0; id < xlsLocale::builtinFormatCount; ++id)
        codes.emplace_back(xlsLocale::builtinFormatText(id));
    std::vector<xlsOperand> values = {true, false, CellError::NA, CellError::DivZero, CellError::Name};
    // The numbers include neighbours of 60, the day 29 February 1900 that only spreadsheets know,
    // and both sides of 2958465, the last day of the year 9999 in the 1900 system.
    std::istringstream numbers(
        "0 1 -1 0.5 0.75 1234.5 -0.25 0.07 0.125 0.333333333333333 1e-20 -1e-7 5e25 -3e300 59 60 61 46361 "
        "46387 46387.75 46361.123456789 0.0000115 0.52083333333333337 1.5208333333333333 400.99999 "
        "46360.9999999999 2958465.5 2958466 123456789012345000 12345678.9012345");
    for (double number = 0; numbers >> number;) values.emplace_back(number);
    // Texts that look like numbers, dates, formulas, errors or quoted texts. Read back as they
    // are, many would turn into something else, so the field has to mark them as texts.
    for (const char* text :
         {"5",           "007",        "=1+1",     "=",          "'tis", "''",  "TRUE", "#N/A",
          "1/2",         "31/12/2026", "5/12",     "€5",         "5 €",  "5%",  " 5 ",  "a\nb",
          "May 5, 2026", "word",       "12:30 PM", "2026-12-31", "1e5",  "(5)", "-",    "5\u00A0%"})
        values.emplace_back(Utf8ToRefString(text));
    xlsWorkbook& workbook = frame->getWorkbook();
    for (const std::u16string& code : codes) {
        const uint16_t number = workbook.addNumFormat(xlsNumberFormat::fromFile(code));
        const XFIndex format = workbook.addXF({.numberFormat = number});
        const bool isForTexts = workbook.getNumFormat(number).getCategory() == FormatCategory::text;
        const bool showsTime = workbook.getNumFormat(number).hasDateOrTime();
        for (const DateSystem dates : {DateSystem::from1900, DateSystem::from1904}) {
            workbook.dateSystem = dates;
            for (const xlsOperand& value : values) {
                // In a cell formatted as text whatever is typed becomes text, so a number could
                // not come back as one.
                if (isForTexts && !value.isText()) continue;
                const RefString text = toTypedText(workbook, workbook.getXF(format), value);
                const xlsOperand again = cellFromText(workbook, format, text.view()).value();
                // Meaningful only if both are numbers; the other branch below does not use it.
                const double difference = again.getValue() - value.getValue();
                // A time in the field may be rounded, so it passes if it is less than a
                // millisecond off. Anything else must have the same type and the same text, which
                // also catches a number that comes back as a text.
                const bool isSame =
                    showsTime && value.isNumber() && again.isNumber()
                        ? std::abs(difference) < kMillisecond
                        : again.getType() == value.getType() && toText(again) == toText(value);
                EXPECT_TRUE(isSame) << Utf16ToUtf8(text) << " in " << Utf16ToUtf8(code);
            }
        }
    }
}

// Other programs measure letters otherwise.
TEST_F(Entry, ARowKeepsTheHeightOfItsFileUntilItNeedsAnother) {
    // In twips, and set as a height of its own instead of the default one.
    constexpr int32_t kOfFile = 340;
    sheet().rowRuns.change(1, 5, [](RunFormat& run) {
        run.size = kOfFile;
        run.usesDefault = false;
    });
    const auto height = [&] { return sheet().getRowHeight(1); };
    enter("A2", "a");
    // Copy, paste and clear touch the row without needing more room, so none of them may fit it
    // anew.
    select("A2:A6");
    ask(EventCode::copy);
    select("C2");
    ask(EventCode::paste);
    ask(EventCode::clearContents);
    EXPECT_EQ(height(), kOfFile);
    // Two lines need more than the file's height. Once the row is fitted it follows its contents,
    // so emptying the cell makes it lower than the file had it.
    enter("B2", "b\nc");
    EXPECT_GT(height(), kOfFile);
    enter("B2", "");
    EXPECT_LT(height(), kOfFile);
    // The first undo brings back the two lines, the second the state before them, including the
    // height from the file.
    ask(EventCode::undo);
    ask(EventCode::undo);
    EXPECT_EQ(height(), kOfFile);
}

TEST_F(Entry, ANumberBelowTextsIsANumber) {
    // Only A1 to A3 get the format. The 5 in A4 stands directly beneath three such cells and must
    // not be taken for one more of them.
    sheet().changeFormats(Cells("A1:A3"), [](xlsXF& xf) { xf.numberFormat = 49; });
    fill("A1:A5", {"0171", "0172", "0173", "5", "=SUM(A1:A4)"});
    // SUM passes over texts in a range, so 5 shows both that the first three are texts and that A4
    // is a number. Were all of them numbers, it would be 521.
    EXPECT_EQ(shown("A5"), "5");
}

// The same text is typed into A1 and pasted into B1, with equal formats beforehand; afterwards
// both the display and the stored value have to agree.
TEST_F(Entry, WhatIsPastedIsWhatWouldHaveBeenTyped) {
    for (const char* code : {"General", "dd/mm/yyyy", "0%", "$#,##0", "@"}) {
        const uint16_t format =
            frame->getWorkbook().addNumFormat(xlsNumberFormat::fromFile(Utf8ToUtf16(code)));
        for (const char* text : {"€ 12.50", "12.50\u00A0€", "1,234.5", "7.5%", "05/12/2026", "14:30", "007",
                                 "1 1/2", "TRUE", "word", "=TODAY()", "5"}) {
            // Both cells start anew, since an entry may change the format.
            sheet().cells.removeCells(Cells("A1:B1"));
            sheet().changeFormats(Cells("A1:B1"), [&](xlsXF& xf) { xf.numberFormat = format; });
            enter("A1", text);
            select("B1");
            ASSERT_EQ(ask(EventCode::paste, ClipboardEvent{.text = text}), kDone);
            EXPECT_EQ(shown("B1"), shown("A1")) << text << " in " << code;
            EXPECT_EQ(sheet().valueAt(0, 1), sheet().valueAt(0, 0)) << text << " in " << code;
        }
    }
    sheet().changeFormats(Cells("C1"), [&](xlsXF& xf) { xf.numberFormat = 0; });
    select("C1");
    // The tab parts the cells, so C1 and D1 are filled. Pasted text keeps its leading apostrophe,
    // and what begins with "=" but is no formula stays as text instead of being refused.
    ask(EventCode::paste, ClipboardEvent{.text = "'tis\t=no formula"});
    EXPECT_EQ(shown("C1:D1"), "'tis =no formula");

    for (const char* ends : {"one\r\ntwo", "one\rtwo"}) {
        enter("A2", ends);
        select("B2");
        // The quotes hold both lines together in one cell. Whichever line ending comes in, a
        // single line feed is stored, typed or pasted.
        ask(EventCode::paste, ClipboardEvent{.text = '"' + std::string(ends) + '"'});
        EXPECT_EQ(shown("A2:B2"), "one\ntwo one\ntwo");
    }
}

// A sheet of an xls workbook has 256 columns, and IV is the last of them.
TEST_F(Entry, NothingIsWrittenWhereTheFileHasNoColumns) {
    auto workbook = std::make_unique<xlsWorkbook>(xlsWorkbook::Origin::xls);
    workbook->setupDefaults();
    open(std::move(workbook));
    EXPECT_EQ(enter("IV1", "1"), kDone);
    EXPECT_EQ(enter("IW1", "1"), kEntryStaysOpen);
    // The refused entry in IW1 is still open and would stand in the way of the paste.
    press(FieldAction::cancel);
    select("IV2");
    // The second value would fall into IW2. The whole paste is refused, not just that part, which
    // is why IV2 is found empty at the end.
    EXPECT_NE(ask(EventCode::paste, ClipboardEvent{.text = "1\t2"}), kDone);
    select("IU1:IV1");
    EXPECT_NE(ask(EventCode::sheetFunction, NumberEvent{}), kDone);
    EXPECT_EQ(shown("IV1:IW2"), "1 _|_ _");
}

TEST_F(Entry, ARefusedOneStaysOpenAndLeavesTheCell) {
    // C2 reads B2, so "=C2+1" in B2 closes a circle by way of another cell, while "=B2+1" does so
    // by itself. The other cases are a call without arguments, broken syntax, and a text one
    // character over the limit of 32767.
    enter("C2", "=B2&1");
    enter("B2", "old");
    const std::string before = dump();
    for (const std::string& bad : {std::string("=SUM()"), std::string("=1+*2"), std::string("=B2+1"),
                                   std::string("=C2+1"), std::string(32768, 'x')}) {
        EXPECT_EQ(enter("B2", bad), kEntryStaysOpen) << bad.substr(0, 9);
        // Other commands try to finish the open entry first and fail with it, so they change
        // nothing either.
        EXPECT_EQ(ask(EventCode::wrapText), kEntryStaysOpen);
        EXPECT_EQ(dump(), before);
        press(FieldAction::cancel);
        EXPECT_EQ(field, "old");
    }
    // A single undo takes back "old", so the refused entries have left no steps in the history.
    ask(EventCode::undo);
    EXPECT_EQ(shown("B2"), "_");
}

TEST_F(Entry, AFormulaThatClosesACircleIsRefused) {
    fill("A1:B2", {"Food", "10", "Rent", "20"});
    // B:B includes B4 itself. It is refused although A4 is empty now, because the check goes by
    // what the formula can read and not by its present result.
    EXPECT_EQ(enter("B4", "=SUMIF(A:A,A4,B:B)"), kEntryStaysOpen) << "it reads itself once A4 says \"Food\"";
    press(FieldAction::cancel);
    showSheet(1);
    // The circle runs over two sheets here: Sheet2!A1 already reads the B2 that is about to read
    // it.
    fill("A1", {"=Sheet1!B2"});
    showSheet(0);
    EXPECT_EQ(enter("B2", "=Sheet2!A1"), kEntryStaysOpen);
    press(FieldAction::cancel);

    CalculationSettings& calculation = frame->getWorkbook().calculation;
    calculation.iterate = true;
    // With iteration on, circles are allowed: B2 is 0 times B1, hence 0, and B1 is 0 + 1.
    fill("B1:B2", {"=B2+1", "=B1*0"});
    EXPECT_EQ(shown("B1:B2"), "1|0");
    calculation.iterate = false;
    // The setting is changed directly and not by a request, so the workbook has to be told.
    frame->getWorkbook().markChanged();
    // B1 and B2 still read each other after this, but that circle was there before. Only an entry
    // that closes a new one is refused.
    fill("B1:C1", {"=B2+3", "=B1"});
    EXPECT_EQ(entries("B1:C1"), "=B2+3 =B1") << "one that is there can be mended step by step, and read";

    // The check must not depend on recalculation, so it is tried with automatic calculation off as
    // well.
    calculation.automatic = false;
    EXPECT_EQ(enter("D2", "=SUM(D1:D2)"), kEntryStaysOpen);
}

// The first undo drops the open entry in B2 and leaves A1 alone; only the second, with nothing
// being typed, takes back the 5.
TEST_F(Entry, UndoGivesUpWhatIsBeingTypedAndNothingElse) {
    enter("A1", "5");
    tap("B2");
    type("7");
    ask(EventCode::undo);
    EXPECT_FALSE(frame->controller.isEditing());
    EXPECT_EQ(shown("A1"), "5");
    ask(EventCode::undo);
    EXPECT_EQ(shown("A1"), "_");
}

TEST_F(Entry, ARuleRefusesWhatItDoesNotAllow) {
    xlsWorkbook& workbook = frame->getWorkbook();
    // The rule is a formula kept in the workbook, and the cell's format refers to it by its index.
    const int32_t rule =
        workbook.validationRules.findOrAdd({parseFormulaText(u"A1<10", FormulaSite(sheet()))});
    sheet().changeFormats(Cells("A1"), [&](xlsXF& xf) { xf.validationRule = static_cast<uint16_t>(rule); });
    EXPECT_EQ(enter("A1", "5"), kDone);
    EXPECT_EQ(enter("A1", "50"), kEntryStaysOpen);
    // Refused although 1 is less than 10: a formula is not accepted in this cell.
    EXPECT_EQ(enter("A1", "=1"), kEntryStaysOpen);
    EXPECT_EQ(shown("A1"), "5");
}

TEST_F(Entry, TheFieldHasTheWholeText) {
    // The emoji is a surrogate pair in units 1023 and 1024, counted from 0, so it lies across the
    // 1024 mark. A text cut or copied in pieces of that size would break it.
    const std::string text = std::string(1023, 'a') + "😀tail";
    sheet().setCellText(0, 1, Utf8ToRefString(text));
    tap("B1");
    EXPECT_EQ(field, text);
    ask(EventCode::focusSheet);
    type("é");
    press();
    EXPECT_EQ(shown("B1"), "é");
}

TEST_F(Entry, AFieldThatIsEmptiedBelongsToTheNextCell) {
    // Enter in A1 moves on to A2, so the field then holds the 6 of that cell. Emptying it must
    // count as editing A2, and the 9 typed next must not reach A1.
    fill("A1:A2", {"5", "6"});
    enter("A1", "7");
    EXPECT_EQ(field, "6");
    type("");
    EXPECT_EQ(field, "");
    type("9");
    press();
    EXPECT_EQ(shown("A1:A2"), "7|9");
    select("A2");
    // An emptied field that is entered clears its cell.
    type("");
    press();
    EXPECT_EQ(shown("A2"), "_");
}

TEST_F(Entry, NothingIsChangedInAWorkbookThatIsOnlyViewed) {
    fill("A1:A2", {"1", "2"});
    xlsShapeBase& object = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
    object.setAnchorPosition({4, 4, 8, 6});
    const std::string before = dump();
    // From here on all that would change the workbook has to be answered with kSheetIsProtected,
    // and the dump has to stay the same after typing, touches and commands alike. Copying changes
    // nothing and so is still allowed.
    ask(EventCode::viewMode);
    EXPECT_EQ(enter("A1", "3"), kSheetIsProtected);
    tap("F7");
    // The same drag twice, because an object may be selected by one gesture and moved by the next.
    drag(middleOf("F7"), middleOf("H9"));
    drag(middleOf("F7"), middleOf("H9"));
    select("A1:A2");
    for (const EventCode change : {EventCode::undo, EventCode::clearAll, EventCode::cut,
                                   EventCode::editSheets, EventCode::deleteCharacter, EventCode::freezePanes})
        EXPECT_EQ(ask(change), kSheetIsProtected) << static_cast<int>(change);
    EXPECT_EQ(ask(EventCode::copy), kDone);
    EXPECT_EQ(dump(), before);
    ask(EventCode::editMode);
    EXPECT_EQ(enter("A1", "3"), kDone);
}

TEST_F(Entry, TabsStayAsTheyAreWhileASheetIsStillRead) {
    // Stands for a sheet whose contents have not been read from the file yet.
    frame->getWorkbook().getSheet(2)->isLoaded = false;
    const std::string before = dump();
    for (const auto action : {EditSheetsEvent::Action::remove, EditSheetsEvent::Action::rename})
        EXPECT_EQ(ask(EventCode::editSheets, EditSheetsEvent{.action = action, .name = "N", .position = 2}),
                  kSheetsStillRead);
    EXPECT_EQ(dump(), before);
}

TEST_F(Entry, AnUnchangedOneIsNoStepAndAnEmptyOneClears) {
    enter("A1", "1");
    // The revision tells whether a step was made: the same text again must leave it as it is.
    const int64_t revision = frame->revision();
    enter("A1", "1");
    EXPECT_EQ(frame->revision(), revision);
    enter("A1", "");
    // The cell itself is gone, not merely empty.
    EXPECT_EQ(sheet().getCell(0, 0), nullptr);
    // Stored directly as a text. Typed anew, 0123 would be a number and lose its zero, but an
    // unchanged text must not be read again.
    sheet().setCellText(0, 0, "0123");
    enter("A1", "0123");
    EXPECT_EQ(shown("A1"), "0123") << "a postcode";
}

// After "(" , "*" or "=" a tap on a cell puts its reference into the formula. After a complete
// operand the same tap commits the entry and selects the cell.
TEST_F(Entry, TapsPointWhereAnOperandIsDueAndElseCommit) {
    fill("A1:A3", {"1", "2", "3"});
    tap("C5");
    type("=SUM(");
    EXPECT_EQ(nameBox, "SUM");
    tap("B2");
    // A second tap in a row replaces the reference of the first, so B2 is gone from the field.
    tap("A1");
    EXPECT_EQ(field, "=SUM(A1");
    const SheetRect corner = handleRect(boxOf("A1"));
    // Grabs the handle of the box around A1, a little inside its corner, and stretches the
    // reference down to A3.
    drag({corner.x + 9, corner.y + 9}, middleOf("A3"));
    EXPECT_EQ(field, "=SUM(A1:A3");
    EXPECT_EQ(Globals().notifications.formulaRanges.at(0).range, boxOf("A1:A3").corners());
    EXPECT_EQ(shown("C5"), "_");

    // The "*" makes an operand due again, this time from another sheet. Its new name has an
    // apostrophe, which has to be doubled and quoted in the reference.
    type(field + ")*");
    frame->getWorkbook().getSheet(1)->renameSheet("It's");
    frame->getWorkbook().getSheet(1)->setCellValue(1, 1, 10);
    showSheet(1);
    tap("D4");
    tap("B2");
    EXPECT_EQ(field, "=SUM(A1:A3)*'It''s'!B2");
    press();
    // Enter returns to the sheet where the entry began. The result there is (1 + 2 + 3) * 10.
    EXPECT_EQ(sheet().index(), 0);
    EXPECT_EQ(shown("C5"), "60");

    enter("A1", "1");
    tap("D5");
    type("=");
    tap("A1");
    press();
    EXPECT_EQ(selected(), "D6") << "where the next number goes";

    tap("C6");
    type("=C5+1");
    tap("E2");
    EXPECT_EQ(shown("C6"), "61");
    EXPECT_EQ(nameBox, "E2");
    // Both formulas follow: (11 + 2 + 3) * 10 is 160 in C5, and C6 adds 1.
    enter("A1", "11");
    EXPECT_EQ(shown("C6"), "161");
}

TEST_F(Entry, KeysCommitAndADayOffersTheNext) {
    // There is no row above the first, so the selection has to stay in A1.
    press(FieldAction::enterUp);
    type("Mon");
    // Commits "Mon", goes down and offers the day that follows. The offer is only in the field
    // until it is accepted.
    ask(EventCode::caretDown, KeyEvent{});
    EXPECT_EQ(field, "Tue");
    EXPECT_EQ(caret.start, 0);  // so that typing replaces it
    EXPECT_EQ(caret.end, 3);
    // Moving on with the arrow leaves the offer behind, so A2 stays empty.
    ask(EventCode::caretDown, KeyEvent{});
    EXPECT_EQ(shown("A1:A2"), "Mon|_");
    select("A1");
    type("Monday");
    type("Mon");
    ask(EventCode::caretDown, KeyEvent{});
    // Tab, unlike the arrow, accepts the offer into A2 and goes to the right.
    ask(EventCode::sheetKey, KeyEvent{.key = 9});
    EXPECT_EQ(shown("A1:A2"), "Mon|Tue");
    EXPECT_EQ(selected(), "B2");
    // After "=" the arrows point instead of moving the selection: from B2 left to A2, then up to
    // A1.
    type("=");
    ask(EventCode::caretLeft, KeyEvent{});
    ask(EventCode::caretUp, KeyEvent{});
    press();
    EXPECT_EQ(entries("B2"), "=A1");

    enter("C1", "April");
    // "May" is both the short and the full name. Below "April" the offer is the full "June"; D2
    // has nothing above it and gets the short "Jun".
    for (const auto& [cell, next] : {std::pair("C2", "June"), std::pair("D2", "Jun")}) {
        select(cell);
        type("May");
        ask(EventCode::caretDown, KeyEvent{});
        EXPECT_EQ(field, next);
        press(FieldAction::cancel);
    }
}

TEST_F(Entry, KeysPageAndGoToTheEndOfTheirRow) {
    fill("A1:C2", {"1", "2", "", "3", "4", "5"});
    select("A1");
    // End stops at the last filled cell of its row, B1 as C1 is empty. With Control it goes to the
    // last cell of the whole used area.
    ask(EventCode::caretEnd, KeyEvent{});
    EXPECT_EQ(selected(), "B1");
    ask(EventCode::caretEnd, KeyEvent{.modifier = kControl});
    EXPECT_EQ(selected(), "C2");

    const SheetRect before = boxOf("C2");
    ask(EventCode::caretPageDown, KeyEvent{});
    EXPECT_GT(sheet().window.firstVisible.row, 20);
    // The selected cell moves along with the page, so it appears at the same height in the window,
    // and paging back leads to where it started.
    EXPECT_EQ(boxOf(selected()).y, before.y);
    ask(EventCode::caretPageUp, KeyEvent{});
    EXPECT_EQ(selected(), "C2");
    EXPECT_EQ(sheet().window.firstVisible.row, 0);
}

TEST_F(Entry, OnlyEnterFillsSeveralSelectedRanges) {
    fill("C1:C3", {"1", "2", "3"});
    for (const bool withEnter : {false, true}) {
        tap("A1");
        tap("C1", kControl);
        // Row 2 and column 2 are C3, so the range added with Control becomes C1:C3, with C1 as the
        // cell that is typed into.
        frame->selection().extendTo({2, 2});
        ask(EventCode::focusSheet);
        type(withEnter ? "8" : "9");
        withEnter ? press() : ask(EventCode::sheetKey, KeyEvent{.key = kTabKey});
        // Tab writes the 9 to the active cell alone, while Enter puts the 8 into all of them. Tab
        // goes first, as its result needs the old values of C2 and C3.
        EXPECT_EQ(entries("C1:C3"), withEnter ? "8|8|8" : "9|2|3");
    }
}

TEST_F(Entry, GoesToAllSelectedSheetsOrToNone) {
    frame->getWorkbook().window.setSheetSelected(2, true);
    enter("A1", "5");
    xlsSheet& third = *frame->getWorkbook().getSheet(2);
    EXPECT_EQ(third.valueAt(0, 0), xlsOperand(5));
    // The array lies on the third sheet only, yet the entry in A2 is refused on the visible one as
    // well: either all selected sheets take it or none does.
    third.setFormula(1, 0, u"1", {.kind = FormulaKind::Array, .arrayBlock = Cells("A2:A3")});
    EXPECT_EQ(enter("A2", "6"), kEntryStaysOpen);
    EXPECT_EQ(shown("A2"), "_");
}

TEST_F(Entry, AnArrayFormulaIsChangedWhole) {
    fill("A1:A2", {"1", "2"});
    sheet().setFormula(0, 1, u"A1:A2*2", {.kind = FormulaKind::Array, .arrayBlock = Cells("B1:B2")});
    // Typed into the second cell of the block, the formula replaces that of both cells: 1 * 3 and
    // 2 * 3.
    enter("B2", "=A1:A2*3");
    EXPECT_EQ(shown("B1:B2"), "3|6");
}

TEST_F(Entry, AnArrayThatIsKeptAsTextIsGuardedInAllItsCells) {
    fill("B1:B3", {"1", "2", "3"});
    // The formula is attached to B1 as text together with its block. Saving and opening again
    // shows that the file keeps both, so that B3 is still known as part of the array.
    sheet().getCell(0, 1)->setStoredFormula({"_xlfn.SEQUENCE(3)", Cells("B1:B3")});
    const TestFolder folder;
    ASSERT_EQ(frame->save(folder / "kept.xlsx"), kDone);
    open(WorkbookOpen(folder / "kept.xlsx"));
    frame->getWorkbook().loadAllSheets();

    EXPECT_EQ(enter("B3", "7"), kEntryStaysOpen);
    press(FieldAction::cancel);
    EXPECT_EQ(ask(EventCode::clearContents), kNothingDone);
    // The selection is still in B3, inside the block, and a row put in there would tear it apart.
    EXPECT_EQ(ask(EventCode::insertRows, SheetInsertEvent{.kind = 1, .insert = true}), kNothingDone);
    // Row 0 and column 3 are D1. Part of the block may be taken there, where it arrives as plain
    // values.
    moveCells(*frame, Cells("B1:B2"), {0, 3}, true);
    EXPECT_EQ(entries("D1:D2"), "1|2");
    // An entry in B1, the cell that has the formula, is allowed and replaces the whole block.
    EXPECT_EQ(enter("B1", "={4;5;6}"), kDone);
    EXPECT_EQ(shown("B1:B3"), "4|5|6");
}

TEST_F(Entry, AProtectedSheetTakesAndLosesOneOnlyInAnUnlockedCell) {
    enter("A1", "1");
    // Has to be done before the sheet is protected, which then refuses changes elsewhere.
    sheet().changeFormats(Cells("B2"), [](xlsXF& xf) { xf.locked = false; });
    ask(EventCode::protectSheet);
    EXPECT_EQ(enter("A1", "2"), kSheetIsProtected);
    for (const char* cell : {"A1", "B2"}) {
        touch(Touch::select, middleOf(cell));
        type("3");
        press();
    }
    EXPECT_EQ(shown("A1:B2"), "1 _|_ 3");
    select("A1:B2");
    // One locked cell in the selection is enough to refuse all of it; B2 keeps its 3 until it is
    // selected alone.
    EXPECT_EQ(ask(EventCode::deleteCharacter), kSheetIsProtected);
    select("B2");
    EXPECT_EQ(ask(EventCode::deleteCharacter), kDone);
    EXPECT_EQ(shown("A1:B2"), "1 _|_ _");
    // Deleting takes the content and leaves the format. Otherwise the cell would be locked now and
    // could not be filled again.
    EXPECT_FALSE(sheet().getCellOrEmptyXF(1, 1).locked);
    sheet().protectionHash = 0x1234;
    // The request that turned protection on is refused once a hash is set, so it cannot turn it
    // off.
    EXPECT_EQ(ask(EventCode::protectSheet), kSheetIsProtected);
}

TEST_F(Entry, AnObjectGrowsWithTheRowsBeneathItOnlyIfItIsSizedWithThem) {
    // Both objects have the same anchor and differ only in placement, so a difference in their
    // size can only come from that.
    const auto add = [&](Placement placement) {
        xlsShapeBase& object = *xlsDrawingList::of(sheet()).append(ShapeFactory(kRectangleShape, sheet()));
        object.setAnchorPosition({1, 1, 3, 6});
        object.anchor.placement = placement;
        return &object;
    };
    const xlsShapeBase &sized = *add(Placement::moveAndSize), &moved = *add(Placement::move);
    const SheetRect before = moved.frameInTwips();
    // Four lines make row 3 higher. The object sized with its cells grows by more than 500 twips;
    // the other keeps its height, which means its lower end must be anchored elsewhere. Undo has
    // to restore that anchor exactly.
    enter("A3", "a\r\nb\r\nc\r\nd");
    EXPECT_GT(sized.frameInTwips().height, before.height + 500);
    EXPECT_NEAR(moved.frameInTwips().height, before.height, 4);
    ask(EventCode::undo);
    EXPECT_EQ(moved.frameInTwips(), before);

    enter("B9", "123456789");
    select("B9");
    // Nine decimals make the number longer and so widen column B beneath both objects.
    ask(EventCode::sheetFormat, SheetFormatEvent{.category = 1, .decimalPlaces = 9});
    EXPECT_GT(sized.frameInTwips().width, before.width + 200);
    EXPECT_NEAR(moved.frameInTwips().width, before.width, 4);

    // A hidden row has the height of its text when it is shown.
    enter("A3", "a\r\nb\r\nc\r\nd");
    select("3:3");
    ask(EventCode::showRows, SheetLinesEvent{0});
    // Typed while the row is hidden: when shown again, it must have the height of the single "a"
    // and not of the four lines it was hidden with.
    enter("A3", "a");
    select("3:3");
    ask(EventCode::showRows, SheetLinesEvent{1});
    EXPECT_NEAR(sized.frameInTwips().height, before.height, 100);
    EXPECT_NEAR(moved.frameInTwips().height, before.height, 4);
}

TEST_F(Entry, TheNameBoxNamesTheSelection) {
    frame->getWorkbook().defineName("Prices", u"Sheet1!$B$2:$C$4");
    select("B2:C4");
    EXPECT_EQ(nameBox, "Prices");
    touch(Touch::down, handle());
    touch(Touch::move, middleOf("D6"));
    // While the handle is dragged the box shows the size, rows 2 to 6 by columns B to D. When the
    // finger is lifted it goes back to the active cell, as the larger range has no name.
    EXPECT_EQ(nameBox, "5Rx3C");
    touch(Touch::up, middleOf("D6"));
    EXPECT_EQ(nameBox, "B2");
    // This name covers two ranges. It appears only when both are selected, not for B2:C2 alone.
    frame->getWorkbook().defineName("Ends", u"Sheet1!$B$2:$C$2,Sheet1!$E$5");
    select("B2:C2");
    EXPECT_EQ(nameBox, "B2");
    frame->selection().selectRange(Cells("E5"));
    publishOverlay(*frame);
    EXPECT_EQ(nameBox, "Ends");
    // Names belong to cells of Sheet1, so the same address on another sheet is shown as a plain
    // cell.
    showSheet(1);
    select("B2:C4");
    EXPECT_EQ(nameBox, "B2");

    // The numbers run on across the kinds of shape, and a text box counts as a rectangle.
    for (const auto& [kind, name] : {std::pair<int32_t, const char*>{kLineShape, "Line 1"},
                                     {kTextBoxShape, "Rectangle 2"},
                                     {kEllipseShape, "Oval 3"}}) {
        frame->selection().selectShape(*xlsDrawingList::of(sheet()).append(ShapeFactory(kind, sheet())));
        publishOverlay(*frame);
        EXPECT_EQ(nameBox, name);
    }
}

TEST_F(Entry, ABookIsModifiedUnlessUndoAndRedoBringItBackToWhatItsFileHas) {
    const TestFolder folder;
    const auto isModifiedAfter = [&](EventCode command) {
        EXPECT_EQ(ask(command), kDone);
        return frame->isModified();
    };
    enter("A1", "1");
    EXPECT_TRUE(frame->isModified());
    // Back at the state in which the workbook was opened, it is unmodified although it was never
    // saved.
    EXPECT_FALSE(isModifiedAfter(EventCode::undo));
    ask(EventCode::redo);
    enter("A2", "2");
    // The saved state now lies after the entry in A2, so undo leads away from it and redo back to
    // it.
    ASSERT_EQ(frame->save(folder / "a.xlsx"), kDone);
    EXPECT_TRUE(isModifiedAfter(EventCode::undo));
    EXPECT_FALSE(isModifiedAfter(EventCode::redo));
    ask(EventCode::undo);
    // A new entry after undo drops the step that led to the saved state. No undo can reach it any
    // more, so the workbook stays modified.
    enter("A2", "3");
    EXPECT_TRUE(frame->isModified());
    EXPECT_TRUE(isModifiedAfter(EventCode::undo));

    ASSERT_EQ(frame->save(folder / "a.xlsx"), kDone);
    // One entry more than the history holds. The oldest is dropped, so even undoing all that is
    // left does not lead back to what was saved.
    for (int32_t i = 0; i <= xlsSUndoManager::kUsualLimit; ++i) enter("B1", std::to_string(i));
    while (frame->history.editToUndo()) EXPECT_TRUE(isModifiedAfter(EventCode::undo));
    ASSERT_EQ(frame->save(folder / "a.xlsx"), kDone);
    // Two changes follow the save, an entry and the frozen panes, and a single undo does not take
    // back both.
    enter("B1", "7");
    ask(EventCode::freezePanes);
    EXPECT_TRUE(isModifiedAfter(EventCode::undo));
}

}  // namespace
}  // namespace kx::sheet
