#include "engine/viewer/picture_source.h"

#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

PictureSource::PictureSource() = default;
PictureSource::~PictureSource() = default;
void PictureSource::releaseCache() { m_cachedBitmap.reset(); }

}  // namespace kx
