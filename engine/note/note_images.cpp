/*
 * Serves the app's requests for the images of a note that is not open. TvkNoteImageWorker checks
 * the request and either passes a replacement on to note_container or has each matching image
 * unpacked, decoded and sent as a separate result.
 */
#include "engine/note/note_images.h"

#include <bit>

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/senders.h"
#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/note/note_container.h"

namespace kx {

namespace {

constexpr int kHighHalf = 16;

// An image that cannot be decoded is skipped without a message. The pixels sent belong to `shown`,
// which ends with this function.
void SendImage(note::NoteImage image, std::span<const uint8_t> encoded, Dispatcher dispatcher) {
    EngineBitmap decoded, shown;
    if (!decoded.decodeMemory(encoded, {}) || !shown.create(decoded.width(), decoded.height())) return;
    shown.fill(0xFFFFFF);
    shown.copyFrom(0, 0, decoded, 0, 0, decoded.width(), decoded.height());
    PictureResult picture{.pixels = reinterpret_cast<const uint16_t*>(shown.getBits()),
                          .width = shown.width(),
                          .height = shown.height(),
                          .number = image.number};
    // The kind goes into the high half: a thumbnail gives 4 << 16, or 0x40000.
    picture.option = image.kind << kHighHalf;
    SendResult({MessageCode::noteImages, Number(EventCode::open), dispatcher, {}}, ResultCode::drawn, 0,
               picture);
    YieldToNextTask();
}

bool NamesSomething(const NoteImageRequest& request) {
    constexpr uint16_t kAll = note::kCover | note::kCapture | note::kThumbnail;
    if (request.note.empty() || !(request.images & kAll)) return false;
    // Replacing needs exactly one kind: 5, cover and thumbnail together, would match no single
    // ImageKind after the cast below.
    return !request.replace || (std::has_single_bit(request.images) && !request.picture.empty());
}

}  // namespace

int32_t TvkNoteImageWorker(const NoteImageRequest& request, Dispatcher dispatcher) {
    constexpr int32_t kReplaced = 1, kRead = 2;

    if (!NamesSomething(request)) return 0;
    if (request.replace) {
        note::ReplaceImage(request.note, {static_cast<note::ImageKind>(request.images), request.number},
                           request.picture);
    } else {
        note::ForEachImage(request.note, request.images,
                           [&](note::NoteImage image, std::span<const uint8_t> encoded) {
                               SendImage(image, encoded, dispatcher);
                           });
    }
    // Reading covers and thumbnails returns 2 << 16 | 5, or 0x20005, even if the note has neither.
    return (request.replace ? kReplaced : kRead) << kHighHalf | request.images;
}

}  // namespace kx
