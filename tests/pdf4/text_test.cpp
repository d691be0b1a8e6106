/*
 * Draws small pages with PdfBuilder, opens them through OpenPdf and compares their text with what
 * a reader would see. Helpers write the content streams; buildTextPage or getPageText makes text
 * of a page, which the tests then read, select, search, copy or reflow. Content streams count y
 * from the bottom of the page but TextSpace::page from the top, so y is turned round before Base
 * is called. Places in TextSpace::reflow are those of the latest call of reflow.
 */
#include <gmock/gmock.h>

#include "engine/common/platform.h"
#include "engine/pdf4/text/paragraphs.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

using Kind = PdfTextBlock::Kind;

// Turns points, 72 to the inch, into the units of TextSpace::page. It only scales, so the caller
// must have turned y round already.
int32_t Base(double points) { return ToInt(points * kBaseDpi / 72); }

std::string TextOfPage(const std::string& content) {
    return EncodeUtf8(OpenPdf(PdfOf({{content, "", "", 400, 400}})).renderer.buildTextPage(1)->getText());
}

// Twelve lines in each of two columns, the right one drawn first, and a heading drawn last.
std::string TwoColumns() {
    std::vector<std::string> left, right;
    for (char c = 'a'; c < 'm'; ++c)
        left.push_back(std::string("left line of the column ") + c),
            right.push_back(std::string("right line of the column ") + c);
    return Paragraph(160, 300, right) + Paragraph(30, 300, left) +
           Text(30, 350, "A heading over both of the columns", "/Sans 16");
}

// The texts beside each other on each of some lines.
std::string Rows(int count, double spacing, std::initializer_list<std::pair<double, const char*>> texts) {
    std::string rows;
    for (int row = 0; row < count; ++row)
        for (const auto& [x, text] : texts) rows += Text(x, 350 - row * spacing, text);
    return rows;
}

// Draws the rules of a table with its top left corner at (50, 300) and cells 60 wide and 20 high;
// n cells need n + 1 rules, hence the <=. Grid(2, 2) has rules at x = 50, 110, 170 and y = 300,
// 280, 260, so text at (55, 285) is in the first cell.
std::string Grid(int rows, int columns) {
    std::string rules;
    for (int i = 0; i <= rows; ++i)
        rules += "50 " + std::to_string(300 - 20 * i) + " m " + std::to_string(50 + 60 * columns) + " " +
                 std::to_string(300 - 20 * i) + " l S ";
    for (int i = 0; i <= columns; ++i)
        rules += std::to_string(50 + 60 * i) + " 300 m " + std::to_string(50 + 60 * i) + " " +
                 std::to_string(300 - 20 * rows) + " l S ";
    return rules;
}

// Text drawn twice at nearly the same place counts once, whether moved by 0.3 points for bold or
// by one point as a shadow. Invisible text (3 Tr) is kept, as recognised text lies over a scan
// that way, but letters beyond the right edge at 400 are dropped.
TEST(PdfText, IsReadAsItIsSeen) {
    // Numbers in a TJ array are thousandths of the font size and move the next letters back. At
    // size 10, 30 pulls them 0.3 points closer and leaves "kerned" whole, while -250 opens a gap
    // of 2.5 points that is read as a space. Tc widens the gap after each letter, so there a gap
    // alone is no space: CONTENTS stays one word at 2.5 Tc, though the figures 1234 are read
    // apart.
    const struct {
        const char* what;
        // In the expected text a line feed ends a paragraph, a list item or a row of a table, and
        // lines that run on are joined by a space. "100. goes on" follows its line after a space
        // because isListItemStart does not take 100. for a marker.
        std::string content, text;
    } cases[] = {
        {"gaps in place of spaces",
         "BT /Serif 10 Tf 50 300 Td [(ke) 30 (rned) -250 (words) -330 (here)] TJ ET", "kerned words here\n"},
        {"drawn twice for bold", Text(50, 300, "bold") + "1 0 0 1 0.3 0 cm " + Text(50, 300, "bold"),
         "bold\n"},
        {"over its shadow",
         "0.5 g " + Text(51, 299, "title", "/Sans 20") + "0 g " + Text(50, 300, "title", "/Sans 20"),
         "title\n"},
        {"a word in two fonts", "BT /Sans 10 Tf 50 300 Td (un) Tj /Serif 10 Tf (broken) Tj ET", "unbroken\n"},
        {"gaps beside spaces", "BT /Serif 10 Tf 50 300 Td [(a b c) -300 (d e f)] TJ ET", "a b c d e f\n"},
        {"letters spaced out", "BT /Serif 10 Tf 3 Tc 50 300 Td (a wide sea) Tj ET", "a wide sea\n"},
        {"a word spaced out, and figures",
         "BT /Serif 10 Tf 2.5 Tc 50 300 Td (CONTENTS) Tj 0 -20 Td (1234) Tj ET", "CONTENTS\n1 2 3 4\n"},
        {"a heading spaced out, with signs and a number",
         "BT /Serif 10 Tf 2.5 Tc 50 300 Td (WORK-LIFE) Tj 0 -20 Td (CHAPTER 12:) Tj ET",
         "WORK-LIFE\nCHAPTER 12:\n"},
        {"long words spaced out", "BT /Serif 10 Tf 2 Tc 50 300 Td (considerable distance) Tj ET",
         "considerable distance\n"},
        {"tight text that goes on in another font",
         "BT /Serif 10 Tf 50 300 Td [(many) -170 (packages) -170] TJ /Sans 10 Tf (and) Tj ET",
         "many packages and\n"},
        {"small capitals",
         "BT /Sans 12 Tf 50 300 Td (O) Tj /Sans 9 Tf [(NE) -250] TJ /Sans 12 Tf (T) Tj /Sans 9 Tf (WO) Tj ET",
         "ONE TWO\n"},
        {"a ligature", Text(50, 300, "\\256nd"), "find\n"},
        {"letters of two bytes in a font with single ones",
         "BT /Sans 10 Tf 50 300 Td <0074007700200062> Tj ET", "tw b\n"},
        {"such letters, spaced out",
         "BT /Sans 10 Tf 0.9 Tc 50 300 Td <00740077006F0020006F007200200073006F> Tj ET", "two or so\n"},
        {"an accent over its letter, and one before it",
         "BT /Serif 10 Tf 50 300 Td [(f) -83 (\\310) 416 (ur \\301e)] TJ ET", "für `e\n"},
        {"invisible over a scan", "3 Tr " + Text(50, 300, "recognised"), "recognised\n"},
        {"a line drawn in pieces", Text(50, 300, "first") + Text(50, 100, "other") + Text(71, 300, "half"),
         "first half\nother\n"},
        {"columns written row by row",
         Rows(4, 12, {{30, "words of the left side"}, {200, "and some of the right"}}),
         "words of the left side words of the left side words of the left side words of the left side\n"
         "and some of the right and some of the right and some of the right and some of the right\n"},
        {"rows of a table", Rows(3, 30, {{30, "Tea"}, {200, "3.00"}}), "Tea 3.00\nTea 3.00\nTea 3.00\n"},
        {"double spacing",
         Rows(3, 24, {{30, "words that fill their whole column"}}) + Text(30, 278, "to its end."),
         "words that fill their whole column words that fill their whole column words that fill their whole "
         "column to its end.\n"},
        {"outside the page", Text(380, 300, "in      out of it"), "in\n"},
        {"paragraphs", Paragraph(50, 300, {"one one", "one one"}) + Paragraph(50, 268, {"two two", "two"}),
         "one one one one\ntwo two two\n"},
        {"a list", Paragraph(50, 300, {"Items of it:", "1. first item", "2. second item", "100. goes on"}),
         "Items of it:\n1. first item\n2. second item 100. goes on\n"},
        {"a drop capital",
         Text(50, 276, "W", "/Serif 40") + Paragraph(90, 300, {"hen it was", "still dark", "outside"}),
         "W\nhen it was still dark outside\n"},
        {"a table without lines, with cells of several lines",
         Text(30, 350, "No.") + Text(70, 350, "Item") + Text(230, 350, "Price") + Text(30, 330, "1") +
             Paragraph(70, 330, {"Green apples from the", "south of the country"}) + Text(230, 330, "2.50") +
             Text(30, 300, "2") + Text(70, 300, "Pears") + Text(230, 300, "1.20") +
             Text(30, 276, "3") + Paragraph(70, 288, {"Cherries in a", "small basket"}) + Text(230, 276, "4.00"),
         "No. Item Price\n1 Green apples from the south of the country 2.50\n2 Pears 1.20\n"
         "3 Cherries in a small basket 4.00\n"},
        {"small signs that are drawn behind their line",
         Text(30, 300, "a factor UF") + Text(87, 300, "of 3 and UF") + Text(147, 300, "of 2") +
             Text(82, 297, "A", "/Sans 6") + Text(142, 297, "L", "/Sans 6"),
         "a factor UF A of 3 and UF L of 2\n"},
        {"addresses beside each other",
         Paragraph(30, 300, {"Anna Schmidt", "Mill Street 5"}) + Paragraph(150, 300, {"Bob Miller", "Sea Road 7"}) +
             Paragraph(30, 250, {"Carla Jones", "Hill Lane 1"}) + Paragraph(150, 250, {"Dan Brown", "Old Way 3"}),
         "Anna Schmidt Mill Street 5\nBob Miller Sea Road 7\nCarla Jones Hill Lane 1\nDan Brown Old Way 3\n"},
        {"turned", "0 1 -1 0 400 0 cm " + Paragraph(50, 300, {"read from", "below"}), "read from below\n"},
        {"upside down", "-1 0 0 -1 400 400 cm " + Paragraph(50, 300, {"on its", "head"}), "on its head\n"},
    };
    for (const auto& test : cases) EXPECT_EQ(TextOfPage(test.content), test.text) << test.what;
    // The heading is drawn last and the right column before the left, so this passes only if the
    // order comes from the places of the texts. The pattern counts twelve lines in each column but
    // does not check their order within it.
    EXPECT_THAT(
        TextOfPage(TwoColumns()),
        testing::MatchesRegex(
            "A heading[^\n]*\n(left line of the column .[ \n]){12}(right line of the column .[ \n]){12}"));
}

// Shows each text in a font with glyphs of two bytes: /Known has characters for some of them, /Down has the
// same and is written downward, /Unknown has none and an order of its own, /Usual none and that of most
// fonts, and /Symbols has a name that tells nothing. /Tex has single bytes.
void ExpectTexts(std::span<const std::pair<const char*, const char*>> cases) {
    PdfBuilder file;
    // Makes a font with two-byte codes and returns a reference to it for a /Font dictionary.
    // Without a /ToUnicode map in `entries` the file itself does not say which characters the
    // codes are.
    const auto font = [&](const std::string& entries, const std::string& name = "/X") {
        return file.add("<</Type /Font /Subtype /Type0 /BaseFont " + name +
                        " /DescendantFonts [<</Type /Font /Subtype /CIDFontType2 /DW 600 /BaseFont " + name +
                        " "
                        "/CIDSystemInfo <</Registry (Adobe) /Ordering (Identity) /Supplement 0>>>>] " +
                        entries + ">>");
    };
    // Codes 1 to 3 are the first Hebrew letters, 4 a space, 5 and 6 the figures 1 and 2, 7 to 9
    // Chinese characters from U+65E5 on, and F to 11 Korean syllables. A to C, E and 12 give
    // special forms that must be read as ordinary letters: Arabic letters shaped for their place
    // in a word, a radical and a bracket for vertical text. D gives two characters for one glyph.
    const std::string map =
        "/ToUnicode " +
        file.addStream(
            "",
            "1 beginbfrange <0001> <0003> <05D0> endbfrange 3 beginbfchar <0004> <0020> <0005> "
            "<0031> <0006> <0032> endbfchar 2 beginbfrange <0007> <0009> <65E5> <000F> <0011> "
            "<AC00> endbfrange "
            "6 beginbfchar <0012> <FE41> <000A> <FEE1> <000B> <FEFC> <000C> <FEB3> <000D> <06440627> <000E> "
            "<2F47> endbfchar");
    // /Known, /Down and /Symbols share the map; /Unknown and /Usual have none and differ only in
    // their name. The glyph names of /Tex hold no more than the number of their code.
    const std::string fonts = "/Known " + font("/Encoding /Identity-H " + map) + "/Unknown " +
                              font("/Encoding /Identity-H", "/Calibri") + "/Down " +
                              font("/Encoding /Identity-V " + map) + "/Usual " +
                              font("/Encoding /Identity-H") + "/Symbols " +
                              font("/Encoding /Identity-H " + map, "/SymbolMT") + "/Tex " +
                              file.add(
                                  "<</Type /Font /Subtype /Type3 /FontBBox [0 0 9 9] /FontMatrix [0.1 0 "
                                  "0 0.1 0 0] /FirstChar 12 /LastChar 12 /Widths [6] /Encoding "
                                  "<</Differences [12 /a12 28 /a28 110 /a110]>> /CharProcs <<>>>>");
    // The page supplies BT, the starting place and ET, so a case holds only what stands between
    // them; one that needs a second text object closes the first itself.
    for (const auto& [shown, text] : cases)
        file.addPage({.content = std::string("BT 50 100 Td ") + shown + " ET", .fonts = fonts});
    OpenPdf pdf(file.bytes());
    for (int32_t page = 1; const auto& [shown, text] : cases)
        EXPECT_EQ(EncodeUtf8(pdf.renderer.getPageText(page++)), text) << shown;
}

TEST(PdfText, EastAsianFontsOnlyNameTheTableOfTheirCodes) {
    // Each row holds the ordering, the name of the encoding, the codes and the expected text. The
    // fonts have no /ToUnicode map, so the named table must give the text: 93FA and 967B are 日 and
    // 本 in Shift JIS.
    constexpr const char* kCases[][4] = {{"Japan1", "90ms-RKSJ-H", "93FA967B", "日本\n"},
                                         {"Korea1", "KSCms-UHC-H", "C7D1B1B9", "한국\n"},
                                         {"GB1", "GBK-EUC-V", "D6D0B9FA", "中国\n"},
                                         {"CNS1", "ETen-B5-H", "A4A4B0EA", "中國\n"}};
    PdfBuilder file;
    for (const auto& [letters, table, codes, text] : kCases)
        file.addPage({.content = std::string("BT /Named 10 Tf 50 100 Td <") + codes + "> Tj ET",
                      .fonts = std::string("/Named <</Type /Font /Subtype /Type0 /BaseFont /X /Encoding /") +
                               table +
                               "/DescendantFonts [<</Type /Font /Subtype /CIDFontType0 /BaseFont /X "
                               "/CIDSystemInfo <</Registry (Adobe) /Supplement 0 /Ordering (" +
                               letters + ")>>>>]>>"});
    // The second round opens the document after the temporary directory has been deleted, so it
    // must not need anything the first round may have left there.
    for (int time = 0; time < 2; ++time) {
        OpenPdf pdf(file.bytes());
        for (int32_t page = 1; const auto& [letters, table, codes, text] : kCases)
            EXPECT_EQ(EncodeUtf8(pdf.renderer.getPageText(page++)), text) << table;
        DeleteTempDirectory();  // as when the document is closed
    }
}

TEST(PdfText, CodesBecomeCharactersOnlyWhereTheFontTellsWhich) {
    // The codes 41 to 43 in /Unknown look like ABC but are only numbers of glyphs, so they add
    // nothing to the text. /Usual is read by a common order of glyphs, where 36 is S: 0x36 + 0x1D
    // = 0x53. The glyphs of the first /Known case stand from left to right but are read from the
    // right, except that the figures keep their order and give 12. In /Down, -14 0 Td begins a
    // second column to the left, which is read after the first.
    constexpr std::pair<const char*, const char*> kCases[] = {
        {"/Unknown 10 Tf <004100420043> Tj /Sans 10 Tf ( text) Tj", "text\n"},
        {"/Usual 10 Tf <0036004C006900480003006F0057> Tj", "Siáe çt\n"},
        {"/Known 10 Tf <0003 0004 0005 0006 0004 0002 0001> Tj", "אב 12 ג\n"},
        {"/Symbols 10 Tf <000500040006> Tj", "1 2\n"},
        {"/Down 10 Tf <00070008> Tj -14 0 Td <00090007> Tj", "日旦 旧日\n"},
        {"/Known 10 Tf [<000F00100011> -250 <000F0010>] TJ", "가각갂 가각\n"},
    };
    ExpectTexts(kCases);
}

TEST(PdfText, FormsOfLettersAreReadAsTheLetters) {
    // A, B and C are drawn from left to right, the last letter of the Arabic word first, so the
    // line is turned round for reading; the two characters of D must keep their order in this. The
    // third case draws the word from the right, stepping back 6 points a glyph, the width that /DW
    // 600 gives at size 10. In /Tex, 0C and 1C both read as fi, and 6E as n.
    constexpr std::pair<const char*, const char*> kCases[] = {
        {"/Known 10 Tf <000A 000B 000C> Tj", "سلام\n"},
        {"/Known 10 Tf <000A 000D 000C> Tj", "سلام\n"},
        // Drawn from the right.
        {"/Known 10 Tf 50 0 Td <000C> Tj -6 0 Td <000D> Tj -6 0 Td <000A> Tj", "سلام\n"},
        {"/Known 10 Tf <000E> Tj", "日\n"},
        {"/Down 10 Tf <00120007> Tj", "「日\n"},
        {"/Tex 10 Tf <0C6E> Tj <6E1C> Tj", "finnfi\n"},
    };
    ExpectTexts(kCases);
}

TEST(PdfText, ASpanMayTellWhatItsGlyphsRead) {
    // The text of a span replaces what its glyphs would give, once for the whole span: (12)
    // followed by () is still one "dozen". U+00AD is a soft hyphen, so the blank in the fourth
    // case vanishes and "so" and "me" join. In the case with "no end" EMC is missing, and the span
    // must not swallow the next text object. A span without glyphs adds nothing.
    constexpr std::pair<const char*, const char*> kCases[] = {
        {"/Unknown 10 Tf /Span <</ActualText <FEFF0939093F>>> BDC <0041> Tj EMC "
         "/Span <</ActualText <FEFF0928094D0926>>> BDC <00420043> Tj EMC",
         "हिन्द\n"},
        {"/Known 10 Tf <000A> Tj /Span <</ActualText <FEFF06440627>>> BDC <0001> Tj EMC <000C> Tj", "سلام\n"},
        {"/Sans 10 Tf /Span <</ActualText ( two or more)>> BDC (2 +) Tj EMC (.) Tj", "two or more.\n"},
        {"/Sans 10 Tf (so) Tj /Span <</ActualText <FEFF00AD>>> BDC ( ) Tj EMC [278 (me)] TJ", "some\n"},
        {"/Sans 10 Tf /Span <</ActualText (dozen)>> BDC (12) Tj () Tj EMC", "dozen\n"},
        {"/Sans 10 Tf /Span <</ActualText (one)>> BDC (111) Tj ET BT /Sans 10 Tf 50 40 Td (no end) Tj",
         "one\nno end\n"},
        {"/Sans 10 Tf (1) Tj /Span <</ActualText ()>> BDC (.....) Tj EMC /Span <</ActualText (unseen)>> BDC "
         "EMC "
         "(2) Tj",
         "12\n"},
    };
    ExpectTexts(kCases);
}

TEST(PdfText, ListMarkers) {
    for (const char32_t* marker :
         {U"-", U"\u2022x", U"o", U"12.", U"b.", U"xiv.", U"[3]", U"(IV)", U"a)", U"(a.)"})
        EXPECT_TRUE(isListItemStart(marker)) << EncodeUtf8(marker);
    // 12. begins an item and 100. does not. Roman numerals count in small letters or in capitals,
    // but not mixed as in xIv., and a word such as end. is no marker just because a dot follows.
    for (const char32_t* word : {U"of", U"100.", U"end.", U"xIv.", U"()", U"(see)", U")"})
        EXPECT_FALSE(isListItemStart(word)) << EncodeUtf8(word);
}

TEST(PdfText, TablesPicturesBackgroundsAndUnderlines) {
    const std::string picture = "q 100 0 0 60 50 50 cm BI /W 1 /H 1 /CS /G /BPC 8 /F /AHx ID 40> EI Q ";
    OpenPdf pdf(PdfOf({{Grid(2, 2) + Text(55, 285, "cell") + Text(115, 265, "last") +
                            "1 1 0 rg 40 190 200 30 re f 0 g " + Text(50, 200, "plain under plain") +
                            "74 198 26 0.5 re f " + picture + "1 g " + Text(70, 75, "white"),
                        "", "", 400, 400},
                       {Grid(1, 1) + Text(55, 285, "boxed"), "", "", 400, 400}}));
    const auto text = pdf.renderer.buildTextPage(1);
    // The table, the text on yellow, the picture and the white text, in this order. The checks
    // below use them by number, so a wrong count must stop the test. The picture is a block
    // without text, so getText has only three lines.
    ASSERT_THAT(text->blocks(), testing::SizeIs(4));
    EXPECT_EQ(text->getText(), U"cell last\nplain under plain\nwhite\n");
    EXPECT_EQ(text->blocks()[0].kind, Kind::table);
    EXPECT_EQ(text->blocks()[1].background, 0xFFFFFF00);
    // The y axis of page space runs downward: Base(340) is 60 points above the bottom of the 400
    // point page, within the picture's 50 to 110.
    EXPECT_EQ(text->imageBlockAt({Base(60), Base(340)}, TextSpace::page), &text->blocks()[2]);
    EXPECT_EQ(text->blocks()[3].background, kBlack);
    const auto under = static_cast<int32_t>(text->getText().find(U"under"));
    EXPECT_TRUE(text->charAt(under)->startsUnderline && text->charAt(under + 4)->endsUnderline);
    // A single ruled cell is a frame around text, not a table.
    EXPECT_EQ(pdf.renderer.buildTextPage(2)->blocks().at(0).kind, Kind::text);
}

TEST(PdfText, AShadowIsNoBackground) {
    PdfBuilder file;
    const std::string mask =
        file.addStream("/Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency /CS /DeviceGray>>",
                       "0.3 g 0 0 200 200 re f");
    // The mask lets only 0.3 of the black box through, so it looks like a grey shadow. The box
    // covers the text, which is black as well: taken as a background it would put black letters on
    // black.
    file.addPage({"q /Soft gs 0 g 10 80 180 60 re f Q 0 g " + Text(50, 100, "over a shadow"),
                  "/ExtGState <</Soft <</SMask <</S /Luminosity /G " + mask + ">>>>>>"});
    OpenPdf pdf(file.bytes());
    EXPECT_EQ(pdf.renderer.buildTextPage(1)->blocks().at(0).background, std::nullopt);
}

TEST(PdfText, WhiteTextIsReadableWhenItIsReflowed) {
    const std::string letters = "1 g " + Text(50, 100, "white letters"), page = " 0 0 200 200 re f ",
                      scan = "q 200 0 0 200 0 0 cm BI /W 1 /H 1 /CS /G /BPC 8 /F /AHx ID FF> EI Q ";
    PdfBuilder file;
    const std::string group = file.addStream(
        "/Type /XObject /Subtype /Form /BBox [0 0 200 200] /Group <</S /Transparency>>", "0 0 0.3 rg" + page);
    // /Faint paints with an opacity of 0.1. White laid so over a blue of 0.3 gives 0.3 * 0.9 + 0.1
    // = 0.37, about 0x5E, so the ground stays dark by the limit of 0x80 used below.
    const std::string resources =
        "/XObject <</Group " + group +
        ">> /ExtGState <</Faint <</ca 0.1>>>> /Shading <</Blue <</ShadingType 2 /ColorSpace /DeviceRGB "
        "/Coords [0 0 0 200] /Function <</FunctionType 2 /Domain [0 1] /C0 [0 0 0.3] /C1 [0.2 0 0.1] /N "
        "1>>>>>>";
    const struct {
        const char* ground;
        std::string content;
        bool isHidden = false;  // on the page
    } cases[] = {
        {"a gradient", "/Blue sh " + letters},
        {"a colour below a translucent shape",
         "0 0 0.3 rg" + page + "q /Faint gs 1 g" + page + "Q " + letters},
        {"a colour in a group", "/Group Do " + letters},
        {"below a scan", letters + scan, true},
    };
    for (const auto& test : cases) file.addPage({.content = test.content, .resources = resources});
    OpenPdf pdf(file.bytes());
    for (int32_t number = 1; number <= std::ssize(cases); ++number) {
        const auto text = pdf.renderer.buildTextPage(number);
        const auto reflowed = text->reflow({.view = {200, 300}});
        const auto shown = std::ranges::find(reflowed->reflowBlocks, Kind::text,
                                             [](const PdfReflowBlock& block) { return block.source->kind; });
        ASSERT_NE(shown, reflowed->reflowBlocks.end());
        const bool isWhite = (shown->lines.at(0).runs.at(0)->colour & 0xFF) == 0xFF;
        // The lowest byte is blue, which is enough to tell these dark grounds from white. A block
        // without a background counts as lying on white.
        const bool isOnWhite = (shown->source->background.value_or(kWhite) & 0xFF) > 0x80;
        // White letters must stay white unless the scan covers them. The next check asks for
        // contrast: white letters need a dark ground, dark ones a light ground.
        EXPECT_NE(isWhite, cases[number - 1].isHidden) << cases[number - 1].ground;
        EXPECT_NE(isWhite, isOnWhite) << cases[number - 1].ground;
    }
}

TEST(PdfText, ADragSelectsTheCharactersWhoseCentresItPasses) {
    OpenPdf pdf(
        PdfOf({{Text(60, 100, "abc def", "/Mono 10") + Text(60, 88, "ghi and a longer line", "/Mono 10")}}));
    const auto text = pdf.renderer.buildTextPage(1);
    const auto dragged = [&](double x0, double y0, double x1, double y1) {
        return EncodeUtf8(text->textOf(
            text->rangeFromPoints({Base(x0), Base(200 - y0)}, {Base(x1), Base(200 - y1)}, TextSpace::page)));
    };
    // The results fit letters 6 points wide: a reaches from 60 to 66 with its centre at 63, b has
    // 69, c 75, d 87, e 93 and f 99. A drag from 64 to 94 therefore leaves out a and takes b to e,
    // and the same the other way round.
    EXPECT_EQ(dragged(61, 103, 61, 103), "");
    EXPECT_EQ(dragged(60, 103, 66, 103), "a");
    EXPECT_EQ(dragged(64, 103, 94, 103), "bc de");
    EXPECT_EQ(dragged(94, 103, 64, 103), "bc de");
    EXPECT_EQ(dragged(80, 103, 140, 103), "def");
    // The drag ends on the line below: e and f remain of the first line from x = 90, then come g
    // and h up to 72.
    EXPECT_EQ(dragged(90, 103, 72, 91), "ef gh");
    EXPECT_EQ(text->textOf(text->wordAt({Base(92), Base(97)}, TextSpace::page)), U"def");
    // Characters 5 to 9 are "ef gh", which lie on two lines, so the range needs a rectangle on
    // each.
    EXPECT_THAT(text->rectsForRange({5, 10}, TextSpace::page), testing::SizeIs(2));
    EXPECT_TRUE(text->hitTest({Base(62), Base(97)}, TextSpace::page));
    EXPECT_FALSE(text->hitTest({Base(150), Base(97)}, TextSpace::page));
}

TEST(PdfText, ADragBeyondALineSelectsToItsEnd) {
    const std::string left = Paragraph(30, 300, {"A paragraph in the left column", "is short here"}) +
                             Paragraph(30, 270, {"End."}),
                      right = Paragraph(210, 300, {"The right column has", "as many lines"});
    OpenPdf pdf(PdfOf({{left, "", "", 400, 400}, {left + right, "", "", 400, 400}}));
    // Drags from the top of the left column to (x, y) and returns the last word selected. Without
    // a separator find_last_of gives npos, and npos + 1 is 0, so a single word is returned whole.
    const auto lastWordAt = [&](int32_t page, double x, double y) {
        const auto text = pdf.renderer.buildTextPage(page);
        const PdfTextRange range =
            text->rangeFromPoints({Base(30), Base(97)}, {Base(x), Base(400 - y)}, TextSpace::page);
        const std::string all = EncodeUtf8(text->textOf(range));
        return all.substr(all.find_last_of(" \n") + 1);
    };
    EXPECT_EQ(lastWordAt(1, 390, 290), "here");
    EXPECT_EQ(lastWordAt(1, 390, 20), "End.") << "below all";
    EXPECT_EQ(lastWordAt(2, 160, 290), "here") << "the other column is nearer";
    EXPECT_EQ(lastWordAt(2, 390, 20), "lines");
    // The point is straight below the left column, but a drag that ends below everything takes in
    // the right column too, which comes last in reading order.
    EXPECT_EQ(lastWordAt(2, 30, 20), "lines") << "below both columns";
}

TEST(PdfText, WhateverIsSelectedIsFoundThere) {
    OpenPdf pdf(PdfOf({{TwoColumns(), "", "", 400, 400}}));
    const auto text = pdf.renderer.buildTextPage(1);
    // The remainders scatter both ends in the same way in each run, so a failure can be repeated
    // by its i. The end may lie before the start.
    for (int32_t i = 0; i < 200; ++i) {
        const PdfTextRange range = text->rangeFromPoints({i * 7 % 1300, i * 31 % 1100},
                                                         {i * 113 % 1300, i * 59 % 1100}, TextSpace::page);
        if (range.isEmpty()) continue;
        const auto hits = searchPageText(text->getText(), {std::u32string(text->textOf(range))});
        // The columns repeat the same words, so a short selection can be found in many places; one
        // hit that overlaps the range is enough. Half-open ranges overlap when each starts before
        // the other ends.
        EXPECT_TRUE(std::ranges::any_of(hits, [&](const SearchHit& hit) {
            return hit.range.start < range.end && range.start < hit.range.end;
        })) << i;
    }
}

TEST(PdfText, OfLayersForPrintingIsNotOnTheScreen) {
    PdfBuilder file;
    std::string content, properties, layers;
    // Adds one layer to all three strings: `layers` lists it for the catalog, `properties` ties
    // its name to it, and `content` shows the name as text on it. The page can be made only after
    // the last layer.
    const auto addLayer = [&](const std::string& name, const std::string& usage) {
        const std::string layer = file.add("<</Type /OCG /Name (x) /Usage <<" + usage + ">>>>");
        layers += layer;
        properties += "/" + name + " " + layer;
        content += "/OC /" + name + " BDC " + Text(9, 9, name) + "EMC ";
    };
    addLayer("plain", "");
    addLayer("paper", "/View <</ViewState /OFF>> /Print <</PrintState /ON>>");
    addLayer("screen", "/View <</ViewState /ON>> /Print <</PrintState /OFF>>");
    file.addPage({.content = content, .resources = "/Properties <<" + properties + ">>"});
    // `automatic` is an open dictionary that gets its /OCGs and its end here. The entries are set
    // before bytes() is called, so one builder gives a different file each time.
    const auto textWith = [&](const std::string& automatic) {
        file.catalogEntries =
            "/OCProperties <</OCGs [" + layers + "] /D <</AS [" + automatic + "/OCGs [" + layers + "]>>]>>>>";
        return EncodeUtf8(OpenPdf(file.bytes()).renderer.getPageText(1));
    };
    EXPECT_EQ(textWith("<</Event /View /Category [/View] "), "plain\nscreen\n");
    // Only the print event is automatic here, so no state is applied on the screen and all three
    // layers are read. Above, the view state turns "paper" off, while "plain" has no usage and
    // stays.
    EXPECT_EQ(textWith("<</Event /Print /Category [/Print] "), "plain\npaper\nscreen\n");
}

TEST(PdfText, SearchOptionsAndSentences) {
    const std::u32string text = U"Été is an été. Sociétés v1.2 of ÉTÉ!\nlast été";
    const auto sentences = [&](const SearchQuery& query) {
        std::vector<std::string> found;
        for (const SearchHit& hit : searchPageText(text, query))
            found.push_back(
                EncodeUtf8(text.substr(hit.sentence.start, hit.sentence.end - hit.sentence.start)));
        return found;
    };
    // The first flag asks for whole words, the second for the same case. With both, the two small
    // été remain; without the second, Été and ÉTÉ count as well, which makes four. The été inside
    // Sociétés is not a whole word.
    EXPECT_THAT(sentences({U"été", true, true}), testing::ElementsAre("Été is an été.", "last été"));
    EXPECT_THAT(sentences({U"été", true, false}), testing::SizeIs(4));
    EXPECT_THAT(sentences({U"iété"}), testing::ElementsAre("Sociétés v1.2 of ÉTÉ!"));
    // The space in the query matches the line feed in the text, so a hit can reach from one
    // sentence into the next.
    EXPECT_THAT(sentences({U"! last"}), testing::SizeIs(1));
    EXPECT_THAT(sentences({U"ｖ１.2", true, true}), testing::SizeIs(1));
    EXPECT_THAT(sentences({U"e\u0301te\u0301", true, false}), testing::SizeIs(4));
    // The range counts characters of the text, not of the query: with u and its separate mark the
    // name takes seven, from 3 to 9, so the end is 10.
    EXPECT_EQ(searchPageText(U"in Zu\u0308rich!", {U"zürich"}).at(0).range, (PdfTextRange{3, 10}));
    EXPECT_EQ(DecodeUtf8("a😀\xE2\x82").substr(0, 3), U"a😀\uFFFD");
    EXPECT_EQ(EncodeUtf8(U"a😀"), "a😀");
}

TEST(PdfText, AWordIsFoundAcrossTheEndOfItsLine) {
    const std::u32string text = U"a hyphen- ated, well\u2010 known word - or 日本 語";
    // The second string is the piece of text the hit must cover, with the hyphen and the space at
    // the end of the line. The query may have them or leave them out, a simple hyphen finds
    // U+2010, and Chinese characters match across a space.
    const std::pair<std::u32string, std::u32string> cases[] = {
        {U"hyphenated", U"hyphen- ated"},
        {U"hyphen- ated", U"hyphen- ated"},
        {U"well-known", U"well\u2010 known"},
        {U"日本語", U"日本 語"},
        {U"knownword", U""},
        {U"word or", U""},
    };
    for (const auto& [query, found] : cases) {
        const std::vector<SearchHit> hits = searchPageText(text, {query, true});
        const PdfTextRange range = hits.empty() ? PdfTextRange() : hits[0].range;
        EXPECT_EQ(EncodeUtf8(text.substr(range.start, range.end - range.start)), EncodeUtf8(found));
    }
}

TEST(PdfText, HebrewIsReflowedFromTheRight) {
    PdfBuilder file;
    const std::string map = file.addStream("", "1 beginbfrange <61> <7A> <05D0> endbfrange");
    // On the page the word that is read first is the rightmost one.
    file.addPage({.content = Text(20, 100, "dddd cccc bbbb aaaa", "/Hebrew 12"),
                  .fonts = "/Hebrew <</Subtype /Type1 /BaseFont /Courier /ToUnicode " + map + ">>"});
    OpenPdf pdf(file.bytes());
    const auto text = pdf.renderer.buildTextPage(1);
    text->reflow({.view = {80, 300}});
    // Each word has four letters and a separator, so word n begins at 5 * n. The text is in
    // reading order: word 0 is the "aaaa" that stands last in the drawn string.
    const auto word = [&](int32_t n) {
        return text->rectsForRange({5 * n, 5 * n + 4}, TextSpace::reflow).at(0).box;
    };
    ASSERT_EQ(text->textOf({0, 4}), U"אאאא");
    // The view is 80 wide and the margin 5, so lines begin at 75 on the right. The second word
    // goes to the left of the first, and the third starts the next line at the right edge again.
    EXPECT_NEAR(word(0).x1, 75, 1);
    EXPECT_TRUE(word(1).y0 == word(0).y0 && word(1).x1 < word(0).x0);
    EXPECT_TRUE(word(2).y0 > word(0).y0 && word(2).x1 == word(0).x1);
}

TEST(PdfText, AChineseSentenceIsReflowedWithoutGaps) {
    PdfBuilder file;
    const std::string map = file.addStream("", "1 beginbfrange <61> <7A> <4E00> endbfrange");
    file.addPage(
        {.content = Text(20, 100, "aaaaaaaaaaaa", "/Chinese 12") + Text(20, 86, "bbbbbbbb", "/Chinese 12"),
         .fonts = "/Chinese <</Subtype /Type1 /BaseFont /Courier /ToUnicode " + map + ">>"});
    OpenPdf pdf(file.bytes());
    const auto text = pdf.renderer.buildTextPage(1);
    ASSERT_EQ(text->blocks().size(), 1);
    text->reflow({.view = {800, 300}});
    const PdfTextBlock& sentence = text->blocks().front();
    // These two characters were on different lines of the page. A view 800 wide holds all twenty
    // on one line, and as Chinese is written without spaces they must touch.
    const Box &end = sentence.lines[0]->words.back().chars.back().reflowBox,
              &next = sentence.lines[1]->firstChar().reflowBox;
    EXPECT_EQ(end.y0, next.y0);
    EXPECT_NEAR(end.x1, next.x0, 1);
}

TEST(PdfText, LinkTargets) {
    const std::pair<const char*, const char*> cases[] = {{"HTTPS://a.org", "HTTPS://a.org"},
                                                         {"me@a.org", "mailto:me@a.org"},
                                                         {"(02) 123-4567", "tel:(02) 123-4567"},
                                                         {"a.org/x:y", "http://a.org/x:y"},
                                                         {"a.org:8080/x", "http://a.org:8080/x"},
                                                         {"javascript:run()", ""},
                                                         {"file:///etc/passwd", ""},
                                                         {"tel:*%2306%23", ""},
                                                         {"", ""}};
    for (const auto& [text, target] : cases) EXPECT_EQ(LinkTargetNormalize(text), target) << text;

    OpenPdf pdf(PdfOf({{Text(20, 150, "call 123-4567 now") + Text(20, 100, "call 123456")}}));
    // Surrounds the line of text with its baseline at y, from 10 points above it to 4 below, on a
    // page 200 points high.
    const auto line = [](int y) { return Box{0, Base(190 - y), Base(200), Base(204 - y)}; };
    const LinkArea areas[] = {{line(150), {"tel:1"}}, {line(100), {"tel:2"}}, {line(50), {"a.org"}}};
    const auto links = buildLinks(areas, *pdf.renderer.buildTextPage(1));
    ASSERT_THAT(links, testing::SizeIs(2));
    EXPECT_EQ(links[0].target.address, "tel:1");
    EXPECT_EQ(links[1].target.address, "http://a.org");
}

TEST(PdfText, CopiesAndTheTextViewKeepOnlyTheEndsOfLinesThatMeanSomething) {
    const struct {
        const char* what;
        // A hyphen at the end of a line goes when the word was only divided, as in docu-ments. It
        // stays before a capital, as in Klee-Meyer, or where the word has it elsewhere in the
        // text, as in well-known. Line ends stay in addresses, verse and rows of tables and become
        // spaces in running text. Parentheses are written \\( and \\) because they delimit strings
        // in a PDF.
        std::string content, copy;
    } cases[] = {
        {"an address", Paragraph(30, 300, {"Anna Schmidt", "Mill Street 5", "12345 Berlin"}),
         "Anna Schmidt\nMill Street 5\n12345 Berlin"},
        {"running text with a word that is divided, and one that has a hyphen",
         Paragraph(30, 300, {"The shop sends docu-", "ments to Anna Klee-", "Meyer and her friends", "soon"}),
         "The shop sends documents to Anna Klee-Meyer and her friends soon"},
        {"running text with a word that has its hyphen elsewhere, too",
         Paragraph(30, 300, {"The well-known harbour of this old and well-", "known town is far from any other har-",
                             "bour that we know"}),
         "The well-known harbour of this old and well-known town is far from any other harbour that we know"},
        {"running text whose lines were not filled to the last letter",
         Paragraph(30, 300,
                   {"The long way to the harbour leads over the hills, where the",
                    "wind blows from the sea and the trees are all low, to", "an old town."}),
         "The long way to the harbour leads over the hills, where the wind blows from the sea and the trees "
         "are all low, to an old town."},
        {"lines of a poem",
         Paragraph(30, 300, {"The road goes on and on and on", "down from the door", "where it began"}),
         "The road goes on and on and on\ndown from the door\nwhere it began"},
        {"short lines of one length",
         Paragraph(30, 300, {"Apples are red", "Berries are blue", "Honey is sweet"}),
         "Apples are red\nBerries are blue\nHoney is sweet"},
        {"a verse with one short line",
         Paragraph(30, 300,
                   {"The lake lies quiet under the moon", "Two boats are waiting near the shore",
                    "Nobody comes", "The wind has gone to sleep at noon"}),
         "The lake lies quiet under the moon\nTwo boats are waiting near the shore\nNobody comes\n"
         "The wind has gone to sleep at noon"},
        {"a paragraph below short lines",
         Paragraph(30, 300,
                   {"Dear reader,", "this is new.", "It has two lines.",
                    "And then there is a long one that goes on", "to the end of the page, where the next one",
                    "begins, and so on."}),
         "Dear reader,\nthis is new.\nIt has two lines.\nAnd then there is a long one that goes on to the "
         "end of the "
         "page, where the next one begins, and so on."},
        {"a line that begins like an item and ends what stands in parentheses",
         Paragraph(30, 300,
                   {"There are three signals to be seen in all \\(1 and",
                    "2\\) which show the way to the harbour, and"}),
         "There are three signals to be seen in all (1 and 2) which show the way to the harbour, and"},
        {"a list of contents",
         Paragraph(30, 300,
                   {"1 The harbour ................ 5", "2 Where the road begins and",
                    "where it leads ................... 17", "3 The old town ............... 23"}),
         "1 The harbour ................ 5\n2 Where the road begins and where it leads ................... "
         "17\n"
         "3 The old town ............... 23"},
        {"centred lines",
         Text(62, 300, "Anna Schmidt, School of Languages") + Text(92, 288, "University of the North") +
             Text(50, 276, "Mill Street 5, 12345 Berlin, Germany"),
         "Anna Schmidt, School of Languages\nUniversity of the North\nMill Street 5, 12345 Berlin, Germany"},
        {"a table",
         Grid(2, 2) + Text(55, 285, "tea") + Text(115, 285, "2.50") + Text(55, 265, "milk") +
             Text(115, 265, "1.20"),
         "tea 2.50\nmilk 1.20"},
    };
    for (const auto& [what, content, copy] : cases) {
        OpenPdf pdf(PdfOf({{content, "", "", 400, 400}}));
        const auto text = pdf.renderer.buildTextPage(1);
        EXPECT_EQ(EncodeUtf8(text->copyOf(text->trimmed(text->all()))), copy) << what;
        const auto& shown = text->reflow({.view = {4000, 300}})->reflowBlocks.at(0);
        // No line is broken for lack of room in a view 4000 wide, so reflow must give as many
        // lines as the copy: an address with two line feeds has three. A table has no reflow
        // lines, hence the 0.
        const auto lines = std::ranges::count(copy, '\n') + 1;
        EXPECT_EQ(std::ssize(shown.lines), shown.source->kind == Kind::table ? 0 : lines) << what;
    }
}

TEST(PdfText, ReflowFitsTheViewAndJoinsHyphenatedWords) {
    const std::string picture = "q 300 0 0 100 50 50 cm BI /W 1 /H 1 /CS /G /BPC 8 /F /AHx ID 40> EI Q ";
    // The word is divided between two lines and so is its underline, with a bar of 37 points under
    // the first part and one of 19.5 under the second. The 40 letters m have no space to break at.
    OpenPdf pdf(
        PdfOf({{Text(30, 350, "Huge", "/Sans 60") +
                    Paragraph(30, 300,
                              {"a line that ends in a hyphen-", "ated word, and " + std::string(40, 'm')}) +
                    "119 298 37 0.5 re f 30 286 19.5 0.5 re f " + Text(30, 200, "tiny", "/Sans 3") + picture,
                "", "", 400, 400}}));
    const auto text = pdf.renderer.buildTextPage(1);
    const auto page = text->reflow({.view = {130, 300}, .resolution = 100});
    const auto rectsOf = [&](std::u32string_view words) {
        return text->rectsForRange(searchPageText(text->getText(), {std::u32string(words)}).at(0).range,
                                   TextSpace::reflow);
    };
    // The text keeps the hyphen and the space, so the search needs them, but on the reflowed line
    // the parts are joined: there is one rectangle, and none for the hyphen alone.
    EXPECT_THAT(rectsOf(U"hyphen- ated"), testing::SizeIs(1));
    EXPECT_THAT(rectsOf(U"-"), testing::IsEmpty());
    const Box word = rectsOf(U"hyphen- ated").at(0).box;
    const PdfTextRange seen = text->wordAt(word.centre(), TextSpace::reflow);
    EXPECT_EQ(text->copyOf(seen), U"hyphenated");
    int32_t underlined = 0;
    for (const PdfReflowBlock& block : page->reflowBlocks)
        for (const PdfReflowLine& line : block.lines)
            for (const Box& underline : line.underlines) underlined += underline.width();
    EXPECT_NEAR(underlined, word.width(), 2);
    // 60 and 3 points are twenty times apart, but the heights 27 and 8 little more than three
    // times: reflow narrows the range of sizes.
    EXPECT_EQ(rectsOf(U"Huge").at(0).box.height(), 27);
    EXPECT_EQ(rectsOf(U"tiny").at(0).box.height(), 8);
    // The margin of 5 leaves 5 to 125 in a view 130 wide. These checks must come before the next
    // call of reflow, which lays the text out anew.
    for (const LineRect& line : text->rectsForRange(text->all(), TextSpace::reflow))
        EXPECT_TRUE((Box{5, 0, 125, page->length}).contains(line.box));
    EXPECT_EQ(text->blocks().back().reflowBox.width(), 120);
    // The picture of 300 by 100 points shrinks to the free width of 120, so its height is 100 *
    // 120 / 300 = 40.
    EXPECT_EQ(text->blocks().back().reflowBox.height(), 40);
    EXPECT_EQ(text->reflow({.view = {130, 300}, .resolution = 100, .skipsImages = true})->length,
              page->length - 40 - 10);
    // Screens stand beside each other here, so the length runs across and must be a whole number
    // of views 130 wide.
    EXPECT_EQ(text->reflow({.view = {130, 100}, .resolution = 100, .flow = ReflowOptions::Flow::screenBeside})
                      ->length %
                  130,
              0);
    text->reflow({.view = {1300, 3000}, .resolution = 200, .screenDpi = 640});
    EXPECT_EQ(rectsOf(U"Huge").at(0).box.height(), 72) << "on a fine screen";
    EXPECT_EQ(rectsOf(U"tiny").at(0).box.height(), 16) << "on a fine screen";
}

}  // namespace
}  // namespace kx::pdf
