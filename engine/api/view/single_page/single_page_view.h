// Shows one page at a time, drawn into tiles by a job. Also the base class of the other views.
#pragma once

#include "engine/viewer/view/document_view.h"

namespace kx {

class SinglePageView : public DocumentView {
public:
    explicit SinglePageView(EngineContext& context) : m_context(context) {}

    void goToPage(const EngineMessage& request) override;
    void changeView(const EngineMessage& request) override;
    void scroll(const EngineMessage& request) override;
    void scrollStep(const EngineMessage& request) override;
    void zoomStep(const EngineMessage& request) override;
    void flick(const EngineMessage& request) override;
    int32_t continueFlick(Dispatcher dispatcher) override;
    void rotate(const EngineMessage& request) override;
    void changeScreen(const EngineMessage& request, bool turned) override;
    void redraw(const EngineMessage& request) override;
    void refresh(const EngineMessage& request, bool pagesChanged) override;
    void afterReload(const EngineMessage& request, bool isComplete) override;
    void showThumbnail(const EngineMessage&) override {}

    bool setZoom(int32_t zoom) override;
    VxPoint scrollBy(VxPoint delta) override;
    bool canScroll(VxPoint way) const override;
    bool resize(int32_t width, int32_t height, int32_t angle) override;
    bool pivotScreen(int32_t width, int32_t height, bool turned) override;

    SearchOutcome search(const EngineMessage& request) override;
    void leaveSearch() override;
    void removeSearchMarks() override { leaveSearch(); }

    bool preparePage(const EngineMessage& request) override;
    void render(const EngineMessage& request) override;
    void renderAhead(const EngineMessage& request) override;
    const EngineBitmap* picture() override;
    const EngineBitmap* zoomPreview() override;

protected:
    // ---- Steps of the operations above
    // During a gesture: immediately draws the newly visible part.
    virtual void followScrollStep();
    virtual void showZoomStep(const EngineMessage& request);
    virtual void endZooming(const EngineMessage& request);

    // Starts the flick movement.
    void startGliding(const EngineMessage& request);
    // Resizes to the screen of a MessageCode::changeScreen. Returns false if the size has not changed, or
    // memory is short.
    bool resizeFor(const EngineMessage& request);
    // False while a document is loaded or printed: then its layout cannot change.
    static bool mayPivot();

    EngineContext& m_context;

private:
    void forgetFittedCopy();
};

}  // namespace kx
