/*
 * Reads pictures out of drawing records in an open document stream, each time they are asked for.
 * A picture holds only a weak reference to the stream, an offset and its attributes. getData()
 * locks the stream and takes the encoded bytes from the record, and loadBitmap() hands that
 * reading and the decoding to loadThroughCache as one callback. The collection gives out one
 * object for each combination of stream, offset and attributes.
 */
#include "engine/office/storage/compound_stream_picture.h"

#include "engine/common/errors.h"
#include "engine/common/task/task.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"

namespace kx {

namespace {

constexpr size_t kIdentifierSize = 16;

// What is between the identifiers and the picture: a tag, or the sizes and the packing of a metafile.
size_t PrefixSize(uint16_t instance) {
    constexpr size_t kTagSize = 1, kMetafileHeaderSize = 34;
    // The lowest bit only tells of a second identifier, so it is cleared before the comparison:
    // 0x46B counts as 0x46A.
    switch (instance & ~1) {
        case kJpegBlip:
        case kPngBlip:
        case kCmykJpegBlip:
        case kTiffBlip:
        case kDibBlip:
            return kTagSize;
        case kWmfBlip:
        case kEmfBlip:
        case kPictBlip:
            return kMetafileHeaderSize;
        default:
            return 0;
    }
}

// Puts a stream back to where it was.
class KeepPosition {
public:
    explicit KeepPosition(CStream& stream) : m_stream(stream), m_position(stream.tell()) {}
    ~KeepPosition() { m_stream.seek(m_position); }

private:
    CStream& m_stream;
    size_t m_position;
};

}  // namespace

HeapBlock ReadPictureRecord(CStream& stream, size_t offset) {
    // No other task may move the stream meanwhile.
    NoYield noYield;
    // Restores the position on every way out, also when damage is met halfway.
    KeepPosition keepPosition(stream);
    try {
        uint16_t versionAndInstance, type;
        uint32_t length;
        stream.seek(offset);
        stream >> versionAndInstance >> type >> length;
        if (type < kFirstBlipRecord || type > kLastBlipRecord || length > stream.left()) return {};

        // The lower four bits are the version. 0x46A0 gives instance 0x46A with 16 + 1 bytes
        // before the picture, 0x46B0 gives 0x46B with 32 + 1.
        const uint16_t instance = versionAndInstance >> 4;
        const size_t before = kIdentifierSize * (instance & 1 ? 2 : 1) + PrefixSize(instance);
        // Without this the subtraction below could wrap around.
        if (length <= before) return {};
        stream.skip(static_cast<ptrdiff_t>(before));
        return stream.readBlock(length - before);
    } catch (const DamagedData&) {
        return {};
    }
}

SharedBytes CompoundStreamPicture::getData() {
    auto stream = m_stream.lock();
    if (!stream) return {};
    HeapBlock data = ReadPictureRecord(*stream, m_offset);
    return data ? SharedBytes(std::move(data)) : SharedBytes();
}

bool CompoundStreamPicture::loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) {
    return loadThroughCache(target, useCache, [&] {
        const SharedBytes data = getData();
        DecodeOptions own = options;
        // Points into this picture, not into a copy, so it is valid only as long as the picture
        // lives.
        own.attributes = &m_attributes;
        return data && target.decodeMemory(data.span(), own);
    });
}

CompoundStreamPicture& CompoundStreamPictures::obtain(const std::shared_ptr<CStream>& stream, size_t offset,
                                                      const ImageAttributes& attributes) {
    for (const auto& picture : m_pictures)
        if (picture->m_stream.lock() == stream && picture->m_offset == offset &&
            picture->m_attributes == attributes)
            return *picture;
    // Each picture is allocated on its own, so references given out earlier stay valid when the
    // vector grows.
    return *m_pictures.emplace_back(std::make_unique<CompoundStreamPicture>(stream, offset, attributes));
}

}  // namespace kx
