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
// One more behind those that the page has, without lines. Outside of a document it has no id.
CFrame& addColumnFrame(CPage& page, const VxRect& rect);
// Adds a frame for each column of the setup. Answers the first of the page.
CFrame* makeColumnFrames(CPage& page);

}  // namespace kx
