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
    constexpr Type kTypes[] = {Type::title, Type::centredTitle, Type::subtitle, Type::body, Type::object};
    return document.m_bSlides && !document.m_bMasterEditing && frame.m_pPage && frame.getLastLine() &&
           std::ranges::count(kTypes, static_cast<Type>(frame.m_nPlaceholderType)) > 0 &&
           frame.m_nAutofit != Autofit::growFrame && !frame.m_bVerticalText && frame.getRotation() == 0;
}

// Below the top of the frame. Text in the middle of its frame leaves that on both sides.
struct Extent {
    explicit Extent(const CFrame& frame) {
        const CLine &first = *frame.getFirstLine(), &last = *frame.getLastLine();
        if (!first.isPlaced() || !last.isPlaced()) return;
        top = std::min(first.getTop(), 0);
        bottom = last.m_nBaseline + last.m_nDescent;
    }
    int32_t height() const { return bottom - top; }

    int32_t top = 0, bottom = 0;
};

bool LeavesSlide(const CFrame& frame) {
    const Extent text(frame);
    const int32_t start = frame.m_rcFrame.top;
    return start + text.bottom > frame.m_pPage->m_Size.height || (text.top < 0 && start + text.top < 0);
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
    for (int tries = 0; tries < kMostTries; ++tries) {
        const int32_t height = Extent(frame).height();
        if (height <= frame.getHeight()) return;
        // Smaller letters also make fewer lines.
        const double scale = std::clamp(std::sqrt(1.0 * frame.getHeight() / height), kLeast, kMost);
        if (!ShrinkText(document, frame, scale)) return;
        CCharAttr& typing = document.m_Caret->m_TypingAttr;
        typing = Shrunk(typing, scale);
    }
}

}  // namespace kx
