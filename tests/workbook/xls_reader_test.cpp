// Streams of records that no program at hand writes.
#include "engine/office/xls/xls_reader.h"

#include "tests/formula/book.h"
#include "tests/workbook/biff_records.h"
#include "tools/inspect/inspect.h"

namespace kx::xls {
namespace {

using namespace sheet;

// With the result 0.
std::string Formula(uint8_t row, uint8_t col, std::string_view tokens) {
    // The 14 zero bytes are 8 of result, 2 of flags and 4 without use; then come the length of the
    // tokens and the tokens. Rows and columns count from 0.
    return Raw(Record::Formula, Word(row) + Word(col) + Word(kDefaultXF) + std::string(14, 0) +
                                    Word(Bytes(tokens).size()) + Bytes(tokens));
}

std::unique_ptr<xlsWorkbook> ReadStream(const std::string& bytes) {
    auto stream = std::make_shared<CMemStream>();
    stream->write(bytes.data(), bytes.size());
    return ReadXlsWorkbook(stream);
}

// A macro sheet is listed first, then the sheet "S".
std::unique_ptr<xlsWorkbook> Read(BiffVersion version, const std::string& globals, const std::string& sheet) {
    const bool isBiff8 = version == BiffVersion::biff8;
    const auto head = [&](size_t position) {
        return R(Record::Bof, isBiff8 ? "0006 0500" : "0005 0500") + R(Record::BoundSheet, "00000000 00 01") +
               Raw(Record::BoundSheet,
                   Word(position) + Bytes(isBiff8 ? "0000 0000 01 00 'S'" : "0000 0000 01 'S'")) +
               globals + R(Record::Eof);
    };
    // The position of "S" is the length of all that precedes it. Its field has a fixed width, so a
    // head made with position 0 is as long as the final one and gives the number.
    return ReadStream(head(head(0).size()) + R(Record::Bof, "0006 1000") + sheet);
}

TEST(XlsReader, ReadsTheDrawingObjectsOfTheOlderVersion) {
    const auto object = [](std::string_view type, std::string_view rest) {
        // Column 1, row 1 to column 3, row 4, counted from 0, is the B2:D5 of the dump.
        return Raw(Record::Obj,
                   Bytes("01000000") + Bytes(type) +
                       Bytes("0100 0606 0100 0000 0100 0000 0300 0000 0400 0000 0000 0000 0000 0000") +
                       Bytes(rest));
    };
    // The types 1, 2, 6 and 9 come out as shapes 20, 2, 202 and 206. The corners of the last are
    // in the CoordList record behind it.
    const std::string looks = "08 0A 01 00  0C 01 02 00 ", halfCovered = "08 0A 02 00  0C 01 02 00 ";
    const std::string records =
        object("0100", "0A 00 01 00 1201 01 00") + object("0200", halfCovered + "0300") +
        object("0600", looks +
                           "0000 0200 0000 1000 0000 0000 2400 0000 0000 0000 0000 0000 0000 0000 'Hi'"
                           "0000 0000 00000000 0200 0000 00000000") +
        object("0900", looks + "0000 0001") + R(Record::CoordList, "0000 0000 0040 0000 0020 0040") +
        R(Record::Eof);
    const auto workbook = Read(BiffVersion::biff5, "", records);
    auto& source = dynamic_cast<PartialWorkbookSource&>(*workbook->source());
    // Clears the flag as well, so that the check after the dump tells only of the sheet's objects.
    EXPECT_TRUE(std::exchange(source.hasSkippedContent, false));  // the macro sheet
    const std::string dump = DumpOf(*workbook);
    EXPECT_EQ(dump.substr(dump.find("  shape"), dump.find(" [0") - dump.find("  shape")),
              R"(  shape 20 "" B2:D5 flip-x line 1#FF0000 20 end 1/5
  shape 2 "" B2:D5 fill 8#000000#FF0000 line 4#0000FF 40 shadow #808080 40,40
  shape 202 "" B2:D5 fill 1#FF0000 line 4#0000FF 40 "Hi" align 1/1)");
    EXPECT_NE(dump.find("shape 206"), dump.npos);
    EXPECT_FALSE(source.hasSkippedContent);

    // Some programs write them into files of the newer version.
    const std::string newer = DumpOf(*Read(BiffVersion::biff8, "", records));
    EXPECT_EQ(newer.substr(newer.find("  shape")), dump.substr(dump.find("  shape")));
}

std::string DumpOfSheets(xlsWorkbook& workbook) {
    const std::string dump = DumpOf(workbook);
    return dump.substr(dump.find('\n', dump.find("default")) + 1);
}

TEST(XlsReader, SharedStringsMayBeCutAnywhere) {
    // Rich and with phonetics, in wide characters; then a plain one.
    const std::string head = Bytes("02000000 02000000 0400 0D 0100 03000000");
    // The flags 0D in the head announce wide characters, phonetics and font runs; the counts are
    // four characters, one run and three bytes.
    const std::string characters = Bytes("2D4E 6100 6200 6300");
    // Font 1 from character 2 on, the phonetics, then the length and flags of the second text,
    // whose "z" is added to each cut.
    const std::string tail = Bytes("0200 0100 'pho' 0100 00");
    const std::string cells = R(Record::LabelSst, "0000 0000 0F00 00000000") +
                              R(Record::LabelSst, "0000 0100 0F00 01000000") + R(Record::Eof);
    std::vector<std::pair<std::string, std::string>> cuts;
    // A record that goes on inside the characters begins with a flags byte of its own, here 1 for
    // wide. Characters are not split, hence the steps of two.
    for (size_t at = 0; at < characters.size(); at += 2)
        cuts.emplace_back(head + characters.substr(0, at), '\1' + characters.substr(at) + tail + 'z');
    // The width may change at the cut: after the wide first character the rest comes as single
    // bytes.
    cuts.emplace_back(head + characters.substr(0, 2), Bytes("00 'abc'") + tail + 'z');
    // Behind the characters the data just goes on, with no flags byte.
    for (size_t at = 0; at < tail.size(); ++at)
        cuts.emplace_back(head + characters + tail.substr(0, at), tail.substr(at) + 'z');

    for (const auto& [first, second] : cuts) {
        const auto workbook =
            Read(BiffVersion::biff8, Raw(Record::Sst, first) + Raw(Record::Continue, second), cells);
        EXPECT_EQ(DumpOfSheets(*workbook), "sheet \"S\"\n  A1 \"中abc\" [2 \"Arial\" 10 bold]\n  B1 \"z\"\n")
            << first.size();
    }
}

TEST(XlsReader, AFileThatHasLostTheTextOfACellOrAShapeIsNotReplaced) {
    // The cell points to text 0 where there is no table of texts, and the drawing begins with a
    // word instead of a record header.
    for (const std::string& lost : {R(Record::LabelSst, "0000 0000 0F00 00000000"),
                                    Raw(Record::MsoDrawing, "shape" + std::string(600, '\0'))}) {
        const auto workbook = Read(BiffVersion::biff8, "", lost + R(Record::Eof));
        auto& source = dynamic_cast<PartialWorkbookSource&>(*workbook->source());
        source.hasSkippedContent = false;  // so far that was the macro sheet
        workbook->loadAllSheets();
        EXPECT_TRUE(IsReadInPart(*workbook));
    }
}

TEST(XlsReader, AFileWithZerosOfItsOwnIsWhole) {
    const std::string zeros(600, '\0');
    // 58020000 is 600, the length of this drawing record, so the zeros are its data. The last case
    // has the same zeros where records should begin.
    const std::string freehand = Raw(Record::MsoDrawing, Bytes("0300 0BF0 58020000") + zeros);
    for (const auto& [version, records, isWhole] : {std::tuple(BiffVersion::biff8, freehand, true),
                                                    {BiffVersion::biff5, R(Record::None, "0000"), true},
                                                    {BiffVersion::biff5, zeros, false}}) {
        const auto workbook = Read(version, "", records + R(Record::Eof));
        auto& source = dynamic_cast<PartialWorkbookSource&>(*workbook->source());
        source.hasSkippedContent = false;  // so far that was the macro sheet
        workbook->loadAllSheets();
        EXPECT_EQ(IsReadInPart(*workbook), !isWhole);
    }
}

TEST(XlsReader, FormulasFindTheirSheetsBooksAndNames) {
    // Book 0 is this workbook and book 1 is b.xls, whose cell T!A1 is kept here with the value 5.
    // ExternSheet pairs books with sheets: entry 0 is S, 1 is T and 2 the macro sheet, which isn't
    // read, so C1 becomes #REF!. The name Left means one column to the left; in B1 that is A1,
    // which gives 5 + 1.
    const std::string globals =
        R(Record::SupBook, "0200 0104") +
        R(Record::SupBook, "0100 0A00 00 01 01 'Cd' 03 'b.xls' 0100 00 'T'") + R(Record::Xct, "0100 0000") +
        R(Record::Crn, "00 00 0000 01 0000000000001440") +
        R(Record::ExternSheet, "0300  0000 0100 0100  0100 0000 0000  0000 0000 0000") +
        R(Record::Lbl, "0000 00 04 0700 0000 0200 00000000 00 'Left' 3A 0000 0000 FFC0") +
        R(Record::Lbl, "0000 00 04 0900 0000 0200 00000000 00 'Home' 25 0000 0100 0000 0000");
    // B2 and C2 share the formula in the record behind the first of them: one row up, one column
    // to the left. Row 4 has formulas that can't be read: an addition with one operand, a text
    // shorter than its length, an unknown function and a shared formula that doesn't exist. These
    // cells keep their result 0 as a plain value.
    const std::string sheet = Formula(0, 0, "5A 0100 0000 0000") + Formula(0, 1, "43 01000000 1E 0100 03") +
                              Formula(0, 2, "5A 0200 0000 0000") + Formula(1, 1, "01 0100 0100") +
                              R(Record::ShrFmla, "0100 0100 01 02 0002 0500 4C FFFF FFC0") +
                              Formula(1, 2, "01 0100 0100") +
                              Formula(2, 0, "25 0000 0000 00C0 FFC0 42 01 A900") +
                              Formula(3, 0, "1E 0100 03") + Formula(3, 1, "17 FF 00") +
                              Formula(3, 2, "42 00 FF7F") + Formula(3, 3, "01 0900 0900") + R(Record::Eof);
    const auto workbook = Read(BiffVersion::biff8, globals, sheet);
    workbook->recalculateNow();
    const std::string dump = DumpOfSheets(*workbook);
    EXPECT_EQ(dump.substr(dump.find("sheet")), R"(sheet "S"
  A1 =[b.xls]T!$A$1 5
  B1 =Left+1 6
  C1 =#REF!$A$1 #REF!
  B2 =A1 5
  C2 =B1 6
  A3 =COUNTA(1:1) 3
  A4 0
  B4 0
  C4 0
  D4 0
)");
    // The file gives this area without a sheet; it gets the one that the name belongs to.
    EXPECT_EQ(workbook->getName(1)->getFormulaText(), "S!$A$1:$A$2");
    EXPECT_FALSE(workbook->wasCutOnReading);
    // The first 1 marks an encoded path, the second the drive; 3 ends a folder and 4 goes up by
    // one.
    EXPECT_EQ(DecodeVirtualPath(u"\1\1Cd\3\4b.xls"), u"C:\\d/../b.xls");
}

TEST(XlsReader, FormulasMayHaveAnOlderNumberAndCallsNoCountOfArguments) {
    // 41 is a call without a count of arguments, though WEEKDAY takes one or two. In A2 it has to
    // take 5 and 2 and leave the 1 for the addition: 1 + 4 = 5. The third record is Formula's data
    // without its four bytes of header, under another number.
    const std::string sheet =
        Formula(0, 0, "1E 0500 41 4600") + Formula(1, 0, "1E 0100 1E 0500 1E 0200 41 4600 03") +
        Raw(Record::FormulaOfBiff4, Formula(2, 0, "1E 0700").substr(2 * sizeof(uint16_t))) + R(Record::Eof);
    const auto workbook = Read(BiffVersion::biff8, "", sheet);
    workbook->recalculateNow();
    EXPECT_EQ(DumpOfSheets(*workbook), R"(sheet "S"
  A1 =WEEKDAY(5) 5
  A2 =1+WEEKDAY(5,2) 5
  A3 =7 7
)");
}

TEST(XlsReader, FormulasThatCannotBeCalculatedStayWithTheirResults) {
    const auto workbook =
        Read(BiffVersion::biff8, "",
             Formula(0, 0, "1E 0100 41 7001") + Formula(0, 1, "1E 0100 1E 0200 41 6101") + R(Record::Eof));
    // Neither function is calculated, so the 0 from the file has to survive this.
    workbook->recalculateNow();
    EXPECT_EQ(DumpOfSheets(*workbook), R"(sheet "S"
  A1 =BAHTTEXT(1) 0
  B1 =NUMBERSTRING(1,2) 0
)");
}

TEST(XlsReader, FormulasHaveTheParenthesesThatTheirFileLeftOut) {
    // Tokens are in postfix order and these hold no parentheses. A1 is 1 2 + 3 *, which written
    // without them would read 1+2*3 and give 7. F1 needs a pair of its own, or the union of A1 and
    // A2 would be two arguments. E1 gets none, because its order is plain.
    const auto workbook =
        Read(BiffVersion::biff8, "",
             Formula(0, 0, "1E 0100 1E 0200 03 1E 0300 05") + Formula(0, 1, "1E 0500 1E 0300 1E 0100 04 04") +
                 Formula(0, 2, "1E 0200 1E 0200 07 13") + Formula(0, 3, "1E 0500 14 13") +
                 Formula(0, 4, "1E 0100 1E 0200 05 1E 0300 03") +
                 Formula(0, 5, "24 0000 00C0 24 0100 00C0 10 41 4B00") +
                 Formula(0, 6, "1E 3100 1E 0100 1E 3100 06 05") + R(Record::Eof));
    workbook->recalculateNow();
    EXPECT_EQ(DumpOfSheets(*workbook), R"(sheet "S"
  A1 =(1+2)*3 9
  B1 =5-(3-1) 3
  C1 =-(2^2) -4
  D1 =-5% -0.05
  E1 =1*2+3 5
  F1 =AREAS((A1,A2)) 2
  G1 =49*(1/49) 1
)");
}

TEST(XlsReader, FindsSheetsThatAreNotWhereTheyAreListed) {
    const auto sheet = [](uint8_t row) {
        return R(Record::Bof, "0006 1000") + Formula(row, 0, "1E 0100") + R(Record::Eof);
    };
    // No sheet begins at the listed positions 7 and 9, so the sheets are taken in the order in
    // which they stand. Both names claim one byte for each character, but the first is really two
    // wide ones, 4F 00 and 3D 04; the second has four, the last a line break.
    const auto workbook = ReadStream(
        R(Record::Bof, "0006 0500") + R(Record::BoundSheet, "07000000 00 00 04 00 'O' 00 '=' 04") +
        R(Record::BoundSheet, "09000000 00 00 04 00 'Two' 0A") + R(Record::Eof) + sheet(0) + sheet(1));
    EXPECT_TRUE(workbook->loadAllSheets());
    workbook->recalculateNow();
    EXPECT_EQ(DumpOfSheets(*workbook), "sheet \"Oн\"\n  A1 =1 1\nsheet \"Two\n\"\n  A2 =1 1\n");
}

TEST(XlsReader, TheOlderVersionHasTextsInItsCodePage) {
    // E304 is code page 1251, where E4 E0 is "да" and FF is "я". Font heights are twentieths of a
    // point: F000 is 240, so 12 points.
    const std::string globals = R(Record::CodePage, "E304") + R(Record::Date1904, "0100") +
                                R(Record::Font, "C800 0000 FF7F 9001 0000 00 000000 02 'F0'") +
                                R(Record::Font, "F000 0200 0A00 BC02 0000 00 000000 02 'F1'") +
                                R(Record::Format, "A400 05 '0.0 ' F0") +
                                R(Record::Xf, "0100 A400 0100 2B02 0D00 4118 0000 0000");
    // 17 in MulRk is 23: its two low bits mean an integer divided by 100, so the value is 5 / 100
    // = 0.05. The first note announces four characters and has two; the one with row FFFF brings
    // the others.
    const std::string sheet =
        R(Record::RString, "0000 0000 0F00 0300 E4E0 '!' 01 02 01") +
        R(Record::MulRk, "0100 0000 0000 17000000 0F00 0000F03F 0100") +
        Formula(2, 0, "44 01C0 00 5A FFFF 0000000000000000 0100 0100 0100 01 17 01 FF 08 08") +
        R(Record::Note, "0000 0000 0400 'lo'") + R(Record::Note, "FFFF 0000 0200 'ng'") + R(Record::Eof);
    const auto workbook = Read(BiffVersion::biff5, globals, sheet);
    workbook->recalculateNow();
    EXPECT_EQ(DumpOf(*workbook), R"(dates from 1904
default font "F0" 10
sheet "S"
  A1 "да!" [2 "F1" 12 bold italic #FF0000]
  A2 0.05 font "F1" 12 bold italic #FF0000 code 0.0 р fill 1#FFFF00 bottom 1#0000FF align 3/2 rotation 90 wrap
  B2 1
  A3 =A2&S!$B$2&"я" "0.051я"
  comment A1 "" "long"
)");
}

TEST(XlsReader, TextsInTheCellsOfTheNewerVersionHaveTheirFonts) {
    const std::string globals = R(Record::Font, "C800 0000 FF7F 9001 0000 00 000000 02 00 'F0'") +
                                R(Record::Font, "F000 0200 0A00 BC02 0000 00 000000 02 00 'F1'");
    const std::string sheet =
        R(Record::RString, "0000 0000 0F00 0300 00 'abc' 0100 0100 0100") + R(Record::Eof);
    EXPECT_EQ(DumpOfSheets(*Read(BiffVersion::biff8, globals, sheet)), R"(sheet "S"
  A1 "abc" [1 "F1" 12 bold italic #FF0000]
)");
}

// The built-in formats that a workbook gets after reading are not the file's.
TEST(XlsReader, AFormatThatTheFileDoesNotDefineIsTheDefaultOne) {
    // The file defines format 0 alone, and the cell asks for 16.
    const auto workbook = Read(BiffVersion::biff8, Raw(Record::Xf, std::string(20, 0)),
                               R(Record::Number, "0000 0000 1000 000000000000F03F") + R(Record::Eof));
    ASSERT_TRUE(workbook->loadAllSheets());
    EXPECT_EQ(workbook->getSheet(0)->getCell(0, 0)->getXFIndex(), kDefaultXF);
}

TEST(XlsReader, DamageCostsWhatIsDamagedAndIsRemembered) {
    // 06 is the integer 1 above two low bits, one of which marks it as an integer. This cell has
    // to be read in all the cases.
    const std::string number = R(Record::Rk, "0000 0000 FF0F 06000000");
    // A note whose object doesn't exist, a link cut short and a scale of 1/0 are dropped without
    // counting as a cut.
    const std::string settings = R(Record::Note, "0000 0000 0000 0700 0000 00") + R(Record::HLink, "0000") +
                                 R(Record::Scl, "0100 0000");
    // The cases that count as a cut are a label and a formula shorter than the lengths they give,
    // a record with 1 of its 14 bytes, and zeros in place of records.
    for (auto [sheet, isCut] :
         {std::pair{settings + number + R(Record::Eof), false},
          {R(Record::Label, "0000 0000 0F00 0900 00 'short'") + number + R(Record::Eof), true},
          {R(Record::Formula, "0000 0000 0F00 0000000000000840 0000 00000000 0900 1E 0300") + number +
               R(Record::Eof),
           true},
          {number + Bytes("0302 0E00 00"), true},
          {number + std::string(16, '\0') + R(Record::Eof), true}}) {
        const auto workbook = Read(BiffVersion::biff8, "", sheet);
        EXPECT_EQ(DumpOfSheets(*workbook), "sheet \"S\"\n  A1 1\n");
        EXPECT_EQ(workbook->wasCutOnReading, isCut);
    }
}

// The zeros of a lost sector would be read as empty texts, and the cells get those of others. A few empty
// ones may well stand there.
TEST(XlsReader, ATableOfTextsWithALostSectorIsDamaged) {
    for (const auto& [zeros, isCut] : {std::pair(9, false), {600, true}}) {
        // Three zeros read as one empty text, two bytes of length and one of flags, so 9 make
        // three texts and 600 would make two hundred.
        const std::string texts = std::string(8, '\0') + Bytes("0100 00 'a'") + std::string(zeros, '\0');
        const auto workbook = Read(BiffVersion::biff8, Raw(Record::Sst, texts), R(Record::Eof));
        EXPECT_EQ(workbook->wasCutOnReading, isCut);
    }
}

}  // namespace
}  // namespace kx::xls
