// Queries about an open presentation.
#pragma once

#include <cstdint>
#include <string>
#include "engine/xwp/object/pen.h"

namespace kx {

class CWpDocument;

// The notes of a slide; empty if there are none.
std::u16string GetSlideNoteString(CWpDocument& document, int32_t slide);

}  // namespace kx
