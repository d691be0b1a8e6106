// Plays the records of enhanced metafiles (EMF).
#pragma once

#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/metafile_state.h"

namespace kx {

// The stream must be at the header record. The frame of the picture fills the canvas.
void playEmf(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas);

}  // namespace kx
