/*
 * Tests the writing of binary DOC files, mostly by a round trip: small DOCX packages are put
 * together from strings of XML, opened, written as DOC and read back, and the result is compared
 * with what the XML asked for. Where the reader would hide a difference, such as the order of
 * modifiers or the end of a run, tests look into the written file through doc::DocFile instead.
 * Writing takes the document over, so values for a later comparison have to be copied out of it
 * first. Lengths in the model are twentieths of a point, 1440 to the inch.
 */
#include <gtest/gtest.h>

#include "engine/common/stream/file.h"
#include "engine/common/text/utf8.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/encode_props.h"
#include "engine/office/storage/compound_file.h"
#include "engine/office/word/aligned_frames.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/drawing/picture_data.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/drawing/preset_shape.h"
#include "engine/xwp/export/background.h"
#include "engine/xwp/export/picture_export.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/page/page_commands.h"
#include "engine/xwp/page/page_make.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "tests/doc/doc_document.h"
#include "tests/doc/strict_walker.h"
#include "tests/docx/outline.h"
#include "tests/note/note_document.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// A document from disk rather than one built from parts. The test that replaces a file works on a
// copy in its own folder, so this one stays as it is for the other test.
constexpr char kLetter[] = KX_TEST_DATA "/doc/letter.doc";

// Takes the document over: the caller's pointer is empty afterwards, and so are references into
// the old document. The structure of the file is checked before it is read, so that a damaged file
// is reported as such and not just as a difference in content.
std::unique_ptr<CWpDocument> SavedAndRead(std::unique_ptr<CWpDocument> document) {
    const std::shared_ptr<CStream> file = WriteDoc(std::move(document));
    ExpectSoundDocFile(file);
    return ReadDoc(file);
}

// Saves the package directly after opening it. Tests that measure or change the source before the
// save load its pages themselves and use the overload above.
std::unique_ptr<CWpDocument> SavedAndRead(const DocxParts& parts) {
    return SavedAndRead(OpenDocx(BuildDocx(parts)));
}

// The properties go into w:tcPr, which has to stand in front of the content. The content must be
// whole paragraphs or tables, since a cell holds no bare runs.
std::string Cell(const std::string& content, const std::string& props = "") {
    return "<w:tc><w:tcPr>" + props + "</w:tcPr>" + content + "</w:tc>";
}
// Makes a table of a single row; several cells are passed as one string, one behind the other.
std::string Table(const std::string& cells) { return "<w:tbl><w:tr>" + cells + "</w:tr></w:tbl>"; }
// With the default style the box floats; with an empty one it stands in the line like a character.
// The size is appended directly to the style, so a style that is not empty has to end with a
// semicolon.
std::string Box(const std::string& content, const std::string& style = "position:absolute;") {
    return "<w:r><w:pict><v:rect style='" + style + "width:90pt;height:60pt'><v:textbox>" + content +
           "</v:textbox></v:rect></w:pict></w:r>";
}
// Calls itself once per repetition, so the depth equals the count (1100 at most here). A negative
// count would never reach the end at 0.
std::string Repeated(const std::string& text, int count) {
    return count == 0 ? "" : text + Repeated(text, count - 1);
}

// Two neighbouring paragraphs with equal w:framePr make one frame, hence a single frame with the
// text of both. The rule atLeast must come back as a least height of 1500 together with growth; as
// a fixed height it would cut off longer text.
TEST(DocWriter, AFrameThatIsHigherThanItsTextStillGrowsWithIt) {
    const std::string frame =
        "<w:framePr w:w='2000' w:h='1500' w:hRule='atLeast' w:vAnchor='text' w:hAnchor='page' w:x='1000' "
        "w:y='300'/>";
    const auto document =
        SavedAndRead({{"document", P("before") + P("a", frame) + P("b", frame) + P("text") + P("end")}});
    const std::vector<CFrame*> frames = BodyFrames(*document);
    ASSERT_EQ(frames.size(), 1u) << Outline(*document);
    EXPECT_EQ(frames[0]->m_pShapeAttr->m_nLeastHeight, 1500);
    EXPECT_EQ(frames[0]->m_Fit.rule, Autofit::growFrame);
    EXPECT_EQ(frames[0]->getWidth(), 2000);
    EXPECT_EQ(getWholeText(*frames[0]).getText(), u"a\nb\n") << Outline(*document);
}

// Saves twice, the second time from the file that the first save wrote. A value that shifts a
// little with each save, or is lost only when the input is our own output, shows up in the second
// pass.
TEST(DocWriter, ALetterStaysTheSameFromSaveToSave) {
    auto document = ReadDoc(std::make_shared<CFile>(kLetter, FileMode::read));
    const std::string outline = Outline(*document);
    // These are copies, not references into the document, because the document is released before
    // the comparisons.
    const CParaAttr item = FormatOf(*document, 4);
    const CCharAttr price = document->getCharAttr(*Paragraph(*document, 1).getChar(6));
    const size_t pictureSize = AsPictureFrame(BodyFrames(*document)[0])->getEncodedData().size();
    document.reset();
    document = OpenDoc(std::make_shared<CFile>(kLetter, FileMode::read));
    for (int save = 0; save < 2; ++save) {
        const std::shared_ptr<CStream> file = WriteDoc(std::move(document));
        ExpectSoundDocFile(file);
        // The name begins with the character 5, as the names of property set streams do in
        // compound files. The octal escape ends before the S, which is no octal digit.
        EXPECT_TRUE(CompoundFile(file).openStream(u"\5SummaryInformation"));
        document = ReadDoc(file);
        EXPECT_EQ(Outline(*document), outline);
        EXPECT_EQ(FormatOf(*document, 4), item);
        EXPECT_EQ(document->getCharAttr(*Paragraph(*document, 1).getChar(6)), price);
        const std::vector<CFrame*> frames = BodyFrames(*document);
        // Position and wrapping do not appear in the outline and are compared on their own: 8640
        // is six inches and 1440 one inch.
        EXPECT_EQ(std::tuple(frames[0]->m_nPosX, frames[0]->m_nPosY, frames[0]->m_nWrapMode),
                  std::tuple(8640, 1440, WrapMode::square));
        // Both frames are held against the size taken from frame 0 of the source, so the two
        // pictures have to be equally large there, too.
        for (CFrame* frame : {frames[0], frames[3]})
            EXPECT_EQ(AsPictureFrame(frame)->getEncodedData().size(), pictureSize);
        // The document that was read serves the comparisons only. The next pass starts from the
        // stream just written, opened anew, as WriteDoc has used up the former document.
        document.reset();
        document = OpenDoc(file);
    }
}

// In an outline "|" ends a paragraph, braces enclose a frame and brackets a cell. A table stands
// in a line of its own, so a table with the text "last" at the end of the document gives
// "{[last|]}|", followed by "|" for the paragraph that has to come behind it.
TEST(DocWriter, WhatTheFormatHasNoPlaceForKeepsItsText) {
    const std::string pageBreak = "<w:r><w:br w:type='page'/></w:r>";
    // A row of a DOC file has room for 63 cells, and the fifth case has 70. A text box cannot hold
    // another one there: a floating inner box moves to the paragraph that the outer one hangs in
    // ("a{inner|}"), while one in the line dissolves into a paragraph in front of "outer". A
    // paragraph with just a page break gives two empty ones, so two of them give "||||"; in front
    // of a table there is one less.
    const std::pair<std::string, std::string> cases[] = {
        {"", "|"},
        {Table(Cell(P("last"))), "{[last|]}||"},
        {P(pageBreak) + Table(Cell(Table(Cell(P("in"))))) + P("a"), "|{[{[in|]}||]}|a|"},
        {P(pageBreak) + P(pageBreak) + P("a"), "||||a|"},
        {Table(Repeated(Cell(P("c"), "<w:shd w:fill='123456'/>"), 70)) + P("a"),
         "{[" + Repeated("c|", 70) + "]}|a|"},
        {P(Box(P(R("outer") + Box(P("inner"))) + Table(Cell(P("cell")))) + R("a")),
         "{outer|{[cell|]}||}a{inner|}|"},
        {P(Box(P(R("outer") + Box(P("in line"), "")))), "{in line|outer|}|"},
        {P(R("a") + Box(P("in line"), "") + R("b")), "a{in line|}b|"},
        {P(R("Small", "<w:smallCaps/>") + R("\xC2\x86") + "<w:r><w:softHyphen/></w:r>"),
         "Small\xC2\x86\xC2\xAD|"}};
    for (const auto& [body, outline] : cases)
        EXPECT_EQ(Outline(*SavedAndRead({{"document", body}})), outline);
}

// Covers numbers that count on, start over below a new parent, refer to a higher level and begin
// at another value, in two lists that share one definition. The header has an item of list 1 as
// well, which must not move the numbers of the text.
TEST(DocWriter, ListsCountAsTheyDid) {
    // Levels count from 0, but the places in the label from 1: "%1-%3" on level 2 joins the number
    // of level 0 with its own, which gives "II-a" below "Art. II".
    const auto level = [](int ilvl, const std::string& format, const std::string& text) {
        return "<w:lvl w:ilvl='" + std::to_string(ilvl) + "'>" + Val("start", "1") + Val("numFmt", format) +
               Val("lvlText", text) + "</w:lvl>";
    };
    const auto item = [](const char* list, const char* ilvl) {
        return P("x", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", list) + "</w:numPr>");
    };
    // The text behind it is in its line.
    const std::string heading =
        P("heading", "<w:numPr>" + Val("numId", "2") + "</w:numPr><w:rPr><w:vanish/></w:rPr>");
    // List 2 uses the levels of list 1 but starts its top level at 9. Its first item is therefore
    // "Art. IX", although list 1 has reached only "Art. II" by then.
    const std::string numbering = "<w:abstractNum w:abstractNumId='0'>" + level(0, "upperRoman", "Art. %1") +
                                  level(1, "decimal", "(%2)") + level(2, "lowerLetter", "%1-%3") +
                                  level(3, "bullet", "•") + "</w:abstractNum><w:num w:numId='1'>" +
                                  Val("abstractNumId", "0") + "</w:num><w:num w:numId='2'>" +
                                  Val("abstractNumId", "0") + "<w:lvlOverride w:ilvl='0'>" +
                                  Val("startOverride", "9") + "</w:lvlOverride></w:num>";
    const auto document =
        SavedAndRead({{"numbering", numbering},
                      {"document", item("1", "0") + item("1", "1") + item("1", "1") + item("1", "3") +
                                       item("1", "0") + item("1", "1") + item("1", "2") + item("2", "0") +
                                       item("2", "0") + heading + P(" text") + item("2", "0") +
                                       "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
                      {"header1", item("1", "0")}});
    EXPECT_EQ(Outline(*document),
              "Art. I\tx|(1)\tx|(2)\tx|•\tx|Art. II\tx|(1)\tx|II-a\tx|Art. IX\tx|Art. X\tx|"
              "Art. XI\theading text|Art. XII\tx|");
    // The outline would look the same if the labels had become ordinary text. An id other than 0
    // shows that these paragraphs still belong to a list and go on counting when they are edited.
    for (int index : {0, 2, 3, 5, 7, 8}) EXPECT_NE(Paragraph(*document, index).m_nBulletId, 0) << index;
}

// The label ends with a space of its own and has nothing set behind it. A separator added by the
// writer or the reader would show as a second space or a tab between "1." and "x".
TEST(DocWriter, ASpaceThatIsPartOfALabelStaysTheOnlyOne) {
    const std::string numbering =
        "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" + Val("start", "1") +
        Val("numFmt", "decimal") + Val("suff", "nothing") + Val("lvlText", "Section %1. ") +
        "</w:lvl></w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") + "</w:num>";
    const std::string item = P("x", "<w:numPr>" + Val("ilvl", "0") + Val("numId", "1") + "</w:numPr>");
    EXPECT_EQ(Outline(*SavedAndRead({{"numbering", numbering}, {"document", item + item}})),
              "Section 1. x|Section 2. x|");
}

// The two lists differ in nothing but the font of their bullet. If lists were matched by the text
// of the label alone, the second would take over the first one's font, and "-" looks different in
// Symbol.
TEST(DocWriter, ListsWithOneBulletInTwoFontsStayApart) {
    std::string levels, lists, text;
    for (const char* const font : {"Arial", "Symbol"}) {
        // The text is empty in the first pass only, so Arial gets the id 1 and Symbol the id 2.
        const std::string id = std::to_string(text.empty() ? 1 : 2);
        levels += "<w:abstractNum w:abstractNumId='" + id + "'><w:lvl w:ilvl='0'>" + Val("numFmt", "bullet") +
                  Val("lvlText", "-") + "<w:rPr><w:rFonts w:ascii='" + font + "' w:hAnsi='" + font +
                  "'/></w:rPr></w:lvl></w:abstractNum>";
        lists += "<w:num w:numId='" + id + "'>" + Val("abstractNumId", id) + "</w:num>";
        text += P("x", "<w:numPr>" + Val("ilvl", "0") + Val("numId", id) + "</w:numPr>");
    }
    // The text is used twice, which makes the lists take turns: 1, 2, 1, 2. Paragraphs with an
    // even index are thus in Arial, and the later ones show that a list is also found again after
    // the other one.
    const auto document = SavedAndRead({{"numbering", levels + lists}, {"document", text + text}});
    for (const int index : {0, 1, 2, 3}) {
        // The label stands at the front of its paragraph as generated characters, so the first
        // character carries the font of the bullet and not that of "x".
        const CCharAttr& label = document->getCharAttr(*Paragraph(*document, index).getFirstChar());
        EXPECT_EQ(document->m_FontTable->getFont(label.fontIdLatin)->faceName,
                  index % 2 == 0 ? "Arial" : "Symbol");
    }
}

// The line break leaves a last line that holds nothing but the paragraph mark, whose size then
// decides its height. The bullet has 60 half points, that is 600 here; if the mark took on that
// size for the sake of the label, the empty line would grow.
TEST(DocWriter, ALineOfAnItemWithoutTextIsAsHighAsBefore) {
    const std::string level = "<w:lvl w:ilvl='0'>" + Val("numFmt", "bullet") + Val("lvlText", "-") +
                              "<w:rPr><w:sz w:val='60'/></w:rPr></w:lvl>";
    const std::string list = "<w:numPr>" + Val("ilvl", "0") + Val("numId", "1") + "</w:numPr>";
    const auto document = SavedAndRead(
        {{"numbering", "<w:abstractNum w:abstractNumId='1'>" + level + "</w:abstractNum><w:num w:numId='1'>" +
                           Val("abstractNumId", "1") + "</w:num>"},
         {"document", P(R("x") + "<w:r><w:br/></w:r>", list)}});
    const CLine& item = Paragraph(*document, 0);
    const CTextChar& end = *item.getLastChar();
    EXPECT_EQ(document->getCharAttr(*item.getFirstChar()).size, 600);
    // Counted from behind there are the mark, the line break and the "x", so the character at
    // count - 3 is the "x".
    EXPECT_EQ(document->getCharAttr(end).size,
              document->getCharAttr(*item.getChar(item.getCharCount() - 3)).size);
}

// A line between paragraphs appears only where neighbours have the same borders, so both get the
// same box. It has to come back as a side of its own beside the top line and must not turn into a
// bottom or a second top line.
TEST(DocWriter, TheLineBetweenTheParagraphsOfABoxStays) {
    const std::string line = " w:val='single' w:sz='8' w:color='FF0000'/>",
                      box = "<w:pBdr><w:top" + line + "<w:between" + line + "</w:pBdr>";
    const auto saved = SavedAndRead(DocxParts{{"document", P("a", box) + P("b", box)}});
    EXPECT_EQ(FormatOf(*saved, 0).borderSides, kBorderTop | kBorderBetweenParagraphs);
}

// A break in front of its text would show the line on the page before, too.
TEST(DocWriter, AParagraphWithALineBeginsItsPageItselfAlsoWhereItEndsTheSection) {
    const std::string line = "<w:pBdr><w:bottom w:val='single' w:sz='8'/></w:pBdr>",
                      section = "<w:sectPr><w:type w:val='continuous'/></w:sectPr>";
    for (const std::string& end : {std::string(), section}) {
        const auto saved = SavedAndRead(DocxParts{
            {"document", P(R("a") + "<w:r><w:br w:type='page'/></w:r>") + P("b", line + end) + P("c")}});
        EXPECT_EQ(FormatOf(*saved, 0).borderSides, 0);
        EXPECT_EQ(FormatOf(*saved, 1).borderSides, kBorderBottom);
        EXPECT_TRUE(FormatOf(*saved, 1).pageBreakBefore);
    }
}

// Styles of text mostly turn bold over: in a heading they make it light.
TEST(DocWriter, TextSaysItselfWhetherItIsBoldWhenBothItsStylesDo) {
    CCharAttr bold;
    bold.effects = kBold;
    doc::PropertyBuffer look;
    doc::encodeCharProps(bold, look, bold, bold, CCharAttr());
    doc::Chp chp;
    doc::StyleSheet().applyCharacterModifiers(chp, look.data());
    EXPECT_TRUE(chp.fBold);
}

// Readers show black text without a colour of its own in white there.
TEST(DocWriter, BlackTextOnADarkGroundStaysBlack) {
    const auto document = SavedAndRead(
        {{"document",
          Table(Cell(P(R("a", Val("color", "000000")) + R("b")), "<w:shd w:fill='101010'/>")) + P("c")}});
    const CLine& text =
        *BodyFrames(*document).front()->getTable()->getFirstCell()->getFrame()->getFirstLine();
    EXPECT_EQ(std::pair(document->getCharAttr(*text.getChar(0)).textColor,
                        document->getCharAttr(*text.getChar(1)).textColor),
              std::pair(0u, 0xFFFFFFu));
}

// No item of level 0 comes before the first ones of level 1, yet their labels begin with its start
// value 12. That number counts as used from then on, so the first real item of level 0 is 13, and
// level 1 starts over below it with 13.1.
TEST(DocWriter, ItemsMayBeNumberedBelowNumbersThatNoItemHas) {
    const auto level = [](int ilvl, const std::string& start, const std::string& text) {
        return "<w:lvl w:ilvl='" + std::to_string(ilvl) + "'>" + Val("start", start) +
               Val("numFmt", "decimal") + Val("lvlText", text) + "</w:lvl>";
    };
    const auto item = [](const char* ilvl) {
        return P("x", "<w:numPr>" + Val("ilvl", ilvl) + Val("numId", "1") + "</w:numPr>");
    };
    const auto document = SavedAndRead(
        {{"numbering", "<w:abstractNum w:abstractNumId='0'>" + level(0, "12", "%1") + level(1, "1", "%1.%2") +
                           level(2, "1", "%1.%2.%3") + "</w:abstractNum><w:num w:numId='1'>" +
                           Val("abstractNumId", "0") + "</w:num>"},
         {"document", item("1") + item("1") + item("2") + item("0") + item("1")}});
    EXPECT_EQ(Outline(*document), "12.1\tx|12.2\tx|12.2.1\tx|13\tx|13.1\tx|");
    // All five must still be items of a list; labels written out as text would give the same
    // outline.
    for (int index = 0; index < 5; ++index) EXPECT_NE(Paragraph(*document, index).m_nBulletId, 0) << index;
}

// The second paragraph sets back what the style gives: no italics, no space behind it. Such values
// are zero, but they have to be written nevertheless, or the style would bring back the italics
// and the 200.
TEST(DocWriter, TheStandardStyleStaysWhatItIs) {
    const auto document = SavedAndRead(
        {{"styles", "<w:style w:type='paragraph' w:default='1' w:styleId='a'>" + Val("name", "Normal") +
                        "<w:pPr><w:spacing w:after='200'/></w:pPr><w:rPr><w:i/>" + Val("sz", "28") +
                        "</w:rPr></w:style>"},
         {"document", P("a") + P(R("b", "<w:i w:val='0'/>"), "<w:spacing w:after='0'/>")}});
    // The size in w:sz is in half points and the one in the model in twentieths of a point, so 28
    // becomes 280.
    EXPECT_EQ(document->m_CharAttrPool.m_Default.size, 280);
    for (const int32_t index : {0, 1}) {
        const CCharAttr& look = document->getCharAttr(*Paragraph(*document, index).getFirstChar());
        EXPECT_EQ(std::tuple(look.size, look.effects, FormatOf(*document, index).spaceAfter),
                  index == 0 ? std::tuple(280, kItalic, 200) : std::tuple(280, 0, 0));
    }
}

// The paragraphs that hold nothing but a section break leave no trace in the outline, but the
// empty ones in front of them do. The first of these has the label "2.", the other none, which
// gives "||" behind "b". The item with the page break keeps "5.", so "d" stays "6.".
TEST(DocWriter, AnEmptyParagraphBeforeABreakKeepsItsPlaceAndItsLabel) {
    const std::string numbering = "<w:abstractNum w:abstractNumId='0'><w:lvl w:ilvl='0'>" +
                                  Val("start", "1") + Val("numFmt", "decimal") + Val("lvlText", "%1.") +
                                  "</w:lvl></w:abstractNum><w:num w:numId='1'>" + Val("abstractNumId", "0") +
                                  "</w:num>";
    const std::string list = "<w:numPr>" + Val("ilvl", "0") + Val("numId", "1") + "</w:numPr>";
    const auto section = P("", "<w:sectPr/>");
    const auto document = SavedAndRead(
        {{"numbering", numbering},
         {"document", P("a", list) + P("", list) + section + P("b", list) + P("") + section + P("c", list) +
                          P("<w:r><w:br w:type='page'/></w:r>", list) + P("d", list)}});
    EXPECT_EQ(Outline(*document), "1.\ta|2.\t|3.\tb||4.\tc|5.\t|6.\td|");
}

// The shading belongs to the paragraph behind the break. If the break were written in that
// paragraph's own look, a strip of colour would appear at the end of the page before.
TEST(DocWriter, ABreakStaysOutsideOfTheBoxOfTheNextParagraph) {
    const std::string pageBreak = "<w:r><w:br w:type='page'/></w:r>";
    struct Case {
        std::string before, outline;
        int32_t paragraph;  // the one with the box
    };
    // The last break becomes a property of the shaded paragraph and so saves one paragraph: a
    // paragraph with just a break leaves "|" and two of them leave "|||", where plain text behind
    // them would get one more.
    for (const Case& c : {Case{P(R("a") + pageBreak), "a|b|", 1}, Case{P(pageBreak), "|b|", 1},
                          Case{P(pageBreak) + P(pageBreak), "|||b|", 2}}) {
        const auto document = SavedAndRead({{"document", c.before + P("b", "<w:shd w:fill='123456'/>")}});
        EXPECT_EQ(Outline(*document), c.outline);
        EXPECT_TRUE(FormatOf(*document, c.paragraph).pageBreakBefore) << c.outline;
        // The paragraph in front of the box must have no shade at all, not merely another colour.
        EXPECT_EQ(FormatOf(*document, c.paragraph - 1).shadeColor, CParaAttr::kNone) << c.outline;
    }
    // Within the box it needs no paragraph of its own, for which the page may have no room.
    const DocxParts parts{{"document", P(pageBreak + R("b"), "<w:shd w:fill='123456'/>")}};
    const auto document = OpenDocx(BuildDocx(parts));
    // The expected outline is taken from the source itself, so its pages have to be loaded before
    // that. The saved document is made from the same parts once more.
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    EXPECT_EQ(Outline(*SavedAndRead(parts)), Outline(*document));
}

// A table at the start of a page may be asked for twice, by the break before it and by
// w:pageBreakBefore in its first cell. Together they must still give one new page: the text fills
// two pages in each case, and three would mean that both had been carried out.
TEST(DocWriter, ATableBeginsItsPageWithoutABreakOrALineInFrontOfIt) {
    const std::string pageBreak = "<w:r><w:br w:type='page'/></w:r>";
    const std::pair<std::string, std::string> cases[] = {
        {P("a") + P(pageBreak) + Table(Cell(P("b", "<w:pageBreakBefore/>"))), "a||{[b|]}|c|"},
        {P("a") + P(pageBreak) + Table(Cell(P("b"))), "a||{[b|]}|c|"},
        {P(R("a") + pageBreak) + Table(Cell(P("b"))), "a|{[b|]}|c|"}};
    for (const auto& [body, outline] : cases) {
        const auto document = SavedAndRead({{"document", body + P("c")}});
        EXPECT_EQ(Outline(*document), outline);
        // The number of pages is right only after the layout has come to its end.
        finishLoading(*document);
        EXPECT_EQ(document->m_Pages.getCount(), 2) << outline;
    }
}

// The alignment has to survive as a rule, here "at the right of the page", and not as the offset
// that it came to. With an offset the object would stay behind when the size of the page changes.
TEST(DocWriter, AnObjectStaysAlignedOnThePage) {
    const auto document = SavedAndRead(
        {{"document",
          P("<w:r><w:pict><v:rect style='position:absolute;width:90pt;height:60pt;"
            "mso-position-horizontal:right;mso-position-horizontal-relative:page'/></w:pict></w:r>")}});
    const auto place = word::AlignedFrames::find(*document, *document->m_Frames.getFirst()).horizontal;
    // Without an alignment there is no value to look into, so the test has to stop here in that
    // case.
    ASSERT_TRUE(place);
    EXPECT_EQ(place->base, word::AxisPlacement::Base::page);
    EXPECT_EQ(place->alignment, word::AxisPlacement::Alignment::end);
}

// Other programs have forgotten it by then.
TEST(DocWriter, AHeaderIsRepeatedBehindASectionWithinAPage) {
    const doc::DocFile file(WriteDoc(
        OpenDocx(BuildDocx({{"document", P("a", "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>") +
                                             P("b", "<w:sectPr><w:type w:val='continuous'/></w:sectPr>") +
                                             P("c") + "<w:sectPr/>"},
                            {"header1", P("title")}}))));
    const std::u16string headers(file.textOf(file.rangeOf(doc::TextPart::headers)));
    // The first and the last occurrence differ only if the title is there at least twice. With one
    // occurrence both positions are equal, and without one both are npos, so these two cases fail
    // alike.
    EXPECT_NE(headers.find(u"title"), headers.rfind(u"title"));
}

// A w:sectPr describes the section that it ends, so the three paragraphs "one", "two" and "three"
// are in one section each. They differ in page size, columns, direction and furniture, which shows
// whether a value slips into the neighbouring section.
TEST(DocWriter, SectionsKeepTheirPagesHeadersAndNotes) {
    const auto section = [](const std::string& props) { return "<w:sectPr>" + props + "</w:sectPr>"; };
    const std::string notes =
        "<w:r><w:endnoteReference w:id='1'/></w:r><w:r><w:endnoteReference w:id='2'/></w:r>";
    const auto document = SavedAndRead(
        {{"document",
          P(R("one") + notes, section("<w:headerReference w:type='first' r:id='header1'/><w:titlePg/>")) +
              P("two", section("<w:footerReference r:id='footer1'/><w:pgSz w:w='16000' w:h='9000'/><w:cols "
                               "w:num='2' w:sep='1'/><w:textDirection w:val='tbRl'/>")) +
              P("<w:hyperlink r:id='hyperlink1'>" + R("three") + "</w:hyperlink>") +
              section("<w:footerReference r:id='footer2'/>")},
         {"endnotes", "<w:endnote w:id='1'>" + P(Repeated("long ", 60)) + P("more") +
                          "</w:endnote><w:endnote w:id='2'>" + P("second") + "</w:endnote>"},
         {"header1", P(Box(P("logo")) + R("title"))},
         {"footer1", P("wide")},
         {"footer2", P("narrow")},
         {"hyperlink1", "http://a/&quot; \\t b"}});
    // The notes follow the text in the outline. The first has two paragraphs, one of them long, so
    // that the border between the notes is tested as well as that between their paragraphs.
    EXPECT_EQ(Outline(*document), "one^1^2|two|<three>|^1" + Repeated("long ", 60) + "|more|^2second|");
    const auto sectionOf = [&](int paragraph) -> const CSectionBreak& {
        return *Paragraph(*document, paragraph).m_pSection;
    };
    EXPECT_EQ(Outline(*document, *sectionOf(0).furniture->headers.first), "{logo|}title|");
    // The first section has a header for its title page and no footer. The footer of the section
    // after it must not reach back to it.
    EXPECT_FALSE(sectionOf(0).furniture->footers.normal);
    EXPECT_EQ(std::tuple(sectionOf(1).pageSize.width, sectionOf(1).columnCount, sectionOf(1).hasColumnLines),
              std::tuple(16000, 2, true));
    EXPECT_TRUE(sectionOf(1).isVertical && !sectionOf(2).isVertical);
    EXPECT_EQ(Outline(*document, *sectionOf(1).furniture->footers.normal), "wide|");
    EXPECT_EQ(Outline(*document, *sectionOf(2).furniture->footers.normal), "narrow|");
    // In the instruction of a field a quotation mark ends the address and a backslash begins a
    // switch. The mark therefore comes back as %22, while the backslash has to return as it was,
    // with its "t" not taken for a switch.
    EXPECT_EQ(static_cast<CHyperlink&>(**document->m_FieldList->begin()).m_strTarget, "http://a/%22 \\t b");
}

// Looks at the raw characters: 0x13 begins a field, 0x14 stands before its result, 0x15 ends it,
// \f ends a section and \r a paragraph. The three kinds of field marks have to stay complete and
// in order on both sides of a section break.
TEST(DocWriter, AFieldMayEndWithItsSectionOrGoOnInTheNextOne) {
    const auto mark = [](const std::string& type) {
        return "<w:r><w:fldChar w:fldCharType='" + type + "'/></w:r>";
    };
    const std::string start = P(mark("begin") + "<w:r><w:instrText>INDEX</w:instrText></w:r>" +
                                mark("separate") + R("a")),
                      section = "<w:sectPr/>", end = mark("end");
    // In the first case the paragraph with nothing but the end mark merges with "a", so 0x15
    // stands directly before \f. In the last case the empty paragraph remains as a \r. The
    // literals are divided before "a" because a hexadecimal escape would swallow it as another
    // digit.
    const std::pair<std::string, std::u16string> cases[] = {
        {start + P(end, section) + P("b"),
         u"\x13INDEX\x14"
         u"a\x15\fb\r"},
        {start + P("b", section) + P(R("c") + end) + P("d"),
         u"\x13INDEX\x14"
         u"a\rb\fc\x15\rd\r"},
        {start + P("") + P("", section) + P(R("c") + end) + P("d"),
         u"\x13INDEX\x14"
         u"a\r\r\fc\x15\rd\r"}};
    for (const auto& [body, text] : cases) {
        const doc::DocFile file(WriteDoc(OpenDocx(BuildDocx({{"document", body}}))));
        EXPECT_EQ(file.textOf(file.rangeOf(doc::TextPart::main)), text);
    }
}

// Where some programs look for that of the whole result.
TEST(DocWriter, TheFirstCharacterOfAFieldHasTheLookOfItsResult) {
    const std::string look = "<w:rPr><w:b/><w:sz w:val='40'/></w:rPr>";
    const doc::DocFile file(
        WriteDoc(OpenDocx(BuildDocx({{"document", P("<w:fldSimple w:instr='MERGEFIELD Name'><w:r>" + look +
                                                    "<w:t>Ann</w:t></w:r></w:fldSimple>")}}))));
    ASSERT_EQ(file.textOf({0, 1}), u"\x13");
    const doc::Chp chp = file.findChpxRun(0, 0).chp;
    EXPECT_TRUE(chp.fBold);
    // The file keeps sizes in half points, so the 40 of w:sz returns unchanged here, unlike in the
    // model.
    EXPECT_EQ(chp.hps, 40);
}

// Some programs apply only the last of the two modifiers.
TEST(DocWriter, ALinkThatLooksLikeOtherTextSaysSo) {
    const doc::DocFile file(WriteDoc(OpenDocx(
        BuildDocx({{"document", P("<w:hyperlink r:id='hyperlink1'>" + R("x") + "</w:hyperlink>" + R("y"))},
                   {"hyperlink1", "http://a/"}}))));
    // The range reaches beyond the end on purpose and so covers the text whatever its length.
    const std::u16string text(file.textOf({0, UINT32_MAX}));
    const auto saysUnderline = [&](char16_t code) {
        bool says = false;
        // Searching from behind finds the letter in the result of the field, which follows its
        // instruction.
        doc::ForEachSprm(file.findCharacterModifiers(static_cast<doc::Cp>(text.rfind(code))).own,
                         [&](const doc::Sprm& sprm) { says |= sprm.code == doc::sprmCKul; });
        return says;
    };
    EXPECT_TRUE(saysUnderline(u'x'));
    EXPECT_FALSE(saysUnderline(u'y'));
}

// A bookmark in a DOC file has room for 40 UTF-16 units. The 38 letters and the emoji, which takes
// two units, fill these exactly, so both names would be equal after a plain cut. A changed ending
// has to tell them apart without splitting the emoji.
TEST(DocWriter, BookmarksWithLongNamesStayApartAndLinksFindThem) {
    const std::string start(38, 'n'), first = start + "\U0001F600 one", second = start + "\U0001F600 two";
    std::string body;
    for (const auto& [id, name] : {std::pair("1", first), {"2", second}})
        body += P("<w:bookmarkStart w:id='" + std::string(id) + "' w:name='" + name + "'/>" + R(id) +
                  "<w:bookmarkEnd w:id='" + id + "'/><w:hyperlink w:anchor='" + name + "'>" + R("go") +
                  "</w:hyperlink>");
    const auto document = SavedAndRead({{"document", body}});
    ASSERT_EQ(document->m_BookmarkList->getCount(), 2);
    // Each paragraph has one bookmark and one link to it, so both lists can be walked side by
    // side. The names may differ from those in the source, but the link has to follow the change.
    auto link = document->m_FieldList->begin();
    for (const auto& bookmark : *document->m_BookmarkList) {
        const auto& target = dynamic_cast<const CHyperlink&>(**link++).m_strTarget;
        EXPECT_EQ(target, bookmark->m_strName);
        // Half of a surrogate pair has no counterpart in UTF-8 and would not survive the way there
        // and back.
        EXPECT_EQ(Utf8ToUtf16(Utf16ToUtf8(target)), target.view());  // no half of a character
    }
}

// The name is found in spite of a leading space or small letters, and "=" counts as a name, too.
// CITATION gets the same number as ADDIN, 81.
TEST(DocWriter, FieldsHaveTheCodeOfTheirNameHoweverItIsWritten) {
    for (const auto& [instruction, code] :
         {std::pair("INCLUDEPICTURE a", 67), {" addin x", 81}, {"CITATION a", 81}, {"= 1", 34}})
        EXPECT_EQ(doc::FieldCodeOf(instruction), code) << instruction;
}

// The style raises the text, and the run takes that back with a position of 0 and is superscript
// instead. Both modifiers are needed, and their order matters, since they are applied one after
// the other.
TEST(DocWriter, TextRaisedByAStyleMayBeSuperscriptInstead) {
    const doc::DocFile file(WriteDoc(OpenDocx(BuildDocx(
        {{"document", P("<w:r><w:rPr><w:position w:val='0'/><w:vertAlign w:val='superscript'/></w:rPr>"
                        "<w:t>2</w:t></w:r>",
                        "<w:pStyle w:val='Raised'/>")},
         {"styles",
          "<w:style w:type='paragraph' w:styleId='Raised'><w:name w:val='Raised'/>"
          "<w:rPr><w:position w:val='10'/></w:rPr></w:style>"}}))));
    std::vector<doc::SprmCode> codes;
    doc::ForEachSprm(file.findCharacterModifiers(0).own,
                     [&](const doc::Sprm& sprm) { codes.push_back(sprm.code); });
    // The search for the superscript starts at the position modifier, so it succeeds only if it
    // comes later. Without a position modifier it starts at the end and fails as well.
    const auto raised = std::ranges::find(codes, doc::sprmCHpsPos);
    EXPECT_NE(std::find(raised, codes.end(), doc::sprmCIss), codes.end());
}

// The space of 10 points makes 200, and a line of 8 eighths of a point is 20 wide, half of which
// is 10. Measured from the text the line is at 1440 - 200 - 10 = 1230, measured from the edge of
// the page at 200 + 10 = 210.
TEST(DocWriter, PageBordersAreAsFarFromTheTextOrTheEdgesAsTheyWere) {
    constexpr int32_t kMargin = 1440, kSpace = 200, kHalfLine = 10;
    for (const auto& [from, left] :
         {std::pair("text", kMargin - kSpace - kHalfLine), {"page", kSpace + kHalfLine}}) {
        const auto document = SavedAndRead(
            {{"document", P("a") + "<w:sectPr><w:pgBorders w:offsetFrom='" + from +
                              "'><w:left w:val='single' w:sz='8' w:space='10'/></w:pgBorders></w:sectPr>"}});
        const CFrameList& lines = document->m_MasterFrames;
        ASSERT_FALSE(lines.isEmpty());
        EXPECT_EQ((*lines.begin()).m_rcFrame.left, left) << from;
    }
}

// With a header the border goes around it: 700 - 200 - 10 = 490. If the settings leave the header
// out, or the section refers to none, the border starts from the margin: 2000 - 200 - 10 = 1790.
// The header's part is in the package in all three cases; only the reference decides.
TEST(DocWriter, PageBordersAroundTheTextIncludeItsHeaderUnlessTheFileLeavesItOut) {
    constexpr int32_t kMargin = 2000, kHeader = 700, kSpace = 200, kHalfLine = 10;
    const std::string border = "<w:pgBorders><w:top w:val='single' w:sz='8' w:space='10'/></w:pgBorders>",
                      margins = "<w:pgMar w:top='2000' w:header='700'/>",
                      header = "<w:headerReference r:id='header1'/>";
    for (const auto& [reference, setting, from] : {std::tuple(header, "", kHeader),
                                                   {header, "<w:bordersDoNotSurroundHeader/>", kMargin},
                                                   {"", "", kMargin}}) {
        const auto document =
            SavedAndRead({{"document", P("a") + "<w:sectPr>" + reference + margins + border + "</w:sectPr>"},
                          {"header1", P("b")},
                          {"settings", setting}});
        ASSERT_FALSE(document->m_MasterFrames.isEmpty());
        EXPECT_EQ((*document->m_MasterFrames.begin()).m_rcFrame.top, from - kSpace - kHalfLine) << setting;
    }
}

// The stored result of the fields is "9", which must not become plain text. In the model such a
// field is a single character whose code says what to show, and ROMAN and roman differ just in
// their case but have to lead to different codes.
TEST(DocWriter, PageNumbersInHeadersStayAliveAndKeepTheirFormats) {
    const auto field = [](const std::string& instruction) {
        return "<w:fldSimple w:instr='" + instruction + "'>" + R("9") + "</w:fldSimple>";
    };
    const auto document =
        SavedAndRead({{"document", P("one") + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
                      {"header1", P(field("PAGE") + field("PAGE \\* ROMAN") + field("PAGE \\* roman") +
                                    field("NUMPAGES"))}});
    std::vector<int32_t> codes;
    const CFrame& header = *Paragraph(*document, 0).m_pSection->furniture->headers.normal;
    for (const CTextChar& cell : header.getFirstLine()->m_Chars)
        if (IsFieldResultChar(cell)) codes.push_back(cell.code);
    EXPECT_EQ(codes, (std::vector<int32_t>{132, kPageUpperRoman, kPageLowerRoman, kPageCount}));
}

// The size is set on the stored result "7", which gives way to a live number. That number has to
// take over the 600 from it and not the size of the surrounding text.
TEST(DocWriter, APageNumberInTheTextKeepsItsLook) {
    const std::string large = "<w:r><w:rPr><w:sz w:val='60'/></w:rPr><w:t>7</w:t></w:r>";
    const auto document =
        SavedAndRead({{"document", P("<w:fldSimple w:instr='PAGE'>" + large + "</w:fldSimple>" + R("a"))}});
    const CTextCharArray& cells = Paragraph(*document, 0).m_Chars;
    const auto number = std::ranges::find_if(cells, IsFieldResultChar);
    ASSERT_NE(number, cells.end());
    EXPECT_EQ(document->getCharAttr(*number).size, 600);
}

TEST(DocWriter, FootnotesThatBeginAnewOnEachPageStillDo) {
    const auto document = SavedAndRead(
        {{"document",
          P("<w:r><w:footnoteReference w:id='2'/></w:r>") +
              "<w:sectPr><w:footnotePr><w:numRestart w:val='eachPage'/></w:footnotePr></w:sectPr>"},
         {"footnotes", "<w:footnote w:id='2'>" + P("note") + "</w:footnote>"}});
    EXPECT_TRUE(document->m_FootnoteSettings.restart);
}

// The first note is marked by the "*" that follows its reference, the second by a number. Both
// references are characters, but only the second may generate text; otherwise the first would show
// a number next to its "*".
TEST(DocWriter, ANoteKeepsTheSignThatItsAuthorGaveIt) {
    const auto document = SavedAndRead(
        {{"document", P("<w:r><w:footnoteReference w:customMarkFollows='1' w:id='1'/><w:t>*</w:t>"
                        "</w:r><w:r><w:footnoteReference w:id='2'/></w:r>")},
         {"footnotes", "<w:footnote w:id='1'>" + P("* own") + "</w:footnote><w:footnote w:id='2'>" +
                           P("<w:r><w:footnoteRef/></w:r>" + R("second")) + "</w:footnote>"}});
    EXPECT_EQ(Outline(*document), "^1*^2|");
    std::vector<bool> shown;
    // Index 1 is the "*" itself, so the references are at 0 and 2.
    for (int index : {0, 2})
        shown.push_back(
            !getGeneratedText(*document, nullptr, *Paragraph(*document, 0).getChar(index)).empty());
    EXPECT_EQ(shown, (std::vector<bool>{false, true}));
}

// Ids of shapes are handed out in clusters of 1024. With 1100 boxes the body needs a second
// cluster, and the header, a drawing of its own, has to get ids apart from both. The group in the
// header adds a shape within a shape.
TEST(DocWriter, ShapesOfBodyAndHeaderHaveIdsOfTheirOwnHoweverManyTheyAre) {
    const auto document =
        SavedAndRead({{"document", Repeated(P(Box(P("b"))), 1100) +
                                       "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
                      {"header1", P("<w:r><w:pict><v:group style='width:9pt;height:9pt'><v:oval "
                                    "style='width:9;height:9'/></v:group></w:pict></w:r>")}});
    EXPECT_EQ(Outline(*document), Repeated("{b|}|", 1100));
    EXPECT_EQ(Outline(*document, *Paragraph(*document, 0).m_pSection->furniture->headers.normal), "{{|}}|");
}

// The inner box and the one in the note cannot stay where they hang and move to the paragraph of
// the text. Their offsets were relative to the old place and have to be converted, so the
// rectangles on the page are compared and not the offsets.
TEST(DocWriter, WhatFloatsInABoxOrNoteStaysWhereItIsOnThePage) {
    const std::string placed = "position:absolute;margin-left:20pt;margin-top:5pt;";
    auto document = OpenDocx(BuildDocx(
        {{"document", P(Box(P(R("outer") + Box(P("inner"), placed)), placed) +
                        "<w:r><w:footnoteReference w:id='1'/></w:r>")},
         {"footnotes", "<w:footnote w:id='1'>" + P(R("note") + Box(P("noted"), placed)) + "</w:footnote>"}}));
    // Rectangles are final only when the layout is complete, so it is finished before both
    // measurements.
    finishLoading(*document);
    // Boxes are found by their text, as their order changes with the move. The document is
    // captured by reference, so the second call measures the one that was read back. The outer box
    // gets another key once the inner one has left it, and is therefore not compared.
    const auto places = [&] {
        std::map<std::string, VxRect> found;
        for (const CFrame& frame : document->m_Frames)
            if (frame.m_nType == FrameType::textBox) found[Outline(*document, frame)] = frame.m_rcFrame;
        return found;
    };
    const std::map<std::string, VxRect> before = places();
    document = SavedAndRead(std::move(document));
    EXPECT_EQ(Outline(*document), "{outer|}^1{inner|}{noted|}|");
    finishLoading(*document);
    const std::map<std::string, VxRect> after = places();
    EXPECT_EQ(after.at("inner|"), before.at("inner|"));
    EXPECT_EQ(after.at("noted|"), before.at("noted|"));
}

// Text art in the line of a box must remain a shape with its text. Exactly one such frame is
// expected, so a lost one is noticed as well as a doubled one.
TEST(DocWriter, AShapeInALineOfATextBoxStays) {
    const auto saved = SavedAndRead(DocxParts{
        {"document", P(Box(P("<w:r><w:pict><v:shape type='#_x0000_t136' style='width:90pt;height:30pt'>"
                             "<v:textpath on='t' string='art'/></v:shape></w:pict></w:r>")))}});
    std::vector<std::u16string> found;
    for (const CFrame& frame : saved->m_Frames)
        if (frame.isInline() && frame.m_pShapeAttr && frame.m_pShapeAttr->m_TextPath)
            found.emplace_back(frame.m_pShapeAttr->m_TextPath->text.view());
    EXPECT_EQ(found, std::vector<std::u16string>{u"art"});
}

// The shape of a picture is separate from its image data, so the kind, the size and the data are
// checked. The extent of 914400 units is one inch and comes back as 1440.
TEST(DocWriter, APictureInALineOfTextKeepsItsRoundCorners) {
    CFile file(KX_TEST_DATA "/image/rgb8.png", FileMode::read);
    const HeapBlock png = file.readBlock(file.getSize());
    const auto document = SavedAndRead(
        {{"document",
          P(R("a") +
            "<w:r><w:drawing><wp:inline><wp:extent cx='914400' cy='914400'/><pic:pic><pic:blipFill>"
            "<a:blip r:embed='image'/></pic:blipFill><pic:spPr><a:prstGeom prst='roundRect'/>"
            "</pic:spPr></pic:pic></wp:inline></w:drawing></w:r>" +
            R("b"))},
         {"image", std::string(png.span().begin(), png.span().end())}});
    ASSERT_EQ(Outline(*document), "a{|}b|");
    CFrame& picture = *BodyFrames(*document)[0];
    EXPECT_TRUE(picture.isInline());
    EXPECT_EQ(picture.getWidth(), 1440);
    EXPECT_EQ(picture.m_pShapeAttr->m_nKind, CPresetShape::kRoundRectangle);
    EXPECT_NE(AsPictureFrame(&picture)->getEncodedData().size(), 0);
}

// In a run that goes on to there, other programs lose the look of the text.
TEST(DocWriter, TheParagraphMarkInFrontOfATableHasARunOfItsOwn) {
    const std::string red = "<w:rPr><w:color w:val='FF0000'/></w:rPr>";
    const std::string title = "<w:p><w:pPr>" + red + "</w:pPr><w:r>" + red + "<w:t>ab</w:t></w:r></w:p>";
    const doc::DocFile file(WriteDoc(
        OpenDocx(BuildDocx({{"document", title + Table(Cell(title + Table(Cell(P("c"))) + P("")))}}))));
    for (const doc::Cp start : {0, 3}) {
        EXPECT_EQ(file.findCharacterModifiers(start).end, start + 2);
        // The mark itself must still carry its colour, although it is separated from the text.
        EXPECT_FALSE(file.findCharacterModifiers(start + 2).own.empty());
    }
    // Text without a look of its own would get that of the mark.
    const std::string mixed = "<w:p><w:pPr>" + red + "</w:pPr><w:r><w:t>plain</w:t></w:r><w:r>" + red +
                              "<w:t>red</w:t></w:r></w:p>";
    const doc::DocFile other(WriteDoc(OpenDocx(BuildDocx({{"document", mixed + Table(Cell(P("c")))}}))));
    // "plain" and "red" take up the positions 0 to 7, so the mark is at 8. Here it has to give up
    // its colour, as the paragraph contains text that has none.
    EXPECT_TRUE(other.findCharacterModifiers(8).own.empty());
}

// The grid has a pitch of 900 and applies to tables only because of the compatibility setting. If
// either were lost, the row would shrink to the height of its text.
TEST(DocWriter, LinesInATableStayAsHighAsThoseOfTheGrid) {
    auto document = OpenDocx(
        BuildDocx({{"document", Table(Cell(P("a"))) + P("b") +
                                    "<w:sectPr><w:docGrid w:type='lines' w:linePitch='900'/></w:sectPr>"},
                   {"settings", "<w:compat><w:adjustLineHeightInTable/></w:compat>"}}));
    finishLoading(*document);
    const int32_t height = document->m_Frames.getFirst()->getHeight();
    // Makes sure that the grid has an effect in the source; without it the comparison below would
    // prove nothing.
    ASSERT_GE(height, 900);
    document = SavedAndRead(std::move(document));
    finishLoading(*document);
    EXPECT_NEAR(document->m_Frames.getFirst()->getHeight(), height, 20);
}

// The markup just makes the table a floating one. The side is then set in the loaded document, so
// that both sides can be tested with the same text.
TEST(DocWriter, ATableStaysAtTheSideOfItsColumn) {
    for (const InlineAlign side : {InlineAlign::left, InlineAlign::right}) {
        auto document =
            OpenDocx(BuildDocx({{"document", "<w:tbl><w:tblPr><w:tblpPr w:tblpX='99'/></w:tblPr><w:tr>" +
                                                 Cell(P("a")) + "</w:tr></w:tbl>" + P("b")}}));
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        document->m_Frames.getFirst()->m_nInlineAlign = side;
        document = SavedAndRead(std::move(document));
        finishLoading(*document);
        const CFrame& table = *document->m_Frames.getFirst();
        const CFrame& column = *getFirstLine(*document)->getFrame();
        const bool isRight = side == InlineAlign::right;
        // Compares the edge on the side in question with that of the column. The 200 leave room
        // for the margins of the cells, which may reach beyond the column.
        EXPECT_NEAR(isRight ? table.m_rcFrame.right : table.m_rcFrame.left,
                    isRight ? column.m_rcFrame.right : column.m_rcFrame.left, 200);
    }
}

// A table that stands in a line begins where that line begins. A first line indented by 700 must
// give a table indented by 700; a justified line that runs from right to left begins at the right,
// so there the table has to be aligned to the right.
TEST(DocWriter, ATableInTheTextStaysWhereTheFirstLineOfItsParagraphBegan) {
    const auto saved = [](const CParaAttr& format, const std::string& direction) {
        auto document = OpenDocx(BuildDocx({{"document", "<w:tbl><w:tblPr>" + direction + "</w:tblPr><w:tr>" +
                                                             Cell(P("a")) + "</w:tr></w:tbl>" + P("b")}}));
        document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
        // The first line is the one that holds the table. Paragraphs refer to their format by an
        // index into the pool, so a new format has to be entered there first.
        getFirstLine(*document)->m_nParaAttr = document->m_ParaAttrPool.findOrAdd(format);
        return SavedAndRead(std::move(document));
    };
    CParaAttr indented, justified;
    indented.firstIndent = 700;
    justified.rightToLeft = true;
    justified.align = ParaAlign::justify;
    EXPECT_NEAR(FormatOf(*saved(indented, ""), 0).leftIndent, 700, 20);
    EXPECT_EQ(FormatOf(*saved(justified, "<w:bidiVisual/>"), 0).align, ParaAlign::right);
}

// Text cannot end with a table, so the header gets a last paragraph behind it. Its height is fixed
// at 20, one point, so that the header does not push the text down.
TEST(DocWriter, WhatEndsAHeaderBehindItsTableTakesNoRoom) {
    const auto document =
        SavedAndRead({{"document", P("one") + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
                      {"header1", Table(Cell(P("title")))}});
    const CFrame& header = *Paragraph(*document, 0).m_pSection->furniture->headers.normal;
    const CParaAttr& last = document->m_ParaAttrPool.get(header.getLineList()->getLast()->m_nParaAttr);
    EXPECT_EQ(Outline(*document, header), "{[title|]}||");
    EXPECT_EQ(std::tuple(last.lineRule, last.lineValue), std::tuple(LineRule::exact, 20));
}

// A paragraph added behind a table can be made very low, as in the test above. One that takes in a
// note from the line of the table must not be, or its reference would be cut off.
TEST(DocWriter, ANoteBehindATableHasALineOfItsOwnHeight) {
    auto document = OpenDocx(
        BuildDocx({{"document", Table(Cell(P("a"))) + P("<w:r><w:footnoteReference w:id='1'/></w:r>")},
                   {"footnotes", "<w:footnote w:id='1'>" + P("n") + "</w:footnote>"}}));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    CLine &table = Paragraph(*document, 0), &note = Paragraph(*document, 1);
    // Puts the reference directly behind the table, which is character 0 of its line. It is copied
    // before it is removed, as the source cell is gone afterwards.
    table.m_Chars.insertAt(1, *note.getChar(0));
    note.m_Chars.removeAt(0);
    document = SavedAndRead(std::move(document));
    ASSERT_EQ(Outline(*document), "{[a|]}|^1||");
    EXPECT_NE(FormatOf(*document, 1).lineRule, LineRule::exact);
}

// A comment cannot be attached to the text of a box, so it moves to the paragraph outside. The
// range in the box has no counterpart there, which leaves the empty "<>" behind "a", with the text
// of the comment kept as its target.
TEST(DocWriter, ACommentInATextBoxMovesToTheParagraphThatTheBoxHangsIn) {
    const std::string commented = "<w:commentRangeStart w:id='1'/>" + R("boxed") +
                                  "<w:commentRangeEnd w:id='1'/>"
                                  "<w:r><w:commentReference w:id='1'/></w:r>";
    const auto document = SavedAndRead({{"document", P(Box(P(commented)) + R("a"))},
                                        {"comments", "<w:comment w:id='1'>" + P("why?") + "</w:comment>"}});
    ASSERT_EQ(Outline(*document), "{boxed|}a<>|");
    EXPECT_EQ(static_cast<CHyperlink&>(**document->m_FieldList->begin()).m_strTarget, "why?");
}

// Comment 1 runs from "b" over the table to "e", 2 covers "c", 3 goes from "e" to "g" and 4 from
// "i" in the cell to "h". Ranges thus cross each other, and two of them cross the border of the
// table.
TEST(DocWriter, CommentsGoOnOverParagraphsAndMayOverlap) {
    const auto mark = [](const std::string& name, int id) {
        return "<w:" + name + " w:id='" + std::to_string(id) + "'/>";
    };
    // The reference has to follow the end of the range in a run of its own, as it is what ties the
    // range to its comment.
    const auto end = [&](int id) {
        return mark("commentRangeEnd", id) + "<w:r>" + mark("commentReference", id) + "</w:r>";
    };
    const auto document =
        SavedAndRead({{"document", P(R("a") + mark("commentRangeStart", 1) + R("b")) +
                                       Table(Cell(P(mark("commentRangeStart", 2) + R("c") + end(2) +
                                                    mark("commentRangeStart", 4) + R("i")))) +
                                       P(R("d") + mark("commentRangeStart", 3) + R("e") + end(1) + R("f")) +
                                       P(R("g") + end(3) + R("h") + end(4))},
                      {"comments", "<w:comment w:id='1'>" + P("one") + "</w:comment><w:comment w:id='2'>" +
                                       P("two") + "</w:comment><w:comment w:id='3'>" + P("three") +
                                       "</w:comment><w:comment w:id='4'>" + P("four") + "</w:comment>"}});
    EXPECT_EQ(Outline(*document), "a<b|{[<c><i|]}|d<e>f|g>h>|");
    std::vector<std::u16string_view> texts;
    for (const auto& field : *document->m_FieldList)
        texts.push_back(static_cast<CHyperlink&>(*field).m_strTarget.view());
    // The fields are sorted by where they begin, not by id: comment 4 starts in the table and
    // comes before 3, which starts in the paragraph behind it.
    EXPECT_EQ(texts, (std::vector<std::u16string_view>{u"one", u"two", u"four", u"three"}));
}

// The comment has no range, just a reference in the header. It ends up as an empty one in the
// first paragraph of the text and not in the second.
TEST(DocWriter, ACommentInAHeaderMovesToTheStartOfTheText) {
    const auto document = SavedAndRead(
        {{"document", P("a") + P("b") + "<w:sectPr><w:headerReference r:id='header1'/></w:sectPr>"},
         {"header1", P(R("title") + "<w:r><w:commentReference w:id='1'/></w:r>")},
         {"comments", "<w:comment w:id='1'>" + P("why?") + "</w:comment>"}});
    ASSERT_EQ(Outline(*document), "a<>|b|");
    EXPECT_EQ(static_cast<CHyperlink&>(**document->m_FieldList->begin()).m_strTarget, "why?");
}

TEST(DocWriter, ThePictureBehindAllPagesStays) {
    const SharedBytes png = PatternFillPicture({.pattern = 5})->bytes;
    // The background has to stand beside the body and not in it. The string therefore closes the
    // body, puts in the background and opens a new body for the text.
    auto source = OpenDocx(BuildDocx(
        {{"document",
          "</w:body><w:background w:color='FFFFFF'><v:background><v:fill type='frame' r:id='image'/>"
          "</v:background></w:background><w:body>" +
              P("a")},
         {"settings", "<w:displayBackgroundShape/>"},
         {"image", {png.span().begin(), png.span().end()}}}));
    const std::shared_ptr<CStream> file = WriteDoc(std::move(source));
    ExpectSoundDocFile(file);
    EXPECT_TRUE(doc::DocFile(file).dop.fDispBkSpSaved);  // or other programs would not show it
    const auto document = ReadDoc(file);
    CPictureFrame* background =
        AsPictureFrame(FindBackgroundFrame(*document, *Paragraph(*document, 0).m_pSection));
    ASSERT_TRUE(background);
    // The picture has to return byte for byte, so it may not be encoded anew on the way.
    EXPECT_TRUE(std::ranges::equal(background->getEncodedData().span(), png.span()));
}

// The flag is set in the loaded model for the second of two characters in the same run. The run
// has to be divided on saving, and the first character must stay visible.
TEST(DocWriter, HiddenTextStaysAndStaysHidden) {
    auto source = OpenDocx(BuildDocx({{"document", P(R("ab"))}}));
    source->m_pDocFilter->load(*source, DocumentFilter::kAllPages);
    CTextChar& second = *getFirstLine(*source)->getChar(1);
    CCharAttr hidden = source->getCharAttr(second);
    hidden.hidden = true;
    // Characters share their attributes through the pool, so the changed copy is entered there and
    // the character gets its index. A change in place would hide the other character, too.
    second.attrIndex = source->m_CharAttrPool.findOrAdd(hidden);
    const auto document = SavedAndRead(std::move(source));
    ASSERT_EQ(Outline(*document), "ab|");
    EXPECT_FALSE(document->getCharAttr(*Paragraph(*document, 0).getChar(0)).hidden);
    EXPECT_TRUE(document->getCharAttr(*Paragraph(*document, 0).getChar(1)).hidden);
}

// What a DOCX file shows as accepted is not struck out all of a sudden.
TEST(DocWriter, AParagraphWhoseEndIsDeletedOrHiddenKeepsItsLineSpacing) {
    const std::string spacing = "<w:spacing w:line='480' w:lineRule='exact'/>";
    for (const std::string end : {"<w:del w:id='1' w:author='A'/>", "<w:vanish/>"}) {
        const auto written = WriteDoc(
            OpenDocx(BuildDocx({{"document", P("one", spacing + "<w:rPr>" + end + "</w:rPr>") + P("two")}})));
        // An exact height is stored as a negative number, so 480 becomes -480. The range covers
        // "one" and its mark, four characters.
        EXPECT_EQ(doc::DocFile(written).findParagraph({0, 4}).pap.dyaLine, -480) << end;
        // Reads and writes the file once more, since the spacing could also be lost on the way
        // back in.
        const doc::DocFile again(WriteDoc(ReadDoc(written)));
        EXPECT_EQ(again.findParagraph({0, 4}).pap.dyaLine, -480) << end;
    }
}

// The source does not show the deleted text, so it must not appear in the saved document as
// ordinary text, either.
TEST(DocWriter, DeletedTextThatWasNotShownStaysHidden) {
    const auto document = SavedAndRead(
        {{"document",
          P("<w:del w:id='1' w:author='A'><w:r><w:delText>old</w:delText></w:r></w:del>" + R("new"))}});
    EXPECT_EQ(Outline(*document), "new|");
}

// A page of a note can have a picture below its content and one above it. Both become floating
// frames of the page's text on saving. The pictures made here consist of pixels alone, with no
// encoded file that could simply be copied.
TEST(DocWriter, ThePagesOfANoteKeepThePicturesBelowAndAboveThemEvenThoseWithoutAFile) {
    auto note = NewNote();
    ASSERT_TRUE(insertPageRecorded(*note, 2, [&](int32_t number) -> CPage& {
        return copyPage(*note, number, *note->m_Pages.getPage(1));
    }));
    CPage& page = *note->m_Pages.getPage(2);
    // Each layer gets pixels of its own, because adding an image to the pool hands them over.
    for (std::unique_ptr<CFrame>* layer : {&page.m_pOverlay, &page.m_pBackground}) {
        auto pixels = std::make_unique<CPictureData>();
        renderToBitmap(*note->m_Pages.getPage(1), 96, 10, pixels->bitmap);
        *layer = XwpCreatePictureFrame(*note, note->m_ImagePool->addImage(std::move(pixels)));
        (*layer)->setRect({0, 0, 900, 600});
    }
    const auto document = SavedAndRead(std::move(note));
    ASSERT_EQ(Outline(*document), "||{}{}|");
    const std::vector<CFrame*> frames = BodyFrames(*document);
    // The one behind the text comes first in the saved document, although the loop sets the
    // overlay first.
    EXPECT_EQ(std::pair(frames[0]->m_bBehindText, frames[1]->m_bBehindText), std::pair(true, false));
    // Data must exist now, so the pixels were encoded when the document was saved.
    for (CFrame* frame : frames) EXPECT_TRUE(AsPictureFrame(frame)->getEncodedData());
}

// Without a change the file is copied as it is, so the copy equals the letter byte for byte. After
// a change it is written anew, and writing over the file that the document was opened from must
// not take away the source of its pictures.
TEST(DocWriter, AnUnchangedFileIsCopiedAndAChangedOneReplaced) {
    const TestFolder folder;
    const std::string letter = ReadTestFile(kLetter), path = folder / "letter.doc";
    WriteTestFile(path, letter);
    const auto document = DocumentOpenByType(path, DocumentType::doc, "");
    SaveAsDispatch(*document, folder / "copy.doc");
    EXPECT_EQ(ReadTestFile(folder / "copy.doc"), letter);

    SetDocModified(*document);
    // The folder does not exist, so the save fails. The document has to remain usable, as the same
    // one is saved successfully right afterwards.
    EXPECT_THROW(SaveAsDispatch(*document, folder / "missing/letter.doc"), EngineError);
    // The second save still finds the pictures of the file that the first has replaced.
    SaveAsDispatch(*document, path);
    const std::string first = ReadTestFile(path);
    SaveAsDispatch(*document, path);
    EXPECT_NE(first, letter);
    EXPECT_EQ(ReadTestFile(path).size(), first.size()) << "only the time of the save may differ";
    // Checks the structure of the final file, which has been replaced twice.
    ExpectSoundDocFile(std::make_shared<CFile>(path, FileMode::read));
}

}  // namespace
}  // namespace kx
