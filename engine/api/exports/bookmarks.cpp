// Bookmark actions: for the last position in each document (view_record.h), and for positions named by the
// user.

#include <algorithm>

#include "engine/api/loop/actions_document.h"
#include "engine/api/state/api_guard.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/viewer/open/bookclips.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/view_record.h"
#include "engine/viewer/view/context.h"

namespace kx {

bool ApplyBookmarkAction() {
    if (!HasOpenDocument()) return false;
    EngineContext& context = *GetEngineContext();
    const auto left = loadPosition(Globals().document.path);
    if (!left || !GoToPage(context, left->page, ScrollOnPage::asBefore)) return false;
    GoToPlace(context, *left);
    return true;
}

bool BookmarkOnOffAction() {
    try {
        return HasOpenDocument() && SaveViewRecord(*GetEngineContext());
    } catch (const EngineError&) {
        return false;
    }
}

bool RemoveBookmarkAction(const BookmarkEvent& request) {
    try {
        std::vector<ViewRecord> records;
        if (!request.all) {
            records = ReadViewRecords();
            std::erase_if(records, [&](const ViewRecord& record) { return record.path == request.path; });
        }
        WriteViewRecords(records);
        return true;
    } catch (const EngineError&) {
        return false;
    }
}

int32_t ApplyBookClipAction(const BookclipEvent& request, Dispatcher dispatcher) {
    if (!HasOpenDocument()) return 0;
    return GoToBookclip(*GetEngineContext(), request, dispatcher);
}

}  // namespace kx
