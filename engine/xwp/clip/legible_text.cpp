/*
 * Changes the colours of letters in pasted text and finds the colour that lies behind a place. The
 * colour behind is sought from the inside out: the paragraph's shade, the fill of the frame, then
 * the page. Both functions that change text go through Recolor, which walks the cells and the
 * frames of a fragment and asks a callback for each new colour.
 */
#include "engine/xwp/clip/legible_text.h"

#include <algorithm>
#include <vector>

#include "engine/image/bitmap/legible_color.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/slide_source.h"

namespace kx {

namespace {

bool HasFill(const CFrame& frame) {
    const CDrawObject* look = frame.getDrawObject();
    return look && look->m_Fill.isVisible();
}

// The cells of a table are filled one by one; elsewhere text may lie on any filled part.
bool IsOnFill(const CFrame& object, const std::vector<CFrame*>& parts, const CFrame& part) {
    if (object.getTable()) return HasFill(object) || HasFill(part);
    return std::ranges::any_of(parts, [](const CFrame* each) { return HasFill(*each); });
}

uint32_t ShadeOr(const CWpDocument& document, int32_t paraAttr, uint32_t behind) {
    const uint32_t shade = document.m_ParaAttrPool.get(paraAttr).shadeColor;
    return shade == ParaShading::kNone ? behind : shade;
}

// `colorOf` gives the colour for each letter that has none behind it, and whose frame has none.
template <typename ColorOf>
void Recolor(CWpDocument& document, TextFragment& text, int32_t paraAttr, ColorOf colorOf) {
    const auto recolor = [&](CTextChar& cell, int32_t format) {
        CCharAttr attr = document.getCharAttr(cell);
        if (attr.shaded || attr.textColor == colorOf(attr.textColor, format)) return;
        attr.textColor = colorOf(attr.textColor, format);
        cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
    };
    // The first paragraph has the format passed in, and each later one that of the next head. A
    // paragraph mark belongs to the paragraph that it ends, so it is recoloured before the format
    // changes.
    auto next = text.heads.begin();
    for (CTextChar& cell : text.cells) {
        recolor(cell, paraAttr);
        if (IsLineBreakChar(cell) && next != text.heads.end()) paraAttr = (next++)->paraAttr;
    }
    for (const auto& [frame, below] : text.frames) {
        std::vector<CFrame*> parts = frame->getHeldFrames(document);
        parts.push_back(frame.get());
        for (const CFrame* part : parts) {
            if (IsOnFill(*frame, parts, *part)) continue;
            for (CLine* line = part->getFirstLine(); line; line = line->getNextInList())
                for (CTextChar& cell : line->m_Chars) recolor(cell, line->m_nParaAttr);
        }
    }
}

}  // namespace

uint32_t getColorBehind(CWpDocument& document, const CPage* page) {
    const auto own = static_cast<uint32_t>(document.m_nBackgroundColor);
    // Only plain paper has a colour to rely on. Elsewhere the colour of new text is taken, and
    // what is legible with it stands for the ground.
    if (!document.m_bSlides && !document.m_pBackgroundImage && own != kNoColor) return own;
    return LegibleColorOn(NewTextColorOn(document, page));
}

uint32_t getColorBehind(CWpDocument& document, const CFrame& text) {
    // A picture has no single colour, so the page decides.
    const bool hasColor = HasFill(text) && text.getDrawObject()->m_Fill.kind != FillKind::picture;
    return hasColor ? text.getDrawObject()->m_Fill.color : getColorBehind(document, text.m_pPage);
}

uint32_t getColorBehind(CWpDocument& document, const CLine& paragraph) {
    return ShadeOr(document, paragraph.m_nParaAttr, getColorBehind(document, *paragraph.getFrame()));
}

void keepLegible(CWpDocument& document, TextFragment& text, const PastedGround& ground) {
    if (ground.before == ground.now) return;
    Recolor(document, text, ground.paraAttr, [&](uint32_t color, int32_t paraAttr) {
        const uint32_t behind = ShadeOr(document, paraAttr, ground.now);
        // An unknown old ground counts as legible. White letters from a black ground change on
        // white paper, but grey ones that could not be read before keep their colour.
        const bool wasLegible = !ground.before || IsLegible(color, *ground.before);
        return wasLegible && !IsLegible(color, behind) ? LegibleColorOn(behind) : color;
    });
}

void takeTextColor(CWpDocument& document, TextFragment& objects, uint32_t from, uint32_t to) {
    Recolor(document, objects, 0, [&](uint32_t color, int32_t paraAttr) {
        // With kNoColor as the fallback, the same value coming back means that the paragraph has
        // no shade.
        return color == from && ShadeOr(document, paraAttr, kNoColor) == kNoColor ? to : color;
    });
}

}  // namespace kx
