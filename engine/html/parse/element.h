// A page as a tree of elements.
//
// Bold, italic, links and similar tags are not containers but markers, one for the start tag and one for the
// end tag, since pages often do not nest them correctly.
#pragma once

#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "engine/html/parse/attributes.h"
#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct CssComputedValues;

struct HtmlElement {
    enum class Kind : uint8_t {
        element,
        text,          // consecutive blanks collapse, unless a style keeps them
        preformatted,  // text whose blanks and line breaks are kept
        startMarker,
        endMarker,
    };
    // The maximum depth of a tree, so that recursion is safe.
    static constexpr size_t kDeepest = 96;

    Kind kind = Kind::element;
    Tag tag = Tag::unknown;
    Attributes attributes;
    std::string text;  // with character references; also the content of a TEXTAREA or an OBJECT
    HtmlElement* parent = nullptr;
    const HtmlElement* rowGroup = nullptr;  // of a row, the start marker of its THEAD, TBODY or TFOOT
    std::vector<std::unique_ptr<HtmlElement>> children;
    std::shared_ptr<const CssComputedValues>
        ownStyle;  // of a text that a rule wrote, to which no other applies
    // Its place among the elements of its parent, or of its row group, from 1 on. Markers have none.
    int32_t place = 0;
    bool isLast = false;
    const HtmlElement* previous = nullptr;  // the one before it there

    bool is(Tag wanted) const { return kind == Kind::element && tag == wanted; }
    bool isCell() const { return is(Tag::td) || is(Tag::th); }

    HtmlElement& attachChild(std::unique_ptr<HtmlElement> child) {
        child->parent = this;
        return *children.emplace_back(std::move(child));
    }
};

// The root, which is BODY.
struct HtmlDocumentElement : HtmlElement {
    // The text of a STYLE element, or the address of a LINK.
    struct StyleSheet {
        std::string text;
        std::string address;
        std::string media;
    };

    HtmlDocumentElement() {
        tag = Tag::body;
        parent = &page;
        page.tag = Tag::html;
    }

    HtmlElement page;                              // HTML, without children
    bool followsStandards = false;                 // by its document type
    std::string title;                             // without references
    std::vector<Attributes> descriptions;          // META
    std::string baseAddress;                       // of BASE
    std::vector<StyleSheet> styleSheets;           // in the order of the page
    std::vector<Attributes> shapeTypes;            // v:shapetype
    std::unordered_set<std::string> linkedPlaces;  // the ids and names to which links of this page lead
};

}  // namespace kx::html
