// The two containers of the table stream ([MS-DOC] 2.2.2, 2.2.4): a plex, which is a list of positions with
// an entry between each two, and a string table. Objects that were read refer to the bytes that they were
// read from.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/records/fib.h"

namespace kx::doc {

class Plex {
public:
    Plex() = default;
    Plex(ByteReader bytes, size_t entrySize);

    size_t count() const { return m_positions.empty() ? 0 : m_positions.size() - 1; }
    // `index` may be count(), for the end of the last entry.
    Cp position(size_t index) const { return m_positions[index]; }
    ByteReader entry(size_t index) const { return m_entries.partAt(index * m_entrySize, m_entrySize); }
    // The entry that begins at this position.
    std::optional<size_t> find(Cp position) const;
    // The text range of an entry whose positions are relative to a part of the text, limited to that part.
    // Empty beyond the last entry.
    CpRange rangeIn(CpRange part, size_t index) const;

private:
    std::vector<Cp> m_positions;
    ByteReader m_entries;
    size_t m_entrySize = 0;
};

class PlexBuilder {
public:
    // The caller writes the entry to the returned writer.
    ByteWriter& add(Cp position) {
        m_positions.u32(position);
        return m_entries;
    }
    size_t count() const { return m_positions.size() / sizeof(Cp); }
    // Writes nothing if there are no entries.
    void write(ByteWriter& out, Cp end) const;

private:
    ByteWriter m_positions;
    ByteWriter m_entries;
};

struct TableString {
    std::u16string text;
    ByteReader extra;
};
// An STTB of 16-bit characters. Throws DamagedData.
std::vector<TableString> ReadStringTable(ByteReader bytes);
void WriteStringTableHeader(ByteWriter& out, size_t count, size_t extraSize);

// Xst: a count, and that many characters.
std::u16string ReadXst(ByteReader& bytes);
ByteWriter& WriteXst(ByteWriter& out, std::u16string_view text);

}  // namespace kx::doc
