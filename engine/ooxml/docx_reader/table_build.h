// From a table that is read (table_reader.h) to the model's: frames for its cells, merged as the file says,
// with their borders, margins and shading.
#pragma once

#include <cstdint>
#include <memory>

namespace kx {
class CFrame;
class CLine;
}  // namespace kx

namespace kx::docx {

class DocxModel;
class DocxTable;
struct StoryContext;

struct BuiltTable {
    std::unique_ptr<CFrame> frame;  // null for a table without cells
    int64_t estimatedHeight = 0;
};

// Takes the texts of its cells. A floating table that would not fit on one page stands in the text instead,
// where it can be divided. Text in a cell that a merge covers goes behind that of the merged cell.
BuiltTable buildTable(DocxModel& model, const StoryContext& context, DocxTable& table);

// The line of its own that an inline table stands in.
std::unique_ptr<CLine> CreateTableLine(DocxModel& model, DocxTable& table, std::unique_ptr<CFrame> frame);

}  // namespace kx::docx
