#include "engine/pdf4/text/table_rows.h"

#include <algorithm>
#include <span>

#include "engine/common/task/task.h"
#include "engine/pdf4/text/paragraphs.h"

namespace kx::pdf {

namespace {

using Row = std::span<PdfTextLine* const>;

constexpr int32_t kSlack = 10;
constexpr int32_t kMostLines = 8;  // in a cell; more are a column of text

// The words between two wide gaps. Narrow columns may share one.
std::vector<Box> CellsOf(const PdfTextLine& line) {
    std::vector<Box> cells;
    for (const PdfTextWord& word : line.words) {
        if (cells.empty() || word.extent.x0 - cells.back().x1 > line.size)
            cells.push_back(word.extent);
        else
            cells.back().unite(word.extent);
    }
    return cells;
}

bool IsHigher(const PdfTextLine& line, const PdfTextLine& other) {
    return line.baseline < other.baseline - other.size / 2;
}

// The next line of the same cell. In the first column that may be another row, if this one has other cells.
bool GoesOnBelow(const PdfTextLine& next, const PdfTextLine& last, const PdfTextLine& first) {
    const int32_t step = next.baseline - last.baseline;
    const bool isInFirstColumn = next.extent.x0 <= first.extent.x0 + kSlack;
    return step > last.size / 2 && 2 * step <= 3 * last.size && next.extent.x0 >= last.extent.x0 - kSlack &&
           next.extent.x0 <= last.extent.x1 &&
           (!isInFirstColumn || (CellsOf(last).size() == 1 && CellsOf(next).size() == 1));
}

// The first line of the next cell. Cells stand at the top, in the middle or at the bottom of their row. What has
// another size is rather a large initial.
bool StandsBeside(const PdfTextLine& next, const PdfTextLine& last, const Box& row) {
    return next.extent.x0 >= last.extent.x1 - kSlack && next.baseline <= row.y1 &&
           next.extent.y0 >= row.y0 - 3 * next.size && 4 * std::abs(next.size - last.size) <= last.size;
}

// The lines that may be the row which begins with the first of these.
Row TakeRow(Row lines) {
    Box row = lines.front()->extent;
    size_t count = 1;
    for (; count < lines.size(); ++count) {
        const PdfTextLine &next = *lines[count], &last = *lines[count - 1];
        if (!StandsBeside(next, last, row) && !GoesOnBelow(next, last, *lines.front())) break;
        row.unite(next.extent);
    }
    return lines.first(count);
}

// Whether a cell has only one line while another one has more. Where all have as many, each is read by itself,
// such as the addresses on a sheet of labels.
bool HasCellOfOneLine(Row row) {
    return std::ranges::any_of(row, [&](const PdfTextLine* line) {
        return std::ranges::any_of(CellsOf(*line), [&](const Box& cell) {
            return std::ranges::none_of(row, [&](const PdfTextLine* other) {
                return other != line && other->extent.overlapsAcross(cell);
            });
        });
    });
}

// Whether it begins or ends where a word of the row does.
bool IsAligned(const Box& cell, Row row) {
    const auto isNear = [](int32_t a, int32_t b) { return std::abs(a - b) <= kSlack; };
    return std::ranges::any_of(row, [&](const PdfTextLine* line) {
        return std::ranges::any_of(line->words, [&](const PdfTextWord& word) {
            return isNear(word.extent.x0, cell.x0) || isNear(word.extent.x1, cell.x1);
        });
    });
}

// Whether the lines that stand beside others are in the columns of the neighbouring row.
bool IsInColumnsOf(Row neighbour, Row row) {
    for (size_t i = 1; i < row.size(); ++i)
        if (row[i]->extent.x0 >= row[i - 1]->extent.x1 - kSlack && !IsAligned(row[i]->extent, neighbour))
            return false;
    return true;
}

// The same for the cells of a single line, which may also be text.
bool IsLineInColumnsOf(Row neighbour, Row row) {
    if (row.size() != 1) return false;
    const std::vector<Box> cells = CellsOf(*row.front());
    return cells.size() > 1 && std::ranges::all_of(cells.begin() + 1, cells.end(),
                                                   [&](const Box& cell) { return IsAligned(cell, neighbour); });
}

bool GoesBackUp(Row row) {
    return std::ranges::adjacent_find(row, [](const PdfTextLine* line, const PdfTextLine* next) {
               return IsHigher(*next, *line);
           }) != row.end();
}

bool IsOfCells(Row row) {
    const auto [highest, lowest] = std::ranges::minmax(row, {}, &PdfTextLine::baseline);
    return GoesBackUp(row) && lowest->baseline - highest->baseline <= kMostLines * row.front()->size &&
           HasCellOfOneLine(row);
}

void Chain(Row row) {
    for (PdfTextLine* line : row) Unchain(*line);
    for (size_t i = 1; i < row.size(); ++i) {
        row[i]->before = row[i - 1];
        row[i - 1]->after = row[i];
    }
}

}  // namespace

void ChainRowsOfCells(std::list<PdfTextLine>& lines) {
    std::vector<PdfTextLine*> level;
    for (PdfTextLine& line : lines)
        if (!line.isInTable && !line.isVertical && line.direction == 0) level.push_back(&line);
    std::vector<Row> rows;
    for (Row rest(level); !rest.empty(); rest = rest.subspan(rows.back().size())) rows.push_back(TakeRow(rest));
    YieldToNextTask();
    std::vector<bool> isInTable(rows.size());
    for (size_t i = 0; i < rows.size(); ++i) {
        const bool hasNeighbour = (i > 0 && IsInColumnsOf(rows[i - 1], rows[i])) ||
                                  (i + 1 < rows.size() && IsInColumnsOf(rows[i + 1], rows[i]));
        isInTable[i] = hasNeighbour && IsOfCells(rows[i]);
    }
    for (size_t i = 1; i < rows.size(); ++i)
        if (isInTable[i - 1] && IsLineInColumnsOf(rows[i - 1], rows[i])) isInTable[i] = true;
    for (size_t i = rows.size(); i-- > 1;)
        if (isInTable[i] && IsLineInColumnsOf(rows[i], rows[i - 1])) isInTable[i - 1] = true;
    for (size_t i = 0; i < rows.size(); ++i)
        if (isInTable[i]) Chain(rows[i]);
}

bool IsRowOfCells(const PdfTextBlock& block) {
    return block.kind == PdfTextBlock::Kind::text && GoesBackUp(block.lines);
}

}  // namespace kx::pdf
