// Where something floats: a drawing, a framed paragraph or a table. The model knows only offsets, so
// alignments become offsets here, for the pages of the section that is being read.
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
    // `text` is the column or the paragraph, `character` also the line. The two areas are the page's margins
    // themselves: the left or top one, and the other.
    enum class Base : uint8_t { margin, page, text, character, startArea, endArea };
    enum class Alignment : uint8_t { start, center, end };

    Base base = Base::text;
    std::optional<Alignment> alignment;  // in place of the offset
    int32_t offset = 0;                  // twips
    int32_t share = 0;                   // thousandths of the base, besides the offset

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
    int32_t zOrder = CFrameList::kTop;
};

// Where a text is.
struct Room {
    const CSectionBreak& page;
    int32_t width;  // twips
    bool inHeaderFooter;
};

// The frame has its size. One in a header or footer that no text flows around lies behind the page's text.
void applyAnchor(const Room& room, const FloatingAnchor& anchor, CFrame& frame);

// At the origin, and no larger than a drawing can be.
VxRect BoxOfSize(int64_t width, int64_t height);

}  // namespace kx::word
