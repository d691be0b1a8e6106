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
// Their stem is where an upper mark would be.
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

ThaiPlacement ThaiMarkOffset(const CTextMeasure& measure, std::u16string_view text, int32_t index) {
    auto at = [text](int32_t i) {
        return i >= 0 && static_cast<size_t>(i) < text.size() ? text[i] : char16_t{0};
    };
    const char16_t unit = at(index);
    if (!IsThai(unit)) return {};

    const char16_t previous = at(index - 1), beforePrevious = at(index - 2), next = at(index + 1);
    const int32_t width = measure.getPlainCharWidth(unit);
    const int32_t height = measure.getLineHeight();
    const bool isUpperMark = ThaiClass(unit) == ThaiKind::upperMark;
    const bool combines = IsThaiCombinable(previous, unit);

    // Some fonts have their upper marks above all vowels already, others directly above the consonant.
    auto raiseOver = [&](char16_t vowel) { return std::min(height / 4, measure.getRiseAbove(unit, vowel)); };

    ThaiPlacement place;
    if (combines) {
        place.advance = -width;
        if (next == kSaraAm && isUpperMark) place.y = -raiseOver(next);
    } else if (unit == kSaraAm && (IsWithin(previous, kMaiEk, 0x0E4B) || IsConsonant(previous))) {
        // Its ring belongs over the consonant, where many fonts have it already.
        place.advance = -std::max(0, width / 3 - measure.getOverhang(unit));
        if (place.advance != 0 && beforePrevious == kNoNu) {
            place.x = -(height / 10);
            place.y = -(height / 20);
        }
    }

    const ThaiKind before = ThaiClass(previous);
    const bool followsMark =
        before == ThaiKind::upperMark || before == ThaiKind::upperVowel || before == ThaiKind::lowerVowel;
    const int32_t besideMark = followsMark && width < height / 4 ? height / 4 : 0;
    switch (ThaiClass(unit)) {
        case ThaiKind::upperVowel:
            if (HasTallStem(previous)) {
                place.x -= height / 6;
            } else if (unit == kSaraUee) {
                place.x -= height / 20;
            } else if (unit == kMaiHanAkat) {
                place.y -= height / 20;
                place.x += previous == kMoMa ? height / 10 : height / 20;
            } else {
                place.x += besideMark;
            }
            break;
        case ThaiKind::lowerVowel:
            place.x += besideMark;
            break;
        case ThaiKind::upperMark:
            if (HasTallStem(previous)) {
                place.x -= height / 6;
            } else if (!combines) {
                place.x += besideMark;
            } else if (before == ThaiKind::upperVowel) {
                place.y -= raiseOver(previous);
            } else if (previous != kNoNu) {
                if (next == kSaraAm && unit == kMaiTho) place.x += height / 6;
            } else if (unit == kMaiEk) {
                place.x -= (height + 8) / 16;
            }
            break;
        default:
            break;
    }
    return place;
}

int32_t ThaiCharWidthInContext(const CTextMeasure& measure, char16_t previous, char16_t unit,
                               int32_t knownWidth) {
    if (unit == 0) return 0;
    const char16_t pair[] = {previous, unit};
    const int32_t width = knownWidth > 0 ? knownWidth : measure.getPlainCharWidth(unit);
    return width + ThaiMarkOffset(measure, {pair, 2}, 1).advance;
}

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
    return std::any_of(text.begin(), text.end(), IsThai) ? ThaiStringWidth(measure, text)
                                                         : measure.getThaiStringWidth(text);
}

std::optional<int32_t> ScriptCharWidth(const CTextMeasure& measure, char16_t& unit,
                                       const CharNeighbours& neighbours) {
    if (unit == 0x0D || unit == 0x09 || unit == 0x0B || unit == 0xA0) return std::nullopt;
    if (IsThai(unit)) return ThaiCharWidthInContext(measure, neighbours.previous, unit);
    if (IsArabicDiacritic(unit)) return 0;
    if (IsWithin(unit, 0x0590, 0x06FF)) {
        auto skip = [](char16_t near, char16_t far) { return IsArabicDiacritic(near) ? far : near; };
        unit = ArabicContextForm(unit, skip(neighbours.previous, neighbours.beforePrevious),
                                 skip(neighbours.next, neighbours.afterNext));
    }
    return measure.getPlainCharWidth(unit);
}

// ---- Vietnamese

char16_t ComposeVietnameseChar(char16_t base, char16_t mark) {
    constexpr std::u16string_view kBases = u"AÂĂEÊIOÔƠUƯYaâăeêioôơuưy";
    constexpr std::u16string_view kMarks = u"\u0300\u0301\u0303\u0309\u0323";
    constexpr std::u16string_view kComposed =
        u"ÀÁÃẢẠẦẤẪẨẬẰẮẴẲẶÈÉẼẺẸỀẾỄỂỆÌÍĨỈỊÒÓÕỎỌỒỐỖỔỘỜỚỠỞỢÙÚŨỦỤỪỨỮỬỰỲÝỸỶỴ"
        u"àáãảạầấẫẩậằắẵẳặèéẽẻẹềếễểệìíĩỉịòóõỏọồốỗổộờớỡởợùúũủụừứữửựỳýỹỷỵ";
    static_assert(kComposed.size() == kBases.size() * kMarks.size());
    const size_t letter = kBases.find(base), tone = kMarks.find(mark);
    return letter == kBases.npos || tone == kMarks.npos ? 0 : kComposed[letter * kMarks.size() + tone];
}

namespace {

// Composes in place. `keep(from, to)` is called in order for each unit that moves from one index to another.
template <typename Keep>
void Compose(std::u16string& text, Keep keep) {
    size_t length = 0;
    for (size_t i = 0; i < text.size(); ++i, ++length) {
        const char16_t composed = i + 1 < text.size() ? ComposeVietnameseChar(text[i], text[i + 1]) : 0;
        keep(i, length);
        text[length] = composed != 0 ? composed : text[i];
        if (composed != 0) ++i;
    }
    text.resize(length);
}

}  // namespace

void ComposeVietnameseText(std::u16string& text, std::vector<uint8_t>& marks) {
    if (std::none_of(text.begin(), text.end(), IsCombiningMark)) return;
    marks.resize(text.size());
    Compose(text, [&](size_t from, size_t to) { marks[to] = marks[from]; });
    marks.resize(text.size());
}

void ComposeVietnameseString(RefString& text) {
    const std::u16string_view units = text.view();
    if (std::none_of(units.begin(), units.end(), IsCombiningMark)) return;
    std::u16string composed(units);
    Compose(composed, [](size_t, size_t) {});
    text = RefString(composed);
}

}  // namespace kx
