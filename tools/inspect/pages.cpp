// Documents that are shown as pages of objects.

#include "engine/common/text/utf8.h"
#include "engine/viewer/memo/memo_page.h"
#include "engine/viewer/memo/memo_passage.h"
#include "engine/viewer/memo/memo_text.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/view/context.h"
#include "tools/inspect/inspect.h"

namespace kx {

// Asks for pages from 1 upwards until there is none, which spares it a page count. Only text
// blocks are printed, each closed by a line break; other items are passed over.
std::string TextOfPages(EngineContext& context) {
    std::string text;
    for (int32_t number = 1; const auto page = FetchPage(context, number); ++number) {
        for (const auto& item : page->m_Items) {
            if (const auto* block = item->as<MemoTextBlock>())
                text += Utf16ToUtf8(ShownText(*context.document, *block)) + '\n';
        }
    }
    return text;
}

}  // namespace kx
