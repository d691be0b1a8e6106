// Any bytes as the parts of a word-processor package, which is read, laid out and drawn. A form feed stands
// between the parts, and the first line of each is its kind (tests/docx/docx_document.h).
#include "engine/common/errors.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/step_load.h"
#include "tests/docx/docx_document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    kx::DocxParts parts;
    for (std::string_view rest(reinterpret_cast<const char*>(data), size); !rest.empty();) {
        const std::string_view part = rest.substr(0, rest.find('\f'));
        rest.remove_prefix(std::min(part.size() + 1, rest.size()));
        const size_t kindEnd = part.find('\n');
        if (kindEnd < 20) parts[std::string(part.substr(0, kindEnd))] = part.substr(kindEnd);
    }
    try {
        const auto document = kx::OpenDocx(kx::BuildDocx(parts));
        kx::loadMorePages(*document, 1);
        kx::loadMorePages(*document, 8);
        kx::EngineBitmap bitmap;
        kx::renderToBitmap(*document->m_Pages.getPage(1), 96, 10, bitmap);
    } catch (const kx::EngineError&) {
    }
    return 0;
}
