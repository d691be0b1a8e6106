/*
 * Selects words by stepping and by touching, and checks the two ways a selection is shown: as
 * marks on the characters, or as a box on a page. Select sends one request, and MarkedText gathers
 * the marked characters from the page itself, so the text the context reports can be compared with
 * what would be drawn.
 */
#include "engine/viewer/find/text_select.h"

#include "engine/api/state/status.h"
#include "engine/viewer/draw/text_paint.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/edit_mode.h"
#include "tests/viewer/text_pages.h"

namespace kx {

namespace {

bool Select(EngineContext& context, SelectMode mode, SelectStep step = {}, VxPoint point = {}) {
    return SetTextSelectMode(context, {.mode = mode, .step = step, .point = point});
}

std::string MarkedText(const MemoPage& page) {
    std::string text;
    for (const auto& item : page.m_Items) {
        // The cast is not checked, so the page may hold nothing but text blocks. Characters are
        // cut down to one byte, which suits the plain letters used here, and marked words would
        // follow each other without a space.
        for (const MemoParagraph& paragraph : static_cast<const MemoTextBlock&>(*item).m_Paragraphs) {
            for (size_t i = 0; i < paragraph.m_Text.size(); ++i)
                if (paragraph.getMark(i) == kMemoCurrent) text += static_cast<char>(paragraph.m_Text[i]);
        }
    }
    return text;
}

TEST(TextSelect, GoesFromWordToWord) {
    TextPages pages({PageTexts{u"One, two", u"three"}});
    EngineContext& context = pages.view();
    // The mode is entered below its least zoom for this page, so the first selection has to raise
    // it to 100.
    context.zoom = 50;
    // Whatever the first step is, it leads to the first word.
    for (const auto& [step, word] : {std::pair{SelectStep::next, "One"},
                                     {SelectStep::next, "two"},
                                     {SelectStep::next, "three"},
                                     {SelectStep::previous, "two"}}) {
        EXPECT_TRUE(Select(context, SelectMode::words, step));
        EXPECT_EQ(context.text, word);
        EXPECT_EQ(MarkedText(*context.page), word);
    }
    EXPECT_EQ(context.zoom, 100);
    // Text begins 1440 units from the left edge, so a word further right than that is the second
    // of its line and not the first.
    EXPECT_GT(context.selection.place.left, 1440);
    EXPECT_EQ(context.selection.boxPage, 0);

    RefreshTextSelectMode(context);
    EXPECT_EQ(context.text, "two");
    EXPECT_TRUE(Select(context, SelectMode::off));
    // Joining both strings checks at once that the reported text and the marks are gone.
    EXPECT_EQ(context.text + MarkedText(*context.page), "");
    EXPECT_FALSE(Status().foundWord);
}

TEST(TextSelect, TakesTheWordUnderTheFinger) {
    TextPages pages({PageTexts{u"One, two", u"three"}}, {800, 1200});
    EngineContext& context = pages.view();
    auto& block = static_cast<MemoTextBlock&>(*context.page->m_Items[0]);
    // Character rectangles are filled in by measuring, so this must come before they are read.
    MeasureTextBlock(context, block);
    const VxRect letter = block.m_Paragraphs[0].m_CharRects[6];
    const VxRect page = context.layout->findLayoutPageRect(1);
    // Character 6 of "One, two" is the "w". Its place is turned from units to pixels, 15 to one,
    // and the small additions move the finger from the corner into the letter.
    const VxPoint finger(page.left + letter.left / 15 + 2, page.top + letter.top / 15 + 5);

    EXPECT_TRUE(Select(context, SelectMode::atPoint, {}, finger));
    EXPECT_EQ(context.text, "two");
    EXPECT_EQ(context.selection.boxPage, 1);
    EXPECT_TRUE(context.selection.place.contains(letter));
    // A touched word is shown by its box alone and leaves the characters without marks.
    EXPECT_EQ(MarkedText(*context.page), "");
    TogglePageBitmapMode(context);  // a new layout moves the word
    EXPECT_EQ(context.selection.boxPage, 0);
    TogglePageBitmapMode(context);
    // This point lies in the margin. The request still succeeds, but no box appears.
    EXPECT_TRUE(Select(context, SelectMode::atPoint, {}, {page.left + 9, page.top + 9}));
    EXPECT_EQ(context.selection.boxPage, 0);
}

}  // namespace

}  // namespace kx
