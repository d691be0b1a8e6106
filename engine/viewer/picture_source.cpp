/*
 * Keeps at most one decoded picture, which storeCached fills, copyCachedTo reads and releaseCache
 * drops.
 */
#include "engine/viewer/picture_source.h"

#include "engine/common/heap.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

PictureSource::PictureSource() = default;
PictureSource::~PictureSource() = default;
void PictureSource::releaseCache() { m_cachedBitmap.reset(); }

bool PictureSource::copyCachedTo(EngineBitmap& target) const {
    return m_cachedBitmap && m_cachedBitmap->hasPixels() && target.assignPixels(*m_cachedBitmap, false);
}

// A picture without pixels or above the heap limit is refused, and what was cached before then
// stays.
bool PictureSource::storeCached(const EngineBitmap& picture) {
    if (!picture.hasPixels() || picture.getDibSize() > EngineHeapLimit()) return false;
    if (!m_cachedBitmap) m_cachedBitmap = std::make_unique<EngineBitmap>();
    return m_cachedBitmap->assignPixels(picture, false);
}

}  // namespace kx
