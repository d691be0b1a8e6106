// A page, and the lists in which a document keeps its pages.
//
// The text of a page is in frames: m_pColumns has those through which the document's text runs from page
// to page, m_pPageFrames the page's own header, footer, note areas and slide placeholder. What floats on a
// page (pictures, text boxes, tables, drawings) belongs to the document and only names its page
// (CFrame::m_pPage).
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/common/text/ref_string.h"
#include "engine/xwp/model/frame_list.h"
#include "engine/xwp/model/page_setup.h"
#include "engine/xwp/model/part_ptr.h"
#include "engine/xwp/model/slide_info.h"
#include "engine/xwp/model/small_records.h"
#include "engine/xwp/model/wrap_rects.h"

namespace kx {

class CLine;
class CLineList;
class CPageList;
class CWpDocument;
class EngineBitmap;
class PageLayout;
struct CSectionBreak;

struct VideoEntry {
    int32_t frameId = 0;
    RefString path;
    bool present = true;
};

// The state of the text flow at the start of a page, from which the layout can continue.
struct FlowState {
    std::shared_ptr<const CSectionBreak> section;  // in force; null for none
    int32_t lastFootnote = 0;                      // the highest number referred to
    int32_t pageNumber = 0;                        // of this page; 0 until it is laid out
    std::optional<int32_t> shownNumber;            // once a section has set the numbers

    friend bool operator==(const FlowState&, const FlowState&) = default;
};

class CPage {
public:
    explicit CPage(CPageList* owner = nullptr);
    ~CPage();
    CPage(const CPage&) = delete;
    CPage& operator=(const CPage&) = delete;

    CPageSize m_Size;
    CPageSetup m_Setup;
    bool m_bSetupChanged = false;       // by a section
    bool m_bDividedBySections = false;  // continuous ones have added rows to the setup
    CHeaderFooterSettings m_HeaderSettings;
    CHeaderFooterSettings m_FooterSettings;

    const std::unique_ptr<CFrameList> m_pColumns = std::make_unique<CFrameList>();
    const std::unique_ptr<CFrameList> m_pPageFrames = std::make_unique<CFrameList>();
    CWrapRectTable m_WrapRects;  // of the last layout
    FlowState m_Flow;
    bool m_bLookedAhead = false;  // where its text ends depends on frames or notes that later pages have
    std::shared_ptr<const CSectionBreak> m_pSection;  // from which it has its format; null for none

    CPageList* m_pOwnerList;
    int32_t m_nPageNumber = 1;  // its place in that list; the list keeps it right
    int32_t m_nMasterPage = 1;  // the number of its master page, 0 for none
    bool m_bUsesMaster = true;
    bool m_bShowsMasterFrames = false;
    bool m_bDirty = false;     // must be drawn again: setDirty
    bool m_bChanged = false;   // must be saved again
    bool m_bPrepared = false;  // for the current zoom
    bool m_bTemplateUse = true;

    // ---- Note pages
    std::unique_ptr<CFrame> m_pBackground;  // below everything
    std::unique_ptr<CFrame> m_pOverlay;     // above everything, while m_bDrawOverlay
    int32_t m_nBackgroundIndex = -1;
    bool m_bDrawOverlay = true;
    int32_t m_nTemplate = 0;
    uint32_t m_nTemplateFlags = 0;
    RefString m_Name;
    RefString m_DrawHistory;  // path of the recorded strokes
    std::vector<RefString> m_Tags;
    std::vector<RefString> m_VoiceRecords;  // paths
    std::vector<VideoEntry> m_VideoList;
    uint8_t m_nFavorite = 0;

    // ---- Slides
    SlideInfo m_Slide;
    std::optional<SlideTransition> m_Transition;
    std::vector<BuildStep> m_BuildSteps;

    // ---- Where it belongs
    CWpDocument* getDocument() const;  // null outside of a document
    // Null while master pages are edited themselves.
    CPage* getMasterPage(const CWpDocument* document) const;
    void clearMasterRef();
    // The floating frames among which this page's are.
    CFrameList& getDocFrameList(CWpDocument& document) const;
    // Whether the next page has another size, margins or columns. False for the last page.
    bool setupDiffersFromNext() const;

    // ---- Text and frames. Null when there is none.
    CLine* getFirstLine() const;
    CLine* getLastLine() const;
    CLineList* getFirstTextBody() const;
    CFrame* getHeaderFrame() const;
    CFrame* getFooterFrame() const;
    CFrame* getNoteAreaFrame() const;
    CFrame* getPlaceholderFrame() const;
    CFrame* findNoteAreaById(int32_t id) const;
    CFrame* findFrameById(int32_t id) const;  // among the page's frames
    CFrame* getFirstFloatingFrame() const;    // of those with no place in the text
    CFrame* getLastFloatingFrame() const;

    VxRect getBodyRect() const;  // between the margins
    // What header and footer leave of a column, and if asked for the note area too.
    VxRect getTextArea(const CFrame& frame, bool aboveNotes) const;

    // The text of floating frames, then that of the columns, a line feed behind each.
    std::u16string getPlainText() const;
    // The text of the title placeholder; null without one or outside of a slide document.
    std::optional<std::u16string> getSlideTitle() const;
    // No objects, no notes and no text; isBlank allows a lone paragraph mark.
    bool isEmpty() const { return !getFirstLine() && !hasObjectsOrNotes(); }
    bool isBlank() const;

    void reflow();
    // Moves the whole text that starts here to the first column of another page. The caller must lay it out.
    void moveBodyTextTo(CPage& target);

    // ---- Cached images
    void setDirty(bool dirty = true);  // drops them
    EngineBitmap* getCachedImage() const { return m_pCachedImage.get(); }
    void setCachedImage(std::unique_ptr<EngineBitmap> image);
    void setCachedImage2(std::unique_ptr<EngineBitmap> image);
    std::unique_ptr<EngineBitmap> cloneCachedImage() const;  // null without one
    bool copyCachedImage(EngineBitmap& target) const;
    PartPtr<PageLayout> m_pLayoutCache;
    // Those of its frames.
    void releaseOverlays(CacheRelease what);
    void releaseAll(CacheRelease what);

    // ---- The build of a slide, step by step from -1, before the first
    int32_t getBuildStepCount() const { return static_cast<int32_t>(m_BuildSteps.size()); }
    // False when there is no further step.
    bool advanceBuildStep(int32_t& step, bool forward) const;
    // Of an object, or of a paragraph of its text.
    bool isShownAtBuildStep(int32_t step, int32_t objectId, int32_t paragraph = -1) const;

private:
    bool hasObjectsOrNotes() const;

    std::unique_ptr<EngineBitmap> m_pCachedImage;
    std::unique_ptr<EngineBitmap> m_pCachedImage2;
};

// Pages are numbered from 1.
class CPageList {
public:
    // With one empty page.
    explicit CPageList(CWpDocument* document = nullptr);
    ~CPageList();

    CWpDocument* getDocument() const { return m_pDocument; }
    int32_t getCount() const { return static_cast<int32_t>(m_Pages.size()); }
    CPage* getPage(int32_t number) const;  // null outside 1..count
    auto begin() const { return m_Pages.begin(); }
    auto end() const { return m_Pages.end(); }

    CPage* append(std::unique_ptr<CPage> page) { return insertPageAt(getCount() + 1, std::move(page)); }
    // The later pages move up. Null for a place outside 1..count + 1.
    CPage* insertPageAt(int32_t number, std::unique_ptr<CPage> page);
    // Up to the end at most. What floats on a removed page stays in the document, on no page.
    void removePages(int32_t first, int32_t count);
    void removeAllPages() { removePages(1, getCount()); }
    // Removes the pages and returns them. Frames that float on them still point to them.
    std::vector<std::unique_ptr<CPage>> takePages(int32_t first, int32_t count);

    // Needed after an insertion without renumberPages.
    void renumber(int32_t from = 1);
    void clearMasterRefs();

private:
    CWpDocument* m_pDocument;
    std::vector<std::unique_ptr<CPage>> m_Pages;
};

}  // namespace kx
