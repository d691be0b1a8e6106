/*
 * Turns the piece table of a document into one continuous text and a list of pieces that say where
 * each part is stored and which modifiers apply to it. The constructor collects the shared
 * modifier lists first, because the pieces behind them refer to these by index. It then reads the
 * pieces in order, appending the characters of each to the text, and pieceAt later searches the
 * result by position. Writing produces the simplest table, with a single piece.
 */
#include "engine/office/doc/records/pieces.h"

#include <algorithm>

#include "engine/common/text/code_page.h"
#include "engine/office/doc/records/plex.h"

namespace kx::doc {

namespace {

constexpr uint8_t clxtPrc = 1, clxtPcdt = 2;
constexpr size_t kPcdSize = 8;
constexpr uint32_t fCompressed = 1 << 30;

// The supported modifiers of a Prm0.
constexpr std::pair<uint8_t, SprmCode> kSingleModifiers[] = {
    {0x05, sprmPJc80},        {0x07, sprmPFKeep},
    {0x08, sprmPFKeepFollow}, {0x09, sprmPFPageBreakBefore},
    {0x0C, sprmPIlvl},        {0x18, sprmPFInTable},
    {0x19, sprmPFTtp},        {0x1D, sprmPPc},
    {0x25, sprmPWr},          {0x33, sprmPFWidowControl},
    {0x36, sprmPFWordWrap},   {0x41, sprmCFRMarkDel},
    {0x42, sprmCFRMarkIns},   {0x47, sprmCFData},
    {0x4D, sprmCHighlight},   {0x4E, sprmCFEmboss},
    {0x55, sprmCFBold},       {0x56, sprmCFItalic},
    {0x57, sprmCFStrike},     {0x58, sprmCFOutline},
    {0x59, sprmCFShadow},     {0x5A, sprmCFSmallCaps},
    {0x5B, sprmCFCaps},       {0x5C, sprmCFVanish},
    {0x5E, sprmCKul},         {0x62, sprmCIco},
    {0x64, sprmCHpsInc},      {0x66, sprmCHpsPosAdj},
    {0x68, sprmCIss},         {0x73, sprmCFDStrike},
    {0x74, sprmCFImprint},    {0x75, sprmCFSpec}};

// Expands a packed modifier to the bytes of an ordinary list: the code, low byte first, and a
// one-byte operand. Bits 1 to 7 are the index and the high byte is the operand, so 0x01AA has
// index 0x55 and becomes sprmCFBold with operand 1. An index outside the table gives nothing.
std::optional<std::array<uint8_t, 3>> SingleModifier(uint16_t prm) {
    for (const auto& [index, code] : kSingleModifiers)
        if (index == (prm >> 1 & 0x7F))
            return {{static_cast<uint8_t>(code), static_cast<uint8_t>(code >> 8),
                     static_cast<uint8_t>(prm >> 8)}};
    return {};
}

// Windows-1252, with exactly one character for each byte, even undefined ones.
const std::u16string& EightBitCharacters() {
    // Built once, at the first call. The byte value is the index into this string, so a byte that
    // converts to nothing or to several characters would shift all later ones; it stands for
    // itself instead.
    static const std::u16string characters = [] {
        std::u16string all;
        for (int byte = 0; byte <= UINT8_MAX; ++byte) {
            const std::u16string wide =
                MultiByteToWide(kCodePageWestern, std::string(1, static_cast<char>(byte)));
            all += wide.size() == 1 ? wide[0] : static_cast<char16_t>(byte);
        }
        return all;
    }();
    return characters;
}

// Cuts the piece at the end of the stream.
void readPieceText(Piece& piece, CStream& stream, std::u16string& text) {
    // An offset beyond the end of the stream leaves 0 bytes rather than a wrapped difference. A
    // piece of 100 16-bit characters with 150 bytes left is cut to 75.
    const size_t left = stream.getSize() - std::min<size_t>(piece.fc, stream.getSize());
    const size_t count = std::min<size_t>(piece.range.end - piece.range.start, left / piece.characterSize);
    piece.range.end = piece.range.start + static_cast<Cp>(count);
    if (count == 0) return;
    stream.seek(piece.fc);
    const HeapBlock block = stream.readBlock(count * piece.characterSize);
    const uint8_t* bytes = block.data();
    const std::u16string& western = EightBitCharacters();
    // The caller has checked that the piece starts at the end of the text, so this grows it by
    // exactly `count` characters.
    text.resize(piece.range.end);
    for (size_t i = 0; i < count; ++i)
        text[piece.range.start + i] = piece.characterSize == 1
                                          ? western[bytes[i]]
                                          : static_cast<char16_t>(bytes[2 * i] | bytes[2 * i + 1] << 8);
}

}  // namespace

PieceTable::PieceTable(ByteReader clx, CStream& wordDocument) {
    std::vector<Grpprl> lists;
    uint8_t kind;
    while ((kind = clx.u8()) == clxtPrc) lists.push_back(clx.bytes(clx.u16()));
    if (kind != clxtPcdt) throw DamagedData("the piece table is missing");
    const Plex plex(clx.part(clx.u32()), kPcdSize);

    // The pieces keep spans into these elements, so the vector must not reallocate while it is
    // filled. There is at most one element for each piece.
    m_singleModifiers.reserve(plex.count());
    for (size_t index = 0; index < plex.count(); ++index) {
        Piece piece{{plex.position(index), plex.position(index + 1)}};
        // Pieces must follow each other without a gap. This also ends the loop after a piece that
        // was cut, because the next one then starts beyond the text.
        if (piece.range.start != m_text.size() || piece.range.end < piece.range.start) break;
        ByteReader pcd = plex.entry(index);
        pcd.skip(2);
        piece.fc = pcd.u32();
        if (piece.fc & fCompressed) {
            // The flag must be removed before halving: 0x40001000 is the byte offset 0x800 of
            // 8-bit characters.
            piece.fc = (piece.fc & ~fCompressed) / 2;
            piece.characterSize = 1;
        }
        // The lowest bit tells an index into the lists from a single packed modifier. An index
        // beyond the lists leaves the piece without modifiers.
        if (const uint16_t prm = pcd.u16(); prm & 1) {
            if (const size_t list = prm >> 1; list < lists.size()) piece.modifiers = lists[list];
        } else if (const auto single = SingleModifier(prm)) {
            piece.modifiers = m_singleModifiers.emplace_back(*single);
        }
        readPieceText(piece, wordDocument, m_text);
        // The range may have become empty when it was cut. Without empty pieces the ends strictly
        // ascend, which pieceAt relies on.
        if (!piece.range.isEmpty()) m_pieces.push_back(piece);
        // Pieces may share bytes, but not without limit.
        if (m_text.size() / 4 > wordDocument.getSize()) throw DamagedData("there is more text than file");
    }
}

const Piece& PieceTable::pieceAt(Cp cp) const {
    // The position must be less than the size of the text: the result is dereferenced without a
    // check for the end.
    return *std::ranges::partition_point(m_pieces, [&](const Piece& piece) { return piece.range.end <= cp; });
}

void WritePieceTable(Cp length, ByteWriter& out) {
    PlexBuilder plex;
    // The offset lacks fCompressed, which marks the characters as 16-bit, and the last zero means
    // no modifiers. The size written below is two positions and one entry, 4 + 4 + 8 = 16.
    plex.add(0).u16(0).u32(Fib::kTextStart).u16(0);
    plex.write(out.u8(clxtPcdt).u32(2 * sizeof(Cp) + kPcdSize), length);
}

}  // namespace kx::doc
