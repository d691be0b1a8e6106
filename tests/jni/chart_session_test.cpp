/*
 * Has a Java process make, change, undo and save charts through the natives, and compares its
 * whole output with one transcript. No document is prepared here, so the program begins with an
 * empty folder and what it saves lands there.
 */
#include "tests/jni/java_program.h"
#include "tests/support/independent.h"

namespace kx::chart {
namespace {

TEST(ChartSessionTest, ChartsAreMadeChangedAndSavedThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    const std::string heard = RunJavaProgram(folder, "ChartSession");
    // The rows grow from 0-3 to 0-4 once the chart follows its cells, and the same description is
    // then expected again after each of the next two saves. A value lost in saving would show as a
    // difference between those lines.
    EXPECT_EQ(heard, R"(type 0, rows 0-3, Sales/, style 2, labels 0, size 10, axis 3
type 0, rows 0-3, Sales/Axis Title, style 42, labels 1, size 14, axis 7
undone: true
redone: true
moved 40 -100 40 -100
resized 0 0 -120 60
follows its cells: true
type 0, rows 0-4, Sales/Axis Title, style 42, labels 1, size 14, axis 7
saved 1
type 0, rows 0-4, Sales/Axis Title, style 42, labels 1, size 14, axis 7
saved 1
type 0, rows 0-4, Sales/Axis Title, style 42, labels 1, size 14, axis 7
style 2, transparency 0
style 42, transparency 0
filled: true, can be turned: 0
takes effects of pictures: false
translucent: true
undone: true
moved 30 40 30 40
resized 0 0 -90 -60
saved 1
looks as before: true
style 42, transparency 60
saved 1
a picture
saved 1
style 2, transparency 0
type 0.0, Sales/Tons, [North, South] [43, 25, 35, 24, 44, 18]
style 42, transparency 0
type 1.1, Harvest/Tons, [North, South] [43, 25, 35, 24, 44, 18]
filled: true, can be turned: 0
takes effects of pictures: false
translucent: true
undone: true
moved 30 40 30 40
resized 0 0 -90 -60
saved 1
looks as before: true
style 42, transparency 60
type 1.1, Harvest/Tons, [North, South] [43, 25, 35, 24, 44, 18]
saved 1
a picture
)");
}

}  // namespace
}  // namespace kx::chart
