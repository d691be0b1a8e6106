#include "tests/support/independent.h"

namespace kx {
namespace {

// Longer runs, and runs on other documents, are made by hand: see Monkey.java.
TEST(Monkey, FindsNoDefectInAnyKindOfDocument) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    std::filesystem::copy_file(KX_TEST_DATA "/image/color.jpg", folder / "photo.jpg");

    const std::string documents =
        "new.tvk new.docx new.pptx new.ppt new.xlsx photo.jpg " KX_TEST_DATA "/doc/letter.doc " KX_TEST_DATA
        "/workbook/budget.xls " KX_TEST_DATA "/xwp/report.txt";
    const std::string command =
        "cd '" + folder.path() +
        "' && LC_ALL=C.UTF-8 java -Djava.io.tmpdir=. -Dmonkey.patience=120 -cp " KX_HOST_CLASSES
        " host.Monkey " KX_LIBRARY_FOLDER " 1 500 " +
        documents + " >heard 2>&1";
    EXPECT_EQ(std::system(command.c_str()), 0);
    EXPECT_EQ(ReadTestFile(folder / "heard"), "");
}

}  // namespace
}  // namespace kx
