// Any bytes as a picture of one format: read for its size, decoded whole, and shrunk with display attributes.
#pragma once

#include <initializer_list>

#include "engine/common/errors.h"
#include "engine/common/memory/heap.h"
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/image_attributes.h"
#include "engine/image/codec/image_decoder.h"

namespace kx {

inline int FuzzPicture(ImageFormat format, const uint8_t* data, size_t size) {
    SetEngineHeapLimit(1 << 20);
    ImageAttributes attributes;
    attributes.transparentColor = 0xFF;
    attributes.backgroundColor = 0xFFFFFF;
    const DecodeOptions whole, shrunk{.width = 10, .height = 8, .attributes = &attributes};
    const ImageDecoder& decoder = *FindImageDecoder(format);
    CMemStream stream(std::span(data, size));
    try {
        decoder.readInfo(stream);
        for (const DecodeOptions& options : {whole, shrunk}) {
            PictureBuilder picture(options);
            decoder.decode(stream, picture);
        }
    } catch (const EngineError&) {
    }
    return 0;
}

}  // namespace kx
