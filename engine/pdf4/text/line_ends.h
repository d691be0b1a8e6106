// Tells the lines of running text from those that were ended on purpose: of addresses, lists, verses and
// tables. A page has both only as glyphs at places.
#pragma once

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// Sets `isEndKept` and `dividesWord` of each line.
void FindLineEnds(std::vector<PdfTextBlock>& blocks);

}  // namespace kx::pdf
