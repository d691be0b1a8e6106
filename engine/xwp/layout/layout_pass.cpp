#include "engine/xwp/layout/layout_pass.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/observer.h"

namespace kx {

// The layout recurses on the small stack of a task. A table in a table takes two levels.
static constexpr size_t kMaxNesting = 40;

LayoutPass::Entered::Entered(LayoutPass& pass, CFrame& frame)
    : m_pass(pass),
      m_isAllowed(pass.m_open.size() < kMaxNesting &&
                  std::ranges::find(pass.m_open, &frame) == pass.m_open.end()) {
    pass.m_open.push_back(&frame);
}

CLineComposer& LayoutPass::getComposer() {
    while (m_composers.size() < m_open.size()) {
        m_composers.emplace_back(document, m_metrics, [this](CFrame& frame) { sizeInlineFrame(frame); });
    }
    return m_composers[m_open.size() - 1];
}

// A table is laid out once its place is known, which decides where it is divided.
void LayoutPass::sizeInlineFrame(CFrame& frame) {
    const CFrame& holder = *m_open.back();
    if (frame.getTable() && dividesTables(holder)) {
        frame.m_pPage = holder.m_pPage;
        return;
    }
    moveFrameBy(document, holder.m_pPage, frame, 0, 0);
    layOutContent(*this, frame);
}

void LayoutPass::noteChange(CPage* page, const VxRect& rect) {
    if (!page) return;
    if (m_changes.empty() || m_changes.back().first != page) return void(m_changes.emplace_back(page, rect));
    m_changes.back().second.unite(rect);
}

void LayoutPass::forgetPage(const CPage& page) {
    std::erase_if(m_changes, [&](const auto& change) { return change.first == &page; });
}

void LayoutPass::reportChanges() {
    constexpr int32_t kOverhang = 400;  // of italics, borders and shadows
    for (auto& [page, rect] : std::exchange(m_changes, {})) {
        rect.inflate(kOverhang, kOverhang);
        document.observer().onLaidOut(*page, rect);
    }
}

}  // namespace kx
