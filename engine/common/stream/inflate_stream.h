// Decompresses deflated data while it is read: items of zip archives, gzip data, and data of the office
// formats that is compressed with zlib.
#pragma once

#include <memory>
#include <optional>

#include "engine/common/stream/stream.h"

struct z_stream_s;

namespace kx {

enum class Packing : uint8_t {
    deflate,  // raw data without header
    zlib,
    gzip,  // one member or several; data that does not start like gzip is delivered as it is
};

// Damaged data is returned up to the damage; the next read throws DamagedData. A wrong checksum also counts
// as damage.
class InflateStream : public CStream {
public:
    // Starts at the current position of the source. If `size` is not given, getSize must decompress all data
    // once.
    InflateStream(std::shared_ptr<CStream> source, Packing packing, std::optional<size_t> size = {});

    size_t read(void* buffer, size_t count) override;
    // Decompresses up to the position; going back starts again from the beginning.
    void seek(size_t position) override;
    size_t tell() const override { return m_position; }
    size_t getSize() override;

private:
    void restart();
    bool refill();
    bool beginsMember();
    size_t readPlain(void* buffer, size_t count);
    size_t unpack(void* buffer, size_t count);

    std::shared_ptr<CStream> m_source;
    size_t m_start;
    Packing m_packing;
    std::optional<size_t> m_size;
    size_t m_position = 0;
    std::unique_ptr<z_stream_s, void (*)(z_stream_s*)> m_inflater;
    std::unique_ptr<uint8_t[]> m_input;
    bool m_isPlain = false;
    bool m_atEnd = false;
};

// Decompress a whole block.
HeapBlock InflateToBuffer(std::span<const uint8_t> data, Packing packing);
inline HeapBlock GunzipBuffer(std::span<const uint8_t> data) { return InflateToBuffer(data, Packing::gzip); }

}  // namespace kx
