// The shape of a glyph, shared by the text runs that show it. It does not depend on its font object.
#pragma once

#include <functional>

#include "engine/pdf4/items/display_item.h"
#include "platform/canvas/canvas.h"

namespace kx::pdf {

// Measured in ems from its origin on the baseline, with y growing downward.
class PdfGlyph {
public:
    // Rasterises the unrotated glyph at a size in pixels, with its origin a fraction of a pixel to the right
    // of (0, 0).
    using Rasteriser = std::function<Coverage(double size, double shift)>;

    explicit PdfGlyph(CanvasPath outline, Rasteriser rasteriser = nullptr);
    // The glyph of a Type 3 font, recorded in base units; `toEm` converts them to ems. A stencil takes the
    // colour of its text run, other drawings keep their own.
    PdfGlyph(DisplayList drawing, const CanvasMatrix& toEm, bool isStencil);

    uint64_t serial() const { return m_serial; }  // unique in the process
    const CanvasRect& box() const { return m_box; }
    bool isBlank() const { return m_outline.isEmpty() && m_drawing.empty(); }
    bool takesColour() const { return m_takesColour; }
    const CanvasPath& outline() const { return m_outline; }        // empty for a drawing
    const Rasteriser& rasteriser() const { return m_rasteriser; }  // of a built-in font, else null
    const DisplayList& drawing() const { return m_drawing; }
    const CanvasMatrix& drawingToEm() const { return m_toEm; }

private:
    static inline uint64_t s_count = 0;

    uint64_t m_serial = ++s_count;
    CanvasPath m_outline;
    Rasteriser m_rasteriser;
    DisplayList m_drawing;
    CanvasMatrix m_toEm;
    CanvasRect m_box;
    bool m_takesColour = true;
};

using GlyphPtr = std::shared_ptr<const PdfGlyph>;

inline PdfGlyph::PdfGlyph(CanvasPath outline, Rasteriser rasteriser)
    : m_outline(std::move(outline)), m_rasteriser(std::move(rasteriser)), m_box(m_outline.bounds()) {}

inline PdfGlyph::PdfGlyph(DisplayList drawing, const CanvasMatrix& toEm, bool isStencil)
    : m_drawing(std::move(drawing)),
      m_toEm(toEm),
      m_box(toEm.mapRect(BoundsOf(m_drawing))),
      m_takesColour(isStencil) {}

}  // namespace kx::pdf
