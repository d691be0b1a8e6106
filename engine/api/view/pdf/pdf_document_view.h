// A PDF, whose viewer keeps its own pages, zoom and place (engine/pdf4/pdf_module.h).
#pragma once

#include "engine/api/view/single_page/single_page_view.h"

namespace kx {

class PdfDocumentView final : public SinglePageView {
public:
    using SinglePageView::SinglePageView;

    void goToPage(const EngineMessage& request) override;
    void changeView(const EngineMessage& request) override;
    bool setZoom(int32_t zoom) override;
    VxPoint scrollBy(VxPoint delta) override;
    bool canScroll(VxPoint way) const override;
    void flick(const EngineMessage& request) override;
    int32_t search(const EngineMessage& request) override;
    void leaveSearch() override;
    bool preparePage(const EngineMessage& request) override;
    void render(const EngineMessage& request) override;
    void renderAhead(const EngineMessage& request) override;
    const EngineBitmap* picture() override;
    const EngineBitmap* zoomPreview(VxPoint point) override;
    void showThumbnail(const EngineMessage& request) override;

private:
    void showZoomStep(const EngineMessage& request) override;
    void endZooming(const EngineMessage& request) override;
    void followScrollStep() override;
};

}  // namespace kx
