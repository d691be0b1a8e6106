// The DrawingML that newer programs put beside the formats of a chart's element ([MS-XLS] 2.4.258
// ShapePropsStream). It has the exact width of a line, where LineFormat has one of four.
#pragma once

#include <cstdint>
#include <span>

namespace kx::xls {

struct ShapePropsScan {
    int32_t lineWidth = 0;  // EMU; 0 where none is given
    bool hasSolidLine = false;
};

// Damaged XML says nothing.
ShapePropsScan ScanShapeProperties(std::span<const uint8_t> xml);

}  // namespace kx::xls
