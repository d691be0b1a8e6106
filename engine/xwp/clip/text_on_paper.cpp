/*
 * Decides whether a place is white, and changes the colour of text that goes to another
 * background. A shaded paragraph is not white; otherwise the fill of its frame decides, and
 * without one the page. Both colouring functions end in Recolor, which exchanges one exact colour
 * for another; darkenWhiteText treats the text itself and then leaves its objects to
 * takeTextColor.
 */
#include "engine/xwp/clip/text_on_paper.h"

#include <algorithm>
#include <vector>

#include "engine/image/bitmap/rgb.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/drawing/draw_object.h"
#include "engine/xwp/edit/text_fragment.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

static bool IsShaded(const CWpDocument& document, int32_t paraAttr) {
    return document.m_ParaAttrPool.get(paraAttr).shadeColor != ParaShading::kNone;
}

static bool HasFill(const CFrame& frame) {
    const CDrawObject* look = frame.getDrawObject();
    return look && look->m_Fill.isVisible();
}

// A picture is not taken as white, whatever colour is stored beside it.
static bool HasWhiteFill(const CFrame& frame) {
    if (!HasFill(frame)) return false;
    const CFillAttr& fill = frame.getDrawObject()->m_Fill;
    return fill.kind != FillKind::picture && fill.color == kWhite;
}

bool isWhitePage(const CWpDocument& document, CPage* page) {
    if (document.m_bSlides) {
        const CFrame* background = page ? findSlideBackground(document, *page) : nullptr;
        return !background || HasWhiteFill(*background);
    }
    const auto color = static_cast<uint32_t>(document.m_nBackgroundColor);
    return (color == kNoColor || color == kWhite) && !document.m_pBackgroundImage;
}

bool isOnWhite(const CWpDocument& document, const CFrame& text) {
    return HasFill(text) ? HasWhiteFill(text) : isWhitePage(document, text.m_pPage);
}

bool isOnWhite(const CWpDocument& document, const CLine& paragraph) {
    return !IsShaded(document, paragraph.m_nParaAttr) && isOnWhite(document, *paragraph.getFrame());
}

// Attributes are shared through the pool, so a changed copy is found or added there and the cell
// gets its index; other cells with the old index keep their colour.
static void Recolor(CWpDocument& document, CTextChar& cell, uint32_t from, uint32_t to) {
    CCharAttr attr = document.getCharAttr(cell);
    if (attr.textColor != from || attr.shaded) return;
    attr.textColor = to;
    cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
}

// The cells of a table are filled one by one; elsewhere text may lie on any filled part.
static bool IsOnFill(const CFrame& object, const std::vector<CFrame*>& parts, const CFrame& part) {
    if (object.getTable()) return HasFill(object) || HasFill(part);
    return std::ranges::any_of(parts, [](const CFrame* each) { return HasFill(*each); });
}

void takeTextColor(CWpDocument& document, TextFragment& objects, uint32_t from, uint32_t to) {
    if (from == to) return;
    for (const auto& [frame, below] : objects.frames) {
        // The frame itself is added to those it holds, so its own lines are treated too.
        std::vector<CFrame*> parts = frame->getHeldFrames(document);
        parts.push_back(frame.get());
        for (const CFrame* part : parts) {
            if (IsOnFill(*frame, parts, *part)) continue;
            for (CLine* line = part->getFirstLine(); line; line = line->getNextInList()) {
                if (IsShaded(document, line->m_nParaAttr)) continue;
                for (CTextChar& cell : line->m_Chars) Recolor(document, cell, from, to);
            }
        }
    }
}

// The heads belong to the paragraphs behind the first. A break is still judged by the paragraph
// that it ends, and the next head is taken after that: with "a", a break and "b", the first two
// use the given attribute and "b" uses heads[0].
void darkenWhiteText(CWpDocument& document, TextFragment& text, int32_t paraAttr) {
    auto next = text.heads.begin();
    for (CTextChar& cell : text.cells) {
        if (!IsShaded(document, paraAttr)) Recolor(document, cell, kWhite, 0);
        if (IsLineBreakChar(cell) && next != text.heads.end()) paraAttr = (next++)->paraAttr;
    }
    takeTextColor(document, text, kWhite, 0);
}

}  // namespace kx
