// The texts of a slide's placeholders stay on their slide, and out of each other. One that has no room with
// its own sizes is shown smaller, so that it fits into its frame (text/text_scale.h), as readers show it,
// too.
#pragma once

#include <cstdint>

namespace kx {

class CFrame;
class CWpDocument;

enum class TextRoom : uint8_t {
    none,     // partly beyond the slide, or in the place of another text
    onSlide,  // but higher than its frame, though it is smaller already, or should be (Autofit::shrinkText)
    enough,
};

// To be called before each edit of a text. Null is allowed.
void noteTextOnSlide(CWpDocument& document, const CFrame* frame);
// Frames of other kinds have none; so has null.
TextRoom getTextRoom(CWpDocument& document, const CFrame* frame);
// To be called after the layout of an edit, within its undo step: a text that has less room than `before`
// gets smaller, and so does what is typed next.
void keepTextOnSlide(CWpDocument& document, CFrame& frame, TextRoom before);
// The same after words were deleted, or the frame was made larger: a text that is shown smaller than it is
// grows again as far as there is room. What somebody has chosen then stays. Null is allowed.
void growTextOnSlide(CWpDocument& document, const CFrame* frame);

}  // namespace kx
