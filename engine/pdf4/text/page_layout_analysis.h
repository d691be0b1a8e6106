// Finds the blocks of a page (paragraphs, ruled tables, pictures), their background colours and underlines,
// and the order in which they are read. May yield.
#pragma once

#include "engine/pdf4/text/text_records.h"

namespace kx::pdf {

void AnalyseLayout(PageContent& content);

}  // namespace kx::pdf
