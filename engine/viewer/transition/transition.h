// How one slide gives way to the next: 58 effects that are drawn into the display bitmap, one frame at each
// tick of the app's timer.
//
//     transition.start(display, origin, std::move(slide), effect, dispatcher);
//     while (transition.isRunning()) transition.step();  // one at each tick
//
//     Render(nextSlide, *transition.page());
//     transition.restart(effect);
//
// However an effect ends, the new slide then is there whole, and the app is asked to show it.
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
    static constexpr uint32_t kEffectCount = 58;  // transition_effect.h; any other number is one by chance

    PageTransition();
    ~PageTransition();

    // Begins on a display that it turns black, with a slide whose left top corner is at `origin`. Both
    // pictures are RGB 565. False, and nothing changed, when they are not or memory is short. The
    // effect leads away from `shown`, where that is given.
    bool start(PixelBlockPtr target, VxPoint origin, std::unique_ptr<EngineBitmap> page, uint32_t effect,
               Dispatcher dispatcher, const EngineBitmap* shown = nullptr);
    // Goes on to what the page's bitmap shows now. False without a start.
    bool restart(uint32_t effect);
    EngineBitmap* page() const { return m_page.get(); }

    bool isRunning() const { return m_canvas != nullptr; }
    void step();
    // Cuts a running effect short.
    void finishNow();
    void release();

private:
    void begin(uint32_t effect);
    void complete();

    PixelBlockPtr m_target;
    VxPoint m_origin;
    std::unique_ptr<EngineBitmap> m_page;
    PixelBlockPtr m_newPage;  // what it showed when the effect began
    PixelBlockPtr m_oldPage;  // what the display showed before
    Dispatcher m_dispatcher = nullptr;

    const TransitionEffect* m_effect = nullptr;
    std::unique_ptr<TransitionCanvas> m_canvas;  // while an effect runs
    int32_t m_frame = 0;
    uint32_t m_lastTick = 0;
};

}  // namespace kx
