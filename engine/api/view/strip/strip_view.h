// Shows all pages in a continuous strip. Their layout and tiles are in engine/viewer/strip.
#pragma once

#include "engine/api/view/single_page/single_page_view.h"

namespace kx {

// Known here by name only: layout() returns a reference, which needs no definition, so files that
// include this header do not depend on the strip's layout code.
class PageLayoutView;

// Takes the constructors of the base class as they are and adds no fields, so it keeps no state of
// its own between two messages: what belongs to the strip is reached through layout().
class StripView final : public SinglePageView {
public:
    using SinglePageView::SinglePageView;

    void goToPage(const EngineMessage& request) override;
    void changeView(const EngineMessage& request) override;
    void scroll(const EngineMessage& request) override;
    void scrollStep(const EngineMessage& request) override;
    void zoomStep(const EngineMessage& request) override;
    void flick(const EngineMessage& request) override;
    void redraw(const EngineMessage& request) override;
    void rotate(const EngineMessage& request) override;
    void changeScreen(const EngineMessage& request, bool turned) override;
    void refresh(const EngineMessage& request, bool pagesChanged) override;
    bool resize(int32_t width, int32_t height, int32_t angle) override;
    bool pivotScreen(int32_t width, int32_t height, bool turned) override;
    void afterReload(const EngineMessage& request, bool isComplete) override;
    bool preparePage(const EngineMessage& request) override;
    void render(const EngineMessage& request) override;
    void renderAhead(const EngineMessage& request) override;

private:
    // Const although the caller may change what it gets, since the layout is no part of this
    // object. A reference cannot be null, so a layout must exist before a handler asks for it.
    PageLayoutView& layout() const;
    void handleScrollMessage(const EngineMessage& request);
    void handleZoomMessage(const EngineMessage& request);
    void handleViewModeMessage(const EngineMessage& request);
    void handleSettingMessage(const EngineMessage& request);
    void handleScreenMessage(const EngineMessage& request, bool turned);
    // Starts a job if a page near the view must be drawn, else shows the view.
    void requestRender(const EngineMessage& request);
};

}  // namespace kx
