/*
 * Runs the Java program SheetSession on fruit.xlsx in a folder of its own and compares what it
 * prints with a fixed transcript. The comparison is of the whole text, so a line that is missing,
 * added or moved fails the test.
 */
#include "tests/jni/java_program.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

TEST(SheetSessionTest, AWorkbookIsMadeThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    const std::string heard = RunJavaProgram(folder, "SheetSession", "fruit.xlsx");
    // The steps build on one another: undo and redo follow the cut, and the filter works on sorted
    // rows. A change early in the program can therefore alter many of the later lines.
    EXPECT_EQ(heard, R"(new: [A1]
type: [E5]
point: [] =C2*D2
fill: [B5] 2024-03-04
sum: [SUM] =SUM(E2:E6)
shows 17.5
field -20
refused: [] =1+*
cancel: [E8]
format: [A7] Total of all fruit
lines: [A2] Pears
sort: [A2] Apples
menu [All, Ascending, Descending, Apples, Pears, Plums]
filter: [A2] Apples
search 3 0
search 32 0
search 1 0
find: [A5] Plums
search 3 0
search 32 0
search 32 0
search 32 0
search 32 0
search 0 0
match case: [A5] Plums
search 3 0
search 32 0
search 32 0
search 32 0
search 32 0
search 1 0
whole cell: [A5] Plums
search 3 0
search 49 2
replace: [A5] Plums
copy: [A10] Fruit
cut: [E11] =G11*D11
undo: [C11] 10
redo: [G11] 10
long: [A14] A text that runs over some of its neighbours
covers columns to 2
picture: [Picture 1]
cell type -1
font preview
keyboard: [B41] far
seen true
zoom: [B41] far
seen true
back: [A8]
area: [D21]
whole: [A2] Figs
sheets: [A2]
[Fruit list, Summary, Sheet2, Sheet3] 1
field -5
protect: [A2]
shows ₩35.00
saved 1
save: [A2]
modified false
)");
}

}  // namespace
}  // namespace kx::sheet
