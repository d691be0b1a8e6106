// Writes the collected data of a save to the streams of the file.
#pragma once

#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

// Both streams must be empty, and `wordDocument` seekable. It gets the FIB, the text, the property pages, the
// section properties and the floating pictures; `table` gets every other structure, after the
// EncryptionHeader of a protected document. Neither is encrypted here. May yield.
void writeStreams(DocWriterState& state, CStream& wordDocument, CStream& table);

}  // namespace kx::doc
