#include "engine/viewer/memo/memo_page.h"

#include "engine/api/globals.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/context.h"
#include "engine/viewer/memo/memo_table.h"

namespace kx {

MemoPage::MemoPage() = default;
MemoPage::~MemoPage() = default;

EngineBitmap& MemoPage::addPicture() { return *pictures.emplace_back(std::make_unique<EngineBitmap>()); }

EngineBitmap* MemoPage::getPicture(int32_t index) const {
    return index >= 0 && static_cast<size_t>(index) < pictures.size() ? pictures[index].get() : nullptr;
}

MemoElement& MemoPage::getItem(size_t position) const {
    const bool isOrdered = position < displayOrder.size();
    return *items.at(isOrdered ? static_cast<size_t>(displayOrder[position]) : position);
}

MemoItem* MemoPage::getMainItem() const {
    if (IsWebType(GetDocumentType()) && mainItem >= 0 && static_cast<size_t>(mainItem) < items.size())
        if (auto* table = items[mainItem]->as<MemoItem>()) return table;
    for (const auto& item : items)
        if (auto* table = item->as<MemoItem>()) return table;
    return nullptr;
}

void MemoPage::setName(const RefString& newName, int32_t pageNumber) {
    name = newName;
    if (EngineContext* context = GetEngineContext()) SetSlideNoteText(*context, pageNumber, newName);
}

}  // namespace kx
