// A page of the page-object model: its items in drawing order, and their pictures. The page owns both.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/viewer/memo/memo_element.h"

namespace kx {

class EngineBitmap;
class MemoItem;

// The fields of a page that the memo file stores before its items.
struct MemoPageHeader {
    int32_t m_nExtentX = 0;  // twips; the columns and rows of a sheet
    int32_t m_nExtentY = 0;
    uint8_t m_nLayout = 7;
    int32_t m_nLinkId = -1;     // m_nMasterKey of the template page that is shown under this one
    int32_t m_nMasterKey = -1;  // of a template page
};

class MemoPage {
public:
    MemoPage();
    ~MemoPage();
    MemoPage(const MemoPage&) = delete;
    MemoPage& operator=(const MemoPage&) = delete;

    MemoPageHeader m_Header;
    RefString m_Name;  // of a slide: the text of its notes

    std::vector<std::unique_ptr<MemoElement>> m_Items;
    std::vector<std::unique_ptr<EngineBitmap>> m_Pictures;  // not stored in the memo file
    std::vector<int32_t> m_DisplayOrder;  // indexes of items; empty when they are drawn as they are stored

    // The state of the page in the reflow view.
    bool m_bReflowRebuilt = false;  // a sheet's rows became text blocks
    bool m_bReflowLaidOut = false;  // for this zoom and screen
    int32_t m_nReflowZoom = 0;
    int32_t m_nReflowScreenW = 0;
    int32_t m_nReflowScreenH = 0;

    // Appends an item of the class and returns it.
    template <typename Item>
    Item& addItem() {
        return static_cast<Item&>(*m_Items.emplace_back(std::make_unique<Item>()));
    }
    // Items refer to the picture by its index in `m_Pictures`.
    EngineBitmap& addPicture();
    // Null for an invalid index.
    EngineBitmap* getPicture(int32_t index) const;

    // `position` is the index in the display order.
    MemoElement& getItem(size_t position) const;
    // The page's table, or null.
    MemoItem* getMainItem() const;
};

}  // namespace kx
