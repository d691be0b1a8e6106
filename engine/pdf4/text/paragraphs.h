// Joins the fragments of lines and words, and links the lines of each paragraph. May yield.
#pragma once

#include <string_view>

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

void ChainParagraphs(std::list<PdfTextLine>& lines);
// Takes a line out of its paragraph.
void Unchain(PdfTextLine& line);

// Whether the first word of a line is a bullet, or the number of an item in a list.
bool isListItemStart(std::u32string_view word);

}  // namespace kx::pdf
