// Writes zip archives. Items are deflated, except file types that are already compressed, and those of
// another archive, which are copied as they are packed. With a password they have the traditional encryption.
//
// Compressing a large item yields to other tasks. Write errors throw EngineError(kErrorCannotCreateFile).
// After these the archive is incomplete: write it to a FileReplacement (file.h), so that it never
// replaces a valid one.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/common/text/utf8_text.h"

struct z_stream_s;

namespace kx {

class ZipItemStream;

class ZipWriter {
public:
    // Starts at the current position of the output, which must support seeking.
    explicit ZipWriter(CStream& output, std::string password = {});

    // Adds the rest of the source. If that is damaged, the item ends there, and the archive can go on after
    // the DamagedData that this throws. `modified` is in seconds since 1970, and is empty for items that were
    // not files.
    void add(const Utf8Text& name, CStream& source, std::optional<int64_t> modified = {});
    void addZipItemFromFile(const Utf8Text& name, const std::string& path);
    // Writes the directory, which completes the archive; no items can be added afterwards. If the output is a
    // file, it is synced to the disk.
    void finish();

private:
    struct Item {
        std::string name;
        uint16_t flags = 0;
        uint16_t method = 0;
        uint32_t time = 0;
        uint32_t crc = 0;
        uint32_t packedSize = 0;
        uint32_t size = 0;
        uint32_t attributes = 0;
        uint32_t offset = 0;
    };
    class Packer;

    void add(Item item, CStream& source);
    void copy(Item item, const ZipItemStream& source, CStream& packed);
    void writeLocalHeader(const Item& item);

    CStream& m_output;
    size_t m_start;
    std::string m_password;
    std::vector<Item> m_items;
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_deflater;
    bool m_isOpen = true;  // items can still be added
};

}  // namespace kx
