// A memo file in the hands of an app: what it asks for goes in through the exported function, and the pages
// are painted as they are.

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/event_codes.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/output/speech.h"
#include "engine/viewer/view/context.h"
#include "tests/support/independent.h"

namespace kx {

namespace {

// Runs the engine on a four-page memo file written for each test. Events go in through send,
// results come back to listen, and the tests read what it gathered in the static members. These
// are static because the callback has no object to work on, so they outlive a test and the
// destructor resets what the next one would misread.
class MemoDocument : public testing::Test {
protected:
    MemoDocument() {
        MemoObject document;
        document.m_Header.m_nPageCount = 4;
        // The font lives in the document's table; paragraphs refer to it by the index returned
        // here.
        const uint16_t font = document.internFont({.m_FaceName = u"Liberation Sans", .m_nSize = 480});
        for (const char16_t* text : {u"one", u"two words", u"three more words", u"four"}) {
            MemoPage& page = document.addPage();
            page.m_Header.m_nExtentX = 6000;
            page.m_Header.m_nExtentY = 9000;
            auto& block = page.addItem<MemoTextBlock>();
            block.m_Rect = {1000, 8000, 0, 480};
            block.addParagraph(text, font);
        }
        // The one link is on the second page. It starts at 1000 and is 3000 wide, which
        // LinksAreThoseOfTheCurrentPage expects back as 1000-4000.
        auto& link = document.m_Pages[1]->addItem<MemoStringBox>();
        link.m_Rect = {1000, 8000, 3000, 480};
        link.m_Text = "page://3";
        link.m_nLinkKind = 2;
        document.saveToFile(m_folder / "memo.xmv");

        // The file has to be on disk before the open event names it, and the screen size is given
        // before there is anything to draw. Opening goes on in timer ticks, so settle must run
        // before a test looks at the result.
        impNativeSetHeapSize(64);
        send(EventCode::initialise, InitialiseEvent{.screenWidth = 400, .screenHeight = 500});
        send(EventCode::open, OpenEvent{.path = m_folder / "memo.xmv"});
        settle();
    }
    ~MemoDocument() override {
        // Finalising still reports to listen, so the statics are cleared after it.
        send(EventCode::finalise, FinaliseEvent{true});
        answers.clear();
        marked = 0;
    }

    static void listen(const ResultRecord& result) {
        switch (result.code) {
            case ResultCode::startTimer:
                timerIsOn = true;
                break;
            case ResultCode::stopTimer:
                timerIsOn = false;
                break;
            case ResultCode::drawn:
                // Each drawing replaces the count, so it describes the latest picture and not a
                // sum.
                marked = CountMarked(result.data.as<PictureResult>());
                break;
            case ResultCode::search:
                answers += std::to_string(result.data.as<SearchResult>().mode) + ' ';
                break;
            case ResultCode::wordFound:
                answers += result.data.as<FindWordResult>().text + ' ';
                break;
            case ResultCode::speechText:
                // A speech result without data means that there was nothing left to read.
                answers += (result.data.isEmpty() ? "nothing" : result.data.as<TextResult>().text) + ' ';
                break;
            case ResultCode::linkItems:
                for (const auto& link : result.data.as<LinkItemsResult>().items) {
                    answers += link.text + ' ' + std::to_string(link.kind) + ' ' +
                               std::to_string(link.place.left) + '-' + std::to_string(link.place.right) + ' ';
                }
                break;
            case ResultCode::printed:
                answers += std::to_string(result.data.as<PrintResult>().page) + ' ';
                break;
            default:
                break;
        }
    }
    // Pixels in the colour that is behind the current match.
    static int32_t CountMarked(const PictureResult& picture) {
        int32_t count = 0;
        for (int32_t i = 0; i < picture.width * picture.height; ++i) {
            const uint16_t pixel = picture.pixels[i];
            // Red, green and blue are 5, 6 and 5 bits of the pixel. White has red 31 and fails the
            // first test, black has green 0 and fails the second; a pixel that passes all three
            // adds one.
            count += pixel >> 11 < 18 && (pixel >> 5 & 63) > 45 && (pixel & 31) > 22;
        }
        return count;
    }

    void send(EventCode code, AnyRecord record = {}) { VxSetGUIEvent({code, std::move(record)}, listen); }
    void settle() {
        // Plays the app's timer: ticks are sent until listen hears that the timer was stopped. The
        // limit turns a task that never ends into a failure instead of a hang.
        for (int ticks = 0; timerIsOn; ++ticks) {
            ASSERT_LT(ticks, 1000);
            send(EventCode::timer);
        }
    }
    // What the app hears, and what it sees of the match.
    std::string ask(EventCode code, AnyRecord record = {}) {
        // Only the answers start afresh. The count of marked pixels stays from the last drawing
        // until another one replaces it.
        answers.clear();
        send(code, std::move(record));
        settle();
        return answers;
    }
    std::string search(const std::string& text) {
        ask(EventCode::search, SearchEvent{.text = text});
        // The page is read after settling, when the view has moved to the match. A search that
        // ends on page 2 gives a text ending in "on 2".
        return answers + "on " + std::to_string(GetEngineContext()->currentPage);
    }

    TestFolder m_folder;
    static inline bool timerIsOn = false;
    static inline std::string answers;
    static inline int32_t marked = 0;
};

TEST_F(MemoDocument, MatchesAreSeenInBothLayouts) {
    for (const int32_t continuous : {0, 1}) {
        send(EventCode::changeDisplay, NumberEvent{.value = continuous});
        settle();
        EXPECT_EQ(GetEngineContext()->isContinuous(), continuous != 0);
        // The word is on pages 2 and 3, so the third search goes round the end of the document and
        // back to 2.
        for (const char* expected : {"on 2", "on 3", "on 2"}) {
            EXPECT_TRUE(search("words").ends_with(expected)) << answers << expected;
            EXPECT_GT(marked, 300) << expected << continuous;
        }
        // A failed search stays on the page but takes the old match off the screen.
        EXPECT_TRUE(search("nowhere").ends_with("on 2"));
        EXPECT_EQ(marked, 0);
        // Back to the first page, so that the second layout meets the same matches in the same
        // order.
        send(EventCode::firstPage);
        settle();
    }
}

TEST_F(MemoDocument, WordsAreSelectedAndReadAloud) {
    for (const int32_t continuous : {0, 1}) {
        send(EventCode::changeDisplay, NumberEvent{.value = continuous});
        // The round before ended on page 4, and reading starts from the current page.
        send(EventCode::firstPage);
        settle();
        EXPECT_EQ(ask(EventCode::findWord, FindWordEvent{SelectMode::words, SelectStep::next}), "one ");
        EXPECT_GT(marked, 300);
        // Without a record the event ends the selection, and its colour disappears.
        ask(EventCode::findWord);
        EXPECT_EQ(marked, 0);

        // The length limit is 1, yet with kWholeBlocks the texts arrive whole, one block for each
        // event.
        SpeechEvent speech{.flags = SpeechFlags::kMarks | SpeechFlags::kShows | SpeechFlags::kWholeBlocks,
                           .maximumLength = 1,
                           .mode = 1};
        for (const char* text : {"one ", "two words ", "three more words ", "four "}) {
            EXPECT_EQ(ask(EventCode::speechText, speech), text);
            EXPECT_GT(marked, 300) << text << continuous;
        }
        EXPECT_EQ(ask(EventCode::speechText, speech), "nothing ");
        EXPECT_EQ(marked, 0);
        EXPECT_EQ(GetEngineContext()->currentPage, 4);
    }
}

TEST_F(MemoDocument, LinksAreThoseOfTheCurrentPage) {
    EXPECT_EQ(ask(EventCode::linkItems), "");
    // Page 1 has no links; the search is a way to get to page 2, which has one.
    search("two");
    EXPECT_EQ(ask(EventCode::linkItems), "page://3 2 1000-4000 ");
}

TEST_F(MemoDocument, PrintingLeavesTheViewAsItWas) {
    // Gives printing something to disturb: the view is on page 2 with a match showing.
    search("words");
    const VxPoint scroll = GetEngineContext()->scroll;
    const std::string folder = m_folder / "printed";
    // Three results arrive for two printed pages, while the folder ends up with two entries.
    EXPECT_EQ(ask(EventCode::print, PrintEvent{.firstPage = 2, .lastPage = 3, .outputFolder = folder}),
              "2 3 3 ");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 2);
    EXPECT_EQ(GetEngineContext()->currentPage, 2);
    EXPECT_EQ(GetEngineContext()->scroll, scroll);
    // Whether or not printing caused a drawing, the latest picture must still show the match.
    EXPECT_GT(marked, 300);
}

TEST_F(MemoDocument, APrintThatCannotBeWrittenIsReportedAsFailed) {
    static std::vector<int32_t> kinds;
    // A static vector keeps its values if the test is run again in the same process.
    kinds.clear();
    const Dispatcher noteKinds = [](const ResultRecord& result) {
        if (result.code == ResultCode::printed) kinds.push_back(result.data.as<PrintResult>().kind);
    };
    const auto print = [&] {
        // Nothing can be created below /dev/null because it is not a folder. The loop asks for
        // waiting tasks itself, since noteKinds does not keep timerIsOn up to date as listen does.
        VxSetGUIEvent({EventCode::print, PrintEvent{.outputFolder = "/dev/null/printed"}}, noteKinds);
        while (AreTasksReady()) VxSetGUIEvent({EventCode::timer, {}}, noteKinds);
    };
    print();
    // The second print comes when no document is open and must be answered in the same way.
    ask(EventCode::close);
    print();
    // Two equal elements: each print reports once, and with no other kind of result.
    EXPECT_EQ(kinds, std::vector<int32_t>(2, PrintResult::kPageCount));
}

}  // namespace

}  // namespace kx
