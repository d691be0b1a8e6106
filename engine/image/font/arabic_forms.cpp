#include "engine/image/font/arabic_forms.h"

#include <algorithm>
#include <iterator>

namespace kx {

namespace {

// Behind the isolated form is the final one, which joins the letter before; letters that join on both
// sides have an initial and a medial form after these. U+06D5 looks like a heh. Letters whose isolated form
// is the letter itself have no others.
struct Letter {
    char16_t letter;
    char16_t isolated;
    bool joinsBoth;
};

constexpr Letter kLetters[] = {
    {0x0622, 0xFE81, false}, {0x0623, 0xFE83, false}, {0x0624, 0xFE85, false}, {0x0625, 0xFE87, false},
    {0x0626, 0xFE89, true},  {0x0627, 0xFE8D, false}, {0x0628, 0xFE8F, true},  {0x0629, 0xFE93, false},
    {0x062A, 0xFE95, true},  {0x062B, 0xFE99, true},  {0x062C, 0xFE9D, true},  {0x062D, 0xFEA1, true},
    {0x062E, 0xFEA5, true},  {0x062F, 0xFEA9, false}, {0x0630, 0xFEAB, false}, {0x0631, 0xFEAD, false},
    {0x0632, 0xFEAF, false}, {0x0633, 0xFEB1, true},  {0x0634, 0xFEB5, true},  {0x0635, 0xFEB9, true},
    {0x0636, 0xFEBD, true},  {0x0637, 0xFEC1, true},  {0x0638, 0xFEC5, true},  {0x0639, 0xFEC9, true},
    {0x063A, 0xFECD, true},  {0x0641, 0xFED1, true},  {0x0642, 0xFED5, true},  {0x0643, 0xFED9, true},
    {0x0644, 0xFEDD, true},  {0x0645, 0xFEE1, true},  {0x0646, 0xFEE5, true},  {0x0647, 0xFEE9, true},
    {0x0648, 0xFEED, false}, {0x0649, 0xFEEF, false}, {0x064A, 0xFEF1, true},  {0x0671, 0xFB50, false},
    {0x0679, 0xFB66, true},  {0x067A, 0xFB5E, true},  {0x067B, 0xFB52, true},  {0x067E, 0xFB56, true},
    {0x067F, 0xFB62, true},  {0x0680, 0xFB5A, true},  {0x0683, 0xFB76, true},  {0x0684, 0xFB72, true},
    {0x0686, 0xFB7A, true},  {0x0687, 0xFB7E, true},  {0x0688, 0xFB88, false}, {0x068C, 0xFB84, false},
    {0x068D, 0xFB82, false}, {0x068E, 0xFB86, false}, {0x0691, 0xFB8C, false}, {0x0698, 0xFB8A, false},
    {0x06A4, 0xFB6A, true},  {0x06A6, 0xFB6E, true},  {0x06A9, 0xFB8E, true},  {0x06AD, 0xFBD3, true},
    {0x06AF, 0xFB92, true},  {0x06B1, 0xFB9A, true},  {0x06B3, 0xFB96, true},  {0x06BA, 0xFB9E, false},
    {0x06BB, 0xFBA0, true},  {0x06BE, 0xFBAA, true},  {0x06C0, 0xFBA4, false}, {0x06C1, 0xFBA6, true},
    {0x06C2, 0x06C2, false}, {0x06C3, 0x06C3, false}, {0x06C5, 0xFBE0, false}, {0x06C6, 0xFBD9, false},
    {0x06C7, 0xFBD7, false}, {0x06C8, 0xFBDB, false}, {0x06C9, 0xFBE2, false}, {0x06CB, 0xFBDE, false},
    {0x06CC, 0xFBFC, true},  {0x06D0, 0xFBE4, true},  {0x06D2, 0xFBAE, false}, {0x06D3, 0xFBB0, false},
    {0x06D5, 0xFEE9, false},
};

// A stroke that lengthens the join between two letters.
constexpr char16_t kTatweel = 0x0640;
// Asks for the joined form of a letter that stands alone, as in abbreviations.
constexpr char16_t kJoiner = 0x200D;

bool JoinsAnything(char16_t unit) { return unit == kTatweel || unit == kJoiner; }

const Letter* Find(char16_t unit) {
    const Letter* found =
        std::lower_bound(std::begin(kLetters), std::end(kLetters), unit,
                         [](const Letter& one, char16_t code) { return one.letter < code; });
    return found != std::end(kLetters) && found->letter == unit ? found : nullptr;
}

}  // namespace

bool ArabicJoinsBoth(char16_t unit) {
    const Letter* letter = Find(unit);
    return JoinsAnything(unit) || (letter && letter->joinsBoth);
}

char16_t ArabicContextForm(char16_t unit, char16_t previous, char16_t next) {
    const Letter* letter = Find(unit);
    if (!letter || letter->isolated == unit) return unit;
    const bool joinsBefore = ArabicJoinsBoth(previous);
    const bool joinsAfter = letter->joinsBoth && (JoinsAnything(next) || Find(next));
    return static_cast<char16_t>(letter->isolated + joinsBefore + 2 * joinsAfter);
}

char16_t LamAlefLigature(char16_t alef, bool joinsBefore) {
    switch (alef) {
        case 0x0622:  // with madda above
            return 0xFEF5 + joinsBefore;
        case 0x0623:  // with hamza above
            return 0xFEF7 + joinsBefore;
        case 0x0625:  // with hamza below
            return 0xFEF9 + joinsBefore;
        case 0x0627:  // plain
            return 0xFEFB + joinsBefore;
        default:
            return 0;
    }
}

}  // namespace kx
