/*
 * Applies masked changes to a character record and works out which fields several records have in
 * common. applyMasked copies the fields named by the mask, leaving sizes to NewSize and effect
 * bits to NewEffects. intersectMask works the other way and clears the bits of a mask whose fields
 * differ. Both go through kEffectBits, so an effect with a mask bit of its own must be in that
 * table, apart from the script bits, which are handled separately.
 */
#include "engine/xwp/model/char_attr.h"

#include <algorithm>
#include <array>

namespace kx {

namespace {

constexpr uint16_t kDefaultSize = 200;
constexpr uint16_t kPoint = 20;

// The effects that a change names one by one.
struct EffectBit {
    uint32_t mask;
    uint16_t effect;
};
constexpr std::array<EffectBit, 11> kEffectBits{{{kMaskBold, kBold},
                                                 {kMaskItalic, kItalic},
                                                 {kMaskUnderline, kUnderline},
                                                 {kMaskStrikeThrough, kStrikeThrough},
                                                 {kMaskOutline, kOutline},
                                                 {kMaskInverse, kInverse},
                                                 {kMaskShadow, kShadow},
                                                 {kMaskShadowOption, kShadowOption},
                                                 {kMaskShadowVariant, kShadowVariant},
                                                 {kMaskEmboss, kEmboss},
                                                 {kMaskImprint, kImprint}}};

uint16_t TakeBits(uint16_t target, uint16_t source, uint16_t bits) {
    return static_cast<uint16_t>((target & ~bits) | (source & bits));
}

// Steps work in whole points: 210 twips count as 10 points, so grow gives 220 and shrink gives
// 180. Growing stops at 65520, the largest multiple of 20 that fits in 16 bits, and shrinking
// stops at one point. Without a step, a given size of 0 becomes 200.
uint16_t NewSize(uint16_t size, uint16_t given, SizeStep step) {
    int points = size / kPoint;
    switch (step) {
        case SizeStep::grow:
            return static_cast<uint16_t>(std::min((points + 1) * kPoint, 0xFFFF / kPoint * kPoint));
        case SizeStep::shrink:
            return static_cast<uint16_t>(std::max(points - 1, 1) * kPoint);
        default:
            return given ? given : kDefaultSize;
    }
}

// kMaskPlain acts only when the source has nothing but script bits. Otherwise it changes nothing
// by itself, and the effects named in the mask are copied one by one.
uint16_t NewEffects(uint16_t effects, uint16_t given, uint32_t mask) {
    if ((mask & kMaskPlain) && !(given & ~kScript)) {
        effects &= kScript;
    } else {
        for (auto [bit, effect] : kEffectBits) {
            if (mask & bit) effects = TakeBits(effects, given, effect);
        }
        // Copying one of the two can leave both set. The source's choice wins: imprint given to
        // embossed text removes emboss.
        if ((effects & kEmboss) && (effects & kImprint)) effects &= ~(given & kEmboss ? kImprint : kEmboss);
    }
    // Script bits survive the clearing above and change only through kMaskScript.
    return mask & kMaskScript ? TakeBits(effects, given, kScript) : effects;
}

}  // namespace

void CCharAttr::applyMasked(const CCharAttr& source, uint32_t mask, SizeStep step) {
    // The order matters: this sets both fonts, and kMaskFontLatin may then replace the Latin one.
    if (mask & kMaskFonts) fontIdFar = fontIdLatin = source.fontIdFar;
    if (mask & kMaskFontLatin) fontIdLatin = source.fontIdLatin;
    if (mask & (kMaskSizes | kMaskSizeLatin)) ownSize = 0;
    const bool isSmallCapital = smallCaps && !allCaps && size2 < size;
    if (isSmallCapital && (mask & (kMaskSizes | kMaskSizeLatin))) {
        // Small capitals keep their proportion: 200 with 160, set to 300, gives 300 * 160 / 200 =
        // 240. The old values are saved before size changes, and full cannot be 0 because size2 is
        // below it.
        const int64_t full = size, small = size2;
        size = NewSize(size, mask & kMaskSizeLatin ? source.size2 : source.size, step);
        size2 = static_cast<uint16_t>(size * small / full);
    } else {
        if (mask & kMaskSizes) size = NewSize(size, source.size, step);
        // With a step, kMaskSizes leaves size2 alone. It then moves only under kMaskSizeLatin,
        // from its own value.
        if ((mask & kMaskSizes) && step == SizeStep::none) size2 = size;
        if (mask & kMaskSizeLatin) size2 = NewSize(size2, source.size2, step);
    }
    effects = NewEffects(effects, source.effects, mask);
    if (mask & kMaskLetterSpacing) {
        letterSpacing = source.letterSpacing;
        spacingInTwips = source.spacingInTwips;
    }
    if (mask & kMaskWidthScale) widthScale = widthScale2 = source.widthScale;
    if (mask & kMaskTextColor) textColor = source.textColor;
    if (mask & kMaskShaded) shaded = source.shaded;
    if (mask & kMaskBackColor) backColor = source.backColor;
    if (mask & kMaskStyleId) styleId = source.styleId;
    if (mask & kMaskVerticalOffset) verticalOffset = source.verticalOffset;
}

bool CCharAttr::intersectMask(const CCharAttr& other, uint32_t& mask) {
    auto keepIf = [&](uint32_t bit, bool equal) {
        if (!equal) mask &= ~bit;
    };
    keepIf(kMaskFonts, fontIdFar == other.fontIdFar);
    keepIf(kMaskFontLatin, fontIdLatin == other.fontIdLatin);
    keepIf(kMaskSizes, size == other.size);
    keepIf(kMaskSizeLatin, size2 == other.size2);
    keepIf(kMaskLetterSpacing,
           letterSpacing == other.letterSpacing && spacingInTwips == other.spacingInTwips);
    keepIf(kMaskWidthScale, widthScale == other.widthScale);
    keepIf(kMaskTextColor, textColor == other.textColor);
    keepIf(kMaskBackColor, backColor == other.backColor);
    keepIf(kMaskShaded, shaded == other.shaded);
    keepIf(kMaskStyleId, styleId == other.styleId);
    keepIf(kMaskVerticalOffset, verticalOffset == other.verticalOffset);

    uint16_t different = effects ^ other.effects;
    keepIf(kMaskScript, !(different & kScript));
    keepIf(kMaskPlain, !(different & ~kScript));
    for (auto [bit, effect] : kEffectBits) {
        // How a shadow looks is only compared between those that have one.
        bool shadowDetail = effect == kShadowOption || effect == kShadowVariant;
        if (!shadowDetail || (effects & other.effects & kShadow)) keepIf(bit, !(different & effect));
    }
    // Comes after the comparisons, which need the effects as they were. Without it, a run of no
    // shadow, shadow A and shadow B would never compare A with B.
    if ((other.effects & kShadow) && !(effects & kShadow)) {
        effects = TakeBits(effects, other.effects, kShadowGroup);
    }
    return mask & kMaskAllCharFields;
}

// Leaving fields out is allowed, since findOrAdd checks candidates with ==. Records that differ
// only in those fields merely share a hash. A field that == ignored must not be added here.
size_t HashAttr(const CCharAttr& attr) {
    auto of = [](auto value) { return static_cast<uint64_t>(value); };
    return MixHash({of(attr.effects), of(attr.fontIdFar), of(attr.fontIdLatin), of(attr.size),
                    of(attr.textColor), of(attr.backColor), of(attr.styleId), of(attr.letterSpacing),
                    of(attr.languages.latin), of(attr.tracked)});
}

bool IsFieldResultChar(const CTextChar& cell) {
    return cell.getKind() == CharKind::text && (cell.getSubKind() & (kPageNumberText | kDateText));
}

}  // namespace kx
