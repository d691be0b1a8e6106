// The position of a drawing object relative to cells, so that it moves with them.
#pragma once

#include <optional>

#include "engine/common/geometry.h"
#include "engine/sheet/model/cells/cell_range.h"

namespace kx::sheet {

class xlsSheet;

struct xlsClientAnchor : xlsCellRange {
    static constexpr int32_t kRowUnits = 256;
    static constexpr int32_t kColumnUnits = 1024;

    // How far into the first and the last cell, in those units of its size.
    int32_t dx1 = 0;
    int32_t dy1 = 0;
    int32_t dx2 = 0;
    int32_t dy2 = 0;

    friend bool operator==(const xlsClientAnchor&, const xlsClientAnchor&) = default;
};

// From corners in columns and rows with fractions, in either order. Nothing where one lies outside the sheet.
std::optional<xlsClientAnchor> anchorFromPositions(double x1, double y1, double x2, double y2);

enum class AnchorOffsets : uint8_t { fractions, twips };
// Pixels at 96 dpi, from the corner of the headings. Only a chart sheet takes offsets in twips.
VxRect anchorToPixels(const xlsSheet& sheet, const xlsClientAnchor& anchor,
                      AnchorOffsets offsets = AnchorOffsets::fractions);
// Pixels of the screen, from the corner of A1.
xlsClientAnchor pixelsToAnchor(const xlsSheet& sheet, const VxRect& rect,
                               AnchorOffsets offsets = AnchorOffsets::fractions);

}  // namespace kx::sheet
