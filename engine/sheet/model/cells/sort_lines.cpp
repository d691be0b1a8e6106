/*
 * Computes the order that sorting by several keys gives to the rows or columns of a range, leaving
 * the cells in place. sortLines copies the keys and sorts line indexes; compareSortLines reads two
 * lines straight from the sheet. Both rank through Compare, so that they agree.
 */
#include "engine/sheet/model/cells/sort_lines.h"

#include <numeric>

#include "engine/sheet/model/sheet.h"

namespace kx::sheet {

namespace {

const xlsOperand& KeyOf(const xlsSheet& sheet, const SortRequest& request, const SortKey& key, int32_t line) {
    return request.linesAreRows ? sheet.valueAt(line, request.range.firstCol + key.offset)
                                : sheet.valueAt(request.range.firstRow + key.offset, line);
}

int Compare(const xlsOperand& a, const xlsOperand& b, const SortKey& key) {
    const int order = a.compareValues(b, true, true);
    // The order is reversed just between two filled cells. Reversing it for an empty one too would
    // bring the empty cells to the front of a descending sort.
    return key.descending && !a.isEmpty() && !b.isEmpty() ? -order : order;
}

}  // namespace

int compareSortLines(const xlsSheet& sheet, const SortRequest& request, int32_t a, int32_t b) {
    for (const SortKey& key : request.sortKeys) {
        if (const int order = Compare(KeyOf(sheet, request, key, a), KeyOf(sheet, request, key, b), key))
            return order;
    }
    return 0;
}

std::vector<int32_t> sortLines(const xlsSheet& sheet, const SortRequest& request) {
    const xlsCellRange& range = request.range;
    const int32_t first = request.linesAreRows ? range.firstRow : range.firstCol;
    std::vector<int32_t> lines(request.linesAreRows ? range.getRowCount() : range.getColCount());
    std::iota(lines.begin(), lines.end(), first);

    // The keys are copied side by side, which is faster than reading them from their rows for each
    // comparison.
    const size_t keyCount = request.sortKeys.size();
    std::vector<xlsOperand> values;
    values.reserve(lines.size() * keyCount);
    for (int32_t line : lines) {
        for (const SortKey& key : request.sortKeys) values.push_back(KeyOf(sheet, request, key, line));
    }
    std::ranges::stable_sort(lines, [&](int32_t a, int32_t b) {
        for (size_t i = 0; i < keyCount; ++i) {
            const int order = Compare(values[(a - first) * keyCount + i], values[(b - first) * keyCount + i],
                                      request.sortKeys[i]);
            if (order != 0) return order < 0;
        }
        return false;
    });
    return lines;
}

}  // namespace kx::sheet
