// Any text as the parts of a word-processor package, which is read, laid out and drawn. A form feed stands
// between the parts, and the first line of each is its kind (docx_document.h).
#pragma once

#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/docx_document.h"

namespace kx {

inline void ShowLooseParts(std::string_view text) {
    DocxParts parts;
    while (!text.empty()) {
        const std::string_view part = text.substr(0, text.find('\f'));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        const size_t kindEnd = part.find('\n');
        if (kindEnd < 20) parts[std::string(part.substr(0, kindEnd))] = part.substr(kindEnd);
    }
    try {
        const auto document = OpenDocx(BuildDocx(parts));
        loadMorePages(*document, 1);
        loadMorePages(*document, 8);
        EngineBitmap bitmap;
        renderToBitmap(*document->m_Pages.getPage(1), 96, 10, bitmap);
    } catch (const EngineError&) {
    }
}

}  // namespace kx
