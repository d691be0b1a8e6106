// The user's changes of paper, margins and columns. They apply to the current page, or to the whole section
// if the page has one. Each is one undo step.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/model/page_setup.h"

namespace kx {

class CWpDocument;

// Members without a value are not changed.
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

// False in the continuous view, and for a format without room for text.
bool setPageSetup(CWpDocument& document, const PageFormatChange& change);
inline bool setColumnsRecorded(CWpDocument& document, int32_t count) {
    return setPageSetup(document, {.columns = count});
}

}  // namespace kx
