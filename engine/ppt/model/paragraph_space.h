// The space before and after a paragraph of a slide, in twips.
#pragma once

#include <cstdint>

#include "engine/ppt/model/slide_text.h"

namespace kx::ppt {

// With the sizes that the text has in its file.
int32_t OwnSpace(const TextParagraph& paragraph, const TextSpacing& space);
// In the scale of the letters, for a text that is shown smaller (xwp/text/text_scale.h).
int32_t ShownSpace(const TextParagraph& paragraph, const TextSpacing& space);

}  // namespace kx::ppt
