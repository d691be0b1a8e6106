/*
 * Drives the caption ticker over texts placed on a fake page and checks its states, its marker,
 * its strip and its limits. The tests see progress from outside: they draw the marker into a
 * bitmap, find its row, and count the ticks until that row changes. Entering comes first, then
 * toggling starts the run, and leaving restores the view.
 */
#include "engine/viewer/output/caption_ticker.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/api/loop/actions_document.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/view/view_state.h"
#include "tests/viewer/fake_document.h"

namespace kx {
namespace {

// The view gets unusual values for zoom, scroll and rotation, so that a test can tell whether
// leaving the ticker brings them back.
class CaptionTickerTest : public ::testing::Test {
protected:
    CaptionTickerTest() {
        LoadDocumentPage(context(), 3);
        context().zoom = 70;
        context().scroll = {5, 9};
        context().rotation = 90;
    }

    EngineContext& context() { return document.context(); }
    void addText(std::u16string text, int32_t y) {
        auto& block = context().page->addItem<MemoTextBlock>();
        block.m_Rect = {300, y, 2000, 200};
        block.addParagraph(std::move(text));
    }
    CaptionTickerState::State state() { return context().captionTicker->state(); }
    // Counts the ticks until the mark moves. On the last text it does not move, so the count ends
    // when a tick answers false; that tick is not counted.
    int32_t ticksToNextText() {
        const int32_t before = shown();
        int32_t ticks = 0;
        while (shown() == before && CaptionTickerTick(context())) ++ticks;
        return ticks;
    }
    // The row of the mark on the page.
    int32_t shown() {
        // Draws on a fresh bitmap, so a mark from an earlier call cannot be found again. The
        // answer is the topmost row with the colour 0xF800, or -1 without a mark.
        EngineBitmap screen;
        screen.create(GetScreenWidth(), GetScreenHeight());
        RefreshCaptionMarker(context(), screen);
        for (int32_t y = 0; y < screen.height(); ++y) {
            const uint16_t* row = screen.pixels()->row16(y);
            if (std::find(row, row + screen.width(), 0xF800) != row + screen.width()) return y;
        }
        return -1;
    }

    FakeDocument document{4};
};

// The text of blanks is passed over: after "one" the ticker goes to the third block and finishes
// there.
TEST_F(CaptionTickerTest, RunsThroughTheTextsOfThePage) {
    addText(u"  one ", 1000);
    addText(u"   ", 2000);
    addText(u"another, which is longer", 3000);
    EnterCaptionTicker(context());
    EXPECT_EQ(state(), CaptionTickerState::State::ready);
    EXPECT_EQ(shown(), -1);
    ToggleCaptionTicker(context());
    const int32_t first = shown();
    const int32_t shortText = ticksToNextText();
    EXPECT_GT(shown(), first);
    EXPECT_GT(ticksToNextText(), 2 * shortText);
    EXPECT_EQ(state(), CaptionTickerState::State::finished);
    EXPECT_FALSE(CaptionTickerTick(context()));

    // Toggling a finished ticker starts it from the first text, and toggling a running one pauses
    // it. Stepping still works during the pause.
    ToggleCaptionTicker(context());
    EXPECT_EQ(shown(), first) << "it begins again";
    ToggleCaptionTicker(context());
    EXPECT_EQ(GetCaptionTickerState(), CaptionTickerReport::paused);
    StepCaptionSentence(context(), 1);
    EXPECT_GT(shown(), first);
    StepCaptionSentence(context(), 1);
    EXPECT_GT(shown(), first) << "there is no third text";
    StartCaptionTickerAt(context(), {0, 0});
    EXPECT_EQ(shown(), first);

    LeaveCaptionTicker(context());
    EXPECT_EQ(context().zoom, 70);
    EXPECT_EQ(context().scroll, VxPoint(5, 9));
    EXPECT_EQ(context().rotation, 90);
    EXPECT_EQ(GetCaptionTickerFlags(), -1);
}

// Without texts the ticker can be entered and toggled, but a tick answers false and no mark
// appears.
TEST_F(CaptionTickerTest, StandsStillWithoutTexts) {
    EnterCaptionTicker(context());
    ToggleCaptionTicker(context());
    EXPECT_FALSE(CaptionTickerTick(context()));
    StepCaptionSentence(context(), 1);
    EXPECT_EQ(shown(), -1);
}

TEST_F(CaptionTickerTest, KeepsItsSettingsWithinLimits) {
    addText(u"text", 1000);
    EnterCaptionTicker(context());
    ToggleCaptionTicker(context());
    // The strip lies at the bottom of the screen. Its height is found by going down the first
    // column of a white bitmap to the first pixel that is not white, so the strip must have a
    // coloured left edge.
    const auto stripHeight = [&] {
        CaptionTickerTick(context());
        EngineBitmap screen;
        screen.create(GetScreenWidth(), GetScreenHeight());
        screen.fill(0xFFFFFF);
        CopyCaptionStrip(context(), screen);
        int32_t top = 0;
        while (screen.pixels()->row16(top)[0] == 0xFFFF) ++top;
        return screen.height() - top;
    };
    // The strip is twice as high as the font size, and the size stops at 30: the heights are 54,
    // 58, 60 and 60.
    for (const int32_t size : {27, 29, 30, 30}) {
        CaptionFontLarger(context());
        EXPECT_EQ(stripHeight(), 2 * size);
    }
    // Nine steps are more than enough to reach the lower limit, where the strip is 40 high.
    for (int i = 0; i < 9; ++i) CaptionFontSmaller(context());
    EXPECT_EQ(stripHeight(), 40);

    for (int i = 0; i < 9; ++i) CaptionSlower(context());
    StepCaptionSentence(context(), 0);
    const int32_t slowest = ticksToNextText();
    for (int i = 0; i < 9; ++i) CaptionFaster(context());
    // The slow run has finished, so this starts the text again and both counts cover it. The
    // fastest run needs a fifth of the ticks of the slowest, give or take one.
    ToggleCaptionTicker(context());
    EXPECT_NEAR(ticksToNextText(), slowest / 5, 1);
}

}  // namespace
}  // namespace kx
