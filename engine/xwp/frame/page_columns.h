// The columns of a page, made from its setup.
#pragma once

#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CFrame;
class CPage;
class CPageSetup;

// Row by row, and in each as the text runs.
std::vector<VxRect> getColumnRectsInFlowOrder(const CPageSetup& setup);
// Appends a column without lines. It gets no id when the page is in no document.
CFrame& addColumnFrame(CPage& page, const VxRect& rect);
// Adds a frame for each column of the setup, and returns the first of the page.
CFrame* makeColumnFrames(CPage& page);

}  // namespace kx
