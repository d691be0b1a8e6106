// Writes a JPEG file row by row, so that a picture need not be in the memory as a whole.
#pragma once

#include <memory>

#include "engine/image/bitmap/pixel_block.h"
#include "engine/image/codec/jpeg_errors.h"

namespace kx {

class CStream;

struct JpegForm {
    PixelSize size;
    int32_t xDpi = 0, yDpi = 0;  // 0 if it is not known
    int32_t quality = 0;         // up to 100
};

class JpegWriter {
public:
    JpegWriter(CStream& target, const JpegForm& form);
    ~JpegWriter();

    void add(const PaletteColor* row);
    // After all rows.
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
