// The forms that signs such as the full stop and the long vowel mark have in vertical writing, for fonts
// without a table of these.
#pragma once

#include "platform/canvas/typeface.h"

namespace kx::pdf {

// The sign of which this character is the vertical form; any other character as it is.
char32_t PlainSign(char32_t character);
// Of the font's character for the vertical form, or else of the character itself, turned if it has to be.
CanvasPath VerticalOutline(const Typeface& typeface, char32_t character);

}  // namespace kx::pdf
