// Constants of the zip format for its reader and writer.
#pragma once

#include <cstdint>

namespace kx {

enum ZipRecord : uint32_t {
    kZipItemHeader = 0x04034B50,
    kZipSizes = 0x08074B50,  // after an item whose header was written before its sizes were known
    kZipDirectoryEntry = 0x02014B50,
    kZipEnd = 0x06054B50,
    kZipLargeEnd = 0x06064B50,
};

enum ZipFlag : uint16_t {
    kZipEncrypted = 1,
    kZipPackedHard = 2,
    kZipSizesFollow = 8,
    kZipUtf8Name = 0x800,
};

enum ZipMethod : uint16_t {
    kZipStored = 0,
    kZipDeflated = 8,
};

}  // namespace kx
