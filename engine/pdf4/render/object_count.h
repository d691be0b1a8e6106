// The core allocates a table with an entry for every object number up to the highest when it opens a file.
// One wrong number in a small file would take a gigabyte, so the numbers are checked first.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {
class CStream;
}

namespace kx::pdf {

enum class ObjectCount : uint8_t {
    plausible,
    absurdInTable,    // in the cross-reference table; the file can be read without it
    absurdInObjects,  // in the objects, which the core would scan because there is no table
};

ObjectCount CheckObjectCount(CStream& file);

// The offset of the newest cross-reference table, read from the end of the file.
std::optional<uint64_t> TableOffset(CStream& file);

}  // namespace kx::pdf
