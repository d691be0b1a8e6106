// Shows the texts of the current page as captions: each scrolls through a strip at the bottom of the screen,
// from right to left, while a marker on the page shows its position.
//
// The font size and the speed are in Status().captionTicker, which is kept when the document is closed.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/view/context.h"

namespace kx {

class CaptionTickerState {
public:
    enum class State : uint16_t { ready = 100, paused = 200, running = 300, finished = 400 };

    explicit CaptionTickerState(const EngineContext& context);
    ~CaptionTickerState();

    State state() const { return m_state; }
    // Restores the previous view.
    void restoreView(EngineContext& context) const;

    // Restarts with the texts of the current page.
    void reset();
    // Starts or pauses it.
    void toggle(const EngineContext& context);
    // Goes to the text at this point of the page, or the next one after it, and pauses. The point is in
    // pixels.
    void startAt(const EngineContext& context, VxPoint point);
    void step(int32_t delta);
    // Renders the strip again after a change of the settings.
    void layOut();
    // Moves the strip. Returns true while it moves.
    bool tick();

    void drawCaptionMarker(const EngineContext& context, EngineBitmap& screen) const;
    void copyStrip(EngineBitmap& screen) const;

private:
    struct Sentence {
        std::u16string text;
        VxRect place{0, 0, 0, 0};  // on the page, in twips
    };

    void collectCaptionSentences(const EngineContext& context);

    SavedView m_view;
    int32_t m_rotation = 0;
    GridPosition m_grid;

    State m_state = State::ready;
    std::vector<Sentence> m_sentences;
    size_t m_current = 0;

    EngineBitmap m_strip;
    int32_t m_textWidth = 0;
    int32_t m_offset = 0;  // of the strip, to the left
    bool m_isShown = false;
};

// ---- The app's requests. All except the first do nothing if there is no ticker.
void EnterCaptionTicker(EngineContext& context);
void LeaveCaptionTicker(EngineContext& context);
void ResetCaptionTicker(EngineContext& context);
void ToggleCaptionTicker(EngineContext& context);
void StartCaptionTickerAt(EngineContext& context, VxPoint point);  // of the screen
void StepCaptionSentence(EngineContext& context, int32_t delta);
void CaptionFontLarger(EngineContext& context);
void CaptionFontSmaller(EngineContext& context);
void CaptionFaster(EngineContext& context);
void CaptionSlower(EngineContext& context);
bool CaptionTickerTick(EngineContext& context);
// Whether it runs, and whether speed and font size have reached an end. -1 when the ticker is off.
int32_t GetCaptionTickerFlags();

// These draw on the finished bitmap of the view, and do nothing if there is nothing to show.
void RefreshCaptionMarker(const EngineContext& context, EngineBitmap& screen);
void CopyCaptionStrip(const EngineContext& context, EngineBitmap& screen);

}  // namespace kx
