/*
 * Records one page with a device made for that call, then measures the result.
 */
#include "engine/pdf4/record/page_recorder.h"

#include "engine/pdf4/items/group_item.h"
#include "engine/pdf4/record/page_device.h"

namespace kx::pdf {

RecordedPage RecordPage(const PageSource& source) {
    PdfPageDevice device(source);
    // Members are initialised in order, so displayPage runs first and the later queries see its
    // outcome.
    RecordedPage page{.items = device.displayPage(), .size = device.pageSize()};
    page.bytes = MemorySizeOf(page.items) + device.sharedBytes();
    page.blendsWithPaper = BlendsWithBackdrop(page.items);
    page.isWhole = device.isWhole();
    return page;
}

}  // namespace kx::pdf
