/*
 * Looks up a page's items and pictures. The constructor and destructor are defined here because
 * deleting the pictures needs the complete EngineBitmap, which the header only declares.
 */
#include "engine/viewer/memo/memo_page.h"

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

MemoPage::MemoPage() = default;
MemoPage::~MemoPage() = default;

EngineBitmap& MemoPage::addPicture() { return *m_Pictures.emplace_back(std::make_unique<EngineBitmap>()); }

EngineBitmap* MemoPage::getPicture(int32_t index) const {
    return index >= 0 && static_cast<size_t>(index) < m_Pictures.size() ? m_Pictures[index].get() : nullptr;
}

MemoElement& MemoPage::getItem(size_t position) const {
    // With the order {2, 0, 1}, position 0 is item 2. An invalid index makes at() throw.
    const bool isOrdered = position < m_DisplayOrder.size();
    return *m_Items.at(isOrdered ? static_cast<size_t>(m_DisplayOrder[position]) : position);
}

MemoItem* MemoPage::getMainItem() const {
    for (const auto& item : m_Items)
        if (auto* table = item->as<MemoItem>()) return table;
    return nullptr;
}

}  // namespace kx
