// The texts of the current page as captions: each runs through a strip at the bottom of the screen, from
// right to left, while a mark on the page shows where it is.
//
// The font's size and the speed are those of Status().captionTicker, which outlive the document.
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
    // The view as it was before.
    void restoreView(EngineContext& context) const;

    // Another page is shown: begins anew with its texts.
    void reset();
    // Starts or pauses it.
    void toggle(const EngineContext& context);
    // Pauses at the text that is at this point of the page, or the next one after it. In pixels.
    void startAt(const EngineContext& context, VxPoint point);
    void step(int32_t delta);
    // After a change of the settings.
    void layOut();
    // Moves the strip. True while it moves.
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

// ---- For the app's requests. Without a ticker all but the first do nothing.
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

// On the finished picture of the view. Both draw nothing when there is nothing to show.
void RefreshCaptionMarker(const EngineContext& context, EngineBitmap& screen);
void CopyCaptionStrip(const EngineContext& context, EngineBitmap& screen);

}  // namespace kx
