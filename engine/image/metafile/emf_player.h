// Plays the records of enhanced metafiles (EMF).
#pragma once

#include "engine/image/metafile/metafile_header.h"
#include "engine/image/metafile/metafile_state.h"

namespace kx {

// From the header record, which the stream is at. The picture's frame fills the canvas.
void playEmf(const std::shared_ptr<CStream>& stream, const MetafileHeader& header, MetafileCanvas& canvas);

}  // namespace kx
