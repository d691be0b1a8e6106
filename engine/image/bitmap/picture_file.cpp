/*
 * Reads a whole file into one heap block owned by the returned SharedBytes, which is empty after a
 * failed open, a failed allocation or a short read.
 */
#include "engine/image/bitmap/picture_file.h"

#include "engine/common/stream/file.h"

namespace kx {

SharedBytes ReadPictureFile(const std::string& path) {
    CFile file;
    if (!file.open(path, FileMode::read)) return {};
    HeapBlock bytes = HeapBlock::uninitialised(file.getSize());
    return bytes && file.read(bytes.data(), bytes.size()) == bytes.size() ? SharedBytes(std::move(bytes))
                                                                          : SharedBytes();
}

}  // namespace kx
