// What jobs do with the document as a whole: open it, read on, save, print, remember the place in it.
#pragma once

#include <cstdint>

#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/state/message_queue.h"
#include "engine/viewer/open/background_load.h"
#include "engine/viewer/open/page_load.h"

namespace kx {

struct EngineContext;

// ---- Open. The engine's part of DocumentDriver; see there.
bool OpenDocumentWorker(const OpenEvent& request, Dispatcher dispatcher);
bool OpenDocumentWithOptionsWorker(const OpenWithPasswordEvent& request, Dispatcher dispatcher);
bool OpenDocumentForInsert(const NewDocumentEvent& request, Dispatcher dispatcher);

// ---- Thumbnails
// Page 0 makes those that the app has asked for.
void MakeThumbnailBatch(int32_t page, Dispatcher dispatcher);
// Page 0 does whatever work on pages is due.
BackgroundStep PageThumbnailAction(int32_t page, Dispatcher dispatcher);

// ---- Save and print. Both return 1 when all was written, else the reason.
int32_t SaveDocumentJobStep(const EngineMessage& request);
int32_t PrintAction(const PrintEvent& request, Dispatcher dispatcher);

// ---- Places in documents
bool ApplyBookmarkAction();
bool BookmarkOnOffAction();
bool RemoveBookmarkAction(const BookmarkEvent& request);
int32_t ApplyBookClipAction(const BookclipEvent& request, Dispatcher dispatcher);

}  // namespace kx
