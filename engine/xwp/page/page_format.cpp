/*
 * Works out a complete format from the present one and the wanted changes, refuses it if too
 * little room for text is left, and applies it either to one section break or to the pages
 * themselves. Both ways yield a record whose function exchanges new and old values, so that
 * running it does the change, undoes it or repeats it. setPageSetup() measures tables and floating
 * objects before it runs the record, and adapts them once the text has been laid out again. The
 * records of both belong to one undo group.
 */
#include "engine/xwp/page/page_format.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

#include "engine/xwp/edit/caret.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/ensure_visible.h"
#include "engine/xwp/frame/anchor.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/frame/page_frames.h"
#include "engine/xwp/layout/reflow.h"
#include "engine/xwp/layout/sections.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/line.h"
#include "engine/xwp/model/observer.h"
#include "engine/xwp/model/section_break.h"
#include "engine/xwp/object/pictures.h"
#include "engine/xwp/page/header_objects.h"
#include "engine/xwp/page/loose_objects.h"
#include "engine/xwp/page/master_frames.h"
#include "engine/xwp/page/page_objects.h"
#include "engine/xwp/text/lookups.h"
#include "engine/xwp/undo/tall_tables.h"
#include "engine/xwp/undo/text_records.h"
#include "engine/xwp/undo/undo_manager.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

// In twips and upright, with the shorter side first: FindPaperPreset() relies on that. The
// position in the table is the preset's number, so the order must match the one in the header.
constexpr CPageSize kPapers[] = {{16838, 23811, 5}, {11906, 16838, 4}, {8391, 11906, 8}, {12246, 15817, 1}};
// Left, top, right, bottom in twips. The position is the preset's number here, too.
constexpr VxRect kMargins[] = {{1701, 1134, 1701, 850}, {720, 720, 720, 720}, {2880, 1440, 2880, 1440}};

// Columns need ten millimetres each plus the spacing between them, so three columns need three
// such widths and two spacings. A4 with the first margin preset has 11906 - 1701 - 1701 = 8504
// twips for them. The sums have 64 bits, so that extreme margins can't overflow and seem to fit.
bool LeavesRoom(const PageFormat& format) {
    constexpr int64_t kLeast = MillimetresToTwips(10);
    const auto& [size, margins, columns] = format;
    const int64_t width = int64_t{size.width} - margins.left - margins.right;
    const int64_t height = int64_t{size.height} - margins.top - margins.bottom;
    return std::min({margins.left, margins.top, margins.right, margins.bottom}) >= 0 && height >= kLeast &&
           width >= kLeast * columns + CPageSetup::kColumnSpacing * (columns - 1);
}

// Values that the change lacks come from the old format. New paper is upright, so the sides are
// exchanged when they don't match the orientation: a landscape A4 page of 16838 x 11906 that gets
// A3 paper, 16838 x 23811, ends up as 23811 x 16838. A square page counts as upright.
PageFormat ChangedFormat(const PageFormat& old, const PageFormatChange& change) {
    const bool wasLandscape = old.size.width > old.size.height;
    PageFormat format{change.paper.value_or(old.size), change.margins.value_or(old.margins),
                      std::clamp(change.columns.value_or(old.columns), 1, CPageSetup::kMaxColumns)};
    format.size.landscape = change.landscape.value_or(wasLandscape);
    if (format.size.landscape != (format.size.width > format.size.height))
        std::swap(format.size.width, format.size.height);
    return format;
}

// The text comes first, since it determines the pages that the view then counts. Only after that
// can the view's origin be limited to them and the caret be brought into sight.
void relayoutAfterPageSize(CWpDocument& document) {
    layoutDocument(document);
    if (document.m_CmdEngine) {
        document.m_CmdEngine->updatePages();
        document.m_CmdEngine->clampViewOrigin();
    }
    invalidateView(document);
    revealCaret(document);
    SetDocModified(document);
}

// For pages without a section. Both states of each page are worked out here, before anything
// changes. The record keeps page numbers instead of pointers, because pages may be removed and
// made again between undo and redo.
std::unique_ptr<CUndoRecord> ChangeOfPages(const std::vector<const CPage*>& pages, const PageFormat& format) {
    struct Form {
        CPageSize size;
        CPageSetup setup;
        std::array<VxRect, 2> pictures;  // the background and the overlay
    };
    struct Change {
        int32_t page;
        Form wanted, kept;
    };
    const auto layersOf = [](const CPage& page) {
        return std::array{page.m_pBackground.get(), page.m_pOverlay.get()};
    };
    std::vector<Change> changes;
    for (const CPage* page : pages) {
        CPageSetup setup = page->m_Setup;
        const VxRect& margins = format.margins;
        setup.setMargins(format.size, margins.left, margins.top, margins.right, margins.bottom);
        setup.resize(format.size);
        // Only for another number of columns; otherwise the columns stay as resize() has left
        // them.
        if (format.columns != setup.getColumnCount(0)) setup.setPageColumns(format.size, format.columns);
        Change& change = changes.emplace_back(
            page->m_nPageNumber, Form{format.size, setup, {}}, Form{page->m_Size, page->m_Setup, {}});
        // A page without such a picture keeps empty rectangles, which the record doesn't use: it
        // asks again whether there is a picture.
        for (size_t i = 0; i < 2; ++i) {
            const CFrame* picture = layersOf(*page)[i];
            if (!picture) continue;
            change.kept.pictures[i] = picture->m_rcFrame;
            change.wanted.pictures[i] = fitPagePicture(
                {picture->getWidth(), picture->getHeight()}, {format.size.width, format.size.height});
        }
    }
    return MakeSwapRecord([changes, layersOf](CWpDocument& in) mutable {
        for (Change& change : changes) {
            // The text may have become too short for the page.
            if (CPage* page = in.getActivePages().getPage(change.page)) {
                page->m_Size = change.wanted.size;
                page->m_Setup = change.wanted.setup;
                for (size_t i = 0; i < 2; ++i)
                    if (CFrame* picture = layersOf(*page)[i]) picture->setRect(change.wanted.pictures[i]);
                page->m_bChanged = true;
                page->setDirty();
                // The frames are built from the size and setup of the page, so both must be set by
                // now.
                rebuildPageBodyFrames(*page);
                placeHeaderAndFooter(*page);
            }
            // Also for a page that wasn't found. Otherwise its states would be the wrong way round
            // at the next run, when the page may exist again.
            std::swap(change.wanted, change.kept);
        }
        relayoutAfterPageSize(in);
        return true;
    });
}

// Prepares a changed copy of the break and leaves the one in the text alone until the record runs.
// The record finds the line by its position, as the layout may have replaced the line object
// since.
std::unique_ptr<CUndoRecord> ChangeOfSection(CWpDocument& document, const CDocPosition& start,
                                             const CSectionBreak& old, const PageFormat& format) {
    auto section = std::make_shared<CSectionBreak>(old);
    section->pageSize = format.size;
    section->marginLeft = format.margins.left;
    section->marginTop = format.margins.top;
    section->marginRight = format.margins.right;
    section->marginBottom = format.margins.bottom;
    // Columns with widths of their own survive a change of margins only. With another number of
    // columns or other paper, those widths would no longer add up.
    if (format.columns != old.columnCount || format.size != old.pageSize) section->equalWidth = true;
    if (format.columns > 1 && section->columnGap <= 0) section->columnGap = CPageSetup::kColumnSpacing;
    section->columnCount = format.columns;
    // This and the next call get the old and the new break, so the new one must have its final
    // size, margins and columns here.
    fitMasterPages(document, old, *section);
    section->furniture = fitFurniture(document, old, *section);
    return MakeSwapRecord([start, section](CWpDocument& in) mutable {
        CLine* line = LocationOf(in, start).line;
        if (!line) return false;
        // Afterwards `section` holds the break that was in the text, ready for the next run. With
        // the flag cleared, the layout applies the exchanged break.
        std::swap(line->m_pSection, section);
        line->m_bSectionApplied = false;
        relayoutAfterPageSize(in);
        return true;
    });
}

// The line of the document's text with the caret, if that is on this page.
CLine* FindCaretOn(const CWpDocument& document, const CPage& page) {
    const CCaret* caret = document.m_Caret.get();
    if (!caret || !caret->isInText() || caret->getFrame()->m_pPage != &page) return nullptr;
    if (caret->getFrame()->m_nType == FrameType::body) return caret->getLine();
    CLocation anchor;
    return findAnchoringBodyFrame(*caret->getFrame(), &anchor) ? anchor.line : nullptr;
}

// Null for a page with a format of its own.
CLine* FindSectionStart(CWpDocument& document, const CPage& page) {
    if (!page.m_pSection) return nullptr;
    // A page can contain several sections, so the caret decides first. Without it, the search goes
    // from the start of the text to the line whose break is the very object that the page refers
    // to.
    if (CLine* start = findSectionStart(FindCaretOn(document, page))) return start;
    CLine* line = getFirstLine(document);
    while (line && line->m_pSection != page.m_pSection) line = line->getNextLine();
    return line;
}

}  // namespace

CPage* getPageForSetup(CWpDocument& document) {
    CCmdEngine& view = *document.m_CmdEngine;
    CPage* page = view.getCurrentPage(CCmdEngine::PageBy::focus);
    return page && view.isPageVisible(page->m_nPageNumber) ? page : view.getCurrentPage();
}

PageFormat getPageFormat(CWpDocument& document, const CPage& page) {
    if (const CLine* start = FindSectionStart(document, page)) {
        const CSectionBreak& section = *start->m_pSection;
        // The margins of a break can be negative. Only their amount is given, since LeavesRoom()
        // would refuse a negative one.
        return {section.pageSize,
                {std::abs(section.marginLeft), std::abs(section.marginTop), std::abs(section.marginRight),
                 std::abs(section.marginBottom)},
                section.columnCount};
    }
    const CPageSetup& setup = page.m_Setup;
    return {page.m_Size,
            {setup.marginLeft, setup.marginTop, setup.marginRight, setup.marginBottom},
            setup.getColumnCount(0)};
}

std::optional<CPageSize> GetPaperPreset(int32_t preset) {
    return preset >= 0 && preset < std::ssize(kPapers) ? std::optional(kPapers[preset]) : std::nullopt;
}

int32_t FindPaperPreset(const CPageSize& page) {
    constexpr int32_t kTolerance = 57;  // a millimetre
    // Sorting the sides makes landscape pages match as well: 16840 x 11900 is compared as 11900 x
    // 16840 and is found as A4, number 1. Without a match the result is 4, the size of the table.
    const auto [width, height] = std::minmax(page.width, page.height);
    const auto paper = std::ranges::find_if(kPapers, [&](const CPageSize& each) {
        return std::abs(each.width - width) <= kTolerance && std::abs(each.height - height) <= kTolerance;
    });
    return static_cast<int32_t>(paper - std::begin(kPapers));
}

std::optional<VxRect> GetMarginPreset(int32_t preset) {
    return preset >= 0 && preset < std::ssize(kMargins) ? std::optional(kMargins[preset]) : std::nullopt;
}

bool setPageSetup(CWpDocument& document, const PageFormatChange& change) {
    if (!IsEditable(document) || document.m_bContinuousView || !document.m_CmdEngine) return false;
    const CPage* page = getPageForSetup(document);
    if (!page) return false;
    const PageFormat format = ChangedFormat(getPageFormat(document, *page), change);
    if (!LeavesRoom(format)) return false;

    CLine* start = FindSectionStart(document, *page);
    // Without a position the pages are changed. With one, `start` is not null and can be
    // dereferenced below.
    const std::optional<CDocPosition> position = PositionOf(document, {start, 0});
    // Only the pages of notes have formats of their own.
    std::vector<const CPage*> pages{page};
    if (document.m_nTypeCode != DocumentType::note) {
        pages.clear();
        for (const auto& each : document.getActivePages()) pages.push_back(each.get());
    }
    std::unique_ptr<CUndoRecord> record =
        position ? ChangeOfSection(document, *position, *start->m_pSection, format)
                 : ChangeOfPages(pages, format);
    const UndoGroup step(document);
    // Both must be created before the record runs, because they note how objects relate to the old
    // page areas.
    PageObjects objects(document);
    LooseObjects loose(document);
    // The first run is the change itself. If it fails, nothing is recorded and no object is
    // adapted.
    if (!record->redo(document)) return false;
    if (CUndoManager* history = GetHistory(document))
        history->addRecord(UndoType::pageSetup, std::move(record));
    // Needs the new layout, which the record has made. Its own records follow that of the format
    // within the same step.
    objects.adapt();
    loose.adapt();
    // The ids are collected first, since dividing tables may alter the list of frames that is
    // being walked. Inline tables are left out.
    std::vector<int32_t> tables;
    for (const CFrame& frame : document.m_Frames) {
        if (frame.getTable() && !frame.isInline()) tables.push_back(frame.getId());
    }
    for (int32_t table : tables) keepTablesDivisible(document, document.findFrameById(table));
    return true;
}

}  // namespace kx
