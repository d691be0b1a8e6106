/*
 * Connects the bookclip file with the open document. Adding takes the current place from the view
 * and stores it under the document's path; going to a bookclip looks it up by the same path and
 * reads the document as far as its page. It then changes the page before it restores zoom,
 * position and rotation.
 */
#include "engine/viewer/open/bookclips.h"

#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/note/bookclip_file.h"
#include "engine/viewer/open/document_setup.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/open/view_record.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/job_control.h"

namespace kx {

int32_t AddBookclip(const EngineContext& context, const BookclipEvent& clip) {
    if (Globals().containerOperation || !CanStartEngineJob())
        return static_cast<int32_t>(note::BookclipAnswer::refused);
    const ViewRecord now = CurrentPlace(context);
    const note::BookclipPlace place{now.page, now.zoom, now.position, now.rotation, now.isContinuous};
    // An unreadable or unwritable file is noted and answered like a refusal, so no EngineError
    // from it reaches the caller.
    try {
        return static_cast<int32_t>(
            note::BookclipFile(clip.path).add({Globals().document.path, clip.name, place}));
    } catch (const EngineError&) {
        NoteCaughtError("bookclip");
        return static_cast<int32_t>(note::BookclipAnswer::refused);
    }
}

void RemoveBookclip(const BookclipEvent& clip) {
    note::BookclipFile(clip.path).remove(Globals().document.path, clip.name);
}

std::vector<std::string> GetBookclipNames(const std::string& file) {
    std::vector<std::string> names;
    for (note::Bookclip& clip : note::BookclipFile(file).of(Globals().document.path)) {
        // Names beyond the configured maximum are left out, and those that come first are kept.
        if (std::ssize(names) < Globals().properties.maximumBookclips) names.push_back(std::move(clip.name));
    }
    return names;
}

int32_t GoToBookclip(EngineContext& context, const BookclipEvent& wanted, Dispatcher dispatcher) {
    constexpr int32_t kNotFound = 0, kShown = 1, kBeyondDocument = 6;

    const note::BookclipFile file(wanted.path);
    const note::Bookclip* clip = file.find(Globals().document.path, wanted.name);
    if (!clip) return kNotFound;
    const note::BookclipPlace& place = clip->place;
    const int32_t pageBefore = context.currentPage;
    // The document may still be loading or have become shorter, so its pages are counted after
    // reading, not before.
    if (ReadUpTo(context, place.page) < place.page) return kBeyondDocument;
    // The scroll position need not be reset here, since GoToPlace sets the stored one next.
    if (!GoToPage(context, place.page, ScrollOnPage::asBefore)) return kNotFound;
    GoToPlace(
        context,
        {.zoom = place.zoom, .position = place.position, .page = place.page, .rotation = place.rotation});
    // No message is sent for a move within the page. The request is built here to give the result
    // its event code and dispatcher.
    if (context.currentPage != pageBefore) {
        const EngineMessage request{MessageCode::bookclip, Number(EventCode::applyBookclip), dispatcher, {}};
        SendPageMoveResult(request, 1, context.currentPage, Globals().document.pageCount);
    }
    return kShown;
}

}  // namespace kx
