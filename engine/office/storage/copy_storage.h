// From one compound file into another.
#pragma once

#include <cstddef>

namespace kx {

class CompoundFile;
class CompoundFileWriter;

// Copies all that lies in a storage, at any depth. Both are indexes: among the entries of the file, and as
// the writer gave it.
void CopyStorage(const CompoundFile& from, size_t storage, CompoundFileWriter& to, size_t into);

}  // namespace kx
