// The styles of a document ([MS-DOC] 2.9.271), each with all inherited properties. They refer to the bytes
// that they were read from.
#pragma once

#include <map>
#include <optional>
#include <set>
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
    // If a style is damaged, the part before the damage is used. Throws DamagedData when the header of the
    // style sheet is damaged.
    StyleSheet(ByteReader bytes, const ListTables& lists);

    const std::vector<StyleEntry>& entries() const { return m_entries; }
    // Returns the defaults for an index without a style.
    const StyleEntry& get(size_t istd) const {
        return istd < m_entries.size() ? m_entries[istd] : m_defaults;
    }

    // Applies character modifiers, including the character style that they may refer to.
    void applyCharacterModifiers(Chp& chp, Grpprl grpprl) const;

private:
    std::vector<const StyleEntry*> chainOf(size_t istd) const;

    std::vector<StyleEntry> m_entries;
    StyleEntry m_defaults;
};

// A style to be written. The modifiers contain all differences from the defaults.
struct WriterStyle {
    std::u16string name;
    StyleEntry::Kind kind = StyleEntry::paragraph;
    PropertyBuffer papx;
    PropertyBuffer chpx;
    std::optional<uint16_t> istdNext = {};
};

// The style sheet that is being written. "Normal" is always the first style.
class WrittenStyles {
public:
    static constexpr std::u16string_view kNormal = u"Normal";

    // Adds the new styles to the styles of a file; `empty` are its slots without a style.
    void follow(size_t countInFile, const std::set<uint16_t>& empty);
    // Returns its istd; 0 for "Normal", and when there is no room.
    uint16_t add(WriterStyle style);
    // Paragraphs behind one of an added style get the other style. Without it they go on with the same.
    void setNext(uint16_t istd, uint16_t next) { m_styles.at(istd).istdNext = next; }
    bool isEmpty() const { return m_styles.empty(); }
    const WriterStyle* find(uint16_t istd) const;  // null for one that was not added
    // If "Normal" was not added, it has the defaults of the format and the first font.
    void writeStyleSheet(ByteWriter& out) const;
    // `inFile` is the style sheet that they are added to.
    void writeAfter(ByteReader inFile, ByteWriter& out) const;

private:
    size_t m_countInFile = 0;
    std::set<uint16_t> m_empty;
    std::map<uint16_t, WriterStyle> m_styles;
};

}  // namespace kx::doc
