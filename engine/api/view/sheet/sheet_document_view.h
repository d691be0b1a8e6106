// The view of a workbook, one sheet at a time (engine/viewer/workbook).
#pragma once

#include "engine/api/view/model_view.h"

namespace kx {

// Specializes ModelView for worksheets: zooming, scrolling and painting act directly on the sheet
// in the context, and picture() does the painting itself. Flicks are started by flick() and
// advanced by showNextMovement(), with their state kept in Globals().gesture, outside this class.
class SheetDocumentView final : public ModelView {
public:
    using ModelView::ModelView;

    bool setZoom(int32_t zoom) override;
    VxPoint scrollBy(VxPoint delta) override;
    void flick(const EngineMessage& request) override;
    int32_t continueFlick(Dispatcher dispatcher) override;
    void changeScreen(const EngineMessage& request, bool turned) override;
    void removeSearchMarks() override;
    bool preparePage(const EngineMessage& request) override;
    void render(const EngineMessage& request) override;
    const EngineBitmap* picture() override;
    const EngineBitmap* zoomPreview() override;

private:
    bool showNextMovement(Dispatcher dispatcher) override;
    bool isPictureUnprepared() override;
};

}  // namespace kx
