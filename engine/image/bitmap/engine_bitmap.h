// The engine's one image object: pages, thumbnails, decoded pictures and the surfaces that are painted on.
//
// A bitmap holds up to three things: pixels, a mask of the same size with each pixel's opacity, and the
// source that the picture can be decoded from again. Any of them may be missing.
//
// Pixels and mask are either owned or borrowed (pixel_block.h). Borrowed pixels can be drawn on, but not
// resized. A locked bitmap shows a picture's own block as it was stored: fills, effects, crops and masks
// leave it alone.
//
// Operations answer false when they did nothing: no pixels, not allowed, or no memory, which status() tells.
// Rectangles here are given by size, or end before their right and bottom.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx {

class BitmapSnapshot;
class CStream;
enum ImageFormat : int32_t;
struct DecodeOptions;
struct ImageAttributes;
struct ImageInfo;

// How the last operation went. Codecs report further values.
enum BitmapStatus : uint32_t {
    kBitmapOk = 0,
    kBitmapInvalidInput = 2,
    kBitmapNoMemory = 3,
};

class EngineBitmap {
public:
    EngineBitmap() = default;
    // Pixels on the platform's heap can only be made by create: such a bitmap takes and gives no blocks.
    explicit EngineBitmap(PixelHeap heap) : m_heap(heap) {}
    EngineBitmap(EngineBitmap&& other) noexcept = default;
    EngineBitmap& operator=(EngineBitmap&& other) noexcept = default;

    // ---- Looking at it. Without pixels everything is 0.
    bool hasPixels() const { return m_pixels != nullptr; }
    PixelSize getSize() const { return m_pixels ? m_pixels->size() : PixelSize{}; }
    int32_t width() const { return getSize().width; }
    int32_t height() const { return getSize().height; }
    int32_t getBitCount() const { return m_pixels ? m_pixels->bitCount : 0; }
    uint8_t* getBits() const { return m_pixels ? m_pixels->pixels : nullptr; }
    size_t getImageSize() const { return m_pixels ? GetDibImageSize(*m_pixels) : 0; }
    ptrdiff_t getRowStride() const { return m_pixels ? m_pixels->stride : 0; }
    // With header and palette.
    size_t getDibSize() const { return m_pixels ? GetDibTotalSize(*m_pixels) : 0; }
    const PixelBlockPtr& pixels() const { return m_pixels; }
    const PixelBlockPtr& mask() const { return m_mask; }
    bool isBorrowed() const { return m_pixels && m_pixelsOwnership == Ownership::borrowed; }
    bool isLocked() const { return m_locked; }
    uint32_t status() const { return m_status; }
    void setResolution(int32_t xPelsPerMeter, int32_t yPelsPerMeter);

    // ---- New pixels. They are zero, a mask is opaque; the source stays.
    bool create(int32_t width, int32_t height, int32_t bitCount = 16);
    bool createWithMask(int32_t width, int32_t height, int32_t bitCount = 16);
    // As deep as the surface, and as large where -1 is given.
    bool createCompatible(const EngineBitmap& surface, int32_t width = -1, int32_t height = -1);
    // From packed rows.
    bool createFromBits(int32_t width, int32_t height, const uint8_t* bits, int32_t bitCount = 16);

    // ---- Sharing, moving and copying pixels
    // Replaces the pixels and drops the mask. Null only drops them.
    void setPixels(PixelBlockPtr block, Ownership ownership = Ownership::owned, bool locked = false);
    void setMask(PixelBlockPtr mask, Ownership ownership = Ownership::owned);
    // The same for callers that may hold the bitmap's own block: that one stays owned, with its mask. False
    // for null and for a bitmap on the platform's heap.
    bool attachPixels(PixelBlockPtr block, Ownership ownership = Ownership::owned, bool locked = false);
    // Shows pixels that the caller keeps alive, in packed rows.
    bool attachHeader(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount = 16);
    // Takes the other's pixels away, with their ownership.
    bool takePixels(EngineBitmap& other);
    // Shows the other's pixels and mask too.
    bool borrowFrom(const EngineBitmap& other);
    PixelBlockPtr detachPixels();
    void markBorrowed();
    // Copies pixels and mask, and the source when asked; into the present block when it has the same form.
    bool assignPixels(const EngineBitmap& other, bool withSource);
    // Takes pixels, mask and, when asked, the source; the other keeps showing them only with keepOther.
    bool assign(EngineBitmap& other, bool withSource, bool keepOther);
    // A scaled copy; null on failure.
    std::unique_ptr<EngineBitmap> clone(int32_t width, int32_t height) const;
    void releasePixels();
    // Releases the source as well.
    void clear();

    // ---- Size and colour
    // Lets the block show a smaller picture without moving its rows; (-1, -1) restores the full size. False
    // when the size does not fit the block.
    bool setVisibleSize(int32_t width, int32_t height);
    bool resize(int32_t width, int32_t height);
    void fill(uint32_t color, uint8_t alpha = 255);

    // ---- The encoded source
    const ImageSource& source() const { return m_source; }
    // Releases the pixels. False for no bytes.
    bool setSourceBuffer(SharedBytes data, int32_t transparentColor = -1, bool keepPicture = false,
                         bool lock = false);
    void setSourceStream(PictureSource* picture);
    void setSourceRecord(const ImageSource& source);
    // Packs the pixels and keeps them as the source.
    bool keepPixelsAsSource(bool releasePixels, int32_t transparentColor = -1);
    void resetSource(bool keepPicture = false);
    bool hasSource() const { return static_cast<bool>(m_source); }
    bool hasSourceData() const { return static_cast<bool>(m_source.data); }
    size_t getSourceSize() const { return m_source.data.size(); }
    PictureSource* getSourcePicture() const { return m_source.picture; }
    // With load, asks the picture object for its bytes when there are none yet, and keeps them.
    SharedBytes getSourceData(bool load = true);
    int32_t getSourceType() const;  // image format code, 0 without data
    bool getSourceInfo(ImageInfo& info) const;

    // ---- Compressed copies, for bitmaps that are not needed now. Null without pixels or memory.
    std::unique_ptr<BitmapSnapshot> takeSnapshot(bool withoutMask = false) const;
    bool restoreSnapshot(const BitmapSnapshot& snapshot);

    // ---- Drawing from another bitmap, through its mask (bitmap_copy.cpp). Everything is clipped.
    bool copyFrom(int32_t x, int32_t y, const EngineBitmap& source, int32_t srcX, int32_t srcY, int32_t width,
                  int32_t height);
    bool stretchFrom(int32_t x, int32_t y, int32_t width, int32_t height, const EngineBitmap& source,
                     int32_t srcX, int32_t srcY, int32_t srcWidth, int32_t srcHeight);
    // The whole source scaled into the image rectangle, of which only the part inside the clip is drawn.
    bool drawScaledFrom(const VxRect& image, const EngineBitmap& source, const VxRect& clip);
    // The same with up to two clip rectangles; either may be null, not both.
    bool maskedCopyFrom(const VxRect& image, const VxRect* clip1, const VxRect* clip2,
                        const EngineBitmap& source);
    // The same at the source's own size.
    bool copyFromClipped(int32_t x, int32_t y, const VxRect* clip1, const VxRect* clip2,
                         const EngineBitmap& source);
    bool scaledCopyTo(int32_t width, int32_t height, EngineBitmap& target) const;
    // Quarter turns: 90, 180 or 270 degrees clockwise. The scratch bitmap saves an allocation.
    bool rotateInPlace(int32_t angle, EngineBitmap* scratch = nullptr);
    // Any angle in degrees; the corners are transparent in the copy's mask. Null on failure.
    std::unique_ptr<EngineBitmap> rotatedCopy(int32_t angle) const;

    // ---- Picture effects (image_attributes.cpp)
    bool applyAttributes(const ImageAttributes& attributes, bool skipCrop = false);
    // Fractions to cut away; negative ones add a transparent border.
    bool crop(double left, double right, double top, double bottom);
    // A mask that has `value` where the picture has the colour, and is opaque elsewhere.
    PixelBlockPtr buildColorKeyMask(int32_t color, uint8_t value);
    bool setTransparentColorMask(int32_t color, uint8_t value);
    bool setTransparencyPercent(int32_t percent);
    bool replaceColor(uint32_t from, uint32_t to);
    bool invert();
    bool toBlackAndWhite();
    bool toGreyscale();
    bool washout();
    bool sepia();
    bool tintColor(uint32_t color);
    bool lightenTint(uint32_t color);
    bool tint(int32_t red, int32_t green, int32_t blue);
    bool adjustBrightnessContrast(int32_t contrast, int32_t brightness);
    bool blur(int32_t radius);
    bool mirror(bool vertical, bool horizontal);
    bool copyMaskFrom(const EngineBitmap& other);

    // ---- Decoding and encoding (image/codec/image_load.h, image_save.h)
    // Decode encoded pictures into this bitmap and apply the attributes of the options. False when there are
    // no pixels afterwards; only a metafile that was drawn straight onto a page needs none.
    bool loadFile(const std::string& path, const DecodeOptions& options);
    bool decodeMemory(std::span<const uint8_t> data, const DecodeOptions& options);
    // The whole stream, from its start, which is left anywhere. Other tasks get their turn meanwhile, unless
    // the options forbid it. The format by name counts where the bytes don't tell.
    bool decodeStream(CStream& stream, const DecodeOptions& options, ImageFormat formatByName = {});
    // The same at a size that fits the screen and the memory, which takes smaller ones when memory runs out.
    bool decodeCompoundStream(CStream& stream, const DecodeOptions& options);
    // The bitmap's own source; into target when given.
    bool decodeSource(const DecodeOptions& options, EngineBitmap* target = nullptr);
    // Format codes: 1 JPEG, 3 PNG, 4 BMP, and for buffers 12 packed DIB.
    bool saveToFile(const std::string& path, int32_t format) const;
    bool saveRegion(const std::string& path, int32_t format, const VxRect& region) const;
    HeapBlock encodeToBuffer(int32_t format) const;

private:
    template <typename Change>
    bool changeColors(Change change);
    template <typename Draw>
    bool drawFrom(const EngineBitmap& source, Draw draw);
    bool acceptsBlocks() const { return m_heap == PixelHeap::engine; }

    PixelBlockPtr m_pixels;
    PixelBlockPtr m_mask;
    ImageSource m_source;
    std::optional<PixelSize> m_fullSize;  // while the visible size is smaller
    uint32_t m_status = kBitmapOk;
    Ownership m_pixelsOwnership = Ownership::owned;
    Ownership m_maskOwnership = Ownership::owned;
    PixelHeap m_heap = PixelHeap::engine;
    bool m_locked = false;
};

}  // namespace kx
