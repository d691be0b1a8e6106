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

static void Darken(CWpDocument& document, CTextChar& cell) {
    CCharAttr attr = document.m_CharAttrPool.get(cell.attrIndex);
    if (attr.textColor != kWhite || attr.shaded) return;
    attr.textColor = 0;
    cell.attrIndex = document.m_CharAttrPool.findOrAdd(attr);
}

void darkenWhiteText(CWpDocument& document, TextFragment& text, int32_t paraAttr) {
    auto next = text.heads.begin();
    for (CTextChar& cell : text.cells) {
        if (!IsShaded(document, paraAttr)) Darken(document, cell);
        if (IsLineBreakChar(cell) && next != text.heads.end()) paraAttr = (next++)->paraAttr;
    }
    for (const auto& [frame, below] : text.frames) {
        std::vector<CFrame*> parts = frame->getHeldFrames();
        parts.push_back(frame.get());
        if (std::ranges::any_of(parts, [](const CFrame* part) { return HasFill(*part); })) continue;
        for (const CFrame* part : parts) {
            for (CLine* line = part->getFirstLine(); line; line = line->getNextInList()) {
                if (IsShaded(document, line->m_nParaAttr)) continue;
                for (CTextChar& cell : line->m_Chars) Darken(document, cell);
            }
        }
    }
}

}  // namespace kx
