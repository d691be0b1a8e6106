/*
 * Converts points between screen pixels and twips on a page, and finds the link under a touch.
 * ScreenPointToPage picks the page and PointOnPage the place on it; GetLinkAtPoint then searches
 * the items of that page. A link must be touched twice: the first touch stores its index in
 * context.link.selected, and the second returns it.
 */
#include "engine/viewer/view/hit_test.h"

#include "engine/common/numbers.h"
#include "engine/common/text/link_address.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/draw/page_canvas.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_shape.h"
#include "engine/viewer/strip/page_layout_view.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/turned_view.h"

namespace kx {

// ---- Pages

namespace {

// Excludes the right and bottom edges.
bool Holds(const VxRect& place, VxPoint point) {
    return place.left <= point.x && point.x < place.right && place.top <= point.y && point.y < place.bottom;
}

// In a strip, only pages near the current one have rectangles.
int32_t PageAt(const EngineContext& context, VxPoint point) {
    const PageLayoutView& layout = *context.layout;
    if (!context.isContinuous()) return context.currentPage;
    // Walks forward from the current page and then back, each time until a page has no rectangle.
    // A point in a gap between pages falls through to the current page, so its position can lie
    // outside that page.
    for (const int32_t step : {1, -1}) {
        int32_t page = context.currentPage;
        for (VxRect place = layout.findLayoutPageRect(page); !place.isEmpty();
             place = layout.findLayoutPageRect(page += step))
            if (Holds(place, point)) return page;
    }
    return context.currentPage;
}

}  // namespace

PagePoint ScreenPointToPage(const EngineContext& context, VxPoint point) {
    const int32_t number = PageAt(context, ScreenToView(context, point));
    MemoPage* page = number == context.currentPage ? context.page.get() : context.layout->findPage(number);
    // Gets the original point, because PointOnPage does its own conversion to view coordinates; a
    // converted one would be turned twice. The page can be null if the layout does not hold it.
    return {page, number, PointOnPage(context, point, number)};
}

VxPoint PointOnPage(const EngineContext& context, VxPoint point, int32_t page) {
    point = ScreenToView(context, point);
    const VxRect place = context.layout->findLayoutPageRect(page);
    const auto twips = [&](int32_t pixels) { return PixelsToTwips(pixels, context.dpi, context.zoom); };
    return {twips(point.x - place.left), twips(point.y - place.top)};
}

std::optional<VxPoint> PagePointToScreen(const EngineContext& context, VxPoint twips, int32_t page) {
    const VxRect place = context.layout->findLayoutPageRect(page);
    // Without a rectangle the page has no place on the screen, so there is no result.
    if (place.isEmpty()) return {};
    const auto pixels = [&](int32_t length) { return TwipsToPixels(length, context.dpi, context.zoom); };
    return ViewToScreen(context, {place.left + pixels(twips.x), place.top + pixels(twips.y)});
}

// ---- Links

namespace {

struct ItemLink {
    int32_t link = -1;
    RefString text;
};

ItemLink LinkInText(const MemoTextBlock& block, VxPoint point) {
    // A paragraph without a link is skipped even if it contains the point, so a later one can
    // still match.
    for (const MemoParagraph& paragraph : block.m_Paragraphs)
        if (paragraph.m_nLink >= 0 && paragraph.m_Bounds.containsPoint(point))
            return {paragraph.m_nLink, RefString(paragraph.m_Text)};
    return {};
}

// -1 for none, which some items store as 0xFFFF.
int32_t LinkOfItem(const MemoElement& item) {
    switch (item.getKind()) {
        case MemoKind::picture:
            return item.as<MemoPicture>()->m_nLink;
        case MemoKind::styledBox:
            // The cast makes 0xFFFF into -1. Other values from 0x8000 also turn negative and count
            // as no link, while 5 stays 5.
            return static_cast<int16_t>(item.as<MemoStyledBox>()->m_nLink);
        case MemoKind::box:
            return static_cast<int16_t>(item.as<MemoBox>()->m_nValue);
        case MemoKind::placedText:
            return static_cast<int16_t>(item.as<MemoPlacedText>()->m_nValueA);
        case MemoKind::shape:
            return item.as<MemoShape>()->m_nLink;
        default:
            return -1;
    }
}

ItemLink LinkAt(const MemoPage& page, VxPoint point, bool isLaidOut) {
    // The first item with a link wins in list order. An item without one does not cover those
    // after it.
    for (const auto& item : page.m_Items) {
        ItemLink found;
        if (const MemoTextBlock* block = item->as<MemoTextBlock>())
            found = LinkInText(*block, point);
        else if (Holds(PageCanvas::twipsOf(item->getRect(isLaidOut)), point))
            found.link = LinkOfItem(*item);
        if (found.link >= 0) return found;
    }
    return {};
}

}  // namespace

std::optional<TouchedLink> GetLinkAtPoint(EngineContext& context, VxPoint point) {
    // Cleared at the start, so each early return below also forgets the selection. Touching link 7
    // twice selects it and then returns it; a third touch only selects it again.
    const int32_t selected = std::exchange(context.link.selected, -1);
    if (!context.document) return {};
    const PagePoint touched = ScreenPointToPage(context, point);
    if (!touched.page) return {};
    const auto& targets = context.document->m_Strings;
    const ItemLink found = LinkAt(*touched.page, touched.point, context.hasFlag(PageView::kSingleBitmap));
    // The index comes from the document's items, so it is checked against the list of targets
    // before use.
    if (found.link < 0 || found.link >= static_cast<int32_t>(targets.size())) return {};
    const RefString& target = targets[static_cast<size_t>(found.link)].m_Text;
    if (!LeadsOutside(Utf16ToUtf8(target.view()))) return {};
    if (found.link != selected) {
        context.link.selected = found.link;
        return {};
    }
    // The text is filled only for links in text blocks; for other items it stays as ItemLink
    // initializes it.
    return TouchedLink{found.text, target};
}

}  // namespace kx
