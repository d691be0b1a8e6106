// The common base of the editor and sheet views: they paint directly from their model, and need a job only
// for decoding photos.
#pragma once

#include "engine/api/view/single_page/single_page_view.h"

namespace kx {

class ModelView : public SinglePageView {
public:
    using SinglePageView::SinglePageView;

    void changeView(const EngineMessage& request) override;
    void scroll(const EngineMessage& request) override;
    int32_t continueFlick(Dispatcher dispatcher) override;
    void renderAhead(const EngineMessage&) override {}

protected:
    void showZoomStep(const EngineMessage& request) override;
    void endZooming(const EngineMessage& request) override;
    // Executes and shows the next step of a movement. Returns false at its end.
    virtual bool showNextMovement(Dispatcher dispatcher) = 0;
    // Whether the view shows photos that painting would have to decode first. A job's render() does that.
    virtual bool isPictureUnprepared() = 0;
};

}  // namespace kx
