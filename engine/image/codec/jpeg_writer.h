// Writes a JPEG file row by row, so that a picture need not be in the memory as a whole.
#pragma once

#include <memory>

#include "engine/common/geometry.h"
#include "engine/image/codec/image_encoder.h"
#include "engine/image/codec/jpeg_errors.h"

namespace kx {

class CStream;

class JpegWriter {
public:
    // `picture` has the quality and the resolution.
    JpegWriter(CStream& target, PixelSize size, const PictureToSave& picture);
    ~JpegWriter();

    void add(const PaletteColor* row);
    void finish();

private:
    class Target;
    struct Record : jpeg_compress_struct {
        Record() : jpeg_compress_struct{} {}
        ~Record() { jpeg_destroy_compress(this); }
    };

    JpegErrors m_errors;
    const std::unique_ptr<Target> m_target;
    Record m_record;
};

}  // namespace kx
