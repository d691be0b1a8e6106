#include "engine/viewer/edit_xwp/save_as.h"

#include <algorithm>

#include "engine/api/protocol/app_codes.h"
#include "engine/api/state/globals.h"
#include "engine/api/state/status.h"
#include "engine/common/errors.h"
#include "engine/common/lengths.h"
#include "engine/common/memory/heap_account.h"
#include "engine/common/platform.h"
#include "engine/common/stream/file_versions.h"
#include "engine/common/task/progress.h"
#include "engine/common/task/task.h"
#include "engine/common/task/work_budget.h"
#include "engine/common/text/utf8.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/note/note_filter.h"
#include "engine/pdf4/export/image_pdf_writer.h"
#include "engine/viewer/edit_xwp/edit_memory.h"
#include "engine/viewer/open/classify.h"
#include "engine/viewer/output/print_pages.h"
#include "engine/viewer/paint_xwp/near_pictures.h"
#include "engine/viewer/paint_xwp/page_images.h"
#include "engine/viewer/paint_xwp/paper_layout.h"
#include "engine/viewer/text_document/contents_of.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/viewer/view/context.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/edit/edit_state.h"
#include "engine/xwp/edit/turned_text_box.h"
#include "engine/xwp/frame/frame_drawing.h"
#include "engine/xwp/frame/growing_box.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "engine/xwp/model/document_filter.h"
#include "engine/xwp/object/sketches.h"
#include "engine/xwp/view/cmd_engine.h"
#include "engine/xwp/view/invalidate.h"

namespace kx {

namespace {

constexpr int32_t kSaved = 1;
constexpr int32_t kSavedInPart = 16;  // as for workbooks (sheet/frame/frame.h)
constexpr uint32_t kPaper = 0xFFFFFF;
constexpr int32_t kTwipsPerInch = 1440;

void ProgressStep() {
    constexpr int32_t kStep = 5;
    AdvanceProgress(kStep);
    YieldToNextTask();
}

// A page, or a part of the single page of the web layout.
struct Sheet {
    CPage* page = nullptr;
    int32_t top = 0;
    int32_t height = 0;
};

std::vector<Sheet> ListSheets(CWpDocument& document, const std::vector<int32_t>& listed) {
    std::vector<Sheet> all;
    for (const auto& page : document.getActivePages()) {
        const int32_t height = getPageImageSize(*page).y;
        const std::vector<int32_t> tops = CutLongPageIntoSheets(document, height);
        for (size_t i = 0; i < tops.size(); ++i) {
            all.push_back({page.get(), tops[i], i + 1 < tops.size() ? tops[i + 1] - tops[i] : height});
        }
    }
    if (listed.empty()) return all;
    std::vector<Sheet> sheets;
    for (size_t i = 0; i < all.size(); ++i) {
        sheets.insert(sheets.end(), std::ranges::count(listed, static_cast<int32_t>(i + 1)), all[i]);
    }
    return sheets;
}

pdf::PageBox BoxOf(const Sheet& sheet) {
    return {0, 0, MulDivRound(getPageImageSize(*sheet.page).x, 1, kTwipsPerPoint),
            MulDivRound(sheet.height, 1, kTwipsPerPoint)};
}

// Printers show no more than this of a photo, and with it a long letter still fits into a mail.
constexpr int32_t kMostDpi = 300;

int32_t ResolutionOf(const std::vector<Sheet>& sheets, int32_t screenDpi) {
    double largest = 0;  // in square inches
    for (const Sheet& sheet : sheets)
        largest = std::max(
            largest, 1.0 * getPageImageSize(*sheet.page).x * sheet.height / kTwipsPerInch / kTwipsPerInch);
    return GetResolutionFor(largest, std::min(screenDpi, kMostDpi));
}

// Whether the page has room for all of it. Painting cannot pause, so this goes in bands.
bool PaintSheet(WpDocumentHost& host, const Sheet& sheet, int32_t paperWidth, int32_t dpi,
                EngineBitmap& bitmap) {
    constexpr int32_t kBand = 512;  // rows
    CDrawParams view{.dpiX = dpi, .dpiY = dpi};
    while (PreparePictureOn(host.document(), *sheet.page, view)) YieldToNextTask();
    view.scroll.y = MulDivRound(sheet.top, dpi, kTwipsPerInch);
    bool isWhole = true;
    for (int32_t top = 0; top < bitmap.height(); top += kBand, view.scroll.y += kBand) {
        PixelBlock& pixels = *bitmap.pixels();
        const int32_t rows = std::min(kBand, pixels.height - top);
        EngineBitmap band;
        band.setPixels(DibOverPixels(pixels.row(top), pixels.width, rows, pixels.bitCount, pixels.stride),
                       Ownership::borrowed);
        const WorkBudget work(int64_t{pixels.width} * rows);
        fitLongPageToPaper(host, paperWidth);
        renderForView(*sheet.page, view, band);
        isWhole &= work.isWhole();
        YieldToNextTask();
    }
    return isWhole;
}

int32_t ExportPdf(WpDocumentHost& host, const SaveEvent& request, int32_t screenDpi) {
    CWpDocument& document = host.document();
    finishLoading(document);
    const CPage* own = document.m_Pages.getPage(1);
    const int32_t width = own ? own->m_Size.width : 0;
    fitLongPageToPaper(host, width);
    const std::vector<Sheet> sheets = ListSheets(document, request.pages);
    if (sheets.empty() || document.m_nLoadStatus < 0)
        throw EngineError(kErrorNoSuchPage, "no pages to export");
    const int32_t dpi = ResolutionOf(sheets, screenDpi);
    pdf::PdfImageWriter writer(request.path, BoxOf(sheets.front()), static_cast<int32_t>(sheets.size()));
    int32_t number = 0, result = kSaved;
    for (const Sheet& sheet : sheets) {
        const auto pixels = [&](int32_t twips) {
            return std::max(MulDivRound(twips, dpi, kTwipsPerInch), 1);
        };
        EngineBitmap bitmap;
        if (!bitmap.create(pixels(getPageImageSize(*sheet.page).x), pixels(sheet.height)))
            throw EngineError(kErrorOutOfMemory, "a page");
        bitmap.fill(kPaper);
        if (!PaintSheet(host, sheet, width, dpi, bitmap)) result = kSavedInPart;
        writer.addPage(++number, BoxOf(sheet), bitmap);
        document.m_CmdEngine->purgeFarPageCaches();
        ProgressStep();
    }
    fitLongPageToScreen(host);
    writer.finish();
    return result;
}

// Only notes have a cover: a new one waits until the document is saved as a note.
bool HasNewCover(const std::string& path) {
    return !Globals().document.coverImagePath.empty() && IsNoteFile(path);
}

// Closing would lose what only the document has. Without changes the file is an export, and the document's
// own one stays as it is. But who gets slides does not see there that comments or sounds are missing.
bool LosesContents(CWpDocument& document, const std::string& path) {
    const bool givesSlides = document.m_bSlides && IsSlideType(ClassifyDocumentPath(path));
    const Contents noticed = document.m_bModified ? ~Contents{} : givesSlides ? kSlideComments | kMedia : 0;
    return noticed != 0 && (FindLostContents(document, path) & noticed) != 0;
}

// Pictures and slides are read when they are needed.
bool HasLostPictures(CWpDocument& document) {
    return IsDocumentOverwritten() && (document.m_bSlides || ContentsOf(document, kPictures));
}

// A new document has no reader, which would know its file.
FileVersion& FileOf(WpDocumentHost& host) {
    DocumentFilter* reader = host.document().m_pDocFilter.get();
    return reader ? reader->file : host.newFile;
}

int32_t Save(WpDocumentHost& host, const SaveEvent& request) {
    CWpDocument& document = host.document();
    const RefString path = Utf8ToRefString(request.path);
    // A template that was opened as a new document is not stored in the file of that name yet.
    const bool isOwnFile =
        path == document.m_Name && document.m_WorkingPath.isEmpty() && FileExists(request.path);
    if (isOwnFile && !document.m_bModified && !HasNewCover(request.path)) {
        if (!FileOf(host).isOnDisk())
            throw EngineError(kErrorCannotWriteFile, "another program has changed the file");
        return kSaved;
    }
    const bool lacksPictures = HasLostPictures(document);
    if (isOwnFile && lacksPictures)
        throw EngineError(kErrorCannotWriteFile, "another program has written over the pictures");
    ProgressStep();
    const bool isWhole = SaveAsDispatch(document, request.path);
    if (isOwnFile) FileOf(host) = FileVersion(request.path);
    if (!isWhole || lacksPictures || LosesContents(document, request.path)) return kSavedInPart;
    // After saving a temporary copy the document still counts as modified.
    if (request.isTemporary) return kSaved;
    document.m_Name = path;
    document.m_WorkingPath = RefString();
    FileOf(host) = FileVersion(request.path);
    if (HasNewCover(request.path)) Globals().document.coverImagePath.clear();
    SetDocModified(document, false);
    return kSaved;
}

int32_t SaveOrExport(EngineContext& context, const SaveEvent& request) {
    WpDocumentHost& host = *GetDocumentHost(context);
    if (GetExtensionLower(request.path) != ".pdf") return Save(host, request);
    return ExportPdf(host, request, context.dpi);
}

}  // namespace

int32_t XwpSaveAs(EngineContext& context, const SaveEvent& request) {
    CWpDocument* document = GetTextDocument(context);
    if (!document) return kErrorUnknownFileKind;
    // If memory runs out, only the save fails: the document stays open, with all that was not saved yet.
    const SpareEngine spare;
    const HeadroomUsed headroom;
    try {
        // The app may not have heard that the pen was lifted.
        const EditorState* editor = document->m_Editor.get();
        if (editor && !editor->m_Pointer.isDown && !request.isTemporary) finishPenStroke(*document);
        const UnfinishedStrokeOnPage unfinished(*document);
        const TurnedTextBox asInFile(*document);
        const SketchesOnPaper onPaper(*document);
        const BoxesInPlace inPlace(*document);
        invalidateView(*document);
        Status().save.state = SaveState::saving;
        ProgressStep();
        document->m_CmdEngine->purgeFarPageCaches(CCmdEngine::Purge::always);
        try {
            return SaveOrExport(context, request);
        } catch (const std::exception& error) {
            if (ErrorCodeOf(error) != kErrorOutOfMemory || !MakeRoomForSaving(*document)) throw;
            NoteCaughtError("saved once more, with more room");
        }
        return SaveOrExport(context, request);
    } catch (const std::exception& error) {
        NoteCaughtError("save");
        const int32_t code = ErrorCodeOf(error);
        return code == kSaved ? int32_t{kErrorCannotWriteFile} : code;
    }
}

}  // namespace kx
