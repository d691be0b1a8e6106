// The work of jobs on whole documents: opening, loading pages, saving, printing and bookmarks.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/message_queue.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/page_load.h"

namespace kx {

struct EngineContext;

// ---- Open. These implement the functions of DocumentDriver; see there.
bool OpenDocumentWorker(const OpenEvent& request, Dispatcher dispatcher);
bool OpenDocumentWithOptionsWorker(const OpenWithPasswordEvent& request, Dispatcher dispatcher);
bool OpenDocumentForInsert(const NewDocumentEvent& request);

// ---- Thumbnails
// Page 0 means the thumbnails that the app has requested.
void MakeThumbnailBatch(int32_t page, Dispatcher dispatcher);
// Page 0 means the next background step for any page.
BackgroundStep PageThumbnailAction(int32_t page, Dispatcher dispatcher);

// ---- Save and print. Both return 1 on success, else an error code.
int32_t SaveDocumentJobStep(const EngineMessage& request);
int32_t PrintAction(const PrintEvent& request, Dispatcher dispatcher);

// ---- Bookmarks
bool ApplyBookmarkAction();
bool BookmarkOnOffAction();
bool RemoveBookmarkAction(const BookmarkEvent& request);
int32_t ApplyBookClipAction(const BookclipEvent& request, Dispatcher dispatcher);

}  // namespace kx
