/*
 * Works out the order in which the rows or columns of a range come out of a sort. It moves no
 * cells: the result lists their present line numbers in the new order.
 */
#include "engine/sheet/model/sort_lines.h"

#include <numeric>

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

int compareSortLines(const xlsSheet& sheet, const SortRequest& request, int32_t a, int32_t b) {
    for (const SortKey& key : request.keys) {
        auto valueOf = [&](int32_t line) -> const xlsOperand& {
            return request.linesAreRows ? sheet.valueAt(line, request.range.firstCol + key.offset)
                                        : sheet.valueAt(request.range.firstRow + key.offset, line);
        };
        const xlsOperand& first = valueOf(a);
        const xlsOperand& second = valueOf(b);
        int order = first.compareValues(second, true, true);
        // Descending order is reversed between two filled cells alone, so empty ones land at the
        // same end in both directions.
        if (order != 0) return key.descending && !first.isEmpty() && !second.isEmpty() ? -order : order;
    }
    return 0;
}

std::vector<int32_t> sortLines(const xlsSheet& sheet, const SortRequest& request) {
    const xlsCellRange& range = request.range;
    std::vector<int32_t> lines(request.linesAreRows ? range.getRowCount() : range.getColCount());
    std::iota(lines.begin(), lines.end(), request.linesAreRows ? range.firstRow : range.firstCol);
    // Lines that tie on every key keep their order in the sheet, which needs a stable sort.
    std::ranges::stable_sort(
        lines, [&](int32_t a, int32_t b) { return compareSortLines(sheet, request, a, b) < 0; });
    return lines;
}

}  // namespace kx::sheet
