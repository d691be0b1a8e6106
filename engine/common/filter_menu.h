// Data for the controls that the app draws over a spreadsheet: the menus of the auto filter, and the frames
// around the cells that the edited formula refers to.
#pragma once

#include <cstdint>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/text/vx_string.h"

namespace kx {

struct VxFilterMenuItem {
    enum Kind : int32_t { kPlain = 1, kWithCheckMark = 2 };

    VxString text;
    Kind kind = kPlain;
    bool checked = false;
    bool fixed = false;
    std::vector<VxFilterMenuItem> nested;
};

struct VxFilterMenu {
    std::vector<VxFilterMenuItem> items;
    VxRect cell{-1, -1, -1, -1};  // in view pixels

    VxFilterMenuItem& add(VxString text, VxFilterMenuItem::Kind kind);
    // The index of the first item with this text, or -1.
    int find(const char* text) const;
};

class VxFilterMenus {
public:
    int32_t focused = -1;

    int getCount() const { return static_cast<int>(m_menus.size()); }
    // Creates the menus up to this index if there are fewer.
    VxFilterMenu& operator[](int index);
    void clear() { *this = {}; }

private:
    std::vector<VxFilterMenu> m_menus;
};

// In view pixels.
struct VxFormulaRangeInfo {
    VxRect range{0, 0, 0, 0};
    VxRect handle{0, 0, 0, 0};
};

}  // namespace kx
