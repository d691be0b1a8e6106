/*
 * Saves a note of thirty pages under difficulties: pages still unread, an unreadable page, a
 * running search, a second save, closing and cancelling. The constructor stops while the document
 * is only partly read, so that a save has to complete the reading itself. Tests send the save, let
 * the engine tick and look at the collected answers, where a text starting with 262:261 is the
 * answer to a save.
 */
#include "engine/api/protocol/events_document.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "tests/api/engine_fixture.h"

namespace kx {
namespace {

class SaveTest : public EngineTest {
protected:
    SaveTest() {
        document.type = DocumentType::note;
        document.pages = 30;
        document.pagesAtOpen = 1;
        start();
        open();
        // Gives up after 1000 ticks, so that a document that does not grow cannot hang the test.
        for (int i = 0; i < 1000 && Globals().document.pageCount < 5; ++i) tick();
        // Drops the answers to the opening, so that a test counts only its own.
        answers();
    }

    // The answers to the save that were heard by the time when the engine has come to rest.
    int savesReported() {
        tickUntilIdle();
        const Answers heard = answers();
        // Matches the start only, so a save that failed, as in "262:261 48", counts as reported
        // too.
        return static_cast<int>(std::count_if(
            heard.begin(), heard.end(), [](const auto& answer) { return answer.starts_with("262:261"); }));
    }
};

TEST_F(SaveTest, ReadsTheWholeDocumentFirst) {
    EXPECT_EQ(send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"}), kRequestTaken);
    tickUntilIdle();
    EXPECT_EQ(Globals().document.pageCount, 30);
    const Answers heard = answers();
    for (const char* answer : {"262:261", "46:7 1 1/30", "337:52"}) {
        EXPECT_EQ(std::ranges::count_if(heard, [&](const auto& told) { return told.starts_with(answer); }), 1)
            << answer;
    }
}

TEST_F(SaveTest, DoesNotWriteAnIncompleteDocument) {
    document.unreadablePage = 17;
    send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"});
    for (int i = 0; i < 1000 && Status().save.state != SaveState::ended; ++i) tick();
    const Answers heard = answers();
    EXPECT_EQ(heard.back(), "262:261 48");
}

TEST_F(SaveTest, WaitsForASearchToEnd) {
    Status().search.state = SearchState::searching;
    EXPECT_EQ(send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"}), kRequestTaken);
    EXPECT_EQ(Status().save.state, SaveState::waiting);
    EXPECT_EQ(savesReported(), 1);
}

TEST_F(SaveTest, ACopyThatTheAppWantsTooSoonDoesNotReplaceTheSave) {
    tickUntilIdle();
    int32_t copy = kRequestTaken;
    listener = [&](const ResultRecord& result) {
        // The variable changes with the first refusal, so the copy is requested once, however many
        // timers are started.
        if (result.code == ResultCode::startTimer && copy == kRequestTaken)
            copy = send(EventCode::save, SaveEvent{.path = "/documents/copy.tvk", .isTemporary = true});
    };
    send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"});
    EXPECT_EQ(copy, kRequestWhileSaving);
    EXPECT_EQ(savesReported(), 1);
}

TEST_F(SaveTest, TheAppMayCloseTheDocumentWhenItHearsOfTheProgress) {
    // The number of ticks moves the save to different stages of the search.
    for (int ticks = 0; ticks < 8; ++ticks) {
        send(EventCode::search, SearchEvent{.text = "word"});
        for (int i = 0; i < ticks; ++i) tick();
        listener = [this](const ResultRecord& result) {
            if (result.code == ResultCode::progressStart) send(EventCode::close);
        };
        send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"});
        tickUntilIdle();
        // Otherwise the progress of the next opening would close the document again.
        listener = nullptr;
        EXPECT_FALSE(GetEngineContext()) << ticks;
        open();
        tickUntilIdle();
    }
}

TEST_F(SaveTest, ACancelledSaveIsReportedAndLeavesTheWayFree) {
    for (int ticks = 0; ticks < 4; ++ticks) {
        send(EventCode::save, SaveEvent{.path = "/documents/b.tvk"});
        for (int i = 0; i < ticks; ++i) tick();
        send(EventCode::cancel);
        EXPECT_EQ(savesReported(), 1) << ticks;
        EXPECT_FALSE(Status().save.isRunning()) << ticks;
    }
}

}  // namespace
}  // namespace kx
