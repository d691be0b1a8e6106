// Paper, margins and columns of the current page, and the user's changes of them. They are those of the whole
// section if there is one: where a page has several, that of the caret. Each change is one undo step.
#pragma once

#include <cstdint>
#include <optional>

#include "engine/common/geometry.h"
#include "engine/xwp/model/page_setup.h"

namespace kx {

class CPage;
class CWpDocument;

struct PageFormat {
    CPageSize size;
    VxRect margins;
    int32_t columns = 1;
};

// The page that is meant: where the caret or selection is, as long as that is in view, else the one that is seen.
// Null without pages.
CPage* getPageForSetup(CWpDocument& document);
PageFormat getPageFormat(CWpDocument& document, const CPage& page);

// Members without a value are not changed.
struct PageFormatChange {
    std::optional<CPageSize> paper;  // upright; the page keeps its orientation
    std::optional<VxRect> margins;
    std::optional<bool> landscape;
    std::optional<int32_t> columns;
};

// 0 A3, 1 A4, 2 A5, 3 Letter.
std::optional<CPageSize> GetPaperPreset(int32_t preset);
// The number of the paper on which such a page is printed, upright or not; that after the last for any other.
int32_t FindPaperPreset(const CPageSize& page);
// 0 normal, 1 narrow, 2 wide.
std::optional<VxRect> GetMarginPreset(int32_t preset);

// False in the continuous view, and for a format without room for text.
bool setPageSetup(CWpDocument& document, const PageFormatChange& change);
inline bool setColumnsRecorded(CWpDocument& document, int32_t count) {
    return setPageSetup(document, {.columns = count});
}

}  // namespace kx
