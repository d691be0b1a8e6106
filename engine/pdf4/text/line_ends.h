// Tells the lines of running text from those that were ended on purpose: of addresses, lists, verses and
// tables. A page has both only as glyphs at places.
#pragma once

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// Sets `isEndKept` of each line.
void FindKeptLineEnds(std::vector<PdfTextBlock>& blocks);

// Whether a word that was divided at this hyphen, the last sign of its line, goes on without it.
bool IsHyphenOfDivision(char32_t before, char32_t hyphen, char32_t after);

}  // namespace kx::pdf
