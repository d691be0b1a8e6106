// Collects the items of one display list: a page's, or that of a group, a pattern cell or a glyph. It gathers
// glyphs into text runs and thin strips of an image into one picture, and drops what is clipped away.
#pragma once

#include "engine/pdf4/items/picture_item.h"
#include "engine/pdf4/items/text_run.h"

namespace kx::pdf {

// How an item mixes with the page.
struct ItemStyle {
    ItemClip clip;
    uint32_t colour = kBlack;
    BlendMode blendMode = BlendMode::sourceOver;
};

class ListBuilder {
public:
    void add(std::unique_ptr<PdfDisplayItem> item, const ItemStyle& style);
    // Goes on with the last run when the glyph looks the same and follows on its baseline.
    void addGlyph(RunGlyph glyph, const PdfFontBinding& binding, const TextPaint& paint,
                  const ItemStyle& style);
    // A level picture of 32 bits that is one row high.
    void addStrip(std::unique_ptr<PdfPictureItem> strip, const ItemStyle& style);

    // Without those that may still grow.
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
