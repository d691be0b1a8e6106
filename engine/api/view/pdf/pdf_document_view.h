// The view of a PDF, which has its own pages, zoom and position (engine/pdf4/view). The context only mirrors
// them, for queries of the app and for the stored view position.
#pragma once

#include "engine/api/view/single_page/single_page_view.h"

namespace kx {

class PdfDocumentView final : public SinglePageView {
public:
    using SinglePageView::SinglePageView;

    void goToPage(const EngineMessage& request) override;
    void changeView(const EngineMessage& request) override;
    void scrollStep(const EngineMessage& request) override;
    void zoomStep(const EngineMessage& request) override;
    void flick(const EngineMessage& request) override;
    void rotate(const EngineMessage& request) override;
    void changeScreen(const EngineMessage& request, bool turned) override;
    void showThumbnail(const EngineMessage& request) override;

    bool setZoom(int32_t zoom) override;
    VxPoint scrollBy(VxPoint delta) override;
    bool canScroll(VxPoint way) const override;
    bool resize(int32_t width, int32_t height, int32_t angle) override;
    bool pivotScreen(int32_t width, int32_t height, bool turned) override;

    SearchOutcome search(const EngineMessage& request) override;
    void leaveSearch() override;

    bool preparePage(const EngineMessage&) override { return true; }
    void render(const EngineMessage& request) override;
    void renderAhead(const EngineMessage&) override {}
    const EngineBitmap* picture() override;
    const EngineBitmap* zoomPreview() override { return picture(); }

private:
    void showZoomStep(const EngineMessage& request) override;
    void endZooming(const EngineMessage& request) override;
    void followViewMode();
};

}  // namespace kx
