// What the records of a binary presentation refer to by number, in the tables of its document.
#pragma once

#include <cstdint>
#include <set>

#include "engine/common/stream/byte_reader.h"

namespace kx::ppt {

struct References {
    std::set<uint32_t> pictures;  // from 1
    std::set<uint32_t> objects;   // links, embedded objects, sounds and films
    std::set<uint32_t> sounds;    // of transitions, animations and buttons

    // Without those of these shapes. Throws DamagedData.
    void add(ByteReader records, const std::set<uint32_t>& deletedShapes = {});
};

}  // namespace kx::ppt
