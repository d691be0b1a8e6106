// What is known and kept of each page of the open document while the page itself is not in memory.
// page_store.h fills it.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/common/memory/heap.h"
#include "engine/image/bitmap/bitmap_snapshot.h"
#include "engine/image/bitmap/image_source.h"
#include "engine/viewer/view/page_view.h"

namespace kx {

struct ShapeItem;

// A page without the reader's help: its items as the memo file has them, and where its pictures come from. It
// is empty for a page that the reader has at hand.
struct StoredPage {
    struct Picture {
        ImageSource source;
        std::unique_ptr<BitmapSnapshot> pixels;  // of a picture without a source
    };

    HeapBlock items;
    std::vector<Picture> pictures;
    std::vector<std::shared_ptr<const ShapeItem>> looks;  // of its shapes
};

struct StoredThumbnail {
    std::unique_ptr<BitmapSnapshot> picture;
    int32_t fitZoom = 0;  // at which the whole page fitted the screen that it was made for
};

struct PageInfo {
    PageSize size;

    std::optional<StoredPage> content;  // else the page has to be read from its file
    bool isReadEachTime = false;        // its content cannot be kept
    bool isUnreadable = false;          // nobody tries again by itself

    std::optional<StoredThumbnail> thumbnail;
    int thumbnailFailures = 0;       // after two nobody tries again
    VxRect previewRect{0, 0, 0, 0};  // where the preview of two pages shows it
};

// Pages count from 1.
class PageTable {
public:
    int32_t count() const { return static_cast<int32_t>(m_pages.size()); }
    // Null for a page that the table doesn't have.
    PageInfo* find(int32_t page) {
        return page < 1 || page > count() ? nullptr : &m_pages[static_cast<size_t>(page) - 1];
    }
    const PageInfo* find(int32_t page) const { return const_cast<PageTable*>(this)->find(page); }
    // Adds what is missing. What is known of the others stays.
    void grow(int32_t pageCount) {
        if (pageCount > count()) m_pages.resize(static_cast<size_t>(pageCount));
    }
    void clear() { m_pages.clear(); }

private:
    std::vector<PageInfo> m_pages;
};

}  // namespace kx
