// Checks that every offset, length and count of a written DOC file adds up. It knows the format by itself and
// shares no code with the reader or the writer, so that it does not share their mistakes.
#pragma once

#include <memory>

#include "engine/common/stream/stream.h"

namespace kx {

// Fails the test for what is wrong.
void ExpectSoundDocFile(const std::shared_ptr<CStream>& file);

}  // namespace kx
