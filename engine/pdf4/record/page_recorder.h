// Interprets a page once, into a display list.
#pragma once

#include "engine/pdf4/items/page_drawer.h"
#include "engine/pdf4/record/page_source.h"

namespace kx::pdf {

// Of a damaged page comes what can be read. Throws when memory is short.
RecordedPage RecordPage(const PageSource& source);

}  // namespace kx::pdf
