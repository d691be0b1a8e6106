// Any bytes as a picture of one format: read for its size, decoded whole, and shrunk with display attributes.
#pragma once

#include <initializer_list>

#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/image_decoder.h"
#include "tests/fuzz/fuzz_run.h"

namespace kx {

inline int FuzzPicture(ImageFormat format, const uint8_t* data, size_t size) {
    return FuzzRun(
        [&] {
            ImageAttributes attributes;
            attributes.transparentColor = 0xFF;
            attributes.backgroundColor = 0xFFFFFF;
            const DecodeOptions whole, shrunk{.width = 10, .height = 8, .attributes = &attributes};
            const ImageDecoder& decoder = *FindImageDecoder(format);
            CMemStream stream(std::span(data, size));
            decoder.readInfo(stream);
            for (const DecodeOptions& options : {whole, shrunk}) {
                PictureBuilder picture(options);
                decoder.decode(stream, picture);
            }
        },
        1 << 20);
}

}  // namespace kx
