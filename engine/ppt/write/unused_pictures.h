// Pictures of the original file that nothing shows any more: what somebody has deleted must not go along with
// the new file. Their bytes are blanked in place, so that all others keep their offsets.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <span>

#include "engine/office/art/blip_store.h"

namespace kx {
class CStream;
}

namespace kx::ppt {

// The stream of pictures without the others of these. Whatever overlaps a used one stays.
std::shared_ptr<CStream> withoutUnusedPictures(std::shared_ptr<CStream> pictures,
                                               std::span<const art::CBlipEntry> entries,
                                               const std::set<uint32_t>& used);

}  // namespace kx::ppt
