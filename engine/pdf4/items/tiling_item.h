// An area filled with a tiling pattern, whose cell is recorded once.
#pragma once

#include "engine/pdf4/items/display_item.h"

namespace kx::pdf {

class PdfTilingItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::tiling;

    // The cell is repeated at multiples of both steps, over the whole clip of the item.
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
