// Pictures in the streams of a binary Office file. The records of drawings hold them as they were inserted.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/picture_source.h"

namespace kx {

// Pictures lie in drawing records of these types, whose instances tell their kind ([MS-ODRAW] 2.2.23 and
// following). An odd instance has a second identifier before the picture.
constexpr uint16_t kFirstBlipRecord = 0xF018;
constexpr uint16_t kLastBlipRecord = 0xF117;
enum BlipInstance : uint16_t {
    kWmfBlip = 0x216,
    kEmfBlip = 0x3D4,
    kJpegBlip = 0x46A,
    kPictBlip = 0x542,
    kPngBlip = 0x6E0,
    kCmykJpegBlip = 0x6E2,
    kTiffBlip = 0x6E4,
    kDibBlip = 0x7A8,
};

// The encoded picture in the drawing record at `offset`. Empty for anything else, and for a damaged record.
// The stream stays where it was.
HeapBlock ReadPictureRecord(CStream& stream, size_t offset);

class CompoundStreamPicture : public PictureSource {
public:
    // Once the file is closed and its stream gone, the picture cannot be loaded any more.
    CompoundStreamPicture(std::weak_ptr<CStream> stream, size_t offset, const ImageAttributes& attributes)
        : m_stream(std::move(stream)), m_offset(offset), m_attributes(attributes) {}

    bool loadBitmap(const DecodeOptions& options, EngineBitmap& target, bool useCache) override;
    SharedBytes getData() override;
    ImageCrop getCrop() const override { return m_attributes.crop; }
    int32_t getBrightness() const override { return m_attributes.brightness; }
    int32_t getContrast() const override { return m_attributes.contrast; }

private:
    friend class CompoundStreamPictures;

    std::weak_ptr<CStream> m_stream;
    size_t m_offset;
    ImageAttributes m_attributes;
};

// The pictures that one document shows. It owns them.
class CompoundStreamPictures {
public:
    // The picture of the record at `offset`, shown in this way. The same one when it is asked for again.
    CompoundStreamPicture& obtain(const std::shared_ptr<CStream>& stream, size_t offset,
                                  const ImageAttributes& attributes);

private:
    std::vector<std::unique_ptr<CompoundStreamPicture>> m_pictures;
};

}  // namespace kx
