// The lists that filling cycles through: the names of the days and of the months, short and full.
#pragma once

#include <optional>
#include <span>

#include "engine/common/text/ref_string.h"

namespace kx::sheet {

class ListSeries {
public:
    // If the texts are consecutive entries of one list, ignoring case: the series that continues after the
    // last one, or with `backwards` before it.
    static std::optional<ListSeries> findListRun(std::span<const RefString> texts, bool backwards = false);

    // The next text of the series, in the letter case of the last one.
    RefString next();

private:
    enum class Case : uint8_t { asListed, upper, lower };

    ListSeries(size_t list, int32_t index, int32_t step, Case letters)
        : m_list(list), m_index(index), m_step(step), m_case(letters) {}

    size_t m_list;
    int32_t m_index;
    int32_t m_step;
    Case m_case;
};

}  // namespace kx::sheet
