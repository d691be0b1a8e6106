// From the app's request to open a photograph to the picture of it on the screen, against decoding it with
// the plain library to the nearest size that the library offers.

#include <cmath>
#include <cstdio>
#include <filesystem>

// This one needs <cstdio> before it.
#include <jpeglib.h>

#include "bench/ratio.h"
#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/platform.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {
namespace {

constexpr int32_t kScreenWidth = 1080;

// Writes a 4000 by 3000 JPEG into the temporary directory and returns its path. The same picture
// comes out on each run, because the noise starts from a fixed seed.
std::string WritePhotograph() {
    const std::string path = std::filesystem::temp_directory_path() / "kx_open_bench.jpg";
    EngineBitmap picture;
    picture.create(4000, 3000);
    uint32_t noise = 1;
    for (int32_t y = 0; y < 3000; ++y) {
        uint16_t* row = picture.pixels()->row16(y);
        for (int32_t x = 0; x < 4000; ++x) {
            noise = noise * 1664525 + 1013904223;
            // The wave stays between 20 and 220, so wave >> 3 is 2 to 27 and fits in five bits.
            const auto wave = static_cast<uint32_t>(120 + 100 * std::sin(x / 97.0) * std::cos(y / 61.0));
            // 0x0841 has bits 11, 6 and 0 set, so the product puts the same grey into red, green
            // and blue of RGB 565. At x = 0 the wave is 120, which gives 15 and 0x7BCF. The noise
            // adds at most 3 to blue, and 27 + 3 still does not carry into green.
            row[x] = static_cast<uint16_t>((wave >> 3) * 0x0841 + (noise >> 30));
        }
    }
    picture.saveToFile(path, 1);
    return path;
}

size_t DecodeWithLibrary(const std::string& path) {
    jpeg_error_mgr errors;
    jpeg_decompress_struct decoder;
    decoder.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&decoder);
    std::FILE* file = std::fopen(path.c_str(), "rb");
    jpeg_stdio_src(&decoder, file);
    jpeg_read_header(&decoder, TRUE);
    decoder.scale_denom = 8;
    // Rounds up to the smallest number of eighths that is no narrower than the screen. For 4000
    // pixels that is (8640 + 3999) / 4000 = 3, so 1500 pixels, where 2 eighths would give only
    // 1000.
    decoder.scale_num = (8 * kScreenWidth + decoder.image_width - 1) / decoder.image_width;
    jpeg_start_decompress(&decoder);
    // The output size is settled by jpeg_start_decompress, so the buffer cannot be sized earlier.
    std::vector<uint8_t> pixels(size_t{decoder.output_width} * decoder.output_height * 3);
    while (decoder.output_scanline < decoder.output_height) {
        uint8_t* row = pixels.data() + size_t{decoder.output_scanline} * decoder.output_width * 3;
        jpeg_read_scanlines(&decoder, &row, 1);
    }
    jpeg_finish_decompress(&decoder);
    jpeg_destroy_decompress(&decoder);
    std::fclose(file);
    return pixels.size();
}

bool isShown;
// Results of other kinds that follow the drawn one must not clear the flag, hence the "or".
void Listen(const ResultRecord& result) { isShown = isShown || result.code == ResultCode::drawn; }

void OpenAndShow(const std::string& path) {
    // Cleared before the open event, since a picture drawn during that very call counts too and
    // then no timer event is sent.
    isShown = false;
    VxSetGUIEvent({EventCode::open, OpenEvent{.path = path}}, Listen);
    while (!isShown) VxSetGUIEvent({EventCode::timer, {}}, Listen);
}

void OpenPhotograph(benchmark::State& state) {
    const std::string path = WritePhotograph();
    impNativeSetHeapSize(512);
    VxSetGUIEvent({EventCode::initialise, InitialiseEvent{.screenWidth = kScreenWidth, .screenHeight = 1920}},
                  Listen);
    CompareTimes(
        state, [&] { OpenAndShow(path); }, [&] { benchmark::DoNotOptimize(DecodeWithLibrary(path)); });
    VxSetGUIEvent({EventCode::finalise, FinaliseEvent{true}}, Listen);
    std::filesystem::remove(path);
}
BENCHMARK(OpenPhotograph)->UseManualTime();

}  // namespace
}  // namespace kx
