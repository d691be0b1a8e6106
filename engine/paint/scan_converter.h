// Turns outlines into rows of covered pixels: Anti-Grain Geometry's cells and clipper, with what the painter
// needs besides.
//
// Outlines come in as vertices in pixels, with the library's path commands, and every figure gets closed.
// Then one of the render operations, or `sweep` itself, takes the rows from top to bottom. The next vertex
// starts a new outline.
#pragma once

#include <agg_rasterizer_cells_aa.h>
#include <agg_rasterizer_scanline_aa_nogamma.h>
#include <agg_rasterizer_sl_clip.h>
#include <agg_trans_affine.h>

#include <cstdint>
#include <span>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/heap.h"
#include "engine/paint/device_context.h"
#include "engine/paint/paint_path.h"
#include "engine/paint/pixels565.h"

namespace kx {

// Squared coverage makes thin lines crisper.
enum class CoverageMode : uint8_t { raw, squared };

// Where figures close to when several make one outline: each to its own start; all to the point where the
// mode was set; or all to where the next one starts.
enum class FigureMode : uint8_t { standard, keepStart, keepFirstStart };

class ScanlineRasterizer {
public:
    CoverageMode coverageMode = CoverageMode::raw;
    FillRule fillRule = FillRule::winding;
    bool aliased = false;  // whole pixels only

    // Drops the outline. resetAll also puts back all settings but the clip box.
    void reset();
    void resetAll();
    // Ends before right and bottom. Drops the outline.
    void setClipBox(const VxRect& box);
    // Except in the standard mode, only closePolygon closes figures.
    void setFigureMode(FigureMode mode);

    void moveTo(double x, double y);
    void lineTo(double x, double y);
    void closePolygon();
    void addVertex(double x, double y, unsigned command);
    // The transform is the library's, or anything else with its `transform(&x, &y)`.
    template <typename Source, typename Transform = agg::trans_affine>
    void addPath(Source&& source, const Transform* transform = nullptr) {
        double x, y;
        source.rewind(0);
        for (unsigned command = source.vertex(&x, &y); !agg::is_stop(command);
             command = source.vertex(&x, &y)) {
            if (transform && agg::is_vertex(command)) transform->transform(&x, &y);
            addVertex(x, y, command);
        }
    }

    // The pixels with the outline's vertices in them, those that were clipped away too. Unset without any.
    VxRect getBounds() const;

    // Hands out the rows in pieces of two kinds:
    //     run(x, y, length, coverage)    pixels that are covered alike
    //     span(x, y, length, coverages)  a coverage for each pixel
    template <typename Sink>
    void sweep(Sink&& sink);

    void renderSolid(SurfaceRenderer& renderer, Rgba color);
    // Asks `bool generator.generate(Rgba* colors, int32_t x, int32_t y, int32_t length)` for the colours of
    // each piece; false leaves the piece out.
    template <typename Generator>
    void renderSpans(SurfaceRenderer& renderer, Generator& generator);

private:
    // What the edges through one pixel add up to.
    struct Column {
        int32_t x;
        int32_t cover;
        int64_t area;
    };
    // Takes the clipped edges, in 1/256 pixels.
    struct Edges {
        ScanlineRasterizer& rasterizer;
        void line(int x1, int y1, int x2, int y2);
    };

    void drawTo(PointD point);
    void include(PointD point);
    void addAliasedEdge(int x1, int y1, int x2, int y2);
    bool finish();
    int firstRow() const { return m_sums ? m_clipBox.top : m_cells.min_y(); }
    int lastRow() const { return m_sums ? m_clipBox.bottom : m_cells.max_y(); }
    void collectColumns(int y);
    uint8_t coverageOf(int64_t area) const;
    void foldCells();
    std::span<Column> sumsOfRow(int y) const;

    agg::rasterizer_cells_aa<agg::cell_aa> m_cells{kCellBlockLimit};
    agg::rasterizer_sl_clip<agg::ras_conv_dbl> m_clipper;
    VxRect m_clipBox{0, 0, 0, 0};
    HeapBlock m_sums;  // a Column for each pixel of the clip box, when there were too many cells
    bool m_finished = false;

    PointD m_start{0, 0};
    PointD m_current{0, 0};
    PointD m_min{0, 0};
    PointD m_max{0, 0};
    bool m_isEmpty = true;
    bool m_isDrawing = false;  // lines since the last move or close
    bool m_autoClose = true;
    FigureMode m_figureMode = FigureMode::standard;
    bool m_startIsKept = false;

    std::vector<Column> m_columns;
    std::vector<uint8_t> m_coverages;
    std::vector<Rgba> m_colors;

    static constexpr unsigned kCellBlockLimit = 1 << 20;
};

// ---- Templates

template <typename Sink>
void ScanlineRasterizer::sweep(Sink&& sink) {
    if (!finish()) return;
    for (int y = firstRow(); y <= lastRow(); ++y) {
        collectColumns(y);
        int spanStart = 0;
        int runStart = 0;
        int runEnd = 0;
        uint8_t runCoverage = 0;
        auto endSpan = [&] {
            int length = static_cast<int>(m_coverages.size());
            if (length != 0) sink.span(spanStart, y, length, m_coverages.data());
            m_coverages.clear();
        };
        auto endRun = [&] {
            if (runStart != runEnd) sink.run(runStart, y, runEnd - runStart, runCoverage);
            runStart = runEnd = 0;
        };

        int32_t cover = 0;
        for (size_t i = 0; i < m_columns.size(); ++i) {
            const Column& column = m_columns[i];
            int x = column.x;
            cover += column.cover;
            if (column.area != 0) {
                if (uint8_t coverage = coverageOf(int64_t{cover} * 512 - column.area)) {
                    endRun();
                    if (spanStart + static_cast<int>(m_coverages.size()) != x) {
                        endSpan();
                        spanStart = x;
                    }
                    m_coverages.push_back(coverage);
                }
                ++x;
            }
            int next = i + 1 < m_columns.size() ? m_columns[i + 1].x : x;
            if (next <= x) continue;
            if (uint8_t coverage = coverageOf(int64_t{cover} * 512)) {
                endSpan();
                if (runEnd != x || runCoverage != coverage) {
                    endRun();
                    runStart = x;
                    runCoverage = coverage;
                }
                runEnd = next;
            }
        }
        endSpan();
        endRun();
    }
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
