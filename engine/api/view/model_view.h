// What the editor and the sheet have in common: they paint from a model of their own, at once, and need no
// job for it.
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
    // Moves on and shows it. False when the view has come to rest.
    virtual bool showNextMovement(Dispatcher dispatcher) = 0;
};

}  // namespace kx
