// What undo must restore of the pages besides the texts and frames of its records.
//
// An edit of the text may change the place of a frame that has no anchor: the layout removes pages that are
// empty now, so that frames, recordings and the like behind these get to an earlier page, and the first edit
// of a slide's text box fits it to the text, and its group to the box. Pages that come back with the text
// would have the format of the page before them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/common/geometry.h"
#include "engine/xwp/model/page_setup.h"

namespace kx {

class CWpDocument;

struct PageSnapshot {
    struct LooseFrame {
        int32_t id;
        int32_t page;
        bool isWithoutText;  // the page
    };
    // On a slide: a text box that is as in its file, or a group, which does not get smaller as it grew.
    struct Box {
        int32_t id;
        VxRect rect;
    };
    struct Paper {
        CPageSize size;
        CPageSetup setup;
        friend bool operator==(const Paper&, const Paper&) = default;
    };
    // Of the pages from `first` on. Null for those of sections, which get their format from the text.
    struct PaperRun {
        int32_t first;
        std::shared_ptr<const Paper> paper;
    };

    std::vector<LooseFrame> frames;
    std::vector<Box> boxes;  // the members of a group before it
    std::vector<PaperRun> papers;
    // A page with data of the note app, and the hash of that.
    struct NotePage {
        int32_t number;
        size_t data;
    };
    std::vector<NotePage> notePages;
};

PageSnapshot takePageSnapshot(const CWpDocument& document);
// Frames that no longer exist, or have an anchor now, are left out. On the long page, tables are fitted to it.
void restorePages(CWpDocument& document, const PageSnapshot& snapshot);

}  // namespace kx
