/*
 * Manages a bitmap's pixel block, mask and encoded source, and records for each block whether it
 * is owned or borrowed. Blocks pass between bitmaps either by sharing the pointer, with the flags
 * telling the owner from the borrower, or as duplicates. Replacing pixels starts with
 * releasePixels, which also resets ownership, full size, status and lock, so new values for these
 * must be set after it. The source is separate and survives that release.
 */
#include "engine/image/bitmap/engine_bitmap.h"

#include <cstring>

#include "engine/image/bitmap/bitmap_snapshot.h"
#include "engine/image/bitmap/picture_source.h"

namespace kx {

namespace {

bool HaveSameForm(const PixelBlock& a, const PixelBlock& b) {
    return a.bitCount == b.bitCount && a.size() == b.size();
}

// The format is copied along with the rows, so that values outside the compared depth and size
// follow the source too.
void CopyInPlace(PixelBlock& target, const PixelBlock& source) {
    static_cast<PixelFormat&>(target) = source;
    DibCopyRows(target, source);
}

}  // namespace

void EngineBitmap::setResolution(int32_t xPelsPerMeter, int32_t yPelsPerMeter) {
    if (!m_pixels) return;
    m_pixels->xPelsPerMeter = xPelsPerMeter;
    m_pixels->yPelsPerMeter = yPelsPerMeter;
}

// ---- New pixels

bool EngineBitmap::create(int32_t width, int32_t height, int32_t bitCount) {
    // Sets the status back to kBitmapOk, so the result below reflects this allocation alone.
    releasePixels();
    m_pixels = DibCreate(width, height, bitCount, m_heap, DeepPixels::reduced);
    if (!m_pixels) m_status = kBitmapNoMemory;
    return m_status == kBitmapOk;
}

bool EngineBitmap::createWithMask(int32_t width, int32_t height, int32_t bitCount) {
    if (!create(width, height, bitCount)) return false;
    m_mask = DibCreateMask(width, height, MaskFill::opaque);
    if (!m_mask) m_status = kBitmapNoMemory;
    return m_status == kBitmapOk;
}

bool EngineBitmap::createCompatible(const EngineBitmap& surface, int32_t width, int32_t height) {
    if (!surface.hasPixels()) return false;
    // The arguments are read before create releases anything, so `surface` may be this bitmap.
    return create(width == -1 ? surface.width() : width, height == -1 ? surface.height() : height,
                  surface.getBitCount());
}

bool EngineBitmap::createFromBits(int32_t width, int32_t height, const uint8_t* bits, int32_t bitCount) {
    if (!bits || !create(width, height, bitCount)) return false;
    // `bits` must hold getImageSize() bytes, counted for the block just created.
    std::memcpy(m_pixels->pixels, bits, getImageSize());
    return true;
}

// ---- Sharing, moving and copying pixels

void EngineBitmap::setPixels(PixelBlockPtr block, Ownership ownership, bool locked) {
    // `block` holds its own reference, so it survives this release even if it is the present
    // block.
    releasePixels();
    m_pixels = std::move(block);
    m_pixelsOwnership = ownership;
    m_locked = locked;
}

void EngineBitmap::setMask(PixelBlockPtr mask, Ownership ownership) {
    m_mask = std::move(mask);
    m_maskOwnership = ownership;
}

bool EngineBitmap::attachPixels(PixelBlockPtr block, Ownership ownership, bool locked) {
    if (!block || !acceptsBlocks()) return false;
    // For the bitmap's own owned block only the lock changes; `ownership` is ignored, since going
    // through setPixels would drop the mask.
    if (block == m_pixels && !isBorrowed()) {
        m_locked = locked;
    } else {
        setPixels(std::move(block), ownership, locked);
    }
    return true;
}

bool EngineBitmap::attachHeader(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount) {
    return attachPixels(DibOverPixels(pixels, width, height, bitCount), Ownership::borrowed);
}

bool EngineBitmap::takePixels(EngineBitmap& other) {
    // All reasons for refusal are tested before the move, because a refusal by attachPixels
    // afterwards would lose the other bitmap's pixels.
    if (!acceptsBlocks() || !other.m_pixels || &other == this) return false;
    return attachPixels(std::move(other.m_pixels), other.m_pixelsOwnership);
}

bool EngineBitmap::borrowFrom(const EngineBitmap& other) {
    if (!acceptsBlocks() || !other.m_pixels || &other == this) return false;
    setPixels(other.m_pixels, Ownership::borrowed, other.m_locked);
    setMask(other.m_mask, Ownership::borrowed);
    return true;
}

PixelBlockPtr EngineBitmap::detachPixels() {
    if (!acceptsBlocks()) return nullptr;
    // The pointer is taken out first, as releasePixels would drop it. The mask is not handed over
    // but released.
    PixelBlockPtr block = std::move(m_pixels);
    releasePixels();
    return block;
}

void EngineBitmap::markBorrowed() {
    if (!acceptsBlocks()) return;
    m_pixelsOwnership = Ownership::borrowed;
    m_maskOwnership = Ownership::borrowed;
}

bool EngineBitmap::assignPixels(const EngineBitmap& other, bool withSource) {
    if (&other == this) return true;
    // A bitmap without pixels can be copied only if its source comes along.
    if (!other.m_pixels && !(withSource && other.hasSource())) return false;

    // Writing into the present block saves an allocation, and others who share that block see the
    // new pixels.
    if (m_pixels && other.m_pixels && HaveSameForm(*m_pixels, *other.m_pixels)) {
        CopyInPlace(*m_pixels, *other.m_pixels);
        if (m_mask && other.m_mask && HaveSameForm(*m_mask, *other.m_mask)) {
            CopyInPlace(*m_mask, *other.m_mask);
        } else {
            setMask(other.m_mask ? DibDuplicate(*other.m_mask) : nullptr);
        }
    } else {
        releasePixels();
        if (other.m_pixels) m_pixels = DibDuplicate(*other.m_pixels, m_heap);
        if (other.m_mask) m_mask = DibDuplicate(*other.m_mask);
    }
    // Each part must be present on both sides or on neither. If the mask's duplicate fails, the
    // pixels are dropped as well, so no picture is left without its opacity.
    if (!m_pixels != !other.m_pixels || !m_mask != !other.m_mask) {
        releasePixels();
        m_status = kBitmapNoMemory;
        return false;
    }
    if (withSource && other.hasSource()) m_source = other.m_source;
    if (other.m_locked) m_locked = true;
    return true;
}

bool EngineBitmap::assign(EngineBitmap& other, bool withSource, bool keepOther) {
    if (!acceptsBlocks()) return false;
    if (&other == this) return true;

    releasePixels();
    // Read now, because releasing the other bitmap below clears its lock.
    bool locked = other.m_locked;
    // Borrowed pixels belong to someone else and can't be passed on as owned, so they are
    // duplicated.
    if (other.isBorrowed()) {
        if (!assignPixels(other)) return false;
    } else {
        m_pixels = other.m_pixels;
        // The mask has its own ownership: owned pixels may come with a borrowed mask, which needs
        // a duplicate for the same reason.
        if (other.m_mask && other.m_maskOwnership == Ownership::borrowed) {
            m_mask = DibDuplicate(*other.m_mask);
        } else {
            m_mask = other.m_mask;
            other.m_maskOwnership = Ownership::borrowed;
        }
        // The block now has its owner here, so the other bitmap becomes a borrower, until the
        // release below or for as long as it is kept.
        other.m_pixelsOwnership = Ownership::borrowed;
        if (!keepOther) other.releasePixels();
    }
    if (withSource && other.hasSource()) {
        m_source = other.m_source;
        if (!keepOther) other.m_source = {};
    }
    // A lock is taken over only if there are pixels or a source for it to apply to.
    m_locked = locked && (m_pixels || hasSource());
    return true;
}

std::unique_ptr<EngineBitmap> EngineBitmap::clone(int32_t width, int32_t height) const {
    auto copy = std::make_unique<EngineBitmap>();
    return scaledCopyTo(width, height, *copy) ? std::move(copy) : nullptr;
}

void EngineBitmap::releasePixels() {
    m_pixels = nullptr;
    m_mask = nullptr;
    m_pixelsOwnership = Ownership::owned;
    m_maskOwnership = Ownership::owned;
    m_fullSize.reset();
    m_status = kBitmapOk;
    m_locked = false;
}

void EngineBitmap::clear() {
    releasePixels();
    m_source = {};
}

// ---- Size and colour

bool EngineBitmap::setVisibleSize(int32_t width, int32_t height) {
    // The size is changed in the block itself, which a borrowed or locked bitmap shares with
    // others.
    if (!m_pixels || isBorrowed() || m_locked) return false;
    if (width == -1 && height == -1) {
        if (!m_fullSize) return true;
        width = m_fullSize->width;
        height = m_fullSize->height;
    }
    // A size below 1 gives stride 0, which also keeps the next line from dividing by zero.
    size_t stride = width < 1 || height < 1 ? 0 : GetDibRowStride(width, m_pixels->bitCount);
    // Dividing avoids an overflow of stride times height. With a capacity of 4000 and a height of
    // 30 the limit is 133: a stride of 132 needs 3960 bytes and fits, one of 136 needs 4080 and is
    // refused.
    if (stride == 0 || stride > m_pixels->capacity / height) return false;

    // Keeps the first size through repeated reductions: from 800x600 to 400x300 to 200x100 it
    // stays 800x600, and it is cleared once that size is set again.
    PixelSize full = m_fullSize.value_or(m_pixels->size());
    m_pixels->width = width;
    m_pixels->height = height;
    m_pixels->stride = static_cast<ptrdiff_t>(stride);
    m_fullSize = m_pixels->size() == full ? std::nullopt : std::optional(full);
    return true;
}

void EngineBitmap::fill(uint32_t color, uint8_t alpha) {
    if (!m_pixels || m_locked) return;
    // These two colours have the same value in their red, green and blue bytes, so one memset can
    // write them. A colour like 0x0000FF needs DibFill.
    if (m_pixels->bitCount > 16 && alpha == 255 && (color == 0 || color == 0xFFFFFF)) {
        std::memset(m_pixels->pixels, color == 0 ? 0 : 0xFF, getImageSize());
    } else {
        DibFill(*m_pixels, color, alpha);
    }
}

// ---- The encoded source

bool EngineBitmap::setSourceBuffer(SharedBytes data, int32_t transparentColor, bool keepPicture, bool lock) {
    if (!data) return false;
    releasePixels();
    // The new record is built before it is assigned, so the old picture can still be read here.
    m_source = {std::move(data), transparentColor, keepPicture ? m_source.picture : nullptr};
    m_locked = lock;
    return true;
}

void EngineBitmap::setSourceStream(PictureSource* picture) {
    // A shared pointer made from an empty owner never deletes the picture, so the caller keeps its
    // lifetime. It still tests as null for a null picture, which the other overload then ignores.
    setSourceStream(std::shared_ptr<PictureSource>(std::shared_ptr<void>(), picture));
}

void EngineBitmap::setSourceStream(std::shared_ptr<PictureSource> picture) {
    if (!picture) return;
    releasePixels();
    // Old bytes are dropped, so getSourceData will fetch them from the new picture.
    m_source = {{}, -1, std::move(picture)};
}

void EngineBitmap::setSourceRecord(const ImageSource& source) {
    releasePixels();
    m_source = source;
}

bool EngineBitmap::keepPixelsAsSource(bool release, int32_t transparentColor) {
    if (!m_pixels) return false;
    // Packing comes first: if it fails, the old source and the pixels are unchanged.
    HeapBlock packed = PackDib(*m_pixels);
    if (!packed) return false;
    m_source = {SharedBytes(std::move(packed)), transparentColor, nullptr};
    if (release) releasePixels();
    return true;
}

void EngineBitmap::resetSource(bool keepPicture) {
    m_source = {{}, -1, keepPicture ? m_source.picture : nullptr};
}

SharedBytes EngineBitmap::getSourceData(bool load) {
    // The bytes are fetched once and then kept. If the picture gives none, the next call asks it
    // again.
    if (!m_source.data && m_source.picture && load) {
        m_source.data = m_source.picture->getData();
        m_source.transparentColor = -1;
    }
    return m_source.data;
}

// ---- Snapshots

std::unique_ptr<BitmapSnapshot> EngineBitmap::takeSnapshot(bool withoutMask) const {
    return m_pixels ? BitmapSnapshot::of(*m_pixels, withoutMask ? nullptr : m_mask.get()) : nullptr;
}

bool EngineBitmap::restoreSnapshot(const BitmapSnapshot& snapshot) {
    if (!acceptsBlocks()) return false;
    // Releasing first frees memory for unpacking, at the price that a failure leaves the bitmap
    // without pixels.
    releasePixels();
    PixelBlockPtr pixels = snapshot.restorePixels();
    PixelBlockPtr mask = snapshot.restoreMask();
    // Both blocks are checked before either is stored, so a missing mask can't make the picture
    // opaque.
    if (!pixels || (snapshot.hasMask() && !mask)) return false;
    m_pixels = std::move(pixels);
    m_mask = std::move(mask);
    return true;
}

}  // namespace kx
