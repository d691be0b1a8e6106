// Draws a page straight onto a canvas while the PDF core interprets it. No display list is kept, so this
// suits a page that is drawn only once.
#pragma once

#include "engine/pdf4/items/item_painter.h"
#include "engine/pdf4/record/page_source.h"

namespace kx::pdf {

class SkiaOutputDev {
public:
    explicit SkiaOutputDev(const RenderContext& target) : m_target(target) {}

    // Draws over the present content of the canvas, which is the backdrop for blend modes.
    void displayPage(const PageSource& source);

private:
    RenderContext m_target;
};

}  // namespace kx::pdf
