/*
 * Writes small PDFs with PdfImageWriter into a temporary folder and reads them back, with the
 * pdfinfo and pdfimages programs and with the engine's own parser and renderer through OpenPdf. In
 * the first two tests pages go in through addPage and finish completes the file before it is read.
 * The last test checks that the target stays as it was when no finish succeeds.
 */
#include <gmock/gmock.h>

#include "engine/common/errors.h"
#include "engine/image/codec/image_detect.h"
#include "engine/pdf4/export/image_pdf_writer.h"
#include "tests/pdf4/open_pdf.h"

namespace kx::pdf {
namespace {

EngineBitmap Plain(uint32_t colour) {
    EngineBitmap picture;
    picture.create(60, 40);
    picture.fill(colour);
    return picture;
}

TEST(PdfExport, OtherProgramsReadThePagesAndGetTheirPicturesUnchanged) {
    const TestFolder folder;
    const HeapBlock jpeg = Plain(0xFF0000).encodeToBuffer(kFormatJpeg);
    PdfImageWriter writer(folder / "out.pdf", {0, 0, 595, 842}, 3);
    writer.addPage(3, {0, 0, 300, 200}, JpegImage{.width = 60, .height = 40, .bytes = jpeg.span()});
    writer.addPage(1, {0, 0, 595, 842}, Plain(0x0000FF));
    writer.finish();

    const std::string tools =
        "cd '" + folder.path() +
        "' && pdfinfo out.pdf >info 2>warnings && pdfimages -j out.pdf image 2>>warnings";
    ASSERT_EQ(std::system(tools.c_str()), 0);
    EXPECT_EQ(ReadTestFile(folder / "warnings"), "");
    EXPECT_THAT(ReadTestFile(folder / "info"), testing::ContainsRegex("Pages: +2\n"));
    // pdfimages counts from 000, so the JPEG, added first but as page 3, must come second in the
    // file, with its bytes copied and not encoded again.
    EXPECT_EQ(ReadTestFile(folder / "image-001.jpg"), TextOf(jpeg));

    OpenPdf pdf(ReadTestFile(folder / "out.pdf"));
    // Page 2 is the one added as 3: the gap in the numbers is closed.
    EXPECT_EQ(pdf.document.file().pageSizeInPoints(2), (PixelSize{300, 200}));
    EXPECT_EQ(ShareOfDifferentPixels(*pdf.renderer.renderPage(1, {60, 40}), *Plain(0x0000FF).pixels(), 16),
              0);
}

TEST(PdfExport, AsLongAsAPageHasFewColoursNoneOfThemChanges) {
    const TestFolder folder;
    for (const int32_t colours : {256, 257}) {
        EngineBitmap picture = Plain(0);
        // The largest value is 256 * 251 = 64256, which fits 16 bits, so each pixel set here has a
        // different colour.
        for (int32_t i = 0; i < colours; ++i)
            picture.pixels()->row16(i / 60)[i % 60] = static_cast<uint16_t>(i * 251);
        PdfImageWriter writer(folder / "out.pdf", {0, 0, 60, 40}, 1);
        writer.addPage(1, {0, 0, 60, 40}, picture);
        writer.finish();
        OpenPdf pdf(ReadTestFile(folder / "out.pdf"));
        const double changed =
            ShareOfDifferentPixels(*pdf.renderer.renderPage(1, {60, 40}), *picture.pixels(), 0);
        EXPECT_EQ(changed == 0, colours == 256) << colours;
    }
}

TEST(PdfExport, AFailureLeavesTheOldFile) {
    const TestFolder folder;
    WriteTestFile(folder / "out.pdf", "old");
    {
        PdfImageWriter writer(folder / "out.pdf", {0, 0, 10, 10}, 1);
        EXPECT_THROW(writer.addPage(2, {}, Plain(0)), EngineError);
        EXPECT_THROW(writer.addPage(1, {}, EngineBitmap()), EngineError);
        EXPECT_THROW(writer.finish(), EngineError);
        // This page is valid, but finish is not called again, so the destructor must not replace
        // the old file.
        writer.addPage(1, {0, 0, 10, 10}, Plain(0));
    }
    EXPECT_EQ(ReadTestFile(folder / "out.pdf"), "old");
    EXPECT_THROW(PdfImageWriter(folder / "none/out.pdf", {}, 1), EngineError);
}

}  // namespace
}  // namespace kx::pdf
