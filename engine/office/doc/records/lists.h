// The lists of a document ([MS-DOC] 2.9.200, 2.9.201): definitions of one or nine levels, and the overrides
// of them that paragraphs name.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/records/paragraph_props.h"
#include "engine/xwp/text/number_format.h"

namespace kx::doc {

// From an MSONFC and back. What the model lacks is decimal.
NumberFormat NumberFormatOf(int32_t nfc);
uint8_t NfcOf(NumberFormat format);

struct ListLevel {
    static constexpr size_t kCount = 9;
    enum Follower : uint8_t { tab, space, nothing };

    int32_t iStartAt = 1;
    uint8_t nfc = 0;
    uint8_t ixchFollow = tab;
    std::vector<uint8_t> grpprlPapx;
    std::vector<uint8_t> grpprlChpx;
    std::u16string text;  // the characters 0 to 8 stand for the numbers of those levels

    friend bool operator==(const ListLevel&, const ListLevel&) = default;
};

// Throws DamagedData.
ListLevel readListLevel(ByteReader& bytes);
void writeListLevel(const ListLevel& level, ByteWriter& out);

struct ListDefinition {
    uint32_t lsid = 0;
    std::vector<ListLevel> levels;
};

struct ListOverride {
    size_t definition = SIZE_MAX;  // its index; beyond the last for an override that names none
    std::array<std::optional<int32_t>, ListLevel::kCount> starts;
    std::vector<std::optional<ListLevel>> levels;  // may be shorter
};

struct ListTables {
    std::vector<ListDefinition> definitions;
    std::vector<ListOverride> overrides;
    size_t sizeInFile = 0;  // of PlfLst and its levels

    // The levels lie behind PlfLst, so `plfLst` goes on to the end of the stream. Throws DamagedData.
    static ListTables read(ByteReader plfLst, ByteReader plfLfo);
    // Answers the size of PlfLst, without the levels that follow it.
    size_t writeLstf(ByteWriter& out) const;
    void writeLfo(ByteWriter& out) const;

    // Both are null for a paragraph of no list, or of an unknown one.
    const ListOverride* findOverride(uint16_t ilfo) const;
    const ListLevel* findLevel(uint16_t ilfo, size_t ilvl) const;
    // The paragraph's own, but for a list that has only one.
    size_t levelOf(const Pap& pap) const { return findLevel(pap.ilfo, pap.ilvl) ? pap.ilvl : 0; }

    // Applies paragraph modifiers. Where they name a list, its level goes first, and they override that.
    void applyListLevelPapx(Pap& pap, Grpprl grpprl) const;
};

}  // namespace kx::doc
