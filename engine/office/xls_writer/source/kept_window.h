// What the workbook has no place for in the window of a sheet, from its original XLS file: the colour of the
// grid lines, the preview of page breaks, and panes that are not frozen.
#pragma once

#include <optional>

#include "engine/office/xls_writer/source/kept_records.h"

namespace kx::xls {

struct KeptWindow {
    // Which pane a selection belongs to.
    enum Pane : uint8_t { kBottomRight, kTopRight, kBottomLeft, kTopLeft };

    // [MS-XLS] 2.4.346 Window2
    uint16_t options = 1 << 5;  // the grid lines have the colour of the system
    uint16_t gridColor = 0x40;
    uint16_t pageBreaksZoom = 0;
    uint16_t normalZoom = 0;
    // 2.4.189 Pane, if the window is split
    std::span<const uint8_t> split;
    uint8_t activePane = kTopLeft;

    // The usual values for records that are null or too short.
    static KeptWindow of(const KeptRecords::Entry* window2, const KeptRecords::Entry* pane);
};

}  // namespace kx::xls
