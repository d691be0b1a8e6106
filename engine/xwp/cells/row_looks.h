// The looks that the style of a table gives to its first row, to its last one and, in turns,
// to the rows between. They depend on the place of a row, so they change with the rows above and below it.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "engine/xwp/cells/table_grid.h"
#include "engine/xwp/drawing/fill.h"
#include "engine/xwp/table/table_style.h"

namespace kx {

class RowLooks {
public:
    RowLooks() = default;
    RowLooks(const CWpDocument& document, const CTable& table, const std::vector<GridCell>& cells);

    void addCopy(const CTableCell& cell, const CTableCell& model);
    // Gives each cell the look of its present row, except for formats of its own.
    void restore(CWpDocument& document, const std::vector<GridCell>& cells) const;

private:
    enum RowKind : uint8_t { oddRow, evenRow, header, total, kKinds };
    struct Look {
        CFillAttr fill;
        uint32_t textColor = 0;
        bool isBold = false;

        bool operator==(const Look& other) const;
    };

    static Look LookOf(const CWpDocument& document, const CTableCell& cell);
    static Look LookIn(const CTableStyle& preset, RowKind kind);
    std::map<int32_t, RowKind> findKinds(
        const std::vector<GridCell>& cells) const;  // by the tops of the rows

    StyledRows m_styled;
    std::array<std::optional<Look>, kKinds> m_looks;
    std::unordered_map<const CTableCell*, RowKind> m_kinds;
};

}  // namespace kx
