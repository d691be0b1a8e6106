/*
 * Turns the text of a page selection into page numbers, in the order in which they were typed and
 * with duplicates kept, and hands them out one at a time. The place in the list is shared state,
 * so a caller sets it to 0 before it takes the first page.
 */
#include "engine/viewer/output/page_list.h"

#include <algorithm>
#include <optional>

#include "engine/api/state/status.h"
#include "engine/common/text/characters.h"

namespace kx {

namespace {

// The cap keeps the next step in range: 100'000'000 * 10 + 9 still fits into 32 bits.
constexpr int32_t kBeyondAll = 100'000'000;

// Parses the digits up to the next comma or dash. Everything after another character is ignored.
std::optional<int32_t> TakeNumber(std::string_view& text) {
    std::optional<int32_t> number;
    bool isSpoilt = false;
    for (; !text.empty() && text[0] != ',' && text[0] != '-'; text.remove_prefix(1)) {
        isSpoilt = isSpoilt || !IsAsciiDigit(text[0]);
        if (!isSpoilt) number = std::min(number.value_or(0) * 10 + (text[0] - '0'), kBeyondAll);
    }
    return number;
}

}  // namespace

std::vector<int32_t> ParsePageList(std::string_view text, int32_t pageCount) {
    std::vector<int32_t> pages;
    std::optional<int32_t> start;  // of a range that has no end yet
    while (true) {
        const std::optional<int32_t> number = TakeNumber(text);
        const bool isStart = !text.empty() && text[0] == '-';
        if (isStart) {
            // The first start counts: "3-5-7" gives 3 to 7, and "-5" gives page 5 alone.
            if (!start && number > 0) start = number;
        } else if (number) {
            const int32_t first = std::max(start.value_or(*number), 1);
            for (int32_t page = first; page <= std::min(*number, pageCount); ++page) pages.push_back(page);
            start.reset();
        }
        if (text.empty()) return pages;
        text.remove_prefix(1);
    }
}

int32_t NextListPage(std::span<const int32_t> pages) {
    size_t& place = Status().print.listPlace;
    return place < pages.size() ? pages[place++] : 0;
}

}  // namespace kx
