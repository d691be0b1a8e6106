// The view of text, notes and slides in the word processor (engine/viewer/paint_xwp).
#pragma once

#include "engine/api/view/model_view.h"

namespace kx {

// What is not overridden here comes from ModelView, such as changeView() and the end of zooming,
// or from SinglePageView below it. The overrides work on the context inherited from there, and the
// class adds no fields of its own.
class EditorView final : public ModelView {
public:
    using ModelView::ModelView;

    void goToPage(const EngineMessage& request) override;
    bool setZoom(int32_t zoom) override;
    VxPoint scrollBy(VxPoint delta) override;
    void scroll(const EngineMessage& request) override;
    void scrollStep(const EngineMessage& request) override;
    void flick(const EngineMessage& request) override;
    void rotate(const EngineMessage& request) override;
    void changeScreen(const EngineMessage& request, bool turned) override;
    bool pivotScreen(int32_t width, int32_t height, bool turned) override;
    void showThumbnail(const EngineMessage& request) override;
    SearchOutcome search(const EngineMessage& request) override;
    void removeSearchMarks() override;
    void afterReload(const EngineMessage& request, bool isComplete) override;
    // The pages are always available from the layout.
    bool preparePage(const EngineMessage&) override { return true; }
    void render(const EngineMessage& request) override;
    const EngineBitmap* picture() override;

private:
    // Private, because these two are called through ModelView: continueFlick() asks for the next
    // movement, and endZooming() asks about pictures before it decides whether to start a job.
    bool showNextMovement(Dispatcher dispatcher) override;
    bool isPictureUnprepared() override;
};

}  // namespace kx
