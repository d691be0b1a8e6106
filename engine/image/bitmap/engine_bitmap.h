// The bitmap class of the engine, for pages, thumbnails, decoded pictures and painting surfaces.
//
// A bitmap has up to three parts: pixels, a mask of the same size with the opacity of each pixel, and the
// encoded source from which it can be decoded again.
//
// Pixels and mask are either owned or borrowed (pixel_block.h). Borrowed pixels can be drawn on, but not
// resized. A locked bitmap shares the block of a stored picture, which fills, effects, crops and masks do not
// change.
//
// Operations return false if they did nothing, because there are no pixels, the bitmap is locked, or memory
// is short; status() has the reason. Rectangles are given by size, or exclude their right and bottom edges.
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

// The status of the last operation. Codecs use further values.
enum BitmapStatus : uint32_t {
    kBitmapOk = 0,
    kBitmapInvalidInput = 2,
    kBitmapNoMemory = 3,
};

class EngineBitmap {
public:
    EngineBitmap() = default;
    // Pixels on the platform's heap can only be allocated by `create`: such a bitmap cannot share blocks with
    // others.
    explicit EngineBitmap(PixelHeap heap) : m_heap(heap) {}
    EngineBitmap(EngineBitmap&& other) noexcept = default;
    EngineBitmap& operator=(EngineBitmap&& other) noexcept = default;

    // ---- Properties, which are 0 if there are no pixels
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

    // ---- Allocating pixels. They are zero, a mask is opaque; the source is kept.
    bool create(int32_t width, int32_t height, int32_t bitCount = 16);
    bool createWithMask(int32_t width, int32_t height, int32_t bitCount = 16);
    // With the depth of the surface, and its size where -1 is passed.
    bool createCompatible(const EngineBitmap& surface, int32_t width = -1, int32_t height = -1);
    // From packed rows.
    bool createFromBits(int32_t width, int32_t height, const uint8_t* bits, int32_t bitCount = 16);

    // ---- Sharing, moving and copying pixels
    // Replaces the pixels and removes the mask. Null removes both.
    void setPixels(PixelBlockPtr block, Ownership ownership = Ownership::owned, bool locked = false);
    void setMask(PixelBlockPtr mask, Ownership ownership = Ownership::owned);
    // The same for callers that may pass the bitmap's own block: then it stays owned, with its mask. Returns
    // false for null and for a bitmap on the platform's heap.
    bool attachPixels(PixelBlockPtr block, Ownership ownership = Ownership::owned, bool locked = false);
    // Borrows pixels in packed rows, which must outlive the bitmap.
    bool attachHeader(uint8_t* pixels, int32_t width, int32_t height, int32_t bitCount = 16);
    // Moves the pixels of the other bitmap here, with their ownership.
    bool takePixels(EngineBitmap& other);
    // Borrows the pixels and mask of the other bitmap.
    bool borrowFrom(const EngineBitmap& other);
    PixelBlockPtr detachPixels();
    void markBorrowed();
    // Copies pixels and mask, and with `withSource` the source; reuses the present block if it has the same
    // format.
    bool assignPixels(const EngineBitmap& other, bool withSource = false);
    // Moves pixels, mask and, with `withSource`, the source; with `keepOther` the other bitmap still borrows
    // them.
    bool assign(EngineBitmap& other, bool withSource = false, bool keepOther = false);
    // A scaled copy; null on failure.
    std::unique_ptr<EngineBitmap> clone(int32_t width, int32_t height) const;
    void releasePixels();
    // Releases the source as well.
    void clear();

    // ---- Size and colour
    // Temporarily reduces the size without moving the rows; (-1, -1) restores the full size. Returns false if
    // the size does not fit the block.
    bool setVisibleSize(int32_t width, int32_t height);
    bool resize(int32_t width, int32_t height);
    void fill(uint32_t color, uint8_t alpha = 255);

    // ---- The encoded source
    const ImageSource& source() const { return m_source; }
    // Sets the source and releases the pixels. Returns false if there are no bytes.
    bool setSourceBuffer(SharedBytes data, int32_t transparentColor = -1, bool keepPicture = false,
                         bool lock = false);
    void setSourceStream(PictureSource* picture);  // which must live longer
    void setSourceStream(std::shared_ptr<PictureSource> picture);
    void setSourceRecord(const ImageSource& source);
    // Stores the packed pixels as the source.
    bool keepPixelsAsSource(bool releasePixels, int32_t transparentColor = -1);
    void resetSource(bool keepPicture = false);
    bool hasSource() const { return static_cast<bool>(m_source); }
    bool hasSourceData() const { return static_cast<bool>(m_source.data); }
    size_t getSourceSize() const { return m_source.data.size(); }
    PictureSource* getSourcePicture() const { return m_source.picture.get(); }
    // With `load`, gets the bytes from the picture object if they are not there yet, and stores them.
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
    // Rotates by 90, 180 or 270 degrees clockwise. A scratch bitmap avoids an allocation.
    bool rotateInPlace(int32_t angle, EngineBitmap* scratch = nullptr);
    // Returns a copy rotated by any angle in degrees, with transparent corners in its mask. Null on failure.
    std::unique_ptr<EngineBitmap> rotatedCopy(int32_t angle) const;

    // ---- Picture effects (image_attributes.cpp)
    bool applyAttributes(const ImageAttributes& attributes, bool skipCrop = false);
    // The arguments are fractions of the size; negative ones add a transparent border.
    bool crop(double left, double right, double top, double bottom);
    // Creates a mask that has `value` where the picture has the colour, and is opaque elsewhere.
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
    // Decode encoded pictures into this bitmap and apply the attributes of the options. They return false if
    // there are no pixels afterwards, except for a metafile that was drawn directly onto a page.
    bool loadFile(const std::string& path, const DecodeOptions& options);
    bool decodeMemory(std::span<const uint8_t> data, const DecodeOptions& options);
    // Decodes the whole stream from its start; its position afterwards is undefined. Yields to other tasks,
    // unless the options forbid it. `formatByName` is used if the format cannot be detected from the bytes.
    bool decodeStream(CStream& stream, const DecodeOptions& options, ImageFormat formatByName = {});
    // The same at a size that fits the screen and the memory; retries with smaller sizes if memory is short.
    bool decodeCompoundStream(CStream& stream, const DecodeOptions& options);
    // Decodes the bitmap's own source, into `target` if given.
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
