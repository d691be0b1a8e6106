#include "engine/image/font/mark_anchors.h"

#include <utility>

namespace kx {

namespace {

// The types of lookups.
enum : size_t { kMarkToBase = 4, kMarkToLigature = 5, kMarkToMark = 6, kExtension = 9 };
constexpr size_t kMostSubtables = 1000;  // fonts for all scripts have about a hundred

}  // namespace

MarkAnchors::MarkAnchors(std::vector<uint8_t> table) : m_table(std::move(table)) {
    const size_t lookups = read16(8);
    size_t seen = 0;
    for (size_t i = 0; i < read16(lookups) && seen < kMostSubtables; ++i) {
        const size_t lookup = lookups + read16(lookups + 2 + 2 * i);
        for (size_t k = 0; k < read16(lookup + 4) && seen < kMostSubtables; ++k, ++seen) {
            size_t start = lookup + read16(lookup + 6 + 2 * k), type = read16(lookup);
            if (type == kExtension) {
                type = read16(start + 2);
                start += read16(start + 4) << 16 | read16(start + 6);
            }
            if (type >= kMarkToBase && type <= kMarkToMark)
                m_subtables.push_back({start, type == kMarkToLigature});
        }
    }
}

// Beyond the end everything is 0, which means "none" throughout the table.
size_t MarkAnchors::read16(size_t at) const {
    const bool isInside = at < m_table.size() && m_table.size() - at >= 2;
    return isInside ? static_cast<size_t>(m_table[at] << 8 | m_table[at + 1]) : 0;
}

VxPoint MarkAnchors::pointAt(size_t anchor) const {
    return {static_cast<int16_t>(read16(anchor + 2)), static_cast<int16_t>(read16(anchor + 4))};
}

// The index of the glyph in a list of glyphs, or in one of ranges {first, last, index of the first}.
std::optional<size_t> MarkAnchors::findCovered(size_t coverage, uint32_t glyph) const {
    const bool hasRanges = read16(coverage) == 2;
    const size_t entrySize = hasRanges ? 6 : 2, entries = coverage + 4;
    size_t from = 0, to = read16(coverage + 2);
    while (from < to) {
        const size_t middle = (from + to) / 2, entry = entries + middle * entrySize;
        const size_t first = read16(entry), last = hasRanges ? read16(entry + 2) : first;
        if (glyph > last)
            from = middle + 1;
        else if (glyph < first)
            to = middle;
        else
            return hasRanges ? read16(entry + 4) + glyph - first : middle;
    }
    return std::nullopt;
}

std::optional<MarkAnchors::Pair> MarkAnchors::find(uint32_t letter, uint32_t mark, bool onLastLetter) const {
    for (const auto& [start, isForLigatures] : m_subtables) {
        const std::optional<size_t> markIndex = findCovered(start + read16(start + 2), mark);
        if (!markIndex) continue;
        const std::optional<size_t> letterIndex = findCovered(start + read16(start + 4), letter);
        if (!letterIndex) continue;

        // Each mark has a class, and each letter a row with an anchor for each class.
        const size_t classCount = read16(start + 6), marks = start + read16(start + 8),
                     markRecord = marks + 2 + 4 * *markIndex;
        size_t letters = start + read16(start + 10), row = *letterIndex;
        if (isForLigatures) {
            letters += read16(letters + 2 + 2 * row);
            const size_t letterCount = read16(letters);
            if (letterCount == 0) continue;
            row = onLastLetter ? letterCount - 1 : 0;
        }
        const size_t anchor = read16(letters + 2 + 2 * (row * classCount + read16(markRecord)));
        if (anchor != 0) return Pair{pointAt(letters + anchor), pointAt(marks + read16(markRecord + 2))};
    }
    return std::nullopt;
}

}  // namespace kx
