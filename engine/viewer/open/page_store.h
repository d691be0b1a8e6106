// Pages that were read stay in memory in a packed form, with a thumbnail each, for as long as there is
// room. What is kept is in the context's page table; pages count from 1.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/doc_state.h"

namespace kx {

struct EngineContext;
class MemoPage;

// ---- Contents
// False when the page cannot be kept: then it is read from its file each time.
bool StorePageContent(EngineContext& context, const MemoPage& page, int32_t number);
// Null when the page is not kept.
std::unique_ptr<MemoPage> RestorePage(const EngineContext& context, int32_t page);
// Lets go of the pages that are far from the current one.
void TrimPageStore(EngineContext& context);
// Lets go of every page.
void ReleaseStoredPages(EngineContext& context);
// With keepContent only the thumbnail goes.
void ReleasePageStoreEntry(EngineContext& context, int32_t page, bool keepContent);
// Lets go of the page that is being shown; it will be read again.
void ReleaseCurrentPage(EngineContext& context);

// ---- Thumbnails
// Whether it is worth trying to make the page's picture.
bool IsThumbnailMissing(const EngineContext& context, int32_t page);
// Null when the page has none.
std::unique_ptr<EngineBitmap> NewBitmapFromStore(const EngineContext& context, int32_t page);
// Keeps a picture of the page, which ReduceRenderedPage has made small enough for this zoom. False when it
// cannot be kept.
bool StorePageThumbnail(EngineContext& context, int32_t page, const EngineBitmap& picture, int32_t fitZoom);
// Makes a drawn page as small as the whole page is on the screen, or smaller when memory is short.
bool ReduceRenderedPage(const PageView& view, EngineBitmap& picture);

}  // namespace kx
