// The borders of a table's cells as the editor shows them. Where two cells of the same size meet, the border
// of the lower one or the one on the right is drawn, if it has one there. Files have both, and other programs
// may show either.
#pragma once

#include <array>
#include <map>

#include "engine/xwp/table/borders.h"

namespace kx {
class CTable;
class CTableCell;
}  // namespace kx

namespace kx::ppt {

class SeenBorders {
public:
    explicit SeenBorders(const CTable& table);

    CCellBorders of(const CTableCell& cell) const;

private:
    using Edge = std::array<int32_t, 3>;  // its place, and where it begins and ends

    std::map<Edge, CBorderLine> m_tops, m_lefts;
};

}  // namespace kx::ppt
