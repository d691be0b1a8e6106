// Caches the pages that were read, in serialised form and with their thumbnails, while there is enough
// memory. The entries are in the context's page table; pages count from 1.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/doc_state.h"

namespace kx {

struct EngineContext;
class MemoPage;

// ---- Contents
// Returns false if the page cannot be stored: then it is read from its file each time.
bool StorePageContent(EngineContext& context, const MemoPage& page, int32_t number);
// Returns null if the page is not stored.
std::unique_ptr<MemoPage> RestorePage(const EngineContext& context, int32_t page);
// Discards the pages that are far from the current one.
void TrimPageStore(EngineContext& context);
// Discards all pages.
void ReleaseStoredPages(EngineContext& context);
// Discards one page with its thumbnail; the thumbnail alone.
void ReleasePageStoreEntry(EngineContext& context, int32_t page);
void ReleasePageThumbnail(EngineContext& context, int32_t page);
// Discards the current page, so that it will be read again.
void ReleaseCurrentPage(EngineContext& context);

// ---- Thumbnails
// Whether the page has no thumbnail yet, and creating it has not failed repeatedly.
bool IsThumbnailMissing(const EngineContext& context, int32_t page);
// Returns null if the page has no thumbnail.
std::unique_ptr<EngineBitmap> NewBitmapFromStore(const EngineContext& context, int32_t page);
// Stores a thumbnail that ReduceRenderedPage has reduced for this zoom. Returns false if there is no memory.
bool StorePageThumbnail(EngineContext& context, int32_t page, const EngineBitmap& picture, int32_t fitZoom);
// Scales a rendered page down to the size of the whole page on the screen, or smaller if memory is short.
bool ReduceRenderedPage(const PageView& view, EngineBitmap& picture);

}  // namespace kx
