// The engine as a hand drives it: zooming, turning pages, flicking and turning the device in any order, also
// while the last movement still goes on. However it came there, the view shows what it would show if it had
// been drawn at that place from the start.

#include <gtest/gtest.h>

#include <random>

#include "engine/api/jobs.h"
#include "engine/common/screen.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/page_layout_view.h"
#include "engine/viewer/tile_cache.h"
#include "tests/api/engine_fixture.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

// Sends random requests to the engine and compares the view in which they end with the same view
// drawn anew. WriteDocument makes six pages with shapes and text, and the listener keeps the
// latest picture. move sends one request and lets a few ticks pass, often too few to finish, so
// that the next one meets a movement under way; settle then brings the view to rest. The test
// parameter seeds the random numbers, so a seed that fails repeats its moves.
constexpr int kPages = 6;

std::string WriteDocument(const TestFolder& folder) {
    MemoObject document;
    document.header.pageCount = kPages;
    for (int32_t number = 1; number <= kPages; ++number) {
        MemoPage& page = document.addPage();
        // Pages with odd numbers are upright and the others lie on their side, so turning a page
        // also changes its shape.
        page.width = number % 2 ? 11906 : 16838;
        page.height = number % 2 ? 16838 : 11906;
        for (int32_t i = 0; i < 40; ++i) {
            auto& box = page.addItem<MemoStyledBox>();
            // Eight columns and five rows. The last box, 39, begins at 10100, 9100 and ends at
            // 11300, 11000, which is inside both shapes of page.
            box.rect = {i % 8 * 1400 + 300, i / 8 * 2200 + 300, 1200, 1900};
            box.shape = i % 3 ? MemoStyledBox::kRectangle : MemoStyledBox::kEllipse;
            // The box's number goes into the third byte, at most 39 * 4 = 156, and the page's into
            // the lowest, at most 6 * 37 = 222. Neither spills over, so boxes and pages can be
            // told apart by colour.
            box.style =
                document.internLineStyle({.width = 40,
                                          .lineColor = 0,
                                          .fillColor = static_cast<uint32_t>(i * 0x040000 + number * 37)});
        }
        auto& text = page.addItem<MemoTextBlock>();
        text.rect = {1000, 9000, 8000, 600};
        text.paragraphs.emplace_back().text = u"Page " + std::u16string(number, u'I');
        text.paragraphs[0].fontIndex = document.internFont({.faceName = u"Arial", .size = 480});
    }
    const std::string path = folder / "hand.xmv";
    document.saveToFile(path);
    return path;
}

// Where a tile begins decides how the edges of curves are rounded.
bool LookAlike(const std::vector<uint16_t>& one, const std::vector<uint16_t>& other) {
    // Pictures of different size are not alike. Otherwise each colour is compared by itself, since
    // one step in red changes the whole number by 2048: 0x8410 and 0x7BEF differ by one step in
    // each colour and pass.
    return std::equal(one.begin(), one.end(), other.begin(), other.end(), [](int a, int b) {
        return std::abs((a >> 11) - (b >> 11)) <= 1 && std::abs((a >> 5 & 63) - (b >> 5 & 63)) <= 2 &&
               std::abs((a & 31) - (b & 31)) <= 1;
    });
}

class HandTest : public EngineTest, public testing::WithParamInterface<int> {
protected:
    HandTest() {
        SetDocumentDriver(nullptr);
        listener = [this](const ResultRecord& result) {
            if (result.code != ResultCode::drawn) return;
            const auto& picture = result.data.as<PictureResult>();
            screen.assign(picture.pixels, picture.pixels + picture.width * picture.height);
        };
        start();
    }

    // A finger on the screen ends a flick.
    void settle() {
        // Moves the view by one more pixel, which does no harm: the comparison takes the place
        // where it comes to rest.
        if (Globals().gesture.isRunning()) send(EventCode::scrollBy, ScrollEvent{.dy = 1});
        tickUntilIdle();
    }

    // Both ends are included.
    int32_t pick(int32_t from, int32_t to) { return std::uniform_int_distribution(from, to)(random); }

    // Takes any code between the two, so the codes in such a range must all be requests that
    // accept the same kind of event.
    EventCode pick(EventCode from, EventCode to) {
        return static_cast<EventCode>(pick(Number(from), Number(to)));
    }

    void move() {
        switch (pick(0, 10)) {
            case 0:
                send(EventCode::goToPage, NumberEvent{pick(1, kPages)});
                break;
            case 1:
                send(pick(0, 1) ? EventCode::nextPage : EventCode::previousPage);
                break;
            case 2:
                send(pick(0, 1) ? EventCode::zoomIn : EventCode::zoomOut, ZoomEvent{});
                break;
            case 3:
                send(EventCode::setZoom, ZoomEvent{.zoom = static_cast<uint16_t>(pick(20, 400))});
                break;
            case 4:
                send(pick(EventCode::fitWidth, EventCode::fitPage), ZoomEvent{});
                break;
            case 5:
                send(EventCode::scrollBy, ScrollEvent{.dx = pick(-300, 300), .dy = pick(-600, 600)});
                break;
            case 6:
                send(pick(EventCode::scrollUp, EventCode::scrollToEnd), ScrollEvent{});
                break;
            case 7:
                send(EventCode::flick, FlickEvent{pick(-3000, 3000), pick(-3000, 3000)});
                break;
            case 8:
                send(pick(0, 1) ? EventCode::rotateRight : EventCode::rotateLeft);
                break;
            case 9: {
                const bool upright = pick(0, 1);
                send(EventCode::changeScreen,
                     ScreenEvent{.width = upright ? 480 : 800, .height = upright ? 800 : 480});
                break;
            }
            case 10:
                send(EventCode::changeDisplay, NumberEvent{pick(0, 1)});
                break;
        }
        // With 0 ticks the next request follows at once; with up to 6 it may come in the middle of
        // a movement.
        for (int32_t ticks = pick(0, 6); ticks > 0; --ticks) tick();
    }

    TestFolder folder;
    std::mt19937 random{static_cast<uint32_t>(GetParam())};
    std::vector<uint16_t> screen;
};

TEST_P(HandTest, TheSettledViewIsAsIfDrawnAfresh) {
    open(WriteDocument(folder).c_str());
    tickUntilIdle();
    for (int round = 0; round < 8; ++round) {
        for (int32_t moves = pick(1, 6); moves > 0; --moves) move();
        settle();
        const std::vector<uint16_t> settled = screen;
        EngineContext& context = *GetEngineContext();
        ASSERT_TRUE(context.page);
        // Turning the device exchanges width and height, and the picture has to have followed.
        ASSERT_EQ(settled.size(), static_cast<size_t>(GetScreenWidth()) * GetScreenHeight());

        const bool isStrip = context.isContinuous();
        const VxRect place = context.layout->pageRect(context.currentPage);
        // The strip is left while the tiles are thrown away, and entered again at the rectangle
        // and zoom noted before, so that it is built anew at the same place.
        if (isStrip) context.layout->setMode(0);
        context.tiles->clear();
        if (isStrip) context.layout->enterWithRect(place, context.zoom);
        // The small pictures go too, so that nothing drawn earlier can stand in for a page.
        for (int32_t page = 1; page <= kPages; ++page) context.pages.find(page)->thumbnail.reset();
        // This task is started directly and not through send(), so the timer is marked as on by
        // hand; tickUntilIdle goes by that mark.
        StartEngineTask({MessageCode::redraw, Number(EventCode::redraw), record, {}});
        timerIsOn = true;
        tickUntilIdle();
        ASSERT_TRUE(LookAlike(screen, settled))
            << "round " << round << ": page " << context.currentPage << " at " << context.zoom
            << " %, turned by " << context.rotation << (isStrip ? ", in a strip" : "");
    }
}
// The end of the range is not included: twelve seeds, each with eight rounds of one to six moves.
INSTANTIATE_TEST_SUITE_P(Seeds, HandTest, testing::Range(1, 13));

}  // namespace
}  // namespace kx
