// Converts outlines to rows of covered pixels, using the cells and the clipper of Anti-Grain Geometry.
//
// Outlines are added as vertices in pixels, with the path commands of the library; figures are closed
// automatically. Then one of the render functions, or `sweep`, processes the rows from top to bottom and
// consumes the outline: the next vertex starts a new one.
#pragma once

#include <agg_rasterizer_cells_aa.h>
#include <agg_rasterizer_scanline_aa_nogamma.h>
#include <agg_rasterizer_sl_clip.h>
#include <agg_trans_affine.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap.h"
#include "engine/common/task/work_budget.h"
#include "engine/paint/device_context.h"
#include "engine/paint/paint_path.h"
#include "engine/paint/raster/pixels565.h"

namespace kx {

// Squared coverage makes thin lines sharper.
enum class CoverageMode : uint8_t { raw, squared };

// The point to which figures of an outline are closed: their own start; the position at which the mode was
// set; or the start of the next figure.
enum class FigureMode : uint8_t { standard, keepStart, keepFirstStart };

// A separate type for the library's cells, so that the library sorts each row with the function below, which
// is much faster for short rows.
struct OutlineCell : agg::cell_aa {};
void qsort_cells(OutlineCell** cells, unsigned count);

class ScanlineRasterizer {
public:
    CoverageMode coverageMode = CoverageMode::raw;
    FillRule fillRule = FillRule::winding;
    bool aliased = false;  // whole pixels only

    // Removes the outline. resetAll also resets all settings except the clip box.
    void reset();
    void resetAll();
    // Excludes its right and bottom edges. Also removes the outline.
    void setClipBox(const VxRect& box);
    // Except in the standard mode, only closePolygon closes figures.
    void setFigureMode(FigureMode mode);

    void moveTo(double x, double y);
    void lineTo(double x, double y);
    void closePolygon();
    void addVertex(double x, double y, unsigned command);
    // `transform` is a transform of the library, or any type with a function `transform(&x, &y)`.
    template <typename Source, typename Transform = agg::trans_affine>
    void addPath(Source&& source, const Transform* transform = nullptr) {
        double x, y;
        source.rewind(0);
        for (unsigned command = source.vertex(&x, &y); !agg::is_stop(command) && !m_isCutShort;
             command = source.vertex(&x, &y)) {
            if (transform && agg::is_vertex(command)) transform->transform(&x, &y);
            addVertex(x, y, command);
        }
    }

    // Makes the inside of a shape the whole outline. A rectangle of whole pixels, as most are, needs no
    // cells.
    void setInside(PaintPath& path, const agg::trans_affine* transform);

    // The bounding box of the pixels with vertices, including clipped ones. Unset if there are none.
    VxRect getBounds() const;

    // Passes the rows to the sink in two kinds of pieces:
    //     run(x, y, length, coverage)    pixels with equal coverage
    //     span(x, y, length, coverages)  a coverage for each pixel
    template <typename Sink>
    void sweep(Sink&& sink);

    void renderSolid(SurfaceRenderer& renderer, Rgba color);
    // Calls `bool generator.generate(Rgba* colors, int32_t x, int32_t y, int32_t length)` for the colours of
    // each piece; if it returns false, the piece is not drawn.
    template <typename Generator>
    void renderSpans(SurfaceRenderer& renderer, Generator& generator);

private:
    // The sum of all edges through one pixel.
    struct Column {
        int32_t x;
        int32_t cover;
        int64_t area;
    };
    // Iterates the columns of a row from left to right, from the cells or their sums.
    struct CellRow {
        const OutlineCell* const* cell;
        const OutlineCell* const* end;

        bool next(Column& column) {
            if (cell == end) return false;
            column = {(*cell)->x, (*cell)->cover, (*cell)->area};
            while (++cell != end && (*cell)->x == column.x) {
                column.cover += (*cell)->cover;
                column.area += (*cell)->area;
            }
            return true;
        }
    };
    struct SumRow {
        const Column* sum;
        const Column* end;

        bool next(Column& column) {
            while (sum != end && sum->cover == 0 && sum->area == 0) ++sum;
            if (sum == end) return false;
            column = *sum++;
            return true;
        }
    };
    template <typename Row, typename Sink>
    void sweepScanline(int y, Row row, Sink& sink);
    template <typename Sink>
    void sweepPixels(Sink& sink);

    // Receives the clipped edges, in 1/256 pixels.
    struct Edges {
        ScanlineRasterizer& rasterizer;
        void line(int x1, int y1, int x2, int y2);
    };

    void drawTo(PointD point);
    void include(PointD point);
    void addAliasedEdge(int x1, int y1, int x2, int y2);
    bool finish();
    CellRow cellsOfRow(int y) const {
        auto cells = m_cells.scanline_cells(static_cast<unsigned>(y));
        return {cells, cells + m_cells.scanline_num_cells(static_cast<unsigned>(y))};
    }
    uint8_t coverageOf(int64_t area) const {
        int64_t coverage = std::abs(area >> 9);
        if (fillRule == FillRule::evenOdd) {
            coverage &= 511;
            if (coverage > 256) coverage = 512 - coverage;
        }
        uint8_t level = static_cast<uint8_t>(std::min<int64_t>(coverage, 255));
        return coverageMode == CoverageMode::squared ? kSquares[level] : level;
    }
    void foldCells();
    std::span<Column> sumsOfRow(int y) const;

    agg::rasterizer_cells_aa<OutlineCell> m_cells{kCellBlockLimit};
    agg::rasterizer_sl_clip<agg::ras_conv_dbl> m_clipper;
    VxRect m_clipBox{0, 0, 0, 0};
    HeapBlock m_sums;  // one Column for each pixel of the clip box, used if there are too many cells

    std::optional<VxRect> m_pixels;  // the outline, if that is all

    PointD m_start{0, 0};
    PointD m_current{0, 0};
    PointD m_min{0, 0};
    PointD m_max{0, 0};
    bool m_isEmpty = true;
    int32_t m_lineCount = 0;
    bool m_isCutShort = false;  // the budget was spent in its middle, so it cannot be drawn
    bool m_isDrawing = false;   // there are lines since the last move or close
    bool m_autoClose = true;
    FigureMode m_figureMode = FigureMode::standard;
    bool m_startIsKept = false;

    std::vector<uint8_t> m_coverages;
    std::vector<Rgba> m_colors;

    static constexpr int64_t kPixelsPerOperation = 16;
    static constexpr unsigned kCellBlockLimit = 1 << 20;
    static constexpr std::array<uint8_t, 256> kSquares = [] {
        std::array<uint8_t, 256> squares{};
        for (int i = 0; i < 256; ++i) squares[i] = static_cast<uint8_t>((i * i + 127) / 255);
        return squares;
    }();
};

// ---- Templates

template <typename Sink>
void ScanlineRasterizer::sweep(Sink&& sink) {
    if (m_pixels) return sweepPixels(sink);
    if (!finish()) return reset();
    m_coverages.resize(static_cast<size_t>(m_clipBox.right - m_clipBox.left + 1));
    if (m_sums) {
        for (int y = m_clipBox.top; y <= m_clipBox.bottom; ++y) {
            std::span<Column> sums = sumsOfRow(y);
            sweepScanline(y, SumRow{sums.data(), sums.data() + sums.size()}, sink);
        }
    } else {
        for (int y = m_cells.min_y(); y <= m_cells.max_y(); ++y) sweepScanline(y, cellsOfRow(y), sink);
    }
    reset();
}

template <typename Sink>
void ScanlineRasterizer::sweepPixels(Sink& sink) {
    constexpr uint8_t kWhole = 255;
    const int32_t left = std::max(m_pixels->left, m_clipBox.left),
                  length = std::min(m_pixels->right, m_clipBox.right) - left;
    const int32_t bottom = std::min(m_pixels->bottom, m_clipBox.bottom);
    for (int32_t y = std::max(m_pixels->top, m_clipBox.top); length > 0 && y < bottom; ++y) {
        sink.run(left, y, length, kWhole);
        WorkBudget::spend(1 + length / kPixelsPerOperation);
    }
    reset();
}

template <typename Row, typename Sink>
void ScanlineRasterizer::sweepScanline(int y, Row row, Sink& sink) {
    int64_t pixels = 0;
    // Pixels at the edges are collected in a span, those between the edges in a run.
    uint8_t* const coverages = m_coverages.data();
    int spanStart = 0, spanLength = 0;
    int runStart = 0, runEnd = 0;
    uint8_t runCoverage = 0;
    auto endSpan = [&] {
        if (spanLength != 0) sink.span(spanStart, y, spanLength, coverages);
        pixels += spanLength;
        spanLength = 0;
    };
    auto endRun = [&] {
        if (runStart != runEnd) sink.run(runStart, y, runEnd - runStart, runCoverage);
        pixels += runEnd - runStart;
        runStart = runEnd = 0;
    };

    int32_t cover = 0;
    Column column{}, next{};
    for (bool more = row.next(column); more; column = next) {
        more = row.next(next);
        int x = column.x;
        cover += column.cover;
        if (column.area != 0) {
            if (uint8_t coverage = coverageOf(int64_t{cover} * 512 - column.area)) {
                endRun();
                if (spanStart + spanLength != x) {
                    endSpan();
                    spanStart = x;
                }
                coverages[spanLength++] = coverage;
            }
            ++x;
        }
        if (!more || next.x <= x) continue;
        if (uint8_t coverage = coverageOf(int64_t{cover} * 512)) {
            endSpan();
            if (runEnd != x || runCoverage != coverage) {
                endRun();
                runStart = x;
                runCoverage = coverage;
            }
            runEnd = next.x;
        }
    }
    endSpan();
    endRun();
    WorkBudget::spend(1 + pixels / kPixelsPerOperation);
}

template <typename Generator>
void ScanlineRasterizer::renderSpans(SurfaceRenderer& renderer, Generator& generator) {
    struct Sink {
        SurfaceRenderer& renderer;
        Generator& generator;
        std::vector<Rgba>& colors;

        void run(int x, int y, int length, uint8_t coverage) { draw(x, y, length, nullptr, coverage); }
        void span(int x, int y, int length, const uint8_t* coverages) { draw(x, y, length, coverages, 0); }
        void draw(int x, int y, int length, const uint8_t* coverages, uint8_t coverage) {
            if (colors.size() < static_cast<size_t>(length)) colors.resize(static_cast<size_t>(length));
            if (!generator.generate(colors.data(), x, y, length)) return;
            renderer.blendColors(x, y, length, colors.data(), coverages, coverage);
        }
    };
    sweep(Sink{renderer, generator, m_colors});
}

}  // namespace kx
