// To look at the report's pages, and to get its layout anew after a change that was meant, name a folder in
// KX_KEEP_PICTURES.
#include <gtest/gtest.h>

#include "tests/support/independent.h"
#include "tests/xwp/painted_document.h"
#include "tests/xwp/report_document.h"
#include "tools/inspect/inspect.h"

namespace kx {
namespace {

TEST(ReportPages, AreLaidOutAndPaintedAsSomebodyHasSeenThem) {
    Report report;
    const char* keep = std::getenv("KX_KEEP_PICTURES");
    const std::string layout = DumpOf(report);
    if (keep) WriteTestFile(keep + std::string("/report.txt"), layout);
    EXPECT_EQ(layout, ReadTestFile(KX_TEST_DATA "/xwp/report.txt"));

    int32_t headings = 0;
    for (const auto& page : report.m_Pages) {
        EngineBitmap bitmap;
        ASSERT_TRUE(renderToBitmap(*page, 144, 100, bitmap));
        if (keep)
            bitmap.saveToFile(keep + ("/report" + std::to_string(page->m_nPageNumber) + ".png"), kFormatPng);
        const VxRect heading = BoundsOfColor(bitmap, Report::kHeadingFill);
        headings += heading.width() > 5000 && heading.height() < 400;
    }
    EXPECT_EQ(headings, 3);
    EXPECT_EQ(DumpOf(report), layout);  // painting changes nothing
}

}  // namespace
}  // namespace kx
