/*
 * Keeps one decoded copy of a picture so that later loads can copy its pixels, and replaces it
 * only once a new copy is complete.
 */
#include "engine/image/bitmap/picture_source.h"

#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

PictureSource::PictureSource() = default;
// Defined here because destroying the cached bitmap needs the full EngineBitmap type, which the
// header only declares.
PictureSource::~PictureSource() = default;
void PictureSource::releaseCache() { m_cachedBitmap.reset(); }

bool PictureSource::copyCachedTo(EngineBitmap& target) const {
    return m_cachedBitmap && target.assignPixels(*m_cachedBitmap);
}

void PictureSource::storeCached(const EngineBitmap& picture) {
    // A picture above the heap limit is not cached, and an earlier copy stays.
    if (!picture.hasPixels() || picture.getDibSize() > EngineHeapLimit()) return;
    auto copy = std::make_unique<EngineBitmap>();
    if (copy->assignPixels(picture)) m_cachedBitmap = std::move(copy);
}

}  // namespace kx
