// The order of the pages on the view: one at a time, or all in one strip. The strip has its own pages: those
// near the screen, each with its tiles. It places, renders and paints them itself.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "engine/api/results.h"
#include "engine/common/geometry.h"
#include "engine/viewer/page_view.h"

namespace kx {

struct EngineContext;
struct EngineMessage;

class PageLayoutView {
public:
    explicit PageLayoutView(EngineContext& context) : m_context(context) {}

    bool isContinuous() const { return m_mode == 1; }
    // 0 single pages, 1 a strip. Returns whether the mode has changed.
    bool setMode(int32_t mode);

    // Where a page stands on a screen of this size: centred, with room for its shadow.
    static VxPoint centredPosition(VxPoint pageSize, VxPoint screenSize);
    // The empty rectangle for a page that is not in the strip.
    VxRect pageRect(int32_t page) const;

    // ---- Its pages. Those that are not near the screen are unknown here.
    // Begins anew with this page.
    void reset(int32_t page, int32_t mode);
    // The page was read, or is to be read again.
    void setPage(int32_t page, std::shared_ptr<MemoPage> content);
    void releasePage(int32_t page);
    // In the order of the document; only those that were read.
    void forEachPage(const std::function<void(int32_t page, MemoPage& content)>& visit) const;
    // A page has this size; larger ones widen the strip. True when the pages on the screen have moved for it.
    bool notePageSize(int32_t page, PageSize size);

    // ---- The strip's part of the requests
    void goToPage(const EngineMessage& request);
    void handleViewModeMessage(const EngineMessage& request);
    void handleSettingMessage(const EngineMessage& request);
    void handleScreenMessage(const EngineMessage& request, bool layoutChanged);
    void invalidateSheetTiles();
    // Starts a job when a page near the view needs to be drawn, else shows the view.
    void requestRender(const EngineMessage& request);

    // For the turned device; the picture that there is at once.
    PictureResult pivotScreen(int32_t width, int32_t height);
    bool isFirstPageFitted() const;
    size_t tileBytes() const;

    // ---- Around a job
    // Makes the entry of the current page current, and reads the page when that is due.
    bool prepareCurrentPage(const EngineMessage& request);
    void renderCurrentPage(const EngineMessage& request);
    // Reads and draws the pages on the screen, each shown when it is done, and then those near it.
    void renderVisible(const EngineMessage& request);
    void makeThumbnails();
    // After more of the document has been read.
    void afterReload(const EngineMessage& request, bool invalidate);

private:
    EngineContext& m_context;
    int32_t m_mode = 0;
};

}  // namespace kx
