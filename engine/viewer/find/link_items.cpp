/*
 * Sends the app a list of the current page's MemoStringBox items, each with its rectangle in
 * twips, its text in UTF-8 and its link kind.
 */
#include "engine/viewer/find/link_items.h"

#include "engine/api/protocol/event_codes.h"
#include "engine/api/state/senders.h"
#include "engine/common/text/utf8.h"
#include "engine/viewer/draw/page_canvas.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/view/context.h"

namespace kx {

void ReportLinkItems(const EngineContext& context, Dispatcher dispatcher) {
    LinkItemsResult links;
    // Without a page the loop ends at once, and a count of 0 is sent.
    for (size_t i = 0; context.page && i < context.page->m_Items.size(); ++i) {
        const auto* link = context.page->getItem(i).as<MemoStringBox>();
        if (!link) continue;
        const VxRect place = PageCanvas::twipsOf(link->m_Rect);
        links.items.push_back({place, Utf16ToUtf8(link->m_Text), link->m_nLinkKind});
    }
    // Counted before the call, because the list is moved into it.
    const auto count = static_cast<int32_t>(links.items.size());
    SendResult({MessageCode::linkItems, Number(EventCode::linkItems), dispatcher, {}}, ResultCode::linkItems,
               count, std::move(links));
}

}  // namespace kx
