/*
 * Opens a presentation as a word processor document and supplies its pages to the viewer.
 * OpenPresentationFilter attaches the filter that reads slides from the file, and OpenSlidesReader
 * builds the host around the document. SlidesHost::readPage then chooses for each page between the
 * slide's record in the file and the ordinary conversion of the document's page.
 */
#include "engine/viewer/slides/slides_reader.h"

#include "engine/api/state/globals.h"
#include "engine/common/errors.h"
#include "engine/common/text/utf8.h"
#include "engine/ppt/display/display_page.h"
#include "engine/ppt/edit/new_slides.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/edit/slide_notes.h"
#include "engine/ppt/open_drivers.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/text_document/document_host.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/model/document.h"

namespace kx {

namespace {

class SlidesHost final : public WpDocumentHost {
public:
    using WpDocumentHost::WpDocumentHost;

    std::unique_ptr<MemoPage> readPage(int32_t number, MemoObject& pages) override {
        ppt::SlideFilter& filter = *ppt::GetSlideFilter(document());
        const CPage* page = document().m_Pages.getPage(number);
        // The editor does not use pages of objects.
        if (!document().m_bViewOnly || !page || !filter.isAsInFile(*page))
            return WpDocumentHost::readPage(number, pages);

        const ppt::SlideRecord slide = filter.loadSlide(page->m_Slide.sourceSlide);
        // Page numbers start at 1: with a first slide number of 0, page 3 is shown as number 2.
        ppt::SlideView view{.size = document().m_szSlide, .number = filter.firstSlideNumber + number - 1};
        // Maps slides of the file to their present page numbers, which differ once slides have
        // been moved or deleted.
        for (const auto& each : document().m_Pages)
            view.numbersNow.emplace(each->m_Slide.sourceSlide, each->m_nPageNumber);
        // Collects the slide's own master first, then those under it.
        for (auto* master = filter.findMaster(document(), slide.masterKey); master; master = master->under)
            view.masters.push_back(&master->record);
        return ppt::BuildSlideDisplayList(slide, view, pages);
    }
};

}  // namespace

std::unique_ptr<DocumentFilter> OpenPresentationFilter(CWpDocument& document, const std::string& path,
                                                       const std::string& password) {
    ppt::OpenedPresentation opened = ppt::OpenPresentation(path, password);
    document.m_nTypeCode = opened.type;
    return std::make_unique<ppt::SlideFilter>(document, std::move(opened.loader));
}

std::unique_ptr<DocumentReader> OpenSlidesReader(const DocumentFile& file, MemoObject& pages) {
    const DocumentType type = file.format == FileFormat::pptx ? DocumentType::pptx : DocumentType::ppt;
    auto host = std::make_unique<SlidesHost>(DocumentOpenByType(file.path, type, file.password));
    CWpDocument& document = host->document();
    // Gives a presentation without slides one page to show.
    if (ppt::GetSlideFilter(document)->loader().slideCount() == 0) ppt::FillOnlySlide(document);
    // The shown path becomes the name, and the path that was opened is kept as the working path.
    if (const std::string& shownPath = Globals().document.secondPath; !shownPath.empty())
        document.m_WorkingPath = std::exchange(document.m_Name, Utf8ToRefString(shownPath));
    document.m_bFullyRead = true;
    document.m_nLaidOutPages = document.m_Pages.getCount();
    pages.m_Header.m_nDocKind = document.m_nTypeCode;
    return host;
}

}  // namespace kx
