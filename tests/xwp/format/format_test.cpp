/*
 * Applies formats, styles, lists, links and bookmarks to small documents and reads the outcome
 * back. A test writes its document as a string with the caret or the selection in it, runs
 * commands, and compares the shown text, labels included; whether undo brings everything back is
 * seen by comparing two model dumps. Offsets count cells, so labels and the marks of fields and
 * bookmarks shift what is behind them: the label "1. " takes three cells, "1.1. " five and "l "
 * two. undo and redo with true go all the way to the beginning or the end of the history.
 */
#include <gtest/gtest.h>

#include "engine/common/text/utf8.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/compose/char_metrics.h"
#include "engine/xwp/edit/caret_keys.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/find.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/paragraph_gap.h"
#include "engine/xwp/layout/notes.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/style_list.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// A format is a look with a mask. Fields outside the mask stay as they are in the text.
const CCharFormat kMakeBold{{.effects = kBold}, kMaskBold};

// A capital for each bold character.
std::string BoldOf(EditedDocument& document) {
    std::string text;
    // Leaves out the last paragraph mark. "abcd" and its mark are five cells: at(5), behind the
    // mark, is still a place and at(6) is none, so i runs from 0 to 3. Only letters can show
    // whether they are bold; digits and signs look the same either way.
    for (int32_t i = 0; document.at(i + 2).isValid(); ++i) {
        const CTextChar& cell = *document.at(i).getCharAround(Side::after);
        text +=
            static_cast<char>(document.getCharAttr(cell).effects & kBold ? toupper(cell.code) : cell.code);
    }
    return text;
}

TEST(CharFormat, IsForTheSelectionOrForWhatIsTypedNext) {
    EditedDocument document("a[bc]d");
    applyCharFormat(document, kMakeBold);
    document.select(0, 3);
    // The mask that comes back names the fields on which the selection agrees. The a is not bold
    // and bc is, so bold is missing, while italic is the same for all three.
    EXPECT_EQ(gatherCharFormat(document).mask & (kMaskBold | kMaskItalic), kMaskItalic);
    document.place(0);
    // Without a selection no text changes; the format waits for the next letter, here the x.
    applyCharFormat(document, kMakeBold);
    document.type(u"x");
    EXPECT_EQ(BoldOf(document), "XaBCd");
    undo(document, true);
    EXPECT_EQ(BoldOf(document), "abcd");
    EXPECT_EQ(document.shown(), "a[bc]d");
}

// A cell is a sign if its code means something only in the font of signs. A letter that was merely
// given such a font is still a letter and takes any other font.
TEST(CharFormat, SignsKeepTheirFontAndTypedLettersDoNot) {
    EditedDocument document("a[bc]");
    const int32_t signs = document.m_FontTable->addFontByName("Wingdings"),
                  text = document.m_FontTable->addFontByName("Arial");
    const CCharFormat inSigns{{.fontIdFar = signs, .fontIdLatin = signs}, kMaskFonts | kMaskFontLatin},
        inText{{.fontIdFar = text, .fontIdLatin = text}, kMaskFonts | kMaskFontLatin};
    applyCharFormat(document, inSigns);
    // The code is set in the cell itself, since typing would give a letter. It lies in the private
    // use area of Unicode, where only the font says what is shown.
    document.at(1).getChar()->code = 0xF04A;
    const auto fonts = [&] {
        return std::pair(document.getCharAttr(*document.at(1).getChar()).fontIdLatin,
                         document.getCharAttr(*document.at(2).getChar()).fontIdLatin);
    };
    document.select(0, 3);
    applyCharFormat(document, inText);
    EXPECT_EQ(fonts(), std::pair(signs, text));
    // The selection holds two fonts by now, but the sign is passed over when the common font is
    // gathered.
    EXPECT_TRUE(gatherCharFormat(document).mask & kMaskFontLatin) << "the text has one font";
    applyCharFormat(document, inSigns);
    // By now the letter has the font of signs as well. The style takes it away from the letter and
    // leaves it to the sign.
    applyStyleByIndex(document, 1);
    EXPECT_EQ(fonts().first, signs);
    EXPECT_NE(fonts().second, signs);
}

TEST(CharFormat, ThePainterTakesAWordAndItsParagraph) {
    EditedDocument document("[one]\ntwo three");
    applyCharFormat(document, kMakeBold);
    setAlignment(document, ParaAlign::center);
    document.place(1);
    captureFormCopy(document);
    // Offset 10 is inside "three", behind its second letter. With only a caret the format goes to
    // the whole word and to its paragraph.
    document.place(10);
    pasteFormat(document);
    EXPECT_EQ(BoldOf(document), "ONE\ntwo THREE");
    EXPECT_EQ(document.shown(), "one\ntwo th|ree");
    EXPECT_EQ(document.caret().getParaAttr()->align, ParaAlign::center);
    // One step takes the bold type away again.
    undo(document);
    EXPECT_EQ(BoldOf(document), "ONE\ntwo three");

    // Offset 13 is the end of the text. In the empty paragraph after it there is no word to paint,
    // so the captured look goes to the letter typed next.
    document.place(13);
    document.type(u"\n");
    pasteFormat(document);
    document.type(u"x");
    EXPECT_EQ(BoldOf(document), "ONE\ntwo three\nX");
}

// The selection ends in front of the b without taking in any of its paragraph, so only the first
// one is aligned. That is why the two then differ in alignment and agree in their indent.
TEST(ParaFormat, ASelectionThatEndsWhereAParagraphBeginsLeavesItOut) {
    EditedDocument document("[a\n]b");
    setAlignment(document, ParaAlign::right);
    document.select(0, 3);
    EXPECT_EQ(gatherParagraphFormat(document).mask & (kMaskAlign | kMaskLeftIndent), kMaskLeftIndent);

    document.select(0, 3);
    deleteSelection(document);
    ASSERT_EQ(document.shown(), "|");
    document.type(u"a\n");
    // The rule above has an exception: with all of the text selected, the empty last paragraph is
    // included, although the selection ends where it begins.
    selectFlow(document.caret());
    setAlignment(document, ParaAlign::center);
    setFontSize(document, 1000);
    document.place(2);
    EXPECT_EQ(document.caret().getParaAttr()->align, ParaAlign::center) << "all text was selected";
    EXPECT_EQ(document.caret().m_TypingAttr.size, 1000);
    undo(document, true);

    document.select(0, 2);
    const int32_t style = document.m_StyleList->findByName("Numbering")->id;
    ASSERT_TRUE(applyStyleById(document, style));
    // The label of the style has put three cells in front of the a. The second paragraph now
    // begins at 5, so offset 6 is in its line and not in the first.
    EXPECT_EQ(document.at(0).line->m_nStyleId, style);
    EXPECT_NE(document.at(6).line->m_nStyleId, style);
}

// The left indent of a format stands for the side where lines begin. In a paragraph that runs from
// right to left, 200 is therefore stored as the right indent.
TEST(ParaFormat, OnSlidesTheLeftIndentIsWhereLinesBegin) {
    EditedDocument document("|one\ntwo\nthree");
    document.m_bSlides = true;
    const auto indents = [&](int32_t place) {
        const CParaAttr& attr = document.m_ParaAttrPool.get(document.at(place).line->m_nParaAttr);
        return std::pair(attr.leftIndent, attr.rightIndent);
    };
    CParaFormat turned{{}, kMaskRightToLeft};
    turned.attr.rightToLeft = true;
    CParaFormat indented = turned;
    indented.attr.leftIndent = 200;
    indented.mask |= kMaskLeftIndent;
    applyParagraphChange(document, indented);
    EXPECT_EQ(indents(0), std::pair(0, 200));

    captureFormCopy(document);
    document.place(5);
    applyParagraphChange(document, turned);
    // The same captured indent lands on the side that fits the target: on the right in the second
    // paragraph, which has been turned, and on the left in the third, which has not.
    pasteFormat(document);
    EXPECT_EQ(indents(5), std::pair(0, 200));
    document.place(9);
    pasteFormat(document);
    EXPECT_EQ(indents(9), std::pair(200, 0));
}

TEST(ParaFormat, TheStandardStyleKeepsTheLineSpacingOfANewDocument) {
    EditedDocument document("text|");
    const double spacing = document.caret().getParaAttr()->lineValue;
    ASSERT_TRUE(applyStyleByIndex(document, 0));
    EXPECT_EQ(document.caret().getParaAttr()->lineValue, spacing);
}

TEST(ParaFormat, StylesOfTheAppKeepTheTabsOfTheDocument) {
    EditedDocument document("text|");
    // A line holds only an index into the pool of formats. A change means a changed copy that is
    // added to the pool, not a change to an entry that other lines may share.
    CParaAttr attr = *document.caret().getParaAttr();
    attr.defaultTab = 708;
    document.at(0).line->m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    ASSERT_TRUE(applyStyleByIndex(document, 4));
    EXPECT_EQ(document.m_ParaAttrPool.get(document.at(0).line->m_nParaAttr).defaultTab, 708);
}

TEST(Lists, AreRenumberedByEachEdit) {
    EditedDocument document("[a\nb\nc]\ntext\nd");
    const std::string plain = ModelDump(document);
    setNumbering(document, 1, false);
    // Offset 4 is behind the a, after the three cells of its label. The two lines typed there
    // become items, and b and c move on from 2 and 3 to 4 and 5.
    document.place(4);
    document.type(u"\nx\ny");
    EXPECT_EQ(document.shown(), "1. a\n2. x\n3. y|\n4. b\n5. c\ntext\nd");
    // The y goes one level down and takes its first number from the item above it. The line typed
    // after it stays on that level, and the outer count goes on behind both.
    increaseListLevel(document);
    document.type(u"\nz");
    EXPECT_EQ(document.shown(), "1. a\n2. x\n2.1. y\n2.2. z|\n3. b\n4. c\ntext\nd");
    // Takes out the a, its paragraph mark and the label of the next item. The x joins the first
    // item, and the deeper items now count below 1.
    document.select(3, 8);
    deleteSelection(document);
    EXPECT_EQ(document.shown(), "1. |x\n1.1. y\n1.2. z\n2. b\n3. c\ntext\nd");
    // Offset 22 is right in front of the b: 5 cells for the first line, 7 for each of the two
    // deeper ones and 3 for the label. A backspace there removes the label, not the line break.
    document.place(22);
    document.type(u"\b");
    EXPECT_EQ(document.shown(), "1. x\n1.1. y\n1.2. z\n|b\n2. c\ntext\nd");
    document.place(32);
    setNumbering(document, 1, false);
    // Neither of the two new lines keeps a number: a break in an item that is still empty ends the
    // list.
    document.type(u"\n\n");
    EXPECT_EQ(document.shown(), "1. x\n1.1. y\n1.2. z\nb\n2. c\ntext\n1. d\n\n|");
    undo(document, true);
    EXPECT_EQ(ModelDump(document), plain);
}

// With a selection the style makes items of all its paragraphs, and with a caret only of the one
// it is in. The code of the bullet is the letter l, which is how it appears in the shown text.
TEST(Lists, AStyleMakesThemWithTheirLabels) {
    EditedDocument document("[a\nb]\nc");
    const std::string plain = ModelDump(document);
    const auto apply = [&](const char* name) {
        return applyStyleById(document, document.m_StyleList->findByName(name)->id);
    };
    ASSERT_TRUE(apply("Numbering"));
    EXPECT_EQ(document.shown(), "1. [a\n2. b]\nc");
    const std::string numbered = ModelDump(document);
    ASSERT_TRUE(apply("Bullet"));
    EXPECT_EQ(document.shown(), "l [a\nl b]\nc");
    undo(document);
    // Only the a gets a bullet, and the b, which had been 2, becomes the first number of its list.
    document.place(3);
    ASSERT_TRUE(apply("Bullet"));
    EXPECT_EQ(document.shown(), "l |a\n1. b\nc");
    undo(document);
    EXPECT_EQ(ModelDump(document), numbered);
    undo(document);
    EXPECT_EQ(ModelDump(document), plain);

    document.select(0, 3);
    ASSERT_TRUE(apply("Numbering"));
    // The style is applied again to a paragraph that is an item already. It must neither start a
    // second list nor take the number away.
    document.place(3);
    ASSERT_TRUE(apply("Numbering"));
    EXPECT_EQ(document.shown(), "1. |a\n2. b\nc");
}

TEST(Lists, GainAndLoseOneItemByTheFormatPainter) {
    EditedDocument document("[a\nb\nc]\nd");
    setNumbering(document, 1, false);
    const auto paint = [&](int32_t from, int32_t to) {
        document.place(from);
        captureFormCopy(document);
        document.place(to);
        pasteFormat(document);
        return document.shown();
    };
    // Offset 16 is at the end of the plain d and offset 8 in front of the b. The missing number is
    // copied like any other format, and c moves up to 2.
    EXPECT_EQ(paint(16, 8), "1. a\n|b\n2. c\nd");
    undo(document);
    document.place(16);
    // The same offset now lies in the new label of d. Copied from there, the b gets the bullet and
    // c is counted as 2.
    setBullets(document, 1);
    EXPECT_EQ(paint(16, 8), "1. a\nl |b\n2. c\nl d");
}

// Both commands accept "no list", but each removes only its own kind and leaves the items of the
// other kind in the same selection alone.
TEST(Lists, LoseEitherTheirNumbersOrTheirBullets) {
    EditedDocument document("[a\nb]\nc");
    setNumbering(document, 1, false);
    document.place(8);
    setBullets(document, 1);
    selectFlow(document.caret());
    ASSERT_EQ(document.shown(), "1. [a\nl b\nc]");
    setNumbering(document, kNoList, false);
    EXPECT_EQ(document.shown(), "[a\nl b\nc]");
    undo(document);
    selectFlow(document.caret());
    setBullets(document, kNoList);
    EXPECT_EQ(document.shown(), "1. [a\nb\nc]");
}

TEST(Lists, StayOneWithOtherTextBetweenTheirItems) {
    EditedDocument document("[a\nb\nc\nd\ne]");
    setNumbering(document, 1, false);
    document.place(13);
    removeNumbering(document);
    // The c has lost the three cells of its label, so offset 13 now falls into the label of d. A
    // caret placed in a label ends up behind it.
    document.place(13);
    ASSERT_EQ(document.shown(), "1. a\n2. b\nc\n3. |d\n4. e");
    // The plain c between them does not part the list: d goes below b and becomes 2.1.
    increaseListLevel(document);
    EXPECT_EQ(document.shown(), "1. a\n2. b\nc\n2.1. |d\n3. e");
    const int32_t deeper = document.caret().getParaAttr()->leftIndent;
    captureFormCopy(document);
    decreaseListLevel(document);
    EXPECT_EQ(document.shown(), "1. a\n2. b\nc\n3. |d\n4. e");

    document.place(10);
    // The captured format carries the list and its level. The c joins at the deeper level with the
    // indent that d had there, while d and e keep their numbers.
    pasteFormat(document);
    EXPECT_EQ(document.shown(), "1. a\n2. b\n2.1. |c\n3. d\n4. e");
    EXPECT_EQ(document.caret().getParaAttr()->leftIndent, deeper);
    undo(document);
    // A plain paragraph between two items joins their list instead of beginning one.
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "1. a\n2. b\n3. |c\n4. d\n5. e");
    undo(document);
    document.place(8);
    removeNumbering(document);
    EXPECT_EQ(document.shown(), "1. a\n|b\nc\n2. d\n3. e");
}

TEST(Lists, AreCountedAnewBehindOtherTextWhenAnItemIsDeleted) {
    EditedDocument document("[a\nb\nc\nd\ne]");
    setNumbering(document, 1, false);
    // From in front of the c to behind the d, the label of d included.
    document.select(13, 19);
    removeNumbering(document);
    ASSERT_EQ(document.shown(), "1. a\n2. b\n[c\nd]\n3. e");
    const std::string before = ModelDump(document);
    // The b goes with its paragraph mark, so its label goes too and the plain c moves up. The only
    // item left to renumber, e, stands behind two plain paragraphs.
    document.select(8, 10);
    deleteSelection(document);
    EXPECT_EQ(document.shown(), "1. a\n|c\nd\n2. e");
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
}

// The bullet is on a deeper level and uses up no number of the outer one. So c is the second item,
// although a line with a sign stands between.
TEST(Lists, GoOnBelowDeeperBullets) {
    EditedDocument document("[a\nb\nc]");
    setNumbering(document, 1, false);
    document.place(8);
    increaseListLevel(document);
    setBullets(document, 4);
    editTextAt(document, getFlowAt(document.caret().getLocation()).end);
    setNumbering(document, 1, false);
    EXPECT_TRUE(document.shown().ends_with("\n2. c|")) << document.shown();
}

TEST(Lists, InTheTextBelowAHeadingAreNotTheHeadings) {
    EditedDocument document("Chapter\ntext\nitem\nNext");
    // The second offset is inside "Next", which begins at 18.
    for (const int32_t heading : {0, 19}) {
        document.place(heading);
        ASSERT_TRUE(applyStyleById(document, document.m_StyleList->findByName("Heading1")->id));
    }
    document.select(0, 22);
    setNumbering(document, 1, false);
    document.select(14, 26);
    removeNumbering(document);
    ASSERT_EQ(document.shown(), "1. Chapter\n[text\nitem]\n2. Next");
    document.place(16);
    // The list of the headings goes on around this text, but an item in body text does not join it
    // and starts at 1.
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "1. Chapter\ntext\n1. |item\n2. Next");
    document.place(11);
    // The new item does join the list right below it, which moves on to 2. The heading at the end
    // keeps its number.
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "1. Chapter\n1. |text\n2. item\n2. Next");
}

// Its pages are sheets, unless the text runs on from one to the next.
TEST(Lists, BeginWithOneOnANewPageOfANote) {
    for (const DocumentType type : {DocumentType::note, DocumentType::docx}) {
        EditedDocument document("[a\nb]\nc");
        document.m_nTypeCode = type;
        setNumbering(document, 1, false);
        // Turns the paragraph mark behind the b into a page break. The c, at 10, then begins a new
        // page and is numbered on its own.
        document.at(9).getChar()->setSubKind(kPageBreak);
        document.place(10);
        setNumbering(document, 1, false);
        // Only in a note does the page break start the count again; in the other type the same
        // text goes on with 3.
        EXPECT_EQ(document.shown(), type == DocumentType::note ? "1. a\n2. b\f1. |c" : "1. a\n2. b\f3. |c");
    }
}

TEST(Lists, TakeInTheLinesThatAreNumberedInFrontOfThem) {
    EditedDocument document("a\nb\n[c\nd]");
    ASSERT_TRUE(setNumbering(document, 1, false));
    document.place(0);
    document.select(0, 3);
    // The list below is taken in, and its items change from 1 and 2 to 3 and 4. All this is a
    // single step for undo.
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "1. [a\n2. b]\n3. c\n4. d");
    undo(document);
    EXPECT_EQ(document.shown(), "[a\nb]\n1. c\n2. d");
}

// Two lists with the same kind of numbers stay apart when plain paragraphs are between them. On
// the deeper level the second list starts with 1.1 and not below the 2 of the first.
TEST(Lists, OfOneKindAreCountedApart) {
    EditedDocument document("[a\nb]\ntext\nc\nd\ne");
    setNumbering(document, 1, false);
    document.select(17, 20);
    setNumbering(document, 1, false);
    ASSERT_EQ(document.shown(), "1. a\n2. b\ntext\nc\n1. [d\n2. e]");
    const std::string numbered = ModelDump(document);
    increaseListLevel(document);
    EXPECT_EQ(document.shown(), "1. a\n2. b\ntext\nc\n1.1. [d\n1.2. e]");
    decreaseListLevel(document);
    EXPECT_EQ(document.shown(), "1. a\n2. b\ntext\nc\n1. [d\n2. e]");
    undo(document);
    undo(document);
    EXPECT_EQ(ModelDump(document), numbered);

    // The c lies between both lists and joins the one it touches, not the one beyond "text".
    document.place(15);
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "1. a\n2. b\ntext\n1. |c\n2. d\n3. e");
}

TEST(Lists, HaveTheirLabelsInPlaceWhenTheseNoLongerTakeSeveralLines) {
    EditedDocument document("one|");
    CNumberingDef definition = buildPreset(15, {});
    definition.levels[0].align = ParaAlign::right;
    ASSERT_TRUE(applyNumbering(document, definition, false));
    // Where the first cell of the label stands in its line, for the comparison after undo.
    const int32_t start = document.caret().getLine()->m_Positions.front();
    CParaFormat narrow{{}, kMaskLeftIndent};
    narrow.attr.leftIndent = 100'000;
    ASSERT_TRUE(applyParagraphChange(document, narrow));
    // The huge indent leaves so little room that the first line holds a single cell, and the label
    // is spread over several lines. After undo it fits into one again, and its cells must be
    // placed anew.
    ASSERT_EQ(document.caret().getFrame()->getFirstLine()->getCharCount(), 1);
    ASSERT_TRUE(undo(document));
    EXPECT_EQ(document.caret().getLine()->m_Positions.front(), start);
}

TEST(Lists, GiveTheLookOfTheirLabelsToNoText) {
    EditedDocument document;
    const CFrame& table = AddTable(document, 1, 1).getFrame();
    // Read before the bullet is set, while the first cell of the line is still text.
    const int32_t font = document.getCharAttr(*table.m_pAnchorLine->getChar(0)).fontIdLatin;
    document.select(0, 1);
    ASSERT_TRUE(setBullets(document, 1));
    CLine& label = *table.m_pAnchorLine->getParaFirstLine();
    // The label stands in a line of its own in front of the table's line. The caret at the end of
    // that line has only the bullet next to it, and typing must still use the font of the text.
    ASSERT_NE(&label, table.m_pAnchorLine);
    document.caret().moveTo(&label, label.getCharCount());
    EXPECT_EQ(document.caret().m_TypingAttr.fontIdLatin, font);
}

// From the mark, files take the look of the label.
TEST(Lists, ShowTheLabelOfAnEmptyItemWhoseEndIsHidden) {
    // The document consists of nothing but its paragraph mark, and that mark is made hidden. The
    // label gets a look from it and must not be hidden with it.
    EditedDocument document;
    CTextChar& end = *document.at(0).line->getChar(0);
    CCharAttr hidden = document.getCharAttr(end);
    hidden.hidden = true;
    end.attrIndex = document.m_CharAttrPool.findOrAdd(hidden);
    setNumbering(document, 1, false);
    ASSERT_TRUE(IsListLabelChar(*document.at(0).line->getChar(0)));
    EXPECT_FALSE(document.getCharAttr(*document.at(0).line->getChar(0)).hidden);
}

// The number takes its look from the paragraph mark. The mark follows only when the whole text of
// the item gets the format, and not when a part that reaches the end does.
TEST(Lists, KeepTheLookOfTheMarkWhenTheLastWordGetsAnother) {
    EditedDocument document("milk and|\nx");
    setNumbering(document, 1, false);
    const auto isMarkBold = [&] {
        return (document.getCharAttr(*document.at(11).getChar()).effects & kBold) != 0;
    };
    // Offsets 9 to 11 are the last two letters. The mark at 11 is just outside the selection, as
    // it also is below, where the selection begins at the first letter.
    document.select(9, 11);
    applyCharFormat(document, kMakeBold);
    EXPECT_EQ(BoldOf(document), "1. milk aND\nx");
    EXPECT_FALSE(isMarkBold());
    document.select(3, 11);
    applyCharFormat(document, kMakeBold);
    EXPECT_TRUE(isMarkBold());
}

// The table's own line would get a number that stands beside it.
TEST(Lists, GoThroughTheTablesInTheText) {
    EditedDocument document("a\n|\nb");
    const CTable& table = AddTable(document, 1, 2);
    // The text of the document and that of the cells are compared apart, since the first shows
    // only @ for the table.
    const auto expect = [&](std::string_view text, std::string_view cells) {
        EXPECT_EQ(document.shown(), text);
        std::string labels;
        for (const CFrame* cell : table.getCellFrames()) labels += ShownText(document, cell->getFirstLine());
        EXPECT_EQ(labels, cells);
    };
    selectFlow(document.caret());
    setNumbering(document, 1, false);
    // The count runs from the a through both cells and on to the empty line behind the table. The
    // line with the table gets no number.
    expect("1. [a\n@\n4. \n5. b]", "2. 3. ");
    document.place(4);
    // One more item in front of the table moves the numbers in the cells as well.
    document.type(u"\n");
    expect("1. a\n2. |\n@\n5. \n6. b", "3. 4. ");
    undo(document);
    expect("1. a|\n@\n4. \n5. b", "2. 3. ");
    // Offset 3 is behind the label of the empty first cell, where a backspace removes the number.
    // The count then passes from the a to the second cell.
    editTextAt(document, {table.getCellFrames()[0]->getFirstLine(), 3});
    document.type(u"\b");
    expect("1. a\n@\n3. \n4. b", "|2. ");
}

TEST(Lists, GoOnInNewRows) {
    EditedDocument document("a\n|");
    AddTable(document, 2, 1);
    // The cells are looked up at every use, since rows come and go below.
    const auto cells = [&] { return document.m_Frames.getFirst()->getTable()->getCellFrames(); };
    const auto labels = [&] {
        std::string all;
        // Two characters are the number and its dot; the caret, which stands behind the label, is
        // cut off.
        for (const CFrame* cell : cells()) all += ShownText(document, cell->getFirstLine()).substr(0, 2);
        return all;
    };
    document.m_TableSelection->select(*cells().front()->m_pCell, *cells().back()->m_pCell);
    setNumbering(document, 1, false);
    ASSERT_EQ(labels(), "1.2.");
    // A row above the first one and a row below the last one, each of which must get an item of
    // the list that is there.
    for (const auto& [side, cell] : {std::pair(InsertSide::above, 0), {InsertSide::below, 1}}) {
        editTextAt(document, {cells()[cell]->getFirstLine(), 3});
        ASSERT_TRUE(insertRowsOrColumns(document, side));
        EXPECT_EQ(labels(), "1.2.3.");
        undo(document);
        EXPECT_EQ(labels(), "1.2.");
    }
}

// The history keeps a limited number of records.
TEST(Lists, ThroughALargeTableAreUndoneOneByOne) {
    EditedDocument document("a\n|\nb");
    // 320 cells: the change has to be one step in the history, however many paragraphs it touches.
    AddTable(document, 80, 4);
    std::vector<std::string> states{ModelDump(document)};
    for (const bool numbered : {true, false}) {
        document.place(0);
        selectFlow(document.caret());
        ASSERT_TRUE(numbered ? setNumbering(document, 1, false) : setNumbering(document, kNoList, false));
        states.push_back(ModelDump(document));
    }
    for (const int state : {1, 0}) {
        ASSERT_TRUE(undo(document));
        // A plain comparison, because a failed EXPECT_EQ would print two dumps of this size. The
        // same holds for the other large table below.
        EXPECT_TRUE(ModelDump(document) == states[state]) << state;
    }
    redo(document, true);
    EXPECT_TRUE(ModelDump(document) == states.back());
}

TEST(ParaFormat, AStyleMayHaveNoSpaceBetweenItsParagraphs) {
    for (const bool drops : {true, false}) {
        EditedDocument document("ab|\nnext");
        CStyle close{.name = "Close"};
        close.paraFormat.attr.spaceBefore = close.paraFormat.attr.spaceAfter = 200;
        close.paraFormat.attr.dropsSpaceBetween = drops;
        CStyle& added = *document.m_StyleList->findById(document.m_StyleList->append(close));
        // The style is its own successor, so the paragraph that a line break makes has it as well.
        // Only neighbours of the same style can lose the space between them.
        added.nextId = added.id;
        ASSERT_TRUE(applyStyleById(document, added.id));
        document.type(u"\n");
        const CParaAttr first = getSeenFormat(document, *document.at(0).line),
                        second = getSeenFormat(document, *document.caret().getLine());
        EXPECT_EQ(first.spaceBefore, 200);
        // The space goes on both sides of the shared border and nowhere else: 200 stays above the
        // first paragraph and below the second, whose next neighbour has another style.
        EXPECT_EQ(first.spaceAfter, drops ? 0 : 200);
        EXPECT_EQ(second.spaceBefore, drops ? 0 : 200);
        EXPECT_EQ(second.spaceAfter, 200);

        document.place(2);
        const auto below = [&] { return getSeenFormat(document, *document.at(0).line).spaceAfter; };
        ASSERT_TRUE(insertTable(document, 1, 1, 0));
        EXPECT_EQ(below(), 200) << "a table is between them";
        undo(document);
        EXPECT_EQ(below(), drops ? 0 : 200);
        document.place(2);
        // Deletes the mark behind "ab" and so joins the two paragraphs of the style. The next
        // neighbour is then "next", which has another one.
        deleteChar(document, Side::after);
        EXPECT_EQ(below(), 200) << "the other one is gone";
        undo(document, true);
        redo(document, true);
        EXPECT_EQ(below(), 200);

        document.place(0);
        // Five hundred letters make the paragraph break into lines. The line above the last one
        // has the same style but belongs to the same paragraph, so it must not count as a
        // neighbour.
        for (int word = 0; word < 100; ++word) document.type(u"word ");
        const CLine& last = *document.caret().getLine();
        EXPECT_FALSE(last.m_bParaStart);
        EXPECT_EQ(getSeenFormat(document, last).spaceBefore, 200) << "its own lines are no neighbours";
    }
}

TEST(Lists, GoOnFromNoteToNote) {
    for (const NoteSubKind kind : {kFootnoteRef, kEndnoteRef}) {
        EditedDocument document("abc|");
        const NoteKind notes = kind == kFootnoteRef ? NoteKind::footnote : NoteKind::endnote;
        const auto numberOf = [&](int32_t note) {
            // The first character of the label, enough for numbers below ten.
            return getLabelRange(*findNoteLine(document, notes, note)).start.getChar()->code;
        };
        // Each mark takes up one cell, so the places behind a, b and c are 1, 3 and 5.
        for (const int32_t place : {1, 3, 5}) {
            document.place(place);
            AddNote(document, kind, u"item");
        }
        for (const int32_t note : {1, 2, 3}) {
            editTextAt(document, {findNoteLine(document, notes, note), 1});
            EXPECT_TRUE(setNumbering(document, 1, false));
        }
        EXPECT_EQ(numberOf(3), u'3');
        // Deletes the mark of the first note and the note with it. The two notes that are left
        // must be counted from one again.
        document.select(1, 2);
        EXPECT_TRUE(deleteSelection(document));
        EXPECT_EQ(numberOf(1), u'1');
        EXPECT_EQ(numberOf(2), u'2');
        EXPECT_TRUE(undo(document));
        EXPECT_EQ(numberOf(3), u'3');
    }
}

TEST(Lists, GoOnFromCellToCell) {
    EditedDocument document;
    const std::vector<CFrame*> cells = AddTable(document, 3, 2).getCellFrames();
    const auto labels = [&] {
        std::string all;
        // In a table of two columns the cells 0, 2 and 4 are the left one.
        for (const int cell : {0, 2, 4}) all += ShownText(document, cells[cell]->getFirstLine());
        return all;
    };
    document.m_TableSelection->select(*cells[0]->m_pCell, *cells[4]->m_pCell);
    // The third argument may be either value here; the numbers are the same.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(setNumbering(document, 1, i > 0));
        EXPECT_EQ(labels(), "1. 2. 3. ");
    }
    ASSERT_TRUE(increaseListLevel(document));
    EXPECT_EQ(labels(), "1.1. 1.2. 1.3. ");
    // The two lower cells go down from the second level to the third and count below the 1.1 of
    // the first. Moving all three up again keeps the difference between them.
    document.m_TableSelection->select(*cells[2]->m_pCell, *cells[4]->m_pCell);
    ASSERT_TRUE(increaseListLevel(document));
    EXPECT_EQ(labels(), "1.1. 1.1.1. 1.1.2. ");
    document.m_TableSelection->select(*cells[0]->m_pCell, *cells[4]->m_pCell);
    ASSERT_TRUE(decreaseListLevel(document));
    EXPECT_EQ(labels(), "1. 1.1. 1.2. ");
    undo(document, true);
    ASSERT_TRUE(setNumbering(document, 1, false));
    document.m_TableSelection->clear();

    const auto edit = [&](CFrame* cell, auto change) {
        // Behind the label if there is one. A numbered empty cell has four cells of text, three
        // for the label and one for the mark; a plain empty one has only its mark and gets offset
        // 0.
        editTextAt(document, {cell->getFirstLine(), cell->getFirstLine()->getCharCount() > 3 ? 3 : 0});
        change();
        return ShownText(document, cell->getFirstLine());
    };
    const auto outdentAgain = [&] { return increaseListLevel(document) && decreaseListLevel(document); };
    EXPECT_EQ(edit(cells[2], [&] { document.type(u"b\nc\nd"); }), "2. b\n3. c\n4. d|");
    // The item counts below the 1 in the cell above, and the next line of the same cell goes on
    // with 2.
    EXPECT_EQ(edit(cells[2], [&] { increaseListLevel(document); }), "1.1. |b\n2. c\n3. d");
    undo(document);
    EXPECT_EQ(edit(cells[2], outdentAgain), "2. |b\n3. c\n4. d");
    EXPECT_EQ(edit(cells[2], [&] { removeNumbering(document); }), "|b\n2. c\n3. d");
    EXPECT_EQ(edit(cells[2], [&] { setNumbering(document, 1, false); }), "2. |b\n3. c\n4. d");
    // This cell is in the right column. It does not join the list that runs down the left one.
    EXPECT_EQ(edit(cells[3], [&] { setNumbering(document, 1, false); }), "1. |") << "a list of its own";
}

// An app may try a format out and discard it. That must not cost the one before.
TEST(Formats, ThatAreSetAlreadyMakeNoStep) {
    for (const std::string_view text : {"a[bc]d", "abcd|"}) {
        EditedDocument document(text);
        const std::string plain = ModelDump(document);
        setFontSize(document, 480);
        const std::string large = ModelDump(document);
        setFontSize(document, 480);
        // What is discarded is the second call, which changed nothing. The size that the first one
        // set has to stay.
        EXPECT_TRUE(discardLastFormatChange(document));
        EXPECT_EQ(ModelDump(document), large);
        // Of these three calls only the first changes anything. One undo must therefore lead back
        // to the large text and the next to the plain one.
        setAlignment(document, ParaAlign::center);
        setAlignment(document, ParaAlign::center);
        setFontSize(document, 480);
        undo(document);
        EXPECT_EQ(ModelDump(document), large);
        undo(document);
        EXPECT_EQ(ModelDump(document), plain);
        EXPECT_FALSE(undo(document));
    }
}

// The history keeps a limited number of records.
TEST(Formats, OfASelectionReachTheTablesInIt) {
    EditedDocument document("before|\nafter");
    CTable& table = AddTable(document, 1, 2);
    // Kept because the checks below find the table by its id, so that they still reach it when
    // undo and redo have rebuilt it.
    const int32_t id = table.getFrame().getId();
    for (CFrame* cell : table.getCellFrames()) {
        editTextAt(document, {cell->getFirstLine(), 0});
        document.type(u"cell");
    }
    document.select(0, 14);
    const std::string before = ModelDump(document), shown = document.shown();
    const auto expectCells = [&](uint16_t effects, ParaAlign align) {
        for (const CFrame* cell : document.findFrameById(id)->getTable()->getCellFrames()) {
            const CLine& line = *cell->getFirstLine();
            EXPECT_EQ(document.getCharAttr(*line.getChar(0)).effects, effects);
            EXPECT_EQ(document.m_ParaAttrPool.get(line.m_nParaAttr).align, align);
        }
    };
    // Two commands and thus two steps, each of which covers the text and the cells together.
    ASSERT_TRUE(applyCharFormat(document, kMakeBold) && setAlignment(document, ParaAlign::center));
    expectCells(kBold, ParaAlign::center);
    EXPECT_EQ(gatherCharFormat(document).attr.effects, kBold);
    const std::string after = ModelDump(document);
    undo(document);
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
    EXPECT_EQ(document.shown(), shown);
    redo(document);
    redo(document);
    EXPECT_EQ(ModelDump(document), after);
}

TEST(Formats, OfAllCellsOfALargeTableAreUndoneOneByOne) {
    EditedDocument document;
    const CTable& table = AddTable(document, 80, 4);
    document.m_TableSelection->select(*table.getFirstCell(), *table.getFirstCell());
    document.m_TableSelection->selectAllCells();
    // states[i] is the document before change i, and the last entry is the one after all of them.
    // Undo goes through them backwards: step 5 has to lead to states[4].
    std::vector<std::string> states{ModelDump(document)};
    const std::function<bool()> changes[] = {
        [&] { return setNumbering(document, 1, false); },
        [&] { return setFontSize(document, 480); },
        [&] { return setAlignment(document, ParaAlign::center); },
        [&] { return applyStyleByIndex(document, 1); },
        [&] { return setFrameVerticalAlignment(document, TextAnchor::bottom); },
    };
    for (const auto& change : changes) {
        ASSERT_TRUE(change());
        states.push_back(ModelDump(document));
    }
    for (size_t step = std::size(changes); step > 0; --step) {
        ASSERT_TRUE(undo(document));
        EXPECT_TRUE(ModelDump(document) == states[step - 1]) << "step " << step;
    }
    EXPECT_FALSE(undo(document));
    redo(document, true);
    EXPECT_TRUE(ModelDump(document) == states.back());
}

// A bullet is the right sign only in its own font, so it follows the text in size but not in font.
// A number is readable in any font of text and takes the one of its item.
TEST(Lists, BulletsKeepTheirFontAndNumbersFollowThatOfTheText) {
    EditedDocument document("[a]");
    setBullets(document, 2);
    const int32_t font = document.getCharAttr(*document.at(0).getChar()).fontIdLatin;
    applyCharFormat(document, {{.fontIdFar = 0, .size = 400}, kMaskFonts | kMaskSizes});
    EXPECT_EQ(document.getCharAttr(*document.at(0).getChar()).fontIdLatin, font);
    EXPECT_EQ(document.getCharAttr(*document.at(0).getChar()).size, 400);
    EXPECT_TRUE(getParagraphBulletInfo(document)->isBullet);

    EditedDocument numbered("[a\nb]");
    setNumbering(numbered, 1, false);
    const int32_t other = numbered.m_FontTable->addFontByName("Rare");
    applyCharFormat(numbered, {{.fontIdFar = other, .fontIdLatin = other}, kMaskFonts | kMaskFontLatin});
    for (const CLine* line = numbered.at(0).line; line; line = line->getNextLine())
        for (const CTextChar& cell : line->m_Chars) EXPECT_EQ(document.getCharAttr(cell).fontIdLatin, other);
}

TEST(Lists, TheNumberOfALineThatBeginsWithASignIsReadable) {
    EditedDocument document("[xa]");
    // The default look with only the font changed. The sign must be in place before the list is
    // made, because the number finds it as the first cell of the text.
    CCharAttr look = document.m_CharAttrPool.m_Default;
    look.fontIdLatin = document.m_FontTable->addFontByName("Wingdings");
    *document.at(0).getChar() = {document.m_CharAttrPool.findOrAdd(look), 0xF0E0};
    setNumbering(document, 1, false);
    // The number has not taken the font of the sign and reads "1. ". The sign itself comes out as
    // the arrow it shows.
    EXPECT_EQ(document.at(0).line->getPage()->getPlainText(), u"1. \u2192a\n\n");
}

// A bullet is stored as a letter, and its capital would be another sign in that font. The label
// therefore drops both kinds of capitals, while the text, which begins at 2 behind the label,
// keeps them.
TEST(Lists, BulletsInCapitalsAreTheSameSigns) {
    for (bool CCharAttr::*capitals : {&CCharAttr::allCaps, &CCharAttr::smallCaps}) {
        EditedDocument document("[a]");
        CTextChar& letter = *document.at(0).getChar();
        CCharAttr look = document.getCharAttr(letter);
        look.*capitals = true;
        look.size2 = look.size / 2;
        letter.attrIndex = document.m_CharAttrPool.findOrAdd(look);
        setBullets(document, 1);
        EXPECT_FALSE(ShowsCapitals(document.getCharAttr(*document.at(0).getChar())));
        EXPECT_TRUE(document.getCharAttr(*document.at(2).getChar()).*capitals);
    }
}

TEST(Lists, OnSlidesHaveRoomForLabelsOfTheirSize) {
    EditedDocument document("[a]");
    document.m_bSlides = true;
    setFontSize(document, 640);
    applyCharFormat(document, {{.effects = kBold | kItalic}, kMaskBold | kMaskItalic});
    setBullets(document, 1);
    // The bullet takes the size of the text but neither its bold nor its italic type.
    EXPECT_EQ(document.getCharAttr(*document.at(0).getChar()).effects, 0);
    // The first line begins 800 to the left of the others, which is the room for a label at size
    // 640. The tab behind the bullet leads to the text.
    EXPECT_EQ(document.caret().getParaAttr()->firstIndent, -800);
    EXPECT_EQ(document.at(1).getChar()->code, '\t');
}

// The bold a and the plain b are numbered by one command, and each number takes the look of its
// own paragraph and not that of the first.
TEST(Lists, OnSlidesNumbersLookLikeTheirOwnText) {
    EditedDocument document("[a]\nb");
    document.m_bSlides = true;
    applyCharFormat(document, {{.effects = kBold}, kMaskBold});
    selectFlow(document.caret());
    setNumbering(document, 1, false);
    const CLine& first = *document.at(0).line;
    EXPECT_EQ(document.getCharAttr(*first.getChar(0)).effects, kBold);
    EXPECT_EQ(document.getCharAttr(*first.getNextLine()->getChar(0)).effects, 0);
}

TEST(Lists, OnSlidesPassOverBlankLinesAsFilesDo) {
    EditedDocument document("[a\n\nb]");
    document.m_bSlides = true;
    setNumbering(document, 1, false);
    // The blank line gets no label and uses up no number. On slides a tab follows the number
    // instead of a space.
    EXPECT_EQ(document.shown(), "1.\t[a\n\n2.\tb]");
}

TEST(Lists, OnSlidesGiveNumbersOnlyToItemsWithText) {
    EditedDocument document("a\n|");
    document.m_bSlides = true;
    // The blank line shows nothing yet but belongs to the list from now on: the b typed into it
    // gets a number at once.
    setNumbering(document, 1, false);
    EXPECT_EQ(document.shown(), "a\n|");
    document.type(u"b\nc\n");
    EXPECT_EQ(document.shown(), "a\n1.\tb\n2.\tc\n|");
    const std::string before = ModelDump(document);
    // Offset 5 is the b, behind "a", its mark and the three cells of the label. When the item is
    // empty its number goes and c becomes 1; the next letter brings the number back.
    document.select(5, 6);
    deleteSelection(document);
    EXPECT_EQ(document.shown(), "a\n|\n1.\tc\n");
    document.type(u"x");
    EXPECT_EQ(document.shown(), "a\n1.\tx|\n2.\tc\n");
    undo(document);
    undo(document);
    EXPECT_EQ(ModelDump(document), before);

    // The prompt of a placeholder stands behind its number.
    EditedDocument placeholder("|");
    placeholder.m_bSlides = true;
    // An empty placeholder counts as an item with text as long as it is one line. After a line
    // break it holds two blank lines, and neither has a number.
    placeholder.caret().getFrame()->m_nPlaceholderType = 1;
    setNumbering(placeholder, 1, false);
    EXPECT_EQ(placeholder.shown(), "1.\t|");
    placeholder.type(u"\n");
    EXPECT_EQ(placeholder.shown(), "\n|");
}

TEST(Lists, OnSlidesBlankLinesWithBulletsAreNotCountedEither) {
    EditedDocument document("[a\n\nb\n]");
    setBullets(document, 1);  // in a text document, where blank lines have them as well
    document.m_bSlides = true;
    setNumbering(document, 1, false);
    // The blank line keeps the bullet it had and is passed over in the count. The empty paragraph
    // at the end never had one, as the selection ends where it begins.
    EXPECT_EQ(document.shown(), "1.\t[a\nl \n2.\tb\n]");
}

TEST(Links, AreMadeChangedAndRemoved) {
    EditedDocument document("see |");
    const std::string plain = ModelDump(document);
    insertHyperlink(document, "http://a", "here");
    EXPECT_EQ(document.shown(), "see {here}|");
    // Other programs show no link that looks like plain text.
    EXPECT_EQ(document.getCharAttr(*document.at(6).getChar()).textColor, 0xFF0000u);
    EXPECT_TRUE(document.getCharAttr(*document.at(6).getChar()).effects & kUnderline);
    // The look of a link ends with it: what is typed behind it is plain.
    EXPECT_EQ(document.caret().m_TypingAttr, CCharAttr(document.m_CharAttrPool.m_Default));
    insertHyperlink(document, "http://b", "there");
    EXPECT_EQ(document.shown(), "see {here}{there}|");
    // Inside the first link, behind "he". The command now changes that link, its address and its
    // text, and does not put a new one into it.
    document.place(7);
    insertHyperlink(document, "http://c", "where");
    CRange marked;
    EXPECT_EQ(findHyperlinkAtCaret(document, marked)->m_strTarget, "http://c");
    document.place(7);
    // Removes the two marks of the field and leaves the text, without the colour and the
    // underline. The caret is then in no link, so a second call has nothing to do.
    EXPECT_TRUE(removeHyperlink(document));
    EXPECT_EQ(document.shown(), "see wh|ere{there}");
    EXPECT_EQ(document.getCharAttr(*document.at(7).getChar()), CCharAttr(document.m_CharAttrPool.m_Default));
    EXPECT_FALSE(removeHyperlink(document));
    undo(document, true);
    EXPECT_EQ(ModelDump(document), plain);
}

TEST(Links, AreMadeOfExactlyWhatIsSelected) {
    // One address for each field that starts in the line, in the order of the text. Another kind
    // of field would make the cast throw and fail the test.
    const auto addresses = [](EditedDocument& document) {
        std::string all;
        for (const CTextChar& cell : document.at(0).line->m_Chars)
            if (GetFieldSubKind(cell) & kFieldStart)
                all +=
                    Utf16ToUtf8(
                        dynamic_cast<CHyperlink&>(*document.m_FieldList->findById(cell.code)).m_strTarget) +
                    " ";
        return all;
    };
    // With the first link in place, "our" is at 3 to 6, "big" at 7 to 10 and "site" at 11 to 15. A
    // part is cut out and the rest keeps the old address. If the text given is that of the whole
    // link, as in the fourth case, all of it gets the new address, although only "big" is
    // selected.
    const struct {
        int32_t from, to;
        const char *text, *shown, *addresses;
    } cases[] = {{7, 10, "big", "a {our }{big}{ site} z", "old new old "},
                 {3, 6, "our", "a {our}{ big site} z", "new old "},
                 {3, 15, "our big site", "a {our big site} z", "new "},
                 {7, 10, "our big site", "a {our big site} z", "new "},
                 {0, 6, "a our", "{a our}{ big site} z", "new old "},
                 {0, 18, "", "{a our big site z}", "new "}};
    for (const auto& [from, to, text, shown, after] : cases) {
        SCOPED_TRACE(shown);
        EditedDocument document("a [our big site] z");
        insertHyperlink(document, "old", "our big site");
        const std::string before = ModelDump(document);
        document.select(from, to);
        EXPECT_TRUE(insertHyperlink(document, "new", text));
        std::string all = document.shown();
        // The caret and the selection are not the point here, so their signs are taken out before
        // the comparison.
        std::erase_if(all, [](char sign) { return sign == '|' || sign == '[' || sign == ']'; });
        EXPECT_EQ(all, shown);
        EXPECT_EQ(addresses(document), after);
        undo(document);
        EXPECT_EQ(ModelDump(document), before);
    }
}

TEST(Links, BetweenTwoTheFirstOneIsMeant) {
    EditedDocument document("[ab]");
    insertHyperlink(document, "first", "ab");
    document.select(2, 3);
    insertHyperlink(document, "second", "b");
    EXPECT_EQ(document.shown(), "{a}{b}|");
    // The cells are {a}{b}, so offset 3 is behind the first link and in front of the second. The
    // link that ends there is the one removed.
    document.place(3);
    EXPECT_TRUE(removeHyperlink(document));
    EXPECT_EQ(document.shown(), "a|{b}");
}

TEST(Links, GoAroundComments) {
    EditedDocument document("a|b");
    ASSERT_TRUE(addFieldAtLocation(document, std::make_unique<CHyperlink>(LinkType::memo, "text", ""),
                                   document.caret().getLocation()));
    document.select(0, 8);
    // The selection runs from a to b across the comment. A link is made on each side of it, since
    // none goes around or into it.
    EXPECT_TRUE(insertHyperlink(document, "new", ""));
    EXPECT_EQ(document.shown(), "{a}{text}{b}|");
    // Two letters inside the comment, where no link can be made.
    document.select(5, 7);
    EXPECT_FALSE(insertHyperlink(document, "new", ""));
}

TEST(Links, AndBookmarksDoNotChangeTheLookOfTextThatIsTypedBehindThem) {
    const auto typedAt = [](int32_t place, auto mark, std::string_view text = "[ab]c") {
        EditedDocument document(text);
        // Kept across the two changes of size, which need selections of their own.
        const CRange marked = document.caret().getRange();
        document.select(0, 3);
        setFontSize(document, 40);
        document.place(3);
        setFontSize(document, 200);  // only the paragraph mark
        document.caret().select(marked);
        mark(document);
        document.place(place);
        document.type(u"x");
        return document.shown() + " " +
               std::to_string(document.getCharAttr(*document.at(place).getChar()).size);
    };
    const auto link = [](CWpDocument& document) { insertHyperlink(document, "http://a", "ab"); };
    const auto bookmark = [](CWpDocument& document) { addBookmark(document, "one"); };
    // The x takes the size of the letters in front of it, 40, and not the 200 of the paragraph
    // mark or a default. Offset 4 is behind both marks and both letters.
    EXPECT_EQ(typedAt(4, link), "{ab}x|c 40");
    EXPECT_EQ(typedAt(4, bookmark), "<ab>x|c 40");
    const auto note = [](CWpDocument& document) { AddNote(document, kFootnoteRef, u"n"); };
    EXPECT_EQ(typedAt(5, link, "a[bc]"), "a{bc}x| 40");
    EXPECT_EQ(typedAt(5, bookmark, "a[bc]"), "a<bc>x| 40");
    EXPECT_EQ(typedAt(4, note, "abc|"), "abc^1x| 40");
}

TEST(Links, AreNotMemos) {
    EditedDocument document("a|b");
    ASSERT_TRUE(addFieldAtLocation(document, std::make_unique<CHyperlink>(LinkType::memo, "text", ""),
                                   document.caret().getLocation()));
    // In front of the comment, inside it and behind it.
    for (const int32_t place : {1, 3, 7}) {
        document.place(place);
        EXPECT_FALSE(removeHyperlink(document));
    }
    EXPECT_EQ(document.shown(), "a{text}|b");
}

TEST(Links, OfAFrameGoAndComeWithIt) {
    EditedDocument document("|");
    CFrame& box = AddTextBox(document, u"box");
    const int32_t id = box.getId();
    showFrame(document, box);
    // With a frame selected, the link belongs to the frame and is found by its id. It needs no
    // text.
    EXPECT_TRUE(insertHyperlink(document, "http://a", ""));
    EXPECT_TRUE(deleteSelectedFrames(document));
    EXPECT_FALSE(document.m_FieldList->findFrameHyperlink(id));
    undo(document);
    EXPECT_TRUE(document.m_FieldList->findFrameHyperlink(id));

    // A save leaves frames that nobody has changed as the file has them, with their links.
    CFrame& linked = *document.findFrameById(id);
    showFrame(document, linked);
    // Cleared so that the flag can only come from the removal of the link.
    linked.m_nEditFlags = 0;
    EXPECT_TRUE(removeHyperlink(document));
    EXPECT_TRUE(linked.m_nEditFlags & kObjectEdited);
}

TEST(Links, TakeNoKeyPressOfTheirOwn) {
    EditedDocument document("[ab]c");
    insertHyperlink(document, "http://a", "ab");
    // Offset 4 is behind the closing mark. One key press to the left has to pass both that mark
    // and the b, or the x would land at the end of the link.
    document.place(4);
    moveByKey(document.caret(), Key::left, false);
    document.type(u"x");
    EXPECT_EQ(document.shown(), "{ax|b}c");
}

TEST(Links, GoWithTheirWholeText) {
    EditedDocument document("see |");
    insertHyperlink(document, "http://a", "here");
    // The four letters between the marks, which stay outside the selection. When the backspace has
    // emptied the link its marks must go too, or "there" would be typed into it.
    document.select(5, 9);
    document.type(u"\bthere");
    EXPECT_EQ(document.shown(), "see there|");
    EXPECT_EQ(document.getCharAttr(*document.at(6).getChar()), CCharAttr(document.m_CharAttrPool.m_Default));
}

TEST(Bookmarks, AtAPlaceTakeInNothingThatIsWrittenThere) {
    EditedDocument document("a|");
    EXPECT_TRUE(addBookmark(document, "one"));
    // Each round jumps to the bookmark and types there. Both letters land behind its closing mark,
    // the second in front of the first, and the bookmark stays empty.
    for (const char16_t* text : {u"b", u"c"}) {
        document.place(0);
        EXPECT_TRUE(goTo(document, "one"));
        document.type(text);
    }
    EXPECT_EQ(document.shown(), "a<>c|b");
}

TEST(Bookmarks, HaveNamesOfTheirOwn) {
    EditedDocument document("a[b]c");
    EXPECT_TRUE(addBookmark(document, "one"));
    EXPECT_FALSE(addBookmark(document, "one"));
    const std::string marked = ModelDump(document);
    document.place(0);
    EXPECT_TRUE(goTo(document, "one"));
    // The jump selects the marked text, not only its beginning. Deleting the bookmark then leaves
    // the text and the selection as they are.
    EXPECT_EQ(document.shown(), "a<[b]>c");
    EXPECT_TRUE(deleteBookmark(document, "one"));
    EXPECT_EQ(document.shown(), "a[b]c");
    undo(document);
    EXPECT_EQ(ModelDump(document), marked);
}

}  // namespace
}  // namespace kx
