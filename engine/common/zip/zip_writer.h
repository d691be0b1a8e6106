// Writes zip archives. Items are deflated, but for those whose names say that they are packed already; with a
// password they have the traditional encryption.
//
// Packing a large item gives the other tasks their turn. What cannot be written throws
// kErrorCannotCreateFile. Whatever fails, the archive is then of no use: write it into a FileReplacement
// (file.h), so that it never takes the place of a good one.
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

class ZipWriter {
public:
    // Writes from where the output is; the output must be able to seek.
    explicit ZipWriter(CStream& output, std::string password = {});

    // All that is left in the source. `modified` is in seconds since 1970; items that never were files have
    // none.
    void add(const Utf8Text& name, CStream& source, std::optional<int64_t> modified = {});
    void addZipItemFromFile(const Utf8Text& name, const std::string& path);
    // Writes the directory: the archive is complete then, and takes no more items. A file is then on the
    // disk.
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
    void writeLocalHeader(const Item& item);

    CStream& m_output;
    size_t m_start;
    std::string m_password;
    std::vector<Item> m_items;
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_deflater;
    bool m_isOpen = true;  // for more items
};

}  // namespace kx
