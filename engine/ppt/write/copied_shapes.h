// The drawing of a duplicated slide.
#pragma once

#include "engine/ppt/write/document_tables.h"
#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

// Gives the drawing of a slide or notes page a number of its own, and its shapes new ids, which its
// connectors and animations name as well.
void renumberShapes(Bytes& page, DocumentTables& tables);

}  // namespace kx::ppt
