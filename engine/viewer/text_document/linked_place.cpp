/*
 * Translates link targets between the slide numbers that the file keeps and those the pages have
 * now, and finds where a target lies. StoredTarget goes from the current number to the file's, and
 * TargetWithin goes back. FindLinkedPlace takes what TargetWithin returns, so it counts slides by
 * their current number. In documents without slides, targets are bookmark names after a '#'.
 */
#include "engine/viewer/text_document/linked_place.h"

#include <algorithm>

#include "engine/ppt/model/show_link.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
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

using ppt::ShowLink;

constexpr std::u16string_view kTop = u"#_top";

std::optional<ShowLink> LinkInShow(const CWpDocument& document, std::u16string_view target) {
    return document.m_bSlides ? ShowLink::parse(target) : std::nullopt;
}

// Nothing for jumps that lead to no certain slide, and beyond the ends.
std::optional<int32_t> SlideOf(const ShowLink& link, int32_t current, int32_t count) {
    using Jump = ShowLink::Jump;
    // Jumps of other kinds become 0, which the range check below rejects together with steps past
    // the ends: next on slide 10 of 10 gives 11, previous on slide 1 gives 0.
    const int32_t slide = link.jump == Jump::slide      ? link.slide
                          : link.jump == Jump::next     ? current + 1
                          : link.jump == Jump::previous ? current - 1
                          : link.jump == Jump::first    ? 1
                          : link.jump == Jump::last     ? count
                                                        : 0;
    return slide >= 1 && slide <= count ? std::optional(slide) : std::nullopt;
}

}  // namespace

std::u16string StoredTarget(const CWpDocument& document, std::u16string_view given) {
    const std::optional<ShowLink> inShow = LinkInShow(document, given);
    // If the slide that now stands third has sourceSlide 5, a given 3 is stored as 5. Without such
    // a page the target is kept as given.
    const CPage* slide = inShow ? document.m_Pages.getPage(inShow->slide) : nullptr;
    return slide ? ShowLink{.slide = slide->m_Slide.sourceSlide}.address() : std::u16string(given);
}

std::u16string TargetWithin(const CWpDocument& document, const CHyperlink& link) {
    if (std::optional<ShowLink> inShow = LinkInShow(document, link.m_strTarget.view())) {
        if (inShow->jump != ShowLink::Jump::slide) return inShow->address();
        const auto slide = std::ranges::find_if(
            document.m_Pages, [&](const auto& page) { return page->m_Slide.sourceSlide == inShow->slide; });
        // No slide has the number 0, so a link whose slide is gone finds no place in SlideOf.
        inShow->slide = slide != document.m_Pages.end() ? (*slide)->m_nPageNumber : 0;
        return inShow->address();
    }
    if (link.m_nLinkType == LinkType::documentTop) return std::u16string(kTop);
    const std::optional<std::u16string_view> place = getLinkedPlace(document, link);
    return place ? u'#' + std::u16string(*place) : std::u16string();
}

std::optional<LinkedPlace> FindLinkedPlace(const EngineContext& context, std::u16string_view target) {
    CWpDocument* const document = GetTextDocument(context);
    if (!document || !target.starts_with(u'#')) return {};
    // Answered before finishLoading, as the top needs no further text.
    if (target == kTop) return LinkedPlace();
    if (const std::optional<ShowLink> inShow = LinkInShow(*document, target)) {
        const auto slide = SlideOf(*inShow, context.currentPage, document->m_Pages.getCount());
        return slide ? std::optional(LinkedPlace{*slide}) : std::nullopt;
    }
    // The bookmark may stand in text not read yet, so this must precede the search by name.
    finishLoading(*document);
    const CBookmark* const bookmark = document->m_BookmarkList->findByName(RefString(target.substr(1)));
    CRange text;
    if (!bookmark || !findMarkers(*document, bookmark->m_nId, text)) return {};
    const CLine& line = *text.start.line;
    const CPage* const page = line.getPage();
    if (!page) return {};
    // The line's top counts from its frame: a frame at 1440 and a line at 600 give 2040.
    return LinkedPlace{page->m_nPageNumber, line.getFrame()->m_rcFrame.top + line.getTop()};
}

}  // namespace kx
