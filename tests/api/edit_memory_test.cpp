// Edits of texts, notes and slides when memory runs out: at worst the edit fails, and nothing else is lost.

#include <filesystem>

#include "engine/api/protocol/events_objects.h"
#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/common/errors.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/scoped_value.h"
#include "engine/common/screen.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/cells/table_selection.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/undo/undo_manager.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"
#include "tests/xwp/edited_document.h"

namespace kx {
namespace {

// The memory of the process as if it were nearly full: objects have room for `room` bytes more. Caches must
// leave them `headroom` bytes, which may be in use already.
class NearlyFull {
public:
    // The limit is computed from the ceiling just set, not from the old one. With 100 MiB in use,
    // a room of 4 MiB and a headroom of 1 MiB, the ceiling becomes 104 MiB and the limit 103 MiB.
    // The sum of used bytes and room must not be less than the headroom, or the unsigned
    // subtraction wraps round to a huge limit.
    NearlyFull(size_t room, size_t headroom)
        : m_ceiling(g_HeapAccount.ceiling, g_HeapAccount.used() + room),
          m_limit(g_HeapAccount.limit, g_HeapAccount.ceiling - headroom),
          m_raised(g_HeapAccount.raised, 0) {}

private:
    // The order matters: members are initialised as declared, and the limit needs the new ceiling.
    // All three get their old values back at the end of the scope, so checks that need memory
    // themselves belong after it.
    ScopedValue<size_t> m_ceiling, m_limit, m_raised;
};

class EditMemoryTest : public EngineTest {
protected:
    // The base class has just installed its TestDriver. It is taken away before the engine starts,
    // so that these tests open real files. Tests count on the words of the text: each of the 300
    // lines has one "was" and, in "before", its only small b.
    EditMemoryTest() {
        SetDocumentDriver(nullptr);
        start();
        std::string text;
        for (int i = 0; i < 300; ++i) text += "Paragraph " + std::to_string(i) + " was written before.\n";
        WriteTestFile(folder / "a.txt", text);
    }

    // A failed assertion in here ends only this helper, not the test that called it.
    void openFile(const std::string& name) {
        open((folder / name).c_str());
        tickUntilIdle();
        ASSERT_TRUE(GetEngineContext());
        send(EventCode::printLayout, ViewModeEvent{});
        tickUntilIdle();
    }
    // Writes the plain text under the new name and opens the result, so that a test edits what was
    // loaded from that format and not what was left in memory by the import.
    void openAs(const std::string& name) {
        openFile("a.txt");
        ask(EventCode::save, SaveEvent{.path = folder / name});
        openFile(name);
    }
    // Runs the engine until it rests, so that work put off to later ticks also falls under the
    // memory limits of the caller's scope.
    void ask(EventCode event, AnyRecord record = {}) {
        send(event, std::move(record));
        tickUntilIdle();
    }
    // Whether the app hears that the memory, of which this much is left, does not suffice.
    bool isRefusedWith(size_t room, EventCode event, const AnyRecord& record) {
        const ScopedValue ceiling(g_HeapAccount.ceiling, g_HeapAccount.used() + room);
        // The ceiling minus this limit is just what is in use now, so the effect is that of
        // NearlyFull with used() as its headroom.
        const ScopedValue limit(g_HeapAccount.limit, room);
        const ScopedValue<size_t> raised(g_HeapAccount.raised, 0);
        bool isRefused = false;
        listener = [&](const ResultRecord& result) {
            // The word searched for is in the text, so a search that lacks memory must not claim
            // that it is missing.
            if (result.code == ResultCode::search) {
                EXPECT_NE(result.data.as<SearchResult>().mode, Number(SearchOutcome::notFound));
            }
            // Collected with |= because one request can bring several results, and a later one
            // must not wipe out the refusal.
            isRefused |= result.code == ResultCode::pageMoved &&
                         result.data.as<PageMoveResult>().status == kErrorOutOfMemory;
        };
        ask(event, record);
        // The listener refers to a local variable and must be gone before this returns.
        listener = nullptr;
        return isRefused;
    }
    // Needs an open document. Ask again after each openFile, as a reference kept from before would
    // be to the document that was replaced.
    CWpDocument& doc() { return *GetTextDocument(*GetEngineContext()); }

    TestFolder folder;
};

struct Command {
    EventCode event;
    AnyRecord record;
    bool isAtCaret = false;  // not for the whole text
};

// Tries each of the 11 commands with 7 amounts of room, from 1 KiB to 4 MiB in steps of four,
// which makes 77 attempts per format. Whatever the outcome, the model must afterwards be the same
// as before, so that each attempt starts from the same document.
TEST_F(EditMemoryTest, AnEditWithoutMemoryFailsAloneAndIsTakenBack) {
    const Command commands[] = {
        {EventCode::insertText, InsertTextEvent{.text = "typed", .committed = 1, .length = 5}},
        {EventCode::insertCharacter, KeyEvent{.key = '\n'}},
        {EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1}},
        {EventCode::paste, ClipboardEvent{}, true},
        {EventCode::cut, ClipboardEvent{}},
        {EventCode::fontAttributes, FontEvent{.size = 20, .mask = 4}},
        {EventCode::alignCentre, {}},
        {EventCode::bullets, ListEvent{.preset = 2}},
        {EventCode::insertTable, InsertTableEvent{.rows = 20, .columns = 10}, true},
        {EventCode::insertShape, InsertShapeEvent{1}, true},
        {EventCode::search,
         SearchEvent{.text = "was", .replace = SearchEvent::Replace::all, .replacement = "has been"}},
    };
    for (const char* name : {"b.docx", "b.tvk"}) {
        openAs(name);
        ask(EventCode::selectAll);
        // Gives the paste command something to insert.
        ask(EventCode::copy, ClipboardEvent{});
        const std::string before = ModelDump(doc());
        int32_t failures = 0, successes = 0;
        for (size_t room = 1 << 10; room <= 1 << 22; room *= 4) {
            for (const auto& [event, record, isAtCaret] : commands) {
                SCOPED_TRACE(std::string(name) + " " + std::to_string(Number(event)) + " with " +
                             std::to_string(room));
                // Repeated for each command, since the one before and its undo may have moved the
                // selection.
                ask(EventCode::selectAll);
                if (isAtCaret) ask(EventCode::caretRight, KeyEvent{});
                {
                    // Covers the edit alone. The dumps and the undo below need memory of their own
                    // and run after the limits are lifted.
                    const NearlyFull memory(room, room / 2);
                    ask(event, record);
                }
                ASSERT_TRUE(GetEngineContext());
                // The model decides what counts as done, not an answer of the engine: an edit that
                // changed nothing is a failure.
                const bool isDone = ModelDump(doc()) != before;
                (isDone ? successes : failures) += 1;
                // An edit can succeed without leaving a step to undo. The saved file is then the
                // only way back to the text, and opening it takes the place of the undo.
                if (isDone && !doc().m_Undo->canUndo()) {
                    openFile(name);
                    continue;
                }
                if (isDone) ask(EventCode::undo);
                // After a failure this shows that no half of the edit stayed behind, and after a
                // success that the undo restores everything.
                ASSERT_EQ(ModelDump(doc()), before);
            }
        }
        // Both outcomes must occur among the 77 attempts, or the chosen amounts of room would no
        // longer test one of the two.
        EXPECT_GT(failures, 5) << name;
        EXPECT_GT(successes, 50) << name;
    }
}

// A search, for one, needs all text at once.
TEST_F(EditMemoryTest, ALongTextEndsWhereTheMemoryDoes) {
    std::string text;
    for (int i = 0; i < 20000; ++i) text += "Line " + std::to_string(i) + " of a long text\n";
    WriteTestFile(folder / "a.txt", text);
    openAs("b.docx");
    // Opened once more and ticked only until the document is there, not until the engine rests, so
    // that pages are still left to load below.
    open((folder / "b.docx").c_str());
    while (!GetEngineContext() || GetEngineContext()->isOpening) tick();
    {
        const ScopedValue ceiling(g_HeapAccount.ceiling, g_HeapAccount.used() + (4 << 20));
        // Called directly and not through an event, so that the exception reaches the test.
        EXPECT_THROW(loadMorePages(doc(), DocumentFilter::kAllPages), EngineError);
    }
    // Running out of memory here must not count as fatal, and the pages laid out so far must
    // remain.
    EXPECT_FALSE(Globals().fatalError);
    EXPECT_GT(doc().m_nLaidOutPages, 10);
}

// Larger letters need more lines. Those far below are laid out later, so that there is room for the next
// zoom.
TEST_F(EditMemoryTest, ALongTextStaysOpenWhenItsLettersGetLarger) {
    std::string text;
    for (int i = 0; i < 20000; ++i)
        text += "Line " + std::to_string(i) + " of a text with many words in each\n";
    WriteTestFile(folder / "a.txt", text);
    openFile("a.txt");
    ask(EventCode::webLayout, ViewModeEvent{});
    ask(EventCode::setZoom, ZoomEvent{.zoom = 50});
    // Without headroom the limit equals the ceiling, 4 MiB above what is in use.
    const NearlyFull memory(4 << 20, 0);
    // Goes back to small letters in between, so that the second enlargement has to find room again
    // after the first has used some.
    for (const uint16_t zoom : {200, 50, 200}) ask(EventCode::setZoom, ZoomEvent{.zoom = zoom});
    ASSERT_TRUE(GetEngineContext() && GetDocumentHost(*GetEngineContext()));
    EXPECT_EQ(GetEngineContext()->zoom, 200);
}

// The text has 250 paragraphs of 1000 numbers each. As spaces or line ends part the numbers,
// "123456" occurs just once, and the replacement made by the test at the end hits the same place
// as the engine's.
TEST_F(EditMemoryTest, ALongTextIsFoundChangedAndSavedWithoutRoomForAllItsLines) {
    constexpr size_t kRoom = 28 << 20;
    std::string text;
    for (int i = 0; i < 250'000; ++i) text += std::to_string(i) + (i % 1000 == 999 ? '\n' : ' ');
    WriteTestFile(folder / "a.txt", text);
    open((folder / "a.txt").c_str());
    // Set before the engine has come to rest, so that the remaining loading has to manage with
    // this room too. The limit lies 20 MiB above what is in use, the ceiling 28 MiB.
    const NearlyFull memory(kRoom, 8 << 20);
    tickUntilIdle();
    auto outcome = SearchOutcome::nothing;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::search) outcome = SearchOutcome{result.data.as<SearchResult>().mode};
    };
    ask(EventCode::search, SearchEvent{.text = "123456"});
    listener = nullptr;
    EXPECT_EQ(outcome, SearchOutcome::found);
    // Typed over the word that the search has found, so it replaces it.
    ask(EventCode::insertText, InsertTextEvent{.text = "here", .committed = 1, .length = 4});
    // Checks the test itself: if all lines fitted, it would say nothing about a lack of room.
    EXPECT_FALSE(doc().m_bTailComposed) << "there is room for all lines";
    ask(EventCode::save, SaveEvent{.path = folder / "b.txt"});
    text.replace(text.find("123456"), 6, "here");
    // Compared with == so that a difference does not print two texts of more than a megabyte each.
    EXPECT_TRUE(ReadTestFile(folder / "b.txt") == text);
}

TEST_F(EditMemoryTest, APdfAndAPrintAreMadeForAScreenThatIsTooFineForThePictureOfAPage) {
    openFile("a.txt");
    // Only the limit is lowered, not the ceiling. At 600 dpi a page of 8 by 11 inches would have
    // 4800 x 6600 = 31,680,000 pixels, which exceeds 20 MiB even at one byte each.
    const ScopedValue limit(g_HeapAccount.limit, g_HeapAccount.used() + (20 << 20));
    GetEngineContext()->dpi = 600;
    ask(EventCode::save, SaveEvent{.path = folder / "b.pdf"});
    EXPECT_TRUE(ReadTestFile(folder / "b.pdf").starts_with("%PDF"));
    SetScreenDpi(600);
    ask(EventCode::print, PrintEvent{.firstPage = 1, .lastPage = 1, .outputFolder = folder.path()});
    // Put back by hand, since no ScopedValue does it here.
    SetScreenDpi(96);
    EXPECT_TRUE(std::filesystem::exists(folder / "printimg_0001.jpg"));
}

// Like a save, it has no other way when the document itself takes the memory.
TEST_F(EditMemoryTest, APrintMayUseTheRoomThatCachesLeave) {
    openFile("a.txt");
    constexpr int32_t k150Dpi = 3;
    // The ceiling stays as it was, so there is memory above the limit. A page of 8 by 11 inches at
    // 150 dpi has 1200 x 1650 = 1,980,000 pixels, more than the 1 MiB left below it.
    const ScopedValue limit(g_HeapAccount.limit, g_HeapAccount.used() + (1 << 20));
    ask(EventCode::print,
        PrintEvent{.paperSize = k150Dpi, .firstPage = 1, .lastPage = 1, .outputFolder = folder.path()});
    EXPECT_TRUE(std::filesystem::exists(folder / "printimg_0001.jpg"));
}

// Small edits never fail, and after them there is still room to show and save the document.
TEST_F(EditMemoryTest, WhatIsTypedWithoutMemoryIsShownAndSaved) {
    constexpr size_t kHeadroom = 8 << 20;
    for (const char* name : {"c.txt", "c.docx", "c.doc", "c.tvk"}) {
        SCOPED_TRACE(name);
        openAs(name);
        int32_t pictures = 0, saved = 0;
        listener = [&](const ResultRecord& result) {
            pictures += result.code == ResultCode::drawn;
            if (result.code == ResultCode::saved) saved = result.value;
        };
        {
            // Allocated before the limits are set, so it is not subject to them, and twice as
            // large as the headroom, so that the limit stays well above zero. It is declared first
            // and therefore freed last, after the limits are lifted.
            const std::unique_ptr<void, void (*)(void*)> large(CountedMalloc(2 * kHeadroom), CountedFree);
            // Leaves 5000 bytes below the ceiling, while the limit for caches lies nearly 8 MiB
            // under what is in use.
            const NearlyFull memory(5000, kHeadroom);
            for (int i = 0; i < 100; ++i)
                ask(EventCode::insertText, InsertTextEvent{.text = "new ", .committed = 1, .length = 4});
            EXPECT_GE(pictures, 99);  // the first request has not made room yet
            ask(EventCode::save, SaveEvent{.path = folder / name});
        }
        listener = nullptr;
        EXPECT_EQ(saved, 1);
        // Reads the file back, since the text in memory would not show what the save left out.
        openFile(name);
        const std::string text = ShownText(doc());
        size_t words = 0;
        // The original lines do not contain "new ", so each hit is one of the 100 insertions.
        for (size_t at = 0; (at = text.find("new ", at)) != text.npos; ++at) ++words;
        EXPECT_EQ(words, 100u);
        // The last of the old lines shows that the end of the text was not lost.
        EXPECT_NE(text.find("Paragraph 299 was written before."), text.npos);
    }
}

// It belongs to the step of the word before it, and cannot be taken back alone.
TEST_F(EditMemoryTest, ALongTextThatContinuesAWordStays) {
    constexpr size_t kHeadroom = 8 << 20;
    openAs("d.docx");
    ask(EventCode::selectAll);
    ask(EventCode::caretRight, KeyEvent{});
    // Begins the word that the long text then continues.
    ask(EventCode::insertText, InsertTextEvent{.text = "a", .committed = 1, .length = 1});
    int32_t saved = 0;
    listener = [&](const ResultRecord& result) {
        if (result.code == ResultCode::saved) saved = result.value;
    };
    {
        const std::unique_ptr<void, void (*)(void*)> large(CountedMalloc(2 * kHeadroom), CountedFree);
        const NearlyFull memory(5000, kHeadroom);
        ask(EventCode::insertText,
            InsertTextEvent{.text = std::string(100'000, 'b'), .committed = 1, .length = 100'000});
        // Only 5000 bytes were free before the insertion; now at least 1 MiB must be, although the
        // text has stayed.
        EXPECT_GE(g_HeapAccount.roomBelow(g_HeapAccount.ceiling), kHeadroom / 8) << "to show and save it";
        ask(EventCode::save, SaveEvent{.path = folder / "d.docx"});
    }
    listener = nullptr;
    EXPECT_EQ(saved, 1);
    EXPECT_EQ(std::ranges::count(ShownText(doc()), 'b'), 100'000 + 300);  // "before" is in every line
}

TEST_F(EditMemoryTest, SlidesAreEditedAndSavedWithoutMemory) {
    constexpr size_t kHeadroom = 8 << 20;
    for (const char* name : {"new.pptx", "new.ppt"}) {
        SCOPED_TRACE(name);
        ask(EventCode::newDocument,
            NewDocumentEvent{.path = folder / name, .screenWidth = 480, .screenHeight = 800});
        {
            const std::unique_ptr<void, void (*)(void*)> large(CountedMalloc(2 * kHeadroom), CountedFree);
            const NearlyFull memory(5000, kHeadroom);
            // Each step builds on the one before: the text goes into the new shape, and the save
            // has to include both it and the added slide.
            ask(EventCode::insertShape, InsertShapeEvent{1});
            ask(EventCode::editObjectText);
            ask(EventCode::insertText, InsertTextEvent{.text = "remember", .committed = 1, .length = 8});
            ask(EventCode::insertSlide, SlideEvent{});
            ask(EventCode::save, SaveEvent{.path = folder / name});
        }
        ASSERT_TRUE(GetEngineContext());
        // Taken from the engine and not written as a fixed number: the file must have as many
        // slides as the document had in memory.
        const int32_t slides = Globals().document.pageCount;
        openFile(name);
        EXPECT_EQ(Globals().document.pageCount, slides);
        EXPECT_NE(ModelDump(doc()).find("remember"), std::string::npos);
    }
}

// What replaces a text must not cost that text.
TEST_F(EditMemoryTest, ATextWithoutRoomReplacesNothing) {
    // Comes to 5000 x 30 = 150,000 bytes. The search below needs even more, as it puts 1000
    // characters in place of each of the 300 "was".
    std::string text;
    for (int i = 0; i < 5000; ++i) text += "A long text from another app.\n";
    const Command commands[] = {
        {EventCode::paste, ClipboardEvent{.text = text}},
        {EventCode::insertText,
         InsertTextEvent{.text = text, .committed = 1, .length = static_cast<int32_t>(text.size())}},
        {EventCode::search,
         SearchEvent{
             .text = "was", .replace = SearchEvent::Replace::all, .replacement = text.substr(0, 1000)}},
        {EventCode::insertTable, InsertTableEvent{.rows = 1000, .columns = 10}},
    };
    for (const char* name : {"d.docx", "d.tvk"}) {
        openAs(name);
        const std::string before = ModelDump(doc());
        int32_t failures = 0, successes = 0;
        // Four amounts of room, 1, 4, 16 and 64 MiB, with four commands make 16 attempts per
        // format.
        for (size_t room = 1 << 20; room <= 1 << 26; room *= 4) {
            for (const auto& [event, record, isAtCaret] : commands) {
                SCOPED_TRACE(std::string(name) + " " + std::to_string(Number(event)) + " with " +
                             std::to_string(room));
                // Cleared so that the flag tells about this edit alone; one that fails must not
                // mark the document as changed.
                doc().m_bModified = false;
                ask(EventCode::selectAll);
                const bool isReported = isRefusedWith(room, event, record);
                ASSERT_TRUE(GetEngineContext());
                const bool isDone = ModelDump(doc()) != before;
                EXPECT_EQ(doc().m_bModified, isDone);
                // Each failure must be reported to the app, and a success must not be.
                EXPECT_EQ(isReported, !isDone);
                (isDone ? successes : failures) += 1;
                if (isDone) ask(EventCode::undo);
                ASSERT_EQ(ModelDump(doc()), before);
            }
        }
        EXPECT_GT(failures, 5) << name;
        EXPECT_GT(successes, 5) << name;
    }
}

TEST_F(EditMemoryTest, RowsWithoutRoomLeaveTheTableAsItWas) {
    openAs("e.docx");
    ask(EventCode::selectAll);
    // Empties the document, so that the table is all that the dumps compare.
    ask(EventCode::deleteCharacter, KeyEvent{.key = 8, .count = 1});
    ask(EventCode::insertTable, InsertTableEvent{.rows = 100, .columns = 20});
    ask(EventCode::cellOperation, NumberEvent{static_cast<int32_t>(CellOperation::table)});
    const std::string before = ModelDump(doc());
    int32_t failures = 0, successes = 0;
    // Grows by a 32nd each time, which gives about 90 amounts between 1 and 16 MiB. Memory thus
    // runs out at many different points of the insertion, where steps of four would try only
    // three.
    for (size_t room = 1 << 20; room <= 1 << 24; room += room / 32) {
        SCOPED_TRACE(room);
        const bool isReported = isRefusedWith(room, EventCode::insertCells, TableEvent{.side = 3});
        ASSERT_TRUE(GetEngineContext());
        const bool isDone = ModelDump(doc()) != before;
        EXPECT_EQ(isReported, !isDone);
        (isDone ? successes : failures) += 1;
        if (isDone) ask(EventCode::undo);
        ASSERT_EQ(ModelDump(doc()), before);
    }
    EXPECT_GT(failures, 2);
    EXPECT_GT(successes, 2);
}

// Formats that cannot store a chart get a picture of it.
TEST_F(EditMemoryTest, ChartsAreNotLeftOutOfASavedFile) {
    const TextChartEvent chart{.seriesNames = {"s"}, .itemNames = {"i"}, .values = {"1"}};
    int32_t saved = 0;
    for (const auto& [source, targets] :
         {std::pair("e.docx", std::vector{"e.doc", "e.mht", "e.tvk"}), {"e.pptx", std::vector{"e.ppt"}}}) {
        ask(EventCode::newDocument,
            NewDocumentEvent{.path = folder / source, .screenWidth = 480, .screenHeight = 800});
        ask(EventCode::textChart, chart);
        listener = [&](const ResultRecord& result) {
            if (result.code == ResultCode::saved) saved = result.value;
        };
        for (const char* target : targets) {
            // Returns the size of the file written, by which a save with little room is compared
            // with a whole one.
            const auto save = [&] {
                ask(EventCode::save, SaveEvent{.path = folder / target, .isTemporary = true});
                return ReadTestFile(folder / target).size();
            };
            constexpr size_t kTimeOfDay = 16;  // what packing another one can add
            // Saved without any limit, as the measure for the attempts below.
            const size_t whole = save();
            int32_t failures = 0, successes = 0;
            for (size_t room = 1 << 16; room <= 1 << 24; room += room / 2) {
                SCOPED_TRACE(std::string(target) + " with " + std::to_string(room));
                // Without this a failed save would be judged by the file that an earlier one left.
                std::filesystem::remove(folder / target);
                const NearlyFull memory(room, room / 2);
                const size_t size = save();
                // A save that reports success must have the full size, so the picture of the chart
                // cannot be missing, and one that fails must leave nothing behind. Both may differ
                // by 16 bytes.
                EXPECT_NEAR(size, saved > 0 ? whole : 0, kTimeOfDay);
                (saved > 0 ? successes : failures) += 1;
            }
            EXPECT_GT(failures, 1) << target;
            EXPECT_GT(successes, 1) << target;
        }
        listener = nullptr;
    }
}

}  // namespace
}  // namespace kx
