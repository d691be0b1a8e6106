/*
 * Writes a short letter.txt into a fresh folder, runs the Java program ViewSession there and
 * compares everything it prints with a fixed transcript. The transcript includes the callbacks
 * with their arguments, so their order and numbers are checked along with the results.
 */
#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(ViewSessionTest, SlidesAndTextsAreLookedAtThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    // The file's name comes back in the label line of the transcript, so it cannot be changed here
    // alone.
    WriteTestFile(folder / "letter.txt", "Dear reader");

    EXPECT_EQ(RunJavaProgram(folder, "ViewSession"), R"(around the page: ff336699
new: seen OnNewDoc(1) OnIsHintTextID(1)(2)
turned while it is drawn: seen OnIsHintTextID(2)(2)
screen: 1200 x 800
closed while it is drawn: seen OnCloseDoc()
the next one is open: true
loaded: true true
view: seen OnEditOrViewMode(0, 0)
closer: seen
place: nX=97 nWidth=990 nHeight=742
farther: seen
turned: seen
turned back: seen
map beside the page: 1
word: seen
next word: seen
word after that: seen
no word: seen
true szHyperText='a link' szHyperLink='http://example.org' bUse=1
link: OnPDFHyperLink(http://example.org)
marked anew:
on its side: seen
screen: 1200 x 800
upright: seen
screen: 800 x 1200
view: seen OnEditOrViewMode(0, 0)
search: seen OnSearchMode(3, 0, 0, 0)(32, 1, 1, 0)(1, 1, 1, 0)
search ends: seen
touched: words
link: OnPDFHyperLink(http://example.org)
thumbnail: OnDrawThumbnailBitmap(1, 3)
print: OnPrintMode(1, printimg_0001.jpg)(0, null)
printed: true
cancelled: OnPrintedCount(1)
printed: false
thumbnail: OnTavloDrawPageThumbnail(1, 0)
label: here letter.txt
clip in a missing folder: 1
clip: clip
clips: 0
typed while suspended: false
print without a document: OnPrintedCount(0)
)");
}

}  // namespace
}  // namespace kx
