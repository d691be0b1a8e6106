// The piece table ([MS-DOC] 2.9.38 Clx): the positions of the pieces of the text in the stream
// "WordDocument". A file that was saved completely has few; one that was saved with "fast save" has one for
// each change, with the modifiers applied to it.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "engine/common/stream/stream.h"
#include "engine/office/doc/records/fib.h"
#include "engine/office/doc/records/modifiers.h"

namespace kx::doc {

struct Piece {
    CpRange range;
    uint32_t fc = 0;
    uint8_t characterSize = 2;
    Grpprl modifiers;

    uint64_t offsetOf(Cp cp) const { return fc + uint64_t{cp - range.start} * characterSize; }
};

class PieceTable {
public:
    PieceTable() = default;
    // The pieces refer to the bytes of `clx`. The text is cut at the end of the stream. Throws DamagedData.
    PieceTable(ByteReader clx, CStream& wordDocument);

    const std::u16string& text() const { return m_text; }
    // The piece with this character of the text.
    const Piece& pieceAt(Cp cp) const;

private:
    std::vector<Piece> m_pieces;
    std::vector<std::array<uint8_t, 3>> m_singleModifiers;
    std::u16string m_text;
};

// Writes a table with one piece of 16-bit characters, from Fib::kTextStart on.
void WritePieceTable(Cp length, ByteWriter& out);

}  // namespace kx::doc
