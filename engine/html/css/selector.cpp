/*
 * Turns the text of one CSS selector into a chain of compounds and tests page elements against
 * that chain. Escaped signs must already be codes (WithEscapedSigns) when the text is divided at
 * real signs; NameInPage restores them once a name or value has been cut out. parse splits the
 * text into words and has one compound read from each; a part that cannot be read voids the whole
 * selector. matches walks the chain from its last compound to the first and draws on the shared
 * WorkBudget, while key and keysOf let rules be looked up by element.
 */
#include "engine/html/css/selector.h"

#include "engine/common/numbers.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/utf8.h"
#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

// What has a meaning in a selector. Its codes are control characters, but no blanks.
constexpr std::string_view kSigns = ":.,[]()#>+~*=< ";
// The colon gets 0x0E and the blank, the last of the 15 signs, 0x1C. That lies just behind the
// carriage return (0x0D); a longer list of signs must still end below 0x20, which is the blank
// itself.
constexpr char kFirstCode = 0x0E;

char CodeOfSign(char sign) {
    const size_t index = kSigns.find(sign);
    return index == kSigns.npos ? sign : static_cast<char>(kFirstCode + index);
}

// As an element has it.
std::string NameInPage(std::string_view escaped) {
    // Lowering leaves the codes alone, then each becomes its sign again: "SM", 0x0E, "wide" ends
    // as "sm:wide". Call this only for a part that is already cut out, since a restored sign looks
    // like syntax again.
    std::string name = Lowered(escaped);
    for (char& c : name)
        if (c >= kFirstCode && c < kFirstCode + kSigns.size())
            c = kSigns[static_cast<size_t>(c - kFirstCode)];
    return name;
}

// "ul>li" as "ul > li", while arguments and attributes are one word.
std::string WithSpacedCombinators(std::string_view text) {
    std::string spaced;
    bool isArgument = false, isAttribute = false, isQuoted = false;
    for (const char c : text) {
        // The flags change before the character is handled, so an opening sign counts as inside
        // and a closing one as outside; the last branch copies both.
        isArgument = c == '(' || (isArgument && c != ')');
        isAttribute = c == '[' || (isAttribute && c != ']');
        isQuoted = isAttribute && isQuoted != (c == '"' || c == '\'');
        // A quoted blank belongs to the value and is coded, so that Split does not divide there.
        // Other blanks inside are dropped: "nth-child( 2n + 1 )" becomes the single word
        // "nth-child(2n+1)", and its plus is not taken for a combinator.
        if (isQuoted && c == ' ')
            spaced += CodeOfSign(c);
        else if ((isArgument || isAttribute) && IsSpaceChar(c))
            continue;
        else if (!isArgument && !isAttribute && (c == '>' || c == '+' || c == '~'))
            spaced.append({' ', c, ' '});
        else
            spaced += c;
    }
    return spaced;
}

// "note wide" are two classes.
std::vector<std::string_view> NamesIn(const HtmlElement& element, std::string_view attribute) {
    // Bounds the work for a huge attribute. Matching and keysOf both read classes through this
    // limit, so they see the same ones.
    constexpr size_t kLongestList = 1024;
    return Split(element.attributes[attribute].substr(0, kLongestList));
}

}  // namespace

std::string WithEscapedSigns(std::string_view selectors) {
    constexpr size_t kMostDigits = 6;
    std::string text;
    while (!selectors.empty()) {
        const char c = selectors.front();
        selectors.remove_prefix(1);
        // The digits are counted after any character, but used only after a backslash.
        const auto digitsEnd = std::ranges::find_if_not(selectors.substr(0, kMostDigits), IsHexDigit);
        const auto digits = static_cast<size_t>(digitsEnd - selectors.begin());
        // A backslash at the very end has nothing to escape and is kept.
        if (c != '\\' || selectors.empty()) {
            text += c;
        } else if (digits > 0) {  // "\\31 0" is "10"
            // Only a code below 0x80 can be a sign: "\3a" is a colon and is stored as 0x0E. Higher
            // ones are written as UTF-8.
            const auto code = static_cast<char32_t>(ParseHex(selectors.substr(0, digits)));
            std::u16string character;
            AppendUtf16(character, code);
            text +=
                code < 0x80 ? std::string(1, CodeOfSign(static_cast<char>(code))) : Utf16ToUtf8(character);
            selectors.remove_prefix(digits);
            // One blank only ends the number. If it stayed, the name would fall into two words.
            if (!selectors.empty() && IsSpaceChar(selectors.front())) selectors.remove_prefix(1);
        } else {
            // A sign is coded, while another character stands for itself: "\:" gives 0x0E and "\-"
            // gives "-".
            text += CodeOfSign(selectors.front());
            selectors.remove_prefix(1);
        }
    }
    return text;
}

// The start is the index behind the opening parenthesis, at most the size of the text. Inner pairs
// are counted: "not(nth-child(2))" from 4 gives "nth-child(2)". Without a closing parenthesis it
// is all the rest.
std::string_view ArgumentsAt(std::string_view text, size_t start) {
    text.remove_prefix(start);
    size_t size = 0;
    for (int depth = 1; size < text.size(); ++size) {
        depth += (text[size] == '(') - (text[size] == ')');
        if (depth == 0) break;
    }
    return text.substr(0, size);
}

// ---- Reading

std::optional<Selector> Selector::parse(std::string_view text) {
    // The forms with two colons come first, because ":before" is also the end of "::before" and
    // would leave a colon behind.
    constexpr Keyword<GeneratedText> kSides[] = {{"::before", GeneratedText::before},
                                                 {":before", GeneratedText::before},
                                                 {"::after", GeneratedText::after},
                                                 {":after", GeneratedText::after}};
    constexpr size_t kLongestChain = 64;
    Selector selector;
    for (const auto& [end, side] : kSides) {
        if (selector.m_side != GeneratedText::none || !text.ends_with(end)) continue;
        text.remove_suffix(end.size());
        selector.m_side = side;
    }
    const std::string spaced = WithSpacedCombinators(text);
    std::optional<Combinator> combinator;
    for (const std::string_view word : Split(spaced)) {
        if (word == ">" || word == "+" || word == "~") {
            // A combinator needs a compound before it and must not follow another one, so "> li"
            // and "ul > + li" are refused.
            if (combinator || selector.m_chain.empty()) return std::nullopt;
            combinator = Combinator{word.front()};
            continue;
        }
        std::optional<Compound> compound = parseCompound(word);
        if (!compound || selector.m_chain.size() == kLongestChain) return std::nullopt;
        // The combinator is kept with the compound at its right: in "ul > li", "li" holds the
        // parent sign. A mere blank means ancestor, and the exchange clears the sign for the next
        // word.
        compound->combinator = std::exchange(combinator, std::nullopt).value_or(Combinator::ancestor);
        selector.m_chain.push_back(std::move(*compound));
    }
    // Also refuses a combinator at the end, and a text with nothing but "::before".
    return combinator || selector.m_chain.empty() ? std::nullopt : std::optional(std::move(selector));
}

std::optional<Selector::ChildPlace> Selector::parsePlace(std::string_view text) {
    constexpr Keyword<ChildPlace> kPlaces[] = {{"first-child", {.first = 1}},
                                               {"last-child", {.isLast = true}},
                                               {"nth-child(odd)", {.step = 2, .first = 1}},
                                               {"nth-child(even)", {.step = 2}}};
    constexpr std::string_view kNth = "nth-child(";
    // Returns a fixed form that was found, or nothing for a text that is no place at all; only
    // other "nth-child(" arguments go on.
    if (const auto place = FindKeyword(kPlaces, text); place || !StartsNoCase(text, kNth)) return place;
    text = text.substr(kNth.size(), text.find(')') - kNth.size());
    ChildPlace place;
    if (const size_t n = text.find_first_of("nN"); n != text.npos) {
        const std::string_view step = text.substr(0, n);
        const bool isNumber = step.find_first_of("0123456789") != step.npos;
        // Without digits the step is 1 or -1: "-n+3" has step -1 and first 3, which selects the
        // children 1 to 3. Without an "n" the step stays 0, for a single child.
        place.step = isNumber ? ParseDecimal(step) : step.starts_with('-') ? -1 : 1;
        text.remove_prefix(n + 1);
    }
    place.first = ParseDecimal(text);
    return place;
}

// "hidden", "type=text" or "href^='http'", without the brackets.
std::optional<Selector::AttributeTest> Selector::parseAttribute(std::string_view text) {
    AttributeTest test;
    if (const size_t equals = text.find('='); equals != text.npos) {
        const std::string_view value = text.substr(equals + 1);
        const size_t quote = value.find_last_of("'\"");  // "i" may follow
        // Cuts off what follows the last quote. The value is lowered here because matches lowers
        // that of the element.
        test.value = NameInPage(Unquoted(value.substr(0, quote == value.npos ? quote : quote + 1)));
        // Each text starts with, ends with and contains an empty one, so a test with an empty
        // value is not accepted.
        if (test.value.empty()) return std::nullopt;
        test.comparison = '=';
        text = text.substr(0, equals);
        // In "href^='http'" the sign before "=" is still at the end of the name: it becomes the
        // comparison, and "href" remains.
        if (!text.empty() && std::string_view("~|^$*").find(text.back()) != std::string_view::npos) {
            test.comparison = text.back();
            text.remove_suffix(1);
        }
    }
    test.name = NameInPage(text);
    return test.name.empty() ? std::nullopt : std::optional(std::move(test));
}

// "link", "first-child" or "not(.wide)".
bool Selector::parseState(std::string_view text, Compound& compound) {
    constexpr std::string_view kNot = "not(";
    if (const std::optional<ChildPlace> place = parsePlace(text)) {
        compound.places.push_back(*place);
    } else if (StartsNoCase(text, kNot) && text.ends_with(')')) {
        const std::string_view argument = text.substr(kNot.size(), text.size() - kNot.size() - 1);
        // Refusing a "not" within a "not" also keeps the recursion between parseState and
        // parseCompound to one level.
        if (FindNoCase(argument, kNot) != argument.npos) return false;
        constexpr std::string_view kStatesOfUse[] = {":active",       ":focus", ":focus-visible",
                                                     ":focus-within", ":hover", ":visited"};
        if (std::ranges::count(kStatesOfUse, Lowered(argument)) > 0) return true;  // it is never in them
        std::optional<Compound> excluded = parseCompound(argument);
        if (!excluded) return false;
        compound.excluded.push_back(std::move(*excluded));
    } else if (EqualsNoCase(text, "root")) {
        compound.tag = Tag::html;
    } else {
        // ":link" passes without adding a condition. Any other state, such as ":hover", fails and
        // takes the whole selector with it.
        return EqualsNoCase(text, "link");
    }
    return true;
}

std::optional<Selector::Compound> Selector::parseCompound(std::string_view text) {
    Compound compound;
    std::string plain;  // without its attributes
    for (int depth = 0; !text.empty(); text.remove_prefix(1)) {
        // Attributes within parentheses stay in the plain text, since in ":not([hidden])" they
        // belong to the excluded compound, which is parsed by itself.
        depth += (text.front() == '(') - (text.front() == ')');
        if (text.front() != '[' || depth > 0) {
            plain += text.front();
            continue;
        }
        const size_t end = text.find(']');
        if (end == text.npos) return std::nullopt;
        std::optional<AttributeTest> test = parseAttribute(text.substr(1, end - 1));
        if (!test) return std::nullopt;
        compound.attributes.push_back(std::move(*test));
        // Stops on the closing bracket, which the loop then removes.
        text.remove_prefix(end);
    }
    text = plain;
    const size_t nameEnd = std::min(text.find(':'), text.size());
    std::string_view states = text.substr(nameEnd);
    while (!states.empty()) {
        const size_t open = states.find('('), next = states.find(':', 1);
        // A colon within the arguments must not end the state: for ":not(:first-child)" the
        // parenthesis at 4 comes before the colon at 5, so the end is 4 + 1 + 12 + 1 = 18, the
        // full length.
        const size_t end = open < next ? open + 1 + ArgumentsAt(states, open + 1).size() + 1 : next;
        if (!parseState(states.substr(1, end - 1), compound)) return std::nullopt;
        states.remove_prefix(std::min(end, states.size()));
    }
    text = text.substr(0, nameEnd);
    // Combinators within arguments were not spaced, so "ul+li" from ":not(ul+li)" arrives here as
    // one word and is refused.
    if (text.find_first_of("<+~[]()") != text.npos) return std::nullopt;
    const std::string_view name = text.substr(0, text.find_first_of(".#"));
    // With "*" or no name the tag stays empty and fits each element; an unknown name voids the
    // selector below.
    if (!name.empty() && name != "*") compound.tag = findTagByName(name);
    if (compound.tag == Tag::unknown) return std::nullopt;
    for (text.remove_prefix(name.size()); !text.empty();) {
        const std::string_view part = text.substr(0, text.find_first_of(".#", 1));
        // A sign without a name, as in "a." or "..b", is an error. An escaped dot is still a code
        // here and does not divide the name.
        if (part.size() == 1) return std::nullopt;
        (part.front() == '.' ? compound.classes : compound.ids).push_back(NameInPage(part.substr(1)));
        text.remove_prefix(part.size());
    }
    return compound;
}

// ---- Matching

bool Selector::ChildPlace::matches(const HtmlElement& element) const {
    // An element with place 0 fits no numbered place.
    if (isLast || element.place == 0) return isLast && element.isLast;
    // In 64 bits the difference cannot overflow. For "-n+3" child 1 gives -2 / -1 = 2 and fits,
    // child 4 gives 1 / -1 = -1 and does not. A step of 0 is handled first, as it cannot divide.
    const int64_t behind = int64_t{element.place} - first;
    return step == 0 ? behind == 0 : behind % step == 0 && behind / step >= 0;
}

bool Selector::AttributeTest::matches(const HtmlElement& element) const {
    // Scripts take these away once a page is ready.
    if (name.ends_with("cloak") || !element.attributes.has(name)) return false;
    const std::string own = Lowered(element.attributes[name]);
    switch (comparison) {
        case '=':
            return own == value;
        case '~':
            return std::ranges::count(Split(own), value) > 0;
        case '|':
            // "en" fits "en" and "en-us", but not "english".
            return own == value || own.starts_with(value + '-');
        case '^':
            return own.starts_with(value);
        case '$':
            return own.ends_with(value);
        case '*':
            return own.find(value) != own.npos;
        default:
            return true;
    }
}

int64_t Selector::Compound::specificity() const {
    constexpr int64_t kPerClass = 100, kPerId = 10000;
    // "ul.nav#top" is 1 + 100 + 10000 = 10101. A "not" counts as what it excludes: "a:not(.wide)"
    // is 101.
    int64_t sum = tag.has_value() + kPerId * std::ssize(ids) +
                  kPerClass * (std::ssize(classes) + std::ssize(attributes) + std::ssize(places));
    for (const Compound& other : excluded) sum += other.specificity();
    return sum;
}

bool Selector::Compound::matchesCompound(const HtmlElement& element) const {
    const auto allAre = [&](const std::vector<std::string>& names, std::string_view attribute) {
        if (names.empty()) return true;
        constexpr int64_t kNamesPerStep = 4;
        const std::vector<std::string_view> own = NamesIn(element, attribute);
        // The cost grows with the product of both lists: 12 names against 2 wanted ones spend 24 /
        // 4 = 6. The result is not checked here; the loop in Selector::matches stops at its next
        // step.
        WorkBudget::spend(std::ssize(own) * std::ssize(names) / kNamesPerStep);
        return std::ranges::all_of(names, [&](const std::string& name) {
            return std::ranges::any_of(own, [&](std::string_view word) { return EqualsNoCase(name, word); });
        });
    };
    // The tag is compared first, so that for most wrong elements no attribute has to be split.
    return (!tag || tag == element.tag) && allAre(classes, "class") && allAre(ids, "id") &&
           std::ranges::all_of(attributes,
                               [&](const AttributeTest& test) { return test.matches(element); }) &&
           std::ranges::all_of(places, [&](const ChildPlace& place) { return place.matches(element); }) &&
           std::ranges::none_of(excluded, [&](const Compound& other) {
               WorkBudget::spend(1);
               return other.matchesCompound(element);
           });
}

namespace {

// An element, or the group of a row: a row is always in one, even if the page has no tag for it.
struct Position {
    const HtmlElement* element = nullptr;
    bool isRowGroup = false;  // of the row `element`

    const HtmlElement& tested() const {
        static const HtmlElement kUnnamedGroup{.tag = Tag::tbody};
        return !isRowGroup ? *element : element->rowGroup ? *element->rowGroup : kUnnamedGroup;
    }
    Position above() const {
        // Going up from a row stops at its group before the parent, so "table > tbody > tr" fits a
        // row whose group has no tag.
        if (!isRowGroup && element->is(Tag::tr)) return {element, true};
        return {element->parent};
    }
    // A group has no known sibling before it, so "thead + tbody" finds nothing from a row.
    Position before() const { return {isRowGroup ? nullptr : element->previous}; }
};

}  // namespace

// From the element backwards. An ancestor or sibling is the nearest that will do. If what comes before it is
// not found from there, the next one is tried, but only for the last of each kind: from a farther one, an
// earlier choice would not reach anything else.
bool Selector::matches(const HtmlElement& element) const {
    struct Choice {
        size_t index = 0;  // in the chain
        Position position;
    };
    constexpr int kMostSteps = 256;
    // Needs a chain that is not empty, which parse ensures. The two other choices are the places
    // to resume from, and are unset while their element is null.
    Choice at{m_chain.size() - 1, {&element}}, ancestor, sibling;
    // Both limits end the search with "no match", so a costly selector drops its rule and does not
    // hold up the page.
    for (int steps = 0; steps < kMostSteps && WorkBudget::spend(1); ++steps) {
        const Compound& wanted = m_chain[at.index];
        if (at.position.element && wanted.matchesCompound(at.position.tested())) {
            if (at.index == 0) return true;
            const bool isAbove =
                wanted.combinator == Combinator::ancestor || wanted.combinator == Combinator::parent;
            // For ".a > .b .c", with .c in a .b in another .b in .a: the inner .b fits, but its
            // parent is not .a. The search resumes from the kept ancestor, takes the outer .b, and
            // finds .a above it.
            at = {at.index - 1, isAbove ? at.position.above() : at.position.before()};
            if (isAbove) sibling = {};  // all siblings are in the same element
            if (wanted.combinator == Combinator::ancestor) ancestor = at;
            if (wanted.combinator == Combinator::sibling) sibling = at;
        } else if (sibling.position.element) {
            // Siblings are used up before a farther ancestor is tried. Past the first one the
            // element is null, which ends this branch.
            at = sibling = {sibling.index, sibling.position.before()};
        } else if (ancestor.position.element) {
            at = ancestor = {ancestor.index, ancestor.position.above()};
        } else {
            return false;
        }
    }
    return false;
}

// The side adds nothing: "li:before" counts 1, like "li".
int64_t Selector::specificity() const {
    int64_t sum = 0;
    for (const Compound& compound : m_chain) sum += compound.specificity();
    return sum;
}

std::string Selector::key() const {
    // Only the first id or class is used, since one key is enough to find the rule; matches tests
    // the rest. "[hidden]" alone goes under "*".
    const Compound& subject = m_chain.back();
    return !subject.ids.empty()       ? "#" + subject.ids.front()
           : !subject.classes.empty() ? "." + subject.classes.front()
           : subject.tag              ? std::string(NameOf(*subject.tag))
                                      : "*";
}

std::vector<std::string> Selector::keysOf(const HtmlElement& element) {
    // Lowered like the names in key, or the lookup would miss them. An empty id gives a bare "#",
    // which no parsed selector has as its key.
    std::vector<std::string> keys{"*", std::string(NameOf(element.tag)),
                                  "#" + Lowered(element.attributes["id"])};
    for (const std::string_view name : NamesIn(element, "class")) keys.push_back("." + Lowered(name));
    // A class that is written twice must not bring the same rules twice. Sorting puts equal keys
    // side by side, as unique needs.
    std::ranges::sort(keys);
    keys.erase(std::ranges::unique(keys).begin(), keys.end());
    return keys;
}

}  // namespace kx::html
