/*
 * Picks out of the two window records of a sheet the settings that are carried over, and leaves
 * the defaults of the struct where a record does not give them.
 */
#include "engine/office/xls_writer/source/kept_window.h"

namespace kx::xls {

KeptWindow KeptWindow::of(const KeptRecords::Entry* window2, const KeptRecords::Entry* pane) {
    constexpr size_t kWindowSize = 18, kCornerSize = 4, kActivePaneField = 8;
    constexpr uint32_t kIsFrozen = 1 << 3, kHasSystemGridColor = 1 << 5, kShowsPageBreaks = 1 << 11;
    KeptWindow kept;
    if (!window2 || window2->data.size() < kWindowSize) return kept;
    ByteReader fields(window2->data);
    const uint16_t options = fields.u16();
    kept.options = options & (kHasSystemGridColor | kShowsPageBreaks);
    fields.skip(kCornerSize);
    kept.gridColor = fields.u16();
    fields.skip(sizeof(uint16_t));
    kept.pageBreaksZoom = fields.u16();
    kept.normalZoom = fields.u16();
    if ((options & kIsFrozen) || !pane || pane->data.size() <= kActivePaneField) return kept;
    // The span refers to the bytes of the record, so the entry must outlive the result.
    kept.split = pane->data;
    kept.activePane = kept.split[kActivePaneField];
    return kept;
}

}  // namespace kx::xls
