// The source of a decoded picture: its encoded bytes, or the picture object of the document that can read
// them. A bitmap stores it to decode the picture again at another size.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/memory/heap.h"

namespace kx {

class PictureSource;

// Immutable bytes with shared ownership.
class SharedBytes {
public:
    SharedBytes() = default;
    explicit SharedBytes(HeapBlock block)
        : m_block(std::make_shared<const HeapBlock>(std::move(block))), m_bytes(m_block->span()) {}
    // Does not own the bytes, which must outlive all copies.
    static SharedBytes borrowed(std::span<const uint8_t> bytes) {
        SharedBytes shared;
        shared.m_bytes = bytes;
        return shared;
    }

    explicit operator bool() const { return !m_bytes.empty(); }
    std::span<const uint8_t> span() const { return m_bytes; }
    const uint8_t* data() const { return m_bytes.data(); }
    size_t size() const { return m_bytes.size(); }

private:
    std::shared_ptr<const HeapBlock> m_block;
    std::span<const uint8_t> m_bytes;
};

struct ImageSource {
    SharedBytes data;
    int32_t transparentColor = -1;           // made transparent when the bytes are decoded; -1 for none
    std::shared_ptr<PictureSource> picture;  // mostly belongs to the document, and must not outlive it
    // Whether decoding applies the orientation stored by the camera (PictureTurn). Documents that store the
    // rotation themselves need the original pixels.
    bool standsUpright = false;

    explicit operator bool() const { return data || picture; }
};

}  // namespace kx
