/*
 * Decides where Thai marks are drawn and how much width each Thai character adds to its text.
 * ThaiMarkOffset gathers a character, its neighbours and its size in a ThaiContext, finds its
 * place on the consonant, and then corrects that place by the kind that ThaiClass gives. The width
 * functions add the resulting advance to the measured width, so a mark that combines counts as 0.
 * Nothing is kept between calls; the font comes from the CTextMeasure passed in.
 */
#include "engine/image/font/thai_vietnamese.h"

#include <algorithm>
#include <string>

#include "engine/common/text/characters.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/arabic_forms.h"

namespace kx {

namespace {

constexpr char16_t kSaraAm = 0x0E33, kMaiHanAkat = 0x0E31, kSaraUee = 0x0E37, kMaiEk = 0x0E48,
                   kMaiTho = 0x0E49;
constexpr char16_t kNoNu = 0x0E19, kPoPla = 0x0E1B, kFoFa = 0x0E1D, kFoFan = 0x0E1F, kMoMa = 0x0E21;

constexpr bool IsConsonant(char16_t unit) { return unit >= 0x0E01 && unit <= 0x0E2E; }
constexpr bool IsWithin(char16_t unit, char16_t first, char16_t last) {
    return first <= unit && unit <= last;
}
// Letters whose stem stands where an upper mark would be.
constexpr bool HasTallStem(char16_t unit) { return unit == kPoPla || unit == kFoFa || unit == kFoFan; }

}  // namespace

// ---- Thai

ThaiKind ThaiClass(char16_t unit) {
    if (IsWithin(unit, 0x0E47, 0x0E4D)) return ThaiKind::upperMark;
    if (unit == kMaiHanAkat || IsWithin(unit, 0x0E34, 0x0E37) || unit == 0x0E4E) return ThaiKind::upperVowel;
    if (IsWithin(unit, 0x0E38, 0x0E3A)) return ThaiKind::lowerVowel;
    if (IsWithin(unit, 0x01, 0x1F) || unit == 0x7F || unit == 0x2026 || unit == 0x20AC)
        return ThaiKind::control;
    return ThaiKind::base;
}

// A tone mark as `previous` reaches the default, so a mark after it keeps its own width. In
// 0x0E01, 0x0E35, 0x0E48 the vowel combines with the consonant and the tone mark with the vowel,
// which leaves the consonant's width alone.
bool IsThaiCombinable(char16_t previous, char16_t unit) {
    if (IsConsonant(previous))
        return unit == kMaiHanAkat || IsWithin(unit, 0x0E34, 0x0E3A) || IsWithin(unit, 0x0E47, 0x0E4E);
    switch (previous) {
        case 0x0E34:
        case 0x0E38:
            return IsWithin(unit, 0x0E48, 0x0E4D);
        case kMaiHanAkat:
        case 0x0E36:
        case 0x0E39:
            return IsWithin(unit, 0x0E48, 0x0E4B);
        case 0x0E35:
        case kSaraUee:
            return IsWithin(unit, 0x0E47, 0x0E4B);
        default:
            return false;
    }
}

namespace {

// A Thai character with its neighbours, and its size.
struct ThaiContext {
    // The first five members are filled by position; the initializers below use them, so they must
    // stay declared first.
    const CTextMeasure& measure;
    char16_t beforePrevious, previous, unit, next;
    bool combines = IsThaiCombinable(previous, unit);
    int32_t width = measure.getPlainCharWidth(unit);
    int32_t height = measure.getLineHeight();

    // Some fonts have their upper marks above all vowels already, others directly above the consonant.
    int32_t riseOver(char16_t vowel) const { return std::min(height / 4, measure.getRiseAbove(unit, vowel)); }
    // For a narrow mark that does not combine with the mark before it.
    int32_t shiftFromMark() const {
        const ThaiKind before = ThaiClass(previous);
        const bool followsMark =
            before == ThaiKind::upperMark || before == ThaiKind::upperVowel || before == ThaiKind::lowerVowel;
        // With a line height of 40, a mark 6 wide moves by 10, and one 10 or wider stays.
        return followsMark && width < height / 4 ? height / 4 : 0;
    }
};

// The place of the character on the consonant, before the corrections for its own shape.
ThaiPlacement PlaceOnConsonant(const ThaiContext& c) {
    ThaiPlacement place;
    if (c.combines) {
        // Takes back the whole width: a mark 12 wide gets -12 and adds nothing to the line.
        place.advance = -c.width;
        if (c.next == kSaraAm && ThaiClass(c.unit) == ThaiKind::upperMark) place.y = -c.riseOver(c.next);
    } else if (c.unit == kSaraAm && (IsWithin(c.previous, kMaiEk, 0x0E4B) || IsConsonant(c.previous))) {
        // Its ring belongs over the consonant, where many fonts have it already.
        place.advance = -std::max(0, c.width / 3 - c.measure.getOverhang(c.unit));
        // The advance takes back a third of the width, less what the glyph already overlaps: width
        // 18 and overhang 2 give -4. When it is 0 the font has done the work, and the glyph is not
        // moved either.
        if (place.advance != 0 && c.beforePrevious == kNoNu) {
            place.x = -(c.height / 10);
            place.y = -(c.height / 20);
        }
    }
    return place;
}

void ShiftUpperVowel(const ThaiContext& c, ThaiPlacement& place) {
    // The stem is tested first, so 0x0E37 on such a letter moves by a sixth of the height and not
    // also by a twentieth.
    if (HasTallStem(c.previous)) {
        place.x -= c.height / 6;
    } else if (c.unit == kSaraUee) {
        place.x -= c.height / 20;
    } else if (c.unit == kMaiHanAkat) {
        place.y -= c.height / 20;
        place.x += c.previous == kMoMa ? c.height / 10 : c.height / 20;
    } else {
        place.x += c.shiftFromMark();
    }
}

void ShiftUpperMark(const ThaiContext& c, ThaiPlacement& place) {
    if (HasTallStem(c.previous)) {
        place.x -= c.height / 6;
    } else if (!c.combines) {
        // Handled before the vowel test, so that the branches below can rely on the mark sitting
        // on a letter or vowel.
        place.x += c.shiftFromMark();
    } else if (ThaiClass(c.previous) == ThaiKind::upperVowel) {
        // Raised by at most a quarter of the line height, on top of any rise for a following
        // 0x0E33.
        place.y -= c.riseOver(c.previous);
    } else if (c.previous != kNoNu) {
        if (c.next == kSaraAm && c.unit == kMaiTho) place.x += c.height / 6;
    } else if (c.unit == kMaiEk) {
        // Rounds a sixteenth of the height: 40 gives 48 / 16 = 3.
        place.x -= (c.height + 8) / 16;
    }
}

}  // namespace

ThaiPlacement ThaiMarkOffset(const CTextMeasure& measure, std::u16string_view text, int32_t index) {
    // Neighbours beyond either end read as 0, which is neither Thai nor a consonant and so matches
    // no rule.
    const auto at = [text](int32_t i) {
        return i >= 0 && static_cast<size_t>(i) < text.size() ? text[i] : char16_t{0};
    };
    if (!IsThai(at(index))) return {};

    const ThaiContext context{measure, at(index - 2), at(index - 1), at(index), at(index + 1)};
    ThaiPlacement place = PlaceOnConsonant(context);
    switch (ThaiClass(context.unit)) {
        case ThaiKind::upperVowel:
            ShiftUpperVowel(context, place);
            break;
        case ThaiKind::lowerVowel:
            place.x += context.shiftFromMark();
            break;
        case ThaiKind::upperMark:
            ShiftUpperMark(context, place);
            break;
        default:
            break;
    }
    return place;
}

int32_t ThaiCharWidthInContext(const CTextMeasure& measure, char16_t previous, char16_t unit,
                               int32_t knownWidth) {
    if (unit == 0) return 0;
    // Two units suffice here, because the advance depends on these alone; the units further away
    // affect just x and y.
    const char16_t pair[] = {previous, unit};
    const int32_t width = knownWidth > 0 ? knownWidth : measure.getPlainCharWidth(unit);
    return width + ThaiMarkOffset(measure, {pair, 2}, 1).advance;
}

// The index must lie within the text. Other scripts are read as whole characters, so that a
// surrogate pair is measured once.
int32_t GetCharWidthThaiAware(const CTextMeasure& measure, std::u16string_view text, size_t index) {
    return IsThai(text[index]) ? ThaiCharWidthInContext(measure, index > 0 ? text[index - 1] : 0, text[index])
                               : measure.getThaiCharWidth(CharacterAt(text, index));
}

int32_t ThaiStringWidth(const CTextMeasure& measure, std::u16string_view text) {
    int32_t width = 0;
    for (size_t i = 0; i < text.size(); ++i)
        width += ThaiCharWidthInContext(measure, i > 0 ? text[i - 1] : 0, text[i]);
    return width;
}

int32_t StringWidthThaiAware(const CTextMeasure& measure, std::u16string_view text) {
    // One Thai unit anywhere sends the whole text through the contextual sum.
    return std::any_of(text.begin(), text.end(), IsThai) ? ThaiStringWidth(measure, text)
                                                         : measure.getThaiStringWidth(text);
}

std::optional<int32_t> ScriptCharWidth(const CTextMeasure& measure, char16_t& unit,
                                       const CharNeighbours& neighbours) {
    // The caller must supply these widths itself.
    if (unit == 0x0D || unit == 0x09 || unit == 0x0B || unit == 0xA0) return std::nullopt;
    if (IsThai(unit)) return ThaiCharWidthInContext(measure, neighbours.previous, unit);
    if (IsArabicDiacritic(unit)) return 0;
    if (IsWithin(unit, 0x0590, 0x06FF)) {
        // Letters join across a diacritic, so the neighbour behind it decides the form. For
        // letter, diacritic, letter, the first one is shaped by the third unit.
        auto skip = [](char16_t near, char16_t far) { return IsArabicDiacritic(near) ? far : near; };
        unit = ArabicContextForm(unit, skip(neighbours.previous, neighbours.beforePrevious),
                                 skip(neighbours.next, neighbours.afterNext));
    }
    // Measured after the replacement, since a contextual form can differ in width from the plain
    // letter.
    return measure.getPlainCharWidth(unit);
}

}  // namespace kx
