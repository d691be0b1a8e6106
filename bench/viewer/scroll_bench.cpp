// A step of scrolling over pages that are drawn already, against copying the screen's bitmap once.

#include "bench/ratio.h"
#include "engine/api/protocol/view_messages.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/message_queue.h"
#include "engine/common/screen.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/scroll.h"
#include "engine/viewer/view/tile_render.h"
#include "engine/viewer/view/view_paint.h"

namespace kx {
namespace {

constexpr int32_t kStep = 40;

// Sets up a document of 20 equal pages in the global state, without a file, for as long as the
// object lives. One of these must be gone before the next is made, as they share that state.
class OpenPages {
public:
    OpenPages() {
        SetScreenSize(1080, 1920);
        Globals().startAnew();
        Globals().document.pageCount = 20;
        Globals().context = std::make_unique<EngineContext>();
        EngineContext& context = *Globals().context;
        context.document = std::make_shared<MemoObject>();
        context.pages.grow(20);
        for (int32_t page = 1; page <= 20; ++page) context.pages.find(page)->size = {11906, 16838};
        context.currentPage = 1;
        context.zoom = 150;
        context.page = std::make_shared<MemoPage>();
        context.page->m_Header.m_nExtentX = 11906;
        context.page->m_Header.m_nExtentY = 16838;
    }
    // Runs before m_painter is destroyed, so the replacement painter is still in place while the
    // document closes.
    ~OpenPages() { Globals().closeDocument(); }

    EngineContext& context() { return *Globals().context; }

private:
    // Pages are filled with one plain colour, which keeps the cost of drawing real content out of
    // the measurement.
    PagePainterReplacement m_painter{[](const PageView&, EngineBitmap& bitmap) { bitmap.fill(0x204060); }};
};

// The step must accept either sign: it is called with 40, then -40, so the view returns to its
// place every second iteration and a run can be long without reaching an end of the document.
void CompareWithCopy(benchmark::State& state, EngineContext& context,
                     const std::function<void(int32_t)>& step) {
    EngineBitmap copy;
    copy.create(GetScreenWidth(), GetScreenHeight());
    const EngineBitmap& screen = *ComposeViewSnapshot(context);
    int32_t delta = kStep;
    CompareTimes(
        state,
        [&] {
            step(delta);
            benchmark::DoNotOptimize(ComposeViewSnapshot(context));
            delta = -delta;
        },
        [&] { copy.copyFrom(0, 0, screen, 0, 0, screen.width(), screen.height()); });
}

void ScrollStrip(benchmark::State& state) {
    OpenPages pages;
    PageLayoutView& strip = *pages.context().layout;
    strip.setMode(1);
    const auto scroll = [&](int32_t dy) {
        Globals().gesture.kind = EventCode::scrollBy;
        pages.context().view().scrollStep({MessageCode::gestureStep, Number(EventCode::scrollBy), nullptr,
                                           ScrollMessage{.kind = ScrollMessage::Kind::byAmount, .dy = dy}});
    };
    // The three pages share one page object. The 20 steps below move the strip by 20 * 40 = 800
    // before the clock starts.
    for (int32_t page = 1; page <= 3; ++page) strip.setEntryPageObject(page, pages.context().page);
    // Between two pages, the worst place.
    for (int i = 0; i < 20; ++i) scroll(kStep);
    CompareWithCopy(state, pages.context(), scroll);
}
BENCHMARK(ScrollStrip)->UseManualTime();

void ScrollPage(benchmark::State& state) {
    OpenPages pages;
    EngineContext& context = pages.context();
    // Here the tiles in sight are rendered as part of the step, so that work is timed along with
    // the scroll and the snapshot.
    CompareWithCopy(state, context, [&](int32_t dy) {
        ScrollView(context, 0, dy);
        RenderPageTiles(context, TileArea::seen);
    });
}
BENCHMARK(ScrollPage)->UseManualTime();

}  // namespace
}  // namespace kx
