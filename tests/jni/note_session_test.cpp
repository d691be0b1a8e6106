/*
 * Has a Java process write a note, cover it, lock and unlock it and import a PDF, and compares all
 * its answers with one transcript. The PDF and both pictures must lie in the folder beforehand,
 * under the names the program uses, since none are passed to it.
 */
#include "tests/jni/java_program.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx::pdf {
namespace {

TEST(NoteSessionTest, ANoteIsWrittenCoveredAndLockedThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    PdfBuilder book;
    // Each page has its own word, so that the five pages can be told apart. Their 400 by 600
    // becomes the 200x300 of the imported page images.
    for (const char* text : {"one", "two", "three", "four", "five"})
        book.addPage({Text(30, 500, text), "", "", 400, 600});
    WriteTestFile(folder / "book.pdf", book.bytes());
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");
    std::filesystem::copy_file(KX_TEST_DATA "/viewer/page_shapes.png", folder / "sign.png");

    const std::string heard = RunJavaProgram(folder, "NoteSession");
    // While the note is locked its properties answer -5, and opening gives -5 and -22 before it
    // gives 0. Once it is unlocked, the properties answer 1 again.
    EXPECT_EQ(heard,
              R"(3 pages; tags home, sweet|work; favourite true; named 3; r7; toolbar 2
recording voice.3gp; video /films/cat.mp4; signature true Signed:; overlay true
place on [1, 2]: at home & <away>
saved: 1
open: 0
same pixels: true
3 pages; tags home, sweet|work; favourite true; named 3; r7; toolbar 2
recording voice.3gp; video /films/cat.mp4; signature true Signed:; overlay true
place on [1, 2]: at home & <away>
bookclip: 0
open: 0
last position: page 3
1 bookclip: page 3
properties: 1 [false, true, true, true, 12, 0, 3]
images: 4/1 200x283 4/2 200x283 4/3 200x283 1/12 27x19
images: 4/1 200x283 4/3 200x283 1/2 192x96 2/0 192x96 4/2 192x96
lock: 1 1; check: -22 1
properties: -5 [true, false, false, false, 2, 0, 0]
open: -5
open: -22
open: 0
same pixels: true
saved: 1
unlock: -22 1
properties: 1 [false, true, true, true, 2, 0, 3]
images: 1/2 192x96 2/0 192x96
left behind: [vexainfo.dat]
preview: true, of another page: true
imported: 5
properties: 1 [false, false, false, false, 5, 9, 5]
images: 4/1 200x300 4/2 200x300 4/3 200x300 4/4 200x300 1/5 192x96
open: 0
5 different pages
)");
}

}  // namespace
}  // namespace kx::pdf
