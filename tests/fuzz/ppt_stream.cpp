// Any bytes as the document stream of a binary presentation, whose last record is its newest edit. Each slide
// is read, laid out for the viewer, made a page of the editor, drawn and edited; then the whole is saved in
// both formats.
#include <unistd.h>

#include <filesystem>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/ooxml/writer/pptx/save.h"
#include "engine/ppt/display/display_page.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/ppt/read/ppt_reader.h"
#include "engine/ppt/write/save.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/model/document.h"
#include "tests/ppt/ppt_deck.h"
#include "tests/ppt/slide_edits.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace kx;
    constexpr size_t kEditSize = 36;
    constexpr int32_t kEnoughSlides = 4;
    if (size < kEditSize) return 0;
    const ppt::deck::Streams streams{{data, data + size}, static_cast<uint32_t>(size - kEditSize)};
    const std::string path = std::filesystem::temp_directory_path() / ("slides" + std::to_string(getpid()));
    try {
        CWpDocument document;
        initDocument(document, DocumentType::ppt);
        document.m_pDocFilter =
            std::make_unique<ppt::SlideFilter>(document, std::make_unique<ppt::PptReader>(streams.file()));
        for (int32_t slide = 1; slide <= std::min(document.m_Pages.getCount(), kEnoughSlides); ++slide) {
            EngineBitmap bitmap;
            renderToBitmap(*LoadSlideIntoPage(document, slide), 96, 5, bitmap);
            MemoObject pages;
            ppt::BuildSlideDisplayList(ppt::GetSlideFilter(document)->loadSlide(slide), {document.m_szSlide},
                                       pages);
            ppt::SpoilSlide(document, slide);
        }
        ppt::PptFileSave(document, path);
        pptx::PptxFileSave(document, path);
    } catch (const EngineError&) {
    }
    std::filesystem::remove(path);
    return 0;
}
