// The information about each page of the open document, with its cached content and thumbnail (page_store.h).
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

// The cached content of a page: its serialised items, and the sources of its pictures. It is empty if the
// reader can provide the page quickly.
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
    int32_t fitZoom = 0;  // the zoom at which the whole page fits the screen that the thumbnail was made for
};

struct PageInfo {
    PageSize size;

    std::optional<StoredPage> content;  // if empty, the page has to be read from its file
    bool isReadEachTime = false;        // its content cannot be cached
    bool isUnreadable = false;          // not retried automatically

    std::optional<StoredThumbnail> thumbnail;
    int thumbnailFailures = 0;       // not retried after two
    VxRect previewRect{0, 0, 0, 0};  // its rectangle in the preview of two pages
};

// Pages count from 1.
class PageTable {
public:
    int32_t count() const { return static_cast<int32_t>(m_pages.size()); }
    // Null for a page that is not in the table.
    PageInfo* find(int32_t page) {
        return page < 1 || page > count() ? nullptr : &m_pages[static_cast<size_t>(page) - 1];
    }
    const PageInfo* find(int32_t page) const { return const_cast<PageTable*>(this)->find(page); }
    // Adds entries for new pages; existing entries are unchanged.
    void grow(int32_t pageCount) {
        if (pageCount > count()) m_pages.resize(static_cast<size_t>(pageCount));
    }
    void clear() { m_pages.clear(); }

private:
    std::vector<PageInfo> m_pages;
};

}  // namespace kx
