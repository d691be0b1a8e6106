// A stream that is deciphered while it is read. Nothing plain is stored, in no file and in no copy of it.
#pragma once

#include <array>
#include <functional>
#include <memory>
#include <span>

#include "engine/common/stream/stream.h"

namespace kx {

class DecryptedStream : public CStream {
public:
    static constexpr size_t kPieceSize = 4096;

    // Deciphers in place the piece at `position`, always a multiple of kPieceSize. Only the last is shorter.
    using Decode = std::function<void(size_t position, std::span<uint8_t> piece)>;

    // `size` may leave out what fills the last block of a cipher.
    DecryptedStream(std::unique_ptr<CStream> source, size_t size, Decode decode);
    ~DecryptedStream() override;

    size_t read(void* buffer, size_t count) override;
    void seek(size_t position) override;
    size_t tell() const override { return m_position; }
    size_t getSize() override { return m_size; }

private:
    void load(size_t start);

    std::unique_ptr<CStream> m_source;
    size_t m_size;
    Decode m_decode;
    std::array<uint8_t, kPieceSize> m_piece;
    size_t m_pieceStart = SIZE_MAX;
    size_t m_position = 0;
};

}  // namespace kx
