// Glyphs of one font, size and colour along one baseline. They are used to draw the text of a page and to
// extract it.
#pragma once

#include "engine/pdf4/items/glyph.h"

namespace kx::pdf {

// The font and text matrix of a run, in base units.
struct PdfFontBinding {
    uint64_t font = 0;  // identifies the font
    // The vectors of one em to the right and one em down in the glyph.
    CanvasPoint right{1, 0};
    CanvasPoint down{0, 1};
    double size = 1;
    int32_t direction = 0;    // writing direction: degrees clockwise from the right, 0 to 359
    bool isVertical = false;  // upright glyphs stacked downward
    bool isType3 = false;

    CanvasMatrix matrixAt(CanvasPoint origin) const {
        return {right.x, down.x, origin.x, right.y, down.y, origin.y};
    }
    // The unit vector along the baseline.
    CanvasPoint forward() const;
    friend bool operator==(const PdfFontBinding& a, const PdfFontBinding& b);
};

// A ligature is stored as its glyph with the first character, followed by entries without a shape for the
// other characters.
struct RunGlyph {
    GlyphPtr shape;                      // may be null
    CanvasPoint pen;                     // where its advance begins
    float advance = 0;                   // along the direction
    char32_t unicode = 0;                // 0 when the font does not say
    std::array<float, 2> originShift{};  // from the pen to the origin of the shape, in vertical writing

    CanvasPoint origin() const { return {pen.x + originShift[0], pen.y + originShift[1]}; }
};

struct TextStroke {
    uint32_t colour = kBlack;
    double width = 0;  // base units
    friend bool operator==(const TextStroke&, const TextStroke&) = default;
};

// With neither of them the text is invisible but can be selected and found, as on a scanned page.
struct TextPaint {
    bool isFilled = true;
    std::optional<TextStroke> stroke;
    friend bool operator==(const TextPaint&, const TextPaint&) = default;
};

class PdfTextRunItem final : public PdfDisplayItem {
public:
    static constexpr Kind kKind = Kind::textRun;

    explicit PdfTextRunItem(const PdfFontBinding& binding, TextPaint paint = {})
        : m_binding(binding), m_paint(paint) {}

    Kind kind() const override { return kKind; }
    size_t memorySize() const override { return sizeof *this + m_glyphs.capacity() * sizeof(RunGlyph); }
    void draw(const RenderContext& context) const override;

    void addGlyph(RunGlyph glyph);
    const PdfFontBinding& binding() const { return m_binding; }
    const TextPaint& textPaint() const { return m_paint; }
    const std::vector<RunGlyph>& glyphs() const { return m_glyphs; }

private:
    void strokeGlyphs(const RenderContext& context, CanvasPaint paint) const;

    PdfFontBinding m_binding;
    TextPaint m_paint;
    std::vector<RunGlyph> m_glyphs;
};

}  // namespace kx::pdf
