#include "engine/viewer/output/print_pages.h"

#include <jpeglib.h>
#include <png.h>

#include <filesystem>

#include "engine/api/protocol/results.h"
#include "engine/api/state/status.h"
#include "engine/image/codec/image_detect.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/memo/memo_items.h"
#include "engine/viewer/memo/memo_table.h"
#include "engine/viewer/output/page_list.h"
#include "engine/viewer/output/screen_capture.h"
#include "engine/viewer/output/sheet_pieces.h"
#include "engine/viewer/view/grid_place.h"
#include "tests/support/independent.h"
#include "tests/viewer/view_of_page.h"

namespace kx {

namespace {

// 0xRRGGBB, one for each page.
constexpr uint32_t kColors[] = {0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0x00FFFF};
constexpr int32_t kPageCount = std::size(kColors);

// Pages of one colour each. The last ones are known only when the document is read on.
class ColoredPages : public DocumentReader {
public:
    int32_t pageCount() override { return m_known; }
    bool isComplete() override { return m_known == kPageCount; }
    // Adds one known page a call. Three of the five are known at first, so page 4 can be printed
    // only if the printer reads on.
    bool readOn(int32_t) override { return ++m_known > 0; }
    std::unique_ptr<MemoPage> readPage(int32_t number, MemoObject& document) override {
        if (number == broken) throw DamagedData("a broken page");
        const uint32_t color = kColors[number - 1];
        auto page = std::make_unique<MemoPage>();
        page->m_Header.m_nExtentX = page->m_Header.m_nExtentY = 3000;  // 200 pixels
        // The fill colour has red in its lowest byte, so the outer bytes of 0xRRGGBB change
        // places: 0xFFFF00 becomes 0x00FFFF.
        const auto style =
            document.internLineStyle({.m_nFillColor = (color & 0xFF) << 16 | (color & 0xFF00) | color >> 16});
        // Each box covers the whole page in the same colour, so drawing that stops early still
        // shows the right colour.
        for (int32_t count = number == endless ? 100'000 : 1; count > 0; --count) {
            auto& box = page->addItem<MemoStyledBox>();
            box.m_nStyle = style;
            box.m_Rect = {0, 0, 3000, 3000};
        }
        return page;
    }

    // The page that throws. Pages count from 1, so 0 matches none. Static, because the view owns
    // the reader and tests set this from outside.
    static inline int32_t broken = 0;
    static inline int32_t endless = 0;  // has more to draw than any page needs

private:
    int32_t m_known = 3;
};

std::vector<PrintResult> printed;
// For raw pixels, the value at (100, 100) is kept as decimal text in the file field, so tests need
// not follow the pixel pointer after the call.
void Record(const ResultRecord& result) {
    printed.push_back(result.data.as<PrintResult>());
    const PrintResult& page = printed.back();
    if (page.pixels) printed.back().file = std::to_string(page.pixels[100 * page.width + 100]);
}

struct Decoded {
    int32_t width = 0;
    int32_t height = 0;
    std::vector<uint8_t> rgb;

    // Rows are packed without padding, three bytes a pixel; x and y must lie inside the picture.
    uint32_t at(int32_t x, int32_t y) const {
        const uint8_t* pixel = rgb.data() + (y * width + x) * 3;
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    }
};

Decoded DecodePng(const std::string& path) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    EXPECT_TRUE(png_image_begin_read_from_file(&image, path.c_str())) << path;
    // The format has to be set between the two reads: both PNG_IMAGE_SIZE and the finishing read
    // depend on it.
    image.format = PNG_FORMAT_RGB;
    Decoded picture{static_cast<int32_t>(image.width), static_cast<int32_t>(image.height)};
    picture.rgb.resize(PNG_IMAGE_SIZE(image));
    EXPECT_TRUE(png_image_finish_read(&image, nullptr, picture.rgb.data(), 0, nullptr));
    return picture;
}

Decoded DecodeJpeg(const std::string& path) {
    const std::string file = ReadTestFile(path);
    jpeg_error_mgr errors;
    jpeg_decompress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_decompress(&jpeg);
    // The bytes are not copied here, so the file string must outlive the decompression.
    jpeg_mem_src(&jpeg, reinterpret_cast<const uint8_t*>(file.data()), file.size());
    jpeg_read_header(&jpeg, TRUE);
    // Reading the header sets a default colour space, so this must come after it and before the
    // start.
    jpeg.out_color_space = JCS_RGB;
    jpeg_start_decompress(&jpeg);
    Decoded picture{static_cast<int32_t>(jpeg.output_width), static_cast<int32_t>(jpeg.output_height)};
    picture.rgb.resize(static_cast<size_t>(picture.width) * picture.height * 3);
    while (jpeg.output_scanline < jpeg.output_height) {
        uint8_t* row = picture.rgb.data() + size_t{jpeg.output_scanline} * picture.width * 3;
        jpeg_read_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_decompress(&jpeg);
    jpeg_destroy_decompress(&jpeg);
    return picture;
}

// Compares channel by channel with a tolerance of 8, since JPEG does not keep colours exactly.
void ExpectColor(uint32_t color, uint32_t wanted) {
    for (int shift : {0, 8, 16}) EXPECT_NEAR(int(color >> shift & 255), int(wanted >> shift & 255), 8);
}

class PrintPages : public testing::Test {
protected:
    PrintPages() : m_view(PageSize{3000, 3000}) {
        m_view->reader = std::make_unique<ColoredPages>();
        // With no page set, pages have to come from the reader; the list grows to the three that
        // the reader knows at first.
        m_view->page = nullptr;
        m_view->pages.grow(3);
        ColoredPages::broken = ColoredPages::endless = 0;
        printed.clear();
    }

    // The status is begun before printing, because the print reports its current page there.
    bool print(const PrintEvent& request, const std::string& pageList = {}) {
        BeginPrintStatus(request);
        return PrintPagesToImages(m_view.view(), m_paper, pageList, m_folder / "out", Record);
    }

    TestFolder m_folder;
    ViewOfPage m_view;
    PrintPaper m_paper{240, 300, 96};
};

TEST_F(PrintPages, WritesThePagesInTheirOrder) {
    struct Form {
        PrintOptions::Form number;
        const char* extension;
        Decoded (*decode)(const std::string& path);
    };
    for (const auto& [form, extension, decode] :
         {Form{PrintOptions::kJpegFiles, ".jpg", DecodeJpeg}, {PrintOptions::kPngFiles, ".png", DecodePng}}) {
        printed.clear();
        EXPECT_TRUE(print({.firstPage = 2, .lastPage = 4, .options = form}));
        ASSERT_EQ(printed.size(), 3u);
        for (int32_t i = 0; i < 3; ++i) {
            EXPECT_EQ(printed[i].page, i + 2);
            // Files are numbered by their place in the output, not by page: page 2 goes to
            // printimg_0001.
            EXPECT_EQ(printed[i].file, m_folder / "out/printimg_000" + std::to_string(i + 1) + extension);
            const Decoded picture = decode(printed[i].file);
            ASSERT_EQ((std::pair{picture.width, picture.height}), (std::pair{240, 300}));
            ExpectColor(picture.at(100, 100), kColors[i + 1]);
            ExpectColor(picture.at(220, 280), 0xFFFFFF);  // the paper is larger than the page
        }
    }
}

TEST_F(PrintPages, TheWholeDocumentWithoutALastPage) {
    EXPECT_TRUE(print({}));
    EXPECT_EQ(printed.size(), size_t{kPageCount});
    printed.clear();
    // A list keeps the order in which it was typed, so page 5 comes first.
    EXPECT_TRUE(print({}, "5,1-2"));
    std::vector<int32_t> pages;
    for (const PrintResult& page : printed) pages.push_back(page.page);
    EXPECT_EQ(pages, (std::vector{5, 1, 2}));
}

TEST_F(PrintPages, ABrokenPageCostsThatPage) {
    ColoredPages::broken = 2;
    EXPECT_FALSE(print({.firstPage = 1, .lastPage = 3}));
    ASSERT_EQ(printed.size(), 2u);
    EXPECT_EQ(printed[1].page, 3);
    // Page 3 takes the number 0002: the page that failed leaves no gap in the file names.
    EXPECT_TRUE(printed[1].file.ends_with("printimg_0002.jpg"));
}

TEST_F(PrintPages, APageThatTakesTooLongHasWhatWasDrawnAndIsTold) {
    ColoredPages::endless = 2;
    EXPECT_FALSE(print({.firstPage = 1, .lastPage = 3}));
    ASSERT_EQ(printed.size(), 3u);
    ExpectColor(DecodeJpeg(printed[1].file).at(100, 100), kColors[1]);
    // Page 3 was printed as well, yet the status still names page 2, the one that took too long.
    EXPECT_EQ(Status().print.currentPage, 2);
}

TEST_F(PrintPages, PixelsGoToTheAppWithTheirMargin) {
    constexpr uint32_t kMargin = PrintOptions::kHasMargin | 120 << PrintOptions::kMarginShift;
    EXPECT_TRUE(print({.firstPage = 1, .lastPage = 1, .options = PrintOptions::kPixels | kMargin}));
    ASSERT_EQ(printed.size(), 1u);
    // A margin of 120 percent enlarges the 240 by 300 paper: 240 * 1.2 = 288 and 300 * 1.2 = 360.
    EXPECT_EQ((std::pair{printed[0].width, printed[0].height}), (std::pair{288, 360}));
    // Pure red in 16 bits, with five bits for red at the top.
    EXPECT_EQ(printed[0].file, std::to_string(0xF800));
    // is_empty throws for a missing path, so the folder must exist even though no file was
    // written.
    EXPECT_TRUE(std::filesystem::is_empty(m_folder / "out"));
}

TEST_F(PrintPages, APageLargerThanThePaperIsMadeToFit) {
    // The page of 200 by 200 pixels is halved to 100 by 100, which leaves the paper white below
    // row 100.
    m_paper = {100, 150, 96};
    EXPECT_TRUE(print({.firstPage = 3, .lastPage = 3, .options = PrintOptions::kPngFiles}));
    const Decoded picture = DecodePng(printed.at(0).file);
    ExpectColor(picture.at(95, 95), kColors[2]);
    ExpectColor(picture.at(50, 105), 0xFFFFFF);
}

TEST_F(PrintPages, TheScreenIsSavedWholeOrInPart) {
    EngineBitmap& screen = m_view->buffers.screen;
    screen.create(60, 40);
    screen.fill(0xFF0000);
    screen.pixels()->row16(30)[50] = 0xF800;
    int32_t width = 0, height = 0;
    ASSERT_TRUE(SaveScreenCapture(m_view.view(), m_folder / "all.jpg", width, height));
    const Decoded all = DecodeJpeg(m_folder / "all.jpg");
    EXPECT_EQ((std::array{width, height, all.width, all.height}), (std::array{60, 40, 60, 40}));
    // Right and bottom are exclusive: 55 - 50 = 5 columns and 40 - 30 = 10 rows. The red pixel at
    // (50, 30) becomes (0, 0) of the part.
    ASSERT_TRUE(SaveScreenCaptureRect(m_view.view(), m_folder / "part.png", kFormatPng, {50, 30, 55, 40}));
    const Decoded part = DecodePng(m_folder / "part.png");
    EXPECT_EQ((std::pair{part.width, part.height}), (std::pair{5, 10}));
    ExpectColor(part.at(0, 0), 0xFF0000);
    // The fill value 0xFF0000 is blue, because red is in its lowest byte.
    ExpectColor(part.at(1, 0), 0x0000FF);
}

TEST(PageList, IsReadAsTheUserMeansIt) {
    using Pages = std::vector<int32_t>;
    // The document has 9 pages: a range that runs past them ends at 9, even if its number
    // overflows, and a lone 12 gives nothing. After "1a" the rest up to the comma is skipped.
    for (const auto& [text, pages] : {std::pair{"1,3,5-7", Pages{1, 3, 5, 6, 7}},
                                      {"7-5", {}},
                                      {"2-4-6", {2, 3, 4, 5, 6}},
                                      {"1a2,3", {1, 3}},
                                      {"5-", {}},
                                      {"", {}},
                                      {"0-3", {3}},
                                      {"8-999999999999999999999", {8, 9}},
                                      {"12", {}}}) {
        EXPECT_EQ(ParsePageList(text, 9), pages) << text;
    }
}

TEST(SheetPieces, EndWithTheLastContent) {
    ViewOfPage view({0, 0});
    MemoPage& page = *view->page;
    page.m_Header.m_nExtentX = 6;  // columns
    page.m_Header.m_nExtentY = 5;
    view->grid = GridOfPage(page);
    auto& table = page.addItem<MemoItem>();
    table.m_nDefaultColumnWidth = 1500;  // 100 pixels
    table.m_nDefaultRowHeight = 300;     // 20
    table.m_Bands = {{.m_nAxis = MemoAxis::columns, .m_nFirst = 1, .m_nLast = 1, .m_nSize = 3750}};
    table.m_Rows.resize(5);
    // Grows the row just far enough; cells skipped on the way stay null and do not count as
    // content.
    const auto fill = [&](size_t row, size_t column) {
        auto& cells = table.m_Rows[row].m_Cells;
        cells.resize(std::max(cells.size(), column + 1));
        cells[column] = std::make_unique<MemoCell>();
    };
    const auto pieces = [&] {
        std::string text;
        // Each piece is written as row,column+offset, the offset being the pixels already shown of
        // a wide column.
        for (const GridPosition& piece : CutSheetIntoPieces(view.view(), {200, 50})) {
            text += std::to_string(piece.first.row) + ',' + std::to_string(piece.first.column) + '+' +
                    std::to_string(piece.offset.x) + ' ';
        }
        return text;
    };
    EXPECT_EQ(pieces(), "");
    fill(0, 0);
    EXPECT_EQ(pieces(), "0,0+0 ");
    fill(1, 2);
    // A column that is wider than the paper takes two pieces for itself.
    EXPECT_EQ(pieces(), "0,0+0 2,0+0 4,0+0 0,1+0 2,1+0 4,1+0 0,1+200 2,1+200 4,1+200 0,2+0 ");
}

TEST(SheetPieces, ASheetThatFitsThePaperHasItsLastColumnThere) {
    ViewOfPage view({0, 0});
    view->page->m_Header.m_nExtentX = view->page->m_Header.m_nExtentY = 40;
    auto& table = view->page->addItem<MemoItem>();
    table.m_nDefaultColumnWidth = 368;  // 24.53 pixels, which take 25
    table.m_nDefaultRowHeight = 300;
    const GridPosition all{.first = {0, 0}, .count = {1, 40}, .pageSize = {40 * 368, 300}};
    // Unrounded, the columns take 40 * 368 / 15 = 981.3 pixels and fit, but 40 * 25 = 1000 do not.
    // At 99 percent a column is 24.29 pixels, rounded to 24, and 960 fit.
    EXPECT_EQ(GetZoomForWholePixels(view.view(), {&all, 1}, {982, 500}), 99);
    EXPECT_EQ(GetZoomForWholePixels(view.view(), {&all, 1}, {1000, 500}), 100);
    EXPECT_EQ(GetZoomForWholePixels(view.view(), {&all, 1}, {500, 500}), 100) << "it takes two pages anyway";
}

TEST(SheetPieces, TheSheetIsNotWiderThanItsPaper) {
    constexpr PageSize kPortrait{10000, 15000}, kLandscape{15300, 10200};
    EXPECT_EQ(GetSheetPrintZoom(20000, {}), 100);
    EXPECT_EQ(GetSheetPrintZoom(20000, kPortrait), 50);
    EXPECT_EQ(GetSheetPrintZoom(9000, kPortrait), 100);
    EXPECT_EQ(GetSheetPrintZoom(9000, kLandscape), 150);
    // 15300 / 14000 = 1.092, rounded down to 109.
    EXPECT_EQ(GetSheetPrintZoom(14000, kLandscape), 109) << "and not wider than the paper";
    // Fitting the width would need 49 percent, while the 50 of the sheet of 20000 is still
    // accepted.
    EXPECT_EQ(GetSheetPrintZoom(20200, kPortrait), 100) << "it takes several pages anyway";

    // What the page setup says comes first.
    constexpr PageSize kSheet{20000, 60000};
    // No value means that the setup leaves the zoom open. One page each way gives the smaller of
    // 10000 / 20000 and 15000 / 60000, so 25; three pages wide would allow 150 but stay at 100.
    const std::pair<SheetScaling, std::optional<int32_t>> cases[] = {
        {{100}, {}}, {{85}, 85}, {{100, 1, 0}, 50}, {{100, 1, 1}, 25}, {{100, 0, 2}, 50}, {{100, 3, 0}, 100}};
    for (const auto& [scaling, zoom] : cases)
        EXPECT_EQ(GetSheetPrintZoom(kSheet, kPortrait, scaling), zoom)
            << scaling.percent << ' ' << scaling.pagesWide << ' ' << scaling.pagesHigh;
}

}  // namespace

}  // namespace kx
