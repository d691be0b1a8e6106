// The style sheets of a page, and the cascade.
//
// Rules apply in the order of their layers, then of their specificity, then of the sheets; what is
// "!important" wins over all that is not. Rules with selectors that are not supported (selector.h) are
// ignored, and so are most at-rules.
//
// "var(--name)" takes its value from what the rules say for HTML and BODY.
//
// Many pages hide the markers of a list and write others with "li:before": such a rule gives the items the
// most similar marker.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/html/css/declarations.h"
#include "engine/html/css/selector.h"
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
    // Applies the matching rules, and the element's own "style".
    CssComputedValues applyStyleRules(const HtmlElement& element) const;
    // The same for the text that rules write before or after the element. Nothing when none does.
    std::optional<CssComputedValues> styleOfText(const HtmlElement& element, GeneratedText side) const;
    bool haveTexts() const { return m_haveTexts; }
    bool haveCounters() const { return m_haveCounters; }

private:
    static constexpr int32_t kNoLayer = 1 << 20;  // such rules win

    struct CssRule {
        Selector selector;
        int32_t layer = kNoLayer;
        int64_t specificity = 0;
        size_t block = 0;  // in m_blocks
    };

    // What has a priority of its own is apart.
    struct Values {
        CssComputedValues usual;
        std::unique_ptr<CssComputedValues> important;

        void parse(std::string_view declarations);
    };

    struct Block {
        std::string text;  // until its variables are resolved
        Values values;
    };

    std::string_view enterAtRule(std::string_view text, const SheetReader& import);
    int32_t layerOf(std::string_view name);
    void addBlock(std::string_view selectors, std::string_view declarations);
    void takeVariables(std::string_view declarations);
    std::string withVariables(std::string_view declarations) const;
    std::vector<const CssRule*> rulesFor(const HtmlElement& element, GeneratedText side) const;
    CssComputedValues cascade(const std::vector<const CssRule*>& rules, const Values* own) const;

    const int32_t m_pageWidth;
    int32_t m_rootFontSize = 240;
    std::unordered_map<std::string, std::string> m_variables;  // with their "--"
    std::unordered_map<std::string, int32_t> m_layers;         // by their names
    std::vector<int32_t> m_openLayers;                         // of each block that the reader is in
    std::vector<Block> m_blocks;
    std::unordered_map<std::string, std::vector<CssRule>> m_rules;  // by Selector::key
    bool m_haveTexts = false;
    bool m_haveCounters = false;
};

// The marker that is most similar to a "content" before an item. Nothing for an empty one, and for words.
std::optional<std::string> MarkerOfContent(std::string_view content);

}  // namespace kx::html
