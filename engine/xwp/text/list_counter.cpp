/*
 * Keeps one number for each level, which stays empty until the level has begun.
 */
#include "engine/xwp/text/list_counter.h"

#include "engine/common/numbers.h"
#include "engine/xwp/text/numbering.h"

namespace kx {

// The item's own number wins, then the last one plus 1, then the level's start. Items of the
// levels 0, 1, 1, 0, 1 get 1, 1, 2, 2, 1 if both levels start at 1 and the lower restarts. The
// level must be below 16.
int32_t ListCounter::count(const CNumberingDef& definition, size_t level, std::optional<int32_t> own) {
    std::optional<int32_t>& number = m_numbers[level];
    number = own ? *own : number ? WrapAdd(*number, 1) : definition.getStart(static_cast<int32_t>(level));
    for (size_t above = 0; above < level; ++above)  // it begins these, too
        m_numbers[above] = m_numbers[above].value_or(definition.getStart(static_cast<int32_t>(above)));
    for (size_t below = level + 1; below < m_numbers.size(); ++below)
        if (definition.restartsAfter(static_cast<int32_t>(below), static_cast<int32_t>(level)))
            m_numbers[below].reset();
    return *number;
}

ListNumbers ListCounter::numbers(const CNumberingDef& definition) const {
    ListNumbers numbers;
    for (size_t level = 0; level < numbers.size(); ++level)
        numbers[level] = m_numbers[level].value_or(definition.getStart(static_cast<int32_t>(level)));
    return numbers;
}

}  // namespace kx
