/*
 * Translates positions in the old text into the new one, through kept stretches and changes that
 * must both be sorted by source, since they are searched by halving.
 */
#include "engine/office/doc/update/moved_text.h"

#include <algorithm>
#include <optional>

namespace kx::doc {

std::vector<MovedText::Kept>::const_iterator MovedText::keptFrom(Cp source) const {
    return std::ranges::partition_point(m_kept,
                                        [source](const Kept& kept) { return kept.source.end <= source; });
}

bool MovedText::isKept(Cp source) const {
    const auto kept = keptFrom(source);
    return kept != m_kept.end() && kept->source.start <= source;
}

Cp MovedText::find(Cp source) const {
    const auto kept = keptFrom(source);
    // With {10, 20} kept at 50, 12 becomes 52, and 7, which is gone, becomes 50.
    if (kept != m_kept.end()) return kept->target + std::max(source, kept->source.start) - kept->source.start;
    const Cp end =
        m_kept.empty() ? 0 : m_kept.back().target + m_kept.back().source.end - m_kept.back().source.start;
    return m_changes.empty() ? end : std::max(end, m_changes.back().target.end);
}

Cp MovedText::findStart(Cp source) const {
    if (source == 0) return 0;
    std::optional<Cp> start;
    for (auto change = std::ranges::partition_point(
             m_changes, [source](const Change& each) { return each.source.end < source; });
         change != m_changes.end() && change->source.start <= source; ++change) {
        const bool reachesInto = change->source.start < source && change->source.end > source;
        if (reachesInto) return isKept(source - 1) ? find(source - 1) + 1 : find(source);
        // New text that ends a story belongs before the boundary, so the start moves behind it.
        if (change->endsStory && (change->source.isEmpty() || change->source.start < source))
            start = change->target.end;
    }
    // Measured from the character before: if 9 stays at 9 and 10 moves to 15, the start is 10 and
    // takes in the inserted text.
    return start ? *start : find(source - 1) + 1;
}

}  // namespace kx::doc
