#include "engine/xwp/edit/slide_text_fit.h"

#include <algorithm>
#include <cmath>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/font_spacing.h"
#include "engine/xwp/edit/text_edit.h"
#include "engine/xwp/format/format_targets.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/undo/format_records.h"

namespace kx {

namespace {

bool IsContent(const CWpDocument& document, const CFrame& frame) {
    using Type = PlaceholderType;
    if (!document.m_bSlides || document.m_bMasterEditing || !frame.m_pPage || frame.m_nPlaceholderType < 0)
        return false;
    const auto type = static_cast<Type>(frame.m_nPlaceholderType);
    return (type == Type::body || type == Type::object || type == Type::subtitle) && frame.getLastLine() &&
           frame.m_nAutofit != Autofit::growFrame && !frame.m_bVerticalText && frame.getRotation() == 0;
}

int32_t DepthOf(const CFrame& frame) {
    const CLine& last = *frame.getLastLine();
    return last.isPlaced() ? last.m_nBaseline + last.m_nDescent : 0;
}

bool LeavesSlide(const CFrame& frame) {
    return frame.m_rcFrame.top + DepthOf(frame) > frame.m_pPage->m_Size.height;
}

// In whole points. Small letters stay as they are.
uint16_t Shrunk(uint16_t size, double scale) {
    constexpr int32_t kPoint = 20, kSmallest = 10 * kPoint;
    const int32_t smaller = static_cast<int32_t>(size * scale) / kPoint * kPoint;
    return static_cast<uint16_t>(std::min<int32_t>(size, std::max(smaller, kSmallest)));
}

CCharAttr Shrunk(CCharAttr attr, double scale) {
    attr.size = Shrunk(attr.size, scale);
    attr.size2 = Shrunk(attr.size2, scale);
    return attr;
}

// False when nothing can get smaller.
bool ShrinkText(CWpDocument& document, const CFrame& frame, double scale) {
    const CRange text = getWholeText(frame);
    const auto lookOf = [&](const CTextChar& cell) {
        return document.m_CharAttrPool.findOrAdd(Shrunk(cell.getAttr(), scale));
    };
    const auto parts = text.getLineParts();
    const bool isChanged = std::ranges::any_of(parts, [&](const auto& part) {
        const auto& [line, from, to] = part;
        for (int32_t i = from; i < to; ++i)
            if (const CTextChar& cell = *line->getChar(i); lookOf(cell) != cell.attrIndex) return true;
        return false;
    });
    if (!isChanged) return false;
    const FontSpacing spacing(document, text);
    recordCharFormats(document, text, false);
    for (const auto& [line, from, to] : parts)
        for (int32_t i = from; i < to; ++i) line->getChar(i)->attrIndex = lookOf(*line->getChar(i));
    spacing.follow(text);
    layOutEdit(document, text);
    return true;
}

}  // namespace

bool isTextOnSlide(const CWpDocument& document, const CFrame* frame) {
    return frame && IsContent(document, *frame) && !LeavesSlide(*frame);
}

void keepTextOnSlide(CWpDocument& document, CFrame& frame) {
    constexpr double kMost = 0.95, kLeast = 0.5;
    constexpr int kMostTries = 8;
    if (!IsContent(document, frame) || !LeavesSlide(frame)) return;
    for (int tries = 0; tries < kMostTries && DepthOf(frame) > frame.getHeight(); ++tries) {
        // Smaller letters also make fewer lines.
        const double scale = std::clamp(std::sqrt(1.0 * frame.getHeight() / DepthOf(frame)), kLeast, kMost);
        if (!ShrinkText(document, frame, scale)) return;
        CCharAttr& typing = document.m_Caret->m_TypingAttr;
        typing = Shrunk(typing, scale);
    }
}

}  // namespace kx
