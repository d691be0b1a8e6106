// The texts of a slide's placeholders stay on their slide, and out of each other. Readers shrink those that
// would leave it, where nobody sees them, and so an edit that makes a text too long does the same.
#pragma once

namespace kx {

class CFrame;
class CWpDocument;

// False for text that is partly beyond the slide or in the place of another text, and for frames of other
// kinds. Null is allowed.
bool hasRoomForText(CWpDocument& document, const CFrame* frame);
// To be called after the layout of an edit, within its undo step, for a text that had room before: one that
// has none now gets smaller until it fits into its frame, and so does what is typed next. From then on it
// stays in its frame.
void keepTextOnSlide(CWpDocument& document, CFrame& frame);
// The same after words were deleted, or the frame was made larger: letters that had got smaller grow again as
// far as there is room. Null is allowed, as for the next one.
void growTextOnSlide(CWpDocument& document, const CFrame* frame);
// To be called when somebody chooses the size of letters in the frame: what they have then never grows.
void keepChosenSizes(CWpDocument& document, const CFrame* frame);

}  // namespace kx
