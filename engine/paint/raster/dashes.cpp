/*
 * Cuts a path into dashes, but only where it runs in or near the visible area. CutIntoDashes walks
 * the path and passes its commands to a DashCutter, which clips each line and joins adjoining
 * visible lines into a piece. A piece is dashed when the line leaves the area, a new figure begins
 * or the path ends. The length counted along the figure includes the hidden parts, so the dashes
 * keep their places whichever part is visible.
 */
#include "engine/paint/raster/dashes.h"

#include <agg_clip_liang_barsky.h>
#include <agg_conv_dash.h>

#include <cmath>
#include <numeric>

#include "engine/paint/raster/visible_lines.h"

namespace kx {

namespace {

class DashCutter {
public:
    // Brings the phase into one period, also from below 0: with a period of 5, -1 becomes 4.
    DashCutter(std::span<const double> pattern, double phase, const agg::rect_d& visible)
        : m_pattern(pattern),
          m_period(std::accumulate(pattern.begin(), pattern.end(), 0.0)),
          m_phase(phase - std::floor(phase / m_period) * m_period),
          m_visible(visible) {}

    void moveTo(PointD point) {
        finishPiece();
        m_start = m_at = point;
        m_length = m_phase;
    }
    void lineTo(PointD point) {
        PointD from = m_at, to = point;
        unsigned clipped = agg::clip_line_segment(&from.x, &from.y, &to.x, &to.y, m_visible);
        if (clipped < 4) {
            // Bit 1 means that the start was moved, bit 2 the end, and 4 or more that nothing is
            // visible.
            if (clipped & 1) finishPiece();
            if (m_piece.total_vertices() == 0) {
                m_piece.move_to(from.x, from.y);
                // With dashes of 3 and gaps of 2, a line that becomes visible 12 from the start
                // begins 2 into a dash.
                m_pieceStart = std::fmod(m_length + std::hypot(from.x - m_at.x, from.y - m_at.y), m_period);
                m_pieceLength = 0;
            }
            m_piece.line_to(to.x, to.y);
            m_pieceLength += std::hypot(to.x - from.x, to.y - from.y);
        }
        if (clipped & 6) finishPiece();
        m_length += std::hypot(point.x - m_at.x, point.y - m_at.y);
        m_at = point;
    }
    void close() { lineTo(m_start); }

    PaintPath finish() {
        finishPiece();
        return std::move(m_dashes);
    }

private:
    static constexpr double kMostPeriods = 300'000;

    void finishPiece() {
        if (m_piece.total_vertices() == 0) return;
        // Counts over all pieces: once the limit is reached, this piece and all later ones are
        // solid, while earlier ones stay dashed.
        m_periods += m_pieceLength / m_period;
        if (m_periods < kMostPeriods) {
            agg::conv_dash<PaintPath> dashed(m_piece);
            for (size_t i = 0; i + 1 < m_pattern.size(); i += 2)
                dashed.add_dash(m_pattern[i], m_pattern[i + 1]);
            dashed.dash_start(m_pieceStart);
            m_dashes.concat_path(dashed);
        } else {
            m_dashes.concat_path(m_piece);
        }
        m_piece.remove_all();
    }

    std::span<const double> m_pattern;
    double m_period;
    double m_phase;
    agg::rect_d m_visible;
    PointD m_start{0, 0}, m_at{0, 0};
    double m_length = 0;  // of the figure so far, and the phase
    PaintPath m_piece;    // a visible part
    double m_pieceStart = 0;
    double m_pieceLength = 0;
    double m_periods = 0;  // of all pieces
    PaintPath m_dashes;
};

}  // namespace

PaintPath CutIntoDashes(PaintPath& path, std::span<const double> pattern, const VxRect& visible,
                        const agg::trans_affine* turn, double phase) {
    // Wide enough that no end of a cut line shows.
    double margin = 2 * std::accumulate(pattern.begin(), pattern.end(), 0.0);
    DashCutter cutter(pattern, phase, BoundsBefore(turn, visible, margin));
    double x = 0, y = 0;
    path.rewind(0);
    for (unsigned command = path.vertex(&x, &y); !agg::is_stop(command); command = path.vertex(&x, &y)) {
        if (agg::is_move_to(command)) {
            cutter.moveTo({x, y});
        } else if (agg::is_vertex(command)) {
            cutter.lineTo({x, y});
        } else if (agg::is_close(command)) {
            cutter.close();
        }
    }
    return cutter.finish();
}

}  // namespace kx
