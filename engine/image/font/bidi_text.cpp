#include "engine/image/font/bidi_text.h"

#include <algorithm>
#include <deque>
#include <list>
#include <numeric>
#include <string>

#include "engine/common/text/characters.h"
#include "engine/common/text/scripts.h"
#include "engine/image/font/arabic_forms.h"

namespace kx {

namespace {

// clang-format off
// Two by two: each stands for the other where text runs the other way.
constexpr std::u16string_view kMirrorPairs =
    u"()<>[]{}«»༺༻༼༽᚛᚜‹›⁅⁆⁽⁾₍₎∈∋∉∌∊∍∕⧵∟⯾∠⦣∡⦛∢⦠∤⫮∼∽≃⋍≅≌≒≓≔≕≤≥≦≧≨≩≪≫"
    u"≮≯≰≱≲≳≴≵≶≷≸≹≺≻≼≽≾≿⊀⊁⊂⊃⊄⊅⊆⊇⊈⊉⊊⊋⊏⊐⊑⊒⊘⦸⊢⊣⊦⫞⊨⫤⊩⫣⊫⫥⊰⊱⊲⊳⊴⊵⊶⊷⊸⟜⋉⋊⋋⋌"
    u"⋐⋑⋖⋗⋘⋙⋚⋛⋜⋝⋞⋟⋠⋡⋢⋣⋤⋥⋦⋧⋨⋩⋪⋫⋬⋭⋰⋱⋲⋺⋳⋻⋴⋼⋶⋽⋷⋾⌈⌉⌊⌋\u2329\u232A❨❩❪❫❬❭❮❯❰❱❲❳❴❵⟃⟄"
    u"⟅⟆⟈⟉⟋⟍⟕⟖⟝⟞⟢⟣⟤⟥⟦⟧⟨⟩⟪⟫⟬⟭⟮⟯⦃⦄⦅⦆⦇⦈⦉⦊⦋⦌⦍⦐⦎⦏⦑⦒⦓⦔⦕⦖⦗⦘⦤⦥⦨⦩⦪⦫⦬⦭⦮⦯⧀⧁⧄⧅"
    u"⧏⧐⧑⧒⧔⧕⧘⧙⧚⧛⧨⧩⧸⧹⧼⧽⨫⨬⨭⨮⨴⨵⨼⨽⩤⩥⩹⩺⩻⩼⩽⩾⩿⪀⪁⪂⪃⪄⪅⪆⪇⪈⪉⪊⪋⪌⪍⪎⪏⪐⪑⪒⪓⪔⪕⪖⪗⪘⪙⪚"
    u"⪛⪜⪝⪞⪟⪠⪡⪢⪦⪧⪨⪩⪪⪫⪬⪭⪯⪰⪱⪲⪳⪴⪵⪶⪷⪸⪹⪺⪻⪼⪽⪾⪿⫀⫁⫂⫃⫄⫅⫆⫇⫈⫉⫊⫋⫌⫍⫎⫏⫐⫑⫒⫓⫔⫕⫖⫬⫭⫷⫸"
    u"⫹⫺⸂⸃⸄⸅⸉⸊⸌⸍⸜⸝⸠⸡⸢⸣⸤⸥⸦⸧⸨⸩⹕⹖⹗⹘⹙⹚⹛⹜〈〉《》「」『』【】〔〕〖〗〘〙〚〛﹙﹚﹛﹜﹝﹞﹤﹥（）＜＞"
    u"［］｛｝｟｠｢｣";

// Signs that point to one side and have no partner.
constexpr std::u16string_view kMirroredAlone =
    u"⅀∁∂∃∄∆∑∖√∛∜∝∦∫∬∭∮∯∰∱∲∳∹∻∾∿≀≁≂≄≆≇≈≉≊≋≟≠≢⊌⊧⊪⊬⊭⊮⊯⊾⊿⋵⋸⋹⋿⌠⌡⟀⟌⟓⟔⦜⦝"
    u"⦞⦟⦡⦢⦦⦧⧂⧃⧉⧎⧜⧡⧣⧤⧥⧴⧶⧷⨊⨋⨌⨍⨎⨏⨐⨑⨒⨓⨔⨕⨖⨗⨘⨙⨚⨛⨜⨞⨟⨠⨡⨤⨦⨩⨾⩗⩘⩪⩫⩬⩭⩯⩰⩳⩴⪣\u2ADC⫢⫦⫳"
    u"⫻⫽";
// clang-format on

constexpr uint16_t kArabicLanguage = 1025;

bool IsArabicIndicDigit(char16_t unit) { return unit >= 0x0660 && unit <= 0x0669; }
bool IsDigit(char16_t unit) { return IsAsciiDigit(unit) || (unit >= 0xFF10 && unit <= 0xFF19); }

// Punctuation and signs beyond ASCII, which take the direction of the text around them.
bool IsNeutral(char16_t unit) { return unit >= 0x200C && unit <= 0x266D; }

// Separators that may be within a number.
bool IsNumberSeparator(char16_t unit) {
    constexpr std::u16string_view kSeparators = u",.-+，．－＋\u060C";
    return kSeparators.find(unit) != kSeparators.npos;
}

// ---- Order

enum class BidiKind { leftToRightText, rightToLeft, number, latin, other };

BidiKind BidiClass(char16_t unit, char16_t previous, char16_t next, int mode) {
    auto isNumberLetter = [](char16_t c) { return c >= 0x0660 && c <= 0x066D; };
    const bool isBetweenNumbers = isNumberLetter(previous) && isNumberLetter(next);

    if (IsAsciiDigit(unit) || isNumberLetter(unit)) return BidiKind::number;
    if (IsAsciiLetter(unit) || (unit >= 0xC0 && unit <= 0x024F)) return BidiKind::latin;
    if (unit == u',' || unit == u':' || unit == u'.' || unit == 0x060C)
        return IsAsciiDigit(next) || isBetweenNumbers ? BidiKind::number : BidiKind::rightToLeft;
    if (unit == u'%')
        return IsAsciiDigit(previous) || isBetweenNumbers ? BidiKind::number : BidiKind::rightToLeft;
    // Dates and telephone numbers
    if ((unit == u'/' || unit == u'-') && IsAsciiDigit(previous) && IsAsciiDigit(next))
        return BidiKind::number;
    if (unit == u'/' && isBetweenNumbers) return BidiKind::number;
    const bool isRtl = mode == kBidiSheetText ? IsRtlChar(unit) : IsHebrewOrArabic(unit);
    if (isRtl || unit < 0x80 || IsNeutral(unit)) return BidiKind::rightToLeft;
    return BidiKind::other;
}

struct Character {
    char16_t unit;
    size_t position;  // in the line
};

// Characters that are drawn one after the other.
struct Run {
    BidiKind kind;
    size_t piece;
    std::deque<Character> characters;
};

bool IsRtlLanguageAt(const BidiLine& line, size_t position) {
    for (const LanguageRun& run : line.languages)
        if (run.m_nFirst <= position && position <= run.m_nLast) return IsRtlLanguage(run.m_nLang);
    return false;
}

bool IsLanguageBoundary(const BidiLine& line, size_t position) {
    return position == 0 || std::any_of(line.languages.begin(), line.languages.end(), [=](const auto& run) {
               return position == run.m_nFirst || position == run.m_nLast + 1u;
           });
}

// The letters of the whole line, in their joined forms. A lam that became one sign with its alef is 0.
std::u16string ShapeArabic(const BidiLine& line) {
    std::u16string text;
    for (std::u16string_view piece : line.pieces) text += piece;

    std::u16string shaped = text;
    char16_t previous = 0;
    for (size_t i = 0; i < text.size(); ++i) {
        if (IsArabicDiacritic(text[i])) continue;
        size_t after = i + 1;
        while (after < text.size() && IsArabicDiacritic(text[after])) ++after;
        const char16_t next = after < text.size() ? text[after] : 0;
        const char16_t ligature =
            text[i] == 0x0644 && after == i + 1 ? LamAlefLigature(next, ArabicJoinsBoth(previous)) : 0;
        if (ligature != 0) {
            shaped[i] = 0;
            shaped[++i] = ligature;
        } else {
            shaped[i] = ArabicContextForm(text[i], previous, next);
        }
        previous = text[i];
    }
    return shaped;
}

// The line's characters in the order in which they are drawn.
std::list<Run> OrderRuns(const BidiLine& line, int mode) {
    const std::u16string shaped = ShapeArabic(line);
    std::list<Run> runs;
    auto current = runs.end();
    auto anchor = runs.end();  // what follows in reading order is before it
    size_t position = 0;
    for (size_t p = 0; p < line.pieces.size(); ++p) {
        const std::u16string_view piece = line.pieces[p];
        for (size_t i = 0; i < piece.size(); ++i, ++position) {
            const char16_t unit = piece[i];
            const bool isRtl = IsRtlLanguageAt(line, position);
            BidiKind kind = line.rightToLeft ? BidiKind::other : BidiKind::leftToRightText;
            if (isRtl)
                kind =
                    BidiClass(unit, i > 0 ? piece[i - 1] : 0, i + 1 < piece.size() ? piece[i + 1] : 0, mode);

            if (IsLanguageBoundary(line, position)) {
                current = anchor =
                    runs.insert(line.rightToLeft ? runs.begin() : runs.end(), Run{kind, p, {}});
            } else if (kind != current->kind || p != current->piece) {
                if (kind == current->kind && kind != BidiKind::rightToLeft)
                    current = runs.insert(std::next(current), Run{kind, p, {}});
                else
                    current = anchor = runs.insert(anchor, Run{kind, p, {}});
            }
            Character character{shaped[position], position};
            if (isRtl) character.unit = MirrorChar(character.unit);
            if (kind == BidiKind::rightToLeft)
                current->characters.push_front(character);
            else
                current->characters.push_back(character);
        }
    }
    return runs;
}

// ---- Languages

// A right-to-left stretch of one paragraph while it is read.
class Stretch {
public:
    Stretch(BidiLine& line, size_t offset) : m_line(line), m_offset(offset) {}

    bool isOpen() const { return m_start != kNone; }
    void read(std::u16string_view text, size_t i);
    // At the first position behind it.
    void close(size_t behind);

private:
    static constexpr ptrdiff_t kNone = -1;

    void open(std::u16string_view text, ptrdiff_t position);

    BidiLine& m_line;
    size_t m_offset;  // of the paragraph in the line
    ptrdiff_t m_start = kNone;
    ptrdiff_t m_end = kNone;
    ptrdiff_t m_lastDigit = kNone;
    bool m_inNumber = false;  // of Arabic digits
    bool m_inPrivateUse = false;
};

// Spaces at either end go with the direction of the line, and so does a number that a paragraph begins with.
void Stretch::open(std::u16string_view text, ptrdiff_t position) {
    if (isOpen()) return;
    if (m_line.rightToLeft) {
        const std::u16string_view before(text.data(), static_cast<size_t>(position));
        if (std::ranges::all_of(before, [](char16_t c) { return c == u' ' || IsAsciiDigit(c); }))
            position = 0;
        while (position > 0 && text[position - 1] == u' ') --position;
    }
    m_start = position;
    m_lastDigit = kNone;
}

void Stretch::close(size_t behind) {
    if (!isOpen()) return;
    ptrdiff_t last = std::max(m_end, m_lastDigit);
    if (last == kNone) last = static_cast<ptrdiff_t>(behind) - 1;
    m_line.languages.push_back(
        {kArabicLanguage, static_cast<uint16_t>(m_offset + m_start), static_cast<uint16_t>(m_offset + last)});
    m_start = m_end = m_lastDigit = kNone;
    m_inNumber = false;
}

void Stretch::read(std::u16string_view text, size_t i) {
    const char16_t unit = text[i];
    const auto position = static_cast<ptrdiff_t>(i);
    const bool isPunctuation =
        IsNeutral(unit) || unit == 0x060C || (unit > 0x20 && unit < 0x7F && !IsAsciiAlnum(unit));

    if (unit == u'\t' || unit == u'\n' || unit == u' ') {
        if (!isOpen()) return;
        if (m_line.rightToLeft && std::max(m_end, m_lastDigit) == position - 1) m_end = position;
        m_inPrivateUse = false;
    } else if (isPunctuation) {
        if (m_inNumber && i + 1 < text.size() && IsArabicIndicDigit(text[i + 1])) {
            m_end = position;
        } else if (m_line.rightToLeft) {
            if (isOpen())
                m_end = position;
            else
                open(text, position);
        } else {
            m_inPrivateUse = false;
        }
    } else if (unit >= 0xE000 && unit <= 0xEFFF) {
        if (!isOpen()) return;
        if (!m_inPrivateUse) m_end = position - 1;
        m_lastDigit = kNone;
        m_inPrivateUse = true;
    } else if (unit == 0x066A || unit == 0x06E9) {
        m_inNumber = false;
    } else if (IsRtlChar(unit)) {
        open(text, position);
        m_end = position;
        m_lastDigit = kNone;
        m_inNumber = IsArabicIndicDigit(unit);
        m_inPrivateUse = false;
    } else {
        if (IsAsciiDigit(unit) && !m_inNumber)
            m_lastDigit = position;
        else if (IsAsciiAlnum(unit) || unit >= 0x100 || unit == 0x0B)
            close(i);
        m_inPrivateUse = false;
    }
}

}  // namespace

// ---- Tests of characters and text

bool IsRtlChar(char16_t unit) {
    return IsHebrewOrArabic(unit) || (unit >= 0x0750 && unit <= 0x07BF) ||
           (unit >= 0xFB1D && unit <= 0xFDFF) || (unit >= 0xFE70 && unit <= 0xFEFF);
}

bool IsRtlLanguage(int languageId) {
    constexpr int kArabic = 1, kHebrewIsrael = 1037, kFarsi = 1065, kLastArabicCountry = 16;
    const bool isArabicCountry =
        (languageId & 0x3FF) == kArabic && languageId >> 10 >= 1 && languageId >> 10 <= kLastArabicCountry;
    return languageId == kArabic || isArabicCountry || languageId == kHebrewIsrael || languageId == kFarsi;
}

char16_t MirrorChar(char16_t unit) {
    const size_t place = kMirrorPairs.find(unit);
    return place == kMirrorPairs.npos ? unit : kMirrorPairs[place ^ 1];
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
        if (afterDigit && IsNumberSeparator(unit)) {
            afterDigit = false;
            if (punctuationCounts) continue;
        }
        if (IsRtlChar(unit)) return true;
        if (IsAsciiLetter(unit) || (unit == u'(' && !punctuationCounts)) return false;
        if (unit > 0x20 && unit < 0x7F && punctuationCounts) return true;
        if (MirrorChar(unit) == unit && kMirroredAlone.find(unit) == kMirroredAlone.npos) return false;
    }
    return false;
}

// ---- Reordering

void MarkRtlRuns(BidiLine& line, int mode) {
    size_t offset = 0;
    for (std::u16string_view piece : line.pieces) {
        Stretch stretch(line, offset);
        for (size_t i = 0; i < piece.size(); ++i) stretch.read(piece, i);
        stretch.close(piece.size());
        offset += piece.size();
    }
    if (mode != kBidiXlsWorkbook || !line.rightToLeft || line.pieces.empty()) return;
    const std::u16string_view last = line.pieces.back();
    line.rightToLeft = IsRtlLanguageAt(line, 0) || (!last.empty() && IsDigit(last[0]));
}

std::vector<DrawnRun> ReorderLine(const BidiLine& line, int mode) {
    std::vector<DrawnRun> drawn;
    for (const Run& run : OrderRuns(line, mode)) {
        drawn.emplace_back().piece = run.piece;
        for (const auto& [unit, position] : run.characters) {
            if (unit == 0 || IsDirectionMark(unit)) continue;
            drawn.back().text += unit;
            drawn.back().positions.push_back(position);
        }
    }
    return drawn;
}

ReorderedText ReorderText(std::u16string_view text, int mode, bool rightToLeftParagraph) {
    BidiLine line{.pieces = {text}, .rightToLeft = rightToLeftParagraph};
    MarkRtlRuns(line, mode);
    if (line.rightToLeft && line.languages.empty() && !text.empty()) {
        line.languages.push_back({kArabicLanguage, 0, static_cast<uint16_t>(text.size() - 1)});
    }
    ReorderedText result;
    if (line.languages.empty()) {
        result.text = text;
        result.positions.resize(text.size());
        std::iota(result.positions.begin(), result.positions.end(), 0);
        return result;
    }
    for (const DrawnRun& run : ReorderLine(line, mode)) {
        result.text += run.text;
        result.positions.insert(result.positions.end(), run.positions.begin(), run.positions.end());
    }
    return result;
}

RefString ReorderRefString(std::u16string_view text, int mode, bool rightToLeftParagraph) {
    return RefString(ReorderText(text, mode, rightToLeftParagraph).text);
}

}  // namespace kx
