/*
 * Puts a photo into a fresh folder, runs the Java program TextSession there and compares its whole
 * output with a fixed transcript. The photo is copied first, under the name photo.jpg, because the
 * program starts with the folder as it is.
 */
#include "tests/jni/java_program.h"
#include "tests/support/independent.h"

namespace kx {
namespace {

TEST(TextSessionTest, TextTablesObjectsAndHeadersAreEditedUndoneAndSavedThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");

    const std::string heard = RunJavaProgram(folder, "TextSession");
    EXPECT_EQ(heard, R"(composition is shown: true
word: editing
all undone: true
all redone: true
saved: 1
found: true
found: true
found: true
header undone: true
saved: 1
header: Head twice and more
found: true
found: true
hits are gone: true
copied: from a browser & back left right ● item
as HTML: true
)");
}

}  // namespace
}  // namespace kx
