// An open document of numbered pages (fake_pages.h), shown by the engine's own view, without an app.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/screen.h"
#include "engine/common/task/task.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/open/document_driver.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/tile_cache.h"
#include "engine/viewer/view/view_paint.h"
#include "engine/viewer/view/zoom.h"
#include "tests/viewer/fake_pages.h"
#include "tests/viewer/numbered_pages.h"

namespace kx {

// In twips at 96 dots to the inch, so that 15 are a pixel at 100 percent.
inline PageSize FakePageSize(int32_t page) {
    // The size depends on the remainder by 3, so neighbouring pages differ: page 1 is 600 x 400
    // pixels at 100 percent, page 2 is 300 x 200, and page 3 is 400 x 600.
    constexpr PageSize kSizes[] = {{6000, 9000}, {9000, 6000}, {4500, 3000}};
    return kSizes[page % 3];
}

class FakeDocument {
public:
    // The page count has to be in Globals() before makeContext runs, because makeContext reads it
    // from there to size its list of pages.
    explicit FakeDocument(int32_t pageCount, int32_t width = 120, int32_t height = 200)
        : m_pages{.pageCount = pageCount, .yields = 1, .size = FakePageSize} {
        SetScreenSize(width, height);
        Globals().startAnew();
        Status() = {};
        Globals().document.pageCount = pageCount;
        Globals().context = makeContext();
        Globals().context->currentPage = 1;
    }
    // Tasks are ended before the document is closed, so that none is left halfway through work on
    // a context that has gone. m_pages and painter still exist at this point, as members are
    // destroyed after this body.
    ~FakeDocument() {
        AbortAllTasks();
        Globals().closeDocument();
    }

    EngineContext& context() const { return *Globals().context; }
    PageLayoutView& layout() const { return *context().layout; }

    // Builds another context over the same numbered pages without installing it; that is left to
    // the caller. Page sizes are filled in at once, for pages 1 to pageCount.
    std::unique_ptr<EngineContext> makeContext() {
        auto context = std::make_unique<EngineContext>();
        const int32_t pageCount = Globals().document.pageCount;
        context->document = std::make_shared<MemoObject>();
        context->reader = m_pages.makeReader();
        context->pages.grow(pageCount);
        for (int32_t page = 1; page <= pageCount; ++page)
            context->pages.find(page)->size = FakePageSize(page);
        return context;
    }

    // Lets the view come to rest.
    void settle() const {
        while (AreTasksReady()) RunTasksFor(1000);
    }
    // Returns a copy, so that pictures from different moments can be compared. The pixels are
    // taken as one run of width times height values of 16 bits, which holds only while rows follow
    // each other without padding.
    std::vector<uint16_t> picture() const {
        const EngineBitmap* screen = ComposeViewSnapshot(context());
        const auto* pixels = reinterpret_cast<const uint16_t*>(screen->getBits());
        return {pixels, pixels + screen->width() * screen->height()};
    }

    PagePainterReplacement painter{PaintFakePage};

private:
    NumberedPages m_pages;
};

}  // namespace kx
