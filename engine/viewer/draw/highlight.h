// The colours of highlighted text: a box behind the characters, and the text itself.
#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "engine/common/geometry.h"

namespace kx {

class RasterPainter;

struct MarkLook {
    std::optional<uint32_t> box;   // 0x00BBGGRR; empty if the app wants no highlight
    uint8_t opacity = 255;         // of the box
    std::optional<uint32_t> text;  // empty if the letters keep their colour, which shows through the box
};

// `mark` is a MemoMark other than kMemoPlain.
MarkLook LookOfMark(uint8_t mark);

void DrawHighlightBox(RasterPainter& painter, std::span<const VxPoint> corners, const MarkLook& look);

}  // namespace kx
