/*
 * Runs one slide transition at a time. start() takes over the bitmaps, and begin() chooses the
 * effect, lays a canvas over them and draws the first frame; each step() then draws another once
 * the interval has passed. After the last frame, or on finishNow(), complete() draws the whole new
 * page, keeps a copy as the old page for the next restart(), and notifies the app. The canvas
 * exists only while an effect runs, which is how isRunning() knows.
 */
#include "engine/viewer/transition/transition.h"

#include <algorithm>
#include <cstdlib>

#include "engine/api/state/globals.h"
#include "engine/common/platform.h"
#include "engine/viewer/transition/transition_effect.h"
#include "engine/viewer/view/view_senders.h"

namespace kx {

// The two tables together hold each code from 0 to 57, so begin() can use the result without a
// null check.
static const TransitionEffect* FindEffect(uint32_t code) {
    for (std::span<const TransitionEffect> effects : {kCopyEffects, kShapeEffects})
        for (const TransitionEffect& effect : effects)
            if (effect.code == code) return &effect;
    return nullptr;
}

PageTransition::PageTransition() = default;
PageTransition::~PageTransition() = default;

bool PageTransition::start(PixelBlockPtr target, VxPoint origin, std::unique_ptr<EngineBitmap> page,
                           uint32_t effect, Dispatcher dispatcher, const EngineBitmap* shown) {
    if (!target || target->bitCount != 16 || !page || page->getBitCount() != 16) return false;
    // Allocated before release(), so that a failed start leaves the present transition as it was.
    PixelBlockPtr oldPage = DibCreateEngine(page->width(), page->height());
    if (!oldPage) return false;

    release();
    m_target = std::move(target);
    m_origin = origin;
    m_page = std::move(page);
    m_oldPage = std::move(oldPage);
    m_dispatcher = dispatcher;
    DibFill(*m_target, 0);
    if (shown && shown->getSize() == m_page->getSize()) {
        DibCopyRect(*m_oldPage, 0, 0, *shown->pixels(), 0, 0, shown->width(), shown->height());
        DibCopyRect(*m_target, origin.x, origin.y, *m_oldPage, 0, 0, shown->width(), shown->height());
    }
    begin(effect);
    return true;
}

bool PageTransition::restart(uint32_t effect) {
    if (!m_target || !m_page->hasPixels()) return false;
    begin(effect);
    return true;
}

void PageTransition::begin(uint32_t effect) {
    m_effect = FindEffect(effect < kEffectCount ? effect : lrand48() % kEffectCount);
    m_newPage = m_page->pixels();
    m_canvas = std::make_unique<TransitionCanvas>(*m_target, m_origin, *m_newPage, *m_oldPage);
    m_frame = 0;
    // Dates the last frame back by one interval, so that step() draws frame 0 at once.
    m_lastTick = BGetTickCount() - m_effect->interval;
    step();
}

void PageTransition::step() {
    // The unsigned difference stays right when the tick counter wraps around.
    if (!isRunning() || BGetTickCount() - m_lastTick < m_effect->interval) return;
    m_lastTick = BGetTickCount();
    m_effect->drawFrame(*m_canvas, m_frame++);
    if (m_frame >= m_effect->countFrames(m_newPage->size())) complete();
}

void PageTransition::finishNow() {
    if (isRunning()) complete();
}

void PageTransition::complete() {
    m_canvas->reveal(m_canvas->bounds());
    DibCopyRect(*m_oldPage, 0, 0, *m_newPage, 0, 0, m_newPage->width, m_newPage->height);
    // Reset before the app is notified, so that isRunning() is already false when it reacts.
    m_canvas.reset();
    Globals().gesture.clear();
    // This must be the last call, because the app may end the show in it.
    RunEngineLoopStep({MessageCode::refresh, static_cast<uint16_t>(EventCode::redraw), m_dispatcher, {}});
}

void PageTransition::release() {
    // The canvas goes first because it refers to the bitmaps.
    m_canvas.reset();
    m_target.reset();
    m_page.reset();
    m_newPage.reset();
    m_oldPage.reset();
}

}  // namespace kx
