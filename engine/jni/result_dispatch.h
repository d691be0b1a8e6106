// From the engine's answers to the app's listener: one dispatcher for each channel. Each turns an answer into
// at most one call of a listener method, and drops those that the app has no method for.
#pragma once

#include "engine/api/protocol/results.h"

namespace kx {

// The open document.
void BEventProcess(const ResultRecord& result);
// A document that is read for its pages without being shown.
void BEventProcessExtended(const ResultRecord& result);
void BPreviewEventProcess(const ResultRecord& result);
// Cover, capture and thumbnail images of note files.
void BTVKImageEventProcess(const ResultRecord& result);

}  // namespace kx
