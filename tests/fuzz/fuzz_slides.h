// Any bytes as a presentation: each slide is read, laid out for the viewer, made a page of the editor, drawn
// and edited; then the whole is saved in both formats.
#pragma once

#include "engine/ppt/display/display_page.h"
#include "engine/ppt/edit/slide_filter.h"
#include "engine/viewer/memo/memo_object.h"
#include "engine/viewer/memo/memo_page.h"
#include "tests/fuzz/fuzz_document.h"
#include "tests/ppt/slide_edits.h"

namespace kx {

inline int FuzzSlides(const std::string& ending, std::span<const uint8_t> bytes) {
    return FuzzRun([&] {
        constexpr int32_t kEnoughSlides = 4;
        const ScratchFile file(ending, bytes);
        const auto document = OpenScratch(file);
        for (int32_t slide = 1; slide <= std::min(document->m_Pages.getCount(), kEnoughSlides); ++slide) {
            LoadSlideIntoPage(*document, slide);
            MemoObject pages;
            ppt::BuildSlideDisplayList(ppt::GetSlideFilter(*document)->loadSlide(slide),
                                       {document->m_szSlide}, pages);
        }
        DrawFirstPages(*document);
        for (int32_t slide = 1; slide <= std::min(document->m_Pages.getCount(), kEnoughSlides); ++slide)
            ppt::SpoilSlide(*document, slide);
        for (const char* target : {".ppt", ".pptx"}) {
            const ScratchFile saved(std::string("-saved") + target);
            document->m_bModified = true;
            SaveAsDispatch(*document, saved.path());
            LoadSlideIntoPage(*OpenScratch(saved), 1);
        }
    });
}

}  // namespace kx
