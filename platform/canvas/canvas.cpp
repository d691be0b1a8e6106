#include "platform/canvas/canvas.h"

#include <agg_conv_curve.h>
#include <agg_conv_stroke.h>
#include <agg_path_storage.h>
#include <agg_pixfmt_rgba.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "engine/common/errors.h"
#include "engine/common/numbers.h"
#include "engine/image/bitmap/pixel_blend.h"
#include "engine/image/bitmap/pixel_copy.h"
#include "engine/image/bitmap/stretch_draw.h"
#include "engine/paint/dashes.h"
#include "engine/paint/scan_converter.h"

namespace kx {

namespace {

// The matrix as the scan converter takes it.
struct Placement {
    const CanvasMatrix& matrix;

    void transform(double* x, double* y) const {
        const CanvasPoint placed = matrix.map({*x, *y});
        *x = placed.x;
        *y = placed.y;
    }
};

// Nothing lies further away than `far`: the library cuts curves of any size into pieces of a pixel.
agg::path_storage ToAgg(const CanvasPath& path, double far) {
    std::vector<CanvasPoint> points = path.points();
    auto limit = [far](double value) { return std::isnan(value) ? 0 : std::clamp(value, -far, far); };
    for (CanvasPoint& point : points) point = {limit(point.x), limit(point.y)};
    agg::path_storage outline;
    const CanvasPoint* p = points.data();
    for (CanvasPath::Verb verb : path.verbs()) {
        switch (verb) {
            case CanvasPath::Verb::move:
                outline.move_to(p->x, p->y), ++p;
                break;
            case CanvasPath::Verb::line:
                outline.line_to(p->x, p->y), ++p;
                break;
            case CanvasPath::Verb::cubic:
                outline.curve4(p[0].x, p[0].y, p[1].x, p[1].y, p[2].x, p[2].y);
                p += 3;
                break;
            case CanvasPath::Verb::close:
                outline.close_polygon();
                break;
        }
    }
    return outline;
}

// The most that a line grows by, and what it grows by on average.
double LargestScale(const CanvasMatrix& matrix) {
    const CanvasPoint scale = matrix.scale();
    return std::max(scale.x, scale.y);
}
double MeanScale(const CanvasMatrix& matrix) {
    return std::sqrt(std::fabs(matrix[0] * matrix[4] - matrix[1] * matrix[3]));
}

// Lines and gaps in pairs, as many as the library takes; none when they can't be seen. The round ends of wide
// lines close small gaps.
std::span<const double> ShownDashes(const CanvasPaint& paint, double scale) {
    constexpr size_t kMostLengths = 32;
    const auto dashes = std::span(paint.dashes).first(std::min(paint.dashes.size() / 2 * 2, kMostLengths));
    const double period = std::accumulate(dashes.begin(), dashes.end(), 0.0);
    if (!(period > 0) || !std::isfinite(period)) return {};
    double widestGap = 0;
    for (size_t i = 1; i < dashes.size(); i += 2) widestGap = std::max(widestGap, dashes[i]);
    const bool closes =
        paint.cap == CanvasPaint::Cap::round && 4 * widestGap * widestGap * scale <= paint.strokeWidth;
    return closes ? std::span<const double>() : dashes;
}

template <typename Source>
void StrokeInto(ScanlineRasterizer& rasterizer, Source& source, const CanvasPaint& paint,
                const CanvasMatrix& matrix) {
    constexpr double kWidest = 1e5;  // pixels; round joins of wider lines have too many points
    const double largest = LargestScale(matrix), mean = MeanScale(matrix);
    const double width = paint.strokeWidth > 0 ? paint.strokeWidth : mean > 0 ? 1 / mean : 0;
    agg::conv_stroke<Source> stroke(source);
    stroke.width(std::min(width, kWidest / largest));
    stroke.miter_limit(paint.miterLimit);
    stroke.approximation_scale(largest);
    switch (paint.cap) {
        case CanvasPaint::Cap::butt:
            stroke.line_cap(agg::butt_cap);
            break;
        case CanvasPaint::Cap::round:
            stroke.line_cap(agg::round_cap);
            break;
        case CanvasPaint::Cap::square:
            stroke.line_cap(agg::square_cap);
            break;
    }
    switch (paint.join) {
        case CanvasPaint::Join::miter:
            stroke.line_join(agg::miter_join_revert);
            break;
        case CanvasPaint::Join::round:
            stroke.line_join(agg::round_join);
            break;
        case CanvasPaint::Join::bevel:
            stroke.line_join(agg::bevel_join);
            break;
    }
    const Placement placement{matrix};
    rasterizer.addPath(stroke, &placement);
}

// Hands on how far the pixels are covered: wholly or not at all without anti-aliasing.
template <typename Span>
class CoverSink {
public:
    CoverSink(int32_t width, bool antiAlias, Span& span)
        : m_covers(static_cast<size_t>(width) + 1), m_antiAlias(antiAlias), m_span(span) {}

    void run(int x, int y, int length, uint8_t coverage) {
        std::fill_n(m_covers.begin(), length, level(coverage));
        m_span(x, y, std::span<const uint8_t>(m_covers.data(), static_cast<size_t>(length)));
    }
    void span(int x, int y, int length, const uint8_t* coverages) {
        std::transform(coverages, coverages + length, m_covers.begin(),
                       [this](uint8_t coverage) { return level(coverage); });
        m_span(x, y, std::span<const uint8_t>(m_covers.data(), static_cast<size_t>(length)));
    }

private:
    uint8_t level(uint8_t coverage) const { return m_antiAlias ? coverage : coverage < 128 ? 0 : 255; }

    std::vector<uint8_t> m_covers;
    bool m_antiAlias;
    Span& m_span;
};

// Calls `span(x, y, covers)` for every run of pixels that the path touches inside the clip.
template <typename Span>
void Rasterize(const CanvasPath& path, const CanvasMatrix& matrix, const CanvasPaint* stroke, bool antiAlias,
               const VxRect& clip, Span span) {
    if (!HasInside(clip)) return;
    ScanlineRasterizer rasterizer;
    rasterizer.setClipBox(clip);

    constexpr double kFar = 1e9;  // pixels
    constexpr double kLargestScale = 1e12;
    const double scale = LargestScale(matrix);
    if (!(scale > 1 / kLargestScale && scale < kLargestScale)) return;
    agg::path_storage outline = ToAgg(path, kFar / scale);
    agg::conv_curve<agg::path_storage> curves(outline);
    curves.approximation_scale(scale);
    if (!stroke) {
        if (path.fillRule() == CanvasPath::FillRule::evenOdd) rasterizer.fillRule = FillRule::evenOdd;
        const Placement placement{matrix};
        rasterizer.addPath(curves, &placement);
    } else if (const auto pattern = ShownDashes(*stroke, scale); !pattern.empty() && MeanScale(matrix) > 0) {
        PaintPath line;
        line.concat_path(curves);
        const agg::trans_affine toPage(matrix[0], matrix[3], matrix[1], matrix[4], matrix[2], matrix[5]);
        VxRect reach = clip;  // of lines whose middle may lie outside
        const int32_t width = ToInt(std::min(1e5, stroke->strokeWidth * scale)) + 1;
        reach.inflate(width, width);
        PaintPath dashes = CutIntoDashes(line, pattern, reach, &toPage, stroke->dashPhase);
        StrokeInto(rasterizer, dashes, *stroke, matrix);
    } else {
        StrokeInto(rasterizer, curves, *stroke, matrix);
    }

    rasterizer.sweep(CoverSink<Span>(clip.right - clip.left, antiAlias, span));
}

void BlendPixels(PixelBlock& target, int32_t x, int32_t y, std::span<const CanvasColor> colors,
                 std::span<const uint8_t> covers, BlendMode mode) {
    using Order = agg::order_rgba;
    const auto blend = agg::comp_op_table_rgba<agg::rgba8, Order>::g_comp_op_func[static_cast<int>(mode)];
    if (target.bitCount == 32) {
        uint8_t* pixel = target.row(y) + ptrdiff_t{4} * x;
        for (size_t i = 0; i < colors.size(); ++i, pixel += 4) {
            const CanvasColor& c = colors[i];
            blend(pixel, c.red, c.green, c.blue, c.opacity, covers[i]);
        }
        return;
    }
    uint16_t* pixel = target.row16(y) + x;
    for (size_t i = 0; i < colors.size(); ++i, ++pixel) {
        if (mode == BlendMode::sourceOver) {
            CanvasColor c = colors[i].faded(covers[i]);
            *pixel = DrawPixel32(*pixel, c.red, c.green, c.blue, c.opacity);
        } else {
            const CanvasColor& c = colors[i];
            PaletteColor under = FullRgb565ToBgr(*pixel);
            uint8_t mixed[4] = {under.red, under.green, under.blue, 255};
            blend(mixed, c.red, c.green, c.blue, c.opacity, covers[i]);
            *pixel = NearestRgb565(mixed[0], mixed[1], mixed[2]);
        }
    }
}

// The rectangle in whole pixels, when it is one.
std::optional<VxRect> WholePixels(const CanvasRect& rect) {
    auto isWhole = [](double value) {
        return std::fabs(value - std::round(value)) < 1e-6 && std::fabs(value) < 1e9;
    };
    if (!isWhole(rect.left) || !isWhole(rect.top) || !isWhole(rect.right) || !isWhole(rect.bottom)) return {};
    auto whole = [](double value) { return ToInt(std::round(value)); };
    return VxRect(whole(rect.left), whole(rect.top), whole(rect.right), whole(rect.bottom));
}

}  // namespace

Canvas::Canvas(PixelBlockPtr target) : m_target(std::move(target)) {
    m_states.push_back({{}, m_target->bounds(), nullptr});
}

// ---- State

int32_t Canvas::save() {
    m_states.push_back(m_states.back());
    return static_cast<int32_t>(m_states.size()) - 1;
}

void Canvas::restore() {
    if (m_states.size() > 1) m_states.pop_back();
}

void Canvas::restoreToCount(int32_t count) {
    m_states.resize(std::clamp<size_t>(std::max(count, 1), 1, m_states.size()));
}

void Canvas::rotate(double degrees) {
    CanvasMatrix turn;
    turn.setRotate(degrees);
    concat(turn);
}

void Canvas::clipRect(const CanvasRect& rect, ClipOperation operation) {
    CanvasPath path;
    path.addRect(rect);
    clipPath(path, operation);
}

void Canvas::clipPath(const CanvasPath& path, ClipOperation operation) {
    const std::optional<CanvasRect> rect = matrix().keepsRectangles() ? path.asRect() : std::nullopt;
    VxRect pixels;
    if (rect) {
        CanvasRect placed = matrix().mapRect(*rect);
        auto whole = [](double value) { return ToInt(std::floor(value + 0.5)); };
        pixels = Overlap({whole(placed.left), whole(placed.top), whole(placed.right), whole(placed.bottom)},
                         m_target->bounds());
        if (operation == ClipOperation::intersect) {
            state().clip = Overlap(state().clip, pixels);
            return;
        }
    }
    PixelBlockPtr area = DibCreateMask(m_target->width, m_target->height, false);
    if (!area) throw EngineError(kErrorOutOfMemory, "no memory for a clip");
    if (rect) {
        DibFillRect(*area, pixels.left, pixels.top, pixels.right - pixels.left, pixels.bottom - pixels.top, 0,
                    255);
    } else {
        Rasterize(path, matrix(), nullptr, true, m_target->bounds(), [&](int32_t x, int32_t y, auto covers) {
            std::copy(covers.begin(), covers.end(), area->row(y) + x);
        });
    }
    combineClip(*area, operation);
}

void Canvas::combineClip(const PixelBlock& area, ClipOperation operation) {
    PixelBlockPtr combined = DibCreateMask(m_target->width, m_target->height, false);
    if (!combined) throw EngineError(kErrorOutOfMemory, "no memory for a clip");
    const VxRect clip = state().clip;
    for (int32_t y = 0; y < combined->height; ++y) {
        const uint8_t* fresh = area.row(y);
        const uint8_t* mask = state().clipMask ? state().clipMask->row(y) : nullptr;
        uint8_t* out = combined->row(y);
        const bool rowInside = clip.top <= y && y < clip.bottom;
        for (int32_t x = 0; x < combined->width; ++x) {
            const int32_t a = !rowInside || x < clip.left || x >= clip.right ? 0 : mask ? mask[x] : 255;
            const int32_t b = fresh[x], both = (a * b + 127) / 255;
            switch (operation) {
                case ClipOperation::unite:
                    out[x] = static_cast<uint8_t>(a + b - both);
                    break;
                case ClipOperation::intersect:
                    out[x] = static_cast<uint8_t>(both);
                    break;
                case ClipOperation::exclusiveOr:
                    out[x] = static_cast<uint8_t>(a + b - 2 * both);
                    break;
                case ClipOperation::subtract:
                    out[x] = static_cast<uint8_t>(a - both);
                    break;
                case ClipOperation::replace:
                    out[x] = fresh[x];
                    break;
            }
        }
    }
    const bool grows = operation != ClipOperation::intersect && operation != ClipOperation::subtract;
    if (grows) state().clip = m_target->bounds();
    state().clipMask = std::move(combined);
}

// ---- Drawing

void Canvas::drawColor(uint32_t color, BlendMode mode) {
    CanvasPaint paint;
    paint.color = color;
    paint.mode = mode;
    save();
    state().matrix.reset();
    const VxRect& clip = clipBounds();
    drawRect({double(clip.left), double(clip.top), double(clip.right), double(clip.bottom)}, paint);
    restore();
}

void Canvas::drawRect(const CanvasRect& rect, const CanvasPaint& paint) {
    CanvasPath path;
    path.addRect(rect);
    drawPath(path, paint);
}

void Canvas::drawLine(CanvasPoint from, CanvasPoint to, const CanvasPaint& paint) {
    CanvasPath path;
    path.moveTo(from.x, from.y);
    path.lineTo(to.x, to.y);
    drawOutline(path, paint, true);
}

void Canvas::drawPath(const CanvasPath& path, const CanvasPaint& paint) {
    if (paint.style != CanvasPaint::Style::stroke) drawOutline(path, paint, false);
    if (paint.style != CanvasPaint::Style::fill) drawOutline(path, paint, true);
}

void Canvas::drawOutline(const CanvasPath& path, const CanvasPaint& paint, bool stroke) {
    std::unique_ptr<ColorRow> shaded = paint.shader ? paint.shader->prepare(matrix()) : nullptr;
    if (paint.shader && !shaded) return;
    std::vector<CanvasColor> colors(m_target->width, CanvasColor::fromWord(paint.color));
    std::vector<uint8_t> clipped(m_target->width);

    const PixelBlock* mask = state().clipMask.get();
    Rasterize(path, matrix(), stroke ? &paint : nullptr, paint.antiAlias, clipBounds(),
              [&](int32_t x, int32_t y, std::span<const uint8_t> covers) {
                  std::span<CanvasColor> row(colors.data(), covers.size());
                  if (shaded) {
                      shaded->read(x, y, row);
                      for (CanvasColor& color : row) color = color.faded(paint.opacity());
                  }
                  if (mask) {
                      const uint8_t* opacity = mask->row(y) + x;
                      for (size_t i = 0; i < covers.size(); ++i) {
                          clipped[i] = static_cast<uint8_t>((covers[i] * opacity[i] + 127) / 255);
                      }
                      covers = {clipped.data(), covers.size()};
                  }
                  BlendPixels(*m_target, x, y, row, covers, paint.mode);
              });
}

void Canvas::drawBitmapRect(const PixelBlockPtr& bitmap, const VxRect& part, const CanvasRect& rect,
                            const CanvasPaint& paint) {
    const VxRect present = Overlap(part, bitmap->bounds());
    if (!HasInside(present)) return;
    const bool isUpright = matrix()[1] == 0 && matrix()[3] == 0 && matrix()[0] > 0 && matrix()[4] > 0;
    const std::optional<VxRect> pixels = isUpright ? WholePixels(matrix().mapRect(rect)) : std::nullopt;
    const bool isPlain = paint.opacity() == 255 && paint.mode == BlendMode::sourceOver && paint.filterBitmaps;
    if (pixels && isPlain && !state().clipMask && !bitmap->isMask && m_target->bitCount == 16) {
        DibStretchDraw(*m_target, *pixels, clipBounds(), *bitmap, present);
        return;
    }
    CanvasPaint shaded = paint;
    shaded.style = CanvasPaint::Style::fill;
    const CanvasRect from{0, 0, double(present.right - present.left), double(present.bottom - present.top)};
    shaded.shader = MakeBitmapShader({bitmap, present, TileMode::clamp, CanvasMatrix::fromRects(from, rect),
                                      paint.filterBitmaps, paint.color | 0xFF000000});
    drawRect(rect, shaded);
}

void Canvas::drawBitmap(const PixelBlockPtr& bitmap, const CanvasMatrix& matrix, const CanvasPaint& paint) {
    save();
    concat(matrix);
    drawBitmapRect(bitmap, bitmap->bounds(), {0, 0, double(bitmap->width), double(bitmap->height)}, paint);
    restore();
}

}  // namespace kx
