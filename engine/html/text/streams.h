// The HTML and MIME code reads and writes through the engine's own streams.
#pragma once

#include "engine/common/file.h"

namespace kx {

using CHtmlFile = CFile;
using CHtmlMemFile = CMemStream;

}  // namespace kx
