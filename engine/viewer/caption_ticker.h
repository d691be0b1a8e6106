// The texts of the current page as captions that run through a strip at the bottom of the screen.
#pragma once

#include <cstdint>

#include "engine/common/geometry.h"

namespace kx {

class EngineBitmap;
struct EngineContext;

class CaptionTicker {
public:
    enum class State : uint16_t { ready = 100, paused = 200, running = 300, finished = 400 };

    ~CaptionTicker();

    State state() const { return m_state; }

private:
    State m_state = State::ready;
};

void EnterCaptionTicker(EngineContext& context);
void LeaveCaptionTicker(EngineContext& context);
// Another page is shown: begins anew with its texts.
void ResetCaptionTicker(EngineContext& context);
// Starts or pauses it.
void ToggleCaptionTicker(EngineContext& context);
void StartCaptionTickerAt(EngineContext& context, VxPoint point);
void StepCaptionSentence(EngineContext& context, int32_t delta);
void CaptionFontLarger(EngineContext& context);
void CaptionFontSmaller(EngineContext& context);
void CaptionSlower(EngineContext& context);
void CaptionFaster(EngineContext& context);
// Moves the strip. True while it moves.
bool CaptionTickerTick(EngineContext& context);

// On the finished picture of the view. Both draw nothing when there is nothing to show.
void RefreshCaptionMarker(const EngineContext& context, EngineBitmap& screen);  // on the page, at the text
void CopyCaptionStrip(const EngineContext& context, EngineBitmap& screen);

}  // namespace kx
