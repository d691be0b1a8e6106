/*
 * Translates between the dialog's choices and number format codes in both directions, with the
 * position in the tables of dates, times and fractions serving as the choice either way.
 * buildFormatCode puts a new code together from the choices, and codeOfAmount feeds it with the
 * currency sign it finds in a typed text. describeFormat goes the other way and reads the choices
 * out of an existing code. rebuildCurrencyFormat first relies on describeFormat to see that the
 * format is a currency one, then has AccountingSection write each section anew from its tokens, so
 * that the alignment survives.
 */
#include "engine/sheet/edit/format_codes.h"

#include <algorithm>
#include <span>
#include <utility>

#include "engine/api/protocol/app_codes.h"
#include "engine/sheet/number_format/format_code.h"

namespace kx::sheet {

namespace {

using Text = std::u16string_view;

constexpr Text kDates[] = {u"yyyy/mm/dd", u"mm/dd/yyyy", u"mm/dd",         u"dd-mmm-yy",   u"dd-mmm",
                           u"mmm-yy",     u"mmmm-yy",    u"mmmm dd, yyyy", u"dd mmmm yyyy"};
constexpr Text kTimes[] = {u"h:mm", u"h:mm:ss", u"h:mm AM/PM", u"h:mm:ss AM/PM"};
constexpr Text kFractions[] = {u"# ?/?", u"# ?\?/??", u"# ??\?/???", u"# ?/2",    u"# ?/4",
                               u"# ?/8", u"# ?\?/16", u"# ?/10",     u"# ?\?/100"};

// Indexed by the Currency values, so the order here has to follow that enum. The space in the
// euro's tag belongs to it, which AccountingSection::code takes into account.
constexpr Text kCurrencyTags[] = {u"", u"₩", u"$", u"[$£-809]", u"[$€-2] ", u"[$¥-411]", u"[$¥-804]"};

constexpr size_t kMostDecimals = 30;

// The ending is added only to an entry that exists. An index past the table, such as
// kNoFormatChoice, gives an empty code and not a lone ending.
xlsStringBuffer Choice(std::span<const Text> texts, size_t index, Text ending = {}) {
    return index < texts.size() ? xlsStringBuffer(texts[index]).append(ending) : xlsStringBuffer();
}

// Only a text that is equal as a whole counts, so callers strip tags and further sections
// beforehand.
uint16_t IndexOf(std::span<const Text> texts, Text text, uint16_t otherwise) {
    const auto found = std::ranges::find(texts, text);
    return found == texts.end() ? otherwise : static_cast<uint16_t>(found - texts.begin());
}

bool Has(Text text, Text part) { return text.find(part) != Text::npos; }

// Gives the code a second section where negative numbers look different. "0.00" becomes
// "0.00_);[Red](0.00)" for kRedInParentheses, where "_)" leaves the width of the bracket so that
// the digits of both signs line up. With kMinus there is no second section, and the minus appears
// by itself.
xlsStringBuffer WithNegative(const xlsStringBuffer& code, uint16_t negative, bool isCurrency, bool isYuan) {
    switch (negative) {
        case kRedInParentheses:
            return code + u"_);[Red](" + code + u")";
        case kInParentheses:
            return code + u"_);(" + code + u")";
        case kRed:
            return code + u";[Red]" + code;
        case kRedMinus:
            if (!isCurrency) return code + u"_ ;[Red]-" + code + u" ";
            // The minus stands before the currency tag, but for the yuan between tag and digits:
            // "-[$£-809]#,##0" against "[$¥-804]-#,##0".
            return code + u";[Red]" + xlsStringBuffer(code).insert(isYuan ? code.find(u'#') : 0, u"-");
        default:
            return isCurrency ? code : code + u"_ ";
    }
}

uint16_t CurrencyOf(Text section) {
    // The first match wins, so "-804]" has to come before "¥", which the yuan's tag contains as
    // well.
    constexpr std::pair<Text, Currency> kSigns[] = {
        {u"-804]", kYuan}, {u"￥", kYuan}, {u"¥", kYen},  {u"€", kEuro},    {u"£", kPound},
        {u"￡", kPound},   {u"₩", kWon},   {u"￦", kWon}, {u"＄", kDollar},
    };
    for (const auto& [sign, currency] : kSigns) {
        if (Has(section, sign)) return currency;
    }
    // Each currency tag begins with a dollar sign, which is no currency by itself.
    const auto dollars = std::ranges::count(section, u'$');
    // "$#,##0" has one dollar sign and no tag, so 1 > 0 gives kDollar. "[$-409]0" has only that of
    // its tag, and 1 > 1 fails. "[$$-409]0" has two, and 2 > 1 gives kDollar again.
    return dollars > (Has(section, u"[$") ? 1 : 0) ? kDollar : kNoCurrency;
}

// Expects the section for negative numbers alone. An empty one, from a code with a single section,
// gives kMinus.
uint16_t NegativeOf(Text section) {
    const auto isShown = [&](char16_t sign) {
        bool isInTag = false;
        for (size_t i = 0; i < section.size(); ++i) {
            if (section[i] == u'[' || section[i] == u']') isInTag = section[i] == u'[';
            // A sign within square brackets belongs to a tag, and one after an underscore is only
            // a space of its width. So "[Red][$¥-411]#,##0" is kRed in spite of its hyphen, and
            // "[Red]-[$¥-411]#,##0" is kRedMinus.
            if (section[i] == sign && !isInTag && (i == 0 || section[i - 1] != u'_')) return true;
        }
        return false;
    };
    const bool isRed = findWildcard(section, 0, u"[red]").has_value();
    if (isShown(u'(')) return isRed ? kRedInParentheses : kInParentheses;
    return !isRed ? kMinus : isShown(u'-') ? kRedMinus : kRed;
}

uint16_t DecimalsOf(Text section) {
    const size_t point = section.find(u'.');
    if (point == Text::npos) return 0;
    // In "0.00_)" the point is at 1 and the run of digits ends at 4, which makes 4 - 1 - 1 = 2.
    // When the digits reach the end, the search gives npos, and the size takes its place.
    return static_cast<uint16_t>(std::min(section.find_first_not_of(u"0#", point + 1), section.size()) -
                                 point - 1);
}

xlsStringBuffer currencyTag(uint16_t currency) { return Choice(kCurrencyTags, currency); }

xlsStringBuffer DecimalsCode(const SheetFormatEvent& choices) {
    const size_t places = std::min<size_t>(choices.decimalPlaces, kMostDecimals);
    return places > 0 ? u"." + xlsStringBuffer(places, u'0') : u"";
}

// ---- Accounting formats

enum SectionIndex : size_t { kPositives, kNegatives, kZeros, kTexts };

xlsStringBuffer CodeOf(const xlsFormatSection& section) {
    xlsStringBuffer code;
    WriteFormatSection(section, CodeTextMode::file, code);
    return code;
}

// Decides which tokens give way to the new currency tag. A tag without text names only a locale
// and is no sign, while a literal that is a lone backslash is one.
bool IsCurrencySign(const FormatToken& token) {
    using enum FormatToken::Kind;
    if (token.kind == kLocaleTag) return !token.text.empty();
    const bool isText = token.kind == kLiteral || token.kind == kQuoted;
    return token.kind == kCurrencySymbol ||
           (isText && (token.text == u"\\" || CurrencyOf(token.text) != kNoCurrency));
}

// Writes one section anew, token by token.
class AccountingSection {
public:
    // Keeps references to the section and the choices, so both must outlive the object. Only
    // negative numbers get a sign of their own, and for kRed the colour alone marks them.
    AccountingSection(const xlsFormatSection& source, size_t index, const SheetFormatEvent& choices)
        : m_source(source), m_index(index), m_choices(choices), m_tag(currencyTag(choices.currency)) {
        if (index != kNegatives) return;
        if (choices.negative == kRedInParentheses || choices.negative == kInParentheses) {
            m_sign = u"(";
            m_closing = u")";
        } else if (choices.negative != kRed) {
            m_sign = u"-";
        }
    }

    // Can run only once per object, since it uses up the pending sign and tag. With dollars, two
    // decimals and kMinus, the section `_-"£"* #,##0.00_-` becomes `_-$* #,##0.00_ `: the old
    // spacers go, the new tag replaces the pound, and the trailing spacer is chosen anew.
    xlsStringBuffer code() {
        m_code = head();
        m_code += m_choices.currency == kYuan                              ? u"_ "
                  : m_choices.currency == kDollar || m_index != kNegatives ? u"_-"
                                                                           : u"";
        const FormatToken* before = nullptr;
        for (const FormatToken& token : m_source.tokens) {
            // A space after the old tag is dropped, because a new tag brings its own where it
            // needs one.
            const bool followsTag = before && before->kind == FormatToken::kLocaleTag && token.text == u" ";
            if (!followsTag) write(token);
            before = &token;
        }
        if (before && before->kind == FormatToken::kSpacer) m_code += trail();
        return m_code;
    }

private:
    // A condition stays in every section. The colour of negative numbers follows the choice and
    // not the source, so that red can also be taken away.
    xlsStringBuffer head() const {
        const xlsStringBuffer condition = CodeOf({.conditionOp = m_source.conditionOp,
                                                  .conditionValue = m_source.conditionValue,
                                                  .hasCondition = m_source.hasCondition});
        if (m_index != kNegatives) return CodeOf({.colourIndex = m_source.colourIndex}) + condition;
        const bool isRed = m_choices.negative != kInParentheses && m_choices.negative != kMinus;
        return (isRed ? u"[Red]" : u"") + condition;
    }

    Text trail() const {
        if (m_choices.currency == kDollar && m_index == kNegatives) return u" ";
        return m_choices.currency == kDollar || m_choices.currency == kYuan ? u"_ " : u"_-";
    }

    void write(const FormatToken& token) {
        // The old minus or brackets of a negative section go, since the constructor has prepared
        // new ones.
        const bool isOldSign = m_index == kNegatives && token.text.size() == 1 && Has(u"(-)", token.text);
        if (token.isPlaceholder() || token.kind == FormatToken::kDecimalSeparator) {
            writeSigns(true);
            // The first placeholder or decimal point writes the whole number together with the
            // closing bracket. The later ones find the flag set and add nothing.
            if (!std::exchange(m_hasDigits, true)) m_code += digits() + m_closing;
        } else if (token.kind == FormatToken::kFill) {
            // What stands before the fill is pushed to the left edge of the cell. Dollar and yuan
            // tags have to be there, while another tag may wait for the old currency sign or the
            // digits.
            writeSigns(m_choices.currency == kDollar || m_choices.currency == kYuan);
            if (!std::exchange(m_hasFill, true)) m_code += CodeOf({.tokens = {token}});
        } else if (IsCurrencySign(token)) {
            writeSigns(true);
        } else if (token.kind != FormatToken::kSpacer && !isOldSign) {
            m_code += CodeOf({.tokens = {token}});
        }
    }

    // Each only once.
    void writeSigns(bool withTag) {
        // Here the yuan's tag goes ahead of the minus, the same order that WithNegative uses.
        if (m_choices.currency == kYuan && m_choices.negative == kRedMinus)
            m_code += std::exchange(m_tag, {});
        m_code += std::exchange(m_sign, {});
        if (withTag) m_code += std::exchange(m_tag, {});
    }

    xlsStringBuffer digits() const {
        const bool keepsDecimals = m_index == kZeros;
        xlsFormatSection number{.grouping = m_source.grouping};
        for (const FormatToken& token : m_source.tokens) {
            const bool isKept = token.isPlaceholder()
                                    ? keepsDecimals || token.group == xlsFormatSection::kInteger
                                    : keepsDecimals && token.kind == FormatToken::kDecimalSeparator;
            if (!isKept) continue;
            number.tokens.push_back(token);
            // The counts of each group have to agree with the tokens that were kept. The decimal
            // point adds 0, being no placeholder.
            number.groups[token.group] += token.isPlaceholder();
        }
        return CodeOf(number) + (keepsDecimals ? u"" : DecimalsCode(m_choices));
    }

    const xlsFormatSection& m_source;
    const size_t m_index;
    const SheetFormatEvent& m_choices;
    xlsStringBuffer m_code;
    xlsStringBuffer m_tag, m_sign, m_closing;  // still to be written
    bool m_hasDigits = false;
    bool m_hasFill = false;
};

}  // namespace

std::optional<xlsStringBuffer> rebuildCurrencyFormat(const xlsNumberFormat& current,
                                                     const SheetFormatEvent& choices) {
    constexpr auto kCurrency = static_cast<int16_t>(FormatCategory::currency);
    if (choices.category != kCurrency || current.isBadCode() || describeFormat(current).category != kCurrency)
        return {};
    const std::vector<xlsFormatSection>& sections = current.sections();
    // A fill in the first section is what marks the accounting layout. Without one there is
    // nothing to preserve.
    if (std::ranges::count(sections.front().tokens, FormatToken::kFill, &FormatToken::kind) == 0) return {};

    xlsStringBuffer code;
    for (size_t index = kPositives; index <= kTexts; ++index) {
        const bool isGiven = index < sections.size() && !sections[index].tokens.empty();
        // A missing or empty section ends the code, except that for negative numbers when the
        // choice needs one. It is then derived from the positive section, so a code with one
        // section and kRed ends up with two.
        if (!isGiven && (index != kNegatives || choices.negative == kMinus)) break;
        const xlsFormatSection& source = sections[isGiven ? index : kPositives];
        code.append(index != kPositives, u';');
        code += source.category == FormatCategory::text ? CodeOf(source)
                                                        : AccountingSection(source, index, choices).code();
    }
    return code;
}

xlsStringBuffer buildFormatCode(const SheetFormatEvent& choices) {
    using enum FormatCategory;
    // Checked before the cast, as the category comes in as a plain number.
    if (choices.category < 0 || choices.category > static_cast<int16_t>(text)) return {};
    const xlsStringBuffer decimals = DecimalsCode(choices);
    switch (static_cast<FormatCategory>(choices.category)) {
        case number:
            return WithNegative((choices.separator ? u"#,##0" : u"0") + decimals, choices.negative, false,
                                false);
        case currency:
            // Amounts are grouped in any case, whatever the separator choice says.
            return WithNegative(currencyTag(choices.currency) + u"#,##0" + decimals, choices.negative, true,
                                choices.currency == kYuan);
        case date:
            // describeFormat cuts the ending off again before it looks the code up in the table.
            return Choice(kDates, choices.date, u";@");
        case time:
            return Choice(kTimes, choices.time, u";@");
        case percent:
            return u"0" + decimals + u"%";
        case fraction:
            return Choice(kFractions, choices.fraction);
        case scientific:
            return u"0" + decimals + u"E+00";
        case text:
            return u"@";
        default:
            return u"General";
    }
}

std::optional<xlsStringBuffer> codeOfAmount(Text text) {
    const uint16_t currency = CurrencyOf(text);
    if (currency == kNoCurrency) return {};
    constexpr uint16_t kCents = 2;
    // Any point means two decimals, however many were typed: "€7.5" gives "[$€-2] #,##0.00", and
    // "8 £" gives "[$£-809]#,##0".
    return buildFormatCode({.category = static_cast<int16_t>(FormatCategory::currency),
                            .decimalPlaces = Has(text, u".") ? kCents : uint16_t{0},
                            .separator = true,
                            .currency = currency,
                            .negative = kMinus});
}

SheetFormatEvent describeFormat(const xlsNumberFormat& format) {
    xlsStringBuffer code = format.sourceText();
    // Without the escapes, a code such as "dd\-mmm\-yy" equals its entry in kDates. The views
    // below point into this buffer, so it must not change after them.
    std::erase(code, u'\\');
    const size_t firstEnd = std::min(code.find(u';'), code.size());
    const Text first = Text(code).substr(0, firstEnd);
    // The limit keeps substr from throwing when there is no semicolon, as firstEnd + 1 would then
    // lie past the end.
    const Text rest = Text(code).substr(std::min(firstEnd + 1, code.size()));
    // "[$-409]h:mm AM/PM" is looked up as "h:mm AM/PM". If the closing bracket is absent, npos + 1
    // wraps to 0 and the text stays whole.
    const Text untagged = first.starts_with(u'[') ? first.substr(first.find(u']') + 1) : first;

    FormatCategory category = format.getCategory();
    // A general or plain number format with a currency sign counts as currency. Later categories
    // are not searched for signs.
    const uint16_t currency =
        category <= FormatCategory::currency ? CurrencyOf(first) : uint16_t{kNoCurrency};
    if (currency != kNoCurrency) category = FormatCategory::currency;
    // A date or time outside the tables gives kNoFormatChoice, but an unlisted fraction falls back
    // to the first entry.
    return {.category = static_cast<int16_t>(category),
            .decimalPlaces = DecimalsOf(first),
            .separator = !format.hasDateOrTime() && Has(first, u","),
            .currency = currency,
            .negative = NegativeOf(rest.substr(0, rest.find(u';'))),
            .date = IndexOf(kDates, untagged, kNoFormatChoice),
            .time = IndexOf(kTimes, untagged, kNoFormatChoice),
            .fraction = IndexOf(kFractions, untagged, 0)};
}

}  // namespace kx::sheet
