// The points at which the letters of a font hold their accents, vowel signs and points: the attachments of
// the OpenType table GPOS (lookup types 4 to 6).
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"

namespace kx {

class MarkAnchors {
public:
    // Takes the bytes of the table. What is damaged or unknown is left out.
    explicit MarkAnchors(std::vector<uint8_t> table);

    // In units of the font, with y upwards: the two points come together.
    struct Pair {
        VxPoint onLetter;
        VxPoint onMark;
    };
    // The letter may also be another mark that holds this one. Ligatures have an anchor for each of their
    // letters, of which this takes the first or the last.
    std::optional<Pair> find(uint32_t letter, uint32_t mark, bool onLastLetter) const;

private:
    struct Subtable {
        size_t start;
        bool isForLigatures;
    };

    size_t read16(size_t at) const;
    VxPoint pointAt(size_t anchor) const;
    std::optional<size_t> findCovered(size_t coverage, uint32_t glyph) const;

    std::vector<uint8_t> m_table;
    std::vector<Subtable> m_subtables;
};

}  // namespace kx
