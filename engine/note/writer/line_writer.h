// Writes lines as tv:l, with their runs, marks and anchored objects.
#pragma once

#include "engine/note/writer/note_writer.h"

namespace kx::note {

// Tables that are anchored in the line are written before it, in the same parent.
void writeLine(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent, const CLine& line);
// All lines of a frame; for a cell that is divided by page breaks, those of all its parts.
void WriteText(TvkWriteContext& context, const WritePlace& place, XmlElementNode& parent,
               const CFrame& frame);

}  // namespace kx::note
