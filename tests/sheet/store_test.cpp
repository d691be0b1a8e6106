// The stores of a sheet, each against a plain model of itself under random changes.
#include <random>

#include "engine/sheet/layout/region.h"
#include "tests/formula/book.h"

namespace kx::sheet {
namespace {

static_assert(sizeof(xlsCell) <= 40);

struct Dice {
    // The fixed seed gives the same sequence in each run, so the step printed by a failing check
    // can be reached again.
    std::mt19937 engine{7};
    // Gives 0 to limit - 1. The limit must be above zero, or the remainder divides by zero.
    int32_t below(int32_t limit) { return static_cast<int32_t>(engine() % limit); }
    xlsCellRange range(int32_t rows, int32_t columns) {
        // Values in braces are drawn from left to right, so the order of the draws is fixed. The
        // corners can come out reversed until normalize puts them in order.
        xlsCellRange range{below(rows), below(columns), below(rows), below(columns)};
        range.normalize();
        return range;
    }
};

TEST(SheetStores, CellsAgreeWithAMap) {
    using Map = std::map<CellPosition, double>;
    Dice dice;
    CellStore store;
    Map map;
    for (int step = 0; step < 3000; ++step) {
        const xlsCellRange range = dice.range(12, 12);
        const auto within = [](xlsCellRange area) {
            // The area is captured by value because the returned predicate outlives the parameter.
            return [area](const auto& entry) { return area.contains(entry.first); };
        };
        if (step % 20 == 0) {
            store.removeCells(range);
            std::erase_if(map, within(range));
        } else if (step % 10 == 0) {
            const int32_t down = dice.below(7) - 3, right = dice.below(7) - 3;
            store.moveCells(range, down, right);
            // The target may overlap the source, so values are read from a copy. Both areas are
            // emptied first, because blank cells of the source overwrite the target too.
            const Map old = map;
            xlsCellRange target = range;
            target.offset(down, right);
            std::erase_if(map, within(range));
            std::erase_if(map, within(target));
            for (auto [at, value] : old) {
                const CellPosition to{at.row + down, at.col + right};
                // A cell pushed off the sheet is lost: from row 1 with down = -3 it would land in
                // row -2.
                if (range.contains(at) && to.isValid()) map[to] = value;
            }
        } else {
            const CellPosition at{dice.below(12), dice.below(12)};
            xlsCell cell;
            // The step number is a value not used before, so a stale cell cannot pass for a fresh
            // one.
            cell.setValue(map[at] = step);
            store.getOrCreateCell(at.row, at.col) = cell;
        }
        Map walked, expected;
        for (xlsCellIterator cells(store, range); cells.next();) {
            walked[{cells.row(), cells.column()}] = cells.cell().value().getValue();
            // The addresses are compared, so the iterator must hand out the stored cell itself and
            // not a copy.
            ASSERT_EQ(store.getCell(cells.row(), cells.column()), &cells.cell());
        }
        std::ranges::copy_if(map, std::inserter(expected, expected.end()), within(range));
        ASSERT_TRUE(walked == expected) << step;
    }
}

TEST(SheetStores, RunsAgreeWithAnArray) {
    constexpr int32_t kLines = 60;
    Dice dice;
    xlsSegmentList runs = xlsSegmentList::forColumns();
    std::vector<RunFormat> lines(2 * kLines, runs.defaultFormat());
    for (int step = 0; step < 2000; ++step) {
        const int32_t first = dice.below(kLines), count = 1 + dice.below(kLines - first),
                      other = dice.below(kLines);
        const std::span part = std::span(lines).subspan(first, count);
        const std::vector<RunFormat> old = lines;
        switch (dice.below(5)) {
            case 0:
                // A size of 0 hides the lines but keeps their former size, so the model changes
                // size only for 100 and 200.
                runs.setSize(first, first + count - 1, other % 3 * 100);
                for (RunFormat& line : part)
                    line.size = other % 3 ? other % 3 * 100 : line.size, line.hidden = other % 3 == 0,
                    line.usesDefault = false;
                break;
            case 1:
                runs.setHidden(first, first + count - 1, other % 2);
                for (RunFormat& line : part) line.hidden = other % 2;
                break;
            case 2:
                runs.setXF(first, first + count - 1, other % 2);
                for (RunFormat& line : part) line.xf = other % 2;
                break;
            case 3:
                runs.copyRuns(first, count, runs, other, 5);
                for (int32_t i = 0; i < count; ++i) part[i] = old[other + i % 5];
                break;
            default:
                runs.moveRuns(other, first, count);
                // The source is reset before the target is filled. The other way round, an overlap
                // would wipe lines that had just arrived.
                std::ranges::fill(part, runs.defaultFormat());
                std::copy_n(old.begin() + first, count, lines.begin() + other);
        }
        int64_t offset = 0;
        size_t runCount = 1;
        for (int32_t i = 0; i < std::ssize(lines); offset += lines[i++].shownSize()) {
            ASSERT_TRUE(runs.seek(i) == lines[i] && runs.offsetOf(i) == offset) << step;
            // A hidden line takes up no pixels, so its offset belongs to a later line and indexAt
            // cannot return it.
            ASSERT_TRUE(lines[i].hidden || runs.indexAt(offset) == i) << step;
            runCount += i > 0 && lines[i] != lines[i - 1];
        }
        // Equal neighbours must be joined into one run. Each change between two lines begins a new
        // run, and the first one is counted from the start.
        ASSERT_EQ(runs.segments().size(), runCount);
    }
}

TEST(SheetStores, MergedBlocksAreFound) {
    Dice dice;
    MergedRanges merged;
    std::vector<xlsCellRange> blocks;
    for (int attempt = 0; attempt < 300; ++attempt) {
        xlsCellRange block = dice.range(50, 3);
        block.offset(dice.below(200), dice.below(20));
        const auto cuts = [&](const xlsCellRange& other) { return other.intersects(block); };
        ASSERT_EQ(std::ssize(merged.intersecting(block)), std::ranges::count_if(blocks, cuts));
        // Merged blocks must not overlap, so a block that cuts an earlier one is only used for the
        // query above and then dropped.
        if (std::ranges::none_of(blocks, cuts)) merged.add(blocks.emplace_back(block));
    }
    for (int32_t row = 0; row < 260; ++row) {
        for (int32_t col = 0; col < 24; ++col) {
            const auto block =
                std::ranges::find_if(blocks, [&](auto& range) { return range.contains(row, col); });
            const xlsCellRange* found = merged.find(row, col);
            // The scan goes past the furthest row, 249, and column, 21, that a block can reach, so
            // find must also return null outside them all.
            ASSERT_TRUE(block == blocks.end() ? !found : found && *found == *block);
        }
    }
}

TEST(SheetStores, RegionsAgreeWithABitmap) {
    constexpr int32_t kSide = 16;
    Dice dice;
    xlsRegion region;
    bool bits[kSide][kSide] = {};
    for (int step = 0; step < 1000; ++step) {
        const xlsCellRange area = dice.range(kSide, kSide);
        // A cell range includes its last row and column, while a rectangle ends before its right
        // and bottom edge, hence the + 1.
        const xlsRegion other({area.firstCol, area.firstRow, area.lastCol + 1, area.lastRow + 1});
        // An intersection leaves at most the drawn area, so it comes only at steps 49, 99 and so
        // on, and the region can grow in between.
        const int operation = step % 50 == 49 ? 3 : dice.below(3);
        operation == 0   ? region.unite(other)
        : operation == 1 ? region.subtract(other)
        : operation == 2 ? region.exclusiveOr(other)
                         : region.intersect(other);
        // Built in another order, the same area must have the same rectangles.
        xlsRegion pixels;
        for (int32_t y = 0; y < kSide; ++y) {
            for (int32_t x = 0; x < kSide; ++x) {
                const bool a = bits[y][x], b = area.contains(y, x);
                bits[y][x] = operation == 0   ? a || b
                             : operation == 1 ? a && !b
                             : operation == 2 ? a != b
                                              : a && b;
                // The region takes x before y, while the cell range above takes the row first.
                ASSERT_EQ(region.contains({x, y}), bits[y][x]) << step;
                if (bits[y][x]) pixels.unite(VxRect(x, y, x + 1, y + 1));
            }
        }
        ASSERT_TRUE(region == pixels) << step;
    }
}

}  // namespace
}  // namespace kx::sheet
