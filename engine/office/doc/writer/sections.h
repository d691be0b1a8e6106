// The sections of a file that is written: the format of their pages, and their headers and footers.
#pragma once

#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

Sep buildSectionSep(const CWpDocument& document, const CSectionBreak& format);

// Nothing for a document without any. May yield.
void writeHeaderStories(DocWriterState& state);

}  // namespace kx::doc
