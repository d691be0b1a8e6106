// What text of a slide has only from its master is no format of its own: pasted on another slide, it looks
// like the text there. The letters of a text on paper take size and colour there, since they would be tiny,
// and black ones not seen on a dark slide. In a text on paper, those of slides only take its colour.
#pragma once

#include "engine/xwp/clip/clip_content.h"

namespace kx {

// For text that comes to the caret.
void takeLookOfPlace(CWpDocument& document, CClipContent::Imported& pasted);

}  // namespace kx
