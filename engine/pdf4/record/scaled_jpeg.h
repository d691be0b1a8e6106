// JPEG images, decoded without the core, which loses the last rows of those without an end marker, and all of
// a progressive one. The library scales them while it decodes if the page shows them much smaller than they
// are: this takes a fraction of the time, and matters on a page full of photos.
#pragma once

#include <memory>

#include "engine/image/codec/jpeg_reader.h"
#include "engine/pdf4/record/image_decoder.h"

namespace kx::pdf {

class ScaledJpeg {
public:
    // Null for an image that must be decoded by the core.
    static std::unique_ptr<ScaledJpeg> open(const ImageSamples& image, int32_t reduction);
    ~ScaledJpeg();

    PixelSize size() const;
    // What is left of the reduction.
    int32_t reduction() const { return m_scale.reduction; }
    // One byte for each component. Null where the data end.
    uint8_t* nextRow();

private:
    struct Scale {
        int32_t eighths = JpegReader::kEighths;
        int32_t reduction = 1;
    };
    class Data;

    ScaledJpeg(::Stream& data, const Scale& scale);
    static Scale scaleFor(int32_t reduction);

    Scale m_scale;
    std::unique_ptr<Data> m_data;
    JpegReader m_reader;
};

}  // namespace kx::pdf
