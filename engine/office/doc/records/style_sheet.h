// The styles of a document ([MS-DOC] 2.9.271), each with all that it inherits. They refer to the bytes that
// they were read from.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/office/doc/records/character_props.h"
#include "engine/office/doc/records/lists.h"

namespace kx::doc {

struct StyleEntry {
    enum Kind : uint8_t { none, paragraph, character, table, list };
    static constexpr uint16_t istdNil = 0xFFF;

    Kind kind = none;  // of an empty slot
    std::u16string name;
    uint16_t istdBase = istdNil;
    uint16_t istdNext = 0;
    Grpprl papx;
    Grpprl chpx;
    Pap pap;
    Chp chp;
};

class StyleSheet {
public:
    StyleSheet() = default;
    // A damaged style keeps what is whole of it. Throws DamagedData when the head is.
    StyleSheet(ByteReader bytes, const ListTables& lists);

    const std::vector<StyleEntry>& entries() const { return m_entries; }
    // The defaults for an index that names no style.
    const StyleEntry& get(size_t istd) const {
        return istd < m_entries.size() ? m_entries[istd] : m_defaults;
    }

    // Applies character modifiers, with the character style that they may name.
    void applyCharacterModifiers(Chp& chp, Grpprl grpprl) const;

private:
    std::vector<const StyleEntry*> chainOf(size_t istd) const;

    std::vector<StyleEntry> m_entries;
    StyleEntry m_defaults;
};

// A style of a file that is written. The formats are all that tells it from the defaults.
struct WriterStyle {
    std::u16string name;
    StyleEntry::Kind kind = StyleEntry::paragraph;
    PropertyBuffer papx;
    PropertyBuffer chpx;
};

// The places of styles in the sheet that is written. "Normal" is the first.
class WrittenStyles {
public:
    static constexpr std::u16string_view kNormal = u"Normal";

    // Answers its istd; 0 for "Normal", and when there is no room.
    uint16_t add(WriterStyle style);
    // Unless it was added, "Normal" has the defaults of the format and the first font.
    void writeStyleSheet(ByteWriter& out) const;

private:
    std::map<uint16_t, WriterStyle> m_styles;
};

}  // namespace kx::doc
