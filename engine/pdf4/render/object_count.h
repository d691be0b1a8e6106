// The core makes a table with an entry for every object number up to the highest, before anything can be
// asked of it. One wrong number in a small file costs it a gigabyte, so the numbers are looked at first.
#pragma once

#include <cstdint>
#include <optional>

namespace kx {
class CStream;
}

namespace kx::pdf {

enum class ObjectCount : uint8_t {
    plausible,
    absurdInTable,    // of cross-references; the file can be read without it
    absurdInObjects,  // which the core would go by, for it has no table
};

ObjectCount CheckObjectCount(CStream& file);

// Where the newest table of cross-references begins, as the end of the file says.
std::optional<uint64_t> TableOffset(CStream& file);

}  // namespace kx::pdf
