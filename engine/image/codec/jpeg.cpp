/*
 * Converts between JPEG files and the engine's pictures, on top of JpegReader and JpegWriter.
 * Decoding reads the header, chooses a scale in eighths, starts the reader and passes its rows to
 * the PictureBuilder as grey indexes or 32-bit colours. Encoding takes colour rows from SavedRows
 * and gives them to the writer one at a time.
 */
#include "engine/image/codec/jpeg.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/stream/stream.h"
#include "engine/common/task/task.h"
#include "engine/image/codec/jpeg_reader.h"
#include "engine/image/codec/jpeg_writer.h"
#include "engine/image/codec/photo_turn.h"

namespace kx {

namespace {

// ---- Reading

int32_t ToDpi(const jpeg_decompress_struct& record, int32_t density) {
    constexpr int kPerInch = 1, kPerCentimetre = 2;
    // A density of zero or less falls to the default, whatever its unit.
    switch (density > 0 ? record.density_unit : 0) {
        case kPerInch:
            return density;
        case kPerCentimetre:
            // 118 per centimetre give 299 dpi, as the division rounds down.
            return density * 254 / 100;
        default:
            return 96;
    }
}

// The smallest scale that leaves no less than is wanted, and a little more where it would be met exactly.
int ScaleFor(PixelSize size, PixelSize wanted) {
    const float share =
        std::max(float(wanted.width) / float(size.width), float(wanted.height) / float(size.height));
    // For 4000 x 3000 with 1000 x 750 wanted, the share 0.25 gives 2 + 1 = 3 eighths, which is
    // 1500 x 1125. The limit of 8 prevents enlargement.
    return std::min(static_cast<int>(share * JpegReader::kEighths) + 1, JpegReader::kEighths);
}

// CMYK files store the inks inverted: 255 is no ink.
void CmykToColors(uint8_t* row, uint32_t count) {
    for (uint8_t* pixel = row; pixel < row + 4 * count; pixel += 4) {
        // All four inks are read before the first write, since the colour replaces them in place.
        const int cyan = pixel[0], magenta = pixel[1], yellow = pixel[2], black = pixel[3];
        pixel[0] = static_cast<uint8_t>(yellow * black / 255);
        pixel[1] = static_cast<uint8_t>(magenta * black / 255);
        pixel[2] = static_cast<uint8_t>(cyan * black / 255);
        pixel[3] = 255;
    }
}

}  // namespace

ImageInfo GetJpegInfo(CStream& stream) {
    JpegReader jpeg(stream);
    const jpeg_decompress_struct& record = jpeg.record();
    ImageInfo info;
    info.type = kFormatJpeg;
    info.width = static_cast<int32_t>(record.image_width);
    info.height = static_cast<int32_t>(record.image_height);
    info.xDpi = ToDpi(record, record.X_density);
    info.yDpi = ToDpi(record, record.Y_density);
    info.bitCount = record.num_components == 1 ? 8 : 24;
    info.turn = ReadJpegTurn(record);
    return info;
}

void DecodeJpeg(CStream& stream, PictureBuilder& picture) {
    JpegReader jpeg(stream);
    const jpeg_decompress_struct& record = jpeg.record();
    const PixelSize size{static_cast<int32_t>(record.image_width), static_cast<int32_t>(record.image_height)};
    // The output size and the number of components used below are only known after the start.
    jpeg.start(ScaleFor(size, picture.reduction(size).of(size)));

    const int components = record.output_components;
    PictureRows rows(static_cast<int32_t>(record.output_width), static_cast<int32_t>(record.output_height),
                     components == 1 ? 8 : 32);
    rows.keepsSize = true;
    // Grey rows are stored as indexes, and this palette makes each index its own brightness.
    for (size_t i = 0; i < rows.palette.size(); ++i) {
        const auto level = static_cast<uint8_t>(i);
        rows.palette[i] = {level, level, level, 255};
    }
    picture.begin(rows);

    // After the end of a file that is cut short, all rows are alike: the last one stands for those that are
    // missing.
    uint8_t* row = nullptr;
    for (int32_t y = 0; y < rows.height; ++y) {
        if (uint8_t* next = jpeg.nextRow()) {
            row = next;
            // Only a new row is converted. A repeated one already contains colours, and converting
            // it again would spoil them.
            if (record.out_color_space == JCS_CMYK) CmykToColors(row, record.output_width);
        }
        if (components == 1) {
            picture.addRow(y, row);
        } else {
            picture.addRow(y, reinterpret_cast<const PaletteColor*>(row));
        }
    }
}

void EncodeJpeg(CStream& target, const PictureToSave& picture) {
    const PixelBlock& pixels = picture.pixels;
    SavedRows rows(picture);
    // 3780 pixels per metre give 96 dpi.
    const auto toDpi = [](int32_t perMeter) { return MulDivRound(perMeter, 254, 10000); };
    JpegWriter jpeg(target, {.size = {pixels.width, pixels.height},
                             .xDpi = toDpi(pixels.xPelsPerMeter),
                             .yDpi = toDpi(pixels.yPelsPerMeter),
                             .quality = picture.quality});
    for (int32_t y = 0; y < pixels.height; ++y) {
        jpeg.add(rows.row(y));
        if (picture.mayPause) YieldToNextTask();
    }
    // Must follow the last row, since it completes the file.
    jpeg.finish();
}

}  // namespace kx
