/*
 * Serves reads from one deciphered piece held in memory. A read splits the position into a piece
 * and an offset, load fetches and deciphers that piece unless it is the one held, and the bytes
 * wanted are copied out. Seeking only moves the position, so no piece is loaded until a read needs
 * it.
 */
#include "engine/office/crypto/decrypted_stream.h"

#include <algorithm>
#include <cstring>

#include "engine/common/errors.h"
#include "engine/office/crypto/wipe.h"

namespace kx {

DecryptedStream::DecryptedStream(std::unique_ptr<CStream> source, size_t size, Decode decode)
    : m_source(std::move(source)), m_size(std::min(size, m_source->getSize())), m_decode(std::move(decode)) {}

DecryptedStream::~DecryptedStream() { Wipe(m_piece.data(), m_piece.size()); }

void DecryptedStream::load(size_t start) {
    if (start == m_pieceStart) return;
    // If the source or m_decode throws, a half-made piece must not pass for a loaded one on the
    // next read.
    m_pieceStart = SIZE_MAX;  // until it is whole
    m_source->seek(start);
    const auto piece = std::span(m_piece).first(std::min(kPieceSize, m_source->left()));
    m_source->readExactly(piece.data(), piece.size());
    m_decode(start, piece);
    m_pieceStart = start;
}

size_t DecryptedStream::read(void* buffer, size_t count) {
    count = std::min(count, m_size - m_position);
    auto* target = static_cast<uint8_t*>(buffer);
    for (size_t left = count; left > 0;) {
        // Position 5000 is offset 904 in the piece at 4096.
        const size_t within = m_position % kPieceSize;
        load(m_position - within);
        const size_t part = std::min(left, kPieceSize - within);
        std::memcpy(target, m_piece.data() + within, part);
        target += part;
        m_position += part;
        left -= part;
    }
    return count;
}

void DecryptedStream::seek(size_t position) {
    if (position > m_size) throw DamagedData("offset beyond the data");
    m_position = position;
}

}  // namespace kx
