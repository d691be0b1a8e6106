/*
 * Has a Java process open and save a large file, ask for room for an import and terminate, and
 * compares the progress and answers it prints.
 */
#include "tests/jni/java_program.h"

namespace kx {
namespace {

TEST(LargeFileSessionTest, TheAppHearsHowFarWorkIsAndWhatTheMemoryCannotHold) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    EXPECT_EQ(RunJavaProgram(folder, "LargeFileSession"), R"(open: [0] to 100 %
and save: [0, 1]
loaded: true, room for an import: false
view: OnEditOrViewMode(0, 0)
end: seen
terminated: false
terminated: true
loaded: true
)");
}

}  // namespace
}  // namespace kx
