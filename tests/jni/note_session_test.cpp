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
    for (const char* text : {"one", "two", "three", "four", "five"}) book.addPage({Text(30, 500, text), "", "", 400, 600});
    WriteTestFile(folder / "book.pdf", book.bytes());
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");
    std::filesystem::copy_file(KX_TEST_DATA "/viewer/page_shapes.png", folder / "sign.png");

    const std::string command = "cd '" + folder.path() +
                                "' && LC_ALL=C.UTF-8 java -Xcheck:jni -Djava.io.tmpdir=. -cp " KX_HOST_CLASSES
                                " NoteSession " KX_LIBRARY_FOLDER " >heard 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(ReadTestFile(folder / "heard"), R"(@@)");
}

}  // namespace
}  // namespace kx::pdf
