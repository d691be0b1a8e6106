// The outline of a document (ISO 32000-1 12.3.3), read level by level as the app opens it.
#pragma once

#include <map>

#include "engine/api/protocol/outline_item.h"
#include "engine/pdf4/render/pdf_file.h"

class OutlineItem;

namespace kx::pdf {

// Handles come from the app, and may be any number.
class PdfOutline {
public:
    explicit PdfOutline(const PdfFile& file) : m_file(file) {}

    // Of an item, or of VxOutlineItem::kTopLevel.
    std::vector<VxOutlineItem> outlineChildren(int32_t parent);
    // Null for an item without an action, and for an unknown handle.
    const LinkAction* actionOf(int32_t handle) const;
    // The address that the item links to, or an empty string.
    std::string addressOf(int32_t handle) const;

private:
    ::OutlineItem* find(int32_t handle) const;
    VxOutlineItem describe(::OutlineItem& item);

    const PdfFile& m_file;
    std::vector<::OutlineItem*> m_items;  // the core's; a handle is the index + 1
    std::map<const ::OutlineItem*, int32_t> m_handles;
};

}  // namespace kx::pdf
