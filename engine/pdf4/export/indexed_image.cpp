/*
 * Turns a 16-bit picture into palette indexes and deflates them row by row in a single pass.
 * Colours are numbered in the order they first appear, so rows already packed stay valid while the
 * palette grows. The attempt ends without a result at the 257th colour.
 */
#include "engine/pdf4/export/indexed_image.h"

#include <zlib.h>

#include <new>

#include "engine/common/task/task.h"
#include "engine/image/bitmap/pixel_block.h"

namespace kx::pdf {

namespace {

constexpr int32_t kMostColours = 256;

class Packer {
public:
    Packer() {
        if (deflateInit(&m_stream, Z_DEFAULT_COMPRESSION) != Z_OK) throw std::bad_alloc();
    }
    ~Packer() { deflateEnd(&m_stream); }
    Packer(const Packer&) = delete;
    Packer& operator=(const Packer&) = delete;

    void add(std::vector<uint8_t>& row) { pack(row, Z_NO_FLUSH); }
    std::vector<uint8_t> finish() {
        std::vector<uint8_t> none;
        pack(none, Z_FINISH);
        return std::move(m_packed);
    }

private:
    void pack(std::vector<uint8_t>& bytes, int flush) {
        m_stream.next_in = bytes.data();
        m_stream.avail_in = static_cast<uInt>(bytes.size());
        // A full buffer may mean that more output is waiting, so the loop ends only when room is
        // left over.
        do {
            uint8_t room[1 << 14];
            m_stream.next_out = room;
            m_stream.avail_out = sizeof room;
            deflate(&m_stream, flush);
            m_packed.insert(m_packed.end(), room, m_stream.next_out);
        } while (m_stream.avail_out == 0);
    }

    // Zeroed because `deflateInit` reads the allocator fields, where null selects the default.
    z_stream m_stream{};
    std::vector<uint8_t> m_packed;
};

}  // namespace

std::optional<IndexedImage> IndexedImage::of(const PixelBlock& picture) {
    if (picture.bitCount != 16) return {};
    IndexedImage image;
    constexpr int16_t kNone = -1;
    // One slot for each 16-bit pixel value. The slots are wider than a byte because -1 must differ
    // from the indexes 0 to 255.
    std::vector<int16_t> indexes(1 << 16, kNone);
    std::vector<uint8_t> row(picture.width);
    Packer packer;
    for (int32_t y = 0; y < picture.height; ++y) {
        for (int32_t x = 0; x < picture.width; ++x) {
            int16_t& index = indexes[picture.row16(y)[x]];
            if (index == kNone) {
                if (image.colourCount == kMostColours) return {};
                index = static_cast<int16_t>(image.colourCount++);
                const PaletteColor colour = FullRgb565ToBgr(picture.row16(y)[x]);
                for (const uint8_t part : {colour.red, colour.green, colour.blue})
                    for (const int digit : {part >> 4, part & 15}) image.palette += "0123456789abcdef"[digit];
            }
            row[x] = static_cast<uint8_t>(index);
        }
        packer.add(row);
        // Other tasks may run here, so the picture must stay alive and unchanged until the last
        // row.
        YieldToNextTask();
    }
    image.packed = packer.finish();
    return image;
}

}  // namespace kx::pdf
