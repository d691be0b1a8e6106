#include "engine/common/zip/zip_reader.h"

#include <zlib.h>

#include <algorithm>
#include <optional>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/stream/byte_reader.h"
#include "engine/common/stream/file.h"
#include "engine/common/stream/inflate_stream.h"
#include "engine/common/stream/text_bytes.h"
#include "engine/common/text/code_page.h"
#include "engine/common/zip/zip_crypto.h"
#include "engine/common/zip/zip_format.h"

namespace kx {

namespace {

constexpr size_t kDirectoryEntrySize = 46;  // without its texts
constexpr size_t kItemHeaderSize = 30;      // the same
constexpr size_t kEndRecordSize = 22;
constexpr size_t kLargeEndRecordSize = 76;  // with the locator that follows it
constexpr size_t kLongestComment = 65535;
constexpr uint32_t kIsInExtraField = UINT32_MAX;

// Sizes and offsets that do not fit into 32 bits are in the entry's extra field (zip64), in this order. Some
// writers put small ones there too.
void ReadLargeNumbers(ByteReader extra, std::initializer_list<uint64_t*> numbers) {
    constexpr uint16_t kLargeNumbers = 1;
    while (extra.left() >= 4) {
        uint16_t kind = extra.u16(), size = extra.u16();
        if (size > extra.left()) return;
        ByteReader field = extra.part(size);
        if (kind != kLargeNumbers) continue;
        for (uint64_t* number : numbers) {
            if (*number == kIsInExtraField) *number = field.u64();
        }
        return;
    }
}

class DecryptingStream : public CStream {
public:
    // `check` is what the last byte of the encryption's header must be.
    DecryptingStream(std::shared_ptr<CStream> source, const std::string& password, uint8_t check)
        : m_source(std::move(source)), m_password(password), m_crypto(password) {
        uint8_t header[ZipCrypto::kHeaderSize];
        start(header);
        if (header[ZipCrypto::kHeaderSize - 1] != check)
            throw EngineError(kErrorPasswordNeeded, "wrong password");
    }

    size_t read(void* buffer, size_t count) override {
        count = m_source->read(buffer, count);
        m_crypto.decrypt({static_cast<uint8_t*>(buffer), count});
        return count;
    }
    void seek(size_t position) override {
        if (position < tell()) {
            uint8_t header[ZipCrypto::kHeaderSize];
            m_crypto = ZipCrypto(m_password);
            start(header);
        }
        readUpTo(position);
    }
    size_t tell() const override { return m_source->tell() - ZipCrypto::kHeaderSize; }
    size_t getSize() override { return m_source->getSize() - ZipCrypto::kHeaderSize; }

private:
    void start(std::span<uint8_t> header) {
        m_source->seek(0);
        m_source->readExactly(header.data(), header.size());
        m_crypto.decrypt(header);
    }

    std::shared_ptr<CStream> m_source;
    std::string m_password;
    ZipCrypto m_crypto;
};

// Checks an item's data against the size and the checksum that the archive declares.
class CheckedStream : public ZipItemStream {
public:
    // `packed` is empty for what cannot be copied as it is packed.
    CheckedStream(std::shared_ptr<CStream> data, const ZipItem& item, std::optional<StreamRange> packed)
        : ZipItemStream(item), m_data(std::move(data)), m_packed(std::move(packed)) {}

    std::unique_ptr<CStream> openPacked() const override {
        return m_packed ? std::make_unique<StreamRange>(*m_packed) : nullptr;
    }

    size_t read(void* buffer, size_t count) override {
        constexpr size_t kPiece = 65536;  // the checksum still finds this much in the processor's cache
        count = std::min(count, size() - m_position);
        size_t done = 0;
        while (done < count) {
            const size_t wanted = std::min(count - done, kPiece);
            const size_t got = readPiece(static_cast<uint8_t*>(buffer) + done, wanted);
            done += got;
            if (got < wanted) break;  // at damage, which the next read reports
        }
        return done;
    }
    void seek(size_t position) override {
        if (position > size()) throw DamagedData("offset beyond the item");
        if (position < m_position) {
            m_data->seek(0);
            m_position = 0;
            m_readCrc = 0;
        }
        readUpTo(position);
    }
    size_t tell() const override { return m_position; }

private:
    size_t readPiece(uint8_t* buffer, size_t count) {
        const size_t got = m_data->read(buffer, count);
        if (got == 0) throw DamagedData("the item is shorter than the archive says");
        m_readCrc = static_cast<uint32_t>(crc32(m_readCrc, buffer, static_cast<uInt>(got)));
        m_position += got;
        if (m_position < size() || m_readCrc == crc()) return got;
        // Everything but the last byte can still be used; the next read reports the damage.
        if (got == 1) throw DamagedData("wrong checksum");
        --m_position;
        return got - 1;
    }

    std::shared_ptr<CStream> m_data;
    std::optional<StreamRange> m_packed;
    uint32_t m_readCrc = 0;
    size_t m_position = 0;
};

// Names are in UTF-8, or in the code page that the packing computer had for its console: the same as the
// locale's in East Asia, by the format's own rule 437 elsewhere.
std::string DecodeName(std::string_view stored) {
    if (IsUtf8Text(stored)) return std::string(stored);
    constexpr int kEastAsian[] = {kCodePageJapanese, kCodePageSimplifiedChinese, kCodePageKorean,
                                  kCodePageTraditionalChinese};
    constexpr int kConsole = 437;
    const bool isEastAsian = std::ranges::count(kEastAsian, LocaleCodePage()) > 0;
    return Utf16ToUtf8(MultiByteToWide(isEastAsian ? LocaleCodePage() : kConsole, stored));
}

// Removes everything that could refer to a path outside the target folder. Some programs separate folders by
// backslashes.
std::string SafeName(std::string_view stored) {
    std::string whole = DecodeName(stored.substr(0, stored.find('\0')));
    std::ranges::replace(whole, '\\', '/');
    std::string_view name = whole;
    for (bool changed = true; changed;) {
        size_t before = name.size();
        if (name.size() >= 2 && name[1] == ':') name.remove_prefix(2);
        while (name.starts_with('/')) name.remove_prefix(1);
        if (name.starts_with("../")) name.remove_prefix(3);
        if (name == ".." || name.ends_with("/..")) name = {};
        if (size_t above = name.find("/../"); above != name.npos) name.remove_prefix(above + 4);
        changed = name.size() != before;
    }
    return std::string(name);
}

struct DirectoryPlace {
    uint64_t count;  // of its entries
    size_t start;
    size_t size;
    size_t shift;  // of everything in the archive, by what is before it
};

// `tail` is the end of the archive. Nothing unless the record tells of a directory that lies before it.
std::optional<DirectoryPlace> ReadEndRecord(std::span<const uint8_t> tail, size_t tailStart,
                                            size_t endRecord) {
    ByteReader end(tail.subspan(endRecord + 4));
    bool isOneDisk = end.u32() == 0;
    uint64_t count = end.u16();
    uint64_t countOnAll = end.u16();
    uint64_t size = end.u32();
    uint64_t offset = end.u32();
    // Archives with more items or bytes than this record can count have a larger one before it.
    if (endRecord >= kLargeEndRecordSize) {
        ByteReader large(tail.subspan(endRecord - kLargeEndRecordSize));
        if (large.u32() == kZipLargeEnd) {
            large.skip(12);  // its size, versions
            isOneDisk = large.u64() == 0;
            count = large.u64();
            countOnAll = large.u64();
            size = large.u64();
            offset = large.u64();
            endRecord -= kLargeEndRecordSize;
        }
    }
    endRecord += tailStart;
    if (!isOneDisk || count != countOnAll || size > endRecord || offset > endRecord - size) return {};
    return DirectoryPlace{count, endRecord - size, size, endRecord - size - offset};
}

// Reads the record at the end of the archive. The comment that may follow can contain the record's signature.
DirectoryPlace FindDirectory(CStream& archive) {
    constexpr size_t kLongestEnd = kLargeEndRecordSize + kEndRecordSize + kLongestComment;
    const size_t archiveSize = archive.getSize();
    const size_t tailStart = archiveSize - std::min(archiveSize, kLongestEnd);
    archive.seek(tailStart);
    const HeapBlock tail = archive.readRest();
    for (size_t end = tail.size(); end >= kEndRecordSize;) {
        end = AsText(tail.span()).rfind("PK\x05\x06", end - kEndRecordSize);
        if (end == std::string_view::npos || tailStart + end == 0) break;
        if (const auto place = ReadEndRecord(tail.span(), tailStart, end)) return *place;
        end += kEndRecordSize - 1;
    }
    throw DamagedData("no zip archive");
}

// The fields that an item's own header and its entry in the directory have in common.
void ReadSharedFields(ByteReader& header, ZipItem& item) {
    header.skip(2);  // version to unpack it
    item.flags = header.u16();
    item.method = header.u16();
    item.time = header.u16();
    header.skip(2);  // date
    item.crc = header.u32();
    item.packedSize = header.u32();
    item.size = header.u32();
    item.nameLength = header.u16();
}

ZipItem ReadDirectoryEntry(ByteReader& directory) {
    if (directory.u32() != kZipDirectoryEntry) throw DamagedData("the archive's directory is wrong");
    ZipItem item;
    directory.skip(1);  // version
    const uint8_t host = directory.u8();
    ReadSharedFields(directory, item);
    const size_t extraLength = directory.u16();
    const size_t commentLength = directory.u16();
    directory.skip(4);  // disk, internal attributes
    const uint32_t attributes = directory.u32();
    item.offset = directory.u32();
    const auto name = directory.bytes(item.nameLength);
    ReadLargeNumbers(directory.part(extraLength), {&item.size, &item.packedSize, &item.offset});
    directory.skip(commentLength);

    item.name = SafeName(AsText(name));
    const bool hasDosAttributes = host == 0 || host == 7 || host == 11 || host == 14;
    item.isDirectory = (attributes & (hasDosAttributes ? 0x10 : 0x40000000)) != 0 || item.name.ends_with('/');
    return item;
}

// Nothing when no item begins there.
std::optional<ZipItem> ReadItemHeader(CStream& archive, size_t offset) {
    if (offset > archive.getSize() || archive.getSize() - offset < kItemHeaderSize) return {};
    archive.seek(offset);
    const HeapBlock block = archive.readBlock(kItemHeaderSize);
    ByteReader header(block.span());
    if (header.u32() != kZipItemHeader) return {};
    ZipItem item{.offset = offset};
    ReadSharedFields(header, item);
    if (archive.left() < item.nameLength) return {};
    const HeapBlock name = archive.readBlock(item.nameLength);
    item.name = SafeName(AsText(name.span()));
    item.isDirectory = item.name.ends_with('/');
    return item;
}

// The offset of the item's data, which follows the item's own header. That has to agree with the directory.
size_t FindItemData(CStream& archive, const ZipItem& item) {
    archive.seek(std::min<uint64_t>(item.offset, archive.getSize()));
    uint8_t bytes[kItemHeaderSize];
    archive.readExactly(bytes, sizeof bytes);
    ByteReader header(bytes);
    const bool isHeader = header.u32() == kZipItemHeader;
    header.skip(2);  // version
    const uint16_t flags = header.u16();
    const uint16_t method = header.u16();
    header.skip(4);  // time and date
    const uint32_t crc = header.u32();
    const uint32_t packedSize = header.u32();
    const uint32_t size = header.u32();
    const uint16_t nameLength = header.u16();
    const uint16_t extraLength = header.u16();

    const auto agree = [](uint32_t here, uint64_t inDirectory) {
        return here == inDirectory || here == kIsInExtraField;
    };
    // Some writers say only here that the sizes follow the data.
    const bool sizesAgree = (flags | item.flags) & kZipSizesFollow ||
                            (crc == item.crc && agree(packedSize, item.packedSize) && agree(size, item.size));
    // One deflated byte expands to at most 1032 bytes.
    const bool isSizePossible =
        method == kZipDeflated ? item.size / 1032 <= item.packedSize : item.size <= item.packedSize;
    if (!isHeader || !sizesAgree || !isSizePossible || method != item.method ||
        (method != kZipStored && method != kZipDeflated) || nameLength != item.nameLength) {
        throw DamagedData("the header of " + item.name + " is wrong");
    }
    return item.offset + sizeof bytes + nameLength + extraLength;
}

// The record with an item's sizes behind its data, which tells how far that reaches. Returns the place behind
// the record. Without one, the archive ends within the item.
size_t ReadSizesBehind(CStream& archive, size_t data, ZipItem& item) {
    constexpr size_t kRecordSize = 16, kPiece = 65536;
    constexpr uint64_t kMostExpansion = 1032;  // of one deflated byte
    const size_t end = archive.getSize();
    for (size_t from = data; end - from >= kRecordSize; from += kPiece) {
        archive.seek(from);
        const HeapBlock piece = archive.readBlock(std::min(end - from, kPiece + kRecordSize - 1));
        for (size_t at = 0; (at = AsText(piece.span()).find("PK\x07\x08", at)) != std::string_view::npos;
             ++at) {
            if (piece.size() - at < kRecordSize) break;
            ByteReader record(piece.span().subspan(at + 4));
            const uint32_t crc = record.u32(), packedSize = record.u32();
            if (packedSize != from + at - data) continue;  // it stands in the data by chance
            item.crc = crc;
            item.packedSize = packedSize;
            item.size = record.u32();
            return from + at + kRecordSize;
        }
        if (end - from <= kPiece) break;
    }
    item.packedSize = end - data;
    item.size = item.method == kZipDeflated ? item.packedSize * kMostExpansion : item.packedSize;
    return end;
}

}  // namespace

bool IsEncrypted(const std::vector<ZipItem>& items) {
    return std::ranges::any_of(items, [](const ZipItem& item) { return item.flags & kZipEncrypted; });
}

ZipReader::ZipReader(const Utf8Text& path, std::string password)
    : ZipReader(std::make_shared<CFile>(path, FileMode::read), std::move(password)) {}

ZipReader::ZipReader(std::shared_ptr<CStream> archive, std::string password)
    : m_archive(std::move(archive)), m_password(std::move(password)) {
    readDirectory();
}

ZipReader ZipReader::ofCutArchive(std::shared_ptr<CStream> archive, std::string password) {
    ZipReader reader;
    reader.m_archive = std::move(archive);
    reader.m_password = std::move(password);
    reader.m_isCut = true;
    size_t next = 0;
    while (std::optional<ZipItem> item = ReadItemHeader(*reader.m_archive, next)) {
        const size_t data = FindItemData(*reader.m_archive, *item);
        if (data > reader.m_archive->getSize()) break;
        next = item->flags & kZipSizesFollow ? ReadSizesBehind(*reader.m_archive, data, *item)
                                             : data + item->packedSize;
        reader.m_items.push_back(*std::move(item));
    }
    return reader;
}

void ZipReader::readDirectory() {
    const DirectoryPlace place = FindDirectory(*m_archive);
    m_archive->seek(place.start);
    const HeapBlock block = m_archive->readBlock(place.size);
    ByteReader directory(block.span());
    directory.require(place.count, kDirectoryEntrySize);
    m_items.reserve(place.count);
    while (m_items.size() < place.count) {
        m_items.push_back(ReadDirectoryEntry(directory));
        m_items.back().offset += place.shift;
    }
}

std::unique_ptr<ZipItemStream> ZipReader::open(const ZipItem& item) const {
    const size_t start = FindItemData(*m_archive, item);
    const size_t size =
        m_isCut ? std::min<size_t>(item.packedSize, m_archive->getSize() - start) : item.packedSize;
    const StreamRange packed(m_archive, start, size);
    const bool isCopied = !m_isCut && !(item.flags & kZipEncrypted);
    std::shared_ptr<CStream> data = std::make_shared<StreamRange>(packed);
    if (item.flags & kZipEncrypted) {
        if (item.packedSize < ZipCrypto::kHeaderSize)
            throw DamagedData("no room for the encryption's header");
        const uint32_t check = item.flags & kZipSizesFollow ? item.time >> 8 : item.crc >> 24;
        data = std::make_shared<DecryptingStream>(data, m_password, static_cast<uint8_t>(check));
    }
    if (item.method == kZipDeflated)
        data = std::make_shared<InflateStream>(data, Packing::deflate, item.size);
    return std::make_unique<CheckedStream>(data, item, isCopied ? std::optional(packed) : std::nullopt);
}

HeapBlock ZipReader::unzipItemToMemory(const ZipItem& item) const { return open(item)->readRest(); }

void ZipReader::unzipItemToFile(const ZipItem& item, const std::string& path) const {
    for (size_t slash = path.find('/', 1); slash != std::string::npos; slash = path.find('/', slash + 1)) {
        MakeDirectory(path.substr(0, slash));
    }
    if (item.isDirectory) {
        if (!MakeDirectory(path)) throw EngineError(kErrorCannotCreateFile, "cannot make the folder " + path);
        return;
    }
    std::unique_ptr<CStream> data = open(item);
    CFile unpacked(path, FileMode::create);
    try {
        unpacked.copyFrom(*data, item.size);
        unpacked.close();
    } catch (...) {
        RemoveFile(path);
        throw;
    }
}

}  // namespace kx
