// The fixture of tests that work on an open presentation as its user would.
#pragma once

#include "engine/api/protocol/events_slides.h"
#include "engine/api/protocol/events_text.h"
#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/results.h"
#include "engine/common/text/utf8.h"
#include "engine/xwp/frame/frame.h"
#include "engine/xwp/model/slide_source.h"
#include "engine/xwp/view/cmd_engine.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/ppt/presenter.h"
#include "tests/support/independent.h"

namespace kx::ppt {

// Runs the engine for a test that acts through touches and requests and then looks at the
// document, the last drawn frame or the thumbnails. The listener fills screen, frames and
// thumbnails while a request is being served, so they are up to date when send() returns.
// Positions are twips on the current page. onScreen() turns them into pixels by the present view,
// so a converted point does not hold after a scroll or a change of page. Slides count from 1.
class Presentation : public ::testing::Test, protected Presenter {
protected:
    Presentation() {
        listener = [this](const ResultRecord& result) {
            if (result.data.holds<SlideResult>()) {
                const auto& slide = result.data.as<SlideResult>();
                // A slide that comes without pixels leaves a dash in place of its title.
                thumbnails += slide.pixels ? Utf16ToUtf8(slide.title) + ' ' : "-";
            }
            if (result.code != ResultCode::drawn) return;
            const auto& picture = result.data.as<PictureResult>();
            // Copied, since the tests look at it after the callback has returned.
            screen.assign(picture.pixels, picture.pixels + picture.width * picture.height);
            ++frames;
        };
    }

    void open(const deck::Streams& streams) {
        streams.writer().commit((folder / "a.ppt").c_str());
        Presenter::open(folder / "a.ppt");
    }
    static std::string titles() {
        std::u16string all;
        // Asks for slides by number until there is none, so those that were unread have their
        // titles here too.
        for (int32_t slide = 1; const CPage* page = LoadSlideIntoPage(document(), slide); ++slide) {
            const std::u16string title = page->getSlideTitle().value_or(u"_");
            all += title.substr(0, title.find_first_of(u"\r\n")) +
                   (slide == context().currentPage ? u"* " : u" ");
        }
        return Utf16ToUtf8(all);
    }
    static int32_t readSlides() {
        return std::ranges::count_if(document().m_Pages,
                                     [](const auto& page) { return !page->m_Slide.isUnread; });
    }
    static CFrame& frameOf(int32_t slide, uint32_t shapeId) {
        const CPage* page = LoadSlideIntoPage(document(), slide);
        // Shape ids repeat from slide to slide, so the page has to match too. The shape must
        // exist, as the result is dereferenced.
        return *std::ranges::find_if(document().m_Frames, [&](const CFrame& frame) {
            return frame.m_pPage == page && frame.m_nShapeId == shapeId;
        });
    }
    static VxPoint onScreen(VxPoint twips) {
        return document().m_CmdEngine->docToScreenPoint(document().m_Pages.getPage(context().currentPage),
                                                        twips);
    }
    // 800 is the screen width given at the start. Before the first frame at() throws.
    uint16_t pixelAt(VxPoint twips) const { return screen.at(onScreen(twips).y * 800 + onScreen(twips).x); }
    static void touch(TouchEvent::Kind kind, VxPoint twips) {
        send(EventCode::touch, TouchEvent{kind, onScreen(twips)});
    }
    static void tap(VxPoint twips) {
        touch(TouchEvent::Kind::down, twips), touch(TouchEvent::Kind::up, twips);
    }
    // Into the text of the shape there, where it is touched.
    static void typeAt(VxPoint twips, const std::string& text) {
        tap(twips);
        // The first tap may select the shape instead of setting the caret in its text.
        if (!document().m_ObjectSelection.isEmpty()) tap(twips), touch(TouchEvent::Kind::select, twips);
        send(EventCode::insertText,
             InsertTextEvent{.text = text, .committed = 1, .length = int32_t(text.size())});
    }
    static void goTo(int32_t slide) { send(EventCode::goToPage, NumberEvent{slide}); }

    TestFolder folder;
    std::vector<uint16_t> screen;
    int frames = 0;
    std::string thumbnails;
};

}  // namespace kx::ppt
