/*
 * Prints pages of the open document as images, which are sent to the app or saved as files, or as
 * pictures in one PDF file. For a page, a copy of the view is set up for the paper and divided
 * into sheets, each with its zoom and scroll position; each sheet is then painted into its own
 * bitmap. Zoom and painting go by the screen size, so the paper replaces the screen during these
 * steps. Images are laid out and painted page by page, while the PDF export lays out all its pages
 * first.
 */
#include "engine/viewer/output/print_pages.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <numeric>
#include <optional>
#include <ranges>
#include <span>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/senders.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/lengths.h"
#include "engine/common/memory/heap.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/numbers.h"
#include "engine/common/platform.h"
#include "engine/common/screen.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/image/codec/image_detect.h"
#include "engine/pdf4/export/image_pdf_writer.h"
#include "engine/viewer/draw/page_paint.h"
#include "engine/viewer/open/page_load.h"
#include "engine/viewer/output/page_list.h"
#include "engine/viewer/output/sheet_pieces.h"
#include "engine/viewer/paint_xwp/edit_view.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/paint_xwp/paper_layout.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/view/context.h"
#include "engine/viewer/view/doc_state.h"
#include "engine/viewer/view/grid_place.h"
#include "engine/viewer/view/grid_scroll.h"
#include "engine/viewer/view/zoom.h"
#include "engine/viewer/workbook/sheet_view.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/view/cmd_engine.h"

namespace kx {

namespace {

constexpr uint32_t kPaperColor = 0xFFFFFF;

// Replaces the screen in the context with the paper while it exists. It must not yield meanwhile, so that the
// visible view is not affected.
class PaperAsScreen {
public:
    explicit PaperAsScreen(const PrintPaper& paper)
        : m_screen{GetScreenWidth(), GetScreenHeight(), GetScreenDpi()} {
        setScreen(paper);
    }
    ~PaperAsScreen() { setScreen(m_screen); }
    PaperAsScreen(const PaperAsScreen&) = delete;
    PaperAsScreen& operator=(const PaperAsScreen&) = delete;

private:
    static void setScreen(const PrintPaper& size) {
        SetScreenSize(size.width, size.height);
        SetScreenDpi(size.dpi);
    }

    // Declared first, so it is released last: the destructor body has put the screen back before
    // other tasks can run again.
    const NoYield m_noYield;
    const PrintPaper m_screen;
};

// The part of a page on one sheet of paper.
struct PrintedSheet {
    PageView view;
    int32_t end;                // in pixels: what is below is on the next sheet
    bool isLaidAcross = false;  // it is painted on a wide paper, which is turned then
};

PrintPaper Turned(const PrintPaper& paper) { return {paper.height, paper.width, paper.dpi}; }

// Lays out and paints pages for one paper. sheetsOfPage decides what goes on each sheet and
// renderPrintPage paints one, so the PDF export can use these two alone, while print runs both and
// passes the pictures on. The image count and m_isWhole run on over all calls, so one printer
// serves a whole image job.
class PagePrinter {
public:
    PagePrinter(EngineContext& context, const PrintPaper& paper, uint32_t options = 0,
                std::string folder = {}, Dispatcher dispatcher = {})
        : m_context(context),
          m_paper(paper),
          m_options(options),
          m_folder(std::move(folder)),
          m_dispatcher(dispatcher) {}

    // Returns false if the page does not exist or could not be printed.
    bool print(int32_t number);
    // Empty if the page cannot be read.
    std::optional<std::vector<PrintedSheet>> sheetsOfPage(int32_t number) const;
    EngineBitmap renderPrintPage(const PrintedSheet& sheet);
    // Whether all of the sheets so far was drawn.
    bool isWhole() const { return m_isWhole; }

private:
    std::vector<PrintedSheet> sheetsOf(PageView view, std::span<const GridPosition> areas) const;
    std::vector<PrintedSheet> sheetsOfText(PageView view) const;
    std::vector<PrintedSheet> sheetsOfWebLayout(PageView view) const;
    bool isLaidAcross(const PageView& view) const;
    void addMargin(EngineBitmap& paper) const;
    bool printPageToImage(const PrintedSheet& sheet);
    bool saveImage(EngineBitmap& picture, ImageFormat format, const char* extension, int32_t page);

    EngineContext& m_context;
    const PrintPaper m_paper;
    const uint32_t m_options;  // see PrintOptions
    const std::string m_folder;
    const Dispatcher m_dispatcher;
    int32_t m_imageCount = 0;
    bool m_isWhole = true;
};

// Normally 100 percent. A page larger than the paper is scaled to fit; so is a PDF page, because the viewer
// does not know its true size.
int32_t ZoomOnPaper(const PageView& view) {
    if (IsPdfDocument()) return ComputeFitZoom(view, FitMode::page);
    constexpr int32_t kOwnSize = 100;
    constexpr int32_t kNearly = 101;  // percent: of a paper whose sides were rounded down
    // On a paper 1000 pixels wide, a page of 1008 still counts as fitting, as 100800 <= 101000,
    // and keeps 100 percent; one of 1011 is scaled down. The screen must already be replaced by
    // the paper here.
    const bool fits = PageWidthAtZoom(view, kOwnSize) * int64_t{100} <= int64_t{GetScreenWidth()} * kNearly &&
                      PageHeightAtZoom(view, kOwnSize) * int64_t{100} <= int64_t{GetScreenHeight()} * kNearly;
    return fits ? kOwnSize : std::min(ComputeFitZoom(view, FitMode::page), kOwnSize);
}

bool PagePrinter::isLaidAcross(const PageView& view) const {
    constexpr int32_t kOwnSize = 100;
    return m_options & PrintOptions::kTurnsWidePages && view.isEdited() && m_paper.width < m_paper.height &&
           PageWidthAtZoom(view, kOwnSize) > PageHeightAtZoom(view, kOwnSize);
}

// The single page is as wide as the paper, and divided. What is wider, such as a table, is made to fit.
std::vector<PrintedSheet> PagePrinter::sheetsOfWebLayout(PageView view) const {
    constexpr int32_t kOwnSize = 100;
    WpDocumentHost& host = *GetDocumentHost(m_context);
    const int32_t width = PixelsToTwips(m_paper.width, m_paper.dpi, kOwnSize);
    // This must come before m_szDoc and the cuts are read, as both depend on the layout for the
    // paper. The print functions return to the layout for the screen with fitLongPageToScreen
    // after their loops.
    fitLongPageToPaper(host, width);
    const int32_t needed = std::max(host.document().m_CmdEngine->m_szDoc.x, 1);
    // A document 15000 twips wide on a paper of 11906 gets 79 percent; a narrower one is not
    // enlarged.
    view.zoom = std::clamp(ToInt(int64_t{kOwnSize} * width / needed), 1, kOwnSize);
    std::vector<PrintedSheet> sheets;
    for (int32_t top :
         CutLongPageIntoSheets(host.document(), PixelsToTwips(m_paper.height, view.dpi, view.zoom))) {
        view.scroll.y = TwipsToPixels(top, view.dpi, view.zoom);
        // A sheet ends where the next begins, which can be above the foot of the paper: with tops
        // at 0 and 900 on a paper 1000 high, end is 900 and renderPrintPage blanks the last 100
        // rows. The last sheet keeps the full height.
        if (!sheets.empty()) sheets.back().end = view.scroll.y - sheets.back().view.scroll.y;
        sheets.push_back({view, m_paper.height});
    }
    return sheets;
}

// One for the whole page.
std::vector<PrintedSheet> PagePrinter::sheetsOfText(PageView view) const {
    if (IsXwpWebLayout(view)) return sheetsOfWebLayout(view);
    if (isLaidAcross(view)) {
        // ZoomOnPaper reads the screen, so the turned paper must replace it here. The height of
        // the turned paper is m_paper.width, hence that end.
        const PaperAsScreen paper(Turned(m_paper));
        view.zoom = ZoomOnPaper(view);
        return {{view, m_paper.width, true}};
    }
    view.zoom = ZoomOnPaper(view);
    return {{view, m_paper.height}};
}

// Sheets of workbooks are divided, too: each of the areas into pieces, all of one scale.
std::vector<PrintedSheet> PagePrinter::sheetsOf(PageView view, std::span<const GridPosition> areas) const {
    const PaperAsScreen paper(m_paper);
    if (!IsSheetPageView(view) || m_options & PrintOptions::kKeepsSheetScale) return sheetsOfText(view);
    std::optional<PageSize> size = GetSheetPaper(view);
    const PageSize printed{PixelsToTwips(m_paper.width, m_paper.dpi, 100),
                           PixelsToTwips(m_paper.height, m_paper.dpi, 100)};
    if (size && printed.width < size->width) size = printed;
    const SheetScaling scaling = GetSheetScaling(view);
    const auto zoomFor = [&](const GridPosition& area) {
        return GetSheetPrintZoom(area.pageSize, printed, scaling)
            .value_or(GetSheetPrintZoom(area.pageSize.width, size));
    };
    // One scale serves all areas, so the smallest wins: 80 and 65 percent give 65. There must be
    // at least one area, as the minimum of an empty range is undefined.
    view.zoom = std::ranges::min(areas | std::views::transform(zoomFor));
    view.zoom = GetZoomForWholePixels(
        view, areas,
        {m_paper.width * std::max(scaling.pagesWide, 1), m_paper.height * std::max(scaling.pagesHigh, 1)});
    std::vector<PrintedSheet> sheets;
    for (const GridPosition& area : areas) {
        view.grid = area;
        for (const GridPosition& piece : CutSheetIntoPieces(view, {m_paper.width, m_paper.height})) {
            view.grid = piece;
            view.scroll = GetGridOrigin(view);
            sheets.push_back({view, m_paper.height});
        }
    }
    return sheets;
}

EngineBitmap PagePrinter::renderPrintPage(const PrintedSheet& sheet) {
    // The budget is sized by the pixels of the paper and must exist before painting, because
    // isWhole is asked about this sheet afterwards.
    const WorkBudget work(int64_t{m_paper.width} * m_paper.height);
    const PrintPaper size = sheet.isLaidAcross ? Turned(m_paper) : m_paper;
    const PaperAsScreen paper(size);
    EngineBitmap picture;
    if (!picture.create(size.width, size.height)) throw EngineError(kErrorOutOfMemory, "paper");
    picture.fill(kPaperColor);
    PaintPageContent(sheet.view, picture);
    m_isWhole &= work.isWhole();
    // Rows from end downwards belong to the next sheet, so they are covered with the paper colour.
    // This comes before the turn, while end still counts rows from the top of the picture.
    DibFillRect(*picture.pixels(), 0, sheet.end, picture.width(), picture.height() - sheet.end, kPaperColor,
                255);
    constexpr int32_t kQuarterTurn = 90;
    if (sheet.isLaidAcross && !picture.rotateInPlace(kQuarterTurn))
        throw EngineError(kErrorOutOfMemory, "turned paper");
    return picture;
}

// Adds the margin of the print options around the printed page, unless memory is short.
void PagePrinter::addMargin(EngineBitmap& paper) const {
    constexpr uint32_t kPercent = 0xFF, kNone = 100, kWidest = 150;
    if (!(m_options & PrintOptions::kHasMargin)) return;
    // The margin is one byte of the options: 110 turns a picture of 1000 by 1400 pixels into one
    // of 1100 by 1540, with the page 50 and 70 pixels in. Values below 100 count as 100, and those
    // above 150 as 150.
    const uint32_t percent = std::clamp(m_options >> PrintOptions::kMarginShift & kPercent, kNone, kWidest);
    const auto larger = [percent](int32_t side) { return static_cast<int32_t>(side * percent / kNone); };
    EngineBitmap canvas;
    if (!canvas.create(larger(paper.width()), larger(paper.height()))) return;
    canvas.fill(kPaperColor);
    canvas.copyFrom((canvas.width() - paper.width()) / 2, (canvas.height() - paper.height()) / 2, paper, 0, 0,
                    paper.width(), paper.height());
    paper = std::move(canvas);
}

bool PagePrinter::saveImage(EngineBitmap& picture, ImageFormat format, const char* extension, int32_t page) {
    constexpr double kInchesPerMetre = 39.37;
    // The resolution is passed in pixels per metre: 300 dpi become about 11811.
    const int32_t resolution = ToInt(m_paper.dpi * kInchesPerMetre);
    picture.setResolution(resolution, resolution);

    char name[32];
    std::snprintf(name, sizeof name, "/printimg_%04d.%s", m_imageCount + 1, extension);
    if (!picture.saveToFile(m_folder + name, format)) return false;
    // Counted after the file is saved, so a failed attempt leaves no gap in the numbers.
    ++m_imageCount;
    SendPrintImageResult({.kind = 1, .page = page, .file = m_folder + name}, m_dispatcher);
    return true;
}

bool PagePrinter::printPageToImage(const PrintedSheet& sheet) {
    EngineBitmap picture = renderPrintPage(sheet);
    addMargin(picture);
    switch (m_options & PrintOptions::kFormMask) {
        case PrintOptions::kJpegFiles:
            return saveImage(picture, kFormatJpeg, "jpg", sheet.view.currentPage);
        case PrintOptions::kPngFiles:
            return saveImage(picture, kFormatPng, "png", sheet.view.currentPage);
        default:
            // Here page is the running number of the picture, which differs from the page number
            // once a page takes several sheets. The result points into picture, so the yield comes
            // before the return destroys the pixels.
            SendPrintImageResult({.kind = 1,
                                  .page = ++m_imageCount,
                                  .pixels = reinterpret_cast<const uint16_t*>(picture.getBits()),
                                  .width = picture.width(),
                                  .height = picture.height()},
                                 m_dispatcher);
            YieldToMainTask();
            return true;
    }
}

std::optional<std::vector<PrintedSheet>> PagePrinter::sheetsOfPage(int32_t number) const {
    PageView view = m_context;
    view.viewFlags &= ~(PageView::kSingleBitmap | PageView::kTextFit);
    view.currentPage = number;
    view.dpi = m_paper.dpi;
    view.rotation = 0;
    view.scroll = {};
    view.isPrinting = true;
    view.showsMarks = false;
    std::vector<GridPosition> areas{view.grid};
    if (!view.isEdited()) {
        // The page must be fetched before its information and grid are read. An unreadable page
        // gives no value, which print reports as a failure and PrintPagesToPdf as damaged data.
        view.page = FetchPage(m_context, number);
        const PageInfo* info = m_context.pages.find(number);
        if (!view.page || (info && info->isUnreadable)) return {};
        if (IsSingleCanvasView(view)) view.grid = GridOfPage(*view.page);
        areas = LayOutSheetForPaper(view);
        view.grid = areas.front();
    }
    return sheetsOf(view, areas);
}

bool PagePrinter::print(int32_t number) {
    const auto sheets = sheetsOfPage(number);
    return sheets &&
           std::ranges::all_of(*sheets, [&](const PrintedSheet& sheet) { return printPageToImage(sheet); });
}

// The paper of a page in a PDF file, in twips. A sheet has that of its page setup; other pages have their
// margins in themselves.
struct PdfPaper {
    static constexpr int32_t kDpi = 150;

    PageSize size{11906, 16838};  // A4
    VxRect margins;

    // An inch has 1440 twips, so A4 becomes 1240 by 1753 pixels, cut down to whole ones. A
    // negative length, as when the margins exceed the paper, gives 0.
    static int32_t pixels(int32_t twips) { return std::max(twips * kDpi / 1440, 0); }
    // Without the margins.
    PrintPaper printed() const {
        // At least 150 pixels, an inch, remain in each direction, however wide the margins are.
        return {std::max(pixels(size.width - margins.left - margins.right), kDpi),
                std::max(pixels(size.height - margins.top - margins.bottom), kDpi), kDpi};
    }
    pdf::PageBox box() const {
        return {0, 0, MulDivRound(size.width, 1, kTwipsPerPoint),
                MulDivRound(size.height, 1, kTwipsPerPoint)};
    }
    EngineBitmap emptyPage() const {
        EngineBitmap page;
        if (!page.create(pixels(size.width), pixels(size.height)))
            throw EngineError(kErrorOutOfMemory, "a page with margins");
        page.fill(kPaperColor);
        return page;
    }
    EngineBitmap withMargins(EngineBitmap picture) const {
        if (margins == VxRect()) return picture;
        EngineBitmap page = emptyPage();
        page.copyFrom(pixels(margins.left), pixels(margins.top), picture, 0, 0, picture.width(),
                      picture.height());
        return page;
    }
};

PdfPaper PdfPaperOf(EngineContext& context, int32_t page) {
    PageView view = context;
    view.currentPage = page;
    if (!IsSheetPageView(view)) return {};
    // Fetched first, for the paper and margins read below. Whether the page is readable is checked
    // later, by sheetsOfPage.
    FetchPage(context, page);
    return {GetSheetPaper(view).value_or(PdfPaper().size), GetSheetMargins(view)};
}

// A page list takes precedence over the range in the status. The first page of the range must be
// at least 1, as a 0 in the list would end the loop in PrintPagesToImages.
std::vector<int32_t> PagesToPrint(EngineContext& context, const std::string& pageList) {
    PrintStatus& print = Status().print;
    const int32_t known = context.pages.count();
    if (!pageList.empty()) return ParsePageList(pageList, CountPages(context));
    // CountPages is needed if the end is open or lies beyond the pages known so far. With first
    // page 3, last page 0 and 10 pages, lastPage becomes 10 and the list holds 3 to 10.
    if (print.lastPage == 0 || print.lastPage > known) {
        const int32_t count = CountPages(context);
        print.lastPage = print.lastPage == 0 ? count : std::min(print.lastPage, count);
    }
    std::vector<int32_t> pages(static_cast<size_t>(std::max(print.lastPage - print.firstPage + 1, 0)));
    std::iota(pages.begin(), pages.end(), print.firstPage);
    return pages;
}

}  // namespace

// Half of the free heap is reckoned at two bytes per pixel. With 12'800'000 bytes free that is
// 3'200'000 pixels, which over 80 square inches allow sqrt(40000) = 200 dpi; a screen of 160 dpi
// lowers this to 160.
int32_t GetResolutionFor(double squareInches, int32_t screenDpi) {
    const double pixels = static_cast<double>(EngineHeapFreeBytes() / 2 / sizeof(uint16_t));
    return std::clamp(ToInt(std::sqrt(pixels / std::max(squareInches, 1.0))), 1, std::max(screenDpi, 1));
}

bool PrintPagesToImages(EngineContext& context, const PrintPaper& paper, const std::string& pageList,
                        const std::string& folder, Dispatcher dispatcher) {
    std::string target = folder.empty() ? GetTempDirectory() : folder;
    Status().print.currentPage = 0;
    if (!MakeDirectory(target)) return false;
    // saveImage starts its file names with a slash.
    if (target.ends_with('/')) target.pop_back();

    const SpareEngine spare;
    const HeadroomUsed headroom;
    PagePrinter printer(context, paper, Status().print.options, target, dispatcher);
    const std::vector<int32_t> pages = PagesToPrint(context, pageList);
    int32_t failedPage = 0;
    // NextListPage goes on from the stored place, so that of an earlier job must be cleared.
    Status().print.listPlace = 0;
    while (const int32_t page = NextListPage(pages)) {
        Status().print.currentPage = page;
        try {
            // isWhole stays false once a sheet was incomplete, so later pages count as failed too;
            // failedPage keeps the first.
            const bool isPrinted = printer.print(page) && printer.isWhole();
            if (!isPrinted && failedPage == 0) failedPage = page;
        } catch (const EngineError& error) {
            // Lack of memory costs this page alone: a result without a picture is sent and the
            // next page is tried. Other errors end the job.
            if (error.code() != kErrorOutOfMemory) throw;
            NoteCaughtError("print");
            SendPrintImageResult({.page = page}, dispatcher);
            if (failedPage == 0) failedPage = page;
        }
        ProgressTick();
        YieldToNextTask();
    }
    if (WpDocumentHost* host = GetDocumentHost(context)) fitLongPageToScreen(*host);
    if (failedPage != 0) Status().print.currentPage = failedPage;
    return failedPage == 0 && !pages.empty();
}

bool PrintPagesToPdf(EngineContext& context, const std::string& path, std::vector<int32_t> pages) {
    const int32_t count = CountPages(context);
    if (pages.empty()) {
        pages.resize(static_cast<size_t>(count));
        std::iota(pages.begin(), pages.end(), 1);
    }
    std::erase_if(pages, [&](int32_t page) { return page < 1 || page > count; });
    const SpareEngine spare;
    // No options are passed, so PDF pages are neither turned nor enlarged by the margin of the
    // print options.
    const auto printerOn = [&](const PdfPaper& paper) { return PagePrinter(context, paper.printed()); };
    std::vector<std::pair<PrintedSheet, PdfPaper>> sheets;
    // All pages are laid out before any is painted, because the writer is given the number of
    // sheets when it is created. An unreadable page thus stops the export before the writer
    // exists.
    for (const int32_t page : pages) {
        const PdfPaper paper = PdfPaperOf(context, page);
        auto ofPage = printerOn(paper).sheetsOfPage(page);
        if (!ofPage) throw DamagedData("a page to export cannot be read");
        for (PrintedSheet& sheet : *ofPage) sheets.emplace_back(std::move(sheet), paper);
    }
    if (pages.empty()) throw EngineError(kErrorNoSuchPage, "no pages to export");
    const PdfPaper first = sheets.empty() ? PdfPaperOf(context, pages.front()) : sheets.front().second;
    pdf::PdfImageWriter writer(path, first.box(), std::max<int32_t>(sheets.size(), 1));
    // If the pages give no sheets at all, the file gets one blank page on the paper of the first
    // page.
    if (sheets.empty()) writer.addPage(1, first.box(), first.emptyPage());
    int32_t number = 0;
    bool isWhole = true;
    for (const auto& [sheet, paper] : sheets) {
        PagePrinter printer = printerOn(paper);
        writer.addPage(++number, paper.box(), paper.withMargins(printer.renderPrintPage(sheet)));
        // An incomplete sheet does not stop the export: the file is still finished, and the result
        // is false.
        isWhole &= printer.isWhole();
        ProgressTick();
        YieldToNextTask();
    }
    writer.finish();
    if (WpDocumentHost* host = GetDocumentHost(context)) fitLongPageToScreen(*host);
    return isWhole;
}

}  // namespace kx
