/*
 * Streams each item into the output behind a local header, remembers it in m_items, and has
 * finish() turn that list into the central directory. Both public ways to add prepare an Item and
 * pass it to the private add(), which either copies data that is already packed or sends slices
 * through a Packer. m_isOpen is down while an item is written, so a failure halfway, or another
 * task that comes in during a yield, finds an archive that refuses items and finish().
 */
#include "engine/common/zip/zip_writer.h"

#include <zlib.h>

#include <algorithm>
#include <ctime>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/random_bytes.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/text/characters.h"
#include "engine/common/zip/zip_crypto.h"
#include "engine/common/zip/zip_format.h"
#include "engine/common/zip/zip_reader.h"

namespace kx {

namespace {

constexpr int kLevel = 4;             // level 6 takes more than twice as long, for 7 % less
constexpr size_t kSliceSize = 65536;  // between two yield points

constexpr uint16_t kVersionMadeBy = 0x0B17;
constexpr uint16_t kVersionNeeded = 20;

// The extra field with the times of a file. No time is given here, but the field is always written.
constexpr uint16_t kExtendedTimestamp = 0x5455;
constexpr uint16_t kLocalTimestampSize = 13;     // flags and three times
constexpr uint16_t kDirectoryTimestampSize = 5;  // flags and one time
constexpr uint16_t kExtraFieldHeaderSize = 4;

constexpr uint32_t kRegularFile = 0x80000000;  // the mode of Unix is in the upper half
constexpr uint32_t kOwnerReads = 0x01000000;
constexpr uint32_t kOwnerWrites = 0x00800000;
constexpr uint32_t kDosReadOnly = 1;

// Packs local time into one value, with the date in the upper half. Years count from 1980, so a
// tm_year of 124 becomes 44; seconds are halved, so 13:45:30 becomes 13 << 11 | 45 << 5 | 15 =
// 0x6DAF. Gives 0 for a time before 1980.
uint32_t DosTime(int64_t seconds) {
    auto time = static_cast<time_t>(seconds);
    tm parts;
    if (!localtime_r(&time, &parts) || parts.tm_year < 80) return 0;
    uint32_t date =
        static_cast<uint32_t>((parts.tm_year - 80) << 9 | (parts.tm_mon + 1) << 5 | parts.tm_mday);
    return date << 16 | static_cast<uint32_t>(parts.tm_hour << 11 | parts.tm_min << 5 | parts.tm_sec / 2);
}

// Works on a copy of the name, which it puts into lower case, so "Photo.JPG" matches ".jpg".
bool IsPacked(std::string name) {
    static constexpr std::string_view kEndings[] = {
        ".z",    ".zip", ".zoo", ".arc", ".lzh",  ".arj",  ".gz",   ".tgz",  // archives
        ".jpeg", ".jpg", ".png", ".gif", ".webp", ".heic",                   // photos
        ".aac",  ".amr", ".m4a", ".mp3", ".ogg",  ".wma",                    // recordings
        ".3gp",  ".avi", ".m4v", ".mkv", ".mov",  ".mp4",  ".webm", ".wmv"   // videos
    };
    StrToLowerInPlace(name);
    return std::ranges::any_of(kEndings, [&](std::string_view ending) { return name.ends_with(ending); });
}

// Sizes and offsets have 32 bits in the headers: 0xFFFFFFFF still passes, and one more throws
// instead of being cut to 0.
uint32_t Fits32(size_t size) {
    if (size > 0xFFFFFFFF) throw EngineError(kErrorCannotWriteFile, "too large for a zip archive");
    return static_cast<uint32_t>(size);
}

// The app gets one code when the archive cannot be made, and another when it cannot take the place of the
// old file.
template <typename Write>
void WriteArchive(Write write) {
    try {
        write();
    } catch (const EngineError& error) {
        if (error.code() != kErrorCannotWriteFile) throw;
        throw EngineError(kErrorCannotCreateFile, error.what());
    }
}

void EndDeflater(z_stream* deflater) {
    deflateEnd(deflater);
    delete deflater;
}

}  // namespace

// Writes an item's data into the archive, deflated and encrypted as needed.
class ZipWriter::Packer {
public:
    Packer(CStream& output, z_stream* deflater) : m_output(output), m_deflater(deflater) {}

    // Must come before the first pack(), as the header precedes the data. m_crypto is set before
    // put(), so the header is itself encrypted and advances the keys for the data after it.
    void encrypt(const std::string& password, uint8_t check) {
        uint8_t header[ZipCrypto::kHeaderSize];
        FillAtRandom(header);
        header[sizeof header - 1] = check;
        m_crypto.emplace(password);
        put(header);
    }

    // Without a deflater the slice is stored. Otherwise deflate() runs until it leaves room in the
    // buffer, since a full one may mean that more is waiting: 40000 bytes of output take passes of
    // 16384, 16384 and 7232. An item needs one call with isLast, or its deflate stream has no end.
    void pack(std::span<uint8_t> slice, bool isLast) {
        if (!m_deflater) return put(slice);
        m_deflater->next_in = slice.data();
        m_deflater->avail_in = static_cast<uInt>(slice.size());
        do {
            uint8_t packed[16384];
            m_deflater->next_out = packed;
            m_deflater->avail_out = sizeof packed;
            deflate(m_deflater, isLast ? Z_FINISH : Z_NO_FLUSH);
            put({packed, sizeof packed - m_deflater->avail_out});
        } while (m_deflater->avail_out == 0);
    }

private:
    void put(std::span<uint8_t> bytes) {
        if (m_crypto) m_crypto->encrypt(bytes);
        m_output.write(bytes.data(), bytes.size());
    }

    CStream& m_output;
    z_stream* m_deflater;
    std::optional<ZipCrypto> m_crypto;
};

ZipWriter::ZipWriter(CStream& output, std::string password)
    : m_output(output),
      m_start(output.tell()),
      m_password(std::move(password)),
      m_deflater(new z_stream{}, EndDeflater) {
    // Negative window bits make a raw deflate stream, without the zlib header and checksum, as zip
    // requires.
    if (deflateInit2(m_deflater.get(), kLevel, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
        throw EngineError(kErrorOutOfMemory, "no room to pack");
    }
}

void ZipWriter::add(const Utf8Text& name, CStream& source, std::optional<int64_t> modified) {
    Item item;
    item.name = name.str();
    item.attributes = kRegularFile;
    if (modified) {
        item.time = DosTime(*modified);
        item.attributes |= kOwnerReads | kOwnerWrites;
    }
    WriteArchive([&] { add(std::move(item), source); });
}

void ZipWriter::addZipItemFromFile(const Utf8Text& name, const std::string& path) {
    CFile file(path, FileMode::read);
    FileInfo info = GetFileInfo(path).value_or(FileInfo());
    Item item;
    item.name = name.str();
    item.time = DosTime(info.modified);
    // A read-only file gets 0x81000001, others 0x81800000.
    item.attributes = kRegularFile | kOwnerReads | (info.isReadOnly ? kDosReadOnly : kOwnerWrites);
    WriteArchive([&] { add(std::move(item), file); });
}

void ZipWriter::add(Item item, CStream& source) {
    if (!m_isOpen) throw EngineError(kErrorCannotWriteFile, "the archive takes no more items");
    m_isOpen = false;  // until this item is complete

    std::replace(item.name.begin(), item.name.end(), '\\', '/');
    bool isAscii = std::all_of(item.name.begin(), item.name.end(), [](char c) { return c < 0x80; });
    item.flags = isAscii ? 0 : kZipUtf8Name;
    item.offset = Fits32(m_output.tell() - m_start);
    // The packed bytes can be taken over only without a password, since copy() does not encrypt,
    // and only if nothing of the source has been read, since they stand for the whole item. A null
    // from openPacked() leads to the normal way.
    const auto* archived = dynamic_cast<const ZipItemStream*>(&source);
    const auto packed =
        archived && m_password.empty() && source.tell() == 0 ? archived->openPacked() : nullptr;
    if (packed) return copy(std::move(item), *archived, *packed);

    item.method = IsPacked(item.name) ? kZipStored : kZipDeflated;
    item.flags |= kZipSizesFollow | (m_password.empty() ? 0 : kZipEncrypted);
    writeLocalHeader(item);

    // Taken before the encryption header, which counts as part of the packed size.
    size_t dataStart = m_output.tell();
    deflateReset(m_deflater.get());
    Packer packer(m_output, item.method == kZipDeflated ? m_deflater.get() : nullptr);
    // With kZipSizesFollow set, readers compare the check byte with the upper byte of the DOS
    // time, as the CRC is not known yet: 0x6D for the time 0x6DAF.
    if (!m_password.empty()) packer.encrypt(m_password, static_cast<uint8_t>(item.time >> 8));
    size_t size = 0;
    std::optional<DamagedData> damage;
    auto slice = std::make_unique_for_overwrite<uint8_t[]>(kSliceSize);
    // The count starts above 0 only to enter the loop. The read that returns 0 still goes through
    // pack(), as the last slice, so an empty source takes one pass.
    for (size_t count = kSliceSize; count > 0;) {
        try {
            count = source.read(slice.get(), kSliceSize);
        } catch (const DamagedData& error) {
            // Kept until the item is complete and listed; whatever this read may have delivered is
            // dropped.
            damage = error;
            count = 0;
        }
        // Comes before pack(), which encrypts a stored slice in place; the CRC must be that of the
        // plain data.
        item.crc = static_cast<uint32_t>(crc32(item.crc, slice.get(), static_cast<uInt>(count)));
        size += count;
        packer.pack({slice.get(), count}, count == 0);
        ProgressTick();
        YieldToNextTask();
    }
    size_t end = m_output.tell();
    item.size = Fits32(size);
    item.packedSize = Fits32(end - dataStart);

    if (m_password.empty()) {
        // The CRC and sizes, zero in the first header, are known now, so it is written over
        // without kZipSizesFollow. The name is unchanged, so the new header has the same length
        // and leaves the data behind it intact.
        item.flags = (item.flags & kZipUtf8Name) | (item.method == kZipDeflated ? kZipPackedHard : 0);
        m_output.seek(m_start + item.offset);
        writeLocalHeader(item);
        m_output.seek(end);
    } else {
        // An encrypted item keeps its first header, because the check byte is bound to
        // kZipSizesFollow; the values follow the data instead.
        m_output << uint32_t{kZipSizes} << item.crc << item.packedSize << item.size;
    }
    m_items.push_back(std::move(item));
    m_isOpen = true;
    if (damage) throw *damage;
}

// Nothing is inflated here. add() has lowered m_isOpen, so this must raise it again at the end.
void ZipWriter::copy(Item item, const ZipItemStream& source, CStream& packed) {
    item.method = source.method();
    item.flags |= item.method == kZipDeflated ? kZipPackedHard : 0;
    item.crc = source.crc();
    item.size = Fits32(source.size());
    item.packedSize = Fits32(packed.getSize());
    writeLocalHeader(item);
    while (packed.left() > 0) {
        m_output.copyFrom(packed, std::min(packed.left(), kSliceSize));
        ProgressTick();
        YieldToNextTask();
    }
    m_items.push_back(std::move(item));
    m_isOpen = true;
}

// Its length may depend only on the name, as add() can write it twice. The extra field takes 17
// bytes, 4 for its header and 13 for its contents.
void ZipWriter::writeLocalHeader(const Item& item) {
    CMemStream header;
    header << uint32_t{kZipItemHeader} << kVersionNeeded << item.flags << item.method << item.time << item.crc
           << item.packedSize << item.size << static_cast<uint16_t>(item.name.size())
           << uint16_t{kExtraFieldHeaderSize + kLocalTimestampSize};
    header.write(item.name.data(), item.name.size());
    header << kExtendedTimestamp << kLocalTimestampSize << uint8_t{0} << uint32_t{0} << uint32_t{0}
           << uint32_t{0};
    m_output.write(header.getBuffer().data(), header.getBuffer().size());
}

void ZipWriter::finish() {
    // The count of items has 16 bits in the end record: 65535 pass, 65536 do not. An archive
    // without items is allowed.
    if (!m_isOpen || m_items.size() > 0xFFFF)
        throw EngineError(kErrorCannotWriteFile, "the archive is not whole");
    m_isOpen = false;
    size_t offset = m_output.tell() - m_start;
    CMemStream directory;
    for (const Item& item : m_items) {
        const uint16_t noComment = 0, firstDisk = 0, noInternalAttributes = 0;
        directory << uint32_t{kZipDirectoryEntry} << kVersionMadeBy << kVersionNeeded << item.flags
                  << item.method << item.time << item.crc << item.packedSize << item.size
                  << static_cast<uint16_t>(item.name.size())
                  << uint16_t{kExtraFieldHeaderSize + kDirectoryTimestampSize} << noComment << firstDisk
                  << noInternalAttributes << item.attributes << item.offset;
        directory.write(item.name.data(), item.name.size());
        directory << kExtendedTimestamp << kDirectoryTimestampSize << uint8_t{0} << uint32_t{0};
    }
    // Measured before the end record is appended to the same buffer, as that record is not part of
    // the directory.
    uint32_t size = Fits32(directory.getSize());
    auto count = static_cast<uint16_t>(m_items.size());
    directory << uint32_t{kZipEnd} << uint16_t{0} << uint16_t{0} << count << count << size << Fits32(offset)
              << uint16_t{0};
    WriteArchive([&] {
        m_output.write(directory.getBuffer().data(), directory.getBuffer().size());
        if (auto* const file = dynamic_cast<CFile*>(&m_output)) file->sync();
    });
}

}  // namespace kx
