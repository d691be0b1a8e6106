// Small questions about the open document and its view, and the switches beside them. Without an open
// document, and while the engine is suspended, the answers are those of an empty view.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;

// More of the document is being read; for a PDF, whether its viewer is open.
bool IsViewDrawPending();
void SetDrawPending(bool pending);

// A page step is due (PageThumbnailAction).
bool IsRedrawDue();
void SetPageStepDue(bool isDue);

bool IsSingleImageDocument();
bool IsFixedPageMode();
bool IsTextFitMode();
bool IsWebDocumentInViewMode();

// The pages that there are, or DocumentDriver::kStillLoading.
int32_t GetTickPageCount();
// Those that can be gone to already.
int32_t GetAvailablePageCount();
// 0 without a document, the page that the user sees otherwise.
int32_t GetCurrentPageNumber();
SearchOutcome GetSearchOutcome();
int32_t GetViewResultWord();
// The index of the zoom among the fixed steps; 0 when there are none.
int32_t GetZoomPhaseIndex();

enum class CaptionTickerReport : int8_t { finished = -1, none = 0, running = 1, paused = 2 };
CaptionTickerReport GetCaptionTickerState();
// -1 when the ticker is off.
int32_t GetCaptionTickerFlags();

// The text that the last find-word or hyperlink request has found.
const std::string& GetContextText();
void FreeContextText();

// ---- The error that a load result says. It is reported once.
void ResetLoadError();
int32_t TakeLoadError(bool opening);
int32_t GetJobStatusWord();

}  // namespace kx
