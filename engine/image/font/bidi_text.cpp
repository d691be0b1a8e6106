/*
 * Rearranges stored text so that it can be drawn from left to right, and tests which way a text
 * runs. ReorderLine joins all pieces first, so that levels are resolved and letters take their
 * joined forms across the borders of pieces. Then it sorts positions rather than characters: text,
 * levels, shaped forms and piece numbers share one index, which is why shaping keeps the length
 * and puts 0 where a unit drops out. Runs are cut last; ReorderText is the case of a single piece.
 */
#include "engine/image/font/bidi_text.h"

#include <algorithm>
#include <numeric>

#include "engine/common/text/bidi_levels.h"
#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/common/text/utf8.h"
#include "engine/image/font/arabic_forms.h"
#include "engine/image/font/letter_marks.h"

namespace kx {

namespace {

// clang-format off
// Signs that point to one side and have no partner.
constexpr std::u16string_view kMirroredAlone =
    u"⅀∁∂∃∄∆∑∖√∛∜∝∦∫∬∭∮∯∰∱∲∳∹∻∾∿≀≁≂≄≆≇≈≉≊≋≟≠≢⊌⊧⊪⊬⊭⊮⊯⊾⊿⋵⋸⋹⋿⌠⌡⟀⟌⟓⟔⦜⦝"
    u"⦞⦟⦡⦢⦦⦧⧂⧃⧉⧎⧜⧡⧣⧤⧥⧴⧶⧷⨊⨋⨌⨍⨎⨏⨐⨑⨒⨓⨔⨕⨖⨗⨘⨙⨚⨛⨜⨞⨟⨠⨡⨤⨦⨩⨾⩗⩘⩪⩫⩬⩭⩯⩰⩳⩴⪣\u2ADC⫢⫦⫳"
    u"⫻⫽";
// clang-format on

bool IsDigit(char16_t unit) { return IsAsciiDigit(unit) || (unit >= 0xFF10 && unit <= 0xFF19); }

// Separators that may be within a number.
bool IsNumberSeparator(char16_t unit) {
    constexpr std::u16string_view kSeparators = u",.-+，．－＋\u060C";
    return kSeparators.find(unit) != kSeparators.npos;
}

// In text from right to left the marks of a letter come before it, as everything does; but they are drawn on
// what stands before them.
void PutMarksBehindLetters(std::u16string_view text, std::vector<size_t>& order) {
    for (size_t first = 0; first < order.size(); ++first) {
        // With a letter at 4 and its marks at 5 and 6, the order 6, 5, 4 becomes 4, 5, 6. Where
        // positions rise, as in text from left to right, the next one is not lower by one, so
        // nothing moves.
        size_t letter = first;
        while (letter + 1 < order.size() && IsLetterMark(text[order[letter]]) &&
               order[letter + 1] + 1 == order[letter])
            ++letter;
        std::reverse(order.begin() + first, order.begin() + letter + 1);
        first = letter;
    }
}

}  // namespace

// ---- Tests of characters and text

bool IsRtlChar(char16_t unit) {
    return IsHebrewOrArabic(unit) || (unit >= 0x0750 && unit <= 0x07BF) ||
           (unit >= 0xFB1D && unit <= 0xFDFF) || (unit >= 0xFE70 && unit <= 0xFEFF);
}

bool ContainsRtl(std::u16string_view text) { return std::any_of(text.begin(), text.end(), IsRtlChar); }

bool ContainsHebrewArabic(std::u16string_view text) {
    return std::any_of(text.begin(), text.end(), IsHebrewOrArabic);
}

bool StartsRightToLeft(std::u16string_view text, bool punctuationCounts) {
    bool afterDigit = false;
    for (char16_t unit : text) {
        if (unit == u' ' || unit == 0x3000) continue;
        if (IsDigit(unit)) {
            afterDigit = true;
            continue;
        }
        // One separator after a digit belongs to the number: with `punctuationCounts`, "1,5" gives
        // false, but the second comma of "1,," is punctuation and gives true.
        if (afterDigit && IsNumberSeparator(unit)) {
            afterDigit = false;
            if (punctuationCounts) continue;
        }
        if (IsRtlChar(unit)) return true;
        if (IsAsciiLetter(unit) || (unit == u'(' && !punctuationCounts)) return false;
        if (unit > 0x20 && unit < 0x7F && punctuationCounts) return true;
        // Signs that have a mirror image or point to one side say nothing about the direction and
        // are passed over; what else gets here settles it as left to right.
        if (MirrorChar(unit) == unit && kMirroredAlone.find(unit) == kMirroredAlone.npos) return false;
    }
    return false;
}

// ---- Reordering

std::u16string ShapeArabic(std::u16string_view text) {
    std::u16string shaped(text);
    char16_t previous = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (IsArabicDiacritic(text[i])) continue;
        size_t after = i + 1;
        while (after < text.size() && IsArabicDiacritic(text[after])) ++after;
        const char16_t next = after < text.size() ? text[after] : 0;
        const char16_t ligature = text[i] == 0x0644 ? LamAlefLigature(next, ArabicJoinsBoth(previous)) : 0;
        if (ligature != 0) {
            shaped[i] = shaped[after] = 0;
            // The vowel signs of the lam are drawn at the end of the ligature, so it is placed before them.
            shaped[after == i + 1 ? after : i] = ligature;
            // Skips the alef, which becomes `previous` below. It does not join onwards, so the
            // letter after the ligature starts unjoined.
            i = after;
        } else {
            shaped[i] = ArabicContextForm(text[i], previous, next);
        }
        previous = text[i];
    }
    return shaped;
}

std::vector<DrawnRun> ReorderLine(std::span<const std::u16string_view> pieces, bool rightToLeft) {
    std::u16string text;
    std::vector<size_t> pieceOf;
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
        text += pieces[piece];
        // Only the units just added get this piece's number; an empty piece adds none.
        pieceOf.resize(text.size(), piece);
    }
    const std::vector<uint8_t> levels = ResolveBidiLevels({text.begin(), text.end()}, rightToLeft);
    const std::u16string shaped = ShapeArabic(text);
    std::vector<size_t> order(text.size());
    std::iota(order.begin(), order.end(), 0);
    OrderVisually(order, [&levels](size_t position) { return levels[position]; });
    // Reversed text has the low half of a surrogate pair before the high one. They are swapped
    // back, or the two would no longer form a character.
    for (size_t i = 1; i < order.size(); ++i)
        if (order[i] + 1 == order[i - 1] && IsHighSurrogate(text[order[i]]))
            std::swap(order[i - 1], order[i]);
    PutMarksBehindLetters(text, order);

    std::vector<DrawnRun> drawn;
    for (const size_t position : order) {
        const char16_t unit = shaped[position];
        if (unit == 0 || IsDirectionMark(unit)) continue;
        // One piece can give several runs, if text of another is drawn between its parts.
        if (drawn.empty() || drawn.back().piece != pieceOf[position])
            drawn.emplace_back().piece = pieceOf[position];
        drawn.back().text += levels[position] == 1 ? static_cast<char16_t>(MirrorChar(unit)) : unit;
        drawn.back().positions.push_back(position);
    }
    return drawn;
}

ReorderedText ReorderText(std::u16string_view text, bool rightToLeft) {
    std::vector<DrawnRun> runs = ReorderLine({&text, 1}, rightToLeft);
    return runs.empty() ? ReorderedText() : std::move(runs[0]);
}

}  // namespace kx
