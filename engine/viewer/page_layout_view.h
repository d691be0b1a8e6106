// The order of the pages on the view: one at a time, or all in one strip. The strip places, renders and
// paints its pages itself.
#pragma once

#include <cstdint>

#include "engine/api/results.h"
#include "engine/common/geometry.h"

namespace kx {

struct EngineMessage;

class PageLayoutView {
public:
    ~PageLayoutView();

    bool isContinuous() const { return m_mode == 1; }
    // 0 single pages, 1 a strip. Returns whether the mode has changed.
    bool setMode(int32_t mode);

    // Where a page stands on a screen of this size: centred, with room for its shadow.
    static VxPoint centredPosition(VxPoint pageSize, VxPoint screenSize);
    // The empty rectangle for a page that is not in the strip.
    VxRect pageRect(int32_t page) const;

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
    int32_t m_mode = 0;
};

}  // namespace kx
