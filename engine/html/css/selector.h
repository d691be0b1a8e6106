// The selectors of CSS rules: names, classes, ids, attributes, "*", descendants, children, siblings, the
// first, last and n-th child, links that were not visited, "not" one of these, and the text before and after
// an element. Names and values are compared ignoring case.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/html/parse/element.h"

namespace kx::html {

// What a rule writes beside the content of an element: "::before" and "::after".
enum class GeneratedText : uint8_t { none, before, after };

class Selector {
public:
    // One selector without commas. Nothing for one that is not supported.
    static std::optional<Selector> parse(std::string_view text);

    // Whether it selects the element, or the text at `side` of it. Once the page's budget is spent
    // (common/task/work_budget.h) it selects nothing.
    bool matches(const HtmlElement& element) const;
    GeneratedText side() const { return m_side; }
    int64_t specificity() const;

    // By the most selective part of the last compound: "#id", ".class", the name, or "*". An element needs
    // only the rules with one of its keys.
    std::string key() const;
    static std::vector<std::string> keysOf(const HtmlElement& element);

private:
    // ":nth-child(2n+1)": each second child from the first on.
    struct ChildPlace {
        int32_t step = 0;
        int32_t first = 0;
        bool isLast = false;  // ":last-child", in place of these

        bool matches(const HtmlElement& element) const;
    };

    // "href^=http": how it compares is the sign before "=", which itself stands for the whole value. 0 for
    // any.
    struct AttributeTest {
        std::string name;
        std::string value;
        char comparison = 0;

        bool matches(const HtmlElement& element) const;
    };

    // Where the element for the compound before it is.
    enum class Combinator : char { ancestor = ' ', parent = '>', sibling = '~', neighbour = '+' };

    struct Compound {
        std::optional<Tag> tag;
        std::vector<std::string> classes;
        std::vector<std::string> ids;
        std::vector<AttributeTest> attributes;
        std::vector<ChildPlace> places;
        std::vector<Compound> excluded;  // of ":not()"
        Combinator combinator = Combinator::ancestor;

        bool matchesCompound(const HtmlElement& element) const;
        int64_t specificity() const;
    };

    static std::optional<ChildPlace> parsePlace(std::string_view text);
    static std::optional<AttributeTest> parseAttribute(std::string_view text);
    static bool parseState(std::string_view text, Compound& compound);
    static std::optional<Compound> parseCompound(std::string_view text);

    std::vector<Compound> m_chain;  // as written: the last one is for the element itself
    GeneratedText m_side = GeneratedText::none;
};

// Escaped signs get codes that no page has, so that the sheet can be divided at the others: "sm\:wide".
std::string WithEscapedSigns(std::string_view selectors);

// The arguments of a function up to its closing parenthesis, without the name and the parentheses.
std::string_view ArgumentsAt(std::string_view text, size_t start);

}  // namespace kx::html
