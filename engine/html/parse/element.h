// A page as a tree of elements.
//
// Bold, italic, links and their like are no containers but markers, one for the start tag and one for the end
// tag: pages seldom nest them as they should.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/html/parse/attributes.h"
#include "engine/html/parse/tag_table.h"

namespace kx::html {

struct HtmlElement {
    enum class Kind : uint8_t {
        element,
        text,          // its blanks collapse
        preformatted,  // text whose blanks and line ends count
        startMarker,
        endMarker,
    };
    // No tree is deeper, so that it may be walked by recursion.
    static constexpr size_t kDeepest = 96;

    Kind kind = Kind::element;
    Tag tag = Tag::unknown;
    Attributes attributes;
    std::string text;  // with its references; also the content of a TEXTAREA or an OBJECT
    HtmlElement* parent = nullptr;
    std::vector<std::unique_ptr<HtmlElement>> children;

    bool is(Tag wanted) const { return kind == Kind::element && tag == wanted; }
    bool isCell() const { return is(Tag::td) || is(Tag::th); }

    HtmlElement& attachChild(std::unique_ptr<HtmlElement> child) {
        child->parent = this;
        return *children.emplace_back(std::move(child));
    }
};

// The root. It has the tag and the attributes of BODY, then those of HTML.
struct HtmlDocumentElement : HtmlElement {
    // Of a STYLE element its text, of a LINK its address.
    struct StyleSheet {
        std::string text;
        std::string address;
    };

    HtmlDocumentElement() { tag = Tag::body; }

    std::string title;                     // without references
    std::vector<Attributes> descriptions;  // META
    std::string baseAddress;               // of BASE
    std::vector<StyleSheet> styleSheets;   // in the order of the page
    std::vector<Attributes> shapeTypes;    // v:shapetype
};

}  // namespace kx::html
