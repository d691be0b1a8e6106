// The number formats of a workbook under the ids that a saved file gives them. The built-in ones keep theirs,
// which every program knows; the others follow from 164 on, in the order in which they are asked for.
#pragma once

#include <map>
#include <set>

#include "engine/sheet/style/style_pools.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class SavedNumberFormats {
public:
    // `taken` are ids that the file spells out already, for the workbook's formats of the same index.
    explicit SavedNumberFormats(const StylePools& pools, std::set<int32_t> taken = {})
        : m_pools(pools), m_taken(std::move(taken)) {}

    int32_t idOf(int32_t index);
    // Of those whose code the file must spell out, by id.
    const std::map<int32_t, xlsStringBuffer>& codes() const { return m_codes; }

private:
    const StylePools& m_pools;
    std::set<int32_t> m_taken;
    std::map<int32_t, int32_t> m_ids;
    int32_t m_nextId = StylePools::kFirstUserFormat;
    std::map<int32_t, xlsStringBuffer> m_codes;
};

}  // namespace kx::sheet
