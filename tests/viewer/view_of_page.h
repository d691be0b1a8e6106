// A view of one page in a context of its own, without the engine loop.
#pragma once

#include <memory>

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/zoom.h"

namespace kx {

// Keeps nothing itself: the context is in Globals(), so only one view can exist at a time, and
// tests set further globals after constructing it. The destructor resets them for the next view.
class ViewOfPage {
public:
    explicit ViewOfPage(PageSize size, VxPoint screen = {480, 800}) {
        SetScreenSize(screen.x, screen.y);
        Globals().context = std::make_unique<EngineContext>();
        Globals().document.pageCount = 1;
        view().document = std::make_shared<MemoObject>();
        view().page = std::make_shared<MemoPage>();
        view().page->m_Header.m_nExtentX = size.width;
        view().page->m_Header.m_nExtentY = size.height;
        view().currentPage = 1;
        view().zoom = 100;
        // Comes last, when the page and its number are in place.
        UpdateCurrentPageSize(view());
    }
    ~ViewOfPage() { Globals().startAnew(); }
    ViewOfPage(const ViewOfPage&) = delete;
    ViewOfPage& operator=(const ViewOfPage&) = delete;

    EngineContext& view() { return *Globals().context; }
    EngineContext* operator->() { return &view(); }
};

// In twips, 1440 to an inch: 210 x 297 mm.
constexpr PageSize kA4{11906, 16838};

}  // namespace kx
