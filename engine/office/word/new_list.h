// A list that is written to a file. The file says how its levels are counted, and its readers make the
// labels: so each item asks whether they will count the numbers that it has, or else begins another list.
#pragma once

#include <bitset>

#include "engine/xwp/text/list_counter.h"
#include "engine/xwp/text/numbering.h"

namespace kx::word {

class NewList {
public:
    static constexpr size_t kLevels = 9;

    // The list has all levels of a file, those below the last one of the definition too.
    explicit NewList(const CNumberingDef& definition);

    // Whether an item with these numbers can be the next one. If so, it is counted. Levels without an item
    // begin with what it needs.
    bool add(size_t level, const ListNumbers& numbers);
    bool isUsed(size_t level) const { return m_used[level]; }
    const CNumberingDef& definition() const { return m_definition; }

private:
    CNumberingDef m_definition;
    ListCounter m_counter;
    std::bitset<kLevels> m_used;
};

}  // namespace kx::word
