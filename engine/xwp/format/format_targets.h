// The text that a format command works on.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/xwp/text/range.h"

namespace kx {

class CWpDocument;

// Whether cells or frames are selected, which then count with all their text.
bool areFramesSelected(const CWpDocument& document);
// The ids of the selected cells, or of the selected frames with their cells and members, as far as they have
// text; else that of the caret's frame. Ids, because every layout may divide a table anew.
std::vector<int32_t> getTargetFrameIds(const CWpDocument& document);
// With its last mark.
CRange getWholeText(const CFrame& frame);

// Calls `work`, which may lay text out, for the text of each selected cell or frame, else for the selection
// or the caret. False when there is none of these.
bool forEachTargetRange(CWpDocument& document, const std::function<void(const CRange&)>& work);

}  // namespace kx
