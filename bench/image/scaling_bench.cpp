#include "bench/ratio.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {
namespace {

// A photo of 12 megapixels on its way to the screen, against a plain loop that looks at each of its colours
// once. It should take no more than twice as long.
void ShrinkPhotoToScreen(benchmark::State& state) {
    EngineBitmap photo, screen;
    photo.create(4000, 3000);
    screen.create(1280, 800);
    uint32_t noise = 1;
    for (int32_t y = 0; y < photo.height(); ++y) {
        for (int32_t x = 0; x < photo.width(); ++x) {
            photo.pixels()->row16(y)[x] = static_cast<uint16_t>((noise = noise * 69069 + 1) >> 16);
        }
    }
    CompareTimes(
        state, [&] { screen.stretchFrom(107, 0, 1066, 800, photo, 0, 0, 4000, 3000); },
        [&] {
            uint32_t red = 0, green = 0, blue = 0;
            for (int32_t y = 0; y < photo.height(); ++y) {
                const uint16_t* row = photo.pixels()->row16(y);
                for (int32_t x = 0; x < photo.width(); ++x) {
                    red += row[x] >> 11, green += row[x] >> 5 & 63, blue += row[x] & 31;
                }
            }
            benchmark::DoNotOptimize(red + green + blue);
        });
}
BENCHMARK(ShrinkPhotoToScreen)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace kx
