// Pages that were read stay in memory in a packed form, with a small picture each, for as long as there is
// room.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/message_queue.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct EngineContext;

// Whether this view shows the small pictures until its pages are drawn.
bool ThumbnailsInUse(const EngineContext& context);
// Null when the page has none.
std::unique_ptr<EngineBitmap> NewBitmapFromStore(const EngineContext& context, int32_t page);
// With keepContent only the small picture goes.
void ReleasePageStoreEntry(EngineContext& context, int32_t page, bool keepContent);
// Takes the page's size from what is stored of it, before the page itself is read. False when nothing is.
bool TakeStoredPageSize(EngineContext& context, int32_t page);
// Lets go of the page that is being shown; it will be read again.
void ReleaseCurrentPage(EngineContext& context);

// Sends the picture of one page to the app.
void MakePdfPageThumbnail(EngineContext& context, const EngineMessage& request);
// Makes the small pictures that are still missing, a few at a time.
void BackgroundThumbnailStep(EngineContext& context);

}  // namespace kx
