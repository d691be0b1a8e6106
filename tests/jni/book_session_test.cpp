/*
 * Runs the Java program BookSession on a protected workbook with two further arguments, one of
 * them beyond ASCII, and compares its whole output as one string. A missing, extra or moved line
 * therefore fails the test. Sanitizer builds skip it.
 */
#include "tests/jni/java_program.h"
#include "tests/support/independent.h"

namespace kx::sheet {
namespace {

TEST(BookSessionTest, AProtectedWorkbookIsLookedThroughAndPrinted) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    const std::string heard =
        RunJavaProgram(folder, "BookSession", TestDataPath("office/protected.xls") + " SésameЖ1 secret");
    EXPECT_EQ(heard, R"(refused -5
refused -22
sheets [Sheet1]
scroll changes the screen
zoom changes the screen
fling changes the screen
unzoom changes the screen
keeps its place true
back changes the screen
as at the start true
found in A1
printed 1
font preview
)");
}

}  // namespace
}  // namespace kx::sheet
