/*
 * Pastes list paragraphs from one document into another, or back into the same one, and compares
 * the labels shown afterwards. A source is built from plain text, numbered, selected and copied,
 * either into a clip or through the clipboard; the result is read from shown(), where | marks the
 * caret. Labels stand in the line together with its text, so a selection that should begin with an
 * item's words starts at the end of its label range. Paragraphs are addressed by an index from
 * zero.
 */
#include "engine/xwp/clip/pasted_lists.h"

#include <gtest/gtest.h>

#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/edit/typing.h"
#include "engine/xwp/format/list_labels.h"
#include "engine/xwp/format/lists.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

constexpr int32_t kDecimal = 1, kLetters = 3;

// The index has to be below the number of paragraphs: the walk starts at the first line of page 1
// and dereferences each paragraph it reaches.
CLine& Paragraph(EditedDocument& document, int index) {
    CLine* line = document.m_Pages.getPage(1)->getFirstLine();
    while (index-- > 0) line = getParagraphAfter(*line);
    return *line;
}

// The paragraphs from one to another become a list.
void Number(EditedDocument& document, int first, int last, int32_t preset) {
    CLine& end = Paragraph(document, last);
    document.caret().select({&Paragraph(document, first), 0}, {&end, end.getCharCount() - 1});
    setNumbering(document, preset, true);
}

// Selects the whole flow, so the call replaces the selection the document had; the caller owns the
// clip.
std::unique_ptr<CClipContent> Whole(EditedDocument& document) {
    selectFlow(document.caret());
    return copyToClip(document);
}

TEST(PastedLists, OnlyItemsThatTouchAListJoinIt) {
    EditedDocument source("|Monday\nrun\nswim\nTuesday\nrest\nread");
    Number(source, 1, 2, kLetters);
    Number(source, 4, 5, kLetters);
    const auto days = Whole(source);
    ASSERT_EQ(days->toPlainText(), u"Monday\r\nA. run\r\nB. swim\r\nTuesday\r\nA. rest\r\nB. read");
    // From behind the label of "run" to the start of Tuesday: two items with both their paragraph
    // ends, and no letter of the paragraph after them.
    source.caret().select(getLabelRange(Paragraph(source, 1)).end, {&Paragraph(source, 3), 0});
    const auto items = copyToClip(source);

    // Pastes at the end of an item, then undoes and redoes, so that both the model from before and
    // the text from after are compared. Each call builds its own list, which keeps the cases
    // apart.
    const auto pasteBehind = [](int item, const CClipContent& clip) {
        EditedDocument list("|one\ntwo\nthree");
        Number(list, 0, 2, kDecimal);
        const std::string before = ModelDump(list);
        editTextAt(list, getFlowAt({&Paragraph(list, item), 0}).start);
        CLocation end(&Paragraph(list, item), 0);
        end.moveToParaEnd();
        editTextAt(list, end);
        EXPECT_TRUE(pasteClip(list, clip));
        std::string shown = list.shown();
        undo(list);
        EXPECT_EQ(ModelDump(list), before);
        redo(list);
        EXPECT_EQ(list.shown(), shown);
        return shown;
    };
    // The clip begins with plain text, which runs on in item 1. The lettered lists come after that
    // text and keep A and B, while "two" and "three" still count on as 2 and 3.
    EXPECT_EQ(pasteBehind(0, *days),
              "1. oneMonday\nA. run\nB. swim\nTuesday\nA. rest\nB. read|\n2. two\n3. three");
    EXPECT_EQ(pasteBehind(2, *days),
              "1. one\n2. two\n3. threeMonday\nA. run\nB. swim\nTuesday\nA. rest\nB. read|");
    // Here the clip begins with an item: "run" continues "two", "swim" becomes 3, and the last
    // copied paragraph end opens an empty item 4 for the caret.
    EXPECT_EQ(pasteBehind(1, *items), "1. one\n2. tworun\n3. swim\n4. |\n5. three");
}

TEST(PastedLists, AListThatGoesOnBehindOtherTextKeepsItsNumbers) {
    EditedDocument source("|Overview\ntext\nSynopsis");
    Number(source, 0, 2, kDecimal);
    CLine& text = Paragraph(source, 1);
    // One selected character is enough to take the whole paragraph out of the list.
    source.caret().select({&text, 4}, {&text, 5});
    removeNumbering(source);
    ASSERT_EQ(Whole(source)->toPlainText(), u"1. Overview\r\ntext\r\n2. Synopsis");

    EditedDocument list("|one");
    Number(list, 0, 0, kDecimal);
    editTextAt(list, getFlowAt(list.caret().getLocation()).end);
    // Opens an empty second item for the clip, whose list still begins at 1 instead of counting on
    // from "one".
    typeChar(list, '\r');
    pasteClip(list, *Whole(source));
    EXPECT_EQ(list.shown(), "1. one\n1. Overview\ntext\n2. Synopsis|");
}

TEST(PastedLists, AnItemAmongSubItemsTakesNoneFromTheirParent) {
    EditedDocument list("|fruit\nplum\npear\nbread");
    Number(list, 0, 3, kDecimal);
    CLine& last = Paragraph(list, 2);
    list.caret().select({&Paragraph(list, 1), 0}, {&last, last.getCharCount() - 1});
    increaseListLevel(list);
    const auto pasteBefore = [&](int item) {
        editTextAt(list, getLabelRange(Paragraph(list, item)).end);
        EXPECT_TRUE(PasteClipboard(list));
        std::string shown = list.shown();
        undo(list);
        return shown;
    };
    list.caret().select(getLabelRange(Paragraph(list, 0)).end, getLabelRange(Paragraph(list, 1)).end);
    ASSERT_TRUE(copySelection(list));
    // The same item takes the level of the place: 1.2 among the sub-items, 2 in front of "bread".
    // The undo in pasteBefore gives both calls the same list.
    EXPECT_EQ(pasteBefore(2), "1. fruit\n1.1. plum\n1.2. fruit\n1.3. |pear\n2. bread");
    EXPECT_EQ(pasteBefore(3), "1. fruit\n1.1. plum\n1.2. pear\n2. fruit\n3. |bread");

    // Cut and put back, it is what it was.
    list.caret().select(getLabelRange(Paragraph(list, 0)).end, getLabelRange(Paragraph(list, 1)).end);
    // The clip has to be taken before deleteSelection removes what is selected. Unlike the copies
    // above, "fruit" returns to its own level although a sub-item follows it.
    ASSERT_TRUE(copyForCut(list));
    deleteSelection(list);
    ASSERT_TRUE(PasteClipboard(list));
    EXPECT_EQ(list.shown(), "1. fruit\n1.1. |plum\n1.2. pear\n2. bread");
    CLocation inPear = getLabelRange(Paragraph(list, 2)).end, inBread = getLabelRange(Paragraph(list, 3)).end;
    // Two letters into both words, so the cut takes "ar", the paragraph end and "br". The paste
    // has to bring back the level of "bread" too.
    inPear.index += 2;
    inBread.index += 2;
    list.caret().select(inPear, inBread);
    ASSERT_TRUE(copyForCut(list));
    deleteSelection(list);
    ASSERT_EQ(list.shown(), "1. fruit\n1.1. plum\n1.2. pe|ead");
    ASSERT_TRUE(PasteClipboard(list));
    EXPECT_EQ(list.shown(), "1. fruit\n1.1. plum\n1.2. pear\n2. br|ead");
}

}  // namespace
}  // namespace kx
