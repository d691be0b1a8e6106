/*
 * Feeds text, styles, lists, fields, notes and settings to the loader as XML strings and checks
 * the characters and formats that come out. ReadDocx takes pairs of a part's name and its content,
 * and Outline writes the result as one line: a bar ends a paragraph, angle brackets enclose links
 * and comments, and # stands for a page number in a header. Sizes are half-points in the files and
 * twips in the document, so 40 becomes 400. Colours are red, green, blue in the files but have red
 * in the lowest byte when loaded. Tests that number lists again call finishLoading before
 * renumberLabels.
 */
#include <gtest/gtest.h>

#include "engine/common/xml/xml_values.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/numbering.h"
#include "engine/xwp/text/style_list.h"
#include "tests/docx/outline.h"

namespace kx {
namespace {

// The id serves as the name too, so "heading 1" gives an id with a space. The id "Normal" also
// makes the style the default for paragraphs that name none.
std::string Style(const std::string& id, const std::string& content, const std::string& type = "paragraph") {
    return "<w:style w:type='" + type + "' w:styleId='" + id + "'" +
           (id == "Normal" ? " w:default='1'>" : ">") + Val("name", id) + content + "</w:style>";
}

// Writes a complex field as five runs: begin, instruction, separator, result and end. The end mark
// is the last run, and a test below cuts it off by looking for the last "<w:r>", so the order
// matters.
std::string Field(const std::string& instruction, const std::string& result) {
    auto mark = [](const std::string& type) {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>";
    };
    return mark("begin") + "<w:r><w:instrText>" + instruction + "</w:instrText></w:r>" + mark("separate") +
           R(result) + mark("end");
}

// There is neither a separator nor a result here. Whatever text such a field shows has to come
// from its data.
std::string FormField(const std::string& data) {
    return "<w:r><w:fldChar w:fldCharType='begin'><w:ffData>" + data +
           "</w:ffData></w:fldChar></w:r><w:r><w:fldChar w:fldCharType='end'/></w:r>";
}

// Each case is a body and the outline expected of it. Inserted text stays, while deleted and moved
// text goes. A deleted paragraph mark joins its paragraph with the next. Of two alternatives the
// fallback is read, and only that one. Hidden text and text in capitals keep their letters as
// written, so "ß" is not turned into "SS".
TEST(DocxText, NothingIsLostAndNothingDoubled) {
    // Some cases are damaged on purpose. The end of bookmark 5 has no start and is ignored. A
    // field that begins and never ends must not swallow the text behind it. A drop-down list whose
    // result 9 points past its entries shows nothing, while result 1 is counted from zero and
    // shows "b". Neighbouring paragraphs with the same frame properties share one frame, and a
    // frame with neither size nor offset is no frame at all.
    const std::pair<std::string, std::string> cases[] = {
        {"", "|"},
        {P("<w:ins>" + R("new") + "</w:ins><w:del>" + R("old") + "</w:del><w:moveFrom>" + R("x") +
           "</w:moveFrom>"),
         "new|"},
        {P("kept ", "<w:rPr><w:del/></w:rPr>") + P("and joined"), "kept and joined|"},
        {"<w:sdt><w:sdtContent>" + P("<w:smartTag>" + R("wrapped") + "</w:smartTag>") +
             "</w:sdtContent></w:sdt>",
         "wrapped|"},
        {P("<mc:AlternateContent><mc:Choice>" + R("a") + "</mc:Choice><mc:Fallback>" + R("b") +
           "</mc:Fallback></mc:AlternateContent>"),
         "b|"},
        {P(Field("PAGE", "7") + "<w:fldSimple w:instr='DATE'>" + R(" today") + "</w:fldSimple>"), "7 today|"},
        {P("<w:r><w:t>a</w:t><w:tab/><w:noBreakHyphen/><w:br/><w:sym w:font='Wingdings' "
           "w:char='F04A'/></w:r>"),
         "a\t-\v\uF04A|"},
        {P("<w:r><w:t>a<w:br/>b<w:tab/></w:t><w:t>c</w:t></w:r>"), "a\vb\tc|"},
        // Some programs write low codes. In Symbol an arrow has that of the soft hyphen.
        {P("<w:r><w:sym w:font='Symbol' w:char='F0AD'/><w:sym w:font='Symbol' w:char='00AF'/></w:r>"),
         "\uF0AD\uF0AF|"},
        {P("<w:r><w:t>a</w:t><w:br w:type='page'/><w:t>b</w:t><w:br w:type='page'/></w:r>") + P("c"),
         "a||b||c|"},
        {P("<w:bookmarkStart w:id='4' w:name='here'/>" + R("a")) +
             "<w:bookmarkEnd w:id='4'/><w:bookmarkEnd w:id='5'/>",
         "(a)|"},
        {P(FormField("<w:checkBox>" + Val("default", "0") + "<w:checked/></w:checkBox>") +
           FormField("<w:checkBox>" + Val("default", "0") + "</w:checkBox>") +
           FormField("<w:ddList>" + Val("result", "1") + Val("listEntry", "a") + Val("listEntry", "b") +
                     "</w:ddList>") +
           FormField("<w:ddList>" + Val("result", "9") + "</w:ddList>")),
         "☒☐b|"},
        {P(R("Straße", "<w:caps/>") + R(" aside", "<w:vanish/>")), "Straße aside|"},
        {P("<m:oMath><m:r><m:t>x=1</m:t></m:r></m:oMath>"), "x=1|"},
        {P("<m:oMath><m:r><m:t>𝑥𝒁=𝟐𝜋</m:t></m:r></m:oMath>"), "xZ=2π|"},
        {P("<m:oMath><m:f><m:num><m:r><m:t>a+b</m:t></m:r></m:num><m:den><m:r><m:t>2</m:t></m:r></m:den>"
           "</m:f><m:d><m:e><m:r><m:t>x</m:t></m:r></m:e></m:d></m:oMath>"),
         "((a+b)/2)(x)|"},
        {P("D", "<w:framePr w:dropCap='drop'/>") + P("1", "<w:framePr w:x='9'/>") +
             P("2", "<w:framePr w:x='9'/>") + P("rest"),
         "{D|}{1|2|}rest|"},
        {P("a", "<w:framePr w:w='0' w:h='0' w:xAlign='left' w:y='0' w:vAnchor='margin'/>"), "a|"},
        {P("<w:r><w:fldChar w:fldCharType='begin'/></w:r>" + Field("TITLE", "a") + R("b")), "ab|"},
        {P("<w:r><w:fldChar w:fldCharType='begin'/><w:instrText>REF x</w:instrText></w:r>" + R("a")) + P("b"),
         "a|b|"},
    };
    // The body is printed on failure, since all cases share this one line.
    for (const auto& [body, expected] : cases)
        EXPECT_EQ(Outline(*ReadDocx({{"document", body}})), expected) << body;
}

// In one line of text, the same formula as on paper.
TEST(DocxText, AFormulaHasAllItsSignsOnceAndMeansTheSame) {
    const auto tag = [](const std::string& name, const std::string& content) {
        return "<m:" + name + ">" + content + "</m:" + name + ">";
    };
    const auto r = [&](const std::string& text) { return tag("r", tag("t", text)); };
    // An argument with a single run of text, as most structures below need it.
    const auto e = [&](const std::string& text) { return tag("e", r(text)); };
    const auto value = [](const std::string& name, const std::string& text) {
        return "<m:" + name + " m:val='" + text + "'/>";
    };
    const auto f = [&](const std::string& above, const std::string& below) {
        return tag("f", tag("num", above) + tag("den", below));
    };
    // These two bring their own parentheses, the default signs of a delimiter. With them the cases
    // can show that brackets are added around a product or a sum but not doubled around a group
    // that has them already.
    const auto sum = tag("d", e("a+b")), difference = tag("d", e("c-d"));
    const auto func = [&](const std::string& name, const std::string& of) {
        return tag("func", tag("fName", name) + tag("e", of));
    };
    const std::string square = tag("sup", r("2")), top = value("pos", "top");
    // A half behind a number becomes "½", since "21/2" would be misread, and two thirds get a
    // space for the same reason. After "x=" nothing can be confused and "1/2" stays. The
    // denominator 3y is bracketed because 2x/3y could be read as a product, but the numerator is
    // not. A combining accent stands directly behind its base, before a subscript, and a longer
    // base is bracketed first. A root is followed by a space so that the next letter does not seem
    // to lie under it.
    const std::pair<std::string, std::string> cases[] = {
        {tag("bar", tag("barPr", top) + e("x")) + r("=5"), "x\u0304=5"},
        {tag("bar", e("AB")), "(AB)\u0332"},
        {tag("acc", tag("e", tag("sSub", e("x") + tag("sub", r("i"))))), "x\u0302i"},
        {tag("acc", tag("accPr", value("chr", "→")) + e("AB")), "(AB)\u20D7"},
        {func(r("sin"), r("x")) + func(r("cos"), r("y")), "sin x cos y"},
        {func(tag("sSup", e("sin") + square), r("x")), "sin2x"},
        {r("2") + f(r("1"), r("2")), "2½"},
        {r("2") + f(r("2"), r("3")) + r(" m"), "2 2/3 m"},
        {f(r("1"), r("2")) + sum, "½(a+b)"},
        {f(r("a"), r("b")) + sum, "(a/b)(a+b)"},
        {r("x=") + f(r("1"), r("2")), "x=1/2"},
        {f(sum + r("-") + difference, r("2")), "((a+b)-(c-d))/2"},
        {f(r("2x"), r("3y")), "2x/(3y)"},
        {tag("d", tag("e", tag("f", tag("fPr", value("type", "noBar")) + tag("num", r("5")) +
                                        tag("den", r("2"))))),
         "(5; 2)"},
        {tag("rad", tag("radPr", "<m:degHide/>") + tag("deg", r("9")) + e("a")) + r("b"), "√a b"},
        {tag("rad", tag("e", sum + difference)), "√((a+b)(c-d))"},
        {r("2") + tag("rad", tag("deg", r("3")) + e("x")), "2 3√x"},
        {r("A") + tag("sPre", tag("sub", r("92")) + tag("sup", r("235")) + e("U")), "A 92235U"},
        {tag("nary", tag("naryPr", value("chr", "∑")) + tag("sub", r("i")) + tag("sup", r("n")) +
                         tag("e", f(r("a"), r("i")))),
         "∑in(a/i)"},
        {tag("limLow", tag("e", tag("groupChr", e("a+b"))) + tag("lim", r("2 terms"))), "{a+b}2 terms"},
        {r("A") + tag("groupChr", tag("groupChrPr", value("chr", "→")) + e("heat")) + r("B"), "A→heatB"},
        {tag("d", tag("dPr", value("begChr", "[") + value("endChr", "]")) +
                      tag("e", tag("m", tag("mr", e("1") + e("2")) + tag("mr", e("3") + e("4"))))),
         "[1 2; 3 4]"},
        {tag("m", tag("mr", e("a+b") + e("0"))) + r("v"), "(a+b, 0)v"},
        {tag("eqArr", e("2x&amp;=8") + e("0&amp;else")), "2x=8; 0 else"},
        {tag("box", e("p→q")) + tag("borderBox", e("E=m")), "p→qE=m"},
        {tag("phant", e("seen")) + tag("phant", tag("phantPr", value("show", "0")) + e("unseen")) + r("."),
         "seen ."},
        {"<m:r><w:sym w:font='Symbol' w:char='F061'/></m:r>" + r("+1"), "α+1"},
        {r("a") + "<m:r><w:br/></m:r>" + r("b"), "a\vb"},
    };
    // Wraps each formula in a paragraph, so the expected text needs only the bar at its end.
    for (const auto& [formula, text] : cases)
        EXPECT_EQ(Outline(*ReadDocx({{"document", P(tag("oMath", formula))}})), text + "|") << formula;
}

// Two formulas in one group stand on lines of their own in the same paragraph, divided by a line
// break. A group without a place of its own takes the default from the settings, here right.
TEST(DocxText, FormulasOnLinesOfTheirOwnStandWhereTheFileSays) {
    const auto formulas = [](const std::string& place) {
        return P("<m:oMathPara><m:oMathParaPr>" + place +
                 "</m:oMathParaPr><m:oMath><m:r><m:t>a</m:t></m:r></m:oMath>"
                 "<m:oMath><m:r><m:t>b</m:t></m:r></m:oMath></m:oMathPara>");
    };
    const auto document = ReadDocx({{"document", formulas("<m:jc m:val='left'/>") +
                                                     formulas("<m:jc m:val='centerGroup'/>") + formulas("")},
                                    {"settings", "<m:mathPr><m:defJc m:val='right'/></m:mathPr>"}});
    EXPECT_EQ(Outline(*document), "a\vb|a\vb|a\vb|");
    for (const auto& [index, align] :
         {std::pair(0, ParaAlign::left), {1, ParaAlign::center}, {2, ParaAlign::right}})
        EXPECT_EQ(FormatOf(*document, index).align, align);
}

// The fraction becomes "8/8" in one line. The slash takes the 400 of the numerator, the second
// digit has its own 240, and the last value, 200, is the default size at the paragraph's end.
TEST(DocxText, EachTextOfAFormulaHasItsOwnSize) {
    const auto text = [](const char* size) {
        return "<m:r><w:rPr>" + Val("sz", size) + "</w:rPr><m:t>8</m:t></m:r>";
    };
    const auto document = ReadDocx({{"document", P("<m:oMath><m:f><m:num>" + text("40") + "</m:num><m:den>" +
                                                   text("24") + "</m:den></m:f></m:oMath>")}});
    std::vector<int> sizes;
    for (const CTextChar& cell : Paragraph(*document, 0).m_Chars)
        if (IsPlainTextCharacter(cell)) sizes.push_back(document->getCharAttr(cell).size2);
    EXPECT_EQ(sizes, (std::vector{400, 400, 240, 200}));  // with the paragraph's end
}

// As word processors do while they show no hidden text.
TEST(DocxText, AHiddenEndJoinsAParagraphWithTheNextOne) {
    // The item is numbered by list 1, and the table has a hidden end in its only cell, so that
    // each case with a table also checks that a cell keeps its last paragraph.
    const std::string hidden = "<w:rPr><w:vanish/></w:rPr>", item = "<w:numPr><w:numId w:val='1'/></w:numPr>",
                      table = "<w:tbl><w:tr><w:tc>" + P("c", hidden) + "</w:tc></w:tr></w:tbl>";
    // A joined paragraph has the number of its first part. So "One. more" is item 1, and the next
    // item is 2 rather than 3. When both parts are numbered they get one label together, as "1."
    // before "xone" shows.
    const std::pair<std::string, std::string> cases[] = {
        {P("Heading. ", hidden) + P("Text"), "Heading. Text|"},
        {P("One. ", item + hidden) + P("more") + P("two", item), "1.\tOne. more|2.\ttwo|"},
        {P(R("x", "<w:vanish/>"), item + hidden) + P("one", item), "1.\txone|"},
        {P("before", hidden) + table + P("end", item + hidden), "before|{[c|]}|1.\tend|"},
        {P("", hidden) + table + P("", hidden) + table + P("", hidden), "{[c|]}|{[c|]}||"},
        {P("ends", hidden + "<w:sectPr/>") + P("next"), "ends|next|"},
    };
    // A list with one level that begins at 1 and is labelled "1.", "2." and so on. All the cases
    // get it, whether they have items or not.
    const std::string list = "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + Val("start", "1") +
                             Val("lvlText", "%1.") + "</w:lvl></w:abstractNum><w:num w:numId='1'>" +
                             Val("abstractNumId", "0") + "</w:num>";
    for (const auto& [body, expected] : cases)
        EXPECT_EQ(Outline(*ReadDocx({{"document", body}, {"numbering", list}})), expected) << body;
}

// "Title" and "Later" are each based on the other, and the loader has to come out of that circle
// with the properties of both. The first paragraph then takes its size from "Title", its bold and
// font from "Later" and its colour from the character style "Strong". Its run switches the
// inherited italics off again.
TEST(DocxText, FormatsComeTogetherFromDefaultsOverStylesToTheRun) {
    const auto document = ReadDocx({
        {"styles",
         "<w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:asciiTheme='minorHAnsi'/>" + Val("sz", "22") +
             "</w:rPr></w:rPrDefault></w:docDefaults>" +
             Style("Title", Val("basedOn", "Later") +
                                "<w:pPr><w:tabs><w:tab w:val='clear' w:pos='720'/></w:tabs></w:pPr><w:rPr>" +
                                Val("sz", "40") + "</w:rPr>") +
             Style("Later",
                   Val("basedOn", "Title") +
                       "<w:pPr><w:ind w:left='720' w:hanging='360'/><w:tabs><w:tab w:val='left' w:pos='720'/>"
                       "<w:tab w:val='right' w:leader='dot' "
                       "w:pos='9000'/></w:tabs></w:pPr><w:rPr><w:b/><w:i/><w:rFonts "
                       "w:ascii='Arial'/></w:rPr>") +
             Style("Normal", "<w:pPr>" + Val("bidi", "0") + "<w:spacing w:line='360'/></w:pPr>") +
             Style("Strong", "<w:rPr>" + Val("color", "FF0000") + "</w:rPr>", "character")},
        {"theme", "<a:fontScheme><a:minorFont><a:latin typeface='Calibri'/></a:minorFont></a:fontScheme>"},
        {"document", P(R("a", Val("rStyle", "Strong") + Val("i", "false")), Val("pStyle", "Title")) + P("b") +
                         P(R("c", "<w:shd w:val='clear' w:fill='000080'/>"),
                           "<w:bidi/><w:ind w:left='100' w:right='200'/>")},
    });
    const CCharAttr& title = document->getCharAttr(*Paragraph(*document, 0).getFirstChar());
    // The file's FF0000 is red, which is 0xFF with red in the lowest byte.
    EXPECT_EQ(std::tuple(title.size, title.effects, title.textColor), std::tuple(400, kBold, 0xFFu));
    EXPECT_EQ(document->m_FontTable->getFont(title.fontIdLatin)->faceName.view(), u"Arial");
    const CParaAttr& heading = FormatOf(*document, 0);
    // With a hanging indent the left value is where the first line would begin, 720 - 360 = 360,
    // next to an offset of -360. One tab stop is left, because "Title" clears the one at 720 that
    // it inherits.
    EXPECT_EQ(std::tuple(heading.leftIndent, heading.firstIndent, heading.tabs.size()),
              std::tuple(360, -360, 1u));
    EXPECT_EQ(heading.tabs[0], (TabStop{9000, '.', TabKind::right}));

    const CCharAttr& plain = document->getCharAttr(*Paragraph(*document, 1).getFirstChar());
    // The defaults name a font of the theme instead of a face, and the theme part tells which face
    // that is.
    EXPECT_EQ(document->m_FontTable->getFont(plain.fontIdLatin)->faceName.view(), u"Calibri");
    EXPECT_EQ(FormatOf(*document, 1).align, ParaAlign::left);
    EXPECT_DOUBLE_EQ(FormatOf(*document, 1).lineValue, 183.2);

    // The shading of the run is dark blue. The text has no colour of its own and is therefore
    // shown in white.
    EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 2).getFirstChar()).textColor, 0xFFFFFFu);
    // In a paragraph from right to left the two sides change places, so the 200 given for the
    // right arrives as the left indent.
    EXPECT_EQ(std::pair(FormatOf(*document, 2).align, FormatOf(*document, 2).leftIndent),
              std::pair(ParaAlign::right, 200));
}

// Two styles share the id "Heading1", and the later one counts, so the size is 480 and not 320.
// The style with the id "normal" is not marked as the default, but its name makes it so. A
// paragraph that names an unknown style falls back to it as well, which gives 240 twice.
TEST(DocxText, StylesThatAGeneratorsUserChangedStandBehindTheOriginals) {
    const auto sized = [](const char* id, const char* name, const char* size) {
        return "<w:style w:type='paragraph' w:styleId='" + std::string(id) + "'>" + Val("name", name) +
               "<w:rPr>" + Val("sz", size) + "</w:rPr></w:style>";
    };
    const auto document =
        ReadDocx({{"styles", sized("Heading1", "heading 1", "32") + sized("Heading1", "heading 1", "48") +
                                 sized("normal", "Normal", "24")},
                  {"document", P("a", Val("pStyle", "Heading1")) + P("b") + P("c", Val("pStyle", "None"))}});
    // The index runs along beside the sizes and is raised once per round inside the call.
    for (int32_t i = 0; const int32_t size : {480, 240, 240})
        EXPECT_EQ(document->getCharAttr(*Paragraph(*document, i++).getFirstChar()).size, size);
}

// Such numbers are hundredths of a character, and a character is as wide as the size of the
// paragraph's text. With 32 half-points, 320 twips, two characters are 640.
TEST(DocxText, IndentsMayBeNumbersOfCharacters) {
    const std::string letters = R("a", Val("sz", "32")), two = "w:firstLineChars='200'";
    const std::string styles =
        Style("Body", "<w:pPr><w:ind " + two + "/></w:pPr><w:rPr>" + Val("sz", "24") + "</w:rPr>");
    const struct {
        std::string attributes;
        // A length other than zero in the same element wins over the number of characters, as 420
        // does, but a length of zero does not. In the fourth case one character to the left is
        // 320, and half a character hanging is 160, so the left value is 320 - 160 = 160.
        int32_t left, first;
    } cases[] = {{two, 0, 640},
                 {two + " w:firstLine='0'", 0, 640},
                 {two + " w:firstLine='420'", 0, 420},
                 {"w:leftChars='100' w:hangingChars='50'", 160, -160},
                 {"w:firstLineChars='0'", 0, 0},
                 {"w:firstLine='100'", 0, 100}};
    for (const auto& [attributes, left, first] : cases) {
        const std::string ind = "<w:ind " + attributes + "/>";
        const auto document = ReadDocx({{"styles", styles}, {"document", P(letters, ind)}});
        const CParaAttr& format = FormatOf(*document, 0);
        // The attributes are printed on failure, because several cases expect the same numbers.
        EXPECT_EQ(std::pair(format.leftIndent, format.firstIndent), std::pair(left, first)) << attributes;
    }
    // The count of characters comes from the style here, while the size is that of the text in
    // each paragraph. So the same style gives 2 * 320 = 640 to the large letters and 2 * 240 = 480
    // to text in the style's own size.
    const auto document =
        ReadDocx({{"styles", styles},
                  {"document", P(letters, Val("pStyle", "Body")) + P(R("b"), Val("pStyle", "Body")) +
                                   P(R("c"), Val("pStyle", "Body") + "<w:ind w:firstLine='0'/>")}});
    EXPECT_EQ(FormatOf(*document, 0).firstIndent, 640);
    EXPECT_EQ(FormatOf(*document, 1).firstIndent, 480);
    // Beside a count in the same element a zero means nothing, but in the paragraph itself it
    // cancels the count that its style gives.
    EXPECT_EQ(FormatOf(*document, 2).firstIndent, 0);
}

// The numbers are hundredths of a line of 240 twips, so 50 is 120 and 200 is 480. Where both forms
// are given, a length other than zero wins, as 156 does, and a zero gives way to the lines, as the
// 240 of the second case shows. The order of the attributes makes no difference.
TEST(DocxText, SpaceAroundParagraphsMayBeANumberOfLines) {
    const std::pair<const char*, std::pair<int32_t, int32_t>> cases[] = {
        {"w:beforeLines='50' w:afterLines='200'", {120, 480}},
        {"w:beforeLines='50' w:before='156' w:after='0' w:afterLines='100'", {156, 240}},
        {"w:beforeLines='0' w:after='80'", {0, 80}}};
    for (const auto& [attributes, space] : cases) {
        const auto document =
            ReadDocx({{"document", P(R("a"), "<w:spacing " + std::string(attributes) + "/>")}});
        const CParaAttr& format = FormatOf(*document, 0);
        EXPECT_EQ(std::pair(format.spaceBefore, format.spaceAfter), space) << attributes;
    }
}

// The names of highlights are not those of the web, where "green" is the dark one. Here that
// colour is called "darkGreen".
TEST(DocxText, AGreenHighlightIsBright) {
    const auto document = ReadDocx(
        {{"document", P(R("a", Val("highlight", "green")) + R("b", Val("highlight", "darkGreen")))}});
    const CTextCharArray& text = getFirstLine(*document)->m_Chars;
    EXPECT_EQ(document->getCharAttr(*text.getAt(0)).backColor, 0x00FF00u);
    EXPECT_EQ(document->getCharAttr(*text.getAt(1)).backColor, 0x008000u);
}

// Text that is pasted from the web has a background colour of its own.
TEST(DocxText, AHighlightLiesOverTheShading) {
    const std::string shading = "<w:shd w:val='clear' w:fill='FFFFFF'/>";
    const auto document =
        ReadDocx({{"document", P(R("a", Val("highlight", "yellow") + shading) + R("b", shading))}});
    const CTextCharArray& text = getFirstLine(*document)->m_Chars;
    EXPECT_EQ(document->getCharAttr(*text.getAt(0)).backColor, 0x00FFFFu);
    EXPECT_EQ(document->getCharAttr(*text.getAt(1)).backColor, 0xFFFFFFu);
}

// Some programs write the colour of an underline for all text.
TEST(DocxText, AnUnderlineIsOneOnlyWithItsKind) {
    const auto document =
        ReadDocx({{"document", P(R("a", "<w:u w:color='000000'/>") + R("b", "<w:u w:val='single'/>"))}});
    const CTextCharArray& text = getFirstLine(*document)->m_Chars;
    EXPECT_FALSE(document->getCharAttr(*text.getAt(0)).effects & kUnderline);
    EXPECT_TRUE(document->getCharAttr(*text.getAt(1)).effects & kUnderline);
}

TEST(DocxText, PunctuationWithItsCodeInWindowsIsNoControlCharacter) {
    const auto document = ReadDocx({{"document", P(R("\u0093it\u0092s\u0094 3\u00964\u0085 5\u00A0%"))}});
    EXPECT_EQ(Outline(*document), "\"it's\" 3-4\u2026 5\u00A0%|");
}

// Symbols lie in the private range from U+F000, where the low byte can equal the code of a quote.
// They must not be turned into punctuation, whether they are written as w:sym or as plain text in
// a symbol font.
TEST(DocxText, SymbolsWithTheCodesOfPunctuationStaySymbols) {
    const auto document =
        ReadDocx({{"document", P("<w:r><w:sym w:font='Wingdings' w:char='F093'/></w:r>" +
                                 R("\uF092", "<w:rFonts w:ascii='Wingdings' w:hAnsi='Wingdings'/>"))}});
    EXPECT_EQ(Outline(*document), "\uF093\uF092|");
}

// The reading asks for 12 half-points, which is 120. The base text names no size, and although it
// follows the reading in the file it has to keep the default of 200.
TEST(DocxText, ARubyTextIsNotAsSmallAsItsReading) {
    const auto document =
        ReadDocx({{"document", P("<w:r><w:ruby><w:rt>" + R("a", Val("sz", "12")) + "</w:rt><w:rubyBase>" +
                                 R("b") + "</w:rubyBase></w:ruby></w:r>")}});
    const CTextCharArray& cells = Paragraph(*document, 0).m_Chars;
    EXPECT_EQ(document->getCharAttr(*cells.getAt(1)).size, 120);
    EXPECT_EQ(document->getCharAttr(*cells.getAt(2)).size, 200);
}

// The list of styles offers headings even when the file defines none of them. "Heading1" must lead
// to the file's own "heading 1" with its font, while "Heading2", which the file does not have,
// takes the font of the file's "Normal".
TEST(DocxText, HeadingsThatTheFileLacksAreInItsFont) {
    const auto document =
        ReadDocx({{"document", P("a")},
                  {"styles", Style("Normal", "<w:rPr><w:rFonts w:ascii='Own'/></w:rPr>") +
                                 Style("heading 1", "<w:rPr><w:rFonts w:ascii='Other'/></w:rPr>")}});
    const CStyleList& styles = *document->m_StyleList;
    for (const auto& [name, font] : {std::pair("Heading1", u"Other"), {"Heading2", u"Own"}}) {
        // Two lookups are needed: the first finds the style by its name, the second gives the one
        // that is meant by its id. Both results are used without a check, so the names must be in
        // the list.
        const CStyle& meant = *styles.findMeant(styles.findByName(name)->id);
        EXPECT_EQ(document->m_FontTable->getFont(meant.charFormat.attr.fontIdLatin)->faceName.view(), font)
            << name;
    }
}

// The style gives 60 before and 200 after, but neither is seen between two paragraphs of this
// style. So "a" keeps only the space before it and "c" only the space after it, and "b" has none.
TEST(DocxText, ContextualSpaceStandsOnlyBesideAnotherStyle) {
    const std::string item = Val("pStyle", "Item");
    const auto document = ReadDocx(
        {{"styles",
          Style("Item", "<w:pPr><w:spacing w:before='60' w:after='200'/><w:contextualSpacing/></w:pPr>")},
         {"document", P("a", item) + P("b", item) + P("c", item) + P("d")}});
    EXPECT_EQ(SeenSpaces(*document), (Spaces{{60, 0}, {0, 0}, {0, 200}, {0, 0}}));
}

// The automatic space is 280 twips. The first two items belong together, so it stands before the
// first and after the second. The third item is of another list and counts as a list of its own,
// with space on both sides.
TEST(DocxText, AutomaticSpaceStandsAroundAListNotBetweenItsItems) {
    const auto item = [](int list) {
        return P("a", "<w:numPr>" + Val("numId", std::to_string(list)) +
                          "</w:numPr><w:spacing w:beforeAutospacing='1' w:afterAutospacing='1'/>");
    };
    const auto list = [](const std::string& id, const std::string& label) {
        return "<w:abstractNum w:abstractNumId='" + id + "'><w:lvl w:ilvl='0'>" + Val("lvlText", label) +
               "</w:lvl></w:abstractNum><w:num w:numId='" + id + "'>" + Val("abstractNumId", id) + "</w:num>";
    };
    const auto document = ReadDocx({{"document", P("a") + item(1) + item(1) + item(2) + P("a")},
                                    {"numbering", list("1", "%1.") + list("2", "%1)")}});
    EXPECT_EQ(SeenSpaces(*document), (Spaces{{0, 0}, {280, 0}, {0, 280}, {280, 280}, {0, 0}}));
}

// One document covers how lists are found as well as how they count. A paragraph can name a list
// itself or get it from its style, and a definition can point to a list style instead of having
// levels. List 3 goes through the style "Linked" to the definition of list 1.
TEST(DocxText, ListsCountNestRestartAndFollowStyles) {
    // The indent grows by 500 with each level, so a test can tell from it which level a paragraph
    // got: level 1 has 1000.
    auto level = [](int ilvl, const std::string& format, const std::string& text, int start,
                    const std::string& more = "") {
        return "<w:lvl w:ilvl='" + std::to_string(ilvl) + "'>" + Val("start", std::to_string(start)) +
               Val("numFmt", format) + Val("lvlText", text) + more + "<w:pPr><w:ind w:left='" +
               std::to_string(500 * (ilvl + 1)) + "'/></w:pPr></w:lvl>";
    };
    auto num = [](const std::string& id, const std::string& definition, const std::string& more = "") {
        return "<w:num w:numId='" + id + "'>" + Val("abstractNumId", definition) + more + "</w:num>";
    };
    auto item = [](const std::string& id, int ilvl) {
        return "<w:numPr>" + Val("ilvl", std::to_string(ilvl)) + Val("numId", id) + "</w:numPr>";
    };
    auto listStyle = [](const std::string& id) {
        return "<w:pPr><w:numPr>" + Val("numId", id) + "</w:numPr></w:pPr>";
    };
    // The definition 2 points to the style "Circle", which names list 4, which uses definition 2
    // again. The loader must not follow this for ever, and the paragraph "none" ends up without a
    // label.
    const auto document = ReadDocx({
        {"numbering",
         "<w:abstractNum w:abstractNumId='0'>" + level(0, "decimal", "%1", 0) +
             level(1, "lowerLetter", "%1.%2)", 1, Val("pStyle", "Sub")) +
             level(2, "bullet", "\xEF\x82\xB7", 1) + "</w:abstractNum><w:abstractNum w:abstractNumId='1'>" +
             Val("numStyleLink", "Linked") + "</w:abstractNum><w:abstractNum w:abstractNumId='2'>" +
             Val("numStyleLink", "Circle") + "</w:abstractNum>" + num("1", "0") +
             num("2", "0", "<w:lvlOverride w:ilvl='0'>" + Val("startOverride", "5") + "</w:lvlOverride>") +
             num("3", "1") + num("4", "2")},
        {"styles", Style("Sub", listStyle("1")) + Style("Linked", listStyle("1"), "numbering") +
                       Style("Circle", listStyle("4"), "numbering")},
        {"document", P("", item("1", 0)) + P("", item("1", 0)) + P("", item("1", 1)) +
                         P("", Val("pStyle", "Sub")) + P("", item("1", 2)) + P("", item("2", 0)) +
                         P("", item("2", 0)) + P("", item("3", 1)) + P("none", item("4", 0)) +
                         P("off", Val("pStyle", "Sub") + item("0", 0))},
    });
    // List 1 begins at 0 as its level says. The style "Sub" gives only the list, and the level
    // that names this style puts its paragraph on level 1. List 2 begins at 5 by its override.
    // List 3 shares the definition with both and goes on counting where they stopped, so its first
    // item below 6 is "6.a)".
    EXPECT_EQ(Outline(*document), "0\t|1\t|1.a)\t|1.b)\t|·\t|5\t|6\t|6.a)\t|none|off|");
    EXPECT_EQ(FormatOf(*document, 3).leftIndent, 1000);
    // List number 0 takes a paragraph out of the list that its style gives it, and the indent of
    // the level goes as well.
    EXPECT_EQ(FormatOf(*document, 9).leftIndent, 0);
    // The override marks the first item of list 2 as a new beginning. The second one only goes on
    // from it.
    EXPECT_TRUE(Paragraph(*document, 5).m_bRestartsNumbering &&
                !Paragraph(*document, 6).m_bRestartsNumbering);
    // The editor numbers anew from the definition.
    const int32_t counters[] = {1, 2};
    // The ids of bullets begin at 1 because 0 is no position in the list, hence the subtraction.
    // Level 1 with the counters 1 and 2 gives "1.b)".
    EXPECT_EQ(
        document->m_Numbering->getAt(Paragraph(*document, 3).m_nBulletId - 1)->buildLabel(1, counters).view(),
        u"1.b)");
}

// Only level 0 is defined, and items on level 1 use its format. They still have a counter of their
// own: "b" begins at 1 although "a" was 1 already, and "d" goes on with 2 on the level of "a" as
// if the items between were not there.
TEST(DocxText, DeeperItemsOfAListWithOneLevelCountForThemselves) {
    const auto item = [](const std::string& text, const std::string& level) {
        return P(text, "<w:numPr>" + Val("ilvl", level) + Val("numId", "1") + "</w:numPr>");
    };
    const auto document =
        ReadDocx({{"numbering", "<w:abstractNum w:abstractNumId='0'>" + Val("multiLevelType", "singleLevel") +
                                    "<w:lvl w:ilvl='0'>" + Val("start", "1") + Val("numFmt", "decimal") +
                                    Val("lvlText", "%1.") + "</w:lvl></w:abstractNum><w:num w:numId='1'>" +
                                    Val("abstractNumId", "0") + "</w:num>"},
                  {"document", item("a", "0") + item("b", "1") + item("c", "1") + item("d", "0")}});
    EXPECT_EQ(Outline(*document), "1.\ta|1.\tb|2.\tc|2.\td|");
}

// The first item is on level 1 and silently uses up the first number of level 0, so the next item
// there is 2. In the same way the item on level 2 uses up "a" on level 1, and the one behind it is
// "b".
TEST(DocxText, AnItemBeginsTheLevelsAboveIt) {
    std::string levels, items;
    // Each level shows only its own number, since its text is the percent sign with the level's
    // digit plus one. So a wrong counter on one level cannot hide behind the others.
    for (const auto& [ilvl, format] : {std::pair("0", "decimal"), {"1", "lowerLetter"}, {"2", "lowerRoman"}})
        levels += "<w:lvl w:ilvl='" + std::string(ilvl) + "'>" + Val("start", "1") + Val("numFmt", format) +
                  Val("lvlText", "%" + std::to_string(*ilvl - '0' + 1)) + "</w:lvl>";
    for (const char* ilvl : {"1", "1", "0", "2", "1", "0"})
        items += P("", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", "1") + "</w:numPr>");
    const auto document = ReadDocx(
        {{"numbering", "<w:abstractNum w:abstractNumId='0'>" + levels +
                           "</w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num>"},
         {"document", items}});
    EXPECT_EQ(Outline(*document), "a\t|b\t|2\t|i\t|b\t|3\t|");
}

TEST(DocxText, ListLevelsChooseTheirNumbersAndAfterWhichOthersTheyBeginAgain) {
    const auto level = [](int ilvl, const std::string& format, const std::string& text,
                          const std::string& more = "") {
        return "<w:lvl w:ilvl='" + std::to_string(ilvl) + "'>" + Val("start", "1") + Val("numFmt", format) +
               Val("lvlText", text) + more + "</w:lvl>";
    };
    std::string items;
    for (const char* ilvl : {"0", "1", "2", "1", "2", "0", "1", "2"})
        items += P("", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", "1") + "</w:numPr>");
    const auto document = ReadDocx(
        {{"numbering", "<w:abstractNum w:abstractNumId='0'>" + level(0, "upperRoman", "%1") +
                           level(1, "decimalZero", "%1.%2", "<w:isLgl/>" + Val("lvlRestart", "0")) +
                           level(2, "lowerLetter", "%3", Val("lvlRestart", "1")) +
                           "</w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num>"},
         {"document", items}});
    EXPECT_EQ(Outline(*document), "I\t|1.01\t|a\t|1.02\t|b\t|II\t|2.03\t|a\t|");
}

// The labels mix words, numbers of higher levels in their own formats and a level without any
// number. Level 2 begins at 27, which is "aa" in letters, and level 3 repeats that together with
// the Roman number of the top level.
TEST(DocxText, LabelsThatAreNotThoseOfTheLevelsAboveStayWhenTheEditorCountsAgain) {
    std::string levels, items;
    // The start of level 2 is chosen by comparing the text of its digit through a string_view,
    // since comparing two char pointers would compare addresses. The level whose text begins with
    // 'S' gets w:isLgl, which is why "Section 1.01" has a digit where "Article I." has a Roman
    // number.
    for (const auto& [ilvl, format, text] : {std::tuple("0", "upperRoman", "Article %1."),
                                             {"1", "decimalZero", "Section %1.%2"},
                                             {"2", "lowerLetter", "(%3)"},
                                             {"3", "decimal", "%3/%4 of %1"},
                                             {"4", "decimal", "Annex"}})
        levels += "<w:lvl w:ilvl='" + std::string(ilvl) + "'>" +
                  Val("start", ilvl == std::string_view("2") ? "27" : "1") + Val("numFmt", format) +
                  (text[0] == 'S' ? "<w:isLgl/>" : "") + Val("lvlText", text) + "</w:lvl>";
    for (const char* ilvl : {"0", "1", "2", "3", "0", "1", "1", "4"})
        items += P("x", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", "1") + "</w:numPr>");
    const auto document = ReadDocx(
        {{"numbering", "<w:abstractNum w:abstractNumId='0'>" + levels +
                           "</w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num>"},
         {"document", items}});
    // The outline is kept so that it can be compared twice: with the expected labels, and with
    // what is left after the editor has counted.
    const std::string outline = Outline(*document);
    EXPECT_EQ(outline,
              "Article I.\tx|Section 1.01\tx|(aa)\tx|aa/1 of I\tx|Article II.\tx|Section 2.01\tx|"
              "Section 2.02\tx|Annex\tx|");
    finishLoading(*document);
    // The range goes from the first to the last of the eight paragraphs. Counting again must give
    // the labels that were read, even those that are not simply made of the numbers above them.
    renumberLabels(*document, {{&Paragraph(*document, 0), 0}, {&Paragraph(*document, 7), 0}});
    EXPECT_EQ(Outline(*document), outline);
}

// For text from right to left the font is taken from w:cs, which is Arial here. The bullet must
// not follow that rule, because its code means a bullet only in the symbol font. The first
// character of the line is the label, so its look is the one to check.
TEST(DocxText, ABulletIsTheSameSignBeforeTextFromRightToLeft) {
    const auto document =
        ReadDocx({{"numbering",
                   "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + Val("numFmt", "bullet") +
                       Val("lvlText", "\uF0B7") +
                       "<w:rPr><w:rFonts w:ascii='Symbol' w:hAnsi='Symbol'/></w:rPr></w:lvl></w:abstractNum>"
                       "<w:num w:numId='1'>" +
                       Val("abstractNumId", "0") + "</w:num>"},
                  {"document", P("x", "<w:numPr>" + Val("numId", "1") +
                                          "</w:numPr><w:bidi/><w:rPr><w:rFonts w:cs='Arial'/>"
                                          "<w:rtl/></w:rPr>")}});
    const CCharAttr& look = document->getCharAttr(*getFirstLine(*document)->getFirstChar());
    EXPECT_EQ(document->m_FontTable->getFont(look.fontIdLatin)->faceName.view(), u"Symbol");
}

// Two lists have the same texts and the same looks, bold on level 0 and italic on level 1. Their
// items are mixed, so counting again has to tell the lists apart and has to see that the two
// levels of a list belong together in spite of their looks.
TEST(DocxText, NumbersStayWhenTheEditorCountsAgainThoughTheLevelsLookDifferent) {
    const auto level = [](const std::string& ilvl, const std::string& text, const std::string& look) {
        return "<w:lvl w:ilvl='" + ilvl + "'>" + Val("start", "1") + Val("numFmt", "decimal") +
               Val("lvlText", text) + "<w:rPr>" + look + "</w:rPr></w:lvl>";
    };
    const auto item = [](const std::string& ilvl, const std::string& list) {
        return P("x", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", list) + "</w:numPr>");
    };
    const auto list = [&](const std::string& id) {
        return "<w:abstractNum w:abstractNumId='" + id + "'>" + level("0", "%1.", "<w:b/>") +
               level("1", "%1.%2", "<w:i/>") + "</w:abstractNum>";
    };
    const auto document =
        ReadDocx({{"numbering", list("0") + list("1") + "<w:num w:numId='1'>" + Val("abstractNumId", "0") +
                                    "</w:num><w:num w:numId='2'>" + Val("abstractNumId", "1") + "</w:num>"},
                  {"document", item("0", "1") + item("1", "1") + item("0", "2") + item("0", "1") +
                                   item("1", "1") + item("0", "2")}});
    const std::string outline = Outline(*document);
    // Each list has its own numbers: the third item is the first of list 2, and the fourth goes on
    // with list 1.
    EXPECT_EQ(outline, "1.\tx|1.1\tx|1.\tx|2.\tx|2.1\tx|2.\tx|");
    finishLoading(*document);
    // The first and the last paragraph belong to different lists, so the range covers both.
    renumberLabels(*document, {{&Paragraph(*document, 0), 0}, {&Paragraph(*document, 5), 0}});
    EXPECT_EQ(Outline(*document), outline);
}

// A comment is kept like a link whose target is its text. The range of comment 1 goes on into the
// next paragraph, so its closing bracket stands behind the bar. Comment 2 has a reference but no
// range and becomes an empty pair of brackets.
TEST(DocxText, LinksAndCommentsKeepWhatTheyLeadTo) {
    const auto document = ReadDocx({
        {"hyperlink", "https://example.org/password/reset"},
        {"comments", "<w:comment w:id='1'>" + P(R("two ") + R("runs")) + P("more") +
                         "</w:comment><w:comment w:id='2'>" + P("point") + "</w:comment>"},
        {"document",
         P("<w:hyperlink r:id='hyperlink'>" + R("link") + "</w:hyperlink><w:commentRangeStart w:id='1'/>" +
           R("range")) +
             P("<w:commentRangeEnd w:id='1'/><w:r><w:commentReference "
               "w:id='1'/><w:commentReference w:id='2'/></w:r>") +
             P(Field("HYPERLINK &quot;http://a.example/&quot; \\l &quot;b&quot;", "field") + R(" end"))},
    });
    EXPECT_EQ(Outline(*document), "<link><range|><>|<field> end|");
    std::vector<std::pair<LinkType, std::string>> targets;
    for (const auto& field : *document->m_FieldList) {
        // The cast is unchecked. It holds here because the document has nothing but links and
        // comments in its list of fields.
        const auto& link = static_cast<const CHyperlink&>(*field);
        targets.emplace_back(link.m_nLinkType, Utf16ToUtf8(link.m_strTarget));
    }
    // The runs of a comment are put together without a break and its paragraphs with a line feed.
    // The \l switch of the field names a place in the target, which is appended behind a #.
    EXPECT_EQ(targets, (decltype(targets){{LinkType::web, "https://example.org/password/reset"},
                                          {LinkType::memo, "two runs\nmore"},
                                          {LinkType::memo, "point"},
                                          {LinkType::web, "http://a.example/#b"}}));
}

// The result of the field contains bars, at which the text is later cut into paragraphs. A link
// cannot reach over the end of a paragraph, so it is closed there and opened again in the next
// one.
TEST(DocxText, ALinkByFieldGoesOnOverParagraphsButNeedsAPlainAddress) {
    const std::string link = Field("HYPERLINK &quot;http://a.example/&quot;", "a|b|c"),
                      joint = "</w:t></w:r>";
    // Replaces each bar by the end of one paragraph and the beginning of the next. The replacement
    // contains no bar, so the loop ends. The text is taken by value because it is changed here.
    const auto paragraphs = [&](std::string text) {
        for (size_t at; (at = text.find('|')) != text.npos;)
            text.replace(at, 1, joint + "</w:p><w:p><w:r><w:t>");
        return P(text + R("d"));
    };
    EXPECT_EQ(Outline(*ReadDocx({{"document", paragraphs(link)}})), "<a>|<b>|<c>d|");
    // Cuts off the last run, which is the end mark, so that the link is never closed.
    const std::string unended = link.substr(0, link.rfind("<w:r>"));
    // An unended link takes in the "d" behind it and is still open in the next paragraph. There
    // the second link closes it, which leaves the empty pair of brackets, and then goes on over
    // "e", as it has no end either.
    EXPECT_EQ(
        Outline(*ReadDocx({{"document", paragraphs(unended) +
                                            P(link.substr(0, link.find('|')) + "</w:t></w:r>") + P("e")}})),
        "<a>|<b>|<cd>|<><a>|<e>|");
    // Closes the run of the instruction, puts a whole field in its place and opens a new run. The
    // address is then partly the result of another field. Such a link is given up, and its text
    // stays without the "7" of the inner field.
    const std::string inner = "</w:instrText></w:r>" + Field("MERGEFIELD id", "7") + "<w:r><w:instrText>";
    EXPECT_EQ(Outline(*ReadDocx({{"document", P(Field("HYPERLINK http://a.example/" + inner, "text"))}})),
              "text|");
}

// The second comment begins inside the first and ends after it. The marks stay where the file has
// them, so the brackets in the outline cross and are not nested.
TEST(DocxText, CommentsMayOverlapAndGoOnBehindATable) {
    const auto mark = [](const char* element, const char* id) {
        return std::string("<w:") + element + " w:id='" + id + "'/>";
    };
    const std::string comments =
        "<w:comment w:id='1'>" + P("one") + "</w:comment><w:comment w:id='2'>" + P("two") + "</w:comment>";
    const std::string start = mark("commentRangeStart", "1"), next = mark("commentRangeStart", "2"),
                      end = mark("commentRangeEnd", "1"), last = mark("commentRangeEnd", "2");
    const auto overlapping = ReadDocx(
        {{"comments", comments},
         {"document", P(start + R("a") + next + R("b")) + P(R("c") + end + R("d") + last + R("e"))}});
    EXPECT_EQ(Outline(*overlapping), "<a<b|c>d>e|");
    const auto around = ReadDocx({{"comments", comments},
                                  {"document", P(start + R("a")) + "<w:tbl><w:tr><w:tc>" + P("b") +
                                                   "</w:tc></w:tr></w:tbl>" + P(end + R("c"))}});
    const CFrame& table = *BodyFrames(*around).front();
    // The comment began before the table, and the text of the cell is a separate flow. It
    // therefore needs a mark of its own at its beginning to be covered as well.
    EXPECT_TRUE(IsMemoMark(*table.getTable()->getCellFrames().front()->getFirstLine()->getFirstChar()));
    // The comment ends before "c", so no mark may be left at the very end of the text.
    EXPECT_FALSE(IsMemoMark(*getLastLine(*around)->getLastChar()));
}

// The target begins with _Toc, as the links in a table of contents do. Such an entry stays a link
// but loses the underline, even when the run itself asks for it.
TEST(DocxText, AnEntryOfTheContentsKeepsItsLinkButNotALinksLook) {
    const auto document = ReadDocx(
        {{"document", P("<w:hyperlink w:anchor='_Toc1'>" + R("a", Val("u", "single")) + "</w:hyperlink>")}});
    EXPECT_EQ(Outline(*document), "<a>|");
    // The character at index 0 is the mark that opens the link, so the letter is at index 1.
    const CTextChar& letter = *Paragraph(*document, 0).m_Chars.getAt(1);
    EXPECT_TRUE(letter.getKind() != CharKind::field && document->getCharAttr(letter).effects == 0);

    // The second half separates what the link's style says from what the run says. Colour and
    // underline come from "Link" and are dropped, so the green of the paragraph's style shows
    // through.
    const std::string styles =
        Style("Entry", "<w:rPr>" + Val("color", "008000") + "</w:rPr>") +
        Style("Link", "<w:rPr>" + Val("color", "0000FF") + Val("u", "single") + "</w:rPr>", "character");
    const auto entry = [](const std::string& props) {
        return P("<w:hyperlink w:anchor='_Toc1'>" + R("a", Val("rStyle", "Link") + props) + "</w:hyperlink>",
                 Val("pStyle", "Entry"));
    };
    const auto styled =
        ReadDocx({{"styles", styles}, {"document", entry("<w:i/>") + entry(Val("color", "FF0000"))}});
    const auto lookOf = [&](int index) {
        const CCharAttr& own = styled->getCharAttr(*Paragraph(*styled, index).m_Chars.getAt(1));
        return std::pair(own.effects, own.textColor);
    };
    // The italics are the run's own and stay.
    EXPECT_EQ(lookOf(0), std::pair(uint16_t{kItalic}, 0x008000u));
    // The red is the run's own too. It reads 0x0000FF here because red is the lowest byte. The
    // blue of the style would be 0xFF0000.
    EXPECT_EQ(lookOf(1), std::pair(uint16_t{0}, 0x0000FFu));
}

// The field has no result, so there is no run from which the page number could take its look. It
// must use the defaults of 40 half-points and not the loader's own size.
TEST(DocxText, APageNumberWithoutTextLooksLikeItsParagraph) {
    const auto document = ReadDocx(
        {{"styles", "<w:docDefaults><w:rPrDefault><w:rPr>" + Val("sz", "40") +
                        "</w:rPr></w:rPrDefault></w:docDefaults>"},
         {"header1", P("<w:fldSimple w:instr='PAGE'/>")},
         {"document", P("a") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"}});
    // The header hangs on the section of the paragraph, so any paragraph of that section leads to
    // it.
    const CFrame& header = *Paragraph(*document, 0).m_pSection->furniture->headers.normal;
    EXPECT_EQ(document->getCharAttr(*header.getFirstLine()->getChar(0)).size, 400);
}

// Neither field has an end mark, and formally all that follows would belong to its result. Only
// the old number "1" may be replaced by the page number. The words behind it stay.
TEST(DocxText, PageNumbersWithoutAnEndLeaveTheTextBehindThem) {
    const auto open = [](const std::string& instruction) {
        return "<w:r><w:fldChar w:fldCharType='begin'/><w:instrText>" + instruction +
               "</w:instrText><w:fldChar w:fldCharType='separate'/></w:r>" + R("1");
    };
    const auto document = ReadDocx(
        {{"header1", P(R("page ") + open("PAGE") + R(" of ") + open("NUMPAGES") + R(" in all"))},
         {"document", P("a") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"}});
    const CFrame& header = *Paragraph(*document, 0).m_pSection->furniture->headers.normal;
    EXPECT_EQ(Outline(*document, header), "page # of # in all|");
}

// Its frame has room for more digits.
TEST(DocxText, AFramedPageNumberStandsWhereItsFrameEnds) {
    for (const auto& [side, align] : {std::pair("left", ParaAlign::left), {"right", ParaAlign::right}}) {
        const auto document = ReadDocx(
            {{"header1", P("<w:fldSimple w:instr='PAGE'>" + R("1") + "</w:fldSimple>",
                           std::string("<w:framePr w:hAnchor='margin' w:xAlign='") + side + "'/>") +
                             P("a")},
             {"document",
              P("b") + "<w:sectPr><w:headerReference w:type='default' r:id='header1'/></w:sectPr>"}});
        const CFrame& header = *Paragraph(*document, 0).m_pSection->furniture->headers.normal;
        // The first character of the header is the anchor of the frame, and the number is in the
        // first line inside that frame.
        const CLine& number =
            *header.getFirstLine()->getChar(0)->getAnchoredFrame(document.get())->getFirstLine();
        EXPECT_EQ(document->m_ParaAttrPool.get(number.m_nParaAttr).align, align);
    }
}

// A paragraph's frame is that of its style but for what it says itself.
TEST(DocxText, AFrameIsMadeOfThatOfTheStyleAndThatOfTheParagraph) {
    const auto document =
        ReadDocx({{"styles", Style("Box",
                                   "<w:pPr><w:framePr w:w='3000' w:h='500' w:hAnchor='page' "
                                   "w:xAlign='center'/></w:pPr>")},
                  {"document", P("a", Val("pStyle", "Box") + "<w:framePr w:h='900' w:x='700'/>") + P("b")}});
    const CFrame& frame = *BodyFrames(*document).front();
    EXPECT_EQ(std::tuple(frame.getWidth(), frame.getHeight(), frame.m_nPosX, frame.m_nHorzRelative),
              std::tuple(3000, 900, 700, HorzRelative::page));
}

// Word processors show a background on pages only when the settings say so.
TEST(DocxText, AutomaticTextIsWhiteOnDarkPagesThatAreShownSo) {
    const auto read = [](const char* settings) {
        const auto document =
            ReadDocx({{"settings", settings},
                      {"document", "</w:body><w:background w:color='202020'/><w:body>" + P("a")}});
        return std::pair(document->m_nBackgroundColor,
                         document->getCharAttr(*getFirstLine(*document)->getFirstChar()).textColor);
    };
    EXPECT_EQ(read("<w:displayBackgroundShape/>"), std::pair(0x202020, 0xFFFFFFu));
    // Without the setting there is no background, which is -1, and automatic text stays black.
    EXPECT_EQ(read(""), std::pair(-1, 0u));
}

// Kind and enforcement are two attributes. A missing enforcement counts as none, so only the
// explicit 1 makes the document read-only.
TEST(DocxText, AProtectionThatIsNotEnforcedLeavesItEditable) {
    const auto isReadOnly = [](const std::string& enforcement) {
        return ReadDocx({{"settings", "<w:documentProtection w:edit='readOnly'" + enforcement + "/>"},
                         {"document", P("a")}})
            ->m_bReadOnly;
    };
    EXPECT_TRUE(isReadOnly(" w:enforcement='1'"));
    EXPECT_FALSE(isReadOnly(" w:enforcement='0'"));
    EXPECT_FALSE(isReadOnly("")) << "as other programs leave it out";
}

// Numbers follow the order of the references, not the ids and not the order of the notes in their
// part. The note 9 is referred to twice and is written out twice, as 1 and 4. The id 77 has no
// note and gets an empty one, so that the numbers behind it still fit. The note 10 has no
// reference and is left out.
TEST(DocxText, NotesAreNumberedByTheirReferences) {
    auto note = [](const std::string& id, const std::string& content) {
        return "<w:endnote w:id='" + id + "'>" + P(content) + "</w:endnote>";
    };
    auto reference = [](const std::string& id) {
        return "<w:r><w:endnoteReference w:id='" + id + "'/></w:r>";
    };
    const auto document = ReadDocx({
        {"endnotes",
         note("3", "<w:r><w:endnoteRef/></w:r>" + R("early")) + note("9", "late") + note("10", "unused")},
        {"document", P(reference("9") + reference("3") + reference("77") + reference("9"))},
    });
    EXPECT_EQ(Outline(*document), "^1^2^3^4|^1late|^2early|^3|^4late|");
    // Paragraph 2 is the one with "early", which is the second reference though it is the first
    // note in the file. Its own w:endnoteRef adds no second number.
    EXPECT_EQ(Paragraph(*document, 2).m_nNoteId, 2);
}

// The empty paragraph that only carries the first section's properties disappears from the text.
// The section in the cell is ignored, since a table cannot contain the end of one.
TEST(DocxText, SectionsBeginAtTheirFirstLineAndInheritHeaders) {
    auto section = [](const std::string& content) { return "<w:sectPr>" + content + "</w:sectPr>"; };
    const auto document = ReadDocx({
        {"header1", P(R("page ") + Field(" Page \\* MERGEFORMAT", "1"))},
        {"header2", P("title")},
        {"document",
         P("one") +
             P("",
               section("<w:headerReference w:type='default' r:id='header1'/><w:pgSz w:w='9000' w:h='5000'/>"
                       "<w:pgMar w:left='9000' w:right='9000'/><w:docGrid w:type='lines'/>")) +
             "<w:tbl><w:tr><w:tc>" + P("cell", section("")) + "</w:tc></w:tr></w:tbl>" + P("two") +
             section("<w:headerReference w:type='first' r:id='header2'/><w:titlePg/><w:cols w:num='2' "
                     "w:space='720'/>" +
                     Val("type", "continuous") + "<w:pgNumType w:start='4'/>")},
    });
    EXPECT_EQ(Outline(*document), "one|{[cell|]}|two|");
    const CSectionBreak &first = *Paragraph(*document, 0).m_pSection,
                        &second = *Paragraph(*document, 1).m_pSection;
    // The page is wider than high and so counts as landscape. Each margin alone is as wide as the
    // page, so both have to be cut until some room for text is left.
    EXPECT_TRUE(first.pageSize.landscape && first.marginLeft + first.marginRight < 9000 &&
                first.gridType == 0);
    // This section names no page size and gets an A4 page with a text width of 9026. Without the
    // gap of 720 two columns of 4153 remain.
    EXPECT_EQ(std::tuple(second.kind, second.columnWidths[1], second.firstPageNumber),
              std::tuple(BreakKind::continuous, 4153, 4));
    // The second section gives only a header for its first page. The normal one is inherited from
    // the section before, with the field turned into a page number although its name is written
    // "Page" and has a switch behind it.
    EXPECT_EQ(Outline(*document, *second.furniture->headers.normal), "page #|");
    EXPECT_EQ(Outline(*document, *second.furniture->headers.first), "title|");
}

}  // namespace
}  // namespace kx
