// Children fill a grid line by line. The number in a line is chosen so that they are as large as possible.
#include <algorithm>
#include <tuple>

#include "engine/common/numbers.h"
#include "engine/ooxml/diagram/place.h"

namespace kx::dml {

namespace {

using Type = DiagramConstraintType;

// The cells have one common size. A line is a row, or a column if flowsInColumns is set, which
// swaps the roles of the two directions.
struct Grid {
    DiagramSize cell;
    DiagramSize gap;
    bool flowsInColumns = false;
    size_t count = 0;

    DiagramSize extent(size_t perLine) const {
        // Rounds up, so 7 children with 3 per line need 3 lines. perLine must not be 0.
        const size_t lines = (count + perLine - 1) / perLine;
        const auto columns = static_cast<double>(flowsInColumns ? lines : perLine);
        const auto rows = static_cast<double>(flowsInColumns ? perLine : lines);
        // There is no gap after the last cell: 3 columns of 20 with a gap of 5 are 3 * 25 - 5 = 70
        // wide.
        return {columns * (cell.width + gap.width) - gap.width,
                rows * (cell.height + gap.height) - gap.height};
    }
};

// Prefers the longer one of two equally good lengths.
size_t BestLineLength(const Grid& grid, const DiagramNode& node) {
    // This value can exceed the number of children; the caller limits it.
    if (node.alg.param("bkpt") == "fixed")
        return static_cast<size_t>(std::max(ToInt(node.alg.number("bkPtFixedVal", 2)), 1));
    size_t best = 1;
    double bestScale = 0;
    for (size_t perLine = 1; perLine <= grid.count; ++perLine) {
        const DiagramSize extent = grid.extent(perLine);
        // The factor by which the whole grid could grow within the box. Four cells of 10 by 10
        // without gaps in a box of 40 by 20 get 0.5, 1, 1 and 1 for lengths 1 to 4, so 4 is
        // chosen.
        const double scale = std::min(node.box.width / std::max(extent.width, kDiagramTolerance),
                                      node.box.height / std::max(extent.height, kDiagramTolerance));
        if (scale >= bestScale) std::tie(best, bestScale) = std::pair(perLine, scale);
    }
    return best;
}

}  // namespace

// Measures the children first, since the line length depends on the largest of them, then places
// them in a grid that starts at 0, 0 and finally has that grid fitted to the node.
void PlaceSnake(DiagramPlacer& placer, DiagramNode& node) {
    const double lineGap = node.valueOf(Type::sp);
    Grid grid{{}, {lineGap, lineGap}, node.alg.param("flowDir") == "col"};
    // A reference into the grid, so that the assignments below change the gap within a line and
    // leave the one between lines.
    double& gapInLine = grid.flowsInColumns ? grid.gap.height : grid.gap.width;
    gapInLine = node.valueOf(Type::sibSp, lineGap);
    std::vector<std::pair<DiagramNode*, DiagramSize>> cells;
    for (const auto& child : node.children) {
        // A gap node takes no cell. If several have a size, the last one decides for the whole
        // grid.
        if (child->isGap()) {
            gapInLine = child->valueOf(grid.flowsInColumns ? Type::h : Type::w, gapInLine);
            continue;
        }
        // The child keeps its wanted size for placing, while the cell grows by the room from
        // customRoom.
        const DiagramSize size = placer.customRoom(
            *child, cells.emplace_back(child.get(), placer.wantedSize(*child, node.box.size())).second);
        grid.cell = {std::max(grid.cell.width, size.width), std::max(grid.cell.height, size.height)};
    }
    grid.count = cells.size();
    // Without cells perLine would be 0 and the divisions below would fail.
    if (cells.empty()) return;

    const size_t perLine = std::min(BestLineLength(grid, node), grid.count);
    const DiagramSize extent = grid.extent(perLine);
    const std::string_view corner = node.alg.param("grDir", "tL");
    for (size_t i = 0; i < cells.size(); ++i) {
        // The last line can be shorter: of 7 children with 3 per line it has 1, which "ctr" moves
        // from place 0 to 1.
        const size_t line = i / perLine, inLine = std::min(perLine, grid.count - line * perLine);
        auto place = static_cast<double>(i % perLine);
        if (node.alg.param("off") == "ctr") place += static_cast<double>(perLine - inLine) / 2;
        // Every second line runs backwards. Mirroring after the centring keeps a short line
        // centred: places 0.5 and 1.5 of 3 just change over.
        if (node.alg.param("contDir") == "revDir" && line % 2 == 1)
            place = static_cast<double>(perLine) - 1 - place;
        const double column = grid.flowsInColumns ? static_cast<double>(line) : place;
        const double row = grid.flowsInColumns ? place : static_cast<double>(line);
        DiagramPosition centre{column * (grid.cell.width + grid.gap.width) + grid.cell.width / 2,
                               row * (grid.cell.height + grid.gap.height) + grid.cell.height / 2};
        if (corner.ends_with('R')) centre.x = extent.width - centre.x;
        if (corner.starts_with('b')) centre.y = extent.height - centre.y;
        placer.place(*cells[i].first, DiagramBox::Around(centre, cells[i].second));
    }
    DiagramPlacer::FitChildren(node, {0, 0, extent.width, extent.height}, DiagramPlacer::Scaling::fill, {});
}

}  // namespace kx::dml
