// Writes the sections: the format of their pages, and their headers and footers.
#pragma once

#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

Sep buildSectionSep(CWpDocument& document, const CSectionBreak& format);

// Writes nothing for a document without headers and footers. May yield.
void writeHeaderStories(DocWriterState& state);

}  // namespace kx::doc
