/*
 * Writes a set of presentations, some of them made to be refused, then runs the Java program
 * SlideSession over their folder and compares its output with a fixed transcript. The files have
 * to exist before the program starts, and their names appear in the transcript.
 */
#include "tests/jni/java_program.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/pptx/pptx_deck.h"
#include "tests/support/independent.h"

namespace kx::ppt {
namespace {

using namespace deck;

// Two shapes that appear, and then a wipe, a wheel and a cover.
Deck Show() {
    // The return type turns the Shape into the bytes that are joined with the title's; the
    // optional last argument carries the animation.
    const auto box = [](uint32_t id, const VxRect& rect, uint32_t color, const Bytes& more = {}) -> Bytes {
        return Shape{.id = id, .box = rect, .properties = {{Property::fillColor, color}}, .clientData = more};
    };
    Deck show;
    show.slides = {{Title(10, u"Show") + box(11, {500, 1500, 2500, 3500}, 0x0000FF, Animation(1)) +
                    box(12, {3000, 1500, 5000, 3500}, 0xFF0000, Animation(2))}};
    // One slide for each effect, in the order named above. The transcript has one line about
    // transition frames for each of the three.
    for (const auto& [effect, color] :
         {std::pair{0x0A00, 0x80FF80}, {0x1A04, 0x00C0FF}, {0x0404, 0xFFC0C0}}) {
        show.slides.push_back(
            {.shapes = box(11, {0, 0, 5760, 4320}, color) + Title(10, u"Next"),
             .records = Atom(RT_SlideShowSlideInfoAtom, U32({0, 0}) + U16({effect, 1, 0, 0}))});
    }
    return show;
}

void WriteFiles(const TestFolder& folder) {
    const Streams show = Show().streams();
    show.writer().commit((folder / "show.ppt").c_str());
    // This file and the next reuse the sound document stream and change only what follows it, so
    // the two different errors in the transcript, -5 and -2, come from that difference alone.
    Streams{show.document, show.currentEdit, 0xF3D1C4DF}.writer().commit((folder / "protected.ppt").c_str());
    Streams{show.document, 0}.writer().commit((folder / "damaged.ppt").c_str());
    std::filesystem::copy_file(KX_TEST_DATA "/office/protected.pptx", folder / "protected.pptx");

    // The modifyVerifier element is the one thing put into this presentation part; its slide is
    // left empty.
    WriteTestFile(folder / "reserved.pptx",
                  *pptx::BuildDeck({{"presentation", "<modifyVerifier/>"}, {"slide1", ""}}));
}

TEST(SlideSessionTest, PresentationsAreMadeEditedPlayedAndRefusedThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    WriteFiles(folder);
    const std::string heard = RunJavaProgram(folder, "SlideSession");
    EXPECT_EQ(heard, R"(shape moved by: 200
duplicate: [Talk][Talk][Second]
move: [Talk][Second][Talk]
delete: [Second][Talk]
undo: [Talk][Second][Talk]
all undone: []
saved: 1
reopened: [Second][Talk]say|this
one: OnPptDrawSlidesBitmap(2)
master: OnPptDrawSlidesBitmap(1)
note: OnPptOnDrawSlidenote(2)
inserted: seen
down: seen OnPptSlideMoveNext()
up: seen OnPptSlideMovePrev()
deleted: seen OnPptSlideDelete()
cleared: []
upright again: true
builds: 3
transition has frames: true
transition has frames: true
transition has frames: true
pen: 1 true
pen is gone: true
editor is back: true
protected.ppt: -5
damaged.ppt: -2
protected.pptx: -5
with its password: 0 1
read-only: []
)");
}

}  // namespace
}  // namespace kx::ppt
