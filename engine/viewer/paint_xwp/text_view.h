// The open document with all that the files of this folder work on. The context and the command engine both
// know zoom, scroll position and current page: making one of these brings the engine up to date with the
// context, and the context follows the engine by itself.
#pragma once

#include "engine/viewer/paint_xwp/view_memory.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

class WpDocumentHost;

class TextView {
public:
    // Throws std::logic_error when the context has no word-processor document.
    explicit TextView(EngineContext& context);

    EngineContext& context;
    CWpDocument& document;
    CCmdEngine& engine;
    XwpViewMemory& memory;

    bool isWebLayout() const { return document.m_bContinuousView; }
    bool isSinglePage() const { return !isWebLayout() && engine.m_nLayoutMode == LayoutMode::singlePage; }
    int32_t getPageCount() const { return document.getActivePages().getCount(); }
    XwpViewState getState() const;

    // Reads and lays out what the view would show at this position.
    void loadFor(VxPoint scroll);
    // Scrolls there as far as the document goes.
    void scrollTo(VxPoint scroll);
    // Among wider pages, the view may lie beside the current one although that fits into it.
    void showPageWidth();
    // Has the long page as wide as the view, with the same text at its top. Nothing for other layouts.
    void fitTextToView();
    // Updates the page count of the context and of the app's getters.
    void publishPages();

private:
    TextView(EngineContext& context, WpDocumentHost& host);
};

// Has the context follow the engine from now on, or no longer.
void LinkView(EngineContext& context);
void UnlinkView(EngineContext& context);

}  // namespace kx
