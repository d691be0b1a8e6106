// Any bytes as a document of the word processor: it is read, laid out and drawn; then it is edited and saved
// in its own format and in another. What was saved must open.
#pragma once

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/viewer/text_document/formats.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"
#include "tests/fuzz/fuzz_run.h"
#include "tests/fuzz/scratch_file.h"

namespace kx {

inline void DrawFirstPages(CWpDocument& document) {
    constexpr int32_t kPages = 3, kDpi = 96, kZoom = 25;
    for (int32_t number = 1; number <= kPages; ++number) {
        EngineBitmap bitmap;
        if (CPage* page = document.m_Pages.getPage(number)) renderToBitmap(*page, kDpi, kZoom, bitmap);
    }
}

// The type is found from the path, so the ending given to the scratch file matters.
inline std::unique_ptr<CWpDocument> OpenScratch(const ScratchFile& file) {
    return DocumentOpenByType(file.path(), ClassifyDocumentPath(file.path()), "");
}

inline int FuzzDocument(const std::string& ending, std::span<const uint8_t> bytes) {
    return FuzzRun([&] {
        constexpr int32_t kPagesRead = 8;
        static const char* const kOthers[] = {".docx", ".doc", ".mht", ".tvk", ".txt"};
        const ScratchFile file(ending, bytes);
        const auto document = OpenScratch(file);
        // Loading stops after the first page and is then taken up again, so that resuming is tried
        // as well.
        loadMorePages(*document, 1);
        loadMorePages(*document, kPagesRead);
        DrawFirstPages(*document);
        // Only a document that was laid out to its end within these pages, and without an error,
        // goes on to be saved.
        if (!isLayoutFinished(*document) || document->m_nLoadStatus < 0) return;
        // The size picks the second format, so the same input takes the same way each time: 1003
        // bytes give 1003 % 5 = 3, which is .tvk.
        const std::string other = kOthers[bytes.size() % std::size(kOthers)];
        for (const std::string& target : {ending == ".html" ? ".mht" : ending, other}) {
            const ScratchFile saved("-saved" + target);
            document->m_bModified = true;
            SaveAsDispatch(*document, saved.path());
            try {
                finishLoading(*OpenScratch(saved));
            } catch (const EngineError& error) {
                // Running out of memory is accepted under the heap limit of the run. Any other
                // engine error means that a saved file does not open.
                if (error.code() != kErrorOutOfMemory) __builtin_trap();
            }
        }
    });
}

}  // namespace kx
