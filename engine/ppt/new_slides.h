// What a new presentation begins with.
#pragma once

#include <cstdint>

namespace kx {

class CWpDocument;

// The master pages, and the placeholders of the first slide in the layout that the app names.
void buildSlideMasters(CWpDocument& document, int32_t layout);

}  // namespace kx
