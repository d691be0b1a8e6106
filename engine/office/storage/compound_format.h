// The structures and constants of the compound file format, for its reader and its writer.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <string>

namespace kx {

struct CompoundDirEntry {
    enum class Kind : uint8_t { storage = 1, stream = 2, root = 5 };

    static constexpr size_t kRoot = 0;
    static constexpr size_t kLost = SIZE_MAX;  // where a stream lies that no storage leads to any more

    std::u16string name;
    Kind kind = Kind::stream;
    size_t storage = kRoot;  // the index of the entry that this one lies in

    // Only for storages: the program that a storage belongs to, and what that program noted there.
    std::array<uint8_t, 16> classId{};
    uint32_t stateBits = 0;
    uint64_t created = 0;  // in steps of 100 ns since 1601
    uint64_t modified = 0;

    // The first sector of a stream; for the root, of the stream that holds all small ones.
    uint32_t firstSector = 0;
    uint64_t size = 0;
};

namespace compound {

constexpr std::array<uint8_t, 8> kSignature = {0xD0, 0xCF, 0x11, 0xE0, 0xA1, 0xB1, 0x1A, 0xE1};
constexpr std::array<uint8_t, 8> kOldSignature = {0x0E, 0x11, 0xFC, 0x0D, 0xD0, 0xCF, 0x11, 0xE0};

constexpr size_t kHeaderSize = 512;
constexpr size_t kSectorSize = 512;   // of nearly all files; a few have larger ones
constexpr uint16_t kSectorShift = 9;  // the sizes as powers of two, as the header stores them
constexpr uint16_t kLargeSectorShift = 12;
constexpr uint16_t kMiniSectorShift = 6;
constexpr size_t kFatSectorsInHeader = 109;  // the numbers of the others are in sectors of their own
constexpr size_t kEntrySize = 128;
constexpr size_t kNameUnits = 32;  // with the zero at the end
constexpr size_t kMiniSectorSize = 64;
constexpr uint32_t kMiniStreamCutoff = 4096;  // smaller streams lie in the mini stream

// Offsets in the header.
constexpr size_t kSectorShiftOffset = 30;
constexpr size_t kDirectoryOffset = 48;
constexpr size_t kMiniFatOffset = 60;

// In place of a sector's number.
constexpr uint32_t kDifatSector = 0xFFFFFFFC;
constexpr uint32_t kFatSector = 0xFFFFFFFD;
constexpr uint32_t kEndOfChain = 0xFFFFFFFE;
constexpr uint32_t kFree = 0xFFFFFFFF;
// In place of an entry's number.
constexpr uint32_t kNoEntry = 0xFFFFFFFF;

}  // namespace compound

}  // namespace kx
