/*
 * Searches four short pages of text and checks where the matches are, when the search gives up,
 * what it does to the view and how it can be stopped. Search starts SearchPageObjects and passes
 * its reports on to the listener; Place and Places turn the outcomes into short strings that are
 * easy to compare. A search goes on from the state that the last one left in the context, so the
 * order of the calls within a test matters.
 */
#include "engine/viewer/find/find_pages.h"

#include "engine/api/loop/life_cycle.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_text.h"
#include "tests/function_task.h"
#include "tests/viewer/text_pages.h"

namespace kx {

namespace {

// Tests set this to lambdas that refer to their local variables, so it must be cleared before
// another test searches; the fixture's destructor does that.
std::function<void(const SearchResult&)> listener;

SearchOutcome Search(EngineContext& context, const SearchEvent& search) {
    // Set anew for each search, because a listener may have left the state at stopping, which
    // would end the next search too.
    Status().search = {.state = SearchState::searching};
    return SearchPageObjects(context, {MessageCode::search, Number(EventCode::search),
                                       [](const ResultRecord& result) {
                                           if (listener) listener(result.data.as<SearchResult>());
                                       },
                                       search});
}

// "2:6" for the match on page 2 that begins with character 6; else the outcome's number.
std::string Place(EngineContext& context, const SearchEvent& search) {
    const SearchOutcome outcome = Search(context, search);
    if (outcome != SearchOutcome::found) return std::to_string(static_cast<int32_t>(outcome));
    return std::to_string(context.currentPage) + ':' +
           std::to_string(context.document->m_Search.match.character);
}

// Each search goes on from the match before it. A space follows each place, the last one included.
std::string Places(EngineContext& context, const SearchEvent& search, int times) {
    std::string places;
    while (times-- > 0) places += Place(context, search) + ' ';
    return places;
}

class FindPages : public testing::Test {
protected:
    // Page 3 has two texts. A match counts characters within its own text, so both "delta" and
    // "Alphabet" are found at 3:0.
    FindPages()
        : m_pages({{u"alpha beta"}, {u"gamma alpha alpha"}, {u"delta", u"Alphabet"}, {u"beta alpha"}}) {}
    ~FindPages() override {
        listener = nullptr;
        Status().search = {};
    }

    TextPages m_pages;
};

TEST_F(FindPages, GoesAroundTheDocumentEitherWay) {
    m_pages.goTo(2);
    const SearchEvent forward{.text = "alpha", .matchCase = true};
    // Page 2 has matches at 6 and 12. Page 3 is passed over because "Alphabet" has a capital
    // letter, then come 4:5 and, around the end, 1:0.
    EXPECT_EQ(Places(m_pages.view(), forward, 6), "2:6 2:12 4:5 1:0 2:6 2:12 ");
    SearchEvent backward = forward;
    backward.backward = true;
    // Only the direction has changed, so the search goes on from 2:12, the last match above.
    EXPECT_EQ(Places(m_pages.view(), backward, 4), "2:6 1:0 4:5 2:12 ");
    SearchEvent anyCase = forward;
    anyCase.matchCase = false;
    // With another matchCase the search begins anew on the current page: 2:6 comes first although
    // the last match was 2:12. The same happens below with wholeWord, which finds 4:5 twice in a
    // row.
    EXPECT_EQ(Places(m_pages.view(), anyCase, 4), "2:6 2:12 3:0 4:5 ");
    anyCase.wholeWord = true;
    EXPECT_EQ(Places(m_pages.view(), anyCase, 2), "4:5 1:0 ");
}

TEST_F(FindPages, SaysWhenThereIsNoFurtherMatch) {
    // The only match is found, then 16 says that there is no further one, and the next search
    // finds it again. A text that is nowhere gives 0 each time.
    EXPECT_EQ(Places(m_pages.view(), {.text = "delta"}, 4), "3:0 16 3:0 16 ");
    EXPECT_EQ(m_pages->currentPage, 3);
    EXPECT_EQ(Places(m_pages.view(), {.text = "omega"}, 2), "0 0 ");
    EXPECT_EQ(Place(m_pages.view(), {.text = ""}), "0");
    EXPECT_EQ(m_pages->currentPage, 3);

    m_pages->currentPage = 9;  // of a document that has lost its last pages
    EXPECT_EQ(Place(m_pages.view(), {.text = "omega"}), "0");
}

TEST_F(FindPages, BringsTheMatchIntoSight) {
    m_pages.goTo(1);
    m_pages->zoom = 40;
    ASSERT_EQ(Place(m_pages.view(), {.text = "Alphabet", .flags = SearchEvent::kKeepZoom}), "3:0");
    EXPECT_EQ(m_pages->zoom, 40);
    m_pages->zoom = 400;
    ASSERT_EQ(Place(m_pages.view(), {.text = "alpha", .matchCase = true}), "4:5");
    const VxRect& match = m_pages->document->m_Search.firstHit;
    // The match is in twips, 15 to a pixel at 100 percent. At 400 percent a pixel is 15/4 twips,
    // so 1500 twips are 400 pixels; less the scroll position, that is the place on the screen.
    const int32_t x = match.left * 4 / 15 - m_pages->scroll.x, y = match.top * 4 / 15 - m_pages->scroll.y;
    EXPECT_TRUE(0 < x && x < 480 && 0 < y && y < 800) << x << ' ' << y;
    const auto& block = static_cast<const MemoTextBlock&>(*m_pages->page->m_Items[0]);
    // Character 5 of "beta alpha" is the first of the match.
    EXPECT_EQ(block.m_Paragraphs[0].getMark(5), kMemoCurrent);
}

TEST_F(FindPages, EndsTheSelectionOfAWord) {
    m_pages.view().selection = {.boxPage = 1};
    EXPECT_EQ(Search(m_pages.view(), {.text = "alpha"}), SearchOutcome::found);
    EXPECT_EQ(m_pages.view().selection.boxPage, 0);
}

// The view stays as it was until there is a match.
TEST_F(FindPages, CanBeEndedOnTheWay) {
    std::vector<int32_t> told;
    listener = [&](const SearchResult& result) {
        // Pages on the way are noted by their number, and reports of another mode as that mode's
        // negative.
        told.push_back(result.mode == Number(SearchOutcome::onPage) ? result.page : -result.mode);
        // This only asks for an end. The search sees it before page 4, which has the text, and
        // returns 0.
        if (result.page == 3) Status().search.state = SearchState::stopping;
    };
    const std::shared_ptr<MemoPage> page = m_pages->page;
    EXPECT_EQ(Place(m_pages.view(), {.text = "beta alpha"}), "0");
    EXPECT_EQ(told, (std::vector{1, 2, 3}));

    told.clear();
    listener = [&](const SearchResult& result) {
        told.push_back(result.mode == Number(SearchOutcome::onPage) ? result.page : -result.mode);
        if (result.page == 2) AbortTaskSlot(TaskSlot::job, kJobCancelled);
    };
    // The abort needs a task that it can end. It leaves Search without returning, so the line
    // after the call must not be reached; the last report has mode 17.
    RunAsTask([&] {
        Search(m_pages.view(), {.text = "beta alpha"});
        ADD_FAILURE() << "the search goes on";
    });
    EXPECT_EQ(told, (std::vector{1, 2, -17}));
    // The same page object must still be there, not just a page with the same number.
    EXPECT_EQ(m_pages->page, page);
    EXPECT_EQ(m_pages->currentPage, 1);
}

}  // namespace

}  // namespace kx
