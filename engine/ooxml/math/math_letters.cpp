/*
 * Replaces styled mathematical letters and digits by ordinary ones, using tables in which the
 * styles of an alphabet follow each other at a fixed distance.
 */
#include "engine/ooxml/math/math_letters.h"

namespace kx {

namespace {

// For the second unit of a character from U+1D400 to U+1D7FF; 0 for one that has no usual form.
char16_t UsualCharacter(char16_t unit) {
    constexpr std::u16string_view kGreek = u"ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡΘΣΤΥΦΧΨΩ∇αβγδεζηθικλμνξοπρςστυφχψω∂ϵϑϰϕϱϖ";
    constexpr std::u16string_view kLatin = u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    constexpr std::u16string_view kDigits = u"0123456789";
    constexpr struct {
        char16_t first, end;
        std::u16string_view characters;  // of each style
    } kBlocks[] = {{0xDC00, 0xDEA4, kLatin},
                   {0xDEA4, 0xDEA6, u"ıȷ"},
                   {0xDEA8, 0xDFCA, kGreek},
                   {0xDFCE, 0xE000, kDigits}};
    // A range is a whole number of styles long, so the remainder is the place in the alphabet:
    // U+1D465 has the unit 0xDC65, 0x65 is 101, and 101 % 52 is 49, an "x".
    for (const auto& [first, end, characters] : kBlocks)
        if (unit >= first && unit < end) return characters[(unit - first) % characters.size()];
    return 0;
}

}  // namespace

std::u16string WithUsualLetters(std::u16string_view text) {
    constexpr char16_t kFirstUnitOfStyled = 0xD835;
    std::u16string usual;
    while (!text.empty()) {
        const bool isPair = text.size() > 1 && text[0] == kFirstUnitOfStyled;
        const char16_t code = isPair ? UsualCharacter(text[1]) : u'\0';
        usual += code ? code : text[0];
        // Without a usual form the first unit is copied alone and the second follows in the next
        // round, so the pair stays whole.
        text.remove_prefix(code ? 2 : 1);
    }
    return usual;
}

}  // namespace kx
