// Places the lines of a frame below each other, and the frames that are anchored in them.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/layout/layout_pass.h"
#include "engine/xwp/tableflow/table_fit.h"

namespace kx {

// Removes empty lines from this one on, and returns the first line with characters; null at the end of the
// text. The only line of a text is never removed.
CLine* removeEmptyLinesFrom(CLine* line);

// Whether tables in the text of this frame can be divided. In a vertical box or cell a table is one piece
// like a picture.
bool dividesTables(const CFrame& holder);

class FrameFiller {
public:
    // The obstacles are in the page's coordinates.
    FrameFiller(LayoutPass& pass, CFrame& frame, std::vector<CWrapRect> obstacles = {});
    // False for a frame that is anchored in itself. Then nothing may be placed.
    bool isOpen() const { return static_cast<bool>(m_entered); }

    // The frames with these ids are not placed here, and lines with their anchors move to the next frame.
    void defer(std::vector<int32_t> frameIds) { m_deferred = std::move(frameIds); }

    enum class Placed : uint8_t {
        unchanged,
        shifted,
        composed,
        refused,  // a table of which nothing fits, or a line with a frame that goes to the next page
    };
    // The line must be in the frame, and those before it placed. `room`, whose bottom is in the frame's axes,
    // is only for tables: for other lines the caller must check the baseline.
    Placed place(CLine& line, const TableRoom& room = {});

    // Places the lines that end above a limit, and with `mustPlace` the first one in any case. Returns the
    // first that does not fit; null when all do.
    CLine* fill(int32_t limit = kEndless, bool mustPlace = true);
    // The depth of the lines before `end`, with the frames that they flow around and the inset below.
    int32_t getDepthBefore(const CLine* end) const;

    // The given obstacles, and those of the frames that were placed since.
    const std::vector<CWrapRect>& getObstacles() const { return m_obstacles; }
    const std::vector<CFrame*>& getPlacedObstacles() const { return m_placed; }
    // Obstacles that extend above the line with their anchor, or into a column before it.
    const std::vector<CWrapRect>& getLateObstacles() const { return m_late; }

private:
    int32_t getTopBelowSides(const CLine& line) const;
    bool canShift(const CLine& line, int32_t top) const;
    bool compose(CLine& line, int32_t top, const TableRoom& room);
    bool holdsDeferred(const CLine& line) const;
    bool placeTable(CLine& line, TableRoom room);
    void placeParagraphObstacles(CLine& first, int32_t top);
    bool leavesLowTable(size_t firstObstacle);
    bool placeLineObstacles(CLine& line, int32_t top);
    bool placeObstacle(CFrame& frame, CLine& line, int32_t top);
    bool coversTextBefore(const CFrame& frame, const CLine& line, int32_t top) const;
    void placeFloating(CFrame& frame, CLine& line);
    void placeAnchoredFrames(CLine& line);
    void noteChange(const CLine& line, int32_t oldTop, bool movesFollowing);

    LayoutPass& m_pass;
    CWpDocument& m_document;
    CFrame& m_frame;
    LayoutPass::Entered m_entered;
    FrameAxes m_axes;
    std::vector<CWrapRect> m_obstacles;
    std::vector<CWrapRect> m_inAxes;  // the same in the frame's axes
    std::vector<CFrame*> m_placed;
    std::vector<CWrapRect> m_late;
    std::vector<int32_t> m_deferred;
};

}  // namespace kx
