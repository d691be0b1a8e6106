// Text in fonts that the file has lost.
#pragma once

class Page;

namespace kx::pdf {

// The core shows no text in a font without a dictionary. Programs write the fonts behind the pages, so a file
// that was cut short would have blank pages. They get a standard font instead, which suits most Latin text.
void ReplaceMissingFonts(::Page& page);

}  // namespace kx::pdf
