/*
 * Runs the example programs that users are shown and checks the files and lines they produce. Both
 * tests first let example.Pages fill the folder, because the later programs open the documents it
 * writes there. The results are then read by other means as well: raw bytes, Python's zip module
 * and the host.Main program.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <sstream>

#include "tests/jni/java_program.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx {
namespace {

using testing::AllOf;
using testing::HasSubstr;

TEST(ExampleTest, TheReadmeShowsAnAppThatWorks) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const std::string readme = ReadTestFile(KX_TEST_DATA "/../../README.md"), begin = "```java\n";
    // Searching on from here finds the fence that closes the block, not the one that opens it.
    const size_t start = readme.find(begin) + begin.size();
    const TestFolder folder;
    WriteTestFile(folder / "Letter.java", readme.substr(start, readme.find("```", start) - start));
    RunJavaProgram(folder, "example.Pages", ".");
    // A ZIP archive keeps the names of its entries uncompressed, so the raw bytes show that a
    // picture went into the package.
    EXPECT_THAT(ReadTestFile(folder / "letter.docx"), HasSubstr("word/media/"));
    // RunJava does not add the library's folder as RunJavaProgram does, so it is given as an
    // option, which must stand before the source file. Java compiles that file as it starts it.
    const std::string app = "-Djava.library.path=" KX_LIBRARY_FOLDER " Letter.java ";
    EXPECT_THAT(RunJava(folder, app + "letter.docx ."),
                AllOf(HasSubstr("drawn\n"), HasSubstr("\nsaved: true\n")));
    // The comparison is exact, so nothing else may be printed, and the program must still end with
    // status 0.
    EXPECT_EQ(RunJava(folder, app + "none.docx ."), "not opened: -4\n");
    EXPECT_THAT(RunJavaProgram(folder, "host.Main", "text letter.docx"),
                HasSubstr("Dear reader, Spring on plot 12"));
    EXPECT_GT(ReadTestFile(folder / "pages.png").size(), 100'000);
}

TEST(ExampleTest, EverydayTasksAreDone) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    const TestFolder folder;
    RunJavaProgram(folder, "example.Pages", ".");
    pdf::PdfBuilder book;
    // The second Td is relative to the first: the baseline drops from 500 to 470, so the texts are
    // two lines, as they are in the output below.
    book.addPage(
        {.content = "BT /Sans 14 Tf 30 500 Td (Plot 12 gives 84 kg.) Tj 0 -30 Td (There is soup.) Tj ET",
         .width = 400,
         .height = 600});
    WriteTestFile(folder / "book.pdf", book.bytes());
    // A ZIP archive has its directory at the end, which this cut removes.
    WriteTestFile(folder / "damaged.docx", ReadTestFile(folder / "letter.docx").substr(0, 3000));
    std::filesystem::copy_file(KX_TEST_DATA "/office/protected.docx", folder / "protected.docx");
    // The active cell is merged with those below.
    RunPython(R"(
import zipfile
with zipfile.ZipFile(sys.argv[1]) as file: parts = {name: file.read(name) for name in file.namelist()}
sheet = "xl/worksheets/sheet1.xml"
parts[sheet] = parts[sheet].replace(b"</sheetData>", b'</sheetData><mergeCells><mergeCell ref="F1:F3"/></mergeCells>')
with zipfile.ZipFile(sys.argv[1], "w") as file:
    for name, part in parts.items(): file.writestr(name, part))",
              folder / "harvest.xlsx");

    // The quotes keep the last argument whole in the shell, and the UTF-8 locale that RunJava sets
    // lets its letters through.
    EXPECT_EQ(RunJavaProgram(folder, "example.Tasks", ". 'S\u00E9same\u04161'"), R"(saved: 1
saved: 1
the total is 155
saved: 1
Plot 12 gives 84 kg.
There is soup.
not opened: -4
not opened: -5
opened with its password
Sunday
The peas are up and beans too!
שלום
saved: 1
)");
    // Prints the text of the bold runs only. The replacement makes an element written with a space
    // before its slash match too.
    EXPECT_EQ(RunPython(R"(
import re, zipfile
text = zipfile.ZipFile(sys.argv[1]).read("word/document.xml").decode()
for run in re.findall("<w:r>.*?</w:r>", text):
    if "<w:b/>" in run.replace(" /", "/"): print(re.sub("<.*?>", "", run)))",
                        folder / "corrected.docx"),
              "Spring on plot 12\nfriends\nSaturday\nCrop\nSow\nHarvest\n");
    EXPECT_THAT(RunJavaProgram(folder, "host.Main", "dump note.tvk"),
                AllOf(HasSubstr("|Plot 12¶|"), HasSubstr("|● beans¶|"), HasSubstr("      table "),
                      HasSubstr("|March¶|"), HasSubstr("\n  picture ")));
    // This is the total that the tasks printed above, now read from the workbook.
    EXPECT_THAT(RunJavaProgram(folder, "host.Main", "text harvest.xlsx"), HasSubstr("155"));
}

}  // namespace
}  // namespace kx
