// Writes a table of the model as the cells and rows of the file's text.
#pragma once

#include "engine/office/doc/writer/writer_state.h"
#include "engine/xwp/model/para_attr.h"

namespace kx::doc {

struct TablesAround;

// `place` has the attributes of the paragraph with an inline table. The text of cells beyond the 63 that a
// row can have is added to the last one. May yield.
void writeTable(DocWriterState& state, TextPart part, CFrame& frame, const CParaAttr& place,
                const TablesAround& around);

// Of a floating table, or of paragraphs in a frame.
AbsolutePosition PositionOfFrame(const CWpDocument& document, const CFrame& frame);

// Whether a reader takes the rows of two tables that follow each other for those of one.
bool WouldJoin(const CWpDocument& document, const CFrame& table, const CParaAttr& place, const CFrame& next,
               const CParaAttr& nextPlace);

}  // namespace kx::doc
