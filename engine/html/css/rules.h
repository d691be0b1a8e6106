// The style sheets of a page, and the cascade.
//
// Selectors support names, classes, ids, "*", descendants, children, the first, last and n-th child, links
// that were not visited, "not" one of these, and lists of them. Rules with other selectors are ignored, and
// so are at-rules. Names are compared ignoring case.
//
// "var(--name)" takes its value from what the rules say for HTML and BODY.
//
// Many pages hide the markers of a list and write others with "li:before": such a rule gives the items the
// most similar marker.
#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/html/css/declarations.h"
#include "engine/html/parse/element.h"

namespace kx::html {

class CssRuleList {
public:
    using SheetReader = std::function<void(std::string_view address)>;

    // The page's width in twips is for the rules that depend on it.
    explicit CssRuleList(int32_t pageWidth) : m_pageWidth(pageWidth) {}

    // Calls the reader for each sheet that this one imports.
    void parseStyleSheet(std::string_view text, const SheetReader& import);
    // After the last style sheet.
    void resolveVariables(const HtmlDocumentElement& root);
    // After that: the size that "rem" refers to is that of the HTML element.
    void setRootFontSize(int32_t twips) { m_rootFontSize = twips; }
    // Applies the matching rules by specificity and then in their order, and finally the element's own
    // "style".
    CssComputedValues applyStyleRules(const HtmlElement& element) const;

private:
    // ":nth-child(2n+1)": each second child from the first on.
    struct ChildPlace {
        int32_t step = 0;
        int32_t first = 0;
        bool isLast = false;  // ":last-child", in place of these

        bool matches(const HtmlElement& element) const;
    };

    struct Compound {
        std::optional<Tag> tag;
        std::vector<std::string> classes;
        std::vector<std::string> ids;
        std::vector<ChildPlace> places;
        std::vector<Compound> excluded;  // of ":not()"
        bool isChild = false;            // of the element for the compound before

        bool matchesCompound(const HtmlElement& element) const;
        int64_t specificity() const;
    };

    struct CssRule {
        std::vector<Compound> chain;  // from the ancestors to the element itself
        bool isBeforeItem = false;    // for what is written before the text of an LI
        int64_t specificity = 0;
        size_t block = 0;  // in m_blocks

        bool matchesElement(const HtmlElement& element) const;
    };

    struct Block {
        std::string text;  // until its variables are resolved
        CssComputedValues values;
    };

    static std::optional<ChildPlace> parsePlace(std::string_view text);
    static bool parseState(std::string_view text, Compound& compound);
    static std::optional<Compound> parseCompound(std::string_view text);
    static std::optional<CssRule> parseSelector(std::string_view text);
    void addBlock(std::string_view selectors, std::string_view declarations);
    void takeVariables(std::string_view declarations);
    std::string withVariables(std::string_view declarations) const;
    std::vector<const CssRule*> rulesFor(const HtmlElement& element) const;

    const int32_t m_pageWidth;
    int32_t m_rootFontSize = 240;
    std::unordered_map<std::string, std::string> m_variables;  // with their "--"
    std::vector<Block> m_blocks;
    // By the most selective part of their last compound: "#id", ".class", its name, or "*".
    std::unordered_map<std::string, std::vector<CssRule>> m_rules;
};

}  // namespace kx::html
