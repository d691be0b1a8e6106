#include "engine/common/text/thai_syllables.h"

#include <algorithm>

namespace kx {

namespace {

constexpr char16_t kOAng = 0x0E2D, kYoYak = 0x0E22, kHoHip = 0x0E2B, kSilencer = 0x0E4C;

// The letters of a text as Thai ones: Lao has the same order, 128 places further on.
class Letters {
public:
    explicit Letters(std::u16string_view text) : m_text(text) {}

    char16_t operator[](size_t index) const {
        if (index >= m_text.size()) return 0;
        const char16_t unit = m_text[index];
        return unit >= 0x0E80 && unit <= 0x0EFF ? unit - 0x80 : unit;
    }
    // The letter before `index`, without tone marks. Moves `index` there.
    char16_t before(size_t& index) const {
        while (index > 0 && IsToneMark((*this)[--index])) {
        }
        return (*this)[index];
    }

private:
    static bool IsToneMark(char16_t letter) { return letter >= 0x0E48 && letter <= 0x0E4B; }

    std::u16string_view m_text;
};

bool IsOneOf(std::u16string_view letters, char16_t letter) {
    return letters.find(letter) != std::u16string_view::npos;
}

bool IsConsonant(char16_t letter) { return letter >= 0x0E01 && letter <= 0x0E2E; }
bool IsDigit(char16_t letter) { return letter >= 0x0E50 && letter <= 0x0E59; }
// These are written before the consonant behind which they are spoken.
bool IsLeadingVowel(char16_t letter) { return letter >= 0x0E40 && letter <= 0x0E44; }
// Vowel signs that stand behind, above or below their consonant.
bool IsVowelSign(char16_t letter) {
    return (letter >= 0x0E30 && letter <= 0x0E3A) || letter == 0x0E45 || letter == 0x0E47;
}
bool IsSign(char16_t letter) { return IsVowelSign(letter) || (letter >= 0x0E48 && letter <= 0x0E4E); }

// Two consonants that begin a syllable together.
bool IsCluster(char16_t first, char16_t second) {
    if (first == kHoHip) return IsOneOf(u"งญนมยรลว", second);
    if (first == kOAng) return second == kYoYak;
    return IsOneOf(u"กขคตทปผพสจ", first) && IsOneOf(u"รลว", second);
}

bool HasOwnVowel(const Letters& text, size_t consonant) {
    const char16_t next = text[consonant + 1], last = text[consonant + 2];
    return IsSign(next) || (next == kOAng && !IsSign(last)) ||
           (IsCluster(text[consonant], next) && IsSign(last));
}

// A consonant that is written, but not spoken; it may have a vowel sign.
bool IsSilent(const Letters& text, size_t consonant) {
    return text[consonant + 1] == kSilencer ||
           (IsVowelSign(text[consonant + 1]) && text[consonant + 2] == kSilencer);
}

// Whether the consonant is the last of a syllable whose vowel is before it.
bool IsFinal(const Letters& text, size_t consonant) {
    if (IsOneOf(u"ฉถผฝสหอฮ", text[consonant])) return false;
    const char16_t vowel = text.before(consonant);
    return IsVowelSign(vowel) && vowel != 0x0E30 && vowel != 0x0E33;
}

}  // namespace

bool StartsThaiSyllable(std::u16string_view text, size_t index) {
    constexpr std::u16string_view kEndOfSyllable = u"\u0E2F\u0E30\u0E33\u0E46",
                                  kNeedsFinal = u"\u0E31\u0E37\u0E47";
    const Letters letters(text);
    const char16_t next = letters[index];
    if (IsLeadingVowel(next)) return true;
    if (IsDigit(next)) return !IsDigit(letters[index - 1]);
    if (!IsConsonant(next) || IsSilent(letters, index)) return false;

    size_t at = index;
    const char16_t last = letters.before(at);
    if (IsDigit(last) || last == kSilencer) return true;
    if (IsOneOf(kEndOfSyllable, last)) return true;
    if (!HasOwnVowel(letters, index)) return false;
    if (IsConsonant(last)) return !IsCluster(last, next) && IsFinal(letters, at);
    return !IsLeadingVowel(last) && !IsOneOf(kNeedsFinal, last);
}

}  // namespace kx
