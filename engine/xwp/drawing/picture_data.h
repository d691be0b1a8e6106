// A picture of a document: its encoded bytes, which never change, and the pixels last decoded from them.
#pragma once

#include <memory>
#include <string>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

class CPictureData {
public:
    CPictureData() = default;
    explicit CPictureData(SharedBytes encoded) { setEncodedData(std::move(encoded)); }

    // The format is detected from the bytes unless it is given. False without bytes.
    bool setEncodedData(SharedBytes encoded, ImageFormat knownFormat = kFormatUnknown);
    // Empty when there are none, or their source cannot be read.
    SharedBytes getEncodedData();
    size_t getDataSize() { return getEncodedData().size(); }
    ImageFormat getFormat();
    // False when the bytes are no picture.
    bool getImageInfo(ImageInfo& info);

    // Byte for byte.
    bool isSameImage(CPictureData& other);

    // Its source is the bytes, or a PictureSource that reads them when they are first needed.
    EngineBitmap bitmap;
    std::string partName;  // its part in a package; empty until it is written or read

private:
    ImageFormat m_format = kFormatUnknown;
};

// Documents show the pixels as they are stored, so a photo that the camera only marks as turned is stored
// anew. `info` becomes that of the upright photo.
SharedBytes TurnPhotoUpright(const SharedBytes& encoded, ImageInfo& info);

// Null for a file that cannot be read or is no picture. One that is at least twice as large as the screen is
// kept at the screen's size.
std::unique_ptr<CPictureData> LoadPictureFile(const std::string& path);

}  // namespace kx
