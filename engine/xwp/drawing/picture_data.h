// A picture of a document: its encoded bytes, which never change, and the pixels last decoded from them.
//
// A document may have more pictures than memory. So their bytes are read when they are needed. They stay in
// memory as long as there is room: then those give way that were not read for the longest time.
#pragma once

#include <memory>
#include <string>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/bitmap/stored_bytes.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

class CPictureData {
public:
    CPictureData() = default;
    // The format is detected from the bytes unless it is given.
    explicit CPictureData(StoredBytes encoded, ImageFormat knownFormat = kFormatUnknown);
    // With the bytes, or the drawing, of a source that must live longer.
    explicit CPictureData(PictureSource& source) { bitmap.setSourceStream(&source); }
    ~CPictureData();
    CPictureData(const CPictureData&) = delete;
    CPictureData& operator=(const CPictureData&) = delete;

    // Empty when there are none, or their source cannot be read.
    SharedBytes getEncodedData();
    // The same as the source of another bitmap, which does not need this picture.
    ImageSource getEncodedSource();
    size_t getDataSize() { return getEncodedData().size(); }
    ImageFormat getFormat();
    // False when the bytes are no picture.
    bool getImageInfo(ImageInfo& info);

    // Byte for byte.
    bool isSameImage(CPictureData& other);

    // Its source is a PictureSource, or the bytes if these are few.
    EngineBitmap bitmap;
    std::string partName;  // its part in a package; empty until it is written or read

private:
    ImageFormat m_format = kFormatUnknown;
};

// Documents show the pixels as they are stored, so a photo that the camera only marks as turned is stored
// anew, and `info` becomes that of the upright photo. Empty when memory is short.
SharedBytes TurnPhotoUpright(const SharedBytes& encoded, ImageInfo& info);

// Null for a file that is no picture, or for which there is no room. One that is at least twice as large as
// the screen is kept at the screen's size.
std::unique_ptr<CPictureData> LoadPictureFile(const std::string& path);

}  // namespace kx
