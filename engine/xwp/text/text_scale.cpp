/*
 * Converts letter sizes between a text's own and those shown in a scale, and works the scale out
 * again from the letters. ShownInScale stores the unscaled size in ownSize; WithOwnSize restores
 * it, and FindTextScale compares it with the shown one.
 */
#include "engine/xwp/text/text_scale.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/common/numbers.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"

namespace kx {

namespace {

constexpr int32_t kPoint = 20;

uint16_t ToSize(double twips) { return static_cast<uint16_t>(std::clamp(ToInt(twips + 0.5), 1, 0xFFFF)); }

// That of Latin letters keeps its proportion: small capitals are smaller.
CCharAttr WithSize(CCharAttr attr, double size) {
    // Needs the old size for the ratio, so it comes before the line that replaces that. From 200
    // and 160 a new size of 100 gives 80.
    attr.size2 =
        attr.size2 == attr.size ? ToSize(size) : ToSize(size * attr.size2 / std::max<int>(attr.size, 1));
    attr.size = ToSize(size);
    return attr;
}

}  // namespace

int32_t ScaledTextSize(int32_t own, int32_t scale) {
    // 240 twips at 92500 are 11.1 points, shown as 11, which is 220 twips. One point is the least.
    return scale == kWholeText ? own : std::max(MulDivRound(own, scale, kWholeText * kPoint), 1) * kPoint;
}

CCharAttr ShownInScale(CCharAttr own, int32_t scale) {
    if (scale == kWholeText) return own;
    const uint16_t size = own.size;
    own = WithSize(own, ScaledTextSize(size, scale));
    own.ownSize = size;
    return own;
}

CCharAttr WithOwnSize(CCharAttr shown, int32_t scale) {
    const double own = shown.ownSize != 0 ? shown.ownSize : 1.0 * shown.size * kWholeText / scale;
    shown = WithSize(shown, own);
    shown.ownSize = 0;
    return shown;
}

int32_t FindTextScale(std::span<const CCharAttr* const> letters) {
    // Sizes were rounded to points, so each allows a range of scales.
    double least = 0, most = kWholeText + 1;
    for (const CCharAttr* letter : letters) {
        if (letter->ownSize == 0) continue;
        const double ofPoint = 1.0 * kWholeText * kPoint / letter->ownSize,
                     points = 1.0 * letter->size / kPoint;
        // With own size 240 and shown size 220, the scale lies between 87500 and about 95833, so
        // 92500 is chosen below.
        least = std::max(least, (points - 0.5) * ofPoint);
        most = std::min(most, (points + 0.5) * ofPoint);
    }
    if (least == 0) return kWholeText;
    const auto usual =
        std::ranges::find_if(kTextScales, [&](int32_t scale) { return least <= scale && scale < most; });
    if (usual != std::end(kTextScales)) return *usual;
    // If the letters contradict each other, least exceeds most and is itself the result.
    return std::clamp(ToInt((least + std::max(least, most)) / 2), 1, kWholeText);
}

int32_t getTextScale(const CWpDocument& document, const CFrame& frame) {
    std::vector<const CCharAttr*> letters;
    for (const CLine* line = frame.getFirstLine(); line; line = line->getNextInList()) {
        for (int32_t last = -1; const CTextChar& letter : line->m_Chars)
            if (std::exchange(last, letter.attrIndex) != letter.attrIndex)
                letters.push_back(&document.getCharAttr(letter));
    }
    return FindTextScale(letters);
}

int32_t getTextScaleToSave(const CWpDocument& document, const CFrame& frame) {
    return frame.m_Fit.rule == Autofit::shrinkText ? getTextScale(document, frame) : kWholeText;
}

}  // namespace kx
