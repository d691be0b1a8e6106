// Any text as the parts of a word-processor package (loose_parts.h, docx_document.h), which is read, laid out
// and drawn.
#pragma once

#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/docx_document.h"
#include "tests/support/loose_parts.h"

namespace kx {

inline void ShowLooseParts(std::string_view text) {
    try {
        const auto document = OpenDocx(BuildDocx(SplitLooseParts(text)));
        loadMorePages(*document, 1);
        loadMorePages(*document, 8);
        EngineBitmap bitmap;
        renderToBitmap(*document->m_Pages.getPage(1), 96, 10, bitmap);
    } catch (const EngineError&) {
    }
}

}  // namespace kx
