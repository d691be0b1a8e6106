// Slide transitions: 58 effects that are drawn into the display bitmap, one frame at each tick of the app's
// timer.
//
//     transition.start(display, origin, std::move(slide), effect, dispatcher);
//     while (transition.isRunning()) transition.step();  // one at each tick
//
//     Render(nextSlide, *transition.page());
//     transition.restart(effect);
//
// When an effect ends or is stopped, the new slide is completely drawn, and the app is notified to show it.
#pragma once

#include <cstdint>
#include <memory>

#include "engine/api/protocol/dispatcher.h"
#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"

namespace kx {

struct TransitionEffect;
class TransitionCanvas;

class PageTransition {
public:
    // See transition_effect.h. Any other number selects a random effect.
    static constexpr uint32_t kEffectCount = 58;

    PageTransition();
    ~PageTransition();

    // Starts a transition from `shown`, or else from a black display, to a slide whose top left corner is at
    // `origin`. Both bitmaps must be RGB 565. Returns false, and changes nothing, if they are not or memory
    // is short.
    bool start(PixelBlockPtr target, VxPoint origin, std::unique_ptr<EngineBitmap> page, uint32_t effect,
               Dispatcher dispatcher, const EngineBitmap* shown = nullptr);
    // Starts a transition to the present content of the page's bitmap. Returns false if `start` has not been
    // called.
    bool restart(uint32_t effect);
    EngineBitmap* page() const { return m_page.get(); }

    bool isRunning() const { return m_canvas != nullptr; }
    void step();
    // Ends a running effect immediately.
    void finishNow();
    void release();

private:
    void begin(uint32_t effect);
    void complete();

    PixelBlockPtr m_target;
    VxPoint m_origin;
    std::unique_ptr<EngineBitmap> m_page;
    PixelBlockPtr m_newPage;  // a copy of the new page from the start of the effect
    PixelBlockPtr m_oldPage;  // the previous content of the display
    Dispatcher m_dispatcher = nullptr;

    const TransitionEffect* m_effect = nullptr;
    std::unique_ptr<TransitionCanvas> m_canvas;  // while an effect runs
    int32_t m_frame = 0;
    uint32_t m_lastTick = 0;
};

}  // namespace kx
