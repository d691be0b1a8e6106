#include "tests/jni/java_program.h"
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

    std::string documents = "new.tvk new.docx new.pptx new.ppt new.xlsx photo.jpg";
    for (const char* file : {"doc/letter.doc", "workbook/budget.xls", "xwp/report.txt"})
        documents += " " + TestDataPath(file);
    const std::string heard =
        RunJavaProgram(folder, "-Dmonkey.patience=120 host.Monkey", "1 500 " + documents);
    EXPECT_EQ(heard, "");
}

}  // namespace
}  // namespace kx
