#include "engine/common/filter_menu.h"

#include "engine/common/memory/shared_buffer.h"

namespace kx {

VxFilterMenuItem& VxFilterMenu::add(VxString text, VxFilterMenuItem::Kind kind) {
    return items.emplace_back(VxFilterMenuItem{std::move(text), kind});
}

int VxFilterMenu::find(const char* text) const {
    for (size_t i = 0; i < items.size(); ++i) {
        if (items[i].text.equals(text)) return static_cast<int>(i);
    }
    return -1;
}

VxFilterMenu& VxFilterMenus::operator[](int index) {
    if (index < 0) ThrowBadIndex(index, getCount());
    if (index >= getCount()) m_menus.resize(index + 1);
    return m_menus[index];
}

}  // namespace kx
