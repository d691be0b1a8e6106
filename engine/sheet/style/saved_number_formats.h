// Assigns ids to the number formats of a workbook that is saved. Built-in formats keep their standard ids;
// all others get ids from 164 on, in the order of the requests.
#pragma once

#include <map>

#include "engine/sheet/style/style_pools.h"
#include "engine/sheet/text/string_buffer.h"

namespace kx::sheet {

class SavedNumberFormats {
public:
    using Codes = std::map<int32_t, xlsStringBuffer>;  // by id

    // `spelledOut` has the file already. From 164 on, the workbook's formats have the same indexes.
    explicit SavedNumberFormats(const StylePools& pools, Codes spelledOut = {})
        : m_pools(pools), m_spelledOut(std::move(spelledOut)) {}

    int32_t idOf(int32_t index);
    // The codes of the number formats that the file must define, because they are not built in.
    const Codes& codes() const { return m_codes; }

private:
    const StylePools& m_pools;
    const Codes m_spelledOut;
    std::map<int32_t, int32_t> m_ids;
    int32_t m_nextId = StylePools::kFirstUserFormat;
    Codes m_codes;
};

}  // namespace kx::sheet
