// Builds one display list: of a page, a group, a pattern cell or a glyph. It combines glyphs to text runs and
// thin strips of an image to one picture, and drops items that are clipped away.
#pragma once

#include "engine/pdf4/items/picture_item.h"
#include "engine/pdf4/items/text_run.h"

namespace kx::pdf {

// How an item is composited with the page.
struct ItemStyle {
    ItemClip clip;
    uint32_t colour = kBlack;
    BlendMode blendMode = BlendMode::sourceOver;
};

class ListBuilder {
public:
    void add(std::unique_ptr<PdfDisplayItem> item, const ItemStyle& style);
    // Appends to the last run if the glyph has the same style and follows on its baseline.
    void addGlyph(RunGlyph glyph, const PdfFontBinding& binding, const TextPaint& paint,
                  const ItemStyle& style);
    // An unrotated picture of 32 bits that is one row high.
    void addStrip(std::unique_ptr<PdfPictureItem> strip, const ItemStyle& style);

    // Without the run or picture that may still grow.
    DisplayList& finishedItems() { return m_items; }
    DisplayList take();

private:
    void append(std::unique_ptr<PdfDisplayItem> item);
    void flush();
    void flushStrips();

    DisplayList m_items;
    std::unique_ptr<PdfTextRunItem> m_run;  // at most one of these two is in use
    std::vector<std::unique_ptr<PdfPictureItem>> m_strips;
};

}  // namespace kx::pdf
