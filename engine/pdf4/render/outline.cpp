/*
 * Lists the outline one level at a time and gives the app numbers in place of the core's item
 * pointers. An item gets its handle when its parent's children are first listed, and the handle
 * stays the same from then on. Actions and addresses are looked up through these handles, so an
 * item that has not been listed yet has none.
 */
#include "engine/pdf4/render/outline.h"

#include <Link.h>
#include <Outline.h>
#include <PDFDoc.h>

#include "engine/pdf4/text/search.h"

namespace kx::pdf {

std::vector<VxOutlineItem> PdfOutline::outlineChildren(int32_t parent) {
    const std::vector<::OutlineItem*>* items = nullptr;
    if (parent == VxOutlineItem::kTopLevel) {
        if (const Outline* outline = m_file.core().getOutline()) items = outline->getItems();
    } else if (::OutlineItem* item = find(parent)) {
        // The core may read the children just now, so this must come before getKids().
        item->open();
        items = item->getKids();
    }
    std::vector<VxOutlineItem> children;
    for (size_t i = 0; items && i < items->size(); ++i) children.push_back(describe(*(*items)[i]));
    return children;
}

::OutlineItem* PdfOutline::find(int32_t handle) const {
    // Handle 1 is index 0. Zero, negative and too large numbers give null.
    return handle >= 1 && handle <= std::ssize(m_items) ? m_items[handle - 1] : nullptr;
}

const LinkAction* PdfOutline::actionOf(int32_t handle) const {
    const ::OutlineItem* item = find(handle);
    if (!item) return nullptr;
    if (const LinkAction* const action = item->getAction()) return action;
    // The core has no action for this item, so the file is asked for a page jump from the item's
    // own dictionary.
    return m_file.pageJumpOf(m_file.core().getXRef()->fetch(item->getRef()));
}

std::string PdfOutline::addressOf(int32_t handle) const {
    const LinkAction* action = actionOf(handle);
    return action && action->getKind() == actionURI ? static_cast<const LinkURI*>(action)->getURI()
                                                    : std::string();
}

VxOutlineItem PdfOutline::describe(::OutlineItem& item) {
    // The number is used just for a new item; one that was listed before keeps its handle.
    const auto [known, isNew] = m_handles.try_emplace(&item, static_cast<int32_t>(m_items.size()) + 1);
    // Must precede actionOf(), which finds the item through this list.
    if (isNew) m_items.push_back(&item);
    const LinkAction* const action = actionOf(known->second);
    std::u32string title(item.getTitle(), item.getTitle() + item.getTitleLength());
    std::ranges::replace(title, U'\uFFFD', U' ');
    VxOutlineItem entry{.handle = known->second,
                        .title = EncodeUtf8(title),
                        .hasChildren = item.hasKids(),
                        .action = action ? static_cast<int16_t>(action->getKind()) : VxOutlineItem::kNoAction,
                        .uri = addressOf(known->second)};

    const Object dictionary = m_file.core().getXRef()->fetch(item.getRef());
    if (!dictionary.isDict()) return entry;
    if (const Object flags = dictionary.dictLookup("F"); flags.isInt()) entry.fontStyle = flags.getInt();
    const Object colour = dictionary.dictLookup("C");
    // Takes at most three components and limits them to 0 to 1. What is not a number counts as 0.
    for (int i = 0; colour.isArray() && i < std::min(colour.arrayGetLength(), 3); ++i)
        entry.color[i] =
            static_cast<float>(std::clamp(colour.arrayGet(i).getNumWithDefaultValue(0), 0.0, 1.0));
    return entry;
}

}  // namespace kx::pdf
