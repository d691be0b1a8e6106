#include "engine/common/text/search_form.h"

#include <algorithm>
#include <array>

#include "engine/common/text/letter_case.h"

namespace kx {

namespace {

struct Alike {
    char16_t form;
    std::u16string_view others;
};
constexpr Alike kAlike[] = {{u'\'', u"‘’‚‛ʼ′´`"},
                            {u'"', u"“”„‟″«»"},
                            {u' ', u"\u00A0\u2002\u2003\u2007\u2009\u202F\u3000"},
                            {u'-', u"\u2010\u2011"}};
constexpr char16_t kFirstWide = 0xFF01, kLastWide = 0xFF5E;

char16_t FormOf(char16_t unit) {
    for (const Alike& alike : kAlike)
        if (alike.others.find(unit) != alike.others.npos) return alike.form;
    return unit >= kFirstWide && unit <= kLastWide ? static_cast<char16_t>(unit - kFirstWide + u'!') : unit;
}

// Greek capitals are written without the accents of the small letters.
char16_t WithoutGreekAccent(char16_t unit) {
    constexpr std::u16string_view kAccented = u"ΆΈΉΊΌΎΏΪΫΐΰ", kPlain = u"ΑΕΗΙΟΥΩΙΥΙΥ";
    const size_t at = kAccented.find(unit);
    return at == kAccented.npos ? unit : kPlain[at];
}

// Texts are searched letter by letter, so all forms are looked up.
class Forms {
public:
    Forms() {
        for (size_t unit = 0; unit < m_forms.size(); ++unit)
            m_forms[unit] = FormOf(static_cast<char16_t>(unit));
        // By way of the small letters, because some capitals have two.
        std::ranges::transform(m_forms, m_capitals.begin(), [](char16_t unit) {
            return WithoutGreekAccent(ToCapitalLetter(ToSmallLetter(unit)));
        });
    }
    char16_t of(char16_t unit, bool matchCase) const {
        if (unit < m_forms.size()) return (matchCase ? m_forms : m_capitals)[unit];
        const char16_t form = FormOf(unit);
        return form < m_forms.size() ? (matchCase ? m_forms : m_capitals)[form] : form;
    }

private:
    // All letters with two cases and the general punctuation.
    std::array<char16_t, 0x2060> m_forms{}, m_capitals{};
};

}  // namespace

char16_t ToSearchForm(char16_t unit, bool matchCase) {
    static const Forms forms;
    return forms.of(unit, matchCase);
}

std::u16string ToSearchForm(std::u16string_view text, bool matchCase) {
    std::u16string result(text);
    for (char16_t& unit : result) unit = ToSearchForm(unit, matchCase);
    return result;
}

}  // namespace kx
