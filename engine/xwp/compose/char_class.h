// What breaking, ordering and drawing a line need to know of a character.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/common/text/scripts.h"

namespace kx {

struct CCharAttr;

// ---- Scripts

enum class Script : uint8_t { other, neutral, digit, latin, hangul, cjk, arabic, hebrew, thai };
Script ScriptClass(int32_t code);
bool IsCjkOrHangul(int32_t code);
bool IsNeutralPunct(int32_t code);
// An accent, vowel sign or tone that goes with the letter before it, or the second half of a surrogate pair.
bool IsAttachedMark(int32_t code);

// ---- Line breaks

// Without width. It is seen only where it ends a line, and is beyond the edge there.
constexpr int32_t kSoftHyphen = 0xAD;

bool IsBreakSpace(int32_t code, uint8_t subKind);
// Between two characters that no space parts: one of them is of a script that is written without spaces.
bool MayBreakWithoutSpace(char16_t before, char16_t after, bool breaksKoreanWords);

// How much of a line of a slide lies below its baseline. Wider spacing goes above the text.
constexpr int32_t SlideLineDescent(int32_t size, int32_t lineHeight) {
    return std::min(size / 5, lineHeight / 6);
}

// ---- Vertical text. The direction is CFrame::m_nTextDirection.

enum TextDirection : uint8_t {
    kHorizontalTurned = 1,  // East Asian characters lie on their side
    kVerticalEastAsian = 2,
    kTopToBottom = 3,
    kBottomToTop = 4,
    kStacked = 5,
    kStackedFromLeft = 6,
};
// The first line is at the left edge, not at the right one.
constexpr bool LinesRunFromLeft(uint8_t direction) {
    return direction == kBottomToTop || direction == kStackedFromLeft;
}

int32_t VerticalPunctuation(int32_t code, int32_t previous);
bool IsPairedInVertical(int32_t code, const CCharAttr& attr);
bool IsSidewaysInVertical(int32_t code, bool allSideways);
bool IsUprightInMode(uint8_t direction, int32_t code);
int32_t GlyphAngle(uint8_t direction, int32_t code);  // degrees
// `effects` tells whether the glyph is raised or lowered (CharEffect).
bool NeedsAdvanceOffset(uint8_t direction, uint16_t effects);
int32_t GlyphOffset(uint8_t direction, uint16_t effects, int32_t position, int32_t cellSize, int32_t advance,
                    bool firstInCell);

}  // namespace kx
