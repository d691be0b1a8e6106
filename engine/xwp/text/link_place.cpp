/*
 * Decides by the form of a link's target, and by the document's bookmarks where the form is not
 * enough, whether it leads to a place. The result is a view into the link's own target.
 */
#include "engine/xwp/text/link_place.h"

#include "engine/xwp/model/document.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"

namespace kx {

std::optional<std::u16string_view> getLinkedPlace(const CWpDocument& document, const CHyperlink& link) {
    std::u16string_view target = link.m_strTarget.view();
    if (link.m_nLinkType != LinkType::bookmark) return {};
    if (target.starts_with(u'#')) return target.substr(1);
    // A bookmark's name may look like a path, as "1.2" does, so the bookmarks have the last word.
    const bool isPath = target.find_first_of(u"./:\\") != target.npos;
    return isPath && !document.m_BookmarkList->findByName(link.m_strTarget) ? std::nullopt
                                                                            : std::optional(target);
}

}  // namespace kx
