// Where a picture comes from: its encoded bytes, or the document's picture object that can read them. A
// bitmap keeps this so that it can be decoded again at another size.
#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "engine/common/memory/heap.h"

namespace kx {

class PictureSource;

// Bytes that several holders share and nobody changes; the last one frees them.
class SharedBytes {
public:
    SharedBytes() = default;
    explicit SharedBytes(HeapBlock block)
        : m_block(std::make_shared<const HeapBlock>(std::move(block))), m_bytes(m_block->span()) {}
    // The caller keeps the bytes alive for as long as anybody holds this.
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
    int32_t transparentColor = -1;     // keyed out when the bytes are decoded; -1 for none
    PictureSource* picture = nullptr;  // belongs to the document
    // The bytes are decoded with the turn that the camera noted (PictureTurn). Documents that say themselves
    // how a picture is turned want it as it is stored.
    bool standsUpright = false;

    explicit operator bool() const { return data || picture; }
};

}  // namespace kx
