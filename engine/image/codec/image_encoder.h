// The interface of the picture encoders: a function that writes the whole file.
//
//     void EncodeXyz(CStream& target, const PictureToSave& picture)
//
// It throws the errors of the stream, and EngineError for a picture that the format does not support.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/image_detect.h"

namespace kx {

class CStream;

struct PictureToSave {
    const PixelBlock& pixels;
    const PixelBlock* mask = nullptr;  // ignored by formats without opacity
    int32_t transparentColor = -1;     // as in ImageInfo, for palettes
    int32_t quality = 80;              // of a JPEG, up to 100
    bool mayPause = false;             // other tasks run while a JPEG is encoded
};

// Reads the rows of a picture of any depth as colours; `reserved` is the opacity.
class SavedRows {
public:
    explicit SavedRows(const PictureToSave& picture);
    const PaletteColor* row(int32_t y);

private:
    const PictureToSave& m_picture;
    std::vector<uint8_t> m_indexes;
    std::vector<PaletteColor> m_colors;
};

using ImageEncoder = void (*)(CStream& target, const PictureToSave& picture);
// JPEG, PNG, BMP and packed DIB; null for others.
ImageEncoder FindImageEncoder(int32_t format);

}  // namespace kx
