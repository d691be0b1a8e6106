// Creates the view for a kind of document.

#include "engine/api/view/editor/editor_view.h"
#include "engine/api/view/pdf/pdf_document_view.h"
#include "engine/api/view/sheet/sheet_document_view.h"
#include "engine/api/view/strip/strip_view.h"

namespace kx {

// ViewKind::singlePage leaves the switch and is served by the return below, as is a value outside
// the enumerators, so the caller gets a view in each case. Without a default label, compilers can
// warn about a kind that has no case.
std::unique_ptr<DocumentView> MakeDocumentView(ViewKind kind, EngineContext& context) {
    switch (kind) {
        case ViewKind::strip:
            return std::make_unique<StripView>(context);
        case ViewKind::editor:
            return std::make_unique<EditorView>(context);
        case ViewKind::sheet:
            return std::make_unique<SheetDocumentView>(context);
        case ViewKind::pdf:
            return std::make_unique<PdfDocumentView>(context);
        case ViewKind::singlePage:
            break;
    }
    return std::make_unique<SinglePageView>(context);
}

}  // namespace kx
