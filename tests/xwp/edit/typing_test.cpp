/*
 * Drives an edited document through typing, input method composition, deletion, pasting and undo,
 * and compares the outcome as text. In that text | is the caret, [ ] the selection, { } a link, <
 * > a bookmark and @ the anchor of a box or table. Many tests also take a ModelDump before the
 * edit and expect the same dump after undo, which catches changes in formats and marks that the
 * text would not show. Offsets given to place, select and at count anchors and marks as well as
 * letters, so they shift once such things are inserted.
 */
#include "engine/xwp/edit/typing.h"

#include <gtest/gtest.h>

#include "engine/common/scoped_value.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/clip/clip_content.h"
#include "engine/xwp/clip/clipboard.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/selecting.h"
#include "engine/xwp/format/char_format.h"
#include "engine/xwp/format/links_bookmarks.h"
#include "engine/xwp/format/lists.h"
#include "engine/xwp/format/para_format.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/model/settings.h"
#include "engine/xwp/object/object_selection.h"
#include "engine/xwp/table/table.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/field_marks.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/text/style_list.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// What the text reads after each step that is undone.
std::vector<std::string> UndoneSteps(EditedDocument& document) {
    // Each undo without a second argument takes back one step, and the loop ends when none is
    // left. The text before the first undo is not in the result, and the last entry is the state
    // the steps began from.
    std::vector<std::string> texts;
    while (undo(document)) texts.push_back(document.shown());
    return texts;
}
using Texts = std::vector<std::string>;

// A backspace takes both halves of a surrogate pair, as in the emoji case, but only the accent of
// an e with a combining accent. At the start of the text it does nothing, and the control
// character \x01 is dropped while a tab is kept.
TEST(Typing, KeysChangeTheTextAtTheCaret) {
    const struct {
        const char* before;
        const char16_t* keys;
        const char* after;
    } cases[] = {
        {"a|c", u"b\r", "ab\n|c"}, {"a[b\nc]d", u"x", "ax|d"},     {"|a", u"\b", "|a"},
        {"a\n|b", u"\b", "a|b"},   {"a😀|", u"\b", "a|"},           {"[a\nb]", u"\b", "|"},
        {"a|", u"\x01\t", "a\t|"}, {"a\n\n|b", u"\b\b\bc", "c|b"}, {"ae\u0301|", u"\b", "ae|"},
    };
    for (const auto& [before, keys, after] : cases) {
        EditedDocument document(before);
        const std::string model = ModelDump(document);
        document.type(keys);
        EXPECT_EQ(document.shown(), after) << before;
        undo(document, true);
        EXPECT_EQ(ModelDump(document), model) << before;
    }
}

TEST(Typing, EachWordAndEachRunOfDeletionsIsOneStep) {
    EditedDocument document;
    document.type(u"ab cd\b\b\b");
    // The space belongs to the word before it, so "ab cd" makes the steps "ab " and "cd". The
    // three backspaces are one further step, and undoing it gives "ab cd|" first.
    EXPECT_EQ(UndoneSteps(document), (Texts{"ab cd|", "ab |", "|"}));
    redo(document, true);
    document.place(0);
    deleteCommand(document);
    deleteCommand(document);
    EXPECT_FALSE(deleteCommand(document));
    // Both deletions come back with one undo, and the third, which found nothing to delete, added
    // no step.
    undo(document);
    EXPECT_EQ(document.shown(), "ab|");

    document.select(0, 2);
    // Removing the selection and typing both letters are a single step, and its undo selects the
    // old text again.
    document.type(u"xy");
    undo(document);
    EXPECT_EQ(document.shown(), "[ab]");

    EditedDocument chinese;
    // Text committed without a composition before it joins the current step until closing
    // punctuation ends it. So 「走 and 吧」。 form one step, while 你好， and 他说： are one each.
    for (const std::u16string_view word : {u"你好，", u"他说：", u"「走", u"吧」。", u"好"})
        ASSERT_TRUE(composeText(chinese, word, 0, true));
    EXPECT_EQ(UndoneSteps(chinese), (Texts{"你好，他说：「走吧」。|", "你好，他说：|", "你好，|", "|"}));

    // Dictation and some keyboards send the space first, and others whole phrases.
    EditedDocument dictated, japanese;
    // Here the space or comma comes at the front, and it begins a new step: "one", " two" and ",
    // three" are undone one by one.
    for (const std::u16string_view word : {u"one", u" two", u", three"})
        ASSERT_TRUE(composeText(dictated, word, 0, true));
    EXPECT_EQ(UndoneSteps(dictated), (Texts{"one two|", "one|", "|"}));
    // No punctuation divides these phrases either, but each starts as an uncommitted composition,
    // and that makes each a step of its own.
    for (const std::u16string_view phrase : {u"今日は", u"天気が", u"いい"}) {
        ASSERT_TRUE(composeText(japanese, phrase.substr(0, 1), 0, false));
        ASSERT_TRUE(composeText(japanese, phrase, 0, true));
    }
    EXPECT_EQ(UndoneSteps(japanese), (Texts{"今日は天気が|", "今日は|", "|"}));
}

TEST(Typing, ALookThatWasOnlyChosenIsNoStep) {
    EditedDocument document;
    ASSERT_TRUE(setTextColour(document, 0xFF, false));
    EXPECT_FALSE(document.m_Undo->hasStepToUndo());
    document.type(u"one");
    ASSERT_TRUE(setTextColour(document, 0xFF00, false));
    document.type(u" two");
    ASSERT_TRUE(setTextColour(document, 0xFF0000, false));
    // Three steps come back and none is for a colour. The second colour still ends the step of
    // "one", so the space typed after it stands alone, and "two" follows as the next word. The
    // third colour, with nothing typed after it, leaves no trace.
    for (const char* text : {"one |", "one|", "|"}) {
        ASSERT_TRUE(document.m_Undo->hasStepToUndo());
        undo(document);
        EXPECT_EQ(document.shown(), text);
    }
    EXPECT_FALSE(document.m_Undo->hasStepToUndo());
    redo(document, true);
    EXPECT_EQ(document.shown(), "one two|");

    // But an empty line shows that it is larger.
    EditedDocument between("a\n|\nb");
    ASSERT_TRUE(setFontSize(between, 800));
    EXPECT_TRUE(between.m_Undo->hasStepToUndo());
    // And the end of the last one moves what is above, where that stands in the middle.
    for (const TextAnchor anchor : {TextAnchor::top, TextAnchor::middle}) {
        EditedDocument behind("a\nb|");
        behind.m_Caret->getLine()->getFrame()->m_nTextAnchor = anchor;
        ASSERT_TRUE(setFontSize(behind, 800));
        EXPECT_EQ(behind.m_Undo->hasStepToUndo(), anchor == TextAnchor::middle);
    }
}

TEST(Typing, TextGoesIntoTheSelectedBox) {
    EditedDocument document("a|");
    CFrame& box = AddTextBox(document, u"box");
    document.place(0);
    selectFrame(document, box);
    // With the box itself selected there is no caret in its text yet. Composing puts one behind
    // the last letter, so "box" becomes "boxes" and the main text keeps only the anchor.
    composeText(document, u"es", 0, true);
    EXPECT_EQ(document.caret().getFrame(), &box);
    EXPECT_EQ(ShownText(document, box.getFirstLine()), "boxes|");
    EXPECT_EQ(document.shown(), "a@");
}

// The number passed to composeText is how many units stay in front of the new text. With a
// composition open they are its first units: after 한ㄱ, writing 글 with 1 keeps 한 and gives 한글. With
// 0 the whole composition is replaced.
TEST(Typing, ACompositionIsReplacedUntilItIsCommitted) {
    EditedDocument document("a |b");
    composeText(document, u"ㅎ", 0, false);
    composeText(document, u"하", 0, false);
    composeText(document, u"한ㄱ", 0, false);
    composeText(document, u"글", 1, false);
    EXPECT_EQ(document.shown(), "a 한글|b");
    composeText(document, u"한글\n", 0, true);
    composeText(document, u"x", 0, false);
    // An empty text takes the open composition away again. That leaves no step behind, so the only
    // undo is the one for 한글 and its line end.
    composeText(document, u"", 0, false);
    EXPECT_EQ(document.shown(), "a 한글\n|b");
    EXPECT_EQ(UndoneSteps(document), Texts{"a |b"});
}

TEST(Typing, ACompositionKeepsItsLengthWhateverIsDeleted) {
    EditedDocument document("a|b");
    // The composition is five units long, since each 𠮷 is a surrogate pair. The backspace takes
    // the last pair and leaves three, so 吉 replaces exactly 𠮷野 and not the "a" before them. If the
    // length were not lowered, the next replacement would reach too far back.
    composeText(document, u"𠮷野𠮷", 0, false);
    document.type(u"\b");
    composeText(document, u"吉", 0, false);
    EXPECT_EQ(document.shown(), "a吉|b");
    // This deletes "b", which lies behind the composition, so its length must stay as it is and よし
    // replaces only 吉.
    deleteChar(document, Side::after);
    composeText(document, u"よし", 0, true);
    EXPECT_EQ(document.shown(), "aよし|");
}

TEST(Typing, ComposedTextOfSeveralLinesIsReplacedAsAWhole) {
    for (const bool isList : {false, true}) {
        EditedDocument document("a |");
        ASSERT_TRUE(!isList || setNumbering(document, 1, false));
        const std::string before = document.shown();
        composeText(document, u"one\r\ntw", 0, false);
        composeText(document, u"one\ntwo\nth", 0, false);
        composeText(document, u"one\ntwo\nthree", 0, false);
        // Four units, "one" and its line end, stay, and "four" takes the place of "two\nthree".
        // The next call then writes the whole composition again, across the paragraph end.
        composeText(document, u"four", 4, false);
        composeText(document, u"one\nfour", 0, true);
        const std::string after = document.shown();
        EXPECT_EQ(after, isList ? "1. a one\n2. four|" : "a one\nfour|");
        // Only the first undo is looked at, because in the list case the numbering set before is a
        // step too. All five calls together are one step, including the paragraphs they made and
        // removed.
        EXPECT_EQ(UndoneSteps(document).front(), before);
        redo(document, true);
        EXPECT_EQ(document.shown(), after);
    }
}

TEST(Typing, AnInputMethodTakesUpAWordThatIsAlreadyThere) {
    EditedDocument document("one\nhel|");
    // Without an open composition the number reaches back into the text before the caret. "hel" is
    // taken up and "l" added to it, and the next call replaces all four letters with "Hello".
    composeText(document, u"l", 3, false);
    composeText(document, u"Hello", 0, true);
    EXPECT_EQ(document.shown(), "one\nHello|");
    // The 100 units stop at the start of the paragraph: only "Hello" is taken up, and "one" stays
    // when "x" replaces the composition.
    composeText(document, u"s", 100, false);  // never more than is there
    composeText(document, u"x", 0, true);
    EXPECT_EQ(document.shown(), "one\nx|");
    undo(document, true);
    EXPECT_EQ(document.shown(), "one\nhel|");

    EditedDocument corrected;
    corrected.type(u"I saw teh");
    // An empty text with a number takes up "teh" without changing it. The corrected word then
    // replaces it in a step of its own, so one undo brings back what was typed.
    composeText(corrected, u"", 3, false);
    composeText(corrected, u"th", 0, false);
    composeText(corrected, u"the", 0, true);
    EXPECT_EQ(corrected.shown(), "I saw the|");
    undo(corrected);
    EXPECT_EQ(corrected.shown(), "I saw teh|");

    // That of a link ends before the link does, and what follows stands behind it.
    for (const bool isSuggested : {true, false}) {
        EditedDocument linked("to |");
        insertHyperlink(linked, "http://example.org", "our hoem");
        composeText(linked, u"", 4, false);
        composeText(linked, u"home", 0, isSuggested);
        // Ending the composition leaves the uncommitted "home" in the text, so both ways must give
        // the same result.
        if (!isSuggested) linked.m_Caret->endComposition();
        linked.type(u" now");
        EXPECT_EQ(linked.shown(), "to {our home} now|");
    }
}

// An input method writes the whole word again, whatever stands in it.
TEST(Typing, AWordOfWhichAPartIsALinkStandsThereOnceAndKeepsTheLink) {
    struct Case {
        const char16_t* before;
        const char* linked;
        const char16_t* behind;
        const char16_t* written;
        const char* after;
    };
    // The letters with which the old and the new word both begin keep their cells, and with them
    // the link. "s{unflowe}r" written as "suns" keeps "sun" and puts the last s outside.
    // "Sunflower" differs from the first letter on, so nothing is kept and the link is left empty.
    for (const auto& [before, linked, behind, written, after] :
         {Case{u"", "sun", u"flower", u"sunflowers", "{sun}flowers|"},
          Case{u"sun", "flower", u"", u"sunflowers", "sun{flowers|}"},
          Case{u"s", "unflowe", u"r", u"suns", "s{un}s|"},
          Case{u"", "sun", u"flower", u"Sunflower", "{}Sunflower|"}}) {
        EditedDocument document;
        document.type(before);
        insertHyperlink(document, "http://example.org", linked);
        document.type(behind);
        const std::string model = ModelDump(document);
        // Each case spells "sunflower" in three pieces, so nine units take up the whole word,
        // whatever marks lie in it.
        composeText(document, u"", 9, false);
        composeText(document, written, 0, false);
        // Writing the same word a second time must change nothing, neither doubling a letter nor
        // moving the link.
        composeText(document, written, 0, false);
        EXPECT_EQ(document.shown(), after);
        undo(document);
        EXPECT_EQ(ModelDump(document), model) << after;
    }

    EditedDocument coloured("sunflower|");
    coloured.select(0, 3);
    setTextColour(coloured, 0xFF, false);
    coloured.place(9);
    composeText(coloured, u"", 9, false);
    composeText(coloured, u"sunflowers", 0, true);
    const auto colourAt = [&](int32_t index) {
        return coloured.getCharAttr(*coloured.at(index).getCharAround(Side::after)).textColor;
    };
    EXPECT_EQ(coloured.shown(), "sunflowers|");
    EXPECT_EQ(colourAt(2), 0xFF);
    // Index 9 is the added s. It looks like the uncoloured "flower" beside it, while index 2, the
    // n, keeps the colour given to "sun".
    EXPECT_EQ(colourAt(9), colourAt(3));
}

// Whether it goes is the reviewer's matter, or that of who sees it.
TEST(Typing, AnInputMethodLeavesWhatItDoesNotReadAsItWas) {
    struct Case {
        const char* text;
        int32_t from, to;  // what is struck out, or hidden
        int32_t takenUp;
        const char16_t* written;
        const char* after;
    };
    for (const bool isHidden : {false, true}) {
        // Units that are hidden or struck out are not counted. In the first case the 4 pass over
        // the 16 cells from the comma on and reach "fine", and the s goes directly behind it. In
        // the last case the 7 are "is " and "fine", with "very " between them left standing in
        // front of the new text.
        for (const auto& [text, from, to, takenUp, written, after] :
             {Case{"is fine, for many years|", 7, 23, 4, u"fines", "is fines, for many years|"},
              Case{"is very fine|", 3, 8, 4, u"fines", "is very fines|"},
              Case{"is very fine|", 3, 8, 7, u"was good", "very was good|"}}) {
            EditedDocument document(text);
            for (int32_t index = from; index < to; ++index) {
                CTextChar& cell = *document.at(index).getChar();
                CCharAttr look = document.getCharAttr(cell);
                look.hidden = isHidden;
                if (!isHidden) look.tracked = TrackedChange::deleted;
                // Cells hold an index into a pool of looks, so a changed copy is added there.
                // Changing the entry itself would alter each cell that shares it.
                cell.attrIndex = document.m_CharAttrPool.findOrAdd(look);
            }
            const std::string model = ModelDump(document);
            composeText(document, u"", takenUp, false);
            composeText(document, written, 0, false);
            composeText(document, written, 0, true);
            EXPECT_EQ(document.shown(), after);
            undo(document);
            EXPECT_EQ(ModelDump(document), model) << after;
        }
    }

    EditedDocument beside("gar|den");
    AddTextBox(beside, u"box").m_nInlineMode = CFrame::kFloating;
    // The anchor takes a place of its own, which puts the end at 7, but only the six letters count
    // as units. The box outlasts the rewriting of the word around it.
    beside.place(7);
    composeText(beside, u"", 6, false);
    composeText(beside, u"gardens", 0, true);
    EXPECT_EQ(beside.shown(), "@gardens|");

    // What is written can be seen, so it is replaced, and not the words before it.
    EditedDocument document("Title|");
    CStyleList& styles = *document.m_StyleList;
    const CStyle& heading = *styles.findByName("Heading1");
    ASSERT_TRUE(applyStyleById(document, heading.id));
    // A new paragraph below the heading gets the style that follows it. Hiding that style makes
    // the composed letters hidden by their format, unlike the cells above that were hidden before
    // composing began.
    styles.findById(styles.findNext(heading.id)->id)->charFormat.attr.hidden = true;
    typeChar(document, kParagraphMark);
    for (const char16_t* written : {u"t", u"te", u"text"}) composeText(document, written, 0, false);
    EXPECT_EQ(document.shown(), "Title\ntext|");
}

TEST(Deleting, AnInputMethodCountsInUnits) {
    // Units are those of UTF-16, but no character is cut in half: 1 takes the whole emoji, and 3
    // take it and the b. A paragraph end counts as one, and the joined family is 2+1+2+1+2 = 8. A
    // selection goes in place of the count, so the "a" before it stays.
    const std::tuple<const char*, int32_t, const char*> cases[] = {
        {"ab😀|", 2, "ab|"}, {"ab😀|", 1, "ab|"},     {"ab😀|", 3, "a|"},
        {"abc|", 2, "a|"},  {"a\nb|", 2, "a|"},     {"a👩‍👩‍👧|", 8, "a|"},
        {"a[bc]", 1, "a|"}, {"ae\u0301|", 2, "a|"}, {"|a", 2, "|a"},
    };
    for (const auto& [before, units, after] : cases) {
        EditedDocument document(before);
        deleteUnitsBefore(document, units);
        EXPECT_EQ(document.shown(), after) << before << units;
    }
}

TEST(Typing, TextTakesTheDirectionOfItsScript) {
    for (const bool atOnce : {true, false}) {
        EditedDocument document;
        atOnce ? (void)insertText(document, u"abا 1 d") : document.type(u"abا 1 d");
        std::string directions;
        for (const CTextChar& cell : document.at(0).line->m_Chars)
            directions += document.getCharAttr(cell).rightToLeft ? 'R' : 'L';
        // Seven characters give eight cells, the last being the paragraph end. The space and the
        // digit behind the Arabic letter go with it, but the space before "d" goes with the "d".
        // Key by key the result must equal that of inserting all at once.
        EXPECT_EQ(directions, "LLRRRLLL") << atOnce;
        undo(document, true);
        EXPECT_EQ(document.shown(), "|");
    }
}

TEST(Typing, OverwritingStopsAtTheEndOfTheParagraph) {
    EditedDocument document("|abcd\ne");
    // The mode lies in defaults that do not belong to this document, so it is set for this scope
    // only.
    const ScopedValue overwrite(GetWpDefaults().overwriteMode, true);
    document.type(u"x한yz");
    EXPECT_EQ(document.shown(), "x한yz|\ne");
}

TEST(Deleting, AJoinedParagraphHasTheFormatOfTheFirstUnlessThatGoesWhole) {
    // Only the paragraph of "b" is set to the right. Joined to "a" it takes the left alignment of
    // that one, but an empty first paragraph vanishes whole and "b" keeps its own.
    for (const auto& [text, alignment] : {std::pair("a\n|b", ParaAlign::left), {"\n|b", ParaAlign::right}}) {
        EditedDocument document(text);
        setAlignment(document, ParaAlign::right);
        const std::string model = ModelDump(document);
        document.type(u"\b");
        EXPECT_EQ(document.caret().getParaAttr()->align, alignment);
        undo(document);
        EXPECT_EQ(ModelDump(document), model);
    }
}

// Files have tables only between paragraphs.
TEST(Typing, ATableThatIsPastedIntoTextGetsAParagraphOfItsOwn) {
    EditedDocument document("|\nab");
    AddTable(document, 1, 1);
    const std::string model = ModelDump(document);
    // Offset 0 to 1 is just the table's anchor. The paste at 4 falls between "a" and "b", so their
    // paragraph is divided and the table stands between the halves.
    document.select(0, 1);
    ASSERT_TRUE(copySelection(document));
    document.place(4);
    ASSERT_TRUE(PasteClipboard(document));
    EXPECT_EQ(document.shown(), "@\n\na\n@|\nb");
    undo(document, true);
    EXPECT_EQ(ModelDump(document), model);
}

// Word processors put such a paragraph between two tables.
TEST(Typing, OnlyTheFirstPartOfADividedParagraphBeginsAPage) {
    EditedDocument document("a\n|bc");
    CLine& paragraph = *document.caret().getLine();
    CParaAttr attr = document.m_ParaAttrPool.get(paragraph.m_nParaAttr);
    attr.pageBreakBefore = true;
    paragraph.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    const auto beginsPage = [&](int32_t offset) {
        return document.m_ParaAttrPool.get(document.at(offset).line->m_nParaAttr).pageBreakBefore;
    };
    document.place(3);
    document.type(u"\r");
    // The text is now "a\nb\nc", so 3 lies in the paragraph "b" and 5 in "c". The break stays with
    // the first part, or "c" would start yet another page.
    EXPECT_TRUE(beginsPage(3));
    EXPECT_FALSE(beginsPage(5));

    document.select(0, 2);
    copySelection(document);
    document.place(2);
    PasteClipboard(document);
    ASSERT_EQ(document.shown(), "a\na\n|b\nc");
    // The pasted "a" now stands first where "b" began the page, so the break passes to it and
    // leaves "b".
    EXPECT_TRUE(beginsPage(3));
    EXPECT_FALSE(beginsPage(5));
}

TEST(Typing, TextInAParagraphWithoutHeightGivesItOne) {
    EditedDocument document("above\n|\nbelow");
    CLine& thin = *document.caret().getLine();
    const int32_t usual = thin.m_nParaAttr;
    CParaAttr attr = document.m_ParaAttrPool.get(usual);
    attr.lineRule = LineRule::exact;
    attr.lineValue = 20;
    thin.m_nParaAttr = document.m_ParaAttrPool.findOrAdd(attr);
    const std::string model = ModelDump(document);
    const auto formatHere = [&] { return document.caret().getLine()->m_nParaAttr; };
    document.type(u"\r");
    // Enter alone keeps the exact line height of 20, so the format differs from the usual one.
    // Only the first letters bring the usual format back, and since equal formats share one index
    // in the pool, comparing indices is enough.
    EXPECT_NE(formatHere(), usual);
    document.type(u"ab");
    EXPECT_EQ(formatHere(), usual);
    undo(document, true);
    EXPECT_EQ(ModelDump(document), model);
}

TEST(Typing, WhatIsBehindAFieldOfTheFileIsNotInItsResult) {
    static constexpr int32_t kField = -1, kComment = -2;
    struct Filter : DocumentFilter {
        bool load(CWpDocument&, int32_t) override { return true; }
        MarkedText meaningOf(int32_t mark) const override {
            return mark == kField ? MarkedText::fieldResult : MarkedText::other;
        }
    };
    for (const auto& [mark, place] : {std::pair(kField, 4), {kComment, 3}}) {
        EditedDocument document("a1b|");
        document.m_pDocFilter = std::make_unique<Filter>();
        CTextCharArray& cells = getFirstLine(document)->m_Chars;
        // The end goes in first, so that index 2 still holds. The cells then read a, start, 1,
        // end, b. An x behind the end mark is at index 4, as for a field result, and one before it
        // at 3, as for other marked text.
        cells.insertAt(2, BookmarkMark(mark, kBookmarkEnd));
        cells.insertAt(1, BookmarkMark(mark, kBookmarkStart));
        document.place(3);
        document.type(u"x");
        EXPECT_EQ(getFirstLine(document)->getChar(place)->code, 'x');
    }
}

TEST(Deleting, WhatStaysBehindATableKeepsItsFormat) {
    EditedDocument document("|\nbc");
    const CTable& table = AddTable(document, 1, 1);
    CLine* behind = table.getFrame().m_pAnchorLine;
    while (behind->getNextLine()) behind = behind->getNextLine();
    // An empty selection in the last line limits the alignment to that paragraph. The deletion
    // then runs from the table's anchor to behind the "b", and "c" must still be aligned to the
    // right.
    document.caret().select({behind, 0}, {behind, 0});
    setAlignment(document, ParaAlign::right);
    const std::string model = ModelDump(document);
    document.caret().select({table.getFrame().m_pAnchorLine, 0}, {behind, 1});
    deleteSelection(document);
    EXPECT_EQ(document.shown(), "|c");
    EXPECT_EQ(document.caret().getParaAttr()->align, ParaAlign::right);
    undo(document);
    EXPECT_EQ(ModelDump(document), model);
}

// What begins with a paragraph is known by its first line only.
TEST(Deleting, WhatStaysOfAListBehindATableKeepsItsStart) {
    EditedDocument document("|\n" + std::string(300, 'b') + "\nc");
    const CTable& table = AddTable(document, 1, 1);
    document.place(3);
    setNumbering(document, 1, true);
    // The 300 letters make the paragraph wrap, which the check below confirms: its first line is
    // not its last.
    const CLine& first = *document.caret().getLine()->getParaFirstLine();
    ASSERT_TRUE(first.m_bRestartsNumbering && !first.m_bParaEnd);
    const std::string model = ModelDump(document);
    // The selection ends two letters into the second line, so the line that carried the restart
    // goes. The flag has to pass to the line that is first afterwards.
    document.caret().select({table.getFrame().m_pAnchorLine, 0}, {first.getNextLine(), 2});
    deleteSelection(document);
    EXPECT_TRUE(document.caret().getLine()->m_bRestartsNumbering);
    EXPECT_TRUE(document.shown().starts_with("1. |b"));
    undo(document);
    EXPECT_EQ(ModelDump(document), model);
}

TEST(Deleting, TakesOnlyWhatTheTextShows) {
    const auto check = [](EditedDocument& document, std::u16string_view keys, const char* after) {
        const std::string model = ModelDump(document);
        document.type(keys);
        EXPECT_EQ(document.shown(), after);
        undo(document, true);
        EXPECT_EQ(ModelDump(document), model);
    };
    // The text reads "@ab\ncd", so 3 is the end of "ab" and 4 the start of "cd". Letters alone
    // never take the box along, however many backspaces follow. It goes once the selection
    // includes the paragraph's end.
    const struct {
        int32_t anchor, end;
        const char16_t* keys;
        const char* after;
    } beside[] = {
        {3, 3, u"\b\b\b\b", "@|\ncd"},  // the box is anchored at the start of "ab"
        {0, 3, u"x", "@x|\ncd"},        // the line without its end
        {0, 4, u"x", "x|cd"},           // the whole paragraph
        {0, 5, u"x", "x|d"},
    };
    for (const auto& [anchor, end, keys, after] : beside) {
        EditedDocument document("|ab\ncd");
        AddTextBox(document, u"box").m_nInlineMode = 0;
        document.select(anchor, end);
        check(document, keys, after);
    }
    EditedDocument document("|ab");
    AddTextBox(document, u"box").m_nInlineMode = 0;
    selectFlow(document.caret());
    check(document, u"\b", "|");

    EditedDocument table("|\n\nend");
    CLine& anchor = *AddTable(table, 1, 1).getFrame().m_pAnchorLine;
    // The caret starts in the line below the anchor. The backspaces bring it up beside the table,
    // and the ones left over do not delete the table.
    table.caret().moveToLocation({anchor.getNextLine(), 0});
    check(table, u"\b\b\b", "@|\n\nend");
}

TEST(Typing, NewLinesAboveWordsLeaveThemWhatFloatsBesideThem) {
    for (const bool hasMark : {false, true}) {
        EditedDocument document("|ab");
        AddTextBox(document, u"box").m_nInlineMode = CFrame::kFloating;
        document.place(1);
        if (hasMark) addBookmark(document, "here");
        // The caret goes past the anchor and the bookmark, directly before "ab". The new line must
        // still come out above both, so that the box and the mark stay with the words.
        editTextAt(document, skipInvisible(document.at(0), Side::after));
        ASSERT_TRUE(insertText(document, u"x\n"));
        EXPECT_EQ(document.shown(), hasMark ? "x\n|@<>ab" : "x\n|@ab");
    }
}

TEST(Typing, TakesTheLookOfWhatWasDeletedThere) {
    EditedDocument document("one [two] three");
    setFontSize(document, 400);
    document.type(u"\bnew");
    EXPECT_EQ(document.shown(), "one new| three");
    EXPECT_EQ(document.getCharAttr(*document.at(6).getChar()).size, 400);

    EditedDocument title("[ab]\ntext");
    const std::string model = ModelDump(title);
    setFontSize(title, 400);
    title.place(2);
    title.type(u"\b\b");
    EXPECT_EQ(document.getCharAttr(*title.at(0).getChar()).size, 400)
        << "the empty line is as high as before";
    title.type(u"c");
    EXPECT_EQ(document.getCharAttr(*title.at(0).getChar()).size, 400);
    undo(title, true);
    EXPECT_EQ(ModelDump(title), model);

    // A line that goes whole takes its look along.
    for (const char16_t* keys : {u"\bc", u"c"}) {
        EditedDocument lines("[ab]\n\ntext");
        setFontSize(lines, 400);
        // Offsets 0 to 3 take in the end of "ab" too, so the empty line below is what remains. Its
        // look applies both to the "c" at 0 and to the paragraph end at 1.
        lines.select(0, 3);
        lines.type(keys);
        EXPECT_EQ(lines.shown(), "c|\ntext");
        EXPECT_NE(lines.getCharAttr(*lines.at(0).getChar()).size, 400);
        EXPECT_NE(lines.getCharAttr(*lines.at(1).getChar()).size, 400);
    }
}

TEST(Typing, ReplacesTheTextsOfSelectedCells) {
    EditedDocument document;
    CTable& table = AddTable(document, 1, 2);
    const auto texts = [&] {
        std::string all;
        for (const CFrame* cell : table.getCellFrames())
            all += ShownText(document, cell->getFirstLine()) + ",";
        return all;
    };
    for (CFrame* cell : table.getCellFrames()) {
        editTextAt(document, {cell->getFirstLine(), 0});
        document.type(u"old");
    }
    document.m_TableSelection->select(*table.getCells().front(), *table.getCells().back());
    EXPECT_TRUE(insertText(document, u"new"));
    // The first selected cell receives the text and the other is emptied. One undo restores both.
    EXPECT_EQ(texts(), "new|,,");
    undo(document);
    EXPECT_EQ(texts(), "old,old,");
}

TEST(Deleting, MarksStayUntilBothEndsGo) {
    EditedDocument document("a[bc]de");
    addBookmark(document, "here");
    document.select(5, 7);
    insertHyperlink(document, "http://example.org", "de");
    const std::string model = ModelDump(document);

    // The cells are a, <, b, c, >, {, d, e, }, so 3 to 7 covers one end of the bookmark and one of
    // the link. Both marks stay around what is left of them.
    document.select(3, 7);
    deleteSelection(document);
    EXPECT_EQ(document.shown(), "a<b|>{e}");
    document.place(7);
    // This takes the "e", the last letter of the link, and with it the link itself, which the
    // field count shows.
    document.type(u"\b");
    EXPECT_EQ(document.shown(), "a<b>|");
    EXPECT_EQ(document.m_FieldList->getCount(), 0);
    selectFlow(document.caret());
    deleteSelection(document);
    EXPECT_EQ(document.m_BookmarkList->getCount(), 0);

    for (int step = 0; step < 3; ++step) undo(document);
    EXPECT_EQ(ModelDump(document), model);
}

TEST(Deleting, WhatReplacesTheFirstLettersOfALinkIsInIt) {
    const struct {
        int32_t from, to;
        const char *pasted, *typed;
    } cases[] = {{1, 4, "a{bc|de}fg", "a{x|de}fg"},
                 {2, 4, "a{bc|de}fg", "a{x|de}fg"},
                 {0, 4, "abc|{de}fg", "x|{de}fg"},
                 {2, 6, "a{bcde}|fg", "a{x|}fg"},
                 {1, 7, "a{bcde}|fg", "ax|fg"}};
    // In "a{bcde}fg" the link's start is cell 1 and its end cell 6. Text that replaces a selection
    // from 1 or 2 up to 4 goes into the link, but from 0 it goes before it, since the "a" outside
    // went too. Only when both ends are selected, 1 to 7, does typing remove the link.
    for (const auto& [from, to, pasted, typed] : cases) {
        EditedDocument document("a[bcde]fg");
        insertHyperlink(document, "http://example.org", "bcde");
        const std::string model = ModelDump(document);
        document.select(from, to);
        // The clip is made before the deletion, while the range still has its content.
        const CClipContent clip(document, document.caret().getRange());
        deleteSelection(document);
        pasteClip(document, clip);
        EXPECT_EQ(document.shown(), pasted);
        // From 0 on, the pasted "bc" ends up outside the link, so the model cannot be the same as
        // before.
        if (from > 0) {
            EXPECT_EQ(ModelDump(document), model);
        }
        undo(document);
        undo(document);
        EXPECT_EQ(ModelDump(document), model);
        document.select(from, to);
        document.type(u"x");
        EXPECT_EQ(document.shown(), typed);
    }
}

TEST(Deleting, NotesAndNestedFramesGoAndComeWithTheirText) {
    EditedDocument document("one| two three");
    AddNote(document, kFootnoteRef, u"first");
    document.place(14);
    AddNote(document, kFootnoteRef, u"last");
    AddNote(document, kEndnoteRef, u"end");
    document.place(8);
    document.type(u"\n");
    CTable& table = AddTable(document, 30, 2);
    editTextAt(document, {table.getFirstCell()->getFrame()->getFirstLine(), 0});
    AddTextBox(document, u"box");
    AddNote(document, kFootnoteRef, u"in the table");
    ASSERT_GT(document.m_Pages.getCount(), 2);
    const std::string model = ModelDump(document);

    // The range runs from the "e" of "one" to just before "three". It holds the first footnote and
    // the table with the box and note in its cell.
    document.select(2, 11);
    deleteSelection(document);
    // The last footnote was the third and is now number 1. The endnote shows 1 as well, because
    // endnotes are counted separately.
    EXPECT_EQ(document.shown(), "on|three^1^1\n^1end");
    EXPECT_EQ(ShownText(document, document.m_Pages.getPage(1)->getNoteAreaFrame()->getFirstLine()), "^1last");
    EXPECT_TRUE(document.m_Frames.isEmpty());
    EXPECT_EQ(document.m_Pages.getCount(), 1);
    undo(document);
    EXPECT_EQ(ModelDump(document), model);
}

TEST(Typing, APageDoesNotEndWithinAnEndnote) {
    EditedDocument document("text|");
    AddNote(document, kEndnoteRef, u"end");
    const CLine* text = document.at(0).line;
    // The endnote's line follows the text line, so the caret can be set in it directly. The break
    // is refused there but accepted in the text itself.
    editTextAt(document, {text->getNextLine(), 2});
    EXPECT_FALSE(insertPageBreak(document));
    document.place(2);
    EXPECT_TRUE(insertPageBreak(document));
}

TEST(Typing, IsRefusedInADocumentThatIsOnlyRead) {
    EditedDocument document("a[b]");
    document.m_bReadOnly = true;
    // The || goes on to the next call only while the one before returns false, so all three
    // commands are tried as long as each refuses.
    EXPECT_FALSE(typeChar(document, 'x') || deleteCommand(document) || setFontSize(document, 400));
    EXPECT_EQ(document.shown(), "a[b]");
}

TEST(Typing, RepaintsTextThatExtendedBeyondItsBox) {
    EditedDocument document;
    CFrame& box = AddTextBox(document, u"far wider than its box");
    box.m_Fit.noWrap = true;
    reflowFrameText(document, box);
    VxRect text;
    // The bounds are measured before the deletion, because afterwards the text that reached past
    // the box is gone and its area could no longer be found.
    box.getBoundsWithText(text, BoundsMode::drawn);
    ASSERT_GT(text.right, box.m_rcFrame.right);

    editTextAt(document, {box.getFirstLine(), 0});
    selectFlow(document.caret());
    document.m_InvalidRect = VxRect();
    ASSERT_TRUE(deleteSelection(document));
    // The invalid area is in screen coordinates, so the old bounds are converted and cut to the
    // view before the two are compared.
    text.intersect(document.m_CmdEngine->docToScreenRect(box.m_pPage, text),
                   document.m_CmdEngine->getViewRect());
    EXPECT_TRUE(document.m_InvalidRect.contains(text));
}

}  // namespace
}  // namespace kx
