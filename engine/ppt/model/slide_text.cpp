/*
 * Works out what the text of a slide looks like where several properties decide together: the font
 * and size of a character, the colour of a shadow, the look of a bullet, and the wording of
 * numbers and dates. For numbered lists, NumberParagraphs counts through the whole text first; a
 * paragraph's number then goes to bulletText, which has FormatBulletNumber write it. The bullet
 * methods need a paragraph with a bullet, and bulletFormat also at least one run.
 */
#include "engine/ppt/model/slide_text.h"

#include <algorithm>
#include <array>

#include "engine/common/numbers.h"
#include "engine/common/text/letter_case.h"
#include "engine/common/text/scripts.h"
#include "engine/image/bitmap/pixel_color.h"
#include "engine/image/font/sign_fonts.h"
#include "engine/xwp/text/date_field.h"

namespace kx::ppt {

namespace {

constexpr double kLineHeight = 1.2;
constexpr int32_t kLevels = 9;
constexpr int32_t kHighestNumber = 32767;

std::u16string Decimal(int32_t number, std::u16string_view digits = u"0123456789") {
    std::u16string text;
    // Each decimal digit is an index into `digits`, which therefore needs ten characters, from
    // zero up.
    for (const char digit : IntToString(number)) text += digits[digit - '0'];
    return text;
}

std::u16string Roman(int32_t number, char16_t a) {
    static constexpr std::pair<int32_t, std::u16string_view> kNumerals[] = {
        {1000, u"M"}, {900, u"CM"}, {500, u"D"}, {400, u"CD"}, {100, u"C"}, {90, u"XC"}, {50, u"L"},
        {40, u"XL"},  {10, u"X"},   {9, u"IX"},  {5, u"V"},    {4, u"IV"},  {1, u"I"}};
    std::u16string text;
    // The values fall and include the subtractive pairs, so taking the largest that fits is
    // enough: 1994 becomes M, CM, XC, IV.
    for (const auto& [value, numeral] : kNumerals) {
        for (; number >= value; number -= value) text += numeral;
    }
    // Moves the capitals to the alphabet that starts at `a`; for u'A' nothing changes.
    for (char16_t& letter : text) letter += a - u'A';
    return text;
}

std::u16string Letters(int32_t number, char16_t a) {
    // The letter is repeated after each round of 26: 26 is Z, 27 is AA, 28 is BB and 53 is AAA.
    // The number must be at least 1.
    return std::u16string((number - 1) / 26 + 1, static_cast<char16_t>(a + (number - 1) % 26));
}

std::u16string Numeral(BulletNumber::Digits digits, int32_t number) {
    using enum BulletNumber::Digits;
    switch (digits) {
        case upperRoman:
            return Roman(number, u'A');
        case lowerRoman:
            return Roman(number, u'a');
        case upperLetter:
            return Letters(number, u'A');
        case lowerLetter:
            return Letters(number, u'a');
        case circled:
            // The circled characters are taken by their offset from the first, and only up to 10;
            // 11 is written with plain digits.
            return number <= 10 ? std::u16string(1, static_cast<char16_t>(u'①' + number - 1))
                                : Decimal(number);
        case ideographic:
            return Decimal(number, u"○一二三四五\uF9D1七八九");
        case arabic:
            break;
    }
    return Decimal(number);
}

}  // namespace

const std::u16string& TextRunFormat::faceOf(char16_t character) const {
    const auto within = [character](char16_t first, char16_t last) {
        return first <= character && character <= last;
    };
    const std::u16string* face = &faceName;
    if (IsInSymbolArea(character))
        face = &symbolFace;
    else if (within(0x0590, 0x0EFF) || within(0xFB1D, 0xFDFF) || within(0xFE70, 0xFEFC))
        face = &complexFace;
    else if (within(0x1100, 0x11FF) || within(0x2E80, 0xD7FF) || within(0xF900, 0xFFEF))
        face = &eastAsianFace;
    // A script without a face of its own uses the general one.
    return face->empty() ? faceName : *face;
}

int32_t TextRunFormat::sizeOf(char16_t character) const {
    constexpr int32_t kSmallPercent = 80;
    // Only characters that have a different capital shrink, so digits and real capitals keep the
    // full size. A small letter of size 200 gets 160.
    const bool isSmall = smallCaps && !allCaps && ToCapitalLetter(character) != character;
    return isSmall ? size * kSmallPercent / 100 : size;
}

uint32_t TextRunFormat::shadowColour(uint32_t background) const {
    constexpr uint32_t kTopBits = 0xF0F0F0;
    if (!shadow) return kNoColor;
    // A picture is as dark as it takes to read the text.
    const bool isLight = RedOf(color) + GreenOf(color) + BlueOf(color) > 3 * 0x80;
    if (background == kNoColor && isLight) return 0;
    // Only the upper four bits of each channel count, so 0xF5F8FF is treated like white.
    if ((background & kTopBits) == kTopBits) return 0xC0C0C0;
    // On a nearly black background the shadow is white, but grey if the letters are nearly white
    // too, or the two would merge.
    if ((background & kTopBits) == 0) return (color & kTopBits) == kTopBits ? 0x808080 : 0xFFFFFF;
    return color != 0 ? 0 : 0xFFFFFF;
}

int32_t TextSpacing::twips(int32_t largestSize) const {
    // A percentage refers to a line of 1.2 times the largest size: 50 percent at size 400 is 240.
    // The added half rounds the result.
    return unit == Unit::twips ? value : ToInt(kLineHeight * largestSize * value / 100 + 0.5);
}

bool TextParagraph::isEmpty() const {
    return std::ranges::all_of(runs, [](const TextRun& run) { return run.text.empty(); });
}

std::u16string TextParagraph::plainText() const {
    std::u16string text;
    for (const TextRun& run : runs) text += run.text;
    return text;
}

int32_t TextParagraph::largestSize() const {
    int32_t size = 0;
    for (const TextRun& run : runs) size = std::max(size, run.format.size);
    return size;
}

// Numbers are in the font of their text, but not in that of a sign before it.
static std::u16string FaceOfNumber(const std::vector<TextRun>& runs) {
    // Runs in a sign font are passed over. If no other run has text, the number gets the default
    // face.
    for (const TextRun& run : runs)
        if (!run.text.empty() && SignsOfFont(FindFontId(run.format.faceName)).empty())
            return run.format.faceName;
    return TextRunFormat().faceName;
}

TextRunFormat TextParagraph::bulletFormat() const {
    // The first run with text sets the format. If all are empty the first one does, so `runs` must
    // not be empty.
    const auto shown = std::ranges::find_if(runs, [](const TextRun& run) { return !run.text.empty(); });
    const TextRunFormat& first = (shown != runs.end() ? *shown : runs.front()).format;
    // A number ignores the bullet's own face and takes bold and italic from the text, while a sign
    // is never bold or italic. The percentage applies to both sizes, which keeps the scale between
    // them.
    const bool isNumber = std::holds_alternative<BulletNumber>(bullet->sign);
    return {.faceName = isNumber                   ? FaceOfNumber(runs)
                        : bullet->faceName.empty() ? first.faceName
                                                   : bullet->faceName,
            .size = MulDivRound(first.size, bullet->sizePercent, 100),
            .ownSize = MulDivRound(first.ownSize, bullet->sizePercent, 100),
            .color = bullet->color.value_or(first.color),
            .bold = isNumber && first.bold,
            .italic = isNumber && first.italic,
            .shadow = first.shadow,
            .emboss = first.emboss};
}

std::u16string TextParagraph::bulletText(int32_t number) const {
    if (const auto* scheme = std::get_if<BulletNumber>(&bullet->sign))
        return FormatBulletNumber(*scheme, number);
    const char16_t code = WithoutSymbolArea(std::get<BulletChar>(bullet->sign).character);
    // Codes below the space cannot be shown, so the default bullet replaces them.
    return {code < u' ' ? BulletChar().character : code};
}

bool ShapeTextFormat::isEmpty() const { return std::ranges::all_of(paragraphs, &TextParagraph::isEmpty); }

std::u16string ShapeTextFormat::plainText() const {
    std::u16string text;
    for (const TextParagraph& paragraph : paragraphs) {
        // The break goes before each paragraph but the first, so none is left at the end.
        if (&paragraph != &paragraphs.front()) text += u'\n';
        text += paragraph.plainText();
    }
    return text;
}

std::vector<int32_t> NumberParagraphs(const ShapeTextFormat& text) {
    struct List {
        const BulletNumber* scheme = nullptr;
        int32_t number = 0;
    };
    // One running list for each level; levels outside the range are clamped to the nearest.
    std::array<List, kLevels> lists;
    std::vector<int32_t> numbers;
    for (const TextParagraph& paragraph : text.paragraphs) {
        int32_t& number = numbers.emplace_back();
        // An empty paragraph keeps the number 0 and leaves the lists alone, so the count goes on
        // after it.
        if (paragraph.isEmpty()) continue;
        const auto list = lists.begin() + std::clamp(paragraph.level, 0, kLevels - 1);
        // Deeper lists end here and start anew: numbered paragraphs of one scheme starting at 1,
        // on levels 0, 1, 1, 0, 1, get 1, 1, 2, 2, 1.
        std::fill(list + 1, lists.end(), List{});
        // Without a number the scheme is null, which ends the list of this level when it is stored
        // below.
        const auto* scheme = paragraph.bullet ? std::get_if<BulletNumber>(&paragraph.bullet->sign) : nullptr;
        if (scheme) {
            const bool goesOn = list->scheme && *list->scheme == *scheme;
            number = goesOn ? list->number + 1 : std::clamp(scheme->start, 1, kHighestNumber);
        }
        *list = {scheme, number};
    }
    return numbers;
}

std::u16string FormatBulletNumber(const BulletNumber& scheme, int32_t number) {
    // Numbers below 1 count as 1, and those past the highest begin again: 32768 is written as 1.
    const std::u16string numeral = Numeral(scheme.digits, (std::max(number, 1) - 1) % kHighestNumber + 1);
    switch (scheme.punctuation) {
        case BulletNumber::Punctuation::period:
            return numeral + u'.';
        case BulletNumber::Punctuation::parenthesis:
            return numeral + u')';
        case BulletNumber::Punctuation::parentheses:
            return u'(' + numeral + u')';
        case BulletNumber::Punctuation::none:
            break;
    }
    return numeral;
}

std::u16string FormatSlideNumber(int32_t number) { return Decimal(std::max(number, 0)); }

std::u16string makeDateText(const DateTime& time, size_t format) {
    constexpr std::u16string_view kPatterns[] = {
        u"M/d/yyyy", u"EEEE, MMMM d, yyyy", u"d MMMM yyyy",        u"MMMM d, yyyy", u"d-MMM-yy", u"MMMM yy",
        u"MMM-yy",   u"M/d/yyyy h:mm a",    u"M/d/yyyy h:mm:ss a", u"hh:mm",        u"hh:mm:ss", u"h:mm a",
        u"h:mm:ss a"};
    // An index past the end takes the last pattern.
    const std::u16string_view pattern = kPatterns[std::min(format, std::size(kPatterns) - 1)];
    return std::u16string(FormatDate(time, pattern, DateLanguage::english).view());
}

}  // namespace kx::ppt
