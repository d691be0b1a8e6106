// Thumbnails of pages for the app: as pixels, as encoded pictures, or as files in a folder. The current
// request is in Status().thumbnails; the functions for the engine loop are in actions_document.h and
// actions_view.h.
#pragma once

#include <string>

#include "engine/api/protocol/events_view.h"
#include "engine/api/state/message_queue.h"

namespace kx {

class EngineBitmap;

// The output format for the picture of one page. If there is a folder, it is saved as a file there.
struct PagePicture {
    int32_t page = 0;
    ThumbnailFormat format = ThumbnailFormat::pixels;
    std::string folder;
    int32_t option = 0;
};
void SendThumbnailResult(const EngineBitmap& picture, const PagePicture& form, const EngineMessage& request);

// Whether the current request is to be continued: it is made while nothing else is to be done.
bool IsThumbnailDue();
// Whether it is for several pages. A single page has no count, and an answer of its own.
bool IsThumbnailBatchDue();

// Makes and sends the thumbnail of a PDF page, in the size given by the request.
void MakePdfPageThumbnail(const EngineMessage& request);

}  // namespace kx
