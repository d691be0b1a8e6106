// Collects all that a save writes: the texts of the model, and what they refer to.
#pragma once

#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

// Fills the state with the whole document. May yield.
void collectStories(DocWriterState& state);

}  // namespace kx::doc
