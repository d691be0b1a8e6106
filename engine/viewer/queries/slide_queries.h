// What the app asks of an open presentation beside the editor's own state.
#pragma once

#include <cstdint>
#include <string>
#include "engine/xwp/object/pen.h"

namespace kx {

class CWpDocument;

// Empty when the slide has none.
std::u16string GetSlideNoteString(CWpDocument& document, int32_t slide);

}  // namespace kx
