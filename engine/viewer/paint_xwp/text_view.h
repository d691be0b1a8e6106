// The open document with the objects that the functions of this folder need. Zoom, scroll position and
// current page are stored both in the context and in the command engine: the constructor updates the engine
// from the context, and the context is updated when the engine changes.
#pragma once

#include "engine/viewer/paint_xwp/view_memory.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

class TrackedPlace;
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

    // Loads and lays out the pages that are visible at this position.
    void loadFor(VxPoint scroll);
    // Lays out the text as far as this place.
    void layOutUpTo(const TrackedPlace& place);
    // The position is limited to the scroll range.
    void scrollTo(VxPoint scroll);
    // Scrolls horizontally so that the current page is visible. Needed if other pages are wider.
    void showPageWidth();
    // In the web layout, makes the page as wide as the view, with the same text at its top. Does nothing in
    // other layouts.
    void fitTextToView();
    // Updates the page count of the context and of the app's getters.
    void publishPages();

private:
    TextView(EngineContext& context, WpDocumentHost& host);
};

// Start and stop updating the context when the engine changes.
void LinkView(EngineContext& context);
void UnlinkView(EngineContext& context);

}  // namespace kx
