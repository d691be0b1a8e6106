// The user's changes of paper, margins and columns. They are for the current page; where that has its format
// from a section, for the whole section. Each is one step of the history.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/model/page_setup.h"

namespace kx {

class CWpDocument;

// What is not given stays.
struct PageFormatChange {
    std::optional<CPageSize> paper;  // upright; the page keeps its orientation
    std::optional<VxRect> margins;
    std::optional<bool> landscape;
    std::optional<int32_t> columns;
};

// 0 A3, 1 A4, 2 A5, 3 Letter.
std::optional<CPageSize> GetPaperPreset(int32_t preset);
// 0 normal, 1 narrow, 2 wide.
std::optional<VxRect> GetMarginPreset(int32_t preset);

// False in the continuous view, and for a format that leaves the text no room.
bool setPageSetup(CWpDocument& document, const PageFormatChange& change);
inline bool setColumnsRecorded(CWpDocument& document, int32_t count) {
    return setPageSetup(document, {.columns = count});
}

}  // namespace kx
