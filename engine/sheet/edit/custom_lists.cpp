/*
 * Recognises texts that run along one of four lists of day and month names, and continues the run.
 * findListRun tries the lists in order with each entry as the start, and hands the position of the
 * last match, the direction and the letter case to a ListSeries. Each call of next moves that
 * position one step on.
 */
#include "engine/sheet/edit/custom_lists.h"

#include <algorithm>

#include "engine/sheet/text/locale.h"

namespace kx::sheet {

namespace {

struct List {
    std::u16string_view (*nameOf)(int);
    int32_t first;
    int32_t count;

    // Round the list, in either direction.
    std::u16string_view item(int64_t index) const {
        // Adding count before the second modulo keeps a negative index in the list: for the days,
        // -1 gives (-1 + 7) % 7 = 6, the last one.
        return nameOf(first + static_cast<int32_t>((index % count + count) % count));
    }
};

constexpr List kLists[] = {{xlsLocale::dayShortName, 0, 7},
                           {xlsLocale::dayName, 0, 7},
                           {xlsLocale::monthShortName, 1, 12},
                           {xlsLocale::monthName, 1, 12}};

bool IsCapital(char16_t unit) { return unit >= 'A' && unit <= 'Z'; }

}  // namespace

std::optional<ListSeries> ListSeries::findListRun(std::span<const RefString> texts, bool backwards) {
    if (texts.empty()) return {};
    const int32_t step = backwards ? -1 : 1;
    const RefString& last = texts.back();
    // The first two letters of the last text decide: "mon" is lower, "MON" upper, "Mon" as listed.
    const Case letters = !IsCapital(last.at(0))  ? Case::lower
                         : IsCapital(last.at(1)) ? Case::upper
                                                 : Case::asListed;
    for (size_t list = 0; list < std::size(kLists); ++list) {
        for (int32_t start = 0; start < kLists[list].count; ++start) {
            // One step before the start, since isNext steps before it compares. After a full match
            // the index is that of the last text, where next() goes on.
            int32_t index = start - step;
            const auto isNext = [&](const RefString& text) {
                return equalsIgnoreCase(text.view(), kLists[list].item(index += step));
            };
            if (std::ranges::all_of(texts, isNext)) return ListSeries(list, index, step, letters);
        }
    }
    return {};
}

RefString ListSeries::next() {
    xlsStringBuffer text(kLists[m_list].item(m_index += m_step));
    if (m_case == Case::upper) toUpper(text);
    if (m_case == Case::lower) toLower(text);
    return RefString(text);
}

}  // namespace kx::sheet
