// Puts the lines of one frame below each other, and what hangs in them where it belongs.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/xwp/compose/bounded.h"
#include "engine/xwp/layout/layout_pass.h"
#include "engine/xwp/tableflow/table_fit.h"

namespace kx {

// The first line from this one on that has characters; those before it are removed. Null at the end of the
// text, whose only line stays even when it is empty.
CLine* removeEmptyLinesFrom(CWpDocument& document, CLine* line);

// Whether a table in its text is laid out at its place, and divided there. In a vertical box or cell it is
// one piece like a picture.
bool dividesTables(const CFrame& holder);

class FrameFiller {
public:
    // The obstacles are in the page's coordinates.
    FrameFiller(LayoutPass& pass, CFrame& frame, std::vector<CWrapRect> obstacles = {});
    // False for a frame that hangs in itself. Place nothing then.
    bool isOpen() const { return static_cast<bool>(m_entered); }

    // The frames with these ids take no room here, and their lines go on to the next frame.
    void defer(std::vector<int32_t> frameIds) { m_deferred = std::move(frameIds); }

    enum class Placed : uint8_t {
        unchanged,
        shifted,
        composed,
        refused,  // a table of which nothing fits, or a line with a deferred frame
    };
    // The line is in the frame, and those before it are placed. Only a table minds the room, whose bottom
    // is in the frame's axes; whether any other line fits, the caller sees from its baseline.
    Placed place(CLine& line, const TableRoom& room = {});

    // Places the lines that end above a limit, and with `mustPlace` the first in any case. Answers the first
    // that does not; null when all do.
    CLine* fill(int32_t limit = kEndless, bool mustPlace = true);
    // Where the lines before one end, with the frames that they flow around and the inset below.
    int32_t getDepthBefore(const CLine* end) const;

    // Those given, and those of the frames that have found their place since.
    const std::vector<CWrapRect>& getObstacles() const { return m_obstacles; }
    const std::vector<CFrame*>& getPlacedObstacles() const { return m_placed; }
    // Of frames with a fixed place on the page, which reach above the line that brought them.
    const std::vector<CWrapRect>& getLateObstacles() const { return m_late; }

private:
    bool canShift(const CLine& line, int32_t top) const;
    bool compose(CLine& line, int32_t top, const TableRoom& room);
    bool holdsDeferred(const CLine& line) const;
    bool placeTable(CLine& line, TableRoom room);
    void placeParagraphObstacles(CLine& first, int32_t top);
    bool placeLineObstacles(CLine& line, int32_t top);
    bool placeObstacle(CFrame& frame, CLine& line, int32_t top);
    void placeFloating(CFrame& frame, CLine& line);
    void placeAnchoredFrames(CLine& line);
    void noteChange(const CLine& line, int32_t oldTop, bool movesFollowing);

    LayoutPass& m_pass;
    CWpDocument& m_document;
    CFrame& m_frame;
    LayoutPass::Entered m_entered;
    FrameAxes m_axes;
    std::vector<CWrapRect> m_obstacles;
    std::vector<CWrapRect> m_inAxes;  // the same, as the composer takes them
    std::vector<CFrame*> m_placed;
    std::vector<CWrapRect> m_late;
    std::vector<int32_t> m_deferred;
};

}  // namespace kx
