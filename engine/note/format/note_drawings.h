// Reads and writes the drawings of a frame as children of its record: tv:figure for a line, polygon or arc,
// and tv:shape for its border and background.
#pragma once

#include "engine/note/format/element.h"

namespace kx {
class CFrame;
}

namespace kx::note {

// The frame must have the default content of its type.
void ReadDrawings(Element record, CFrame& frame);
void WriteDrawings(XmlElementNode& record, const CFrame& frame);

}  // namespace kx::note
