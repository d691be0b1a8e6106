// Reads the pixels of a JPEG file row by row, scaled down if wanted. Throws EngineError for a file that is
// too damaged.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/image/codec/jpeg_errors.h"

namespace kx {

class CStream;
class JpegSource;

class JpegReader {
public:
    static constexpr int kEighths = 8;
    static constexpr int kExifMarker = JPEG_APP0 + 1;

    enum class Colors : uint8_t {
        bgra,   // for pictures of three components
        exact,  // the components of the file, of which YCbCr becomes RGB, without the usual short cuts
    };

    // Reads the header.
    explicit JpegReader(CStream& stream);
    ~JpegReader();

    const jpeg_decompress_struct& record() const { return m_record; }

    // With the scale in eighths. The rows are indexes, colours or CMYK, as the picture has 1, 3 or 4
    // components.
    void start(int scale, Colors colors = Colors::bgra);
    // Valid until the next one is read. Null when the data has ended before; then the last one stays valid.
    uint8_t* nextRow();

private:
    struct Record : jpeg_decompress_struct {
        Record() : jpeg_decompress_struct{} {}
        ~Record() { jpeg_destroy_decompress(this); }
    };

    template <typename Call>
    void run(Call call) {
        m_errors.library.run(call);
    }
    void readAllScans();

    JpegErrors m_errors;
    const std::unique_ptr<JpegSource> m_source;
    Record m_record;
    // The library decodes several rows at a time, and is fastest if it can return them together.
    std::vector<uint8_t> m_rows;
    size_t m_nextRow = 0;
    size_t m_rowCount = 0;
    int32_t m_callsLeft;  // once the data is used up
};

}  // namespace kx
