#include "tests/jni/java_program.h"
#include "tests/support/independent.h"
#include "tests/support/pdf_builder.h"

namespace kx::pdf {
namespace {

TEST(PdfSessionTest, AReaderGetsAroundThroughTheNatives) {
#ifdef KX_SANITIZE
    GTEST_SKIP() << "A plain Java machine cannot load a library with sanitizers.";
#endif
    // On the host's screen a point of these pages is about two pixels.
    PdfBuilder file;
    std::string page;
    for (const char number : std::string("123456")) {
        page =
            file.addPage({Text(30, 568, "example") + Text(30, 436, std::string("left") + number, "/Sans 14") +
                              Text(30, 300, "below") + Text(240, 436, "right column", "/Sans 14") +
                              "1 0 0 rg " + (number == '6' ? "240" : "300") + " 100 60 60 re f",
                          "",
                          "/Annots [<</Subtype /Link /Rect [28 560 90 585] /A <</S /URI /URI "
                          "(example.org)>>>> <</Subtype /Text /Rect [200 20 220 40] /Contents (a note)>>]",
                          400, 600});
    }
    file.catalogEntries =
        "/Outlines <</First " + file.add("<</Title (The end) /Dest [" + page + "/Fit]>>") + ">>";
    const TestFolder folder;
    WriteTestFile(folder / "book.pdf", file.bytes());

    const std::string heard = RunJavaProgram(folder, "PdfSession", "book.pdf");
    EXPECT_EQ(heard, R"(open: page 1
turn: page 2
scroll: page 3
fling: page 4
The end
outline: page 6
search: page 5
search back: page 3
found 1
first: page 1
http://example.org
link: page 1
1: a note on page 1
2: a note on page 2
note: page 1
no annotations: page 1
hidden: true
annotations: page 1
left1
below
right column
select: page 1
100 x 150
thumbnail: page 1
pinch: page 1
width 1161
fit: page 1
two fingers: page 1
zoom 308 of 205 to 400
fit: page 1
reflow: page 1
width 800
zoom 100 of 25 to 200
pages: page 1
then a note on page 3
annotation: page 2
one at a time: page 2
fling: page 3
open: page 1
zoom: page 3
scroll: page 4
open again: page 4
same place: true
first: page 1
bookmark: page 4
same place: true
bookmark: page 2
no bookmark: page 1
page 4: page 4
bookmark: page 2
no bookmark: page 1
page 4: page 4
print: page 4
red from 420, 610 on 595 x 841
saved: 1
saved: 1
saved: 1
saved: 1
preview: red from 150, 220 on 200 x 300
preview: red from 120, 220 on 200 x 300
)");

    for (const auto& [name, pages] : {std::pair("docx", 2), {"tvk", 2}, {"pptx", 2}, {"chosen", 1}}) {
        // Debian's mutool says of every file that it lacks colour management.
        const std::string tools =
            "cd '" + folder.path() + "' && f=" + name +
            ".pdf && { pdfinfo $f | grep Pages: | tr -d ' ' && pdfimages -list $f | grep -c image && "
            "mutool draw -q -o page.png $f; } 2>&1 | grep -v 'ICC support' >said";
        ASSERT_EQ(std::system(tools.c_str()), 0);
        EXPECT_EQ(ReadTestFile(folder / "said"),
                  "Pages:" + std::to_string(pages) + "\n" + std::to_string(pages) + "\n")
            << name;
    }
}

}  // namespace
}  // namespace kx::pdf
