// Lines as tv:l, with their runs, marks and what hangs in them.
#pragma once

#include "engine/note/writer/note_writer.h"

namespace kx::note {

// The tables that hang in it come before it, in the same parent.
void writeLine(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, const CLine& line);
// All lines of a frame; of a cell, those of all its pieces.
void WriteText(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent,
               const CFrame& frame);

}  // namespace kx::note
