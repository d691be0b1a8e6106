/*
 * Tests whether an item's numbers come out when a file's reader counts them, using a copy of the
 * counter, so that a refused item changes nothing.
 */
#include "engine/office/word/new_list.h"

#include <algorithm>

namespace kx::word {

NewList::NewList(const CNumberingDef& definition) : m_definition(definition) {
    for (size_t level = definition.levels.size(); level < kLevels; ++level) {
        const auto index = static_cast<int32_t>(level);
        CNumberingLevel& added = m_definition.levels.emplace_back(*definition.getLevel(index));
        // Levels added here show no numbers of those above and have no pattern of their own.
        added.leftIndent = definition.getIndentOfLevel(index);
        added.includePrevious = false;
        added.pattern.reset();
        added.start = definition.getStart(index);
    }
}

bool NewList::add(size_t level, const ListNumbers& numbers) {
    // Readers differ in what comes next on a level that only the items below it have begun.
    if (m_counter.hasBegun(level) && !m_used[level]) return false;
    ListCounter next = m_counter;
    next.count(m_definition, level);
    const ListNumbers counted = next.numbers(m_definition);
    const auto canBegin = [&](size_t shown) { return !m_used[shown] && !m_counter.hasBegun(shown); };
    const std::u16string pattern = m_definition.getPattern(static_cast<int32_t>(level));
    // Pattern characters below 9 are level numbers, the others plain text. If 1 is counted but 4
    // is wanted, a level that has not begun can still start at 4; otherwise the item is refused.
    for (const size_t shown : pattern)
        if (shown < kLevels && counted[shown] != numbers[shown] && !canBegin(shown)) return false;
    // The starts must be set before the real count, which uses this definition.
    for (size_t begun = 0; begun <= level; ++begun)
        if (canBegin(begun)) m_definition.levels[begun].start = numbers[begun];
    m_counter.count(m_definition, level);
    m_used.set(level);
    return true;
}

}  // namespace kx::word
