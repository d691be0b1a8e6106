/*
 * Tracks which frames are being laid out inside each other, and spares them repeated work. Entered
 * keeps the stack of open frames; its depth selects the composer, whose callback sizes inline
 * frames and so may open the next level. Changed areas are gathered per page until they are
 * reported.
 */
#include "engine/xwp/layout/layout_pass.h"

#include <algorithm>

#include "engine/xwp/frame/frame.h"
#include "engine/xwp/layout/frame_filler.h"
#include "engine/xwp/layout/frame_fit.h"
#include "engine/xwp/layout/frame_moves.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"

namespace kx {

// The layout recurses on the small stack of a task. A table in a table takes two levels.
static constexpr size_t kMaxNesting = 40;

// The frame is pushed even when it is refused, because the destructor always pops. With 40 frames
// open, the next is refused.
LayoutPass::Entered::Entered(LayoutPass& pass, CFrame& frame)
    : m_pass(pass),
      m_isAllowed(pass.m_open.size() < kMaxNesting &&
                  std::ranges::find(pass.m_open, &frame) == pass.m_open.end()) {
    if (pass.m_open.empty()) pass.m_laidOut.clear();
    pass.m_open.push_back(&frame);
}

LayoutPass::Setting LayoutPass::settingOf(const CFrame& frame) const {
    const CFrame* holder = frame.m_pAnchorLine ? frame.m_pAnchorLine->getFrame() : nullptr;
    const auto floats = [](const CFrame* held) { return held->m_pAnchorLine && !held->isInline(); };
    // If nothing floats in an anchored frame, only its size counts, so a mere shift does not make
    // its layout outdated.
    const bool movesWhole = holder && std::ranges::none_of(frame.getHeldFrames(document), floats);
    const VxRect& rect = frame.m_rcFrame;
    return {frame.m_pPage, movesWhole ? VxRect(0, 0, frame.getWidth(), frame.getHeight()) : rect,
            holder && frame.m_Fit.autoWidth ? FrameAxes(*holder).length : 0};
}

bool LayoutPass::isLaidOut(const CFrame& frame) const {
    const auto found = m_laidOut.find(&frame);
    if (found == m_laidOut.end()) return false;
    // If text 300 long was laid out with room for 1000, it is still valid for 400, but not for 250
    // or 1200.
    const Setting now = settingOf(frame), &then = found->second;
    // With less room its lines break as before, as long as they fit.
    const bool hasRoom =
        now.room == then.room || (now.room < then.room && FrameAxes(frame).length <= now.room);
    return now.page == then.page && now.rect == then.rect && hasRoom;
}

void LayoutPass::noteLaidOut(const CFrame& frame) {
    if (!m_open.empty()) m_laidOut[&frame] = settingOf(frame);
}

CLineComposer& LayoutPass::getComposer() {
    // At least one frame must be open. A deque keeps the references to outer composers valid while
    // deeper ones are added.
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
    // The zero distance only hands on the page, which the layout of the content depends on.
    moveFrameBy(document, holder.m_pPage, frame, 0, 0);
    layOutContent(*this, frame);
}

void LayoutPass::noteChange(CPage* page, const VxRect& rect) {
    if (!page) return;
    // Only the latest entry is compared, so changes on pages A, B, A make three entries.
    if (m_changes.empty() || m_changes.back().first != page) return void(m_changes.emplace_back(page, rect));
    m_changes.back().second.unite(rect);
}

void LayoutPass::forgetPage(const CPage& page) {
    std::erase_if(m_changes, [&](const auto& change) { return change.first == &page; });
}

void LayoutPass::reportChanges() {
    constexpr int32_t kOverhang = 400;  // of italics, borders and shadows
    // The list is emptied first, so what is noted during the callbacks waits for the next report.
    for (auto& [page, rect] : std::exchange(m_changes, {})) {
        rect.inflate(kOverhang, kOverhang);
        document.observer().onLaidOut(*page, rect);
    }
}

}  // namespace kx
