// Reads zip archives: packages of the office formats, note documents.
//
// Supports archives after other data, zip64, stored and deflated items, and the traditional encryption.
// Damage throws DamagedData: for the archive when it is opened, for an item when it is opened or, if its
// checksum is wrong, at its end. An item never returns more bytes than the archive declares.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

struct ZipItem {
    // Sanitised: the path cannot be outside the folder that the archive is extracted to.
    std::string name;
    bool isDirectory = false;
    uint64_t size = 0;

    // The values of the archive for the compressed data.
    uint16_t flags = 0;
    uint16_t method = 0;
    uint16_t time = 0;
    uint16_t nameLength = 0;
    uint32_t crc = 0;
    uint64_t packedSize = 0;
    uint64_t offset = 0;
};

// The data of an item. Reading it unpacks it, but another archive can take it over as it is packed, and with
// any damage.
class ZipItemStream : public CStream {
public:
    // From its start. Null for what is encrypted or cut.
    virtual std::unique_ptr<CStream> openPacked() const = 0;
    uint16_t method() const { return m_method; }
    uint32_t crc() const { return m_crc; }
    size_t size() const { return m_size; }
    size_t getSize() override { return m_size; }

protected:
    explicit ZipItemStream(const ZipItem& item) : m_method(item.method), m_crc(item.crc), m_size(item.size) {}

private:
    uint16_t m_method;
    uint32_t m_crc;
    size_t m_size;
};

// Whether any of them needs a password.
bool IsEncrypted(const std::vector<ZipItem>& items);

class ZipReader {
public:
    // Throws EngineError if the file is missing or not an archive.
    explicit ZipReader(const Utf8Text& path, std::string password = {});
    explicit ZipReader(std::shared_ptr<CStream> archive, std::string password = {});
    // For an archive that has lost its end and with it the directory: the items as their own headers tell of
    // them. The last one may be incomplete; reading it throws at the cut.
    static ZipReader ofCutArchive(std::shared_ptr<CStream> archive, std::string password = {});

    const std::vector<ZipItem>& items() const { return m_items; }
    // Returns a stream of the uncompressed data. Several items can be read alternately, and the streams may
    // outlive the reader. Throws EngineError(kErrorPasswordNeeded) if the password is wrong or missing.
    std::unique_ptr<ZipItemStream> open(const ZipItem& item) const;
    HeapBlock unzipItemToMemory(const ZipItem& item) const;
    // Creates missing folders; an item that is a folder only creates this folder. On failure no file is left.
    void unzipItemToFile(const ZipItem& item, const std::string& path) const;

private:
    ZipReader() = default;
    void readDirectory();

    std::shared_ptr<CStream> m_archive;
    std::string m_password;
    bool m_isCut = false;
    std::vector<ZipItem> m_items;
};

}  // namespace kx
