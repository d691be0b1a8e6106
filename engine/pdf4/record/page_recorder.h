// Interprets a page and returns its display list.
#pragma once

#include "engine/pdf4/items/page_drawer.h"
#include "engine/pdf4/record/page_source.h"

namespace kx::pdf {

// Returns the readable part of a damaged page. Throws when memory is short.
RecordedPage RecordPage(const PageSource& source);

}  // namespace kx::pdf
