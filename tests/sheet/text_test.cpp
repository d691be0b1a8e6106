/*
 * Checks how text and values turn into each other: serial dates, typed dates and numbers,
 * dictionary order, wildcards, and cell references inside and outside formulas. The tests do not
 * depend on one another. Many walk a table in which an empty optional stands for input that must
 * be refused.
 */
#include "engine/sheet/model/cells/stored_formula.h"
#include "engine/sheet/text/collation.h"
#include "engine/sheet/text/text_scanner.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

TEST(Dates, EverySerialGoesThereAndBack) {
    xlsDateTime before = *xlsDateTime::fromSerial(0);
    for (int32_t serial = 1; serial < xlsDateTime::kSerialLimit; ++serial) {
        const xlsDateTime date = *xlsDateTime::fromSerial(serial);
        const bool beginsMonth = before.day == xlsDateTime::daysInMonth(before.month, before.year);
        // The day goes up by one or starts again at 1 after the last of the month, and the weekday
        // runs from 1 to 7 and round again. FAIL leaves the test at the first miss instead of
        // reporting each later serial as well.
        if (date.day != (beginsMonth ? 1 : before.day + 1) || date.weekday != before.weekday % 7 + 1 ||
            date.dateToSerial() != serial)
            FAIL() << serial;
        before = date;
    }
    EXPECT_EQ(std::tuple(before.year, before.month, before.day), std::tuple(9999, 12, 31));
    EXPECT_FALSE(xlsDateTime::fromSerial(xlsDateTime::kSerialLimit));
    // Month 14 of 2023 is February 2024, and its day 0 is the day before the first, 31 January
    // 2024.
    EXPECT_EQ((xlsDateTime{2023, 14, 0}).dateToSerial(), 45322);
    EXPECT_EQ((xlsDateTime{1904, 1, 2}).dateToSerial(DateSystem::from1904), 1);
    EXPECT_FALSE((xlsDateTime{1900, 0, 1}).dateToSerial());
}

TEST(Dates, AreRecognisedAsTyped) {
    struct Case {
        const char* text;
        std::optional<double> serial;
        int format = 0;
    };
    // A month without a day means its first, so 3/2024 is 45352, or 1 March. Hours may pass 24:
    // 36:00 is 1.5 days. Entries without a serial must be refused and keep format 0.
    for (auto [text, serial, format] : std::initializer_list<Case>{
             {"2024-03-14", 45365, 14},
             {"3/14/2024", 45365, 14},
             {"14-mar-24", 45365, 15},
             {"14 Mar 2024", 45365, 15},
             {"March 14, 2024", 45365, 15},
             {"3/2024", 45352, 14},
             {"2024/3/14 6:00 pm", 45365.75, 22},
             {"12 AM", 0, 18},
             {"6pm", 0.75, 18},
             {"6 p", 0.75, 18},
             {"36:00", 1.5, 46},
             {"0:00:01.5", 1.5 / 86400, 21},
             {"2023-02-29"},
             {"13:00 PM"},
             {"1:60"},
             {"6p"},  // a class, or a house
             {"2024-03-14x"},
         }) {
        const std::u16string wide = Wide(text);
        xlsString scanner(wide);
        const std::optional<TypedDateTime> typed = parseDateTime(scanner);
        EXPECT_EQ(typed ? typed->value.toSerial() : std::nullopt, serial) << text;
        EXPECT_EQ(typed ? BuiltInFormatOfInputKind(typed->kind) : 0, format) << text;
    }
}

TEST(SheetText, StandsInTheOrderOfADictionary) {
    // Digits compare as characters, so "10" stands before "2". Case decides before accents do, as
    // in resume, Resume, résumé.
    const std::u16string_view ordered[] = {
        u"",       u" 1",        u"-",      u"€",     u"1",      u"10",     u"2",      u"a",
        u"A",      u"Aachen",    u"ærø",    u"aerob", u"Äpfel",  u"Bonn",   u"co-op",  u"coop",
        u"Émile",  u"eva",       u"Łódź",   u"Lukas", u"Ödön",   u"resume", u"Resume", u"résumé",
        u"Straße", u"Strasse 2", u"Zoe",    u"Αθήνα", u"Москва", u"پنیر",   u"تهران",  u"گل",
        u"かき",   u"ガラス",    u"カレー", u"กา",    u"เกม",    u"เก่า",    u"ขา",     u"한글"};
    for (const auto& a : ordered) {
        for (const auto& b : ordered) {
            const int order = collate(a, b, LetterCase::matters);
            // Both names are references into one array, so comparing their addresses compares
            // their places in the list. Each pair is tried both ways round, and each entry against
            // itself.
            EXPECT_EQ(order < 0, &a < &b) << Utf16ToUtf8(a) << " " << Utf16ToUtf8(b);
            EXPECT_EQ(order == 0, &a == &b) << Utf16ToUtf8(a) << " " << Utf16ToUtf8(b);
        }
    }
    EXPECT_EQ(collate(u"ÜBER", u"über", LetterCase::isIgnored), 0);
}

TEST(SheetText, WildcardsFindTheFirstShortestMatch) {
    using Match = std::optional<WildcardMatch>;
    EXPECT_EQ(findWildcard(u"abcд", 0, u"B?Д"), Match({1, 3}));
    EXPECT_EQ(findWildcard(u"abcd", 0, u"B?D", [](char16_t unit) { return unit; }), Match());
    // A match is a position and a length. The star stops at the first d, giving "abd". An earlier
    // start wins over a shorter match, though: *c in "abc" begins at 0, not at the c.
    EXPECT_EQ(findWildcard(u"xabdcd", 0, u"a*d"), Match({1, 3}));
    EXPECT_EQ(findWildcard(u"abc", 0, u"*c"), Match({0, 3}));
    EXPECT_EQ(findWildcard(u"abca", 1, u"a*"), Match({3, 1}));
    EXPECT_EQ(findWildcard(u"a*b", 0, u"~*"), Match({1, 1}));
    EXPECT_EQ(findWildcard(u"ba\u0301n", 0, u"\u00E1n"), Match({1, 3}));
    // The length counts units of the searched text: three single letters that form one syllable,
    // and one ready-made syllable, make 4.
    EXPECT_EQ(findWildcard(u"a\u1112\u1161\u11AB글", 0, u"한\u1100\u1173\u11AF"), Match({1, 4}));

    // Here the pattern comes first and must cover the whole text, so the star has to run past the
    // first C.
    EXPECT_TRUE(wildcardMatch(u"a*c", u"ABCBC"));
    EXPECT_TRUE(wildcardMatch(u"ä*c", u"ÄC"));
    EXPECT_TRUE(wildcardMatch(u"a*", u"A"));
    EXPECT_FALSE(wildcardMatch(u"a?", u"A"));

    // Trying every way to share the text among the stars would never end.
    const std::u16string text(5000, 'a');
    EXPECT_FALSE(findWildcard(text, 0, u"a*a*a*a*a*a*a*a*b"));
    EXPECT_FALSE(wildcardMatch(u"a*a*a*a*a*a*a*a*b", text));
}

TEST(SheetText, ScannerTakesNumbersOnlyWhole) {
    for (auto [text, number] : {std::pair<const char16_t*, std::optional<double>>{u" 1.50E+3)", 1500},
                                {u".5", 0.5},
                                {u"-0.1", -0.1},
                                {u"1.5x", {}},
                                {u"12:30", {}},
                                {u"1E", {}},
                                {u"1E999", {}},
                                {u".", {}}}) {
        xlsString scanner(text);
        EXPECT_EQ(scanner.parseNumber(), number) << Utf16ToUtf8(text);
        // A refused number leaves the scanner where it was, so the same text can be read as
        // something else.
        EXPECT_EQ(scanner.pos() > 0, number.has_value());
    }
    EXPECT_FALSE(xlsString(u"99999999999999999999").parseInt());
}

TEST(References, AreReadAndWritten) {
    using Range = std::optional<xlsCellRange>;
    for (auto [text, range] : {std::pair<const char16_t*, Range>{u"$b$3", {{2, 1}}},
                               {u"D5..B3", {{2, 1, 4, 3}}},
                               {u"B:$D", xlsCellRange::wholeColumns(1, 3)},
                               {u"5:3", xlsCellRange::wholeRows(2, 4)},
                               {u"A2:A1048576", {{1, 0, kLastRow, 0}}},
                               {u"A70000", {}},
                               {u"A0", {}},
                               {u"A1_", {}},
                               {u"ZZZZZZZZ1", {}}}) {
        // Rows and columns count from 0, so $b$3 is row 2, column 1. Corners in reverse order are
        // sorted. A range down to row 1048576 is cut at the last row, but the single cell A70000
        // is refused.
        EXPECT_EQ(parseRangeReference(text), range) << Utf16ToUtf8(text);
    }
    for (auto [name, written] : {std::pair{u"Sheet1", u"Sheet1!Z$1:$XFD2"},
                                 {u"Bob's", u"'Bob''s'!Z$1:$XFD2"},
                                 {u"2020", u"'2020'!Z$1:$XFD2"},
                                 {u"AB12", u"'AB12'!Z$1:$XFD2"}}) {
        xlsStringBuffer text;
        // Column 25 is Z and 16383 is XFD. The first corner fixes only its row and the second only
        // its column, hence Z$1 and $XFD2.
        AppendSheetRangeRef(text, name, {0, 25, 1, 16383}, {.row = true}, {.column = true});
        EXPECT_EQ(text, written);
    }
}

TEST(References, InTheTextOfAFormulaMoveWithACopy) {
    // The move is 2 rows down and 1 column right, and parts behind a $ stay. Function names,
    // quoted text, sheet names, table columns and the number 1E5 look like references in places
    // but must not change.
    EXPECT_EQ(Utf16ToUtf8(OffsetFormulaText(
                  u"IFERROR(LOG10(A1)+$B2*'x A1'!C$3,\"A1\")&T1[A1]&SUM(A:A,1:1,[1]S!A1:$B$9)+1E5", 2, 1)),
              "IFERROR(LOG10(B3)+$B4*'x A1'!D$3,\"A1\")&T1[A1]&SUM(B:B,3:3,[1]S!B3:$B$9)+1E5");
    // One row up takes A1 off the sheet, so it becomes #REF!, while B2 just becomes B1.
    EXPECT_EQ(Utf16ToUtf8(OffsetFormulaText(u"A1+B2", -1, 0)), "#REF!+B1");
}

}  // namespace
}  // namespace kx::sheet
