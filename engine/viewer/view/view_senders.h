// The answers that need the open document's view: its picture above all. They are sent as those of
// api/state/senders.h are.
#pragma once

#include "engine/api/state/senders.h"

namespace kx {

void SendLoadComplete(const EngineMessage& request);
void SendLoadFailure(const EngineMessage& request);

// Draws the view and shows it: the end of most requests. False when there was nothing to show.
bool RunEngineLoopStep(const EngineMessage& request);
// Shows what is there of the view while the rest is still being made.
void SendZoomDraw(const EngineMessage& request, VxPoint point = {});
void SendZoomPreview(const EngineMessage& request);
void SendUnfinishedDraw(const EngineMessage& request);

void SendScreenSizeResult(const EngineMessage& request, int32_t value);
void SendSearchResult(const EngineMessage& request, SearchOutcome outcome);
void SendFindWordResult(const EngineMessage& request);
void SendHyperlinkResult(const EngineMessage& request, int32_t value);
void SendCaptionTickerResult(const EngineMessage& request);

// What the editors have noted for the app; RunEngineLoopStep does it too.
void SendPendingNotifications(const EngineMessage& request);

}  // namespace kx
