// A table of the model as the cells and rows of the file's text.
#pragma once

#include "engine/office/doc/writer/writer_state.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::doc {

// `place` is the paragraph that an inline table is in; `depth` is 1 for a table that lies in no other.
// Cells beyond the 63 of a row give their text to the last. May yield.
void writeTable(DocWriterState& state, TextPart part, CFrame& frame, const CParaAttr& place, int32_t depth);

}  // namespace kx::doc
