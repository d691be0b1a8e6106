// An area that is filled with copies of a pattern cell, which is recorded once.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

class PdfTilingItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::tiling;

    // The copies lie whole steps away from the cell, in both directions, all over the item's clip.
    PdfTilingItem(DisplayList cell, CanvasPoint stepX, CanvasPoint stepY);

    Kind kind() const override { return kKind; }
    size_t memorySize() const override { return sizeof *this + MemorySizeOf(m_cell); }
    void draw(const RenderContext& context) const override;

private:
    void drawCopies(const RenderContext& context) const;

    DisplayList m_cell;
    CanvasRect m_cellBox;
    CanvasMatrix m_lattice;  // from steps to base units
};

}  // namespace kx::pdf
