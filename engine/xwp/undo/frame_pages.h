// The places of the frames that have no anchor. An edit of the text may change them: the layout removes pages
// that are empty now, so that frames behind these get to an earlier page, and the first edit of a slide's
// text box fits it to the text. Undo must bring them back with the text.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class CWpDocument;

struct FramePage {
    int32_t frameId;
    int32_t page;
    std::optional<VxRect> unedited;  // of a slide's text box that is as in its file
};

std::vector<FramePage> getPagesOfLooseFrames(const CWpDocument& document);
// Frames that no longer exist, or have an anchor now, are left out.
void restorePagesOfLooseFrames(CWpDocument& document, const std::vector<FramePage>& places);

}  // namespace kx
