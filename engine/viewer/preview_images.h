// Small pictures that show the user what a choice will look like.
#pragma once

#include "engine/api/events_text.h"
#include "engine/api/results.h"

namespace kx {

// A sample text in this font. The pixels last until the next one.
PictureResult DrawFontPreview(const FontEvent& font);

}  // namespace kx
