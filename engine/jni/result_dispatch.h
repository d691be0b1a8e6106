// Passes the engine's results to the app's listener, with one dispatcher for each channel. Each converts a
// result to at most one call of a listener method, and ignores results without a method.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

// The open document.
void BEventProcess(const ResultRecord& result);
// A document that is loaded without being shown.
void BEventProcessExtended(const ResultRecord& result);
void BPreviewEventProcess(const ResultRecord& result);
// Cover, capture and thumbnail images of note files.
void BTVKImageEventProcess(const ResultRecord& result);

}  // namespace kx
