// Properties of characters for breaking, ordering and drawing lines.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/common/text/scripts.h"
#include "engine/xwp/frame/text_direction.h"

namespace kx {

struct CCharAttr;

// ---- Scripts

enum class Script : uint8_t { other, neutral, digit, latin, hangul, cjk, arabic, hebrew, thai };
Script ScriptClass(int32_t code);
bool IsCjkOrHangul(int32_t code);
bool IsNeutralPunct(int32_t code);
// An accent, vowel sign or tone mark that belongs to the letter before it, or the second half of a surrogate
// pair.
bool IsAttachedMark(int32_t code);

// ---- Line breaks

// It has no width, and is only visible at the end of a line, where it is beyond the edge.
constexpr int32_t kSoftHyphen = 0xAD;

bool IsBreakSpace(int32_t code, uint8_t subKind);
// The first half of a surrogate pair that is an emoji or an ideograph.
constexpr bool IsEmojiHalf(int32_t code) {
    return (code >= 0xD83C && code <= 0xD83E) || (code >= 0xD840 && code <= 0xDBFF);
}
// Whether a line may break behind a sign without a space, as in "well-known" or "page?name=1".
bool MayBreakBehindSign(int32_t sign, int32_t next);
// Whether a line may break between two characters without a space: one of them must be of a script that is
// written without spaces, or an emoji.
bool MayBreakWithoutSpace(char32_t before, char32_t after, bool breaksKoreanWords);

// The part of a slide's line below its baseline. Wider line spacing is added above the text.
constexpr int32_t SlideLineDescent(int32_t size, int32_t lineHeight) {
    return std::min(size / 5, lineHeight / 6);
}

// ---- Vertical text. The direction is a TextDirection.

int32_t VerticalPunctuation(int32_t code, int32_t previous);
bool IsPairedInVertical(int32_t code, const CCharAttr& attr);
bool IsSidewaysInVertical(int32_t code, bool allSideways);
bool IsUprightInMode(uint8_t direction, int32_t code);
int32_t GlyphAngle(uint8_t direction, int32_t code);  // degrees
// `effects` has the flags for superscript and subscript (CharEffect).
bool NeedsAdvanceOffset(uint8_t direction, uint16_t effects);
int32_t GlyphOffset(uint8_t direction, uint16_t effects, int32_t position, int32_t cellSize, int32_t advance,
                    bool firstInCell);

}  // namespace kx
