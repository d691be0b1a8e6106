// Reads zip archives: packages of the office formats, note documents.
//
// An archive may be behind other data, and be of any size (zip64). Items are stored or deflated, and may
// have the traditional encryption. Everything damaged throws DamagedData: an archive when it is opened, an
// item when it is opened or, where its checksum is wrong, at its end. An item is never longer than the
// archive says.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

struct ZipItem {
    // Sanitised: it cannot lead outside the folder that the archive is unpacked into.
    std::string name;
    bool isDirectory = false;
    uint64_t size = 0;

    // As the archive describes the packed data.
    uint16_t flags = 0;
    uint16_t method = 0;
    uint16_t time = 0;
    uint16_t nameLength = 0;
    uint32_t crc = 0;
    uint64_t packedSize = 0;
    uint64_t offset = 0;
};

class ZipReader {
public:
    // Throws EngineError when the file is missing or no archive.
    explicit ZipReader(const Utf8Text& path, std::string password = {});
    explicit ZipReader(std::shared_ptr<CStream> archive, std::string password = {});

    const std::vector<ZipItem>& items() const { return m_items; }
    // The item's unpacked data; several can be read in turn, and they outlive the reader. Throws
    // EngineError(kErrorPasswordNeeded) when the password is wrong or missing.
    std::unique_ptr<CStream> open(const ZipItem& item) const;
    HeapBlock unzipItemToMemory(const ZipItem& item) const;
    // Makes the folders on the way, and only a folder for an item that is one. What cannot be unpacked whole
    // leaves no file.
    void unzipItemToFile(const ZipItem& item, const std::string& path) const;

private:
    void readDirectory();

    std::shared_ptr<CStream> m_archive;
    std::string m_password;
    std::vector<ZipItem> m_items;
};

}  // namespace kx
