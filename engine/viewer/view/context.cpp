/*
 * Creates the state of an open document with one view object for each kind, and selects the one
 * that shows it. view() works out the kind anew at each call, so changes to the layout or to
 * editing take effect without any notification.
 */
#include "engine/viewer/view/context.h"

#include "engine/api/state/globals.h"
#include "engine/common/screen.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/output/caption_ticker.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/document_view.h"
#include "engine/viewer/view/tile_cache.h"

namespace kx {

EngineContext::EngineContext()
    : layout(std::make_unique<PageLayoutView>(*this)), tiles(std::make_unique<PageTileCache>()) {
    engineKind = Globals().document.engineKind;
    dpi = GetScreenDpi();
    // The order must follow the values of ViewKind, because view() uses the kind as an index.
    for (int kind = 0; kind <= static_cast<int>(ViewKind::pdf); ++kind) {
        views.push_back(MakeDocumentView(static_cast<ViewKind>(kind), *this));
    }
}
EngineContext::~EngineContext() = default;

bool EngineContext::isContinuous() const {
    return kind == DocumentKind::pages && layout && layout->isContinuous();
}

DocumentView::~DocumentView() = default;

static ViewKind KindOfView(const EngineContext& context) {
    // The order decides when several tests hold: an edited sheet gets the editor, not the sheet
    // view.
    if (IsPdfDocument()) return ViewKind::pdf;
    if (context.isEdited()) return ViewKind::editor;
    if (context.kind == DocumentKind::sheet) return ViewKind::sheet;
    return context.isContinuous() ? ViewKind::strip : ViewKind::singlePage;
}

DocumentView& EngineContext::view() const { return *views[static_cast<size_t>(KindOfView(*this))]; }

}  // namespace kx
