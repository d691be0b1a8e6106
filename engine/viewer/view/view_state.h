// Simple queries and flags of the open document and its view, for the app. Without an open document, and
// while the engine is suspended, they return the values of an empty view.
#pragma once

#include <cstdint>
#include <string>

#include "engine/api/protocol/results.h"

namespace kx {

struct EngineContext;

// Whether more of the document is being read; for a PDF, whether its viewer is open.
bool IsViewDrawPending();
void SetDrawPending(bool pending);

// Whether a background step for the pages is due (PageThumbnailAction).
bool IsRedrawDue();
void SetPageStepDue(bool isDue);

bool IsSingleImageDocument();
bool IsFixedPageMode();
bool IsTextFitMode();
// The page bitmap itself is the view.
bool IsPageBitmapMode();
bool IsWebDocumentInViewMode();

// The number of pages, or DocumentDriver::kStillLoading.
int32_t GetTickPageCount();
// The number of pages that are already available.
int32_t GetAvailablePageCount();
// The current page, or 0 without a document.
int32_t GetCurrentPageNumber();
SearchOutcome GetSearchOutcome();
int32_t GetViewResultWord();
// The index of the zoom among the fixed steps; 0 when there are none.
int32_t GetZoomPhaseIndex();

enum class CaptionTickerReport : int8_t { finished = -1, none = 0, running = 1, paused = 2 };
CaptionTickerReport GetCaptionTickerState();

// The text found by the last find-word or hyperlink request.
const std::string& GetContextText();
void FreeContextText();

// ---- The error code for load results, which is reported once.
void ResetLoadError();
enum class LoadPhase : uint8_t { opening, afterwards };
int32_t TakeLoadError(LoadPhase phase);
int32_t GetJobStatusWord();

}  // namespace kx
