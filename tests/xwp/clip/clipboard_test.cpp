/*
 * Exercises copying, cutting and pasting between small documents built from marked strings, where
 * a bar is the caret and square brackets enclose the selection. Text goes either through a clip
 * object that the test holds, from copyToClip to pasteClip, or through the shared one in
 * Globals().clip, which copySelection and copyForCut fill and PasteClipboard reads. A cut has two
 * steps: copyForCut while the selection still stands, then the deletion. Results are compared as
 * shown(), which writes labels, links in braces and objects as @, or as ModelDump where undo must
 * restore the whole model. As the shared clip outlives a document, a test that pastes from it has
 * to fill it first.
 */
#include "engine/xwp/clip/clipboard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/api/state/globals.h"
#include "engine/image/bitmap/picture_source.h"
#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/cells/table_commands.h"
#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/drawing/picture_frame.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/frame/create_frames.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/frame_codes.h"
#include "engine/xwp/object/insert_objects.h"
#include "engine/xwp/object/object_commands.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/tableflow/table_layout.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/font_table.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// The clip is made in an inner scope, so the source and its font table, fields and frames are gone
// before the first paste. Whatever the clip needs from them it must hold itself, or the checks on
// the target would read freed data.
TEST(Clipboard, AClipOutlivesItsDocumentAndBringsWhatItRefersTo) {
    std::unique_ptr<CClipContent> clip;
    {
        EditedDocument source("[one\ntwo]\n");
        applyCharFormat(source, {{.fontIdFar = source.m_FontTable->addFontByName("Rare")}, kMaskFonts});
        setNumbering(source, 3, false);
        // Offsets count label characters and field marks as well as letters. The label A, full
        // stop and tab takes 0 to 2, so the word is at 3 to 6. The link then adds two marks, which
        // makes the first paragraph 9 long with its end and the second 7, so 16 is the blank
        // paragraph behind them.
        source.select(3, 6);
        insertHyperlink(source, "http://a", "one");
        source.place(16);
        editTextAt(source, {AddTable(source, 2, 2).getLastCell()->getFrame()->getFirstLine(), 0});
        source.type(u"cell");
        AddTextBox(source, u"box");
        source.place(0);
        selectFlow(source.caret());
        clip = copyToClip(source);
    }
    EXPECT_EQ(clip->toPlainText(), u"A. one\r\nB. two\r\n\t\r\n\tcell \r\n");

    EditedDocument target("[x]\n");
    // An extra font, link and list come first, so that the target's own tables are already in use.
    // Indices carried over unchanged from the source would then meet the wrong entries.
    target.m_FontTable->addFontByName("Other");
    insertHyperlink(target, "http://x", "x");
    setBullets(target, 1);
    target.place(6);
    const std::string before = ModelDump(target);
    pasteClip(target, *clip);
    pasteClip(target, *clip);
    // The end of the page divides the second table.
    EXPECT_EQ(target.shown(), "l {x}\nA. {one}\nB. two\n@\nA. {one}\nB. two\n@@\n|");
    // The target's first paragraph fills 0 to 5, the pasted label 6 to 8 and the opening mark of
    // the link 9, so 10 is the first letter of the pasted word. Its font is compared by name
    // because the index may differ between the two tables.
    EXPECT_EQ(target.m_FontTable->getFont(target.getCharAttr(*target.at(10).getChar()).fontIdFar)->faceName,
              "Rare");
    // One link was there and each paste brings one, hence 3. The frames are two tables and two
    // boxes, plus one more because the second table is in two parts.
    EXPECT_EQ(target.m_FieldList->getCount(), 3);
    EXPECT_EQ(target.m_Frames.getCount(), 5);
    // Each paste is a single undo step, whatever number of fonts, fields, lists and frames came
    // with it.
    undo(target), undo(target);
    EXPECT_EQ(ModelDump(target), before);
}

// As text, the clip spells its labels out as characters. Behind the x they stay as typed text, but
// in a list the new paragraphs get labels of their own, so the spelled ones must go or an item
// would read 3. 1. one.
TEST(Clipboard, ItemsThatArePastedAsTextIntoAListHaveOneNumber) {
    EditedDocument document("[one\ntwo]\nx");
    setNumbering(document, 1, false);
    const auto clip = copyToClip(document);
    document.place(15);
    pasteClipAsText(document, *clip);
    EXPECT_EQ(document.shown(), "1. one\n2. two\nx1. one\n2. two|");
    // Two labelled paragraphs of 7 characters each make 14, so 13 is the end of the second item,
    // before its paragraph mark. The typed mark opens an empty third item there, and the paste
    // fills it and goes on to number 4.
    document.place(13);
    typeChar(document, kParagraphMark);
    pasteClipAsText(document, *clip);
    EXPECT_EQ(document.shown(), "1. one\n2. two\n3. one\n4. two|\nx1. one\n2. two");
}

TEST(Clipboard, ALinkThatIsPastedIntoAnotherJoinsIt) {
    EditedDocument document("[one] two");
    insertHyperlink(document, "http://a", "one");
    // The range 1 to 4 lies between the two marks of the link, so the selection has the linked
    // word without the marks themselves.
    document.select(1, 4);
    const auto clip = copyToClip(document);
    document.select(6, 9);
    insertHyperlink(document, "http://b", "two");
    const std::string before = ModelDump(document);
    // With the first link at 0 to 4 and the space at 5, the second opens at 6 and its first letter
    // is at 7. Offset 8 is thus inside the second link, where the pasted word must not open a
    // field within a field; the count stays at 2.
    document.place(8);
    pasteClip(document, *clip);
    EXPECT_EQ(document.shown(), "{one} {tone|wo}");
    EXPECT_EQ(document.m_FieldList->getCount(), 2);
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
}

// In plain text a tab ends a cell and a line end closes a row, so a paragraph end inside a cell
// would break the row apart. The two paragraphs are joined by a space instead, and the text of a
// table inside a cell goes into the field of that cell.
TEST(Clipboard, TheParagraphsOfATableCellAreOneFieldForOtherPrograms) {
    EditedDocument source("\n");
    CTable& table = AddTable(source, 1, 2);
    editTextAt(source, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
    source.type(u"apples\nand pears");
    source.place(0);
    selectFlow(source.caret());
    EXPECT_TRUE(copyToClip(source)->toPlainText().starts_with(u"apples and pears\t"));

    editTextAt(source, {table.getLastCell()->getFrame()->getFirstLine(), 0});
    editTextAt(source, {AddTable(source, 1, 1).getFirstCell()->getFrame()->getFirstLine(), 0});
    source.type(u"plums");
    source.place(0);
    selectFlow(source.caret());
    EXPECT_TRUE(copyToClip(source)->toPlainText().starts_with(u"apples and pears\tplums"));
}

TEST(Clipboard, CellsInATextFileAreLinesWithTabs) {
    EditedDocument source("\n");
    CTable& table = AddTable(source, 1, 2);
    editTextAt(source, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
    source.type(u"flour");
    // The first copy takes selected cells and the later one a whole text with the table in it. The
    // two selections are of different kinds, and a plain text document must turn both into tabs
    // and lines, since it may hold no frames.
    source.m_TableSelection->select(*table.getFirstCell(), *table.getLastCell());
    ASSERT_TRUE(copySelection(source));

    EditedDocument target("|");
    target.m_nTypeCode = DocumentType::plainText;
    ASSERT_TRUE(PasteClipboard(target));
    EXPECT_TRUE(target.m_Frames.isEmpty());
    EXPECT_THAT(target.shown(), testing::StartsWith("flour\t"));

    source.place(0);
    selectFlow(source.caret());
    ASSERT_TRUE(copySelection(source));
    ASSERT_TRUE(PasteClipboard(target));
    EXPECT_TRUE(target.m_Frames.isEmpty()) << "also with the text around them";
}

// The label is formatted apart from its text, and the copied range begins at 3, behind the first
// label. The look of that label must still come along, as the pasted paragraph is given a label
// again.
TEST(Clipboard, LabelsKeepTheirLook) {
    constexpr uint32_t kRed = 0xFF;
    EditedDocument source("[one\ntwo\n]x");
    setNumbering(source, 1, false);
    const CRange label = getLabelRange(*source.at(0).line);
    applyCharFormatToRange(source, label, {{.size = 600, .textColor = kRed}, kMaskSizes | kMaskTextColor});
    // Numbering is renewed after the label is formatted, so the test also requires the red and the
    // size of 600 to survive a rewriting of the label.
    renumberLabels(source, CRange(label.start));
    source.select(3, 14);
    const auto clip = copyToClip(source);

    EditedDocument target("|");
    pasteClip(target, *clip);
    EXPECT_EQ(target.shown(), "1. one\n2. two\n|");
    EXPECT_EQ(target.getCharAttr(*target.at(0).getChar()).textColor, kRed);
    EXPECT_EQ(target.getCharAttr(*target.at(0).getChar()).size, 600);
    // Offset 3 is the first letter behind the label. It has to stay black, which shows that the
    // colour of the label did not spread to the words.
    EXPECT_EQ(target.getCharAttr(*target.at(3).getChar()).textColor, 0u);
    // In the middle of a paragraph, the ends of the text take part in that.
    EditedDocument plain("a|b");
    pasteClip(plain, *clip);
    // The first pasted paragraph joins the a and loses its label, so the second is the first real
    // item and gets number 1. The b keeps to itself, because the selection ended with a paragraph
    // mark.
    EXPECT_EQ(plain.shown(), "aone\n1. two\n|b");
}

// The selection of the whole text has no paragraph mark behind the last item, yet in an empty
// paragraph that item must get its label too. Without this rule the last line would come out as
// plain text.
TEST(Clipboard, AListIsPastedToItsEnd) {
    EditedDocument source("[one\ntwo]");
    setNumbering(source, 1, false);
    selectFlow(source.caret());
    const auto clip = copyToClip(source);
    EditedDocument target("a\n|\nb");
    const std::string before = ModelDump(target);
    pasteClip(target, *clip);
    EXPECT_EQ(target.shown(), "a\n1. one\n2. two|\nb");
    const std::string after = ModelDump(target);
    undo(target);
    EXPECT_EQ(ModelDump(target), before);
    redo(target);
    EXPECT_EQ(ModelDump(target), after);
    target.place(1);
    pasteClip(target, *clip);
    // Pasted behind the a, the first item melts into that paragraph and the second starts a list
    // at 1. The list pasted earlier also starts at 1 again, so the two are counted apart although
    // they stand next to each other and come from the same clip.
    EXPECT_EQ(target.shown(), "aone\n1. two|\n1. one\n2. two\nb");

    EditedDocument bullet("|");
    setBullets(bullet, 1);
    pasteClip(bullet, *clip);
    EXPECT_EQ(bullet.shown(), "1. one\n2. two|") << "also in place of an empty item of another kind";
}

// Plain lines pasted into an empty item become items if they look like a list. A blank line among
// them marks running text, in which case even the empty item gives up its label.
TEST(Clipboard, OnlyLikeLinesBecomeItemsInAnEmptyOne) {
    const auto pasteInList = [](const char* text) {
        EditedDocument source(text);
        selectFlow(source.caret());
        EditedDocument list("a|");
        setNumbering(list, 1, false);
        // The typed return makes the second, empty item that the paste goes into; the first one
        // stays as a numbered neighbour to count from.
        typeChar(list, '\r');
        pasteClip(list, *copyToClip(source));
        return list.shown();
    };
    EXPECT_EQ(pasteInList("|milk\nbread"), "1. a\n2. milk\n3. bread|");
    EXPECT_EQ(pasteInList("|An article\n\nhas paragraphs"), "1. a\nAn article\n\nhas paragraphs|");

    EditedDocument article("Steps\n|first");
    setNumbering(article, 4, false);
    // The caret is moved to the end before the text is recorded, since shown() includes the caret
    // and a paste leaves it behind what it inserted. Otherwise the two strings would differ by the
    // place of the bar alone.
    editTextAt(article, getFlowAt(article.caret().getLocation()).end);
    const std::string text = article.shown();
    selectFlow(article.caret());
    EditedDocument list("|");
    setNumbering(list, 1, false);
    pasteClip(list, *copyToClip(article));
    EXPECT_EQ(list.shown(), text) << "its own lists included";
}

// Items that return to their own list, or that come from another list into this one, take the
// numbers of the place they land in. The items below them must count on from there.
TEST(Clipboard, ItemsCountWithTheListThatTheyComeInto) {
    EditedDocument document("|one\ntwo\nthree\nfour");
    selectFlow(document.caret());
    setNumbering(document, 1, false);
    // The paragraph is looked up from the first line of the page at each call, because deleting
    // and pasting change which line has a given index.
    const auto paragraph = [&](int index) {
        CLine* line = document.m_Pages.getPage(1)->getFirstLine();
        while (index-- > 0) line = getParagraphAfter(*line);
        return CLocation(line, 0);
    };
    // From behind one label to behind the next takes the text of the first item, its paragraph
    // mark and the label of the second. Pasted before four, it gives a complete item 3, and four
    // moves on to number 4.
    document.caret().select(getLabelRange(*paragraph(0).line).end, getLabelRange(*paragraph(1).line).end);
    const auto first = copyToClip(document);
    deleteSelection(document);
    editTextAt(document, getLabelRange(*paragraph(2).line).end);
    pasteClip(document, *first);
    EXPECT_EQ(document.shown(), "1. two\n2. three\n3. one\n4. |four");

    // Another list, into an item and into an empty one.
    EditedDocument letters("[x\ny\n]z");
    setNumbering(letters, 4, false);
    const auto items = copyToClip(letters);
    pasteClip(document, *items);
    EXPECT_EQ(document.shown(), "1. two\n2. three\n3. one\n4. x\n5. y\n6. |four");
    editTextAt(document, getFlowAt(document.caret().getLocation()).end);
    insertText(document, u"\n");
    selectFlow(letters.caret());
    pasteClip(document, *copyToClip(letters));
    // Only x and y were numbered in the source. They continue as 7 and 8 in the empty item, while
    // z comes as the plain paragraph it was.
    EXPECT_THAT(document.shown(), testing::EndsWith("6. four\n7. x\n8. y\nz|"));
}

// The copied items are sub-items 2.1 and 2.2, whose parent item is not in the clip. They must not
// fall back to 1.1, and a paragraph typed behind them has to go on from there with 2.3.
TEST(Clipboard, ItemsWithoutThoseAboveThemKeepTheirNumbers) {
    EditedDocument source("[a\nb\nc\nd]");
    setNumbering(source, 1, false);
    const auto selectFrom = [&](int index) {
        CLine* line = source.m_Pages.getPage(1)->getFirstLine();
        while (index-- > 0) line = getParagraphAfter(*line);
        source.caret().select(getLabelRange(*line).end, getFlowAt({line, 0}).end);
    };
    selectFrom(2);
    increaseListLevel(source);
    ASSERT_EQ(source.shown(), "1. a\n2. b\n2.1. [c\n2.2. d]");
    selectFrom(2);
    const auto clip = copyToClip(source);
    EditedDocument target("text\n|");
    pasteClip(target, *clip);
    EXPECT_EQ(target.shown(), "text\n2.1. c\n2.2. d|");
    target.type(u"\ne");
    EXPECT_EQ(target.shown(), "text\n2.1. c\n2.2. d\n2.3. e|");
}

// The selection ends behind the label of the third item, so it contains that label but none of its
// text. The label must appear neither in the plain text nor in the pasted document, where the
// caret ends in a blank, unnumbered paragraph.
TEST(Clipboard, ALineThatIsSelectedToTheNextItemTakesNoNumberOfThat) {
    EditedDocument source("[a\nb\nc]");
    setNumbering(source, 1, false);
    CLine& second = *getParagraphAfter(*source.m_Pages.getPage(1)->getFirstLine());
    source.caret().select(getLabelRange(second).end, getLabelRange(*getParagraphAfter(second)).end);
    const auto clip = copyToClip(source);
    EXPECT_EQ(clip->toPlainText(), u"2. b\r\n");
    EditedDocument target("|");
    pasteClip(target, *clip);
    EXPECT_EQ(target.shown(), "1. b\n|");
}

// Three ways of taking text from a note are compared. A copy of the whole text brings the ellipse
// beside it, while a cut or a copy of the first word brings text alone.
TEST(Clipboard, TheWholeTextOfANoteBringsTheObjectsBesideIt) {
    enum class Taken { all, cut, part };
    for (const Taken taken : {Taken::all, Taken::cut, Taken::part}) {
        // The rectangle is copied out of the inner scope because the note and its ellipse are
        // destroyed there. The pasted object is then expected at exactly the same place in the
        // other note.
        VxRect place;
        {
            EditedDocument note("one\ntwo|");
            note.m_nTypeCode = DocumentType::note;
            place = insertObject(note, {.kind = ObjectKind::ellipse})->m_rcFrame;
            editTextAt(note, note.at(0));
            taken == Taken::part ? note.select(0, 3) : selectFlow(note.caret());
            ASSERT_TRUE(taken == Taken::cut ? copyForCut(note) : copySelection(note));
        }
        EditedDocument other("new|");
        other.m_nTypeCode = DocumentType::note;
        ASSERT_TRUE(PasteClipboard(other));
        EXPECT_EQ(other.shown(), taken == Taken::part ? "newone|" : "newone\ntwo|");
        ASSERT_EQ(other.m_Frames.getCount(), taken == Taken::all ? 1 : 0);
        if (taken == Taken::all) {
            EXPECT_EQ(other.m_Frames.getFirst()->m_rcFrame, place);
        }
        // One undo takes back both the text and the object, so the two are inserted as one step.
        undo(other);
        EXPECT_EQ(other.shown(), "new|");
        EXPECT_TRUE(other.m_Frames.isEmpty());
    }
}

// The same two paragraphs are copied with a section at the second one that has its own page size,
// and just the kind of the section differs. A section of the page kind comes out as a page break,
// a continuous one as an ordinary paragraph end.
TEST(Clipboard, ABreakThatOnlyASectionMadeIsNotPasted) {
    for (const BreakKind kind : {BreakKind::continuous, BreakKind::page}) {
        EditedDocument document("[a\nb]\nc");
        CLine& second = *document.caret().getLine();
        second.m_pSection =
            std::make_shared<CSectionBreak>(CSectionBreak{.pageSize = {7000, 9000}, .kind = kind});
        // The section is written straight into the line, so the document has to be laid out before
        // the copy; the pages would otherwise still be those from before the section.
        layoutDocument(document);
        const auto clip = copyToClip(document);
        EditedDocument target("|");
        pasteClip(target, *clip);
        EXPECT_EQ(target.shown(), kind == BreakKind::page ? "a\fb|" : "a\nb|");
        EXPECT_EQ(target.m_Pages.getPage(1)->getFirstLine()->endsWithBreak(), kind == BreakKind::page);
    }
}

TEST(Clipboard, WholeSectionsKeepTheirPages) {
    EditedDocument document("|upright\nwide\nalso wide\nagain upright");
    document.m_nTypeCode = DocumentType::docx;
    const auto paragraph = [&](int index) -> CLine& {
        CLine* line = document.m_Pages.getPage(1)->getFirstLine();
        while (index-- > 0) line = getParagraphAfter(*line);
        return *line;
    };
    // The wide page is the upright one with height and width exchanged, so a page's width alone
    // tells which section it belongs to. Sections start at paragraphs 0, 1 and 3, which puts
    // paragraphs 1 and 2 together on the wide page.
    const CPageSize upright = document.m_Pages.getPage(1)->m_Size, wide{upright.height, upright.width};
    for (const auto& [index, size] : {std::pair(0, upright), {1, wide}, {3, upright}})
        paragraph(index).m_pSection = std::make_shared<CSectionBreak>(CSectionBreak{.pageSize = size});
    layoutDocument(document);
    const auto widths = [&] {
        std::vector<int32_t> all;
        for (const auto& page : document.m_Pages) all.push_back(page->m_Size.width);
        return all;
    };
    const std::vector<int32_t> three{upright.width, wide.width, upright.width};
    ASSERT_EQ(widths(), three);

    const std::string before = ModelDump(document), text = document.shown();
    selectFlow(document.caret());
    ASSERT_TRUE(copyForCut(document));
    deleteSelection(document);
    ASSERT_EQ(widths(), std::vector{upright.width});
    PasteClipboard(document);
    EXPECT_EQ(widths(), three);
    // The cut and the paste are two steps, so two undos lead back to the start. The widths are
    // checked as well as the model, since the pages must follow when the sections return.
    undo(document), undo(document);
    EXPECT_EQ(ModelDump(document), before);
    EXPECT_EQ(widths(), three);

    // This range is the second wide paragraph up to the start of the next section. When it is put
    // back, it must stay on the wide page and not slip into the upright section that begins right
    // behind it.
    document.caret().select({&paragraph(2), 0}, {&paragraph(3), 0});
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(paragraph(2).getPage()->m_Size.width, wide.width) << "the next section begins behind it";
    EXPECT_EQ(widths(), three);
    undo(document), undo(document);

    // From the middle of the first to that of the third.
    document.caret().select({&paragraph(0), 2}, {&paragraph(3), 2});
    const auto clip = copyToClip(document);
    editTextAt(document, getFlowAt(document.caret().getLocation()).end);
    pasteClip(document, *clip);
    // The end of the first paragraph joins the last one on the third, upright page. The wide
    // paragraphs then open a fourth page and the start of the last paragraph an upright fifth, so
    // three widths become five.
    EXPECT_EQ(widths(), (std::vector{upright.width, wide.width, upright.width, wide.width, upright.width}));
    undo(document);
    EXPECT_EQ(widths(), three);
    // What lies in one section takes that of its new place.
    document.caret().select({&paragraph(1), 0}, {&paragraph(2), 2});
    const auto part = copyToClip(document);
    editTextAt(document, {&paragraph(0), 0});
    pasteClip(document, *part);
    EXPECT_EQ(widths(), three);
}

TEST(Clipboard, TheEndOfAParagraphThatIsPastedBackLeavesTheNextOneAsItWas) {
    EditedDocument document("alpha beta\n[milk]\nbread");
    setBullets(document, 4);
    const std::string before = document.shown();
    // The range holds the last word of the first paragraph, its mark and the bullet of the next
    // item. Deleting it joins milk to the first paragraph, so the paste has to give the item back
    // its own format and label.
    document.caret().select(document.at(6), getLabelRange(*getParagraphAfter(*document.at(0).line)).end);
    ASSERT_TRUE(copyForCut(document));
    deleteSelection(document);
    ASSERT_TRUE(document.shown().starts_with("alpha |milk"));
    PasteClipboard(document);
    EXPECT_TRUE(document.shown().ends_with("|milk\nbread"));
    // The text recorded before had two brackets for the selection and this one has a single bar
    // for the caret. Equal text is therefore one character shorter.
    EXPECT_EQ(document.shown().size(), before.size() - 1);
    // Elsewhere a paragraph keeps its format.
    editTextAt(document, getFlowAt(document.caret().getLocation()).end);
    PasteClipboard(document);
    EXPECT_TRUE(document.shown().ends_with("\nbreadbeta\n|"));
}

// The cut runs from a centred paragraph into a plain one and leaves the rest of the latter. That
// rest must keep its own alignment, and the paste must centre the title again without centring the
// text behind it.
TEST(Clipboard, WhatIsCutFromATitleIntoTheTextBelowLeavesThatAsItIs) {
    EditedDocument document("title\nsome text\nlast");
    document.place(0);
    ASSERT_TRUE(setAlignment(document, ParaAlign::center));
    const auto alignAt = [&](int32_t offset) {
        return document.m_ParaAttrPool.get(document.at(offset).line->m_nParaAttr).align;
    };
    const ParaAlign plain = alignAt(7);
    // The title with its mark is 6 long and the first word below with its space is 5, so the range
    // is 0 to 11. Offset 7 lies in the second paragraph, which is why its alignment is read there
    // before and after.
    document.select(0, 11);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    EXPECT_EQ(document.shown(), "|text\nlast");
    EXPECT_EQ(alignAt(0), plain);
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.shown(), "title\nsome |text\nlast");
    EXPECT_EQ(alignAt(0), ParaAlign::center);
    EXPECT_EQ(alignAt(7), plain);
    undo(document);
    undo(document);
    EXPECT_EQ(document.shown(), "[title\nsome ]text\nlast");
}

TEST(Clipboard, LinesThatArePutBackLeaveTheNextOnesTheirPageAndNumbers) {
    EditedDocument document("plain\n[one\ntwo\nthree]\nnext page");
    ASSERT_TRUE(setNumbering(document, 1, true));
    CLine& last = *getFlowAt(document.at(0)).end.line;
    // The last paragraph starts a new page by its own format, which is set before the model is
    // recorded. A paste that overwrote this paragraph with the format of the cut lines would lose
    // the page break and show up in the dump.
    CParaAttr attr = document.m_ParaAttrPool.get(last.m_nParaAttr);
    attr.pageBreakBefore = true;
    setParagraphFormat(document, last, attr);
    layOutEdit(document, {{&last, 0}, {&last, 0}});
    const std::string model = ModelDump(document);
    // Each pair cuts from the start of one paragraph to the start of another, counted from 0, and
    // puts the lines back at once. No undo comes between, so each round relies on the one before
    // having restored the document exactly.
    for (const auto& [from, to] : {std::pair(0, 2), {2, 4}, {3, 4}, {0, 4}}) {
        const auto startOf = [&](int32_t number) {
            CLine* line = getFirstLine(document);
            while (number-- > 0) line = getParagraphAfter(*line);
            return getLabelRange(*line).end;
        };
        document.caret().select(startOf(from), startOf(to));
        ASSERT_TRUE(copyForCut(document) && deleteCut(document));
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_EQ(ModelDump(document), model) << from << " to " << to << ": " << document.shown();
    }
}

// Cutting a word and putting it back must neither remove nor double the box, so one frame remains.
// Selecting the whole text is what brings the box into another document.
TEST(Clipboard, WordsTakeNothingAlongThatFloatsBesideThem) {
    EditedDocument document("|words and more");
    AddTextBox(document, u"box");
    document.select(0, 7);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.m_Frames.getCount(), 1);
    document.m_Caret->selectWholeText(getFlowAt(document.at(0)));
    const auto all = copyToClip(document);
    EditedDocument other("|");
    ASSERT_TRUE(pasteClip(other, *all));
    EXPECT_EQ(other.m_Frames.getCount(), 1) << "all of a text has its objects";
}

// The copied text ends with a blank paragraph, and that must survive in all three places: alone,
// before other text, and behind text in a paragraph that then goes on with the blank one.
TEST(Clipboard, TheParagraphsOfAWholeTextStayApartFromThatBehindThem) {
    EditedDocument source("|one\ntwo\n");
    selectFlow(source.caret());
    const auto clip = copyToClip(source);
    for (const auto& [place, shown] :
         {std::pair("|", "one\ntwo\n|"), {"a\n|b", "a\none\ntwo\n|b"}, {"a|\nb", "aone\ntwo\n|\nb"}}) {
        EditedDocument target(place);
        pasteClip(target, *clip);
        EXPECT_EQ(target.shown(), shown) << "its last paragraph is blank";
    }

    editTextAt(source, getFlowAt(source.caret().getLocation()).end);
    // The backspace removes the blank last paragraph, so the clip now ends in the middle of a
    // paragraph. From here on it depends on the target whether a paragraph end is added.
    source.type(u"\b");
    selectFlow(source.caret());
    ASSERT_TRUE(copySelection(source));
    EditedDocument marked("|");
    const int32_t id = marked.m_BookmarkList->create("b").m_nId;
    // Both marks are inserted at offset 0, the end first, so the start comes to stand before it.
    // The letter is a mere placeholder that is overwritten with the mark. The paragraph then has
    // characters but no text, and must still count as blank.
    for (const BookmarkSubKind end : {kBookmarkEnd, kBookmarkStart})
        marked.at(0).line->m_Chars.insertAllAt(0, CTextCharArray(u"b", 1, 0)),
            *marked.at(0).getChar() = BookmarkMark(id, end);
    PasteClipboard(marked);
    EXPECT_EQ(std::ranges::count(marked.shown(), '\n'), 1) << "the blank paragraph is one of them";
    for (const bool asText : {false, true}) {
        const auto paste = [&](std::string_view place) {
            EditedDocument target(place);
            asText ? pasteClipAsText(target, *Globals().clip) : PasteClipboard(target);
            return target.shown();
        };
        // With the caret at the start of a filled paragraph, a paragraph end is added so that two
        // does not run into b. With text before the caret, the last line joins whatever follows.
        // Pasting as text must obey the same rule.
        EXPECT_EQ(paste("a\n|b"), "a\none\ntwo\n|b");
        EXPECT_EQ(paste("a|\nb"), "aone\ntwo|\nb");
        EXPECT_EQ(paste("a|b"), "aone\ntwo|b");
    }
}

// Cells are listed by rows, so in a table of two columns cell 1 is the neighbour in the heading
// and cell 2 the first one below. The heading's colour holds in the former, while in the latter
// the text turns black.
TEST(Clipboard, TextFromAHeadingIsSeenOnPaper) {
    constexpr int32_t kGrid = 2;
    EditedDocument document("a|");
    ASSERT_TRUE(insertTable(document, 2, 2, kGrid));
    const std::vector<CFrame*> cells = document.m_Frames.getFirst()->getTable()->getCellFrames();
    const auto colorIn = [&](const CFrame* cell) {
        return document.getCharAttr(*cell->getFirstLine()->getChar(0)).textColor;
    };
    editTextAt(document, {cells[0]->getFirstLine(), 0});
    document.type(u"title");
    selectFlow(document.caret());
    const auto clip = copyToClip(document);
    for (const size_t target : {1, 2}) {
        editTextAt(document, {cells[target]->getFirstLine(), 0});
        pasteClip(document, *clip);
    }
    EXPECT_EQ(colorIn(cells[1]), colorIn(cells[0]));
    EXPECT_EQ(colorIn(cells[2]), 0u);
}

// White text is legible on a dark page or on a shaded paragraph, but not on paper. The paste
// judges each paragraph by what was behind it in the source and by the page it comes to.
TEST(Clipboard, WhiteTextFromADarkPageIsSeenOnPaper) {
    const auto paste = [](int32_t background, bool isShaded, int32_t targetBackground) {
        EditedDocument source("[white\nlast]\n");
        source.m_nBackgroundColor = background;
        applyCharFormat(source, {{.textColor = kWhite}, kMaskTextColor});
        CParaAttr attr = source.m_ParaAttrPool.get(source.at(0).line->m_nParaAttr);
        // Just the first paragraph gets the black shading, which travels with it. Its white text
        // stays legible in the target, while the second paragraph, without shading, has to turn
        // black.
        if (isShaded) attr.shadeColor = 0;
        source.at(0).line->m_nParaAttr = source.m_ParaAttrPool.findOrAdd(attr);
        const auto clip = copyToClip(source);
        EditedDocument target("|\n");
        target.m_nBackgroundColor = targetBackground;
        pasteClip(target, *clip);
        // Offset 0 is in the first paragraph. The first word and its mark take 6 characters, so 7
        // is in the second one.
        return std::pair(target.getCharAttr(*target.at(0).getChar()).textColor,
                         target.getCharAttr(*target.at(7).getChar()).textColor);
    };
    constexpr int32_t kNone = -1, kDark = 0x202020;
    EXPECT_EQ(paste(kDark, false, kNone), std::pair(0u, 0u));
    EXPECT_EQ(paste(kDark, true, kNone), std::pair(kWhite, 0u)) << "the first paragraph has a shading";
    EXPECT_EQ(paste(kDark, false, kDark), std::pair(kWhite, kWhite));
    // Text that was already white on a light page is left alone; only a colour that was legible
    // before and would not be afterwards is changed.
    EXPECT_EQ(paste(kNone, false, kNone), std::pair(kWhite, kWhite)) << "it was not to be seen";
}

TEST(Clipboard, WordsThatCannotBeToldFromADarkPageBecomeWhiteThere) {
    constexpr uint32_t kNavy = MakeColor(0, 0, 128), kBlue = MakeColor(0, 0, 238),
                       kRed = MakeColor(200, 0, 0);
    // Of the three colours, navy alone is too close to the near-black page and becomes white. The
    // brighter blue and the red can still be told from it, so colours that somebody chose are not
    // flattened without need.
    for (const auto& [color, pasted] : {std::pair(kNavy, kWhite), {kBlue, kBlue}, {kRed, kRed}}) {
        EditedDocument letter("[words]");
        applyCharFormat(letter, {{.textColor = color}, kMaskTextColor});
        const auto clip = copyToClip(letter);
        EditedDocument dark("|");
        dark.m_nBackgroundColor = 0x111111;
        ASSERT_TRUE(pasteClip(dark, *clip));
        EXPECT_EQ(dark.getCharAttr(*dark.at(0).getChar()).textColor, pasted);
    }
}

TEST(Clipboard, BlackWordsFromALetterTakeTheColourThatTextHasOnASlide) {
    EditedDocument letter("[words]");
    const auto clip = copyToClip(letter);
    EditedDocument slide("|");
    slide.m_bSlides = true;
    // The colour is set at the caret alone, so the paste must take it from the typing format
    // there. Words in the ordinary black of the letter then look like text typed on the slide.
    slide.m_Caret->m_TypingAttr.textColor = kWhite;
    pasteClip(slide, *clip);
    EXPECT_EQ(slide.getCharAttr(*slide.at(0).getChar()).textColor, kWhite);
}

TEST(Clipboard, TheNumbersOfALetterHaveRoomBeforeTheLargerWordsOfASlide) {
    EditedDocument letter("[words\nwords]");
    setNumbering(letter, 1, false);
    const auto clip = copyToClip(letter);
    EditedDocument slide("|");
    slide.m_bSlides = slide.m_bSlideText = true;
    // Both size fields are set, so that the text is large throughout. At this size the label is
    // wider than in the letter, and the indent that came along might leave its tab almost no room.
    slide.m_Caret->m_TypingAttr.size = slide.m_Caret->m_TypingAttr.size2 = 640;
    pasteClip(slide, *clip);
    const CLine& item = *slide.at(0).line;
    ASSERT_EQ(item.getChar(2)->code, U'\t');
    // Characters 0 and 1 are the number and its full stop, and 2 is the tab. The difference of the
    // two positions is the width of that tab, which must remain more than 100.
    EXPECT_GT(item.m_Positions[3], item.m_Positions[2] + 100);
}

TEST(Clipboard, ABoxIsNoWiderThanTheNarrowerSlideOfAnotherDeck) {
    EditedDocument wide("|");
    wide.m_bSlides = true;
    const int32_t room = wide.at(0).line->getPage()->m_Size.width;
    CFrame& box = AddTextBox(wide, u"box");
    box.setRect({100, 100, 100 + 2 * room, 1100});
    // The box is put into the object selection, so the clip has the box as an object and not the
    // text around it.
    wide.m_ObjectSelection.append(&box);
    const auto clip = copyToClip(wide);
    EditedDocument narrow("|");
    narrow.m_bSlides = true;
    // In another deck the box, twice as wide as the slide, is brought down to the slide's width.
    // Back in the deck that it came from it keeps its width, even though it reaches beyond the
    // slide there too.
    for (const auto& [deck, width] : {std::pair(&narrow, room), {&wide, 2 * room}}) {
        ASSERT_TRUE(pasteClip(*deck, *clip));
        EXPECT_EQ(deck->m_Frames.getLast()->getWidth(), width);
    }
}

TEST(Clipboard, BoxesTakeTheColourThatTextHasOnAnotherSlideUnlessTheyAreFilled) {
    constexpr uint32_t kYellow = 0x00FFFF;
    for (const bool isFilled : {false, true}) {
        EditedDocument light("|");
        light.m_bSlides = true;
        CFrame& box = AddTextBox(light, u"black");
        box.getDrawObject()->m_Fill = {.kind = isFilled ? FillKind::solid : FillKind::none};
        light.m_ObjectSelection.append(&box);
        const auto clip = copyToClip(light);
        EditedDocument dark("|");
        dark.m_bSlides = true;
        // The target's default character format is what gives its text a colour. A box without a
        // fill is read against the slide and takes that colour; a filled box brings its own
        // background, so its black letters stay.
        dark.m_CharAttrPool.m_Default.textColor = kYellow;
        ASSERT_TRUE(pasteClip(dark, *clip));
        const CTextChar& letter = *dark.m_Frames.getFirst()->getFirstLine()->getFirstChar();
        EXPECT_EQ(dark.getCharAttr(letter).textColor, isFilled ? 0u : kYellow);
    }
}

TEST(Clipboard, ABoxFromADarkSlideIsBlackInALetter) {
    EditedDocument dark("|");
    dark.m_bSlides = true;
    CCharAttr yellow = dark.m_CharAttrPool.m_Default;
    yellow.textColor = 0x00FFFF;
    dark.m_CharAttrPool.m_Default = yellow;
    CFrame& box = AddTextBox(dark, u"yellow");
    // The characters are given the yellow format one by one, so the letters have the colour of the
    // deck's default text. In a letter that default does not apply, and the words go back to
    // black.
    for (CTextChar& cell : box.getFirstLine()->m_Chars)
        cell.attrIndex = dark.m_CharAttrPool.findOrAdd(yellow);
    box.getDrawObject()->m_Fill = {.kind = FillKind::none};
    dark.m_ObjectSelection.append(&box);
    const auto clip = copyToClip(dark);
    EditedDocument letter("|");
    ASSERT_TRUE(pasteClip(letter, *clip));
    const CTextChar& first = *letter.m_Frames.getFirst()->getFirstLine()->getFirstChar();
    EXPECT_EQ(letter.getCharAttr(first).textColor, 0u);
}

TEST(Clipboard, ObjectsInPastedSlideTextComeSideBySideBelowIt) {
    EditedDocument source("a|b");
    for (int i = 0; i < 2; ++i) AddTextBox(source, u"box");
    selectFlow(source.caret());
    const auto clip = copyToClip(source);
    EditedDocument slide("|");
    slide.m_bSlides = true;
    pasteClip(slide, *clip);
    EXPECT_EQ(slide.shown(), "ab|");
    ASSERT_EQ(slide.m_Frames.getCount(), 2);
    // Equal tops and rectangles that do not meet show that the two boxes stand in one row, not on
    // top of each other.
    const VxRect first = slide.m_Frames.getFirst()->m_rcFrame, last = slide.m_Frames.getLast()->m_rcFrame;
    EXPECT_EQ(first.top, last.top);
    EXPECT_FALSE(first.intersects(last));
}

TEST(Clipboard, PhotosInPastedTextAreOnTheSlideAndHideNoneOfIt) {
    EditedDocument letter("one\ntwo\n|");
    for (int i = 0; i < 2; ++i) {
        std::unique_ptr<CPictureFrame> picture = XwpCreatePictureFrame(letter, nullptr);
        picture->setRect({0, 0, 8000, 6000});
        insertFrame(letter, *letter.m_Pages.getPage(1), std::move(picture));
    }
    letter.place(0);
    selectFlow(letter.caret());
    const auto ofLetter = copyToClip(letter);
    // A whole note brings what is beside the text of each page.
    EditedDocument note("[one\ntwo]");
    // Two kinds of clip are tried: one in which the photos belong to the copied text, and one in
    // which they are attached as contents beside it, one per photo. On a slide both must give the
    // same arrangement.
    const auto ofNote = copyToClip(note);
    for (const CFrame& photo : letter.m_Frames) {
        const CFrame* photos[] = {&photo};
        ofNote->objectsBeside.push_back(std::make_unique<CClipContent>(letter, photos));
    }

    for (const CClipContent* clip : {ofLetter.get(), ofNote.get()}) {
        EditedDocument slide("|");
        slide.m_bSlides = true;
        const std::string before = ModelDump(slide);
        ASSERT_TRUE(pasteClip(slide, *clip));
        const CLine& last = *slide.caret().getLine();
        // The bottom of the text is the top of its frame plus the baseline and descent of the last
        // line. Photos may not begin above it, or they would cover words.
        const int32_t bottom = last.getFrame()->m_rcFrame.top + last.m_nBaseline + last.m_nDescent;
        ASSERT_EQ(slide.m_Frames.getCount(), 2);
        for (const CFrame& photo : slide.m_Frames) {
            EXPECT_GE(photo.m_rcFrame.top, bottom);
            EXPECT_TRUE(GetPageRect(*photo.m_pPage).contains(photo.m_rcFrame));
            // The photos measure 8000 by 6000, so three times the width equals four times the
            // height. The tolerance of 9 allows for rounding when they are made smaller.
            EXPECT_NEAR(photo.getWidth() * 3, photo.getHeight() * 4, 9);
        }
        EXPECT_FALSE(slide.m_Frames.getFirst()->m_rcFrame.intersects(slide.m_Frames.getLast()->m_rcFrame));
        undo(slide);
        EXPECT_EQ(ModelDump(slide), before);
    }
}

TEST(Clipboard, AFullSlideMakesRoomForThePhotosOfAPastedText) {
    EditedDocument letter("one|");
    std::unique_ptr<CPictureFrame> picture = XwpCreatePictureFrame(letter, nullptr);
    picture->setRect({0, 0, 8000, 6000});
    insertFrame(letter, *letter.m_Pages.getPage(1), std::move(picture));
    letter.place(0);
    selectFlow(letter.caret());
    const auto clip = copyToClip(letter);

    EditedDocument slide("|");
    slide.m_bSlides = true;
    CPage& page = *slide.m_Pages.getPage(1);
    CFrame& text = insertFrame(slide, page, createTextFrame(slide, page, GetPageRect(page)));
    editTextAt(slide, {text.getFirstLine(), 0});
    // Lines are added until the last baseline reaches nine tenths of the page height. Less than a
    // tenth then remains below, so a photo taller than that fits under the text only if the text
    // gives way.
    while (text.m_rcFrame.top + text.getLastLine()->m_nBaseline < page.m_Size.height * 9 / 10)
        ASSERT_TRUE(insertText(slide, u"more\n"));
    const std::string before = ModelDump(slide);
    ASSERT_TRUE(pasteClip(slide, *clip));
    const CLine& last = *text.getLastLine();
    const VxRect photo = slide.m_Frames.getLast()->m_rcFrame;
    EXPECT_GE(photo.top, text.m_rcFrame.top + last.m_nBaseline + last.m_nDescent);
    EXPECT_GT(photo.height(), page.m_Size.height / 10);
    EXPECT_LE(photo.bottom, page.m_Size.height);
    undo(slide);
    EXPECT_EQ(ModelDump(slide), before);
}

// Such as a photo and the arrow on it. What lies apart comes alone.
TEST(Clipboard, ObjectsThatTouchOnASlideStayTogetherInALetter) {
    // The first two rectangles overlap and the third lies far from both. In the letter this makes
    // two objects, a group of two and a single one, which is why two signs appear between the
    // letters.
    EditedDocument slide("|");
    slide.m_bSlides = true;
    CFrameRefList objects;
    for (const VxRect& place :
         {VxRect(5000, 5000, 8000, 7000), {7000, 6000, 9000, 6500}, {500, 500, 900, 900}}) {
        objects.append(insertObject(slide, {ObjectKind::rectangle}));
        objects.getLastFrame()->moveTo(place);
    }
    // The selection is emptied and filled again from the test's own list, so that it holds exactly
    // these three objects, whatever inserting them left selected.
    slide.m_ObjectSelection.clear();
    for (CFrame* object : objects) slide.m_ObjectSelection.append(object);
    const auto clip = copyToClip(slide);

    EditedDocument letter("a|b");
    ASSERT_TRUE(pasteClip(letter, *clip));
    EXPECT_EQ(letter.shown(), "a@@|b");
    const CFrame *group = nullptr, *alone = nullptr;
    for (const CFrame& frame : letter.m_Frames) (frame.getChildren() ? group : alone) = &frame;
    ASSERT_TRUE(group && alone);
    ASSERT_EQ(group->getChildren()->getCount(), 2);
    const VxRect photo = group->getChildren()->getFirst()->m_rcFrame,
                 arrow = group->getChildren()->getLast()->m_rcFrame;
    // The second object began 2000 to the right of the first and 1000 below it, at 7000 and 6000
    // against 5000 and 5000. Grouping may shift both, but the distance between them must hold to
    // within rounding.
    EXPECT_NEAR(arrow.left - photo.left, 2000, 5);
    EXPECT_NEAR(arrow.top - photo.top, 1000, 5);
    EXPECT_EQ(alone->getWidth(), 400);
    undo(letter);
    EXPECT_EQ(letter.shown(), "a|b");
}

TEST(Clipboard, TakesTextOfAnyLength) {
    std::string text;
    for (int i = 0; i < 200; ++i) text += "x\n";
    EditedDocument document(text);
    selectFlow(document.caret());
    // Asserts that 200 paragraphs do count as a large selection; with fewer, the test could pass
    // without touching that case.
    ASSERT_TRUE(isLargeSelection(document));
    ASSERT_TRUE(copySelection(document));
    // Each paragraph gives its letter, a carriage return and a line feed, so 200 of them make 600
    // characters. The blank last paragraph adds none.
    EXPECT_EQ(Globals().clip->toPlainText().size(), 3 * 200u);
    // The shared clip is released, so that this long text does not stay behind for the tests that
    // follow.
    Globals().clip.reset();
}

TEST(Clipboard, PastedNotesTakeTheirPlaceAmongTheOthers) {
    EditedDocument document("a|bc");
    AddNote(document, kFootnoteRef, u"first");
    // A reference takes one character, so after the first note the text is 4 long and this is its
    // end. With the second reference it is 5, which the selection covers in full.
    document.place(4);
    AddNote(document, kFootnoteRef, u"last");
    document.select(0, 5);
    const auto clip = copyToClip(document);
    document.place(3);
    pasteClip(document, *clip);
    // The paste goes between b and c. The old first note keeps number 1, the two pasted ones
    // become 2 and 3, and the old last one moves from 2 to 4; the note texts follow in the same
    // order.
    EXPECT_EQ(document.shown(), "a^1ba^2bc^3|c^4");
    EXPECT_EQ(ShownText(document, document.m_Pages.getPage(1)->getNoteAreaFrame()->getFirstLine()),
              "^1first\n^2first\n^3last\n^4last");

    // The text of a note without its number.
    CLine& note = *document.m_Pages.getPage(1)->getNoteAreaFrame()->getFirstLine();
    editTextAt(document, {&note, 0});
    // The selection starts at the number of the note and stops before the paragraph mark. The
    // pasted words must leave that number behind, as it would otherwise appear in the body without
    // a note of its own.
    document.caret().select({&note, 0}, {&note, note.getCharCount() - 1});
    const auto text = copyToClip(document);
    document.place(0);
    pasteClip(document, *text);
    EXPECT_EQ(document.shown(), "first|a^1ba^2bc^3c^4");
}

TEST(Clipboard, ATableFitsIntoTheCellThatItIsPastedIntoWithTheTableInIt) {
    EditedDocument document("|");
    CTableCell& cell = *AddTable(document, 1, 2).getLastCell();
    editTextAt(document, {cell.getFrame()->getFirstLine(), 0});
    AddTable(document, 1, 2);
    document.place(0);
    selectFlow(document.caret());
    const auto clip = copyToClip(document);
    const std::string before = ModelDump(document);
    editTextAt(document, {cell.getFrame()->getFirstLine(), 0});
    ASSERT_TRUE(pasteClip(document, *clip));
    int32_t pasted = 0;
    for (const CFrame& frame : document.m_Frames) {
        // Counts just tables that stand in a cell: the one that was there, the pasted outer table
        // and the one inside that, so 3. Each must end before the right edge of the cell around
        // it.
        if (!frame.getTable() || !frame.m_pAnchorLine->getFrame()->m_pCell) continue;
        const CTableCell& around = *frame.m_pAnchorLine->getFrame()->m_pCell;
        EXPECT_LT(frame.getTable()->getLastCell()->getRight(), around.getRight());
        ++pasted;
    }
    EXPECT_EQ(pasted, 3);
    const std::string after = ModelDump(document);
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
    redo(document);
    EXPECT_EQ(ModelDump(document), after);
}

// A chart: it is drawn, and has no file of its own.
class DrawnPicture : public PictureSource {
public:
    // Neither a bitmap nor file data can be had from this source, so a paste that tried to carry
    // the picture as a file would end up with nothing.
    bool loadBitmap(const DecodeOptions&, EngineBitmap&, bool) override { return false; }
    SharedBytes getData() override { return {}; }
    // Hands out a new object, so a test can tell by the pointer whether a picture was copied or
    // shared.
    std::shared_ptr<PictureSource> copyOutOfDocument() const override {
        return std::make_shared<DrawnPicture>();
    }
};

TEST(Clipboard, ATableALittleWiderThanTheTextKeepsItsColumns) {
    EditedDocument document("[a]\n");
    const VxRect text = getFirstLine(document)->getFrame()->m_rcFrame;
    // The space right of the text sets the two cases. A table that reaches half of it beyond the
    // text keeps its width; one that goes twice the margin plus 500 beyond leaves the page and has
    // to be made narrower.
    const int32_t margin = document.m_Pages.getPage(1)->m_Size.width - text.right;
    for (const auto& [beyond, isKept] : {std::pair(margin / 2, true), {2 * margin + 500, false}}) {
        document.place(1);
        const int32_t width = text.width() + beyond;
        CTable& table = AddTable(document, 1, 2);
        scaleTable(document, table, VxRect(0, 0, width, 500));
        editTextAt(document, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
        document.m_TableSelection->selectAllCells();
        ASSERT_TRUE(copySelection(document));
        document.place(1);
        ASSERT_TRUE(PasteClipboard(document));
        // Each table is inserted behind the a, above those from earlier rounds, so the newest
        // paste is always found at the start of the second line.
        const CFrame* pasted = getFirstLine(document)->getNextLine()->getChar(0)->getAnchoredFrame(&document);
        ASSERT_TRUE(pasted);
        EXPECT_EQ(pasted->getWidth() == width, isKept);
    }
}

TEST(Clipboard, WordsComeBesideASelectedLineAndNotIntoIt) {
    EditedDocument document("[ab]\n");
    document.place(2);
    CFrame& line = *insertObject(document, {.preset = *PresetOfShapeCode(101)});
    // A selected line is an object that could be mistaken for a place to put text. The pasted
    // letter has to go to the document and leave the line empty.
    selectFrame(document, line);
    ASSERT_TRUE(pastePlainText(document, u"x"));
    EXPECT_TRUE(line.isPlainTextEmpty());
    EXPECT_NE(document.shown().find('x'), std::string::npos);
}

TEST(Clipboard, APictureWithoutAFileIsPastedEverywhere) {
    // The frame receives a plain pointer to this source, so the source is declared before the
    // documents and is destroyed after them.
    DrawnPicture ofFile;
    EditedDocument source("|");
    std::unique_ptr<CPictureFrame> chart = XwpCreatePictureFrame(source, nullptr);
    chart->setRect({0, 0, 900, 900});
    chart->setPictureSource(&ofFile);
    insertFrame(source, *source.m_Pages.getPage(1), std::move(chart));
    const auto clip = copyToClip(source);
    const auto paste = [&](CWpDocument& document) -> const PictureSource* {
        return pasteClip(document, *clip) ? AsPictureFrame(document.m_Frames.getLast())->getPictureSource()
                                          : nullptr;
    };
    // In its own document the pasted picture shares the source. Another document must get a copy,
    // as it cannot depend on a source that belongs to the first.
    EXPECT_EQ(paste(source), &ofFile);
    EditedDocument target("|");
    const PictureSource* copy = paste(target);
    EXPECT_TRUE(copy && copy != &ofFile);
}

TEST(Clipboard, APictureFitsIntoTheCellThatItComesInto) {
    EditedDocument document("|");
    // The cell and the picture are remembered by their ids and looked up again at each check,
    // because undo, moving and pasting may replace the frames behind a pointer.
    const int32_t cell = AddTable(document, 1, 3).getFirstCell()->getFrame()->getId();
    document.place(0);
    std::unique_ptr<CPictureFrame> picture = XwpCreatePictureFrame(document, nullptr);
    picture->setRect({0, 0, 6000, 3000});
    CFrame& inserted = insertFrame(document, *document.m_Pages.getPage(1), std::move(picture));
    const int32_t id = inserted.getId();
    ASSERT_TRUE(setFrameWrapMode(document, TextWrap::inLine));
    const auto clip = copyToClip(document);
    const std::string before = ModelDump(document);
    const auto check = [&](const CFrame& placed) {
        const CFrame& around = *document.findFrameById(cell);
        ASSERT_EQ(placed.m_pAnchorLine->getFrame(), &around);
        EXPECT_LE(placed.m_rcFrame.right, around.m_rcFrame.right);
        // The picture is 6000 by 3000 and must shrink to the cell in proportion, so its width
        // stays twice its height, give or take 2 for rounding. Moving it in and pasting it in are
        // held to the same check.
        EXPECT_NEAR(placed.getWidth(), 2 * placed.getHeight(), 2);
    };
    ASSERT_TRUE(moveInlineFrame(document, {document.findFrameById(cell)->getFirstLine(), 0}));
    check(*document.findFrameById(id));
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
    editTextAt(document, {document.findFrameById(cell)->getFirstLine(), 0});
    ASSERT_TRUE(pasteClip(document, *clip));
    check(*document.m_Frames.getLast());
    undo(document);
    EXPECT_EQ(ModelDump(document), before);
}

TEST(Clipboard, APictureAsWideAsItsColumnKeepsItsSizeInAnIndentedLine) {
    EditedDocument document("a\n|\nb");
    CLine& line = *document.caret().getLine();
    CParaAttr indented = document.m_ParaAttrPool.get(line.m_nParaAttr);
    // The indent leaves 500 less than the column for the line, while the picture is as wide as the
    // column. Cutting it and putting it back must not shrink it to the indented width.
    indented.leftIndent = 500;
    line.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(indented);
    const int32_t width = line.getFrame()->getWidth();
    std::unique_ptr<CPictureFrame> picture = XwpCreatePictureFrame(document, nullptr);
    picture->setRect({0, 0, width, 700});
    picture->m_nInlineMode = CFrame::kInline;
    TextFragment object;
    // The anchor character refers to the picture by its id, so it has to be made before the next
    // step moves the picture away.
    object.cells.add(CTextChar::make(picture->getId(), 0, CharKind::anchor, 0));
    object.frames.push_back({std::move(picture), {}});
    ASSERT_TRUE(insertAtCaret(document, std::move(object)));
    selectFrame(document, *document.m_Frames.getLast());
    EXPECT_EQ(document.m_Frames.getLast()->getWidth(), width);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.m_Frames.getLast()->getWidth(), width);
    EXPECT_EQ(document.shown(), "a\n@|\nb");
}

TEST(Clipboard, WhatIsCutAndPutBackIsWhereItWas) {
    EditedDocument document("above\n|below");
    ASSERT_TRUE(insertTable(document, 3, 1, 0));
    const std::string text = document.shown(), start = ModelDump(document);
    EXPECT_EQ(text, "above\n@\nbelow");
    // The grid is built anew at each call, since cutting and pasting rows changes the cells and an
    // old list would point to deleted ones.
    const auto cells = [&] { return TableGrid(*document.m_Frames.getFirst()->getTable()).getCells(); };
    for (size_t row = 0; row < 3; ++row) {
        editTextAt(document, {cells()[row].cell->getFrame()->getFirstLine(), 0});
        document.type(std::u16string(1, static_cast<char16_t>('0' + row)));
    }
    document.m_Frames.getFirst()->getTable()->m_nHeaderRows = 1;
    const auto rows = [&] {
        std::string all;
        for (const GridCell& at : cells())
            all += static_cast<char>(at.cell->getFrame()->getFirstLine()->getFirstChar()->code);
        return all;
    };
    // Each row is cut and put back in turn, the first, the middle and the last. The digits show
    // the order of the rows, and the heading count must stay 1 even when the heading row itself
    // was the one cut.
    for (size_t row = 0; row < 3; ++row) {
        CTableCell& cell = *cells()[row].cell;
        document.m_TableSelection->select(cell, cell, CTableSelection::Shape::rows);
        ASSERT_TRUE(copyForCut(document) && deleteCut(document));
        EXPECT_EQ(rows().size(), 2u);
        ASSERT_TRUE(PasteClipboard(document));
        EXPECT_EQ(rows(), "012");
        EXPECT_EQ(document.m_Frames.getFirst()->getTable()->m_nHeaderRows, 1);
    }
    CLine& paragraph = *document.m_Frames.getFirst()->m_pAnchorLine;
    CParaAttr indented = document.m_ParaAttrPool.get(paragraph.m_nParaAttr);
    // A negative indent and the full page width give the table an unusual place. A paste that
    // fitted it to the text again would move it, which the comparison of the rectangles reveals.
    indented.leftIndent = -100;
    setParagraphFormat(document, paragraph, indented);
    const int32_t wide = document.m_Pages.getPage(1)->m_Size.width;
    scaleTable(document, *document.m_Frames.getFirst()->getTable(), VxRect(0, 0, wide, 900));
    relayoutTable(document, *document.m_Frames.getFirst()->getTable());
    const VxRect place = document.m_Frames.getFirst()->m_rcFrame;
    // The first paragraph with its mark is 6 long, so the table's own paragraph stays outside the
    // cut. Removing and restoring the text above must leave the table where it was.
    document.select(0, 6);
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    EXPECT_EQ(document.shown(), "|@\nbelow");
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.shown(), "above\n|@\nbelow");
    EXPECT_EQ(document.m_Frames.getFirst()->m_rcFrame, place);
    document.place(0);
    editTextAt(document, {cells()[0].cell->getFrame()->getFirstLine(), 0});
    document.m_TableSelection->selectAllCells();
    ASSERT_TRUE(copyForCut(document) && deleteCut(document));
    // With all cells cut, the table goes together with the paragraph that held it, and the paste
    // has to bring both back.
    EXPECT_EQ(document.shown(), "above\n|below");
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.shown(), "above\n@\n|below");
    EXPECT_EQ(rows(), "012");
    EXPECT_EQ(document.m_Frames.getFirst()->m_rcFrame, place);
}

TEST(Clipboard, MovedTextStaysSelected) {
    EditedDocument document("[one ]two three");
    // Offset 2 is inside the selection and 4 is its end. Either move would change nothing, so both
    // are refused and the document keeps its selection.
    EXPECT_FALSE(moveSelectionTo(document, document.at(2)) || moveSelectionTo(document, document.at(4)));
    EXPECT_TRUE(moveSelectionTo(document, document.at(8)));
    EXPECT_EQ(document.shown(), "two [one ]three");
    undo(document);
    EXPECT_EQ(document.shown(), "[one ]two three");
}

TEST(Clipboard, MovedWordsHaveOneSpaceOnEachSide) {
    struct Case {
        std::string_view before;
        int32_t target;
        std::string after;
    };
    // Targets are offsets in the text without the brackets. In the first case the space before
    // three is taken away with it and one is put behind it at the new place, so neither a double
    // space nor a missing one results.
    const Case cases[] = {{"one two [three]", 0, "[three] one two"},
                          {"[one] two three", 13, "two three [one]"},
                          {"one [two], three", 14, "one, three [two]"},
                          {"one [two] three.\nfour", 14, "one three. [two]\nfour"},
                          {"one [two]\nthree", 8, "one\n[two] three"},
                          {"o[n]e two", 7, "oe two[n]"},
                          {"“one” [two]", 1, "“[two] one”"},
                          {"„one“ [two]", 4, "„one [two]“"},
                          {"\"[one]\" two", 9, "\"\" two [one]"},
                          {"one [\"two\"], three", 16, "one, three [\"two\"]"},
                          {"one (two) [three]", 4, "one [three] (two)"},
                          {"我[们去]学", 4, "我学[们去]"}};
    // Part of a word, as the n of one, and Chinese text get no spaces at all. Neither does the
    // inner side of a quotation mark, and the same sign may open a quotation in one case and close
    // it in another, so its neighbours have to decide.
    for (const auto& [before, target, after] : cases) {
        EditedDocument document(before);
        const std::string shown = document.shown();
        EXPECT_TRUE(moveSelectionTo(document, document.at(target)));
        EXPECT_EQ(document.shown(), after);
        undo(document);
        EXPECT_EQ(document.shown(), shown);
    }
}

// In web pages and notes the spaces of two neighbours add up, in letters the larger one counts.
TEST(Clipboard, PastedParagraphsStandAsFarApartAsBefore) {
    const auto distance = [](EditedDocument& document, int32_t upper) {
        const CLine& below = *document.at(upper).line->getNextLine();
        return below.getTop() - document.at(upper).line->getTop();
    };
    // With 300 before and 100 after, neighbours are 400 apart where spaces add up and 300 where
    // the larger counts. Source and target always follow opposite rules, so the paste has to
    // convert the spaces to keep the distance.
    for (const auto& [before, after] : {std::pair(135, 135), {0, 200}, {200, 0}, {300, 100}})
        for (const bool addsSpaces : {true, false}) {
            EditedDocument source("[a\nb\nc\nd]\nend"), target("above\n|\nbelow");
            source.m_bAddsSpaces = addsSpaces;
            target.m_bAddsSpaces = !addsSpaces;
            CParaFormat spaces{{}, kMaskSpaceBefore | kMaskSpaceAfter};
            spaces.attr.spaceBefore = before;
            spaces.attr.spaceAfter = after;
            applyParagraphChange(source, spaces);
            const int32_t apart = distance(source, 0);
            const auto clip = copyToClip(source);
            ASSERT_TRUE(pasteClip(target, *clip));
            // The first paragraph is 6 long with its mark and the pasted ones 2 each, so 7, 9 and
            // 11 are the ends of a, b and c. This checks the three gaps among the pasted
            // paragraphs, not those to the text around them.
            for (const int32_t upper : {7, 9, 11})
                EXPECT_EQ(distance(target, upper), apart) << before << ' ' << after << target.shown();
        }
}

}  // namespace
}  // namespace kx
