/*
 * Reads and writes lists of positions with fixed-size entries, and tables of counted 16-bit
 * strings. A plex stores all its positions before its entries, one position more than entries, so
 * the reader derives the count from the total size and the builder collects both parts separately
 * until the end position is known.
 */
#include "engine/office/doc/records/plex.h"

#include <algorithm>

namespace kx::doc {

namespace {
constexpr uint16_t kExtendedStrings = 0xFFFF;
}

Plex::Plex(ByteReader bytes, size_t entrySize) : m_entrySize(entrySize) {
    if (bytes.left() < sizeof(Cp)) return;
    // With entries of 8 bytes, 28 bytes give 24 / 12 + 1 = 3 positions, for 2 entries. A remainder
    // too small for another entry is ignored.
    m_positions.resize((bytes.left() - sizeof(Cp)) / (sizeof(Cp) + entrySize) + 1);
    for (Cp& position : m_positions) position = bytes.u32();
    m_entries = bytes.part(bytes.left());
}

std::optional<size_t> Plex::find(Cp position) const {
    // The last position only ends the last entry, so it is left out of the search. The binary
    // search needs ascending positions.
    const auto end = m_positions.begin() + static_cast<ptrdiff_t>(count());
    const auto found = std::lower_bound(m_positions.begin(), end, position);
    if (found == end || *found != position) return {};
    return found - m_positions.begin();
}

CpRange Plex::rangeIn(CpRange part, size_t index) const {
    if (index >= count()) return {};
    // Limiting the relative position before adding avoids overflow: in the part 100 to 150,
    // positions 20 and 80 give 120 to 150.
    const auto within = [&](Cp position) { return part.start + std::min(position, part.end - part.start); };
    return {within(m_positions[index]), within(m_positions[index + 1])};
}

void PlexBuilder::write(ByteWriter& out, Cp end) const {
    if (count() != 0) out.bytes(m_positions.data()).u32(end).bytes(m_entries.data());
}

std::vector<TableString> ReadStringTable(ByteReader bytes) {
    std::vector<TableString> strings;
    if (bytes.atEnd()) return strings;
    if (bytes.u16() != kExtendedStrings) throw DamagedData("a table of strings has 8-bit characters");
    // The braces in the loop below guarantee that the text is read before its extra bytes; as
    // function arguments the two reads would have no fixed order.
    const size_t count = bytes.u16(), extraSize = bytes.u16();
    while (strings.size() < count) strings.push_back({ReadXst(bytes), bytes.part(extraSize)});
    return strings;
}

void WriteStringTableHeader(ByteWriter& out, size_t count, size_t extraSize) {
    out.u16(kExtendedStrings).u16(count).u16(extraSize);
}

std::u16string ReadXst(ByteReader& bytes) {
    std::u16string text;
    // The part takes the whole string from `bytes`, which then stands behind it, ready for what
    // follows.
    for (ByteReader units = bytes.part(bytes.u16() * sizeof(char16_t)); !units.atEnd();) text += units.u16();
    return text;
}

ByteWriter& WriteXst(ByteWriter& out, std::u16string_view text) { return out.u16(text.size()).utf16(text); }

}  // namespace kx::doc
