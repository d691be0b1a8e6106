/*
 * Answers questions about the text by walking over pages and lines, without changing them. The
 * ends of the text are searched from the first or last page inwards, past pages that have nothing
 * to offer. A box of borders is followed line by line, and a note's number is worked out from its
 * settings and, where notes restart, from its page.
 */
#include "engine/xwp/text/lookups.h"

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/text/number_format.h"

namespace kx {

// ---- The ends of a document

CLine* getFirstLine(CWpDocument& document) {
    for (const auto& page : document.getActivePages()) {
        if (CLine* line = page->getFirstLine()) return line;
    }
    return nullptr;
}

template <typename Get>
static auto FindFromLastPage(CWpDocument& document, Get get) {
    const CPageList& pages = document.getActivePages();
    // Pages are numbered from 1, so the count is itself the number of the last page.
    for (int32_t number = pages.getCount(); number > 0; --number) {
        if (auto* found = get(*pages.getPage(number))) return found;
    }
    // Gives a null pointer of the type that get returns; the call inside decltype is never carried
    // out.
    return decltype(get(*pages.getPage(1)))();
}

CLine* getLastLine(CWpDocument& document) {
    return FindFromLastPage(document, [](const CPage& page) { return page.getLastLine(); });
}

CFrame* findLastFrame(CWpDocument& document) {
    return FindFromLastPage(document, [](const CPage& page) { return page.m_pColumns->getLast(); });
}

bool IsSameTable(const CFrame& a, const CFrame& b) {
    return a.m_nType == FrameType::table && b.m_nType == FrameType::table && a.getTableId() == b.getTableId();
}

// ---- Boxes around paragraphs

namespace {

// Lines that wait for layout end a box, as does the end of the list.
bool IsComposed(const CLine* line) { return line && line->isPlaced() && !line->m_bNeedsLayout; }

const CParaAttr& AttrOf(const CWpDocument& document, const CLine& line) {
    return document.m_ParaAttrPool.get(line.m_nParaAttr);
}

}  // namespace

CLine* ExtendBorderGroup(const CWpDocument& document, CLine& line) {
    const ParaBorder& border = AttrOf(document, line).border();
    CLine* last = &line;
    for (CLine* next = line.getNextInList(); IsComposed(next); next = next->getNextInList()) {
        // Each line is compared with the first one, so that the whole box has one and the same
        // border.
        if (AttrOf(document, *next).border() != border) break;
        last = next;
    }
    return last;
}

// ---- Notes

RefString formatNoteNumber(const CWpDocument& document, int32_t number, uint8_t subKind, const CPage* page) {
    // A sub-kind with neither of these bits takes the settings of endnotes, which do not restart
    // on a page.
    const bool isFootnote = subKind & (kFootnoteRef | kFootnoteNumber);
    const CNoteSettings& settings = isFootnote ? document.m_FootnoteSettings : document.m_EndnoteSettings;
    const bool restarts = isFootnote && settings.restart;
    auto onPage = restarts ? document.observer().footnoteNumberOnPage(number) : std::nullopt;
    // The page's own count replaces the observer's answer: if its lastFootnote is 4, note 6 is
    // shown as 2. Without an answer from the observer, the page is not asked.
    if (onPage && page && page->m_Flow.pageNumber != 0 && page->m_Flow.lastFootnote < number)
        onPage = WrapSub(number, page->m_Flow.lastFootnote);
    // Numbers count from 1, so with a start of 3 the second note shows 4.
    const int32_t shown = onPage.value_or(WrapAdd(WrapSub(settings.startNumber, 1), number));
    return settings.prefix + FormatNumber(shown, static_cast<NumberFormat>(settings.numberFormat)) +
           settings.suffix;
}

}  // namespace kx
