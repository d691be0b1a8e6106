/*
 * Text operations on UTF-16 buffers: appending numbers and names, changing case, replacing,
 * searching with wildcards, and deciding when a sheet name needs quotes. Most change the caller's
 * buffer in place. The wildcard search splits the pattern at its stars; findWildcard looks for a
 * place for each part, MatchFixedPart tries the part there, and TakeComposed reads the single
 * letters on both sides. The quoting test joins several independent checks, one of which is
 * enough.
 */
#include "engine/sheet/text/string_buffer.h"

#include <algorithm>
#include <charconv>

#include "engine/common/text/characters.h"
#include "engine/common/text/composed_letters.h"
#include "engine/common/text/letter_case.h"

namespace kx::sheet {

namespace {

// Reads one letter for the search: one in several characters counts as the precomposed character.
char16_t TakeComposed(std::u16string_view text, size_t& at, CharacterForm form) {
    // There must be a character at this position; MatchFixedPart checks that for text and pattern
    // before it calls.
    char16_t unit = text[at++];
    while (at < text.size() && IsLetterPart(text[at])) {
        const char16_t composed = ComposeLetter(unit, text[at]);
        // The two do not combine, so this part is left to begin the next letter.
        if (composed == 0) break;
        unit = composed;
        ++at;
    }
    return form(unit);
}

// Matches the pattern up to its next star or its end, and moves both positions there.
bool MatchFixedPart(std::u16string_view text, size_t& at, std::u16string_view pattern, size_t& patternAt,
                    CharacterForm form) {
    while (patternAt < pattern.size() && pattern[patternAt] != '*') {
        if (at == text.size()) return false;
        if (pattern[patternAt] == '?') {
            ++patternAt;
            ++at;
            continue;
        }
        // A tilde makes the next character literal, so "~*" finds a star. A tilde at the end of
        // the pattern matches nothing.
        if (pattern[patternAt] == '~' && ++patternAt == pattern.size()) return false;
        if (TakeComposed(pattern, patternAt, form) != TakeComposed(text, at, form)) return false;
    }
    return true;
}

// Beyond Latin-1 every character counts as a letter here, but other programs treat dashes, full-width
// brackets, ideographic spaces and emoji as symbols.
bool IsWideSymbol(char16_t unit) {
    // The block from 0xD800 includes the surrogates, so a character that takes two units counts as
    // a symbol through either half.
    constexpr std::pair<char16_t, char16_t> kBlocks[] = {{0x02B0, 0x036F}, {0x2000, 0x303F}, {0x30FB, 0x30FB},
                                                         {0x3200, 0x33FF}, {0xD800, 0xF8FF}, {0xFE00, 0xFE6F},
                                                         {0xFF00, 0xFF65}, {0xFFE0, 0xFFFF}};
    return std::ranges::any_of(
        kBlocks, [=](const auto& block) { return unit >= block.first && unit <= block.second; });
}

// Letters followed by digits, such as "AB12", or "R1C1".
bool LooksLikeCell(std::u16string_view name) {
    constexpr ptrdiff_t kMostColumnLetters = 3;
    auto digits = std::ranges::find_if_not(name, IsAsciiLetter);
    // Up to three letters could be a column, so "tax2024" looks like a cell, while "Sheet1" with
    // its five does not.
    if (digits != name.end() && digits - name.begin() <= kMostColumnLetters &&
        std::all_of(digits, name.end(), IsAsciiDigit)) {
        return true;
    }
    auto at = name.begin();
    // Both axes and their numbers are optional, so "R", "C5" and "RC" match too.
    for (char16_t axis : {u'R', u'C'}) {
        if (at != name.end() && ToUpperChar(*at) == axis)
            at = std::find_if_not(at + 1, name.end(), IsAsciiDigit);
    }
    return at == name.end();
}

}  // namespace

void appendAscii(xlsStringBuffer& out, std::string_view text) { out.append(text.begin(), text.end()); }

void appendBoolean(xlsStringBuffer& out, bool value) { out += value ? u"TRUE" : u"FALSE"; }

void appendQuotedName(xlsStringBuffer& out, std::u16string_view name) {
    for (char16_t unit : name) out.append(unit == '\'' ? 2 : 1, unit);
}

void appendInt(xlsStringBuffer& out, int64_t value) { appendIntPadded(out, value, 1); }

void appendIntPadded(xlsStringBuffer& out, int64_t value, int width) {
    // Enough for a sign and the 19 digits of the longest int64_t.
    char digits[24];
    char* first = digits;
    char* end = std::to_chars(digits, std::end(digits), value).ptr;
    // The sign goes before the zeros and does not count towards the width: -5 with width 2 gives
    // "-05". Longer numbers are not cut.
    if (value < 0) out += *first++;
    if (end - first < width) out.append(width - (end - first), '0');
    out.append(first, end);
}

void appendHex(xlsStringBuffer& out, uint32_t value) {
    char digits[8];
    char* end = std::to_chars(digits, std::end(digits), value, 16).ptr;
    for (char* at = digits; at != end; ++at) out += ToUpperChar(*at);
}

void trimSpaces(xlsStringBuffer& text) {
    // Runs of spaces shrink to one first, so removing a single space at each end is enough.
    auto repeated = std::ranges::unique(text, [](char16_t a, char16_t b) { return a == ' ' && b == ' '; });
    text.erase(repeated.begin(), repeated.end());
    if (text.ends_with(' ')) text.pop_back();
    if (text.starts_with(' ')) text.erase(0, 1);
}

void toUpper(xlsStringBuffer& text) { std::ranges::transform(text, text.begin(), ToCapitalLetter); }

void toLower(xlsStringBuffer& text) { std::ranges::transform(text, text.begin(), ToSmallLetter); }

void properCase(xlsStringBuffer& text) {
    bool inWord = false;
    for (char16_t& unit : text) {
        // Every letter after something that is no letter becomes a capital: "it's 2nd" turns into
        // "It'S 2Nd".
        unit = inWord ? ToSmallLetter(unit) : ToCapitalLetter(unit);
        inWord = isLetter(unit);
    }
}

void removeNonPrintable(xlsStringBuffer& text) {
    std::erase_if(text, [](char16_t unit) { return unit < ' '; });
}

int replaceText(xlsStringBuffer& text, std::u16string_view find, std::u16string_view with, int instance) {
    // An empty search text would be found at the same place forever.
    if (find.empty()) return 0;
    xlsStringBuffer result;
    size_t copied = 0;
    int seen = 0;
    int replaced = 0;
    for (size_t at = text.find(find); at != text.npos; at = text.find(find, at + find.size())) {
        // Instance 0 replaces every occurrence, another number only that one. Occurrences do not
        // overlap: with instance 2, replacing "aa" by "b" in "aaaa" gives "aab".
        if (instance != 0 && ++seen != instance) continue;
        result.append(text, copied, at - copied).append(with);
        copied = at + find.size();
        ++replaced;
    }
    if (replaced > 0) text = result.append(text, copied);
    return replaced;
}

bool equalsIgnoreCase(std::u16string_view a, std::u16string_view b) {
    return a.size() == b.size() && CompareCaseless(a, b) == 0;
}

// Each part between two stars is matched at its earliest place. When a part does not match, a later start
// cannot help.
std::optional<WildcardMatch> findWildcard(std::u16string_view text, size_t from, std::u16string_view pattern,
                                          CharacterForm form) {
    std::optional<size_t> start;
    size_t at = from;
    for (size_t part = 0; part <= pattern.size(); ++at) {
        // The end of the text itself is still tried, because an empty part, as after a final star,
        // matches there.
        if (at > text.size()) return std::nullopt;
        size_t end = at;
        size_t partEnd = part;
        if (!MatchFixedPart(text, end, pattern, partEnd, form)) continue;
        if (!start) start = at;
        // Skips the star. After the last part this goes past the pattern's size and ends the loop.
        // For "a*b" in "xaybz", "a" matches at 1 and "b" at 3, so the result starts at 1 with
        // length 3.
        part = partEnd + 1;
        // The loop's increment brings this back to the end of the part. For an empty part at 0 it
        // wraps around and returns to 0.
        at = end - 1;
    }
    return WildcardMatch{*start, at - *start};
}

bool isLetter(char16_t unit) {
    if (unit < 0x80) return IsAsciiLetter(unit);
    UnicodeCategory category = UnicodeCategoryOfUnit(unit);
    // Relies on the letter categories standing next to each other in UnicodeCategory.
    return category >= UnicodeCategory::upperCaseLetter && category <= UnicodeCategory::otherLetter;
}

bool isNameSpecialChar(char16_t unit) {
    return !isLetter(unit) && !IsAsciiDigit(unit) &&
           std::u16string_view(u"_.:[]").find(unit) == std::string::npos;
}

bool needsQuotes(std::u16string_view sheetName) {
    // AppendSheetName therefore writes nothing at all for an empty name.
    if (sheetName.empty()) return false;
    return IsAsciiDigit(sheetName[0]) || sheetName[0] == '.' || LooksLikeCell(sheetName) ||
           equalsIgnoreCase(sheetName, u"TRUE") || equalsIgnoreCase(sheetName, u"FALSE") ||
           std::ranges::any_of(sheetName, isNameSpecialChar) || std::ranges::any_of(sheetName, IsWideSymbol);
}

}  // namespace kx::sheet
