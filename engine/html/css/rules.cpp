/*
 * Reads style sheets into selectors and blocks of declarations, and merges those that match an
 * element into its style. Each selector is filed under a key and refers to its block by index, so
 * that a list of selectors shares one block. parseStyleSheet keeps the text of the blocks;
 * resolveVariables must follow once all sheets are read, as only it turns that text into the
 * values that applyStyleRules and styleOfText merge. While a sheet is read, a stack holds the
 * layer of each open block, and new rules take the topmost.
 */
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
        // A comment without an end takes the rest: the minimum is then size - 2, and adding 2
        // gives the whole size.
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
        // A semicolon in parentheses, as in "url(a;b)", ends nothing. Nor does one in a block; the
        // brace that brings the depth back to 0 does.
        if (depth <= 0 && (c == ';' || c == '}')) break;
    }
    const std::string_view rule = text.substr(0, size);
    text.remove_prefix(size);
    return rule;
}

// The declarations of a rule, up to the end of its block. Rules within it are passed over.
std::string TakeDeclarations(std::string_view& text) {
    std::string own;
    for (size_t at; (at = text.find_first_of("{}")) != text.npos;) {
        std::string_view piece = text.substr(0, at);
        if (text[at] == '}') {
            text.remove_prefix(at + 1);
            return own.append(piece);
        }
        // What follows the last semicolon is the selector of the inner rule. Of "color: red; b {"
        // this keeps "color: red;", and without a semicolon rfind() + 1 is 0, which keeps nothing.
        own.append(piece.substr(0, piece.rfind(';') + 1));
        text.remove_prefix(at);
        TakeAtRule(text);
    }
    text = {};
    return own;
}

struct Import {
    std::string_view address;
    std::string_view layer;
    std::string_view media;
};

// "url(a.css) layer(base) screen;"
Import ReadImport(std::string_view text) {
    constexpr std::string_view kLayer = "layer";
    text = Trimmed(text, " \t\n\r\f;");
    const bool isFunction = StartsNoCase(text, "url(");
    const std::string_view end = isFunction ? ")" : text.substr(0, 1);
    text.remove_prefix(isFunction ? 4 : end.size());
    Import import{.address = Unquoted(TakeUpTo(text, end))};
    text = Trimmed(text);
    // Of "layer(base)" the first 6 characters go, then the parenthesis. The minimum keeps a mere
    // "layer", which has only 5, in range.
    if (StartsNoCase(text, kLayer)) {
        import.layer = TakeUpTo(text, " \t\n\r\f");
        import.layer = import.layer.substr(std::min(kLayer.size() + 1, import.layer.size()));
        import.layer = TakeUpTo(import.layer, ")");
    }
    import.media = text;
    return import;
}

// Browsers have all that pages ask for, but for the experiments of others.
bool IsSupported(std::string_view condition) {
    constexpr std::string_view kLacking[] = {"not", "-moz-", "-ms-"};
    return std::ranges::none_of(
        kLacking, [&](std::string_view word) { return FindNoCase(condition, word) != condition.npos; });
}

// What browsers do not show unless a rule says so: it is for scripts, or for browsers that lack the element.
bool IsHiddenByItself(const HtmlElement& element) {
    using enum Tag;
    return element.attributes.has("hidden") || element.is(annotation) || element.is(annotationXml) ||
           element.is(audio) || element.is(canvas) || element.is(datalist) || element.is(video) ||
           (element.is(dialog) && !element.attributes.has("open"));
}

}  // namespace

std::optional<std::string> MarkerOfContent(std::string_view content) {
    constexpr std::string_view kCounter = "counter";
    if (const size_t counter = FindNoCase(content, kCounter); counter != content.npos) {
        std::string_view arguments = content.substr(counter);
        const std::string_view style = Trimmed(TakeUpTo(arguments, ")"));
        const size_t comma = style.rfind(',');  // "counters" has a text between the numbers, too
        // The last argument is a style unless it is in quotes: "counter(i, lower-roman)" gives
        // "lower-roman", but "counters(i, '.')" gives "decimal".
        const bool hasStyle = comma != style.npos && !style.ends_with('"') && !style.ends_with('\'');
        return hasStyle ? Lowered(Trimmed(style.substr(comma + 1))) : "decimal";
    }
    constexpr Keyword<std::string_view> kBullets[] = {
        {"o", "circle"}, {"\\25cb", "circle"}, {"\\0025cb", "circle"}, {"○", "circle"},
        {"■", "square"}, {"\\25a0", "square"}, {"\\0025a0", "square"}, {"▪", "square"}};
    const bool isText = content.starts_with('"') || content.starts_with('\'');
    const std::string_view text = Trimmed(Unquoted(content));
    if (!isText || text.empty()) return std::nullopt;
    if (const auto bullet = FindKeyword(kBullets, text)) return std::string(*bullet);
    // An escape such as "\2022" is a sign although it has digits, and gives "disc"; "Note" is a
    // word and gives nothing. The "o" that stands for a circle is a letter, too, so the bullets
    // had to be tested before.
    const bool isWord = text.front() != '\\' && std::ranges::any_of(text, IsAsciiAlnum);
    return isWord ? std::nullopt : std::optional<std::string>("disc");
}

// ---- Reading

void CssRuleList::parseStyleSheet(std::string_view text, const SheetReader& import) {
    // Other blocks can be open already, as when enterAtRule has a sheet imported. This one may
    // only close its own.
    const size_t blocksAround = m_openLayers.size();
    const std::string sheet = WithoutComments(text);
    for (std::string_view rest = sheet; !(rest = Trimmed(rest)).empty();) {
        if (rest.starts_with('}')) {  // the end of a block that was entered
            rest.remove_prefix(1);
            if (m_openLayers.size() > blocksAround) m_openLayers.pop_back();
        } else if (rest.starts_with('@')) {
            rest = enterAtRule(rest, import);
        } else {
            const std::string_view selectors = TakeUpTo(rest, "{");
            if (rest.find('}') == rest.npos) break;
            addBlock(selectors, TakeDeclarations(rest));
        }
    }
    m_openLayers.resize(blocksAround);
}

// Returns what follows the rule, or its content when that counts.
std::string_view CssRuleList::enterAtRule(std::string_view text, const SheetReader& import) {
    std::string_view block = text, condition = TakeUpTo(block, "{;}");
    // Must come before the name is taken, which shortens `condition`.
    const bool hasBlock = text.size() > condition.size() && text[condition.size()] == '{';
    const std::string name = Lowered(TakeUpTo(condition, " \t\n\r\f("));
    const std::string_view rule = text;
    int32_t layer = m_openLayers.empty() ? kNoLayer : m_openLayers.back();
    if (name == "@layer" && hasBlock) layer = layerOf(Trimmed(condition));
    // Taking the name also removes the parenthesis of "@media(width > 600px)", so the media are
    // cut from the whole rule instead of from `condition`.
    const bool counts =
        name == "@layer" ||
        (name == "@media" &&
         MatchesScreen(rule.substr(name.size(), rule.find('{') - name.size()), m_pageWidth)) ||
        (name == "@supports" && IsSupported(condition));
    // The content is read as if it stood outside. parseStyleSheet removes the entry at the closing
    // brace, so each block that is entered needs one, even if its layer is the one around it.
    if (counts && hasBlock) {
        m_openLayers.push_back(layer);
        return block;
    }
    TakeAtRule(text);
    if (name == "@layer")
        for (const std::string_view declared : Split(condition, ",")) layerOf(declared);
    if (name != "@import") return text;
    const Import sheet = ReadImport(rule.substr(name.size(), rule.size() - text.size() - name.size()));
    if (sheet.address.empty() || !MatchesScreen(sheet.media, m_pageWidth)) return text;
    // The layer must be open while `import` runs, for the rules of that sheet to get it.
    m_openLayers.push_back(sheet.layer.empty() ? layer : layerOf(sheet.layer));
    import(sheet.address);
    m_openLayers.pop_back();
    return text;
}

// Later layers win, by where they are first named.
int32_t CssRuleList::layerOf(std::string_view name) {
    // Stays below kNoLayer, so that rules outside of layers are sorted behind the others and win.
    // A name that is met again keeps its first number.
    const auto next = static_cast<int32_t>(std::min<size_t>(m_layers.size(), kNoLayer - 1));
    return m_layers.try_emplace(std::string(name), next).first->second;
}

void CssRuleList::addBlock(std::string_view selectors, std::string_view declarations) {
    // Limits the rules that must be tested for each element, since a style sheet can have any number for one
    // name.
    constexpr size_t kMostRulesOfOneKey = 512;
    const std::string escaped = WithEscapedSigns(selectors);
    bool isUsed = false;
    for (const std::string_view text : Split(escaped, ",")) {
        std::optional<Selector> selector = Selector::parse(text);
        if (!selector) continue;
        std::vector<CssRule>& rules = m_rules[selector->key()];
        if (rules.size() == kMostRulesOfOneKey) continue;
        m_haveTexts |= selector->side() != GeneratedText::none;
        // Has to be read before the selector is moved away.
        const int64_t specificity = selector->specificity();
        // The index is that of the block that is added below, once for all selectors of the list.
        rules.push_back({std::move(*selector), m_openLayers.empty() ? kNoLayer : m_openLayers.back(),
                         specificity, m_blocks.size()});
        isUsed = true;
    }
    m_haveCounters |= isUsed && declarations.find("counter-") != declarations.npos;
    if (isUsed) m_blocks.emplace_back().text = declarations;
}

// ---- Variables

void CssRuleList::resolveVariables(const HtmlDocumentElement& root) {
    // What is taken later overrides, so the style attribute wins over the rules, and the root over
    // its `page`.
    for (const HtmlElement* element : {&root.page, static_cast<const HtmlElement*>(&root)}) {
        for (const CssRule* rule : rulesFor(*element, GeneratedText::none))
            takeVariables(m_blocks[rule->block].text);
        takeVariables(element->attributes["style"]);
    }
    // Needs all variables, and empties the texts: a second call would have nothing left to parse.
    for (Block& block : m_blocks) block.values.parse(withVariables(std::exchange(block.text, {})));
}

void CssRuleList::takeVariables(std::string_view declarations) {
    constexpr size_t kLongest = 256;
    if (declarations.find("--") == declarations.npos) return;
    for (std::string_view value : Split(declarations, ";")) {
        const std::string_view name = Trimmed(TakeUpTo(value, ":"));
        // Together with the limit of replacements this bounds how much a text can grow: by 256
        // times 256 characters.
        if (name.starts_with("--") && value.size() <= kLongest)
            m_variables[std::string(name)] = Trimmed(value);
    }
}

// A value may contain other variables. One without a value and a fallback stays as it is.
std::string CssRuleList::withVariables(std::string_view declarations) const {
    constexpr int kMostReplaced = 256;
    constexpr std::string_view kStart = "var(";
    std::string text(declarations);
    // Begins at the last one, so that in "var(--a, var(--b))" the inner one is replaced before it
    // is used as a fallback.
    size_t at = text.rfind(kStart);
    for (int count = 0; at != text.npos && at > 0 && count < kMostReplaced; ++count) {
        std::string_view fallback = ArgumentsAt(text, at + kStart.size());
        const size_t size = kStart.size() + fallback.size() + 1;
        const std::string name(Trimmed(TakeUpTo(fallback, ",")));
        const auto found = m_variables.find(name);
        // A copy, since `fallback` points into the text that is about to change.
        const std::string value(found != m_variables.end() ? found->second : Trimmed(fallback));
        if (!value.empty()) text.replace(at, size, value);
        // Searches the inserted value for variables, too; one that names itself would go on for
        // ever without kMostReplaced. One without a value is left by searching before it, for
        // which `at` must be above 0.
        at = text.rfind(kStart, value.empty() ? at - 1 : at + value.size());
    }
    return text;
}

// ---- The cascade

void CssRuleList::Values::parse(std::string_view declarations) {
    usual.parseDeclarations(declarations, false);
    if (FindNoCase(declarations, "important") == declarations.npos) return;
    important = std::make_unique<CssComputedValues>();
    important->parseDeclarations(declarations, true);
}

// The pointers hold until a rule is added, which may move the others.
std::vector<const CssRuleList::CssRule*> CssRuleList::rulesFor(const HtmlElement& element,
                                                               GeneratedText side) const {
    std::vector<const CssRule*> matches;
    for (const std::string& key : Selector::keysOf(element)) {
        const auto found = m_rules.find(key);
        if (found == m_rules.end()) continue;
        for (const CssRule& rule : found->second)
            if (rule.selector.side() == side && rule.selector.matches(element)) matches.push_back(&rule);
    }
    // The weakest come first, since cascade lets later ones override. The layer counts before the
    // specificity, and the order of the blocks decides between equals.
    std::ranges::sort(matches, {}, [](const CssRule* rule) {
        return std::tuple(rule->layer, rule->specificity, rule->block);
    });
    return matches;
}

CssComputedValues CssRuleList::cascade(const std::vector<const CssRule*>& rules, const Values* own) const {
    CssComputedValues values;
    for (const CssRule* rule : rules) values.merge(m_blocks[rule->block].values.usual);
    if (own) values.merge(own->usual);
    // Important ones need a pass of their own: "color: red !important" in a rule beats a plain
    // "color: blue" in the style attribute, but not an important one there.
    for (const CssRule* rule : rules)
        if (const auto& important = m_blocks[rule->block].values.important) values.merge(*important);
    if (own && own->important) values.merge(*own->important);
    return values;
}

CssComputedValues CssRuleList::applyStyleRules(const HtmlElement& element) const {
    if (element.ownStyle) return *element.ownStyle;
    Values own;
    if (element.attributes.has("style")) own.parse(withVariables(element.attributes["style"]));
    CssComputedValues values = cascade(rulesFor(element, GeneratedText::none), &own);
    if (!values.display && IsHiddenByItself(element)) values.display = Display::none;
    if (m_haveTexts && element.is(Tag::li))
        if (const auto before = styleOfText(element, GeneratedText::before))
            values.markerBeforeItem = MarkerOfContent(*before->content);
    values.finish(m_rootFontSize);
    return values;
}

std::optional<CssComputedValues> CssRuleList::styleOfText(const HtmlElement& element,
                                                          GeneratedText side) const {
    const std::vector<const CssRule*> rules = rulesFor(element, side);
    if (rules.empty()) return std::nullopt;
    CssComputedValues values = cascade(rules, nullptr);
    // Without content there is no text, whatever else the rules declare. applyStyleRules relies on
    // this when it reads `content`.
    if (!values.content) return std::nullopt;
    values.finish(m_rootFontSize);
    return values;
}

}  // namespace kx::html
