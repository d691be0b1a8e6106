/*
 * Has a Java process work on the pages, objects and history of an open note through the natives,
 * and compares its output with one transcript. The steps share that note, so their order is part
 * of the test: a page moved or deleted early decides what later lines show.
 */
#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(NotebookSessionTest, AnOpenNoteKeepsItsPagesObjectsAndHistoryThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");
    // The program knows this picture as sign.png, and the transcript repeats that name for the
    // drawing and the clip art.
    std::filesystem::copy_file(KX_TEST_DATA "/viewer/page_shapes.png", folder / "sign.png");

    // The page is given in two units that must agree: at 15 twips a pixel, 11906 by 16838 twips
    // round to 794 by 1123 pixels. Clearing the page Third leaves it empty but in place, and the
    // next line has its text back. Typing after an undo brings OnTavloClearRedo, and the status
    // falls from 22 to 20.
    EXPECT_EQ(RunJavaProgram(folder, "NotebookSession"), R"(inserted: seen
plain: seen OnTavloPageChange()
moved: seen
pages [Third][First][Second]
deleted: seen
pages [Third][Second]
cleared: seen
pages [][Second]
pages [Third][Second]
1 tag: work
favourite true true
named start
background:
background 3
template 7, planner true, revisions 1
text runs on: true 3 to 4
1 recording
no overlay: seen OnTavloShowDrawingImage(1)
drawing sign.png
1 video, 1 here: /films/cat.mp4 87 291 113 309
clip art sign.png
selected 1: 0 0 188 94, the file itself: true
touched 5
type 7
can be turned and resized: 1 1, then 0 0
3 true count
true 3 false
text words 0 0
number  5 0
frame  0 8
text: seen
selected text Anna
replaced: seen
boundary: seen
fields: seen OnTavloSetGroupObject(1)
field: Carla
caret: OnCaretInPos(1)
recognized: seen OnTavloInsertRecognizedStr(1)
caret again: 1
columns 2
signature: seen OnTavloInsertSignature(1)
signature removed: seen OnTavloDeleteSignature(1)
drawn: ffff0000 ffff0000, between them ffffffff
favourites: OnTavloObjectSearch(1, [1])
tags: OnTavloObjectSearch(0, [1])
clip art: OnTavloObjectTypeSearch(4, [1], [12])
first:
next: seen OnTavloMoveNextPageByFlick()
back: seen OnTavloMovePrevPageByFlick()
zoom: seen OnTavloSetZoomResult(1)
zoom: 200 -50 -60
page: 794 1123 8 8
in twips: 0 0 11906 16838
origin: 8 38 203 8
room for an import: true
grid: seen OnPreTimerStart() OnPreTimerStop()
page image: true
animation: OnTavloDrawAnimationImage(1)
undo: OnUndoOrRedo(0, 0, 0) OnTavloExternalUndo()
redo: OnUndoOrRedo(0, 0, 0) OnTavloExternalRedo()
undo: seen OnUndoOrRedo(0, 0, 0)
both are undone: true
status: 22
typed after undo: seen OnIMEInsertMode() OnTavloClearRedo()
status: 20
typed: seen OnIMEInsertMode() OnTavloReSetUndo()
status: 20
many steps: OnTavloDeleteExternalUndo()
app's background: seen OnTavloInsertImage()
shown again: seen
set in view mode: template 9, page 2 is last with 0 tags
)");
}

}  // namespace
}  // namespace kx
