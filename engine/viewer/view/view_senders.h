// Sends the results that need the view of the open document, mainly its bitmap. The others are in
// api/state/senders.h.
#pragma once

#include "engine/api/state/senders.h"
#include "engine/viewer/view/view_state.h"

namespace kx {

void SendLoadComplete(const EngineMessage& request);
void SendLoadFailure(const EngineMessage& request);

// Draws the view and sends it to the app, at the end of most requests. Returns false if there was nothing to
// show.
bool RunEngineLoopStep(const EngineMessage& request);
// Show the finished parts of the view while the rest is still being drawn.
void SendZoomDraw(const EngineMessage& request);
void SendZoomPreview(const EngineMessage& request);
void SendUnfinishedDraw(const EngineMessage& request);

void SendScreenSizeResult(const EngineMessage& request, int32_t value);
void SendSearchResult(const EngineMessage& request, SearchOutcome outcome);
void SendFindWordResult(const EngineMessage& request);
void SendHyperlinkResult(const EngineMessage& request, int32_t value);
void SendCaptionTickerResult(const EngineMessage& request);

// Tells once that the document cannot be saved over its file, because that holds more: as soon as it is
// known, before anybody writes into it. Returns false if there is nothing new to tell.
bool TellIfReadInPart(const EngineMessage& request, LoadPhase phase = LoadPhase::afterwards);

// Sends the notifications that the editors have queued. RunEngineLoopStep also does this.
void SendPendingNotifications(const EngineMessage& request);

}  // namespace kx
