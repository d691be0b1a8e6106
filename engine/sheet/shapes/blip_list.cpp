/*
 * Decodes the pictures of a workbook when they are needed for drawing and keeps the result with
 * the blip. bitmapOfBlip marks the blip as just drawn and returns its bitmap if that suffices.
 * Otherwise it frees memory, decodes into a separate bitmap and moves this into the shared one.
 * The marks decide what is freed first when the heap is low. isBitmapReady makes the same check
 * without marking or decoding, and mapBlip finds or adds a picture in another workbook.
 */
#include "engine/sheet/shapes/blip_list.h"

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/image/codec/image_detect.h"
#include "engine/image/codec/picture_paint.h"
#include "engine/sheet/model/blip.h"
#include "engine/sheet/model/edit_context.h"
#include "engine/sheet/model/workbook.h"

namespace kx::sheet {

namespace {

bool TakesMemory(const xlsBlip& blip) {
    return blip.bitmap && (blip.bitmap->hasPixels() || blip.bitmap->hasSource());
}

// What was not drawn for the longest time gives way.
void MakeRoom(const xlsWorkbook& workbook) {
    // Ends when the heap is no longer low or no blip holds memory. The blip that is being loaded
    // has the newest mark, so it goes last. Clearing empties the bitmap but keeps the object, so
    // pointers to it stay valid.
    while (EngineHeapIsLow()) {
        xlsBlip* oldest = nullptr;
        for (int32_t index = 0; index < workbook.getBlipCount(); ++index) {
            xlsBlip* blip = workbook.getBlip(index);
            if (TakesMemory(*blip) && (!oldest || blip->drawnAs < oldest->drawnAs)) oldest = blip;
        }
        if (!oldest) return;
        oldest->bitmap->clear();
    }
}

// Bytes serve for any size, pixels alone only for a given one. The picture's own size is the upper
// limit: one of 100 x 80 that is shown at 400 x 320 needs just 100 x 80 pixels.
bool IsReady(const xlsBlip& blip, std::optional<PixelSize> shown) {
    if (!blip.bitmap) return false;
    if (blip.bitmap->hasSource()) return true;
    if (!shown || !blip.bitmap->hasPixels()) return false;
    const PixelSize size = blip.bitmap->getSize();
    return RoughScaling::isOn() || (size.width >= std::min(shown->width, blip.size.width) &&
                                    size.height >= std::min(shown->height, blip.size.height));
}

// Leaves only the pixels for this size, and tells the picture's own. Metafiles are drawn from their bytes at
// any size.
void DecodeFor(EngineBitmap& bitmap, PixelSize shown, PixelSize& own) {
    // An early return leaves the bytes in the bitmap and `own` as it was.
    ImageInfo info;
    EngineBitmap decoded;
    if (!bitmap.getSourceInfo(info) || IsMetafile(ImageFormat{info.type}) ||
        !preparePictureBitmap(bitmap, shown, {}, decoded))
        return;
    own = {info.width, info.height};
    // Areas are compared in 64 bits: 4000 x 3000 pixels for 400 x 300 are 12,000,000 against
    // 120,000, so a scaled copy is made. Without a copy the decoded pixels are kept whole.
    const bool isLarger = int64_t{decoded.width()} * decoded.height() > int64_t{shown.width} * shown.height;
    if (const auto fitted = isLarger ? decoded.clone(shown.width, shown.height) : nullptr) {
        bitmap = std::move(*fitted);
    } else {
        const PixelBlockPtr pixels = decoded.pixels(), mask = decoded.mask();
        bitmap.clear();
        bitmap.setPixels(pixels);
        bitmap.setMask(mask);
    }
}

}  // namespace

EngineBitmap* bitmapOfBlip(const xlsWorkbook& workbook, int32_t pictureIndex,
                           std::optional<PixelSize> shown) {
    static uint32_t drawings = 0;
    xlsBlip* blip = workbook.getBlip(pictureIndex);
    if (!blip) return nullptr;
    blip->drawnAs = ++drawings;
    if (IsReady(*blip, shown)) return blip->bitmap.get();
    if (!blip->bitmap) blip->bitmap = std::make_shared<EngineBitmap>();
    try {
        MakeRoom(workbook);
        EngineBitmap read;  // the sheet may be drawn while a task decodes
        if (!read.setSourceBuffer(blip->loadData())) return nullptr;
        if (shown) DecodeFor(read, *shown, blip->size);
        *blip->bitmap = std::move(read);
    } catch (const EngineError& error) {
        // A lack of memory costs just this picture, and the gap is noted; other errors go on to
        // the caller.
        if (error.code() != kErrorOutOfMemory) throw;
        NoteCaughtError("no room for a picture");
        WorkBudget::noteGap();
        return nullptr;
    }
    return blip->bitmap.get();
}

bool isBitmapReady(const xlsWorkbook& workbook, int32_t pictureIndex, std::optional<PixelSize> shown) {
    const xlsBlip* blip = workbook.getBlip(pictureIndex);
    return !blip || IsReady(*blip, shown);
}

bool releaseBitmaps(const xlsWorkbook& workbook) {
    bool hasReleased = false;
    for (int32_t index = 0; index < workbook.getBlipCount(); ++index) {
        const xlsBlip& blip = *workbook.getBlip(index);
        if (!TakesMemory(blip)) continue;
        blip.bitmap->clear();
        hasReleased = true;
    }
    return hasReleased;
}

int32_t mapBlip(xlsEditContext& context, int32_t pictureIndex) {
    if (!context.needsMapping()) return pictureIndex;
    xlsBlip* blip = context.source().workbook().getBlip(pictureIndex);
    if (!blip) return -1;
    // The loaded data stays with the source blip, so that mapping it again need not load it.
    if (!blip->data) blip->data = blip->loadData();
    if (!blip->data) return -1;
    xlsWorkbook& target = context.target().workbook();
    for (int32_t index = 0; index < target.getBlipCount(); ++index) {
        if (target.getBlip(index)->data == blip->data) return index;
    }
    return target.addBlip({.kind = blip->kind, .data = blip->data});
}

}  // namespace kx::sheet
