/*
 * Translates between the name of an element and its Tag. One sorted array serves both ways: the
 * position of a name in it is the value of its Tag, so findTagByName does a binary search and
 * NameOf reads by index. A new element therefore needs its name here and its enumerator in Tag at
 * the same position. The static_assert checks the number and the order of the names, but not that
 * each one stands opposite its own enumerator.
 */
#include "engine/html/parse/tag_table.h"

#include <algorithm>

#include "engine/html/text/ascii.h"

namespace kx::html {

namespace {

// clang-format off
constexpr std::string_view kNames[] = {
    "a", "added", "address", "annotation", "annotation-xml", "applet", "area", "arg", "article", "aside", "audio",
    "b", "base", "basefont", "bgsound", "big", "blink", "blockquote", "body", "br", "button", "canvas", "caption",
    "center", "cite", "cmd", "code", "col", "colgroup", "comment", "datalist", "dd", "del", "details", "dfn",
    "dialog", "dir", "div", "dl", "dt", "em", "embed", "fieldset", "figcaption", "figure", "font", "footer", "form",
    "frame", "frameset", "h1", "h2", "h3", "h4", "h5", "h6", "h7", "head", "header", "hgroup", "hr", "html",
    "html.table", "i", "iframe", "image", "img", "input", "ins", "isindex", "item", "kbd", "l", "label", "legend",
    "li", "link", "listing", "lit", "maction", "main", "map", "mark", "marquee", "math", "menclose", "menu", "merror",
    "meta", "mfenced", "mfrac", "mi", "mlabeledtr", "mmultiscripts", "mn", "mo", "mover", "mpadded", "mphantom",
    "mprescripts", "mroot", "mrow", "ms", "mspace", "msqrt", "mstyle", "msub", "msubsup", "msup", "mtable", "mtd",
    "mtext", "mtr", "multicol", "munder", "munderover", "nav", "nextid", "nobr", "noframes", "none", "noscript",
    "object", "ol", "olist", "option", "p", "param", "plaintext", "pre", "q", "s", "samp", "script", "section",
    "select", "semantics", "small", "spacer", "span", "strike", "strong", "style", "sub", "summary", "sup", "tab",
    "table", "tbody", "td", "template", "textarea", "tfoot", "th", "thead", "title", "tr", "tt", "u", "ul", "ulist",
    "v:arc", "v:background", "v:curve", "v:fill", "v:fomulas", "v:group", "v:handles", "v:image", "v:imagedata",
    "v:line", "v:oval", "v:path", "v:polyline", "v:rect", "v:roundrect", "v:shadow", "v:shape", "v:shapetype",
    "v:stroke", "v:textbox", "v:textpath", "v:textplain", "var", "video", "w:wrap", "wbr", "xmp",
};
// clang-format on
static_assert(std::size(kNames) == static_cast<size_t>(Tag::xmp) + 1 && std::ranges::is_sorted(kNames));

}  // namespace

Tag findTagByName(std::string_view name) {
    const std::string lower = Lowered(name);
    const auto found = std::ranges::lower_bound(kNames, std::string_view(lower));
    // "ADDRESS" becomes "address", found at position 2, which is Tag::address. For an absent name
    // the search gives the next one in order, as "head" for "h8", or the end, which must be ruled
    // out before the comparison.
    return found != std::end(kNames) && *found == lower ? static_cast<Tag>(found - kNames) : Tag::unknown;
}

// Tag::unknown is -1 and would become a huge index, so it is handled first.
std::string_view NameOf(Tag tag) { return tag == Tag::unknown ? "" : kNames[static_cast<size_t>(tag)]; }

}  // namespace kx::html
