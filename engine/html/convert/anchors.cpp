/*
 * Turns the attributes of an element into a CHyperlink, either a link or a comment, or returns
 * null when they do not describe one.
 */
#include "engine/html/convert/anchors.h"

#include "engine/common/stream/local_path.h"
#include "engine/common/text/utf8.h"
#include "engine/html/mht/mime_reader.h"
#include "engine/html/text/ascii.h"
#include "engine/office/word/links.h"

namespace kx::html {

std::unique_ptr<CHyperlink> MakeHyperlink(const Attributes& anchor, std::string_view location) {
    const std::string_view href = Trimmed(anchor["href"]);
    if (href.empty()) return nullptr;
    // The order counts: "#" and "#_top" also start with '#', so they must be tested before
    // bookmarks. Only web addresses are resolved against the location, and a bookmark loses its
    // '#' and its percent escapes: "#part%202" becomes "part 2".
    const LinkType type = StartsNoCase(href, "mailto:")                ? LinkType::mail
                          : href == "#" || EqualsNoCase(href, "#_top") ? LinkType::documentTop
                          : href.starts_with('#')                      ? LinkType::bookmark
                                                                       : LinkType::web;
    // A message need not tell where its page is from.
    const std::string target = type == LinkType::web
                                   ? location.empty() ? std::string(href) : ResolveAddress(href, location)
                               : type == LinkType::bookmark ? DecodePercents(href.substr(1))
                                                            : std::string(href);
    // The default "_self" stands in only for a missing attribute; one that is present but empty
    // stays empty.
    auto link =
        std::make_unique<CHyperlink>(type, RefString(), Utf8ToRefString(target),
                                     Utf8ToRefString(anchor.has("target") ? anchor["target"] : "_self"));
    link->m_strName = "HyperLink";
    return link;
}

std::unique_ptr<CHyperlink> MakeComment(const Attributes& element) {
    // The presence of the attribute decides, so a comment with an empty author still counts.
    if (!element.has("b:comment")) return nullptr;
    std::unique_ptr<CHyperlink> comment = word::MakeLink(LinkType::memo, Utf8ToRefString(element["title"]));
    comment->m_strAuthor = Utf8ToRefString(element["b:comment"]);
    comment->m_strInitials = Utf8ToRefString(element["b:initials"]);
    comment->m_strDate = Utf8ToRefString(element["b:date"]);
    return comment;
}

}  // namespace kx::html
