/*
 * Times the engine's decoding of JPEG and PNG into a bitmap against direct use of libjpeg and
 * libpng. Photo makes a picture and encodes it before the timing, and both sides then decode that
 * same block of memory. The library side keeps a single row and overwrites it, so it stands for
 * the bare cost of decoding. The last benchmark adds the scaling to a screen's size and lets
 * libjpeg decode at a reduced scale.
 */
#include <cstdio>

#include <jpeglib.h>
#include <png.h>

#include <cmath>

#include "bench/ratio.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/image/codec/image_load.h"
#include "engine/image/codec/image_save.h"

namespace kx {
namespace {

// Soft shapes with the noise of a camera.
HeapBlock Photo(int32_t width, int32_t height, ImageFormat format) {
    const PixelBlockPtr photo = DibCreateEngine(width, height, 24, DeepPixels::kept);
    uint32_t noise = 1;
    for (int32_t y = 0; y < height; ++y) {
        uint8_t* byte = photo->row(y);
        for (int32_t x = 0; x < 3 * width; ++x) {
            noise = noise * 69069 + 1;
            // x counts bytes, not pixels, so x % 3 is the colour channel and moves its wave by one
            // radian. The three channels therefore differ, and the picture is not grey.
            const double light = std::sin(x / 391.0 + x % 3) * std::cos(y / 173.0);
            *byte++ = static_cast<uint8_t>(110 + 90 * light + (noise >> 26));
        }
    }
    return EncodeDibToBuffer({*photo}, format);
}

// Decodes to eighths / 8 of the full size, so 8 means unscaled.
void DecodeWithLibjpeg(const HeapBlock& file, unsigned eighths) {
    jpeg_decompress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, file.data(), file.size());
    jpeg_read_header(&jpeg, TRUE);
    // The scale must be set after the header is read, which resets it, and before decompression
    // starts, which fixes the output size.
    jpeg.scale_num = eighths;
    jpeg.scale_denom = 8;
    jpeg_start_decompress(&jpeg);
    std::vector<uint8_t> row(jpeg.output_width * 3);
    for (JSAMPROW target = row.data(); jpeg.output_scanline < jpeg.output_height;) {
        jpeg_read_scanlines(&jpeg, &target, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
}

void DecodeWithLibpng(const HeapBlock& file) {
    struct Source {
        const uint8_t* next;
    } source{file.data()};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    // libpng asks for its input in pieces of its own choosing, so the source is a cursor that
    // moves on by each count.
    png_set_read_fn(png, &source, [](png_structp reader, png_bytep bytes, size_t count) {
        auto* from = static_cast<Source*>(png_get_io_ptr(reader));
        std::copy_n(from->next, count, bytes);
        from->next += count;
    });
    png_read_info(png, info);
    // No conversions are requested, so a row has the layout that the file has.
    std::vector<uint8_t> row(png_get_rowbytes(png, info));
    for (uint32_t y = 0; y < png_get_image_height(png, info); ++y) png_read_row(png, row.data(), nullptr);
    png_destroy_read_struct(&png, &info, nullptr);
}

// Both at most 1.25.
void JpegIntoBitmap(benchmark::State& state) {
    const HeapBlock file = Photo(4000, 3000, kFormatJpeg);
    EngineBitmap bitmap;
    CompareTimes(
        state, [&] { bitmap.decodeMemory(file.span(), {}); }, [&] { DecodeWithLibjpeg(file, 8); });
}
BENCHMARK(JpegIntoBitmap)->UseManualTime()->Unit(benchmark::kMillisecond);

void PngIntoBitmap(benchmark::State& state) {
    const HeapBlock file = Photo(2000, 1500, kFormatPng);
    EngineBitmap bitmap;
    CompareTimes(
        state, [&] { bitmap.decodeMemory(file.span(), {}); }, [&] { DecodeWithLibpng(file); });
}
BENCHMARK(PngIntoBitmap)->UseManualTime()->Unit(benchmark::kMillisecond);

// A photo of 12 megapixels from its file to the screen, against the library's own smaller copy of it. At most
// 1.5.
void PhotoForScreen(benchmark::State& state) {
    const HeapBlock file = Photo(4000, 3000, kFormatJpeg);
    EngineBitmap photo, screen;
    screen.create(1066, 800);
    CompareTimes(
        state,
        [&] {
            // The wanted size goes to the decoder, and the stretch then reads the size that the
            // photo really has, so the decode has to come first.
            photo.decodeMemory(file.span(), {.width = screen.width(), .height = screen.height()});
            screen.stretchFrom(0, 0, screen.width(), screen.height(), photo, 0, 0, photo.width(),
                               photo.height());
        },
        [&] { DecodeWithLibjpeg(file, 3); });
}
BENCHMARK(PhotoForScreen)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx
