/*
 * Puts the texts that style rules generate before and after elements into the tree as spans.
 * GeneratedTexts walks the page in document order, rebuilds each list of children with the new
 * spans in it, and lets Counters follow the resets and increments on the way. The order matters:
 * an element is counted before its texts are made, and the text before it is made before its
 * children are visited. Where an element is given as a start and an end marker, the text behind it
 * waits in m_openMarkers.
 */
#include "engine/html/convert/generated_text.h"

#include <algorithm>

#include "engine/common/numbers.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/utf8.h"
#include "engine/html/convert/lists.h"
#include "engine/html/text/ascii.h"
#include "engine/xwp/text/number_format.h"

namespace kx::html {

namespace {

// Counts what the page numbers by itself. A counter is for the element that resets it, for its following
// siblings, and for all that is in these.
class Counters {
public:
    // Closes what went out of scope. Going from depth 3 to 2 drops the counters opened at 3, while
    // those of earlier siblings at 2 stay.
    void enter(int32_t depth) {
        std::erase_if(m_open, [depth](const Counter& counter) { return counter.depth > depth; });
    }
    // "name", "name 3" or several of these.
    void reset(std::string_view text, int32_t depth) {
        forEach(text, 0, [&](std::string_view name, int32_t value) {
            // Another reset at the same depth starts the count again. An outer counter of the same
            // name has a lesser depth and stays, which makes nested numbers possible.
            std::erase_if(m_open, [&](const Counter& old) { return old.name == name && old.depth == depth; });
            m_open.push_back({std::string(name), value, depth});
        });
    }
    void increment(std::string_view text, int32_t depth) {
        forEach(text, 1, [&](std::string_view name, int32_t value) {
            // A counter that was not reset starts at 0 here, so a first increment by 1 makes it 1.
            // The search below relies on there being one.
            if (valuesOf(name).empty()) m_open.push_back({std::string(name), 0, depth});
            int32_t& count = std::ranges::find(m_open.rbegin(), m_open.rend(), name, &Counter::name)->value;
            // Added as double, since the sum of two int32_t can overflow.
            count = ToInt(static_cast<double>(count) + value);
        });
    }
    // From the outermost to the innermost.
    std::vector<int32_t> valuesOf(std::string_view name) const {
        std::vector<int32_t> values;
        for (const Counter& counter : m_open)
            if (counter.name == name) values.push_back(counter.value);
        return values;
    }

private:
    struct Counter {
        std::string name;
        int32_t value;
        int32_t depth;
    };

    template <typename Change>
    static void forEach(std::string_view text, int32_t usual, Change change) {
        constexpr size_t kMostWords = 32;
        std::vector<std::string_view> words = Split(text);
        words.resize(std::min(words.size(), kMostWords));
        for (size_t i = 0; i < words.size(); ++i) {
            if (words[i] == "none") continue;
            // A value has its first digit at position 0 or 1 of the next word, as in "3" or "-3";
            // 2 stands for no next word. In a reset, "chapter 3 page" sets chapter to 3 and page
            // to the usual 0.
            const size_t digit = i + 1 < words.size() ? words[i + 1].find_first_of("0123456789") : 2;
            const bool hasValue = digit < 2;  // behind a sign
            change(words[i], hasValue ? ParseDecimal(words[i + 1]) : usual);
            i += hasValue;
        }
    }

    std::vector<Counter> m_open;
};

// The text in quotes at the start, which is removed. "\201C" is a character by its number.
std::string TakeQuoted(std::string_view& content) {
    constexpr size_t kMostDigits = 6;
    std::string text;
    const char quote = content.front();
    for (content.remove_prefix(1); !content.empty() && content.front() != quote;) {
        const bool isEscape = content.front() == '\\' && content.size() > 1;
        content.remove_prefix(isEscape);
        const std::string_view most = content.substr(0, kMostDigits);
        const auto digits = static_cast<size_t>(std::ranges::find_if_not(most, IsHexDigit) - most.begin());
        // The backslash is gone by now, so an escaped quote is copied like a letter and does not
        // end the text.
        if (!isEscape || digits == 0) {
            text += content.front();
            content.remove_prefix(1);
            continue;
        }
        std::u16string character;
        AppendUtf16(character, static_cast<char32_t>(ParseHex(content.substr(0, digits))));
        text += Utf16ToUtf8(character);
        content.remove_prefix(digits);
        // One space behind the digits belongs to the escape, so "\201C a" gives the quotation mark
        // directly followed by "a".
        if (!content.empty() && IsSpaceChar(content.front())) content.remove_prefix(1);
    }
    content.remove_prefix(std::min<size_t>(content.size(), 1));
    return text;
}

// "counter(chapter, upper-roman)" or "counters(item, '.')".
std::string NumberOf(std::string_view function, std::string_view arguments, const Counters& counters) {
    // TakeUpTo moves the arguments on, so name, separator and format are read one after the other.
    const std::vector<int32_t> values = counters.valuesOf(Trimmed(TakeUpTo(arguments, ",")));
    arguments = Trimmed(arguments, " ,");
    std::string between;
    if (!arguments.empty() && (arguments.front() == '"' || arguments.front() == '\''))
        between = TakeQuoted(arguments);
    const NumberFormat format = NumberFormatOf(Trimmed(arguments, " ,"));
    const auto text = [&](int32_t value) { return Utf16ToUtf8(FormatNumber(value, format).view()); };
    // The innermost value, or 0 if the counter is not open. For "counters" the loop below joins
    // them all, so 2 and 1 with '.' give "2.1".
    if (EqualsNoCase(function, "counter")) return text(values.empty() ? 0 : values.back());
    std::string numbers;
    for (const int32_t value : values) numbers.append(numbers.empty() ? "" : between).append(text(value));
    return numbers;
}

// Icon fonts have their symbols at codes for private use.
std::string WithoutSymbols(const std::string& text) {
    std::u16string kept = Utf8ToUtf16(text);
    std::erase_if(kept, [](char16_t code) { return code >= 0xE000 && code < 0xF900; });
    return Utf16ToUtf8(kept);
}

class GeneratedTexts {
public:
    explicit GeneratedTexts(const CssRuleList& rules) : m_rules(rules) {}

    void visitPage(HtmlDocumentElement& body) {
        // Both count at depth 0, so counters that the page resets are still open for the body and
        // what is in it.
        count(m_rules.applyStyleRules(body.page), 0);
        count(m_rules.applyStyleRules(body), 0);
        visitChildren(body, 1);
    }

private:
    void visitChildren(HtmlElement& parent, int32_t depth) {
        // The list is emptied and refilled in order, so spans can be attached between the children
        // without disturbing the loop, and are not visited themselves.
        std::vector<std::unique_ptr<HtmlElement>> children = std::exchange(parent.children, {});
        for (std::unique_ptr<HtmlElement>& each : children) {
            HtmlElement& child = *each;
            switch (child.kind) {
                case HtmlElement::Kind::element:
                    // Without counters in the rules the styles are not needed here, and empty
                    // values make count do no more than close deeper counters.
                    count(m_rules.haveCounters() ? m_rules.applyStyleRules(child) : CssComputedValues(),
                          depth);
                    visitElement(child, depth);
                    parent.attachChild(std::move(each));
                    break;
                case HtmlElement::Kind::startMarker:
                    parent.attachChild(std::move(each));
                    attach(child, GeneratedText::before, parent, depth);
                    // The text behind is made now, with the counters as they stand here. An entry
                    // without text is kept too, so that each end marker finds its own start.
                    m_openMarkers.emplace_back(child.tag, write(child, GeneratedText::after, depth));
                    break;
                case HtmlElement::Kind::endMarker:
                    endMarker(child.tag, parent);
                    parent.attachChild(std::move(each));
                    break;
                default:
                    parent.attachChild(std::move(each));
            }
        }
    }

    void visitElement(HtmlElement& element, int32_t depth) {
        using enum Tag;
        constexpr Tag kWithoutText[] = {br, hr, img, input,  select, option, textarea, table, tr,
                                        ul, ol, dl,  object, iframe, script, q,        math};
        const bool mayHaveText = std::ranges::count(kWithoutText, element.tag) == 0 && element.text.empty();
        // Made before the children are visited, so the counters run in reading order, but inserted
        // afterwards: visitChildren would otherwise treat the span as one more child to count and
        // style.
        std::unique_ptr<HtmlElement> before =
            mayHaveText ? write(element, GeneratedText::before, depth) : nullptr;
        visitChildren(element, depth + 1);
        if (before) {
            // The insertion does not go through attachChild, so the parent is set by hand.
            before->parent = &element;
            element.children.insert(element.children.begin(), std::move(before));
        }
        if (mayHaveText) attach(element, GeneratedText::after, element, depth);
    }

    void attach(const HtmlElement& origin, GeneratedText side, HtmlElement& parent, int32_t depth) {
        if (std::unique_ptr<HtmlElement> text = write(origin, side, depth))
            parent.attachChild(std::move(text));
    }

    void endMarker(Tag tag, HtmlElement& parent) {
        // Finds the last opened marker of this tag. Markers can overlap, so it need not be the
        // last of all.
        const auto open = std::ranges::find(m_openMarkers.rbegin(), m_openMarkers.rend(), tag,
                                            [](const auto& marker) { return marker.first; });
        if (open == m_openMarkers.rend()) return;
        if (open->second) parent.attachChild(std::move(open->second));
        m_openMarkers.erase(std::next(open).base());
    }

    void count(const CssComputedValues& style, int32_t depth) {
        m_counters.enter(depth);
        // Reset comes before increment, so an element that does both with the usual values ends at
        // 1.
        if (style.counterReset) m_counters.reset(*style.counterReset, depth);
        if (style.counterIncrement) m_counters.increment(*style.counterIncrement, depth);
    }

    // Null for none. One rule can write a long text at each element.
    std::unique_ptr<HtmlElement> write(const HtmlElement& origin, GeneratedText side, int32_t depth) {
        std::optional<CssComputedValues> style = m_rules.styleOfText(origin, side);
        if (!style ||
            (origin.is(Tag::li) && side == GeneratedText::before && MarkerOfContent(*style->content)))
            return nullptr;
        // The generated text counts like a child, one level deeper, and before it is put together,
        // so it can show a counter that it increments itself. This happens even if the text turns
        // out empty.
        count(*style, depth + 1);
        std::string text = WithoutSymbols(textOf(*style->content, origin));
        // A text that the work budget no longer covers is left out.
        if (Trimmed(text).empty() || !WorkBudget::spend(kWorkPerLetter * std::ssize(text))) return nullptr;
        // Text in the tree still has its character references, so "a&b" must become "a&amp;b" to
        // read the same once decoded.
        for (size_t at = 0; (at = text.find('&', at)) != text.npos; ++at) text.insert(at + 1, "amp;");
        auto element = std::make_unique<HtmlElement>();
        element->tag = Tag::span;
        element->ownStyle = std::make_shared<const CssComputedValues>(std::move(*style));
        auto content = std::make_unique<HtmlElement>();
        content->kind = HtmlElement::Kind::text;
        content->text = std::move(text);
        element->attachChild(std::move(content));
        return element;
    }

    // What is behind a slash is for reading aloud.
    std::string textOf(std::string_view content, const HtmlElement& origin) const {
        constexpr Keyword<std::string_view> kQuotes[] = {{"open-quote", "“"}, {"close-quote", "”"}};
        std::string text;
        while (!(content = Trimmed(content)).empty() && content.front() != '/') {
            if (content.front() == '"' || content.front() == '\'') {
                text += TakeQuoted(content);
                continue;
            }
            const std::string_view word = TakeUpTo(content, " (");
            // Both views are in one buffer: if content starts beyond the end of the word, the
            // character between them tells a bracket from a space.
            const bool isFunction =
                word.data() + word.size() < content.data() && word.data()[word.size()] == '(';
            if (!isFunction) {
                text += FindKeyword(kQuotes, word).value_or("");
                continue;
            }
            const std::string_view arguments = ArgumentsAt(content, 0);
            content.remove_prefix(std::min(arguments.size() + 1, content.size()));
            if (EqualsNoCase(word, "attr")) text += origin.attributes[Lowered(Trimmed(arguments))];
            // The prefix matches "counters" as well, and NumberOf tells the two apart. A function
            // that fits neither test adds nothing.
            if (StartsNoCase(word, "counter")) text += NumberOf(word, arguments, m_counters);
        }
        return text;
    }

    static constexpr int64_t kWorkPerLetter = 8;

    const CssRuleList& m_rules;
    Counters m_counters;
    std::vector<std::pair<Tag, std::unique_ptr<HtmlElement>>> m_openMarkers;  // with what is behind them
};

}  // namespace

// Counters and open markers live for this one call, so each page starts anew.
void WriteGeneratedTexts(HtmlDocumentElement& page, const CssRuleList& rules) {
    GeneratedTexts(rules).visitPage(page);
}

}  // namespace kx::html
