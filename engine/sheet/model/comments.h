// The comments on the cells of a sheet, in one form for workbooks of both formats.
#pragma once

#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/text/ref_string.h"
#include "engine/sheet/layout/anchor.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

// A piece of a comment in one font. Members that the file does not define are empty or unset.
struct CellCommentRun {
    RefString text;
    RefString fontName;
    std::optional<double> size;    // points
    std::optional<int32_t> color;  // as the "indexed" attribute has it
    std::optional<int32_t> family;
    std::optional<int32_t> charset;
    bool bold = false;

    friend bool operator==(const CellCommentRun&, const CellCommentRun&) = default;
};

struct CellCommentRecord {
    CellPosition cell;
    RefString author;
    std::vector<CellCommentRun> runs;
    bool alwaysShown = false;
    std::optional<uint32_t> boxColor;  // 0x00BBGGRR; that of the system's tooltips unless given
    int32_t objectId = 0;              // of its box among the drawings of an XLS sheet; 0 for none
    VxRect box;                        // where its cell was last drawn
    // The position in the file, relative to the cell so that it moves with that.
    std::optional<xlsClientAnchor> boxFromCell;

    RefString text() const;
    void placeBox(xlsClientAnchor anchor);
    // The position to save. The default is beside its cell, within the grid of XLS files.
    xlsClientAnchor boxAnchor() const;
};

class CellCommentList {
public:
    // The author of new comments.
    static constexpr const char* kDefaultAuthor = "Zephalind Corporation";

    // In the order of the file; new ones at the end.
    std::vector<CellCommentRecord> comments;

    // The first in the range.
    CellCommentRecord* find(const xlsCellRange& range);
    const CellCommentRecord* find(const xlsCellRange& range) const {
        return const_cast<CellCommentList*>(this)->find(range);
    }
    RefString textAt(CellPosition cell) const;
    // The cell of the next or previous comment, wrapping at the ends of the list. From a cell without a
    // comment, the first or the last.
    std::optional<CellPosition> nextCell(CellPosition cell) const;
    std::optional<CellPosition> previousCell(CellPosition cell) const;
    // All different authors, in the order of their first comments.
    std::vector<RefString> authors() const;

    // Both return whether anything changed.
    bool addOrReplace(CellPosition cell, const RefString& text);
    bool remove(CellPosition cell);
};

}  // namespace kx::sheet
