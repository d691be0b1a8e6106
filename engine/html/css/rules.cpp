#include "engine/html/css/rules.h"

#include <tuple>

#include "engine/common/numbers.h"
#include "engine/html/css/media_query.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/rgb.h"

namespace kx::html {

namespace {

// Also removes the marks of an HTML comment around the style sheet.
std::string WithoutComments(std::string_view text) {
    std::string kept;
    while (!text.empty()) {
        size_t skipped = text.starts_with("<!--") ? 4 : text.starts_with("-->") ? 3 : 0;
        if (text.starts_with("/*")) skipped = std::min(text.find("*/", 2), text.size() - 2) + 2;
        if (skipped == 0) kept += text.front();
        text.remove_prefix(std::max<size_t>(skipped, 1));
    }
    return kept;
}

// Its end is its semicolon, or the end of its block including nested ones.
std::string_view TakeAtRule(std::string_view& text) {
    size_t size = 0;
    for (int depth = 0; size < text.size();) {
        const char c = text[size++];
        depth += (c == '{' || c == '(') - (c == '}' || c == ')');
        if (depth <= 0 && (c == ';' || c == '}')) break;
    }
    const std::string_view rule = text.substr(0, size);
    text.remove_prefix(size);
    return rule;
}

// The address in what follows "@import", unless it is for other media: "url(a.css) screen;".
std::string_view ImportedAddress(std::string_view text, int32_t pageWidth) {
    text = Trimmed(text, " \t\n\r\f;");
    const bool isFunction = StartsNoCase(text, "url(");
    const std::string_view end = isFunction ? ")" : text.substr(0, 1);
    text.remove_prefix(isFunction ? 4 : end.size());
    const std::string_view address = TakeUpTo(text, end);
    return MatchesScreen(text, pageWidth) ? Unquoted(address) : std::string_view();
}

// The arguments of a function up to its closing parenthesis, without the name and the parentheses.
std::string_view ArgumentsAt(std::string_view text, size_t start) {
    text.remove_prefix(start);
    size_t size = 0;
    for (int depth = 1; size < text.size(); ++size) {
        depth += (text[size] == '(') - (text[size] == ')');
        if (depth == 0) break;
    }
    return text.substr(0, size);
}

// The marker that is most similar to a "content" before an item. Nothing for an empty one.
std::optional<std::string> MarkerOfContent(std::string_view declarations) {
    constexpr std::string_view kCounter = "counter";
    std::string_view content;
    for (std::string_view value : Split(declarations, ";"))
        if (EqualsNoCase(Trimmed(TakeUpTo(value, ":")), "content")) content = Trimmed(value);
    if (const size_t counter = FindNoCase(content, kCounter); counter != content.npos) {
        std::string_view arguments = content.substr(counter);
        const std::string_view style = Trimmed(TakeUpTo(arguments, ")"));
        const size_t comma = style.rfind(',');  // "counters" has a text between the numbers, too
        const bool hasStyle = comma != style.npos && !style.ends_with('"') && !style.ends_with('\'');
        return hasStyle ? Lowered(Trimmed(style.substr(comma + 1))) : "decimal";
    }
    constexpr Keyword<std::string_view> kBullets[] = {
        {"o", "circle"}, {"\\25cb", "circle"}, {"\\0025cb", "circle"}, {"○", "circle"},
        {"■", "square"}, {"\\25a0", "square"}, {"\\0025a0", "square"}, {"▪", "square"}};
    const bool isText = content.starts_with('"') || content.starts_with('\'');
    const std::string_view text = Trimmed(Unquoted(content));
    if (!isText || text.empty()) return std::nullopt;
    return std::string(FindKeyword(kBullets, text).value_or("disc"));
}

// "note wide" are two classes.
std::vector<std::string_view> NamesIn(const HtmlElement& element, std::string_view attribute) {
    constexpr size_t kLongestList = 1024;
    return Split(element.attributes[attribute].substr(0, kLongestList));
}

// What browsers do not show unless a rule says so: it is for scripts, or for browsers that lack the element.
bool IsHiddenByItself(const HtmlElement& element) {
    using enum Tag;
    return element.attributes.has("hidden") || element.is(annotation) || element.is(audio) ||
           element.is(canvas) || element.is(datalist) || element.is(video) ||
           (element.is(dialog) && !element.attributes.has("open"));
}

}  // namespace

// ---- Reading

void CssRuleList::parseStyleSheet(std::string_view text, const SheetReader& import) {
    constexpr std::string_view kImport = "@import", kMedia = "@media";
    const std::string sheet = WithoutComments(text);
    for (std::string_view rest = sheet; !(rest = Trimmed(rest)).empty();) {
        if (rest.starts_with('}')) {  // the end of a block for the screen
            rest.remove_prefix(1);
            continue;
        }
        if (rest.starts_with('@')) {
            std::string_view block = rest;
            const std::string_view head = TakeUpTo(block, "{;}");
            if (StartsNoCase(head, kMedia) && MatchesScreen(head.substr(kMedia.size()), m_pageWidth)) {
                rest = block;
                continue;
            }
            const std::string_view rule = TakeAtRule(rest);
            if (!StartsNoCase(rule, kImport)) continue;
            if (const auto address = ImportedAddress(rule.substr(kImport.size()), m_pageWidth);
                !address.empty())
                import(address);
            continue;
        }
        const std::string_view selectors = TakeUpTo(rest, "{");
        if (rest.find('}') == rest.npos) return;
        addBlock(selectors, TakeUpTo(rest, "}"));
    }
}

void CssRuleList::addBlock(std::string_view selectors, std::string_view declarations) {
    // Limits the rules that must be tested for each element, since a style sheet can have any number for one
    // name.
    constexpr size_t kMostRulesOfOneKey = 512;
    const std::optional<std::string> marker = MarkerOfContent(declarations);
    std::optional<size_t> block, markerBlock;
    const auto blockOf = [&](const CssRule& rule) {
        std::optional<size_t>& index = rule.isBeforeItem ? markerBlock : block;
        if (index) return *index;
        index = m_blocks.size();
        Block& added = m_blocks.emplace_back();
        rule.isBeforeItem ? void(added.values.markerBeforeItem = marker) : void(added.text = declarations);
        return *index;
    };
    for (std::string_view selector : Split(selectors, ",")) {
        std::optional<CssRule> rule = parseSelector(selector);
        if (!rule || (rule->isBeforeItem && !marker)) continue;
        const Compound& subject = rule->chain.back();
        std::vector<CssRule>& rules = m_rules[!subject.ids.empty()       ? "#" + subject.ids.front()
                                              : !subject.classes.empty() ? "." + subject.classes.front()
                                              : subject.tag              ? std::string(NameOf(*subject.tag))
                                                                         : "*"];
        if (rules.size() == kMostRulesOfOneKey) continue;
        rule->block = blockOf(*rule);
        rules.push_back(std::move(*rule));
    }
}

std::optional<CssRuleList::CssRule> CssRuleList::parseSelector(std::string_view text) {
    CssRule rule;
    for (const std::string_view end : {"::before", ":before"}) {
        if (rule.isBeforeItem || !text.ends_with(end)) continue;
        text.remove_suffix(end.size());
        rule.isBeforeItem = true;
    }
    std::string spaced;
    bool isArgument = false;
    for (const char c : text) {
        isArgument = c == '(' || (isArgument && c != ')');
        if (isArgument && IsSpaceChar(c)) continue;
        c == '>' ? spaced.append(" > ") : spaced.append(1, c);
    }
    bool isChild = false;
    for (std::string_view word : Split(spaced)) {
        if (word == ">") {
            if (isChild || rule.chain.empty()) return std::nullopt;
            isChild = true;
            continue;
        }
        if (word == ":root") word = "html";
        std::optional<Compound> compound = parseCompound(word);
        if (!compound) return std::nullopt;
        compound->isChild = std::exchange(isChild, false);
        rule.specificity += compound->specificity();
        rule.chain.push_back(std::move(*compound));
    }
    return isChild || rule.chain.empty() ? std::nullopt : std::optional(std::move(rule));
}

std::optional<CssRuleList::ChildPlace> CssRuleList::parsePlace(std::string_view text) {
    constexpr Keyword<ChildPlace> kPlaces[] = {{"first-child", {.first = 1}},
                                               {"last-child", {.isLast = true}},
                                               {"nth-child(odd)", {.step = 2, .first = 1}},
                                               {"nth-child(even)", {.step = 2}}};
    constexpr std::string_view kNth = "nth-child(";
    if (const auto place = FindKeyword(kPlaces, text); place || !StartsNoCase(text, kNth)) return place;
    text = text.substr(kNth.size(), text.find(')') - kNth.size());
    ChildPlace place;
    if (const size_t n = text.find_first_of("nN"); n != text.npos) {
        const std::string_view step = text.substr(0, n);
        const bool isNumber = step.find_first_of("0123456789") != step.npos;
        place.step = isNumber ? ParseDecimal(step) : step.starts_with('-') ? -1 : 1;
        text.remove_prefix(n + 1);
    }
    place.first = ParseDecimal(text);
    return place;
}

// "link", "first-child" or "not(.wide)".
bool CssRuleList::parseState(std::string_view text, Compound& compound) {
    constexpr std::string_view kNot = "not(";
    if (const std::optional<ChildPlace> place = parsePlace(text)) {
        compound.places.push_back(*place);
    } else if (StartsNoCase(text, kNot) && text.ends_with(')')) {
        const std::string_view argument = text.substr(kNot.size(), text.size() - kNot.size() - 1);
        if (FindNoCase(argument, kNot) != argument.npos) return false;
        constexpr std::string_view kStatesOfUse[] = {":active",       ":focus", ":focus-visible",
                                                     ":focus-within", ":hover", ":visited"};
        if (std::ranges::count(kStatesOfUse, Lowered(argument)) > 0) return true;  // it is never in them
        std::optional<Compound> excluded = parseCompound(argument);
        if (!excluded) return false;
        compound.excluded.push_back(std::move(*excluded));
    } else {
        return EqualsNoCase(text, "link");
    }
    return true;
}

std::optional<CssRuleList::Compound> CssRuleList::parseCompound(std::string_view text) {
    Compound compound;
    const size_t nameEnd = std::min(text.find(':'), text.size());
    std::string_view states = text.substr(nameEnd);
    while (!states.empty()) {
        const size_t open = states.find('('), next = states.find(':', 1);
        const size_t end = open < next ? open + 1 + ArgumentsAt(states, open + 1).size() + 1 : next;
        if (!parseState(states.substr(1, end - 1), compound)) return std::nullopt;
        states.remove_prefix(std::min(end, states.size()));
    }
    text = text.substr(0, nameEnd);
    if (text.find_first_of("<+~[]()") != text.npos) return std::nullopt;
    const std::string_view name = text.substr(0, text.find_first_of(".#"));
    if (!name.empty() && name != "*") compound.tag = findTagByName(name);
    if (compound.tag == Tag::unknown) return std::nullopt;
    for (text.remove_prefix(name.size()); !text.empty();) {
        const std::string_view part = text.substr(0, text.find_first_of(".#", 1));
        if (part.size() == 1) return std::nullopt;
        (part.front() == '.' ? compound.classes : compound.ids).push_back(Lowered(part.substr(1)));
        text.remove_prefix(part.size());
    }
    return compound;
}

// ---- Variables

void CssRuleList::resolveVariables(const HtmlDocumentElement& root) {
    for (const HtmlElement* element : {&root.page, static_cast<const HtmlElement*>(&root)}) {
        for (const CssRule* rule : rulesFor(*element)) takeVariables(m_blocks[rule->block].text);
        takeVariables(element->attributes["style"]);
    }
    for (Block& block : m_blocks)
        block.values.parseDeclarations(withVariables(std::exchange(block.text, {})));
}

void CssRuleList::takeVariables(std::string_view declarations) {
    constexpr size_t kLongest = 256;
    if (declarations.find("--") == declarations.npos) return;
    for (std::string_view value : Split(declarations, ";")) {
        const std::string_view name = Trimmed(TakeUpTo(value, ":"));
        if (name.starts_with("--") && value.size() <= kLongest)
            m_variables[std::string(name)] = Trimmed(value);
    }
}

// A value may contain other variables. One without a value and a fallback stays as it is.
std::string CssRuleList::withVariables(std::string_view declarations) const {
    constexpr int kMostReplaced = 256;
    constexpr std::string_view kStart = "var(";
    std::string text(declarations);
    size_t at = text.rfind(kStart);
    for (int count = 0; at != text.npos && at > 0 && count < kMostReplaced; ++count) {
        std::string_view fallback = ArgumentsAt(text, at + kStart.size());
        const size_t size = kStart.size() + fallback.size() + 1;
        const std::string name(Trimmed(TakeUpTo(fallback, ",")));
        const auto found = m_variables.find(name);
        const std::string value(found != m_variables.end() ? found->second : Trimmed(fallback));
        if (!value.empty()) text.replace(at, size, value);
        at = text.rfind(kStart, value.empty() ? at - 1 : at + value.size());
    }
    return text;
}

// ---- Matching

bool CssRuleList::ChildPlace::matches(const HtmlElement& element) const {
    if (isLast || element.place == 0) return isLast && element.isLast;
    const int64_t behind = int64_t{element.place} - first;
    return step == 0 ? behind == 0 : behind % step == 0 && behind / step >= 0;
}

int64_t CssRuleList::Compound::specificity() const {
    constexpr int64_t kPerClass = 100, kPerId = 10000;
    int64_t sum = tag.has_value() + kPerClass * std::ssize(classes) + kPerClass * std::ssize(places) +
                  kPerId * std::ssize(ids);
    for (const Compound& other : excluded) sum += other.specificity();
    return sum;
}

bool CssRuleList::Compound::matchesCompound(const HtmlElement& element) const {
    const auto allAre = [&](const std::vector<std::string>& names, std::string_view attribute) {
        if (names.empty()) return true;
        const std::vector<std::string_view> own = NamesIn(element, attribute);
        return std::ranges::all_of(names, [&](const std::string& name) {
            return std::ranges::any_of(own, [&](std::string_view word) { return EqualsNoCase(name, word); });
        });
    };
    return (!tag || tag == element.tag) && allAre(classes, "class") && allAre(ids, "id") &&
           std::ranges::all_of(places, [&](const ChildPlace& place) { return place.matches(element); }) &&
           std::ranges::none_of(excluded,
                                [&](const Compound& other) { return other.matchesCompound(element); });
}

bool CssRuleList::CssRule::matchesElement(const HtmlElement& element) const {
    if (isBeforeItem && !element.is(Tag::li)) return false;
    if (!chain.back().matchesCompound(element)) return false;
    auto wanted = chain.rbegin() + 1;
    const auto allows = [&](const HtmlElement& above) {
        if (wanted == chain.rend()) return true;
        if (!wanted->matchesCompound(above)) return !(wanted - 1)->isChild;
        ++wanted;
        return true;
    };
    // A row is always in a group, even if the page has no tag for it.
    static const HtmlElement kUnnamedGroup{.tag = Tag::tbody};
    for (const HtmlElement* at = &element; at->parent && wanted != chain.rend(); at = at->parent) {
        if (at->is(Tag::tr) && !allows(at->rowGroup ? *at->rowGroup : kUnnamedGroup)) return false;
        if (!allows(*at->parent)) return false;
    }
    return wanted == chain.rend();
}

std::vector<const CssRuleList::CssRule*> CssRuleList::rulesFor(const HtmlElement& element) const {
    std::vector<const CssRule*> matches;
    const auto collect = [&](const std::string& key) {
        const auto found = m_rules.find(key);
        if (found == m_rules.end()) return;
        for (const CssRule& rule : found->second)
            if (rule.matchesElement(element)) matches.push_back(&rule);
    };
    collect("*");
    collect(std::string(NameOf(element.tag)));
    for (std::string_view name : NamesIn(element, "class")) collect("." + Lowered(name));
    collect("#" + Lowered(element.attributes["id"]));
    std::ranges::sort(matches, {},
                      [](const CssRule* rule) { return std::tuple(rule->specificity, rule->block); });
    return matches;
}

CssComputedValues CssRuleList::applyStyleRules(const HtmlElement& element) const {
    CssComputedValues values;
    if (IsHiddenByItself(element)) values.display = Display::none;
    for (const CssRule* rule : rulesFor(element)) values.merge(m_blocks[rule->block].values);
    if (element.attributes.has("style")) {
        CssComputedValues own;
        own.parseDeclarations(withVariables(element.attributes["style"]));
        values.merge(own);
    }
    values.resolveRootFontSizes(m_rootFontSize);
    values.background = values.backgroundOn(kWhite);
    return values;
}

}  // namespace kx::html
