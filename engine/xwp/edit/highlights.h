// Text with a coloured background in the view: the hits of a search in a note, and the composing text of the
// input method.
#pragma once

#include <vector>

#include "engine/xwp/frame/frame_drawing.h"

namespace kx {

class CWpDocument;

// The highlights are computed for each repaint, so edits need not update them. Hits are only searched on the
// visible pages.
std::vector<TextHighlight> getTextHighlights(CWpDocument& document);

}  // namespace kx
