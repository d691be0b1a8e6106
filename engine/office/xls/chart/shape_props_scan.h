// Reads the DrawingML that newer programs store in addition to the formats of a chart element ([MS-XLS]
// 2.4.258 ShapePropsStream). It has the exact width of a line, while LineFormat has only four widths.
#pragma once

#include <cstdint>
#include <span>

namespace kx::xls {

struct ShapePropsScan {
    int32_t lineWidth = 0;  // EMU; 0 where none is given
    bool hasSolidLine = false;
};

// Returns the defaults for damaged XML.
ShapePropsScan ScanShapeProperties(std::span<const uint8_t> xml);

}  // namespace kx::xls
