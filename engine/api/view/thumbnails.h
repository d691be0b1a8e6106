// Thumbnails of pages for the app: as pixels, as encoded pictures, or as files in a folder of the app's.
// What the app has asked for is in Status().thumbnails; actions_document.h and actions_view.h have the
// operations that the engine loop calls.
#pragma once

#include <string>

#include "engine/api/protocol/events_view.h"
#include "engine/api/state/message_queue.h"

namespace kx {

struct EngineContext;
class EngineBitmap;

// The picture of one page, as the answer to `request`. With a folder it becomes a file there.
struct PagePicture {
    int32_t page = 0;
    ThumbnailFormat format = ThumbnailFormat::pixels;
    std::string folder;
    int32_t option = 0;
};
void SendThumbnailResult(const EngineBitmap& picture, const PagePicture& form, const EngineMessage& request);

// The same for a page of a PDF, at the size that the request names.
void MakePdfPageThumbnail(EngineContext& context, const EngineMessage& request);

}  // namespace kx
