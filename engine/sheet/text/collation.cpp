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
    u"_ - ‐‑ ‒ – — ― , ; : ! ¡ ? ¿ . · ' ‘ ’ ‚ ‛ ‹ › \" “ ” „ ‟ « » ( ) [ ] { } § ¶ @ * / \\ & # % ‰ † ‡ • "
    u"′ ` ´ ^ ¯ ¨ ¸ ° © ® + ± ÷ × < = > ¬ | ¦ ~ ¤ ¢ $ £ ¥ ₩ ₪ € ₹ ₽ ";
constexpr std::u16string_view kDigitsAndLetters =
    u"0 1¹ 2² 3³ 4 5 6 7 8 9 "
    u"aªáàăắằẵẳâấầẫẩåäãąāảạặậ b cćĉčċç dďđð eéèĕêếềễểěëẽėęēẻẹệ f gğĝġģ hĥħ iíìĭîïĩįīỉị jĵ kķ lĺľļł m nńňñņ "
    u"ŋ oºóòŏôốồỗổöőõøōỏớờỡởợọộ p q ĸ rŕřŗ sśŝšşșſ tťţț ŧ uúùŭûůüűũųūủứừữửựụ v wŵ x yýỳŷÿỹỷỵ zźžż þ "
    u"αά β γ δ εέ ζ ηή θ ιίϊΐ κ λ μµ ν ξ οό π ρ σ τ υύϋΰ φ χ ψ ωώ "
    u"аӑӓ әӛ ӕ б в гѓґ ғ ӻ ҕ ӷ д ђ ҙ еѐӗё є жӂӝ җ зӟ ѕ ӡ иѝӥӣ ії й ј кќ қ ӄ ҡ ҟ ҝ л ӆ љ м ӎ н ӊ ң ӈ ҥ њ оӧ "
    u"өӫ "
    u"п ҧ р с ҫ т ҭ ћ уўӱӳӯ ү ұ ф х ӽ ӿ ҳ һ ц ҵ чӵ ҷ ӌ ҹ ҽ ҿ џ ш щ ъ ыӹ ь эӭ ю я ҩ ӏ ";

struct Ligature {
    char16_t letter, first, second;
};
constexpr Ligature kLigatures[] = {{u'ß', 's', 's'}, {u'æ', 'a', 'e'}, {u'œ', 'o', 'e'}, {u'ĳ', 'i', 'j'}};

// Zero stands for the end of a text.
struct Weight {
    uint32_t letter = 0;
    uint16_t accent = 0;
};
constexpr uint16_t kLigatureAccent = 0xFF;

// No text is both equal without regard to case and different here.
char16_t FoldCase(char16_t unit) { return ToSmallLetter(ToCapitalLetter(unit)); }

class Weights {
public:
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
        if (unit < m_known.size() && m_known[unit].letter > 0) return m_known[unit];
        return {(IsSymbol(unit) ? kFirstSymbol : kFirstOther) + FoldCase(unit)};
    }
    // Of the second letter in a ligature.
    Weight ofSecond(char16_t unit) const {
        const auto found = std::ranges::find(kLigatures, FoldCase(unit), &Ligature::letter);
        return {m_known[found->second].letter, kLigatureAccent - 1};
    }

private:
    static constexpr size_t kUnits = 0x20C0;  // enough for the tables
    static constexpr uint32_t kSpace = 1, kFirstSymbol = 0x10000, kFirstDigit = 0x20000,
                              kFirstOther = 0x30000;

    // Arrows, shapes and emoji.
    static bool IsSymbol(char16_t unit) {
        return (unit >= 0x2000 && unit < 0x2C00) || (unit >= 0xD83C && unit <= 0xD83E);
    }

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
        static const Weights weights;
        if (m_second.letter > 0) return std::exchange(m_second, {});
        if (m_text.empty()) return {};
        const Weight weight = weights.of(m_text.front());
        if (weight.accent == kLigatureAccent) m_second = weights.ofSecond(m_text.front());
        m_text.remove_prefix(1);
        return weight;
    }

private:
    std::u16string_view m_text;
    Weight m_second;  // of a ligature
};

// Accents decide only between texts of the same letters.
int CompareLetters(std::u16string_view a, std::u16string_view b) {
    const size_t same = std::ranges::mismatch(a, b).in1 - a.begin();
    WeightReader left(a.substr(same)), right(b.substr(same));
    int accents = 0;
    while (true) {
        const Weight x = left.next(), y = right.next();
        if (x.letter != y.letter) return x.letter < y.letter ? -1 : 1;
        if (x.letter == 0) return accents;
        if (accents == 0) accents = x.accent - y.accent;
    }
}

}  // namespace

int collate(std::u16string_view a, std::u16string_view b, LetterCase letterCase) {
    if (const int order = CompareLetters(a, b)) return order;
    if (const int order = CompareCaseless(a, b)) return order;
    return letterCase == LetterCase::matters ? b.compare(a) : 0;  // small letters first
}

}  // namespace kx::sheet
