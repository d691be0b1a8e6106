// The app's side of the engine, without an app: opens a document of numbered pages and moves about in it
// through the exported function, as a hand would. Each tick of the timer takes 30 milliseconds.
#pragma once

#include <vector>

#include "engine/api/loop/gui_event.h"
#include "engine/api/protocol/events_document.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/api/state/globals.h"
#include "engine/viewer/open/document_driver.h"
#include "tests/viewer/fake_pages.h"
#include "tests/viewer/numbered_pages.h"

namespace kx {

class Hand {
public:
    using Picture = std::vector<uint16_t>;

    explicit Hand(NumberedPages& pages, VxPoint screen = {120, 200});
    ~Hand();

    static void listen(const ResultRecord& result);
    int32_t send(EventCode code, AnyRecord record = {});
    void open();
    void tick();
    // Until the engine wants its timer no more. False when that doesn't come.
    bool settle();

    // What the app was shown last, and what there is to see.
    const Picture& shown() const;
    Picture view() const;
    // The same place, with the same selection, in a view that was never anywhere else.
    Picture viewBuiltAfresh();

private:
    NumberedPages& m_pages;
    NumberedPages::Reader m_reader;
    PagePainterReplacement m_painter{PaintFakePage};
};

}  // namespace kx
