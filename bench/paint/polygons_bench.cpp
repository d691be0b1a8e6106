// Filling anti-aliased polygons on RGB 565 must take no longer than it takes Anti-Grain Geometry's own
// renderer.
#include <agg_pixfmt_rgb_packed.h>
#include <agg_rasterizer_scanline_aa.h>
#include <agg_renderer_scanline.h>
#include <agg_scanline_p.h>

#include <random>

#include "bench/ratio.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/paint/raster_painter.h"

namespace kx {
namespace {

constexpr int32_t kWidth = 1280, kHeight = 800;

// Makes 200 polygons of 12 points, each within a square of the given size. The fixed seed makes
// them the same on each run.
std::vector<std::vector<VxPoint>> MakePolygons(int32_t size) {
    std::mt19937 random(7);
    // A corner is at most size away from the right and bottom edges, so adding an offset never
    // leaves the page. With size 700 the corner's y is 0 to 100. The size must not exceed kHeight,
    // or the range would be reversed.
    std::uniform_int_distribution<int32_t> x(0, kWidth - size), y(0, kHeight - size), offset(0, size);
    std::vector<std::vector<VxPoint>> polygons(200);
    for (auto& polygon : polygons) {
        VxPoint corner(x(random), y(random));
        for (int i = 0; i < 12; ++i)
            polygon.emplace_back(corner.x + offset(random), corner.y + offset(random));
    }
    return polygons;
}

void FillPolygons(benchmark::State& state) {
    const auto polygons = MakePolygons(static_cast<int32_t>(state.range(0)));
    EngineBitmap page;
    page.create(kWidth, kHeight);
    RasterPainter painter;
    painter.attachBitmap(&page);
    RasterBrush brush(0x3366CCu);
    painter.selectBrush(&brush);

    // AGG draws into the pixels of the same page and keeps only a pointer to them, so the page has
    // to outlive the buffer.
    agg::rendering_buffer buffer(page.getBits(), kWidth, kHeight, static_cast<int>(page.getRowStride()));
    agg::pixfmt_rgb565 pixels(buffer);
    agg::renderer_base<agg::pixfmt_rgb565> base(pixels);
    agg::renderer_scanline_aa_solid renderer(base);
    // Red comes first here; these are the bytes of the brush's 0x3366CC in reverse order.
    renderer.color(agg::rgba8(0xCC, 0x66, 0x33));
    agg::rasterizer_scanline_aa<> rasterizer;
    // The points are in random order, so edges cross and the filling rule decides which parts are
    // painted.
    rasterizer.filling_rule(agg::fill_even_odd);
    agg::scanline_p8 scanline;

    CompareTimes(
        state,
        [&] {
            for (const auto& polygon : polygons) painter.fillPolygon(polygon);
        },
        [&] {
            for (const auto& polygon : polygons) {
                // Without this the outlines of earlier polygons would be filled again with each
                // new one.
                rasterizer.reset();
                for (size_t i = 0; i < polygon.size(); ++i) {
                    // The outline needs no closing line, since the rasterizer closes it itself.
                    i == 0 ? rasterizer.move_to_d(polygon[i].x, polygon[i].y)
                           : rasterizer.line_to_d(polygon[i].x, polygon[i].y);
                }
                agg::render_scanlines(rasterizer, scanline, renderer);
            }
        });
}
BENCHMARK(FillPolygons)->Arg(20)->Arg(200)->Arg(700)->UseManualTime();

}  // namespace
}  // namespace kx
