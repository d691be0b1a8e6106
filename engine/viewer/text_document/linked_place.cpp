#include "engine/viewer/text_document/linked_place.h"

#include "engine/viewer/text_document/document_host.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/page.h"
#include "engine/xwp/text/bookmark.h"
#include "engine/xwp/text/field_list.h"
#include "engine/xwp/text/link_place.h"
#include "engine/xwp/text/range.h"

namespace kx {

namespace {

constexpr std::u16string_view kTop = u"#_top";

}  // namespace

std::u16string TargetWithin(const CWpDocument& document, const CHyperlink& link) {
    if (link.m_nLinkType == LinkType::documentTop) return std::u16string(kTop);
    const std::optional<std::u16string_view> place = getLinkedPlace(document, link);
    return place ? u'#' + std::u16string(*place) : std::u16string();
}

std::optional<LinkedPlace> FindLinkedPlace(const EngineContext& context, std::u16string_view target) {
    CWpDocument* const document = GetTextDocument(context);
    if (!document || !target.starts_with(u'#')) return {};
    if (target == kTop) return LinkedPlace();
    finishLoading(*document);
    const CBookmark* const bookmark = document->m_BookmarkList->findByName(RefString(target.substr(1)));
    CRange text;
    if (!bookmark || !findMarkers(*document, bookmark->m_nId, text)) return {};
    const CLine& line = *text.start.line;
    const CPage* const page = line.getPage();
    if (!page) return {};
    return LinkedPlace{page->m_nPageNumber, line.getFrame()->m_rcFrame.top + line.getTop()};
}

}  // namespace kx
