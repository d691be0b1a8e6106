// The animations that the versions from 2002 on keep in the tags of a slide name its shapes by their ids.
#pragma once

#include <set>

#include "engine/ppt/write/record_builder.h"

namespace kx::ppt {

// Copies the slide's ProgTags but for the effects and builds of these shapes.
void CopyWithoutAnimationsOf(CStream& out, const art::Record& tags, const std::set<uint32_t>& shapes);

}  // namespace kx::ppt
