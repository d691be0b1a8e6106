/*
 * Pulls text out of small documents in stretches, as an app that reads aloud would, and compares
 * what comes back. Read sends one request, and ReadAll repeats it until the engine answers without
 * text. That works because the engine keeps its place between requests in the speech field of the
 * context. A test that starts over therefore goes to a page or clears that field first. The last
 * test replaces the text pages with a sheet of cells.
 */
#include "engine/viewer/output/speech.h"

#include <optional>

#include "engine/api/protocol/results.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "tests/viewer/text_pages.h"

namespace kx {

namespace {

constexpr int32_t kNext = 1;

// Nothing when the app gets no text.
std::optional<std::string> Read(EngineContext& context, const SpeechEvent& request) {
    // Three outcomes stay apart here: a text, nothing for a result without data, and "no answer"
    // when the callback did not run. Being static, the variable can be used in the lambda without
    // a capture, and since it outlives the call it is set anew at the start.
    static std::optional<std::string> answer;
    answer = "no answer";
    EXPECT_TRUE(ExtractSpeechText(context, request, [](const ResultRecord& result) {
        answer.reset();
        if (!result.data.isEmpty()) answer = result.data.as<TextResult>().text;
    }));
    return answer;
}

// All that there is to read, with a bar between the stretches.
std::string ReadAll(EngineContext& context, const SpeechEvent& request) {
    // The loop ends at the first result without text, so a request that gives the same stretch
    // again and again, such as one from the page start, must not be passed in.
    std::string all;
    while (auto text = Read(context, request)) all += (all.empty() ? "" : "|") + *text;
    return all;
}

class Speech : public testing::Test {
protected:
    // The empty first page makes reading move on to page 2 by itself. The dots are a block without
    // a word, and the long word has 16 letters, more than the limit of 12 used below.
    Speech()
        : m_pages({{}, {u"The first line, ", u"a second. "}, {u"...", u"Longestwordofall at the end"}}) {}

    EngineContext& view() { return m_pages.view(); }

    TextPages m_pages;
};

TEST_F(Speech, GivesTheWholeTextOnceAndInOrder) {
    const std::string whole = "The first line, a second. ...Longestwordofall at the end";
    for (const uint16_t flags : {uint16_t{0}, SpeechFlags::kCutsAtWords, SpeechFlags::kMarks}) {
        for (const int32_t length : {-1, 1, 2, 5, 9, 17, 1000}) {
            m_pages.goTo(1);
            std::string all = ReadAll(view(), {.flags = flags, .maximumLength = length, .mode = kNext});
            // Where the bars fall depends on flags and length, so they are taken out and the rest
            // must match whatever the cuts were.
            std::erase(all, '|');
            EXPECT_EQ(all, whole) << flags << ' ' << length;
            EXPECT_EQ(view().currentPage, 3);
            // Pages count from 1, so 0 here means that no reading is under way and the next round
            // starts afresh.
            EXPECT_EQ(view().speech.page, 0);
        }
    }
}

TEST_F(Speech, EndsBetweenWords) {
    const SpeechEvent request{.flags = SpeechFlags::kCutsAtWords, .maximumLength = 12, .mode = kNext};
    // A stretch stops before the last space or dot in its twelve characters: "The first li"
    // becomes "The first", and "...Longestwo" becomes "..". In ".Longestword" the dot is at the
    // very start, so all twelve are given and the word is split. The end of page 2 ends a stretch
    // too.
    EXPECT_EQ(ReadAll(view(), request), "The first| line, a| second. |..|.Longestword|ofall at the| end");
}

TEST_F(Speech, WholeBlocksLeaveOutThoseWithoutWords) {
    const SpeechEvent request{.flags = SpeechFlags::kWholeBlocks, .maximumLength = 3, .mode = kNext};
    // The limit of 3 does not cut a block, and the block of dots is passed over.
    EXPECT_EQ(ReadAll(view(), request), "The first line, |a second. |Longestwordofall at the end");
    m_pages.goTo(1);
    EXPECT_EQ(Read(view(), {.mode = kNext}), "The first line, ");  // no length is the same
}

TEST_F(Speech, GoesBackFromStretchToStretch) {
    m_pages.goTo(2);
    SpeechEvent request{.flags = SpeechFlags::kWholeBlocks, .maximumLength = 1, .mode = kNext};
    // Three reads lead to the block with the long word on page 3, so the first step back has to
    // cross to page 2.
    for (int i = 0; i < 3; ++i) Read(view(), request);
    request.mode = SpeechMode::kBack;
    EXPECT_EQ(Read(view(), request), "a second. ");
    EXPECT_EQ(view().currentPage, 2);
    EXPECT_EQ(Read(view(), request), "The first line, ");
    request.mode = SpeechMode::kFromPageStart;
    // Reading from the page start does not move on, so the second request gives the same block.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Read(view(), request), "The first line, ");
}

TEST(SpeechOnOnePage, CharactersStayWhole) {
    TextPages pages({PageTexts{u"a\U0001F600b\U0001F601"}});
    // Each face takes two UTF-16 units. A limit of 2 lets "a" and a whole face through, three
    // units, and a limit of 1 still gives both halves of a pair together.
    EXPECT_EQ(ReadAll(pages.view(), {.maximumLength = 2, .mode = kNext}), "a\U0001F600|b\U0001F601");
    EXPECT_EQ(ReadAll(pages.view(), {.maximumLength = 1, .mode = kNext}), "a|\U0001F600|b|\U0001F601");
}

TEST(SpeechOnOnePage, BeforeTheBeginningThereIsTheBeginning) {
    TextPages pages({PageTexts{u"one two three"}});
    SpeechEvent request{.maximumLength = 4, .mode = kNext};
    EXPECT_EQ(Read(pages.view(), request), "one ");
    request.mode = SpeechMode::kBack;
    EXPECT_EQ(Read(pages.view(), request), "one ");
}

TEST_F(Speech, MarksAndShowsWhatIsRead) {
    m_pages.goTo(2);
    view().zoom = 400;
    constexpr uint16_t kFlags = SpeechFlags::kMarks | SpeechFlags::kShows | SpeechFlags::kCutsAtWords;
    Read(view(), {.flags = kFlags, .maximumLength = 9, .mode = kNext});
    Read(view(), {.flags = kFlags, .maximumLength = 6, .mode = kNext});
    const auto& block = static_cast<const MemoTextBlock&>(*view().page->m_Items[0]);
    std::string marks;
    for (size_t i = 0; i < block.m_Paragraphs[0].m_Text.size(); ++i)
        marks += static_cast<char>('0' + block.m_Paragraphs[0].getMark(i));
    // The first request marked characters 0 to 8, "The first", and the second 9 to 14, " line,".
    // Marks of the earlier stretch must be gone, and the space at the end was not read yet.
    EXPECT_EQ(marks, "0000000002222220");
    const VxRect& first = block.m_Paragraphs[0].m_CharRects[9];
    // Character rectangles are in units of 1440 to the inch, 15 to a pixel at zoom 100, so at 400
    // the factor is 4/15. The stretch should begin 80 pixels from the left and top of the view.
    EXPECT_NEAR(first.left * 4 / 15 - view().scroll.x, 80, 2);
    EXPECT_NEAR(first.top * 4 / 15 - view().scroll.y, 80, 2);
}

TEST_F(Speech, TextAtAPlaceOfTheScreen) {
    m_pages.goTo(2);
    const VxRect page = view().layout->findLayoutPageRect(2);
    const auto pointAt = [&](int32_t x, int32_t y) { return VxPoint(page.left + x, page.top + y); };
    // The baseline of the first text is an inch below the page's top, its beginning an inch from the left.
    const VxPoint the = pointAt(100, 90), second = pointAt(130, 186);
    EXPECT_EQ(Read(view(), {.flags = SpeechFlags::kWordAtPoint, .maximumLength = -1, .from = the}), "The");
    EXPECT_EQ(Read(view(), {.flags = SpeechFlags::kWordAtPoint, .maximumLength = -1, .from = pointAt(9, 9)}),
              std::nullopt);
    EXPECT_EQ(
        Read(view(), {.flags = SpeechFlags::kRectangle, .maximumLength = -1, .from = second, .to = the}),
        "The first line, a second");
}

TEST(SpeechOfASheet, GoesFromCellToCell) {
    TextPages pages({PageTexts{}});
    EngineContext& context = pages.view();
    context.document->m_Header.m_nDocKind = Globals().document.type = DocumentType::xls;
    auto& table = context.page->addItem<MemoItem>();
    table.m_Rows.resize(2);
    for (const auto& [row, text] : {std::pair{0, u"a"}, {0, u"b1"}, {1, u"c"}}) {
        auto& cells = table.m_Rows[static_cast<size_t>(row)].m_Cells;
        // An empty place goes before each cell, so the reader meets null pointers in both rows and
        // must add nothing for them.
        cells.push_back(nullptr);
        cells.push_back(std::make_unique<MemoCell>());
        cells.back()->m_Text = text;
    }
    EXPECT_EQ(Read(context, {.maximumLength = -1, .mode = kNext}), "a b1 c ");
    // The sheet was read to its end, so the reading place is cleared to begin again at the first
    // cell.
    context.speech = {};
    EXPECT_EQ(ReadAll(context, {.flags = SpeechFlags::kWholeBlocks, .maximumLength = 1, .mode = kNext}),
              "a |b1 |c ");
}

}  // namespace

}  // namespace kx
