// A drawing whose luminosity or alpha is the opacity of other items (ISO 32000-1 11.6.5).
#pragma once

#include <array>

#include "engine/pdf4/items/item_painter.h"

namespace kx::pdf {

struct SoftMask {
    enum class Source : uint8_t { alpha, luminosity };

    SoftMask(DisplayList drawing, Source from);

    // Whether items are invisible outside the mask's drawing.
    bool hidesOutside() const;
    Coverage render(const RenderContext& context, const VxRect& area) const;

    DisplayList items;
    CanvasRect box;
    Source source;
    uint32_t backdrop = kBlack;         // under the items, for their luminosity
    std::array<uint8_t, 256> transfer;  // applied last
};

}  // namespace kx::pdf
