// The position of a floating drawing, framed paragraph or table. The model has only offsets, so alignments
// are converted to offsets on the pages of the section that is being read.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/xwp/frame/frame.h"

namespace kx {
struct CSectionBreak;
}

namespace kx::word {

// Along one axis.
struct AxisPlacement {
    // `text` is the column or the paragraph, `character` also the line. `startArea` is the left or top margin
    // of the page, `endArea` the right or bottom one.
    enum class Base : uint8_t { margin, page, text, character, startArea, endArea };
    enum class Alignment : uint8_t { start, center, end };

    Base base = Base::text;
    std::optional<Alignment> alignment;  // overrides the offset
    int32_t offset = 0;                  // twips
    int32_t share = 0;                   // thousandths of the base, added to the offset

    friend bool operator==(const AxisPlacement&, const AxisPlacement&) = default;
};

struct Placement {
    AxisPlacement horizontal;
    AxisPlacement vertical;

    friend bool operator==(const Placement&, const Placement&) = default;
};

struct FloatingAnchor {
    Placement placement;
    WrapMode wrap = WrapMode::none;
    FrameInsets distances;  // to the text around it
    bool isBehindText = false;
    bool mayOverlap = true;       // others of its kind; else it stands beside those at its side of the column
    bool isLaidOutInCell = true;  // in a table, its place counts from its cell, whatever the base is
    int32_t zOrder = CFrameList::kTop;
};

// The surroundings of a text.
struct Room {
    const CSectionBreak& page;
    int32_t width;  // twips
    bool inHeaderFooter;
};

// The frame must have its size. A frame without text wrap in a header or footer is placed behind the page's
// text.
void applyAnchor(const Room& room, const FloatingAnchor& anchor, CFrame& frame);

// At the origin, and limited to the maximum size of a drawing.
VxRect BoxOfSize(int64_t width, int64_t height);

}  // namespace kx::word
