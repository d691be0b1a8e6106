/*
 * Checks how screen points turn into places on a page. The first test touches a page with three
 * links and follows which link is selected from one call to the next, so its touches depend on
 * their order. The second looks for pages in a strip, and the third marks lines and reads both the
 * callback's answers and the view's own list. Expected numbers come from the scale: at full size
 * one pixel is 15 page units.
 */
#include "engine/viewer/view/hit_test.h"

#include <gtest/gtest.h>

#include "engine/api/protocol/results.h"
#include "engine/api/view/actions_view.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "tests/viewer/fake_document.h"
#include "tests/viewer/view_of_page.h"

namespace kx {
namespace {

TEST(HitTest, TheFirstTouchSelectsALinkAndTheSecondFollowsIt) {
    ViewOfPage view({2880, 1440});  // 192 x 96 pixels
    for (const char16_t* target : {u"https://example.org", u"#top"})
        view->document->m_Strings.push_back({.m_Text = RefString(target)});
    auto& picture = view->page->addItem<MemoPicture>();
    // Left, top, width and height: 150 to 450 units, which is pixels 10 to 30 of the page.
    picture.m_Rect = {150, 150, 300, 300};
    picture.m_nLink = 0;
    auto& block = view->page->addItem<MemoTextBlock>();
    MemoParagraph& paragraph = block.addParagraph(u"Upwards");
    paragraph.m_nLink = 1;
    paragraph.m_Bounds = {600, 150, 1200, 450};
    auto& broken = view->page->addItem<MemoPicture>();
    broken.m_Rect = {1500, 150, 300, 300};
    // The document has two strings, so index 7 names no target.
    broken.m_nLink = 7;

    const VxPoint page = view->layout->findLayoutPageRect(1).topLeft();
    const auto touch = [&](int32_t x, int32_t y) {
        const auto link = GetLinkAtPoint(view.view(), {page.x + x, page.y + y});
        return link ? Utf16ToUtf8(link->text) + " -> " + Utf16ToUtf8(link->target) : "";
    };
    EXPECT_EQ(touch(15, 15), "");
    EXPECT_EQ(touch(25, 25), " -> https://example.org");
    // Following the link dropped the selection, so this third touch selects the picture anew.
    EXPECT_EQ(touch(25, 25), "") << "followed links have to be selected again";
    EXPECT_EQ(touch(50, 15), "");
    EXPECT_EQ(touch(50, 15), "Upwards -> #top");
    touch(15, 15);
    // A miss also clears the selection: the picture was selected just before, yet the next touch
    // on it follows nothing.
    EXPECT_EQ(touch(35, 15), "") << "between them";
    EXPECT_EQ(touch(15, 15), "");
    for (int i = 0; i < 2; ++i) EXPECT_EQ(touch(105, 15), "") << "leads nowhere";

    view->rotation = 180;
    for (const char* answer : {"", " -> https://example.org"}) {
        // Half a turn mirrors both axes: on a screen 400 wide, pixel 0 becomes 399. The page
        // corner is taken off again below because touch adds it.
        const VxPoint turned(GetScreenWidth() - 1 - page.x - 15, GetScreenHeight() - 1 - page.y - 15);
        EXPECT_EQ(touch(turned.x - page.x, turned.y - page.y), answer);
    }
}

TEST(HitTest, FindsThePagesOfAStrip) {
    FakeDocument document(12);
    document.context().zoom = 20;
    ASSERT_EQ(document.layout().setMode(1), 1);
    document.settle();
    const VxRect second = document.layout().findLayoutPageRect(2);
    ASSERT_LT(second.bottom, GetScreenHeight());
    const PagePoint inside = ScreenPointToPage(document.context(), {second.left + 3, second.top + 2});
    EXPECT_EQ(inside.number, 2);
    // At 20 percent a pixel covers five times as much, 75 units, so 3 and 2 pixels give 225 and
    // 150.
    EXPECT_EQ(inside.point, VxPoint(3 * 15 * 5, 2 * 15 * 5));
    // The gap above a page belongs to the page before it, with a y beyond that page's height.
    const PagePoint between = ScreenPointToPage(document.context(), {second.left, second.top - 1});
    EXPECT_EQ(between.number, 1);
    EXPECT_GT(between.point.y, FakePageSize(1).height);
}

TEST(HitTest, ALineIsMarkedOnce) {
    ViewOfPage view({2880, 1440});
    const VxPoint page = view->layout->findLayoutPageRect(1).topLeft();
    std::vector<VxRect> told;
    // The callback captures nothing, so it reaches the vector through a static pointer.
    static std::vector<VxRect>* listener;
    listener = &told;
    const auto mark = [&](const LineMarkEvent& line) {
        return AddLineMarkAction(line, [](const ResultRecord& result) {
            listener->push_back(result.data.as<LineMarkResult>().line);
        });
    };
    // The ends are given right to left and come back sorted: pixels 40 and 10 become 600 and 150.
    EXPECT_TRUE(mark({.x1 = page.x + 40, .y = page.y + 20, .x2 = page.x + 10}));
    const VxRect line(150, 300, 600, 300);
    EXPECT_EQ(told, std::vector{line});
    // The same line again, now given directly in page units.
    EXPECT_FALSE(mark({.flags = 0x10, .x1 = 150, .y = 300, .x2 = 600}));
    EXPECT_FALSE(mark({.flags = 0x110, .x1 = 150, .y = 330, .x2 = 600})) << "the app draws it";
    EXPECT_TRUE(mark({.x1 = page.x + 92, .y = page.y + 40, .x2 = page.x + 1000}));
    EXPECT_EQ(told.back(), VxRect(1380, 600, 2880, 600)) << "it ends with the page";
    // Four calls leave three marks, as the repeated line adds none.
    ASSERT_EQ(view->marks.list.size(), 3u);
    EXPECT_EQ(view->marks.list[1].number, 2);
}

}  // namespace
}  // namespace kx
