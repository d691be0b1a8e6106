// The pages of the frames that have no anchor. When the text becomes shorter, the layout removes pages that are
// empty now, and frames behind these get to an earlier page. Undo must bring them back with the text.
#pragma once

#include <cstdint>
#include <vector>

namespace kx {

class CWpDocument;

struct FramePage {
    int32_t frameId;
    int32_t page;
};

std::vector<FramePage> getPagesOfLooseFrames(const CWpDocument& document);
// Frames that no longer exist, or have an anchor now, are left out.
void restorePagesOfLooseFrames(CWpDocument& document, const std::vector<FramePage>& places);

}  // namespace kx
