// A page of the page-object model: items in the order in which they are drawn, and the pictures that they
// show. The page owns both.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/ref_string.h"
#include "engine/viewer/memo/memo_element.h"

namespace kx {

class EngineBitmap;
class MemoItem;

// What the reflow view did with a page.
struct MemoReflowState {
    bool isRebuilt = false;  // a sheet's rows became text blocks
    bool isLaidOut = false;
    int32_t zoom = 0;
    int32_t screenWidth = 0;
    int32_t screenHeight = 0;
};

class MemoPage {
public:
    MemoPage();
    ~MemoPage();
    MemoPage(const MemoPage&) = delete;
    MemoPage& operator=(const MemoPage&) = delete;

    int32_t width = 0;  // twips; the columns and rows of a sheet
    int32_t height = 0;
    uint8_t layout = 7;
    int32_t linkId = -1;     // masterKey of the page that is shown under this one
    int32_t masterKey = -1;  // of a template page
    RefString name;

    std::vector<std::unique_ptr<MemoElement>> items;
    std::vector<std::unique_ptr<EngineBitmap>> pictures;  // not stored in the memo file
    int32_t mainItem = -1;
    std::vector<int32_t> displayOrder;  // indexes of items; empty when they are drawn as they are stored
    MemoReflowState reflow;

    // Appends an item of the class and returns it.
    template <typename Item>
    Item& addItem() {
        return static_cast<Item&>(*items.emplace_back(std::make_unique<Item>()));
    }
    // Its index in `pictures` is what items refer to.
    EngineBitmap& addPicture();
    // Null for an index that names none.
    EngineBitmap* getPicture(int32_t index) const;

    // By its place in the display order.
    MemoElement& getItem(size_t position) const;
    // The page's table, or null.
    MemoItem* getMainItem() const;

    // For slides the name is the text of their notes, which the open document knows too.
    void setName(const RefString& newName, int32_t pageNumber);
};

}  // namespace kx
