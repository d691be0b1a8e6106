// The lists of a document ([MS-DOC] 2.9.200, 2.9.201): definitions with one or nine levels, and their
// overrides, to which paragraphs refer.
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/office/doc/records/paragraph_props.h"
#include "engine/xwp/text/number_format.h"

namespace kx::doc {

// Convert from and to an MSONFC. Formats that the model does not have become decimal.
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
    std::u16string text;  // the characters 0 to 8 are placeholders for the numbers of those levels
    uint8_t jc = 0;       // of the label at its place: left, centred or right
    bool fLegal = false;  // shows the numbers of all levels as decimal ones
    // With fNoRestart it only begins again after an item of the levels before ilvlRestartLim.
    bool fNoRestart = false;
    uint8_t ilvlRestartLim = 0;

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
    size_t definition = SIZE_MAX;  // its index; beyond the last one if it is unknown
    std::array<std::optional<int32_t>, ListLevel::kCount> starts;
    std::vector<std::optional<ListLevel>> levels;  // may be shorter
};

struct ListTables {
    std::vector<ListDefinition> definitions;
    std::vector<ListOverride> overrides;
    size_t sizeInFile = 0;  // of PlfLst and its levels

    // Of PlfLst without the levels. In a file it may be given with them.
    size_t sizeOfPlfLst() const;

    // The levels are stored after PlfLst, so `plfLst` must extend to the end of the stream. Throws
    // DamagedData.
    static ListTables read(ByteReader plfLst, ByteReader plfLfo);
    void writeLstf(ByteWriter& out) const;
    void writeLfo(ByteWriter& out) const;

    // Both return null for a paragraph that is not in a list, or in an unknown one.
    const ListOverride* findOverride(uint16_t ilfo) const;
    const ListLevel* findLevel(uint16_t ilfo, size_t ilvl) const;
    // Whether any level shows one. Those that show none are counted for the others.
    bool hasLabels(uint16_t ilfo) const;
    // The paragraph's own level, or 0 for a list with only one level.
    size_t levelOf(const Pap& pap) const { return findLevel(pap.ilfo, pap.ilvl) ? pap.ilvl : 0; }

    // Applies paragraph modifiers. If they refer to a list, the properties of its level are applied first.
    void applyListLevelPapx(Pap& pap, Grpprl grpprl) const;
};

}  // namespace kx::doc
