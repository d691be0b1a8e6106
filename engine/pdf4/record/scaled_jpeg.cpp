#include "engine/pdf4/record/scaled_jpeg.h"

#include <GfxState.h>
#include <Stream.h>

#include "engine/common/errors.h"
#include "engine/common/stream/stream.h"

namespace kx::pdf {

// The encoded data, which are read once from the start.
class ScaledJpeg::Data final : public CStream {
public:
    explicit Data(::Stream& stream) : m_stream(stream) { m_stream.reset(); }
    ~Data() override { m_stream.close(); }

    size_t read(void* buffer, size_t count) override {
        const int read = m_stream.doGetChars(static_cast<int>(count), static_cast<unsigned char*>(buffer));
        m_position += std::max(read, 0);
        m_hasEnded = read <= 0;
        return std::max(read, 0);
    }
    void seek(size_t position) override { readUpTo(position); }
    size_t tell() const override { return m_position; }
    size_t getSize() override { return SIZE_MAX; }
    // The data ended before the picture did.
    bool hasEnded() const { return m_hasEnded; }

private:
    ::Stream& m_stream;
    size_t m_position = 0;
    bool m_hasEnded = false;
};

// The smallest scale of the library that, with a whole number of pixels averaged afterwards, comes close to
// the reduction without passing it.
ScaledJpeg::Scale ScaledJpeg::scaleFor(int32_t reduction) {
    constexpr double kClose = 0.85;
    for (int32_t eighths = 1; eighths < JpegReader::kEighths; ++eighths) {
        const int32_t rest = reduction * eighths / JpegReader::kEighths;
        if (rest * JpegReader::kEighths >= reduction * eighths * kClose) return {eighths, rest};
    }
    return {JpegReader::kEighths, reduction};
}

std::unique_ptr<ScaledJpeg> ScaledJpeg::open(const ImageSamples& image, int32_t reduction) {
    if (image.stream->getKind() != strDCT || image.colours->getBits() != 8) return nullptr;
    // They may say that the colours are not as the file has them.
    const Dict* const entries = image.stream->getDict();
    if (!entries || !entries->lookup("DecodeParms").isNull() || !entries->lookup("DP").isNull())
        return nullptr;
    try {
        std::unique_ptr<ScaledJpeg> jpeg(new ScaledJpeg(*image.stream->getNextStream(), scaleFor(reduction)));
        const jpeg_decompress_struct& file = jpeg->m_reader.record();
        const bool isAsDeclared = int64_t{file.image_width} == image.width &&
                                  int64_t{file.image_height} == image.height &&
                                  file.num_components == image.colours->getNumPixelComps();
        if (!isAsDeclared) return nullptr;
        jpeg->m_reader.start(jpeg->m_scale.eighths, JpegReader::Colors::exact);
        return jpeg;
    } catch (const EngineError&) {
        NoteCaughtError("fast decoding of a picture");
        return nullptr;
    }
}

ScaledJpeg::ScaledJpeg(::Stream& data, const Scale& scale)
    : m_scale(scale), m_data(std::make_unique<Data>(data)), m_reader(*m_data) {}

ScaledJpeg::~ScaledJpeg() = default;

PixelSize ScaledJpeg::size() const {
    return {static_cast<int32_t>(m_reader.record().output_width),
            static_cast<int32_t>(m_reader.record().output_height)};
}

uint8_t* ScaledJpeg::nextRow() {
    try {
        uint8_t* const row = m_reader.nextRow();
        // The library makes up what it lacks. That is only wanted where all rows have a part of their data,
        // and in the last blocks, which may lack no more than the end marker.
        const jpeg_decompress_struct& file = m_reader.record();
        const bool lacksBlocks = !file.buffered_image && file.input_iMCU_row < file.total_iMCU_rows;
        return m_data->hasEnded() && lacksBlocks ? nullptr : row;
    } catch (const EngineError&) {
        NoteCaughtError("end of a picture");
        return nullptr;
    }
}

}  // namespace kx::pdf
