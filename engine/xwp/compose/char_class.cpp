/*
 * Classifies characters for the layout of lines: their script, whether a line may break beside
 * them, and how they are turned and shifted in vertical text. The functions keep no state and work
 * from code ranges and small sets of signs. ScriptClass also serves IsCjkOrHangul, and through it
 * IsUpright, on which both IsUprightInMode and GlyphAngle rest, so these two agree about which
 * characters stand upright.
 */
#include "engine/xwp/compose/char_class.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "engine/common/text/characters.h"
#include "engine/common/text/thai_syllables.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/letter_marks.h"
#include "engine/xwp/model/char_attr.h"
#include "engine/xwp/model/settings.h"

namespace kx {

namespace {

struct CodeRange {
    int32_t first;
    int32_t last;
};

// The ranges must be sorted.
bool IsIn(std::span<const CodeRange> ranges, int32_t code) {
    // Finds the first range that does not end before the code; as they are sorted, a code below
    // its start lies in a gap. In the table of IsNeutralPunct, 0x35 leads to the range from 0x3A
    // and is therefore outside.
    auto range = std::ranges::find_if(ranges, [code](const CodeRange& at) { return code <= at.last; });
    return range != ranges.end() && code >= range->first;
}

bool IsOneOf(std::u16string_view set, int32_t code) { return std::ranges::find(set, code) != set.end(); }

}  // namespace

// ---- Scripts

Script ScriptClass(int32_t code) {
    // The first match wins. Neutral signs come last, so a code that an earlier test accepts keeps
    // its script even if their wide ranges contain it.
    if (IsAsciiDigit(code)) return Script::digit;
    if (IsAsciiLetter(code)) return Script::latin;
    if (IsHangul(code)) return Script::hangul;
    const bool isBopomofo = (code >= 0x3100 && code <= 0x312F) || (code >= 0x31A0 && code <= 0x31BF);
    if (IsIdeograph(code) || isBopomofo) return Script::cjk;
    if (IsHebrewOrArabic(code)) return code >= 0x0600 ? Script::arabic : Script::hebrew;
    if (code >= 0x0E01 && code <= 0x0E7E) return Script::thai;
    return IsNeutralPunct(code) ? Script::neutral : Script::other;
}

bool IsCjkOrHangul(int32_t code) {
    const Script script = ScriptClass(code);
    return script == Script::hangul || script == Script::cjk;
}

bool IsNeutralPunct(int32_t code) {
    static constexpr CodeRange kRanges[] = {
        {0x0020, 0x002F}, {0x003A, 0x0040}, {0x005B, 0x0060}, {0x007B, 0x00BF}, {0x02C6, 0x02C9},
        {0x02D8, 0x0385}, {0x0387, 0x0387}, {0x2013, 0x207F}, {0x20A3, 0x215E}, {0x2190, 0x2482},
        {0xFF01, 0xFF0F}, {0xFF1A, 0xFF20}, {0xFF3B, 0xFF40}, {0xFF5B, 0xFFE6}};
    return IsIn(kRanges, code);
}

bool IsAttachedMark(int32_t code) {
    const bool isVariation = code >= 0xFE00 && code <= 0xFE0F;
    return IsLetterMark(code) || IsLowSurrogate(code) || isVariation;
}

// ---- Line breaks

bool IsBreakSpace(int32_t code, uint8_t subKind) {
    return code == ' ' || (code >= 0x09 && code <= 0x0C) || (code >= 0x81 && code <= 0x83) ||
           (code == 0x80 && subKind == 2);
}

// As the Unicode line breaking algorithm has it.
bool MayBreakBehindSign(int32_t sign, int32_t next) {
    constexpr std::u16string_view kBreakBehind = u"-|!?\\\u2010\u2013\u2014\u2026", kOpening = u"([{";
    constexpr std::u16string_view kBeforeOpening = u")]},.:;%+$\u20AC\u2212", kMoney = u"$\u00A3\u00A5\u20AC";
    // What may not begin a line overrules all the other rules. Otherwise "-" allows a break before
    // "k" or "$", but not before "=", which is neutral and no sign of money; ")" allows one just
    // before an opening bracket.
    if (WpDefaults::isLineStartForbidden(next)) return false;
    if (IsOneOf(kOpening, next)) return IsOneOf(kBreakBehind, sign) || IsOneOf(kBeforeOpening, sign);
    return IsOneOf(kBreakBehind, sign) && (!IsNeutralPunct(next) || IsOneOf(kMoney, next));
}

bool MayBreakWithoutSpace(char32_t before, char32_t after, bool breaksKoreanWords) {
    const auto isWithoutSpaces = [&](char32_t character) {
        constexpr char32_t kFirstHangul = 0xAC00, kLastHangul = 0xD7AF;
        // Hangul syllables are decided here, before the general test for East Asian characters
        // could allow the break against the setting.
        if (kFirstHangul <= character && character <= kLastHangul) return breaksKoreanWords;
        const bool isWideSign =
            (character >= 0x3000 && character <= 0x303F) || (character >= 0xFF00 && character <= 0xFFFF);
        const bool isEmoji = character >= 0x1F000 && character <= 0x1FBFF;
        return IsThaiOrLao(character) || isWideSign || isEmoji || UsesEastAsianFont(character);
    };
    // In an abbreviation or a number.
    if ((before == u'.' || before == u',') && IsThaiOrLao(after)) return false;
    // One character of such a script is enough, so a line may break between a Latin letter and an
    // ideograph. The signs forbidden at the start or end of a line still prevent it.
    return (isWithoutSpaces(before) || isWithoutSpaces(after)) &&
           !WpDefaults::isLineStartForbidden(static_cast<int32_t>(after)) &&
           !WpDefaults::isLineEndForbidden(static_cast<int32_t>(before));
}

// ---- Vertical text

int32_t VerticalPunctuation(int32_t code, int32_t previous) {
    // The character before a full stop decides: the one in "3.5" becomes a middle dot, the one
    // behind a word an ideographic full stop.
    if (code == ',') return u'、';
    if (code == '.') return IsAsciiDigit(previous) ? u'·' : u'。';
    return code;
}

bool IsPairedInVertical(int32_t code, const CCharAttr& attr) {
    return attr.pairsInOneCell && !attr.sideways && IsAsciiAlnum(code);
}

bool IsSidewaysInVertical(int32_t code, bool allSideways) {
    constexpr std::u16string_view kAlways =
        u"\"'()-<=>[]_`{}~\u00A8\u00B0\u2018\u2019\u201C\u201D\u2025\u2026\u2032\u2033\u2103\u212B\u223C"
        u"\u3014\u3015\u30FC\uA2D0\uA2D1\uFF08\uFF09\uFFE0\uFFE1\uFFE5";
    if (IsOneOf(kAlways, code) || (code >= 0x3008 && code <= 0x3011)) return true;
    return allSideways && !IsOneOf(u"·、。", code);
}

// In East Asian vertical text: Han, Hangul, and kana except the long vowel mark.
static bool IsUpright(int32_t code) { return IsCjkOrHangul(code) || (code >= 0x3041 && code <= 0x30FA); }

bool IsUprightInMode(uint8_t direction, int32_t code) {
    // Two directions depend on the character, the stacked ones keep all upright, and the remaining
    // ones none.
    if (direction == kHorizontalTurned || direction == kVerticalEastAsian) return IsUpright(code);
    return direction == kStacked || direction == kStackedFromLeft;
}

// In the two mixed directions an ideograph is a quarter turn back from a letter: 270 against 0 in
// one, 0 against 90 in the other.
int32_t GlyphAngle(uint8_t direction, int32_t code) {
    switch (direction) {
        case kHorizontalTurned:
            return IsUpright(code) ? 270 : 0;
        case kVerticalEastAsian:
            return IsUpright(code) ? 0 : 90;
        case kTopToBottom:
            return 90;
        case kBottomToTop:
            return 270;
        default:
            return 0;
    }
}

// For the vertical directions this follows the use of `advance` in GlyphOffset: stacked and East
// Asian text does without it for superscript, and text from top to bottom needs it just for
// superscript and subscript. The two must be changed together.
bool NeedsAdvanceOffset(uint8_t direction, uint16_t effects) {
    switch (direction) {
        case kVerticalEastAsian:
        case kStacked:
        case kStackedFromLeft:
            return !(effects & kSuperscript);
        case kTopToBottom:
            return effects & kScript;
        default:
            return direction == kBottomToTop;
    }
}

int32_t GlyphOffset(uint8_t direction, uint16_t effects, int32_t position, int32_t cellSize, int32_t advance,
                    bool firstInCell) {
    const bool raised = effects & kSuperscript, lowered = effects & kSubscript;
    // With a cell of 40 and an advance of 20, half is 10 and quarter is 10 + 5 = 15. Superscript
    // and subscript use half of the advance as their extent.
    const int32_t half = advance >> 1, quarter = (cellSize >> 2) + (advance >> 2);
    const int32_t inset = raised || lowered ? quarter : 0, extent = raised || lowered ? half : advance;
    switch (direction) {
        case kHorizontalTurned:
            return firstInCell ? position + extent : position;
        case kVerticalEastAsian:
        case kStacked:
            // With the same numbers, plain text is moved by 20 - 10 = 10 and so is centred in the
            // cell, while superscript begins at its middle, 20.
            return position + (cellSize >> 1) - (raised ? 0 : half);
        case kTopToBottom:
            // Plain text stays in place here; with these numbers superscript moves by 15 and
            // subscript by 15 - 10 = 5.
            return position + inset - (lowered ? extent : 0);
        case kBottomToTop:
            if (firstInCell) return position - (raised ? quarter : 0);
            return position - inset - (lowered ? 0 : extent);
        case kStackedFromLeft:
            // The cell lies on the other side of the position, so half of it is subtracted: -30
            // for plain text and -20 for superscript.
            return position - (cellSize >> 1) - (raised ? 0 : half);
        default:
            return position;
    }
}

}  // namespace kx
