/*
 * Writes a formula as a line of text runs, with parentheses, spaces or separators where the layout
 * on paper is lost. An object such as a fraction is turned into runs and stored as one item with a
 * kind. What an item needs beside its neighbours is decided later, when runs() joins the items
 * from left to right. BondFinder measures how closely runs hold together, and Grouped adds
 * parentheses on that basis. Items and their runs are kept free of empty text, because the checks
 * of first and last characters rely on it.
 */
#include "engine/ooxml/math/math_line.h"

#include <algorithm>
#include <optional>

#include "engine/common/text/characters.h"
#include "engine/xwp/model/char_attr.h"

namespace kx {

namespace {

constexpr char16_t kLowBar = u'\u0332', kBar = u'\u0304', kLongBar = u'\u0305';

void Add(MathRuns& runs, const MathRuns& more) { runs.insert(runs.end(), more.begin(), more.end()); }
void Add(MathRuns& runs, std::u16string_view text) {
    if (!text.empty()) runs.push_back({std::u16string(text)});
}

MathRuns InParentheses(const MathRuns& runs) {
    MathRuns grouped;
    Add(grouped, u"(");
    Add(grouped, runs);
    Add(grouped, u")");
    return grouped;
}

// ---- Which signs hold together

bool IsAmong(std::u16string_view signs, char16_t code) { return signs.find(code) != signs.npos; }
bool IsOpening(char16_t code) { return IsAmong(u"([{⟨⌈⌊", code); }
bool IsClosing(char16_t code) { return IsAmong(u")]}⟩⌉⌋", code); }
bool IsMark(char16_t code) {
    return IsCombiningMark(code) || (code >= 0x20D0 && code <= 0x20FF) || IsAmong(u"′″‴'!%‰°", code);
}
// Between two terms, factors or words: nobody takes what is beside it for one factor.
bool IsBetweenTerms(char16_t code) {
    constexpr std::u16string_view kOthers = u"+-±=<>,;:|·×*¬…\u00A0";
    const bool isArrow = code >= 0x2190 && code <= 0x21FF;
    // Signs of this block that begin a term or are one, such as √, ∑ or ∞, do not separate terms.
    const bool isRelation = code >= 0x2200 && code <= 0x22FF && !IsAmong(u"√∛∜∫∬∭∮∑∏∐∂∇∆∞∅∀∃", code);
    return IsSpaceChar(code) || isArrow || isRelation || IsAmong(kOthers, code);
}

// How closely the signs of a text hold together.
enum class Bond : uint8_t {
    // The order counts: values are compared and combined by their maximum, so a looser bond must
    // come later.
    sign,     // one letter or number, or all in parentheses
    word,     // also with an index or a power
    product,  // factors without a sign between them
    terms,
};

class BondFinder {
public:
    // The state is not reset, so a finder serves for one text. A bracket left open gives terms,
    // but the shapes are not compared: "[0,1)" counts as one sign. An empty text gives sign.
    Bond bond(const MathRuns& runs) {
        for (const MathRun& run : runs)
            for (const char16_t code : run.text) add(code, (run.effects & kScript) != 0);
        return m_depth == 0 && !m_isInBars ? m_bond : Bond::terms;
    }

private:
    enum class Last : uint8_t { none, letter, digit, end };  // of a factor

    void add(char16_t code, bool isScript) {
        if (code == u'|' || IsOpening(code) || IsClosing(code)) return addBracket(code);
        // What is in brackets has no influence, nor has a mark: "(a+b)" and "x'" are still signs.
        if (m_depth > 0 || m_isInBars || IsMark(code)) return;
        // A point or comma after a digit belongs to the number, so "1.5" is one sign.
        const bool isDigit = IsAsciiDigit(code) || (m_last == Last::digit && IsAmong(u".,", code));
        if (isScript) {
            // Raised text is not examined further: in x with the power a+b, the plus does not make
            // terms.
            follow(Bond::word, Last::end);
        } else if (!isDigit && (IsBetweenTerms(code) || code == u'/')) {
            follow(Bond::terms, Last::none);
        } else if (code == u'√') {
            // The root opens a new factor, so the last sign becomes none and the "x" of "√x" adds
            // nothing: that is a word, and "2√x" a product.
            follow(m_last == Last::none ? Bond::word : Bond::product, Last::none);
        } else if (m_last == Last::end || (m_last == Last::digit && !isDigit)) {
            follow(Bond::product, isDigit ? Last::digit : Last::letter);
        } else {
            // "ab" and "x2" become words here, while "2a" was made a product by the branch above.
            follow(m_last == Last::letter ? Bond::word : Bond::sign, isDigit ? Last::digit : Last::letter);
        }
    }

    void addBracket(char16_t code) {
        const bool opens = code == u'|' ? !m_isInBars : IsOpening(code);
        // A bracket directly after a factor multiplies it or holds its argument: "2(a+b)" and
        // "f(x)" are products, "(a+b)" alone is a sign.
        if (m_depth == 0 && !m_isInBars && opens && m_last != Last::none)
            m_bond = std::max(m_bond, Bond::product);
        if (code == u'|')
            m_isInBars = !m_isInBars;
        else
            m_depth += opens ? 1 : -1;
        m_last = Last::end;
    }

    void follow(Bond bond, Last last) {
        m_bond = std::max(m_bond, bond);
        m_last = last;
    }

    Bond m_bond = Bond::sign;
    Last m_last = Last::none;
    int m_depth = 0;
    bool m_isInBars = false;
};

// In parentheses if it is held together less than this.
MathRuns Grouped(const MathRuns& runs, Bond least) {
    return BondFinder().bond(runs) <= least ? runs : InParentheses(runs);
}

bool IsWordEnd(const MathRuns& runs) {
    if (runs.empty()) return false;
    const char16_t code = runs.back().text.back();
    return !IsOpening(code) && ((runs.back().effects & kScript) != 0 || !IsBetweenTerms(code));
}

bool IsWordStart(const MathRuns& runs) {
    const char16_t code = runs.front().text.front();
    return !IsClosing(code) && !IsBetweenTerms(code);
}

bool EndsWithNumber(const MathRuns& runs) {
    return !runs.empty() && (runs.back().effects & kScript) == 0 && IsAsciiDigit(runs.back().text.back());
}

// Also with an index, above which there is no accent.
bool IsOneLetter(const MathRuns& runs) {
    const std::u16string& letter = runs.front().text;
    return std::all_of(letter.begin() + 1, letter.end(), IsMark) &&
           std::all_of(runs.begin() + 1, runs.end(),
                       [](const MathRun& run) { return (run.effects & kScript) != 0; });
}

// ---- Signs

// Text can only be raised or lowered once.
void AddScript(MathRuns& runs, const MathRuns& script, CharEffect effect) {
    // An empty script counts as plain and adds nothing, so callers can pass a missing part. With
    // an index or power inside, the script is written out: 2 with the power x² becomes "2^(x²)".
    const bool isPlain =
        std::ranges::none_of(script, [](const MathRun& run) { return run.effects & kScript; });
    if (!isPlain) Add(runs, effect == kSuperscript ? u"^" : u"_");
    for (MathRun run : isPlain ? script : Grouped(script, Bond::sign)) {
        if (isPlain) run.effects |= effect;
        runs.push_back(std::move(run));
    }
}

std::u16string TextOf(const MathRuns& runs) {
    std::u16string text;
    for (const MathRun& run : runs) text += run.text;
    return text;
}

// The character that every font has for a fraction; empty for most.
std::u16string_view SignOfFraction(std::u16string_view text) {
    return text == u"1/2" ? u"½" : text == u"1/4" ? u"¼" : text == u"3/4" ? u"¾" : u"";
}

// Files have many accents as the signs that stand for themselves.
char16_t CombiningSign(char16_t sign) {
    constexpr struct {
        std::u16string_view signs;
        char16_t combining;
    } kAccents[] = {{u"¯‾ˉ\u0305", kBar}, {u"_", kLowBar},   {u"^ˆ", u'\u0302'}, {u"~˜", u'\u0303'},
                    {u"→⃗", u'\u20D7'},    {u"←", u'\u20D6'}, {u"↔", u'\u20E1'},  {u"˙.", u'\u0307'},
                    {u"¨", u'\u0308'},    {u"´", u'\u0301'}, {u"`", u'\u0300'},  {u"ˇ", u'\u030C'},
                    {u"˘", u'\u0306'}};
    for (const auto& [signs, combining] : kAccents)
        if (IsAmong(signs, sign)) return combining;
    // A sign that is not in the table is returned as it is. It may be a combining sign already,
    // which addAccent finds out with IsMark.
    return sign;
}

// Hardly any font has the brackets that lie above or below a text.
struct Brackets {
    std::u16string_view opening, closing;
};

std::optional<Brackets> BracketsFor(char16_t lying) {
    if (IsAmong(u"⏞⏟", lying)) return Brackets{u"{", u"}"};
    if (IsAmong(u"⏜⏝⏠⏡", lying)) return Brackets{u"(", u")"};
    return IsAmong(u"⎴⎵", lying) ? std::optional(Brackets{u"[", u"]"}) : std::nullopt;
}

}  // namespace

void MathLine::add(Kind kind, MathRuns runs) {
    // Keeps the rule that an item has at least one run and that no run is empty; join reads first
    // and last characters without asking.
    std::erase_if(runs, [](const MathRun& run) { return run.text.empty(); });
    if (!runs.empty()) m_items.push_back({kind, std::move(runs)});
}

void MathLine::addText(MathRun run) {
    MathRuns runs;
    runs.push_back(std::move(run));
    add(Kind::plain, std::move(runs));
}

void MathLine::add(const MathLine& line) {
    m_items.insert(m_items.end(), line.m_items.begin(), line.m_items.end());
}

void MathLine::addFraction(const MathLine& above, const MathLine& below) {
    // A product may stand above but not below: "2a/b" is clear, while "a/2b" could be read in two
    // ways and becomes "a/(2b)".
    MathRuns runs = Grouped(above.runs(), Bond::product);
    Add(runs, u"/");
    Add(runs, Grouped(below.runs(), Bond::word));
    add(Kind::fraction, std::move(runs));
}

void MathLine::addRoot(const MathLine& degree, const MathLine& of) {
    MathRuns runs;
    AddScript(runs, degree.runs(), kSuperscript);
    Add(runs, u"√");
    Add(runs, Grouped(of.runs(), Bond::sign));
    // A degree could be taken for the power of what precedes it, so this kind gets a space in
    // front: "2 ³√x".
    add(degree.isEmpty() ? Kind::applied : Kind::leadingScripts, std::move(runs));
}

// On the paper, the power of a fraction is beside all of it.
MathRuns MathLine::asBase() const {
    const bool isText =
        std::ranges::all_of(m_items, [](const Item& item) { return item.kind == Kind::plain; });
    return isText ? runs() : Grouped(runs(), Bond::sign);
}

void MathLine::addScripts(const MathLine& base, const MathLine& lowered, const MathLine& raised) {
    MathRuns runs = base.asBase();
    AddScript(runs, lowered.runs(), kSubscript);
    AddScript(runs, raised.runs(), kSuperscript);
    add(Kind::plain, std::move(runs));
}

void MathLine::addLeadingScripts(const MathLine& lowered, const MathLine& raised, const MathLine& base) {
    MathRuns runs;
    AddScript(runs, lowered.runs(), kSubscript);
    AddScript(runs, raised.runs(), kSuperscript);
    Add(runs, base.asBase());
    add(Kind::leadingScripts, std::move(runs));
}

void MathLine::addOperator(std::u16string_view sign, const MathLine& from, const MathLine& to,
                           const MathLine& of) {
    MathRuns runs;
    Add(runs, sign);
    AddScript(runs, from.runs(), kSubscript);
    AddScript(runs, to.runs(), kSuperscript);
    // The sign and its operand are joined as a line of their own, so that runs() groups them: a
    // fraction after ∑ becomes "∑(a/b)".
    MathLine all;
    all.add(Kind::plain, std::move(runs));
    all.add(of);
    add(Kind::applied, all.runs());
}

void MathLine::addFunction(const MathLine& name, const MathLine& of) {
    // A lone fraction has no neighbours and would get no parentheses from joinFraction, and "sin
    // a/b" would read as a quotient with sin a above.
    const bool isFraction = of.m_items.size() == 1 && of.m_items.front().kind == Kind::fraction;
    MathRuns runs = name.runs();
    const MathRuns argument = isFraction ? InParentheses(of.runs()) : of.runs();
    const bool isPlainName = IsWordEnd(runs) && (runs.back().effects & kScript) == 0;
    // "sin x" needs the space, but "sin²x" and "sin(x)" do not.
    if (isPlainName && !argument.empty() && !IsOpening(argument.front().text.front())) Add(runs, u" ");
    Add(runs, argument);
    add(Kind::applied, std::move(runs));
}

void MathLine::addBracketed(std::u16string_view opening, const std::vector<MathLine>& parts,
                            std::u16string_view separator, std::u16string_view closing) {
    MathRuns runs;
    Add(runs, opening);
    for (const MathLine& part : parts) {
        // Compares addresses and not contents, so equal parts still get their separator, and so
        // does an empty one.
        if (&part != &parts.front()) Add(runs, separator);
        Add(runs, part.runs());
    }
    Add(runs, closing);
    add(Kind::plain, std::move(runs));
}

void MathLine::addRows(const std::vector<std::vector<MathLine>>& rows) {
    // An empty cell is no word, so that commas show the gap: "1, ; 0, 1" and not "1 ; 0 1".
    const auto isWord = [](const MathLine& cell) {
        return !cell.isEmpty() && BondFinder().bond(cell.runs()) < Bond::terms;
    };
    const bool areWords =
        std::ranges::all_of(rows, [&](const auto& row) { return std::ranges::all_of(row, isWord); });
    MathRuns runs;
    for (const std::vector<MathLine>& row : rows) {
        if (&row != &rows.front()) Add(runs, u"; ");
        for (const MathLine& cell : row) {
            if (&cell != &row.front()) Add(runs, areWords ? u" " : u", ");
            Add(runs, cell.runs());
        }
    }
    add(Kind::rows, std::move(runs));
}

void MathLine::addAccent(const MathLine& base, std::u16string_view sign) {
    MathRuns runs = base.runs();
    if (runs.empty() || sign.empty()) return add(base);
    if (const std::optional<Brackets> brackets = BracketsFor(sign.front()))
        return addBracketed(brackets->opening, {base}, {}, brackets->closing);
    char16_t mark = CombiningSign(sign.front());
    // The mark goes directly behind the letter in the first run, before an index, because a
    // combining sign belongs to the character before it.
    if (IsMark(mark) && IsOneLetter(runs)) {
        runs.front().text += mark;
    } else {
        // A combining sign needs the closing parenthesis to stand on, so even a tight group gets a
        // pair; other signs just follow the group.
        runs = IsMark(mark) ? InParentheses(runs) : Grouped(runs, Bond::sign);
        if (mark == kBar) mark = kLongBar;
        Add(runs, {&mark, 1});
    }
    add(Kind::plain, std::move(runs));
}

// ---- Beside each other

// "2½" and "½(a+b)", but "(a/b)(c+d)".
void MathLine::joinFraction(MathRuns& line, const Item& fraction, const Item* next) {
    const bool followsWord = IsWordEnd(line), isBeforeWord = next && IsWordStart(next->runs);
    if (!followsWord && !isBeforeWord) return Add(line, fraction.runs);
    const std::u16string text = TextOf(fraction.runs);
    const bool isNumber =
        std::ranges::all_of(text, [](char16_t code) { return IsAsciiDigit(code) || code == u'/'; });
    // After 2, the fraction 1/2 gives "2½" and 3/5 gives "2 3/5"; after x, both get parentheses.
    const bool isMixed = isNumber && EndsWithNumber(line);
    if (const std::u16string_view sign = SignOfFraction(text); !sign.empty() && (isMixed || !followsWord))
        return Add(line, sign);
    if (!isMixed) return Add(line, InParentheses(fraction.runs));
    Add(line, u" ");
    Add(line, fraction.runs);
    if (isBeforeWord) Add(line, u" ");
}

void MathLine::join(MathRuns& line, const Item& item, const Item* next) {
    if (item.kind == Kind::fraction) return joinFraction(line, item, next);
    // Rows that are alone or directly after an opening bracket do without parentheses. Beside
    // other items, their "; " would seem to divide the whole line.
    const bool isInBrackets = !line.empty() && IsOpening(line.back().text.back());
    if (item.kind == Kind::rows && !isInBrackets && (next || !line.empty()))
        return Add(line, InParentheses(item.runs));
    const bool followsWord = IsWordEnd(line) && !IsClosing(line.back().text.back());
    const bool beginsWithLetter = IsWordStart(item.runs) && item.runs.front().text.front() != u'√';
    if (item.kind == Kind::leadingScripts && IsWordEnd(line)) Add(line, u" ");
    // "x sin y" gets a space and "2sin x" none. If the item before was applied too, it may have
    // added a space already, which is no word end, so there are not two.
    if (item.kind == Kind::applied && followsWord && beginsWithLetter && !EndsWithNumber(line))
        Add(line, u" ");
    Add(line, item.runs);
    const bool goesOn = next && IsWordStart(next->runs), isEnclosed = IsClosing(line.back().text.back());
    // "sin x (a+b)" needs the space to keep the bracket out of the argument; "sin(x)(a+b)" is
    // clear without it.
    if (item.kind == Kind::applied && goesOn && !(isEnclosed && IsOpening(next->runs.front().text.front())))
        Add(line, u" ");
}

MathRuns MathLine::runs() const {
    MathRuns line;
    for (size_t i = 0; i < m_items.size(); ++i)
        join(line, m_items[i], i + 1 < m_items.size() ? &m_items[i + 1] : nullptr);
    return line;
}

}  // namespace kx
