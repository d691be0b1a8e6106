// Writes a table as one tv:tbl, even if the layout has divided it.
#pragma once

#include "engine/note/writer/note_writer.h"

namespace kx::note {

// `frame` is its first part.
void writeTable(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, CFrame& frame);

}  // namespace kx::note
