/*
 * Gives the rest of the engine access to the open PDF through one global pointer. A reader object
 * owns the document, sets the pointer once the document is built and clears it on destruction. The
 * free functions below test the pointer, then pass the call to the document's view, renderer,
 * selection, search or outline and convert the result to the engine's own types.
 */
#include "engine/pdf4/pdf_module.h"

#include "engine/common/screen.h"
#include "engine/pdf4/pdf_outline.h"
#include "engine/pdf4/pdf_reader.h"
#include "engine/pdf4/view/pdf_document.h"
#include "engine/viewer/memo/memo_object.h"

namespace kx {

namespace {

// Not owned: it points into the PdfModule that was constructed last, and is null once that one is
// gone.
pdf::PdfDocument* openPdf = nullptr;

// The viewer's zoom of 100 percent is a little less than the page's true size.
int32_t ToTwips(int32_t points) { return ToInt(points * 15 / 1.0352942); }

VxRect ToRect(const pdf::Box& box) { return {box.x0, box.y0, box.x1, box.y1}; }

// The global pointer refers to a member of this object, so the object must stay at its address;
// OpenPdfDocument() therefore creates it on the heap.
class PdfModule final : public DocumentReader {
public:
    explicit PdfModule(const DocumentFile& file)
        : m_document(pdf::PdfFile::openFile(file.path, file.password), {GetScreenWidth(), GetScreenHeight()},
                     GetScreenDpi()) {
        // Reached only when the document has been opened: if that throws, the pointer keeps its
        // former value.
        openPdf = &m_document;
    }
    ~PdfModule() override {
        // A newer reader may have been opened before this one is destroyed, and its document must
        // stay reachable. This runs before m_document is destroyed, so the pointer does not
        // outlive it.
        if (openPdf == &m_document) openPdf = nullptr;
    }

    int32_t pageCount() override { return m_document.file().getPageCount(); }

    std::unique_ptr<MemoPage> readPage(int32_t number, MemoObject&) override {
        const PixelSize points = m_document.file().pageSizeInPoints(number);
        auto page = std::make_unique<MemoPage>();
        page->m_Header.m_nExtentX = ToTwips(points.width);
        page->m_Header.m_nExtentY = ToTwips(points.height);
        return page;
    }

private:
    pdf::PdfDocument m_document;
};

}  // namespace

std::unique_ptr<DocumentReader> OpenPdfDocument(const DocumentFile& file, MemoObject& document) {
    // The header is filled in after this, so it stays untouched if opening throws.
    auto reader = std::make_unique<PdfModule>(file);
    document.m_Header.m_nDocKind = DocumentType::pdf;
    document.m_Header.m_nPageCount = reader->pageCount();
    return reader;
}

pdf::PdfDocument* GetPdfDocument() { return openPdf; }

EngineBitmap* DrawPdfPage(int32_t page, int32_t dpi) {
    if (!openPdf) return nullptr;
    // Negative values fit the page to the screen too, like 0.
    return dpi > 0 ? openPdf->renderPageAtZoom(page, dpi)
                   : openPdf->renderPageFitted(page, {GetScreenWidth(), GetScreenHeight()});
}

EngineBitmap* DrawPdfPageToSize(int32_t page, int32_t width, int32_t height) {
    return openPdf ? openPdf->renderPageToSize(page, {width, height}) : nullptr;
}

std::string GetPdfPageText(int32_t page) {
    // Pages count from 1. The range is checked here, before the renderer is asked, and a page
    // outside it gives an empty text.
    if (!openPdf || page < 1 || page > openPdf->file().getPageCount()) return {};
    return pdf::EncodeUtf8(openPdf->renderer().getPageText(page));
}

PdfScrollInfo GetPdfScrollInfo() {
    if (!openPdf) return {};
    const pdf::PdfScreenView& screen = openPdf->view().screen();
    const PixelSize extent = screen.layout().documentExtent();
    // A negative scroll position is reported as 0, for instance -12 as 0.
    return {std::max(screen.scroll().x, 0), std::max(screen.scroll().y, 0), extent.width, extent.height};
}

PdfScrollRoom GetPdfScrollRoom() {
    if (!openPdf) return {};
    const pdf::PdfScreenView& screen = openPdf->view().screen();
    const pdf::Box range = screen.layout().scrollRange(screen.currentPage());
    const auto [x, y] = screen.scroll();
    // With a range from 0 to 300 and a position of 120, there are 120 pixels back and 180 ahead.
    return {{x - range.x0, y - range.y0}, {range.x1 - x, range.y1 - y}};
}

PdfZoomRange GetPdfZoomRange() {
    if (!openPdf) return {};
    return {pdf::WholePercent(openPdf->view().minimumZoom()),
            pdf::WholePercent(openPdf->view().maximumZoom())};
}

int32_t GetPdfFitZoom(PdfPageSide side) {
    if (!openPdf) return 0;
    const pdf::PdfView& view = openPdf->view();
    const bool isTurned = view.settings().rotation % 180 != 0;
    // A quarter turn swaps the sides: at 90 degrees the page's width runs along the screen's
    // height, so asking for width gives `true != true` and fits the height. At 180 degrees nothing
    // is swapped.
    const bool isAcross = (side == PdfPageSide::width) != isTurned;
    return pdf::WholePercent(view.resolveZoom(isAcross ? pdf::ZoomFit::width : pdf::ZoomFit::height));
}

PdfPlace GetPdfPlace() {
    if (!openPdf) return {};
    const pdf::PdfView& view = openPdf->view();
    // The zoom is stored in whole percent, so GoToPdfPlace() does not bring back a fraction of
    // one.
    const pdf::ViewPlace place = view.place();
    // The document is reopened without reflow, where a pixel offset in reflowed text is meaningless.
    return {place.isReflowed ? view.getCurrentPage() : place.page,
            place.isReflowed ? VxPoint() : place.offset, pdf::WholePercent(place.zoom),
            view.settings().rotation};
}

void GoToPdfPlace(const PdfPlace& place) {
    if (!openPdf) return;
    // The rotation goes first because GetPdfPlace() took the offset from a view turned this way.
    openPdf->view().setRotation(place.rotation);
    openPdf->view().goToPlace({place.page, place.offset, double(place.zoom)});
    openPdf->view().followTurn();
}

void GoToPdfPage(int32_t page) {
    if (openPdf) openPdf->view().goToPage(page);
}

std::vector<VxOutlineItem> GetPdfOutlineChildren(int32_t parent) {
    return openPdf ? openPdf->outline().outlineChildren(parent) : std::vector<VxOutlineItem>();
}

void SelectPdfObject(int32_t kind) {
    using enum pdf::SelectionMode;
    constexpr int32_t kText = 1, kPicture = 2;
    if (openPdf)
        openPdf->selection().startSelectionMode(kind == kText ? text : kind == kPicture ? picture : none);
}

std::vector<VxRect> GetPdfSelectionRects() {
    std::vector<VxRect> rects;
    // A selected picture gives an empty list here, and does not fall back to the search hits.
    if (!openPdf || openPdf->selection().isPicture()) return rects;
    const std::vector<pdf::LineRect> lines = openPdf->selection().selectionRects();
    for (const pdf::Box& box : lines.empty() ? openPdf->search().hitRectsOnScreen() : pdf::BoxesOf(lines))
        rects.push_back(ToRect(box));
    return rects;
}

VxRect GetPdfAnnotRectForView(const Annotation& annotation) {
    if (!openPdf) return ToRect({});
    const pdf::Box rect =
        pdf::Box::from({annotation.left, annotation.top, annotation.right, annotation.bottom});
    // The kind is cast as it is, so its numbers must agree with pdf::AnnotationKind. If several
    // boxes come back, the first one is returned.
    const auto boxes = openPdf->annotationRectsOnScreen(annotation.page, {&rect, 1},
                                                        static_cast<pdf::AnnotationKind>(annotation.kind));
    return ToRect(boxes.empty() ? pdf::Box() : boxes.front());
}

void RefillPdfPageCache() {
    if (openPdf) openPdf->renderer().processNextRequest();
}

void StopPdfRendering() {
    if (openPdf) openPdf->renderer().cancelPageRender();
}

}  // namespace kx
