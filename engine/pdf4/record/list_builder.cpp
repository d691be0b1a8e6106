/*
 * Collects display items in painting order and merges neighbours that can be drawn as one. A text
 * run or a pile of strips is held back while it may still grow, and flush closes it before
 * anything that cannot continue it is recorded, so the order of painting is kept. Whatever reaches
 * the list goes through append, which crops its box to the clip and drops what cannot be seen. The
 * list is complete only after take, which flushes first and leaves the builder empty for further
 * use.
 */
#include "engine/pdf4/record/list_builder.h"

#include <algorithm>
#include <cmath>

#include "engine/pdf4/items/item_painter.h"
#include "engine/pdf4/record/clip_state.h"

namespace kx::pdf {

namespace {

void SetStyle(PdfDisplayItem& item, const ItemStyle& style) {
    item.clip = style.clip;
    item.colour = style.colour;
    item.blendMode = style.blendMode;
}

bool HasStyle(const PdfDisplayItem& item, const ItemStyle& style) {
    return item.colour == style.colour && item.blendMode == style.blendMode &&
           IsSameClip(item.clip, style.clip);
}

// Needs a run with at least one glyph, which addGlyph ensures by adding one to each run that it
// creates. The dot product rejects steps backwards, the cross product those off the line. With
// forward (1, 0) and the last pen at (10, 20), a pen at (18, 20.5) continues the run, but one at
// (18, 21) starts another.
bool FollowsOnBaseline(const PdfTextRunItem& run, CanvasPoint pen) {
    const CanvasPoint last = run.glyphs().back().pen, forward = run.binding().forward();
    const double dx = pen.x - last.x, dy = pen.y - last.y;
    return dx * forward.x + dy * forward.y >= 0 && std::fabs(dy * forward.x - dx * forward.y) < 1;
}

// Whether the strip has the same width, and is adjacent to the last one on the side where the pile grows.
bool ContinuesPile(std::span<const std::unique_ptr<PdfPictureItem>> pile, const PdfPictureItem& strip) {
    constexpr double kSlack = 1;  // base units
    const PdfPictureItem& last = *pile.back();
    const bool isBelow = strip.box.top > last.box.top;
    const bool touches =
        std::fabs(isBelow ? strip.box.top - last.box.bottom : strip.box.bottom - last.box.top) <= kSlack;
    // A single strip has no direction yet, so the second may lie on either side and fixes it for
    // the rest.
    return touches && (pile.size() == 1 || isBelow == (last.box.top > pile.front()->box.top)) &&
           strip.content().bitmap->width == last.content().bitmap->width &&
           strip.matrix()[0] == last.matrix()[0] && strip.matrix()[2] == last.matrix()[2];
}

}  // namespace

void ListBuilder::add(std::unique_ptr<PdfDisplayItem> item, const ItemStyle& style) {
    flush();
    SetStyle(*item, style);
    append(std::move(item));
}

void ListBuilder::addGlyph(RunGlyph glyph, const PdfFontBinding& binding, const TextPaint& paint,
                           const ItemStyle& style) {
    const bool continues = m_run && m_run->binding() == binding && m_run->textPaint() == paint &&
                           HasStyle(*m_run, style) && FollowsOnBaseline(*m_run, glyph.pen);
    if (!continues) {
        flush();
        m_run = std::make_unique<PdfTextRunItem>(binding, paint);
        SetStyle(*m_run, style);
    }
    m_run->addGlyph(std::move(glyph));
}

void ListBuilder::addStrip(std::unique_ptr<PdfPictureItem> strip, const ItemStyle& style) {
    constexpr size_t kMostStrips = 250;
    // A full pile is closed and the strip starts another, so no merged picture has more than 250
    // rows.
    const bool continues = !m_strips.empty() && m_strips.size() < kMostStrips &&
                           HasStyle(*m_strips.back(), style) && ContinuesPile(m_strips, *strip);
    if (!continues) flush();
    SetStyle(*strip, style);
    m_strips.push_back(std::move(strip));
}

DisplayList ListBuilder::take() {
    flush();
    return std::exchange(m_items, {});
}

void ListBuilder::append(std::unique_ptr<PdfDisplayItem> item) {
    item->box = Intersection(item->box, item->clip.box);
    // Boxes without width or height pass, because a thin line may have one. Only a clip without
    // area or a box outside it drops the item.
    const bool isSeen =
        HasArea(item->clip.box) && item->box.left <= item->box.right && item->box.top <= item->box.bottom;
    if (isSeen) m_items.push_back(std::move(item));
}

void ListBuilder::flush() {
    if (m_run) append(std::move(m_run));
    if (!m_strips.empty()) flushStrips();
}

void ListBuilder::flushStrips() {
    auto strips = std::exchange(m_strips, {});
    if (strips.size() == 1) return append(std::move(strips.front()));
    // A pile may have grown upwards. Row 0 of the merged bitmap must be the topmost strip.
    if (strips.front()->box.top > strips.back()->box.top) std::ranges::reverse(strips);
    const PdfPictureItem& first = *strips.front();
    const PixelBlockPtr pixels =
        NewTransparentPixels(first.content().bitmap->width, static_cast<int32_t>(strips.size()));
    for (int32_t y = 0; y < pixels->height; ++y)
        std::copy_n(strips[y]->content().bitmap->row(0), pixels->width * sizeof(CanvasColor), pixels->row(y));
    // Strips at 10 to 12, 12 to 14 and 14 to 16 give three rows with a vertical scale of 6 and an
    // offset of 10. The boxes still have their full height here, as only append crops them.
    const CanvasMatrix placement(first.matrix()[0], 0, first.matrix()[2], 0,
                                 strips.back()->box.bottom - first.box.top, first.box.top);
    auto merged = std::make_unique<PdfPictureItem>(std::make_shared<PdfImageContent>(PdfImageContent{pixels}),
                                                   placement);
    SetStyle(*merged, {first.clip, first.colour, first.blendMode});
    append(std::move(merged));
}

}  // namespace kx::pdf
