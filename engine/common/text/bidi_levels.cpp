/*
 * Works out in which direction each character of a line runs, by giving it a type and changing the
 * types in passes. BidiTypeOf finds the first type in a table of ranges. ResolveBidiLevels then
 * lets ResolveWeak settle marks and numbers, ResolveBrackets the paired brackets and
 * ResolveNeutral whatever is still neutral, and reads the levels from the result. The passes
 * change one line in place and rely on the types that those before them have left, so their order
 * matters.
 */
#include "engine/common/text/bidi_levels.h"

#include <string_view>

namespace kx {

namespace {

// clang-format off
// Pairs of characters, each the mirror image of the other.
constexpr std::u16string_view kMirrorPairs =
    u"()<>[]{}«»༺༻༼༽᚛᚜‹›⁅⁆⁽⁾₍₎∈∋∉∌∊∍∕⧵∟⯾∠⦣∡⦛∢⦠∤⫮∼∽≃⋍≅≌≒≓≔≕≤≥≦≧≨≩≪≫"
    u"≮≯≰≱≲≳≴≵≶≷≸≹≺≻≼≽≾≿⊀⊁⊂⊃⊄⊅⊆⊇⊈⊉⊊⊋⊏⊐⊑⊒⊘⦸⊢⊣⊦⫞⊨⫤⊩⫣⊫⫥⊰⊱⊲⊳⊴⊵⊶⊷⊸⟜⋉⋊⋋⋌"
    u"⋐⋑⋖⋗⋘⋙⋚⋛⋜⋝⋞⋟⋠⋡⋢⋣⋤⋥⋦⋧⋨⋩⋪⋫⋬⋭⋰⋱⋲⋺⋳⋻⋴⋼⋶⋽⋷⋾⌈⌉⌊⌋\u2329\u232A❨❩❪❫❬❭❮❯❰❱❲❳❴❵⟃⟄"
    u"⟅⟆⟈⟉⟋⟍⟕⟖⟝⟞⟢⟣⟤⟥⟦⟧⟨⟩⟪⟫⟬⟭⟮⟯⦃⦄⦅⦆⦇⦈⦉⦊⦋⦌⦍⦐⦎⦏⦑⦒⦓⦔⦕⦖⦗⦘⦤⦥⦨⦩⦪⦫⦬⦭⦮⦯⧀⧁⧄⧅"
    u"⧏⧐⧑⧒⧔⧕⧘⧙⧚⧛⧨⧩⧸⧹⧼⧽⨫⨬⨭⨮⨴⨵⨼⨽⩤⩥⩹⩺⩻⩼⩽⩾⩿⪀⪁⪂⪃⪄⪅⪆⪇⪈⪉⪊⪋⪌⪍⪎⪏⪐⪑⪒⪓⪔⪕⪖⪗⪘⪙⪚"
    u"⪛⪜⪝⪞⪟⪠⪡⪢⪦⪧⪨⪩⪪⪫⪬⪭⪯⪰⪱⪲⪳⪴⪵⪶⪷⪸⪹⪺⪻⪼⪽⪾⪿⫀⫁⫂⫃⫄⫅⫆⫇⫈⫉⫊⫋⫌⫍⫎⫏⫐⫑⫒⫓⫔⫕⫖⫬⫭⫷⫸"
    u"⫹⫺⸂⸃⸄⸅⸉⸊⸌⸍⸜⸝⸠⸡⸢⸣⸤⸥⸦⸧⸨⸩⹕⹖⹗⹘⹙⹚⹛⹜〈〉《》「」『』【】〔〕〖〗〘〙〚〛﹙﹚﹛﹜﹝﹞﹤﹥（）＜＞"
    u"［］｛｝｟｠｢｣";

// Both ends belong to the range. kTypes must stay sorted and without overlaps, as BidiTypeOf
// searches it by halves; a unit in none of the ranges, such as "A", runs from left to right.
struct TypeRange {
    char16_t first;
    char16_t last;
    BidiType type;
};
using enum BidiType;

// What runs neither from left to right nor belongs to a script of its own. Letterlike and rare signs are left out.
constexpr TypeRange kTypes[] = {
    {0x0000, 0x0008, mark}, {0x0009, 0x000D, neutral}, {0x000E, 0x001B, mark},
    {0x001C, 0x0022, neutral}, {0x0023, 0x0025, numberSign}, {0x0026, 0x002A, neutral},
    {0x002B, 0x002B, plusMinus}, {0x002C, 0x002C, separator}, {0x002D, 0x002D, plusMinus},
    {0x002E, 0x002F, separator}, {0x0030, 0x0039, number}, {0x003A, 0x003A, separator},
    {0x003B, 0x0040, neutral}, {0x005B, 0x0060, neutral}, {0x007B, 0x007E, neutral},
    {0x007F, 0x009F, mark}, {0x00A0, 0x00A0, separator}, {0x00A1, 0x00A1, neutral},
    {0x00A2, 0x00A5, numberSign}, {0x00A6, 0x00A9, neutral}, {0x00AB, 0x00AC, neutral},
    {0x00AD, 0x00AD, mark}, {0x00AE, 0x00AF, neutral}, {0x00B0, 0x00B1, numberSign},
    {0x00B2, 0x00B3, number}, {0x00B4, 0x00B4, neutral}, {0x00B6, 0x00B8, neutral},
    {0x00B9, 0x00B9, number}, {0x00BB, 0x00BF, neutral}, {0x00D7, 0x00D7, neutral},
    {0x00F7, 0x00F7, neutral}, {0x02C2, 0x02DF, neutral}, {0x0300, 0x036F, mark},
    // Hebrew, its points apart
    {0x0590, 0x0590, right}, {0x0591, 0x05BD, mark}, {0x05BE, 0x05BE, right},
    {0x05BF, 0x05BF, mark}, {0x05C0, 0x05C0, right}, {0x05C1, 0x05C2, mark},
    {0x05C3, 0x05C3, right}, {0x05C4, 0x05C5, mark}, {0x05C6, 0x05C6, right},
    {0x05C7, 0x05C7, mark}, {0x05C8, 0x05FF, right},
    // Arabic, its vowel signs apart, and the scripts after it
    {0x0600, 0x0605, arabicNumber}, {0x0606, 0x060B, right}, {0x060C, 0x060C, separator},
    {0x060D, 0x060F, right}, {0x0610, 0x061A, mark}, {0x061B, 0x064A, right},
    {0x064B, 0x065F, mark}, {0x0660, 0x066C, arabicNumber}, {0x066D, 0x066F, right},
    {0x0670, 0x0670, mark}, {0x0671, 0x06D5, right}, {0x06D6, 0x06DC, mark},
    {0x06DD, 0x06DD, arabicNumber}, {0x06DE, 0x06DE, neutral}, {0x06DF, 0x06E4, mark},
    {0x06E5, 0x06E6, right}, {0x06E7, 0x06E8, mark}, {0x06E9, 0x06E9, neutral},
    {0x06EA, 0x06ED, mark}, {0x06EE, 0x06EF, right}, {0x06F0, 0x06F9, number},
    {0x06FA, 0x0710, right}, {0x0711, 0x0711, mark}, {0x0712, 0x072F, right},
    {0x0730, 0x074A, mark}, {0x074B, 0x07A5, right}, {0x07A6, 0x07B0, mark},
    {0x07B1, 0x07EA, right}, {0x07EB, 0x07F3, mark}, {0x07F4, 0x0897, right},
    {0x0898, 0x089F, mark}, {0x08A0, 0x08C9, right}, {0x08CA, 0x08FF, mark},
    // Punctuation and signs
    {0x2000, 0x200A, neutral}, {0x200B, 0x200D, mark}, {0x200F, 0x200F, right},
    {0x2010, 0x2029, neutral}, {0x202A, 0x202E, mark}, {0x202F, 0x202F, separator},
    {0x2030, 0x2034, numberSign}, {0x2035, 0x2043, neutral}, {0x2044, 0x2044, separator},
    {0x2045, 0x205F, neutral}, {0x2060, 0x206F, mark}, {0x2070, 0x2079, number},
    {0x207A, 0x207B, plusMinus}, {0x207C, 0x207E, neutral}, {0x2080, 0x2089, number},
    {0x208A, 0x208B, plusMinus}, {0x208C, 0x208E, neutral}, {0x20A0, 0x20CF, numberSign},
    {0x20D0, 0x20FF, mark}, {0x2190, 0x2211, neutral}, {0x2212, 0x2212, plusMinus},
    {0x2213, 0x2213, numberSign}, {0x2214, 0x2487, neutral}, {0x2488, 0x249B, number},
    {0x24EA, 0x27FF, neutral}, {0x2900, 0x2BFF, neutral}, {0x2E00, 0x3004, neutral},
    {0x3008, 0x3020, neutral}, {0x3030, 0x3030, neutral}, {0x30FB, 0x30FB, neutral},
    // Symbols beyond U+FFFF, by their first halves
    {0xD802, 0xD803, right}, {0xD83A, 0xD83B, right}, {0xD83C, 0xD83E, neutral}, {0xDC00, 0xDFFF, mark},
    // Letters in the shapes that they take within a word, and wide signs
    {0xFB1D, 0xFB1D, right}, {0xFB1E, 0xFB1E, mark}, {0xFB1F, 0xFDFF, right},
    {0xFE00, 0xFE0F, mark}, {0xFE20, 0xFE2F, mark}, {0xFE30, 0xFE4F, neutral},
    {0xFE70, 0xFEFC, right}, {0xFEFF, 0xFEFF, mark}, {0xFF01, 0xFF02, neutral},
    {0xFF03, 0xFF05, numberSign}, {0xFF06, 0xFF0A, neutral}, {0xFF0B, 0xFF0B, plusMinus},
    {0xFF0C, 0xFF0C, separator}, {0xFF0D, 0xFF0D, plusMinus}, {0xFF0E, 0xFF0F, separator},
    {0xFF10, 0xFF19, number}, {0xFF1A, 0xFF1A, separator}, {0xFF1B, 0xFF20, neutral},
    {0xFF3B, 0xFF40, neutral}, {0xFF5B, 0xFF65, neutral}, {0xFFE0, 0xFFE6, numberSign},
    {0xFFE8, 0xFFFD, neutral},
};
// clang-format on

bool IsNumber(BidiType type) { return type == number || type == arabicNumber; }
// The Hebrew letter forms from U+FB1D to U+FB4F lie above the start of Arabic, so they are taken
// out again: U+FB2A gives false, U+FE8D true.
bool IsArabicLetter(const BidiCharacter& at) {
    constexpr char32_t kFirstArabic = 0x0600, kHebrewForms = 0xFB1D, kArabicForms = 0xFB50;
    return at.type == right && at.code >= kFirstArabic &&
           !(at.code >= kHebrewForms && at.code < kArabicForms);
}
bool IsStrong(BidiType type) { return type == left || type == right; }
// Beside neutral characters, numbers count as text from right to left.
BidiType SideOf(BidiType type) { return IsNumber(type) ? right : type; }

using Line = std::vector<BidiCharacter>;

// Rules W1 to W7.
void ResolveWeak(Line& line, BidiType base) {
    // Goes from front to back, so that a run of marks passes on the type of the character before
    // it. A mark at the start takes the direction of the line.
    for (size_t i = 0; i < line.size(); ++i)
        if (line[i].type == mark) line[i].type = i == 0 ? base : line[i - 1].type;

    // One sign between two numbers of the same kind joins them: in "1,234" the comma becomes a
    // number, while in "1,,2" neither comma does. A plus or minus joins only those of type
    // `number`.
    for (size_t i = 1; i + 1 < line.size(); ++i) {
        const BidiType before = line[i - 1].type, at = line[i].type;
        const bool isWithin = IsNumber(before) && before == line[i + 1].type;
        if (isWithin && (at == separator || (at == plusMinus && before == number))) line[i].type = before;
    }
    // After an Arabic letter, a sign such as "$" turns neutral and so cannot join the number
    // beside it in the loops below; "%" still can.
    bool isArabic = false;
    for (BidiCharacter& at : line) {
        if (IsStrong(at.type)) isArabic = IsArabicLetter(at);
        if (isArabic && at.type == numberSign && at.code != '%') at.type = neutral;
    }
    // Each loop runs the way the numbers spread, so that whole runs join: "5%%" in this one, "$$5"
    // in the next.
    for (size_t i = 1; i < line.size(); ++i)
        if (line[i].type == numberSign && line[i - 1].type == number) line[i].type = number;
    for (size_t i = line.size(); i-- > 1;)
        if (line[i - 1].type == numberSign && line[i].type == number) line[i - 1].type = number;

    // A `number` after text from left to right becomes part of that text. Signs that have joined
    // no number turn neutral, so that the later passes meet only left, right, neutral and the two
    // number types.
    BidiType strong = base;
    for (BidiCharacter& at : line) {
        if (IsStrong(at.type))
            strong = at.type;
        else if (at.type == number && strong == left)
            at.type = left;
        else if (!IsNumber(at.type))
            at.type = neutral;
    }
}

// Rule N0: both brackets of a pair run as the text between them does, if that goes with the text around.
void ResolveBrackets(Line& line, BidiType base) {
    constexpr std::u16string_view kBrackets = u"()[]{}⟨⟩〈〉《》「」『』【】〔〕（）［］｛｝｢｣";
    constexpr size_t kMostOpen = 63;
    struct Opening {
        size_t index;
        size_t bracket;
    };
    struct Pair {
        size_t from;
        size_t to;
    };
    std::vector<Opening> open;
    std::vector<Pair> pairs;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i].type != neutral || line[i].code > 0xFFFF) continue;
        const size_t bracket = kBrackets.find(static_cast<char16_t>(line[i].code));
        if (bracket == kBrackets.npos) continue;
        // Opening brackets stand at even places of kBrackets, each followed by its closing one.
        if (bracket % 2 == 0) {
            if (open.size() == kMostOpen) break;
            open.push_back({i, bracket});
            continue;
        }
        const auto opening = std::find_if(open.rbegin(), open.rend(),
                                          [&](const Opening& one) { return one.bracket == bracket - 1; });
        if (opening == open.rend()) continue;
        pairs.push_back({opening->index, i});
        // This also drops what was opened inside and not closed: in "([)]" the ")" takes the "("
        // and the "[" goes with it, so the "]" finds no partner.
        open.erase(std::prev(opening.base()), open.end());
    }
    // Pairs were found in the order of their closing brackets. Outer ones must come first, because
    // an inner pair may look back to the direction that the outer bracket has received.
    std::ranges::sort(pairs, {}, &Pair::from);

    for (const Pair& pair : pairs) {
        // Any text inside that runs as the line does settles the pair. If all of it runs the other
        // way, what stands before the pair decides: in a left-to-right line, brackets around
        // Hebrew run right to left after Hebrew, but left to right after Latin or at the start.
        // With neither inside, the brackets stay neutral for ResolveNeutral.
        bool hasBase = false, hasOther = false;
        for (size_t i = pair.from + 1; i < pair.to && !hasBase; ++i) {
            const BidiType side = SideOf(line[i].type);
            hasBase |= side == base;
            hasOther |= IsStrong(side) && side != base;
        }
        if (!hasBase && !hasOther) continue;
        BidiType around = base;
        for (size_t i = pair.from; !hasBase && i-- > 0;) {
            if (!IsStrong(SideOf(line[i].type))) continue;
            around = SideOf(line[i].type);
            break;
        }
        line[pair.from].type = line[pair.to].type = around;
    }
}

// Rules N1 and N2.
void ResolveNeutral(Line& line, BidiType base) {
    for (size_t from = 0; from < line.size(); ++from) {
        if (line[from].type != neutral) continue;
        size_t to = from;
        while (to < line.size() && line[to].type == neutral) ++to;
        // Past either end, the direction of the line counts. Between Hebrew and Latin the two
        // sides differ, so a space there follows the line unless it prefers right.
        const BidiType before = from == 0 ? base : SideOf(line[from - 1].type);
        const BidiType after = to == line.size() ? base : SideOf(line[to].type);
        for (; from < to; ++from)
            line[from].type = before == after ? before : line[from].prefersRight ? right : base;
    }
}

}  // namespace

BidiType BidiTypeOf(char32_t code) {
    const auto* range =
        std::ranges::lower_bound(kTypes, code, {}, [](const TypeRange& one) { return char32_t{one.last}; });
    return range != std::end(kTypes) && range->first <= code ? range->type : left;
}

std::vector<uint8_t> ResolveBidiLevels(Line line, bool rightToLeft) {
    const BidiType base = rightToLeft ? right : left;
    ResolveWeak(line, base);
    ResolveBrackets(line, base);
    ResolveNeutral(line, base);
    std::vector<uint8_t> levels;
    levels.reserve(line.size());
    // Numbers that have kept their type get 2 even in a left-to-right line: "a", a space, two
    // Hebrew letters, a space and "12" give 0 0 1 1 1 2 2. So OrderVisually reverses the digits
    // twice, and they read forwards again.
    for (const BidiCharacter& at : line)
        levels.push_back(at.type == right ? 1 : at.type == left && !rightToLeft ? 0 : 2);
    return levels;
}

char32_t MirrorChar(char32_t code) {
    const size_t place = code > 0xFFFF ? kMirrorPairs.npos : kMirrorPairs.find(static_cast<char16_t>(code));
    // Partners are neighbours, the first at an even place, so flipping the lowest bit leads from
    // either to the other: "(" at 0 gives ")" at 1, and back.
    return place == kMirrorPairs.npos ? code : kMirrorPairs[place ^ 1];
}

}  // namespace kx
