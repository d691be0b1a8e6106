// The looks that the style of a table gives to its first row, to its last one and, in turns,
// to the rows between. They depend on the place of a row, so they change with the rows above and below it,
// and cells from elsewhere get them.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/table/row_look.h"
#include "engine/xwp/table/table_style.h"

namespace kx {

class CWpDocument;

class RowLooks {
public:
    RowLooks() = default;
    RowLooks(CWpDocument& document, const CTable& table, const std::vector<GridCell>& cells);

    // Of a row of these cells, that of plain text without a style.
    RowLook lookOf(const CTableCell& cell) const;

    void addCopy(const CTableCell& cell, const CTableCell& model);
    // Gives each cell the look of its present row, except for formats of its own.
    void restore(CWpDocument& document, const std::vector<GridCell>& cells) const;

    // The same for copied cells, or cells with copied text, which come from rows with these looks. Returns
    // whether any has changed.
    struct Copy {
        RowLook look;
        bool isWhole;  // not only its text
    };
    bool adopt(CWpDocument& document, const std::vector<GridCell>& cells,
               const std::unordered_map<int32_t, Copy>& copies) const;  // by their ids

private:
    // The first cells of rows are a kind of their own where the style sets the first column apart.
    enum RowKind : uint8_t { oddRow, evenRow, header, total, firstCell, kKinds };

    static RowLook LookIn(const CTableStyle& preset, RowKind kind);
    RowKind kindOf(RowKind row, bool isFirst) const {
        return isFirst && m_hasFirstColumn && (row == oddRow || row == evenRow) ? firstCell : row;
    }
    std::map<int32_t, RowKind> findKinds(
        const std::vector<GridCell>& cells) const;  // by the tops of the rows

    RowLook m_plain;
    StyledRows m_styled;
    bool m_hasFirstColumn = false;
    std::array<std::optional<RowLook>, kKinds> m_looks;
    std::unordered_map<const CTableCell*, RowKind> m_kinds;
};

}  // namespace kx
