// Finds the rows of tables that have no lines around their cells. A cell of several lines is read before the next
// cell of its row, as the page draws them.
#pragma once

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

// Links the lines of each row, as if they were a paragraph, in tables where some cell has several. The lines must
// be in the order in which the page draws them.
void ChainRowsOfCells(std::list<PdfTextLine>& lines);

// Whether the lines of a block are such a row: then they do not only follow each other downwards.
bool IsRowOfCells(const PdfTextBlock& block);

}  // namespace kx::pdf
