// The text that the view shows on a colour of its own: the hits of a search in a note, and what the input
// method is still composing.
#pragma once

#include <vector>

#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

class CWpDocument;

// Found anew for each picture, so no edit leaves one behind. Hits are those of the visible pages.
std::vector<TextHighlight> getTextHighlights(CWpDocument& document);

}  // namespace kx
