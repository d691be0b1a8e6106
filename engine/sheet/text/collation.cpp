/*
 * Orders texts by weights: each unit gets a letter number and an accent number, from tables for
 * the listed scripts and from its code for the rest. WeightReader turns a text into such weights,
 * one for each letter, and CompareLetters reads two texts in step until a letter differs or both
 * end. The first accent that differs counts only if no letter does. collate adds the last steps, a
 * comparison without case and, if asked, one with it.
 */
#include "engine/sheet/text/collation.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

#include "engine/common/text/letter_case.h"

namespace kx::sheet {

namespace {

// Small letters that differ only by their accents stand together.
constexpr std::u16string_view kPunctuation =
    u"_ - ‐‑ ‒ – — ― , ، 、 ; ؛ : ! ¡ ? ¿ ؟ . 。 · ・ ' ‘ ’ ‚ ‛ ‹ › \" “ ” „ ‟ « » ( ) [ ] { } § ¶ @ * / \\ "
    u"& # % ‰ † ‡ • ′ ` ´ ^ ¯ ¨ ¸ ° © ® + ± ÷ × < = > ¬ | ¦ ~ ¤ ¢ $ £ ¥ ₩ ₪ € ₹ "
    u"₽ ";
// A blank ends a group, so every line must end with one, or its last group would run into the next
// line. Units must lie below kUnits, and a group must stay short enough that no accent reaches
// kLigatureAccent.
constexpr std::u16string_view kDigitsAndLetters =
    u"0٠۰ 1¹١۱ 2²٢۲ 3³٣۳ 4٤۴ 5٥۵ 6٦۶ 7٧۷ 8٨۸ 9٩۹ "
    u"aªáàăắằẵẳâấầẫẩåäãąāảạặậ b cćĉčċç dďđð eéèĕêếềễểěëẽėęēẻẹệ f gğĝġģ hĥħ iíìĭîïĩįīỉị jĵ kķ lĺľļł m nńňñņ "
    u"ŋ oºóòŏôốồỗổöőõøōỏớờỡởợọộ p q ĸ rŕřŗ sśŝšşșſ tťţț ŧ uúùŭûůüűũųūủứừữửựụ v wŵ x yýỳŷÿỹỷỵ zźžż þ "
    u"αά β γ δ εέ ζ ηή θ ιίϊΐ κ λ μµ ν ξ οό π ρ σ τ υύϋΰ φ χ ψ ωώ "
    u"аӑӓ әӛ ӕ б в гѓґ ғ ӻ ҕ ӷ д ђ ҙ еѐӗё є жӂӝ җ зӟ ѕ ӡ иѝӥӣ ії й ј кќ қ ӄ ҡ ҟ ҝ л ӆ љ м ӎ н ӊ ң ӈ ҥ њ оӧ "
    u"өӫ п ҧ р с ҫ т ҭ ћ уўӱӳӯ ү ұ ф х ӽ ӿ ҳ һ ц ҵ чӵ ҷ ӌ ҹ ҽ ҿ џ ш щ ъ ыӹ ь эӭ ю я ҩ ӏ "
    u"ءٴ ٵ ٶ ٷ ٸ آ أ ٲ ٱ ؤ إ ٳ ئ ا ٮ ب ٻ پ ڀ ة ت ث ٹ ٺ ټ ٽ ٿ ج ڃ ڄ چ ڿ ڇ ح خ ځ ڂ څ د ذ ڈ "
    u"ډ ڊ ڋ ڌ ڍ ڎ ڏ ڐ ر ز ڑ ڒ ړ ڔ ڕ ږ ڗ ژ ڙ س ش ښ ڛ ڜ ص ض ڝ ڞ ط ظ ڟ ع غ ڠ ف ڡ ڢ ڣ ڤ ڥ ڦ ٯ "
    u"ق ڧ ڨ ك ک ڪ ګ ڬ ڭ ڮ گ ڰ ڱ ڲ ڳ ڴ ػ ؼ ل ڵ ڶ ڷ ڸ م ن ں ڻ ڼ ڽ ڹ ه ھ ہۂ ۃ ەۀ و ۄ ۅ ۆ ۇ ۈ "
    u"ۉ ۊ ۋ ۏ ى ي ی ۍ ێ ې ۑ ؽ ؾ ؿ ؠ ےۓ "
    u"ー ぁあァア ぃいィイ ぅうゥウゔヴ ぇえェエ ぉおォオ ゕかヵカがガ きキぎギ くクぐグ "
    u"ゖけヶケげゲ こコごゴ さサざザ しシじジ すスずズ せセぜゼ そソぞゾ たタだダ ちチぢヂ "
    u"っつッツづヅ てテでデ とトどド なナ にニ ぬヌ ねネ のノ はハばバぱパ ひヒびビぴピ "
    u"ふフぶブぷプ へヘべベぺペ ほホぼボぽポ まマ みミ むム めメ もモ ゃやャヤ ゅゆュユ "
    u"ょよョヨ ゟ らラ りリ るル れレ ろロ ゎわヮワヷ ゐヰヸ ゑヱヹ をヲヺ んン ";

struct Ligature {
    char16_t letter, first, second;
};
// A ligature weighs as its two letters with high accents. So ß against ss has equal letters, and
// the accents 255 and 0 put ß behind.
constexpr Ligature kLigatures[] = {{u'ß', 's', 's'}, {u'æ', 'a', 'e'}, {u'œ', 'o', 'e'}, {u'ĳ', 'i', 'j'}};

// Zero stands for the end of a text.
struct Weight {
    uint32_t letter = 0;
    uint16_t accent = 0;
};
constexpr uint16_t kLigatureAccent = 0xFF;

// Marks over and under letters, and what is not seen.
bool IsIgnored(char16_t unit) {
    constexpr std::pair<char16_t, char16_t> kRanges[] = {{0x00AD, 0x00AD}, {0x0300, 0x036F}, {0x0640, 0x0640},
                                                         {0x064B, 0x0655}, {0x0E47, 0x0E4E}, {0x200B, 0x200F},
                                                         {0xFEFF, 0xFEFF}};
    return std::ranges::any_of(kRanges,
                               [&](auto range) { return unit >= range.first && unit <= range.second; });
}

// These Thai and Lao vowels are written before the consonant behind which they are spoken and sorted.
bool IsWrittenBefore(char16_t unit) {
    return (unit >= 0x0E40 && unit <= 0x0E44) || (unit >= 0x0EC0 && unit <= 0x0EC4);
}

// No text is both equal without regard to case and different here.
char16_t FoldCase(char16_t unit) { return ToSmallLetter(ToCapitalLetter(unit)); }

class Weights {
public:
    // The order matters: ligatures copy the letter of an entry from the tables, and the last loop
    // copies finished entries from small letters to capitals.
    Weights() : m_known(kUnits) {
        m_known[u' '].letter = m_known[u'\u00A0'].letter = kSpace;
        addGroups(kPunctuation, kSpace + 1);
        addGroups(kDigitsAndLetters, kFirstDigit);
        for (const Ligature& ligature : kLigatures)
            m_known[ligature.letter] = {m_known[ligature.first].letter, kLigatureAccent};
        for (size_t unit = 0; unit < m_known.size(); ++unit)
            m_known[unit] = m_known[FoldCase(static_cast<char16_t>(unit))];
    }

    Weight of(char16_t unit) const {
        constexpr char16_t kFirstWide = 0xFF01, kLastWide = 0xFF5E;
        // Full-width forms weigh as their ASCII twins: 0xFF21 becomes 0x41, the letter A.
        if (unit >= kFirstWide && unit <= kLastWide) unit = static_cast<char16_t>(unit - kFirstWide + u'!');
        if (unit < m_known.size() && m_known[unit].letter > 0) return m_known[unit];
        // Letter 0 means that the tables lack the unit. Each base leaves room for all 16-bit
        // codes, so the ranges cannot overlap: the ideograph 0x4E2D gets 0x44E2D and stands behind
        // all letters.
        return {(IsSymbol(unit)      ? kFirstSymbol
                 : IsIdeograph(unit) ? kFirstIdeograph
                                     : kFirstOther) +
                FoldCase(unit)};
    }
    // Of the second letter in a ligature.
    Weight ofSecond(char16_t unit) const {
        // The unit must be a ligature in either case, as the result of the search is used
        // unchecked. next() asks only after it has seen kLigatureAccent.
        const auto found = std::ranges::find(kLigatures, FoldCase(unit), &Ligature::letter);
        return {m_known[found->second].letter, kLigatureAccent - 1};
    }

private:
    static constexpr size_t kUnits = 0x3100;  // enough for the tables
    static constexpr uint32_t kSpace = 1, kFirstSymbol = 0x10000, kFirstDigit = 0x20000,
                              kFirstOther = 0x30000, kFirstIdeograph = 0x40000;

    // Arrows, shapes and emoji.
    static bool IsSymbol(char16_t unit) {
        // The second range holds first halves of surrogate pairs, since texts are weighed unit by
        // unit.
        return (unit >= 0x2000 && unit < 0x2C00) || (unit >= 0xD83C && unit <= 0xD83E);
    }

    static bool IsIdeograph(char16_t unit) { return unit >= 0x3400 && unit < 0xA000; }

    // With the group "aªáà", a gets accent 0, ª 1, á 2 and à 3, all with the same letter.
    void addGroups(std::u16string_view groups, uint32_t letter) {
        uint16_t accent = 0;
        for (const char16_t unit : groups) {
            if (unit != ' ') {
                m_known[unit] = {letter, accent++};
                continue;
            }
            ++letter;
            accent = 0;
        }
    }

    std::vector<Weight> m_known;
};

// Gives the weights of a text one by one.
class WeightReader {
public:
    explicit WeightReader(std::u16string_view text) : m_text(text) {}

    Weight next() {
        // The tables are built once, at the first call, and shared by all readers.
        static const Weights weights;
        if (m_second.letter > 0) return std::exchange(m_second, {});
        const char16_t unit = take();
        if (unit == 0) return {};
        // The vowel waits in m_second while the consonant behind it goes first. At the end of a
        // text it keeps its place.
        if (IsWrittenBefore(unit) && !m_text.empty()) {
            m_second = weights.of(unit);
            return weights.of(take());
        }
        Weight weight = weights.of(unit);
        if (weight.accent == kLigatureAccent) m_second = weights.ofSecond(unit);
        // Marks behind a letter change only its accent. An e with the mark 0x0301 has accent 769
        // and é has 1, but both have the letter of e.
        for (; !m_text.empty() && IsIgnored(m_text.front()); m_text.remove_prefix(1))
            weight.accent = static_cast<uint16_t>(weight.accent + m_text.front());
        return weight;
    }

private:
    // The next letter; 0 at the end.
    char16_t take() {
        // Zeros inside the text are skipped too, so that 0 can only mean the end.
        while (!m_text.empty()) {
            const char16_t unit = m_text.front();
            m_text.remove_prefix(1);
            if (!IsIgnored(unit) && unit != 0) return unit;
        }
        return 0;
    }

    std::u16string_view m_text;
    Weight m_second;  // of a ligature, or the vowel in front
};

// Accents decide only between texts of the same letters.
int CompareLetters(std::u16string_view a, std::u16string_view b) {
    const auto isPart = [](std::u16string_view text, size_t at) {
        return at < text.size() && IsIgnored(text[at]);
    };
    // The common start cannot decide anything and is skipped. The loop then steps back if the
    // texts differ at a mark, which belongs to the letter before it, or behind a vowel that trades
    // places with the next unit.
    size_t same = std::ranges::mismatch(a, b).in1 - a.begin();
    while (same > 0 && (isPart(a, same) || isPart(b, same) || IsWrittenBefore(a[same - 1]))) --same;
    WeightReader left(a.substr(same)), right(b.substr(same));
    int accents = 0;
    while (true) {
        const Weight x = left.next(), y = right.next();
        // The end has letter 0, so a text stands before its own continuations.
        if (x.letter != y.letter) return x.letter < y.letter ? -1 : 1;
        if (x.letter == 0) return accents;
        // Only the first difference is kept, and reading goes on: "áb" against "ac" notes 2 here,
        // but then b against c gives -1.
        if (accents == 0) accents = x.accent - y.accent;
    }
}

}  // namespace

int collate(std::u16string_view a, std::u16string_view b, LetterCase letterCase) {
    if (const int order = CompareLetters(a, b)) return order;
    // Different units can have equal weights, such as a full-width A and a plain one. Those texts
    // are told apart here.
    if (const int order = CompareCaseless(a, b)) return order;
    // The arguments are swapped because capitals have the lower codes: a is 0x61 and A is 0x41,
    // yet a comes first.
    return letterCase == LetterCase::matters ? b.compare(a) : 0;  // small letters first
}

}  // namespace kx::sheet
