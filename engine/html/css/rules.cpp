#include "engine/html/css/rules.h"

#include <tuple>

#include "engine/html/text/ascii.h"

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

// Skips to its semicolon, or to the end of its block including nested ones.
void SkipAtRule(std::string_view& text) {
    for (int depth = 0; !text.empty();) {
        const char c = text.front();
        text.remove_prefix(1);
        depth += (c == '{') - (c == '}');
        if (depth <= 0 && (c == ';' || c == '}')) return;
    }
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

void CssRuleList::parseStyleSheet(std::string_view text) {
    const std::string sheet = WithoutComments(text);
    for (std::string_view rest = sheet; !(rest = Trimmed(rest)).empty();) {
        if (rest.starts_with('@')) {
            SkipAtRule(rest);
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
    bool isUsed = false;
    for (std::string_view selector : Split(selectors, ",")) {
        std::optional<CssRule> rule = parseSelector(selector);
        if (!rule) continue;
        const Compound& subject = rule->chain.back();
        std::vector<CssRule>& rules = m_rules[!subject.ids.empty()       ? "#" + subject.ids.front()
                                              : !subject.classes.empty() ? "." + subject.classes.front()
                                              : subject.tag              ? std::string(NameOf(*subject.tag))
                                                                         : "*"];
        if (rules.size() == kMostRulesOfOneKey) continue;
        rule->block = m_blocks.size();
        rules.push_back(std::move(*rule));
        isUsed = true;
    }
    if (isUsed) m_blocks.emplace_back().parseDeclarations(declarations);
}

std::optional<CssRuleList::CssRule> CssRuleList::parseSelector(std::string_view text) {
    constexpr int64_t kPerClass = 100, kPerId = 10000;
    if (text.find_first_of("<>+~[]:") != text.npos) return std::nullopt;
    CssRule rule;
    for (std::string_view word : Split(text)) {
        std::optional<Compound> compound = parseCompound(word);
        if (!compound) return std::nullopt;
        rule.specificity += compound->tag.has_value() + kPerClass * std::ssize(compound->classes) +
                            kPerId * std::ssize(compound->ids);
        rule.chain.push_back(std::move(*compound));
    }
    return rule;
}

std::optional<CssRuleList::Compound> CssRuleList::parseCompound(std::string_view text) {
    Compound compound;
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

// ---- Matching

bool CssRuleList::Compound::matchesCompound(const HtmlElement& element) const {
    const auto allAre = [&](const std::vector<std::string>& names, std::string_view attribute) {
        if (names.empty()) return true;
        const std::vector<std::string_view> own = NamesIn(element, attribute);
        return std::ranges::all_of(names, [&](const std::string& name) {
            return std::ranges::any_of(own, [&](std::string_view word) { return EqualsNoCase(name, word); });
        });
    };
    return (!tag || tag == element.tag) && allAre(classes, "class") && allAre(ids, "id");
}

bool CssRuleList::CssRule::matchesElement(const HtmlElement& element) const {
    if (!chain.back().matchesCompound(element)) return false;
    auto wanted = chain.rbegin() + 1;
    for (const HtmlElement* above = element.parent; above && wanted != chain.rend(); above = above->parent)
        if (wanted->matchesCompound(*above)) ++wanted;
    return wanted == chain.rend();
}

CssComputedValues CssRuleList::applyStyleRules(const HtmlElement& element) const {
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

    CssComputedValues values;
    if (IsHiddenByItself(element)) values.display = Display::none;
    for (const CssRule* rule : matches) values.merge(m_blocks[rule->block]);
    if (element.attributes.has("style")) {
        CssComputedValues own;
        own.parseDeclarations(element.attributes["style"]);
        values.merge(own);
    }
    return values;
}

}  // namespace kx::html
