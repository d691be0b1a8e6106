// Since version 2002, the animations in the tags of a slide refer to its shapes by id.
#pragma once

#include <set>

#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

// Copies the slide's ProgTags without the effects and builds of these shapes.
void CopyWithoutAnimationsOf(CStream& out, const art::Record& tags, const std::set<uint32_t>& shapes);

}  // namespace kx::ppt
