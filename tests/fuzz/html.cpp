// Any bytes as a web page, or as a message when they name a content type: read, laid out and painted.
#include "engine/common/errors.h"
#include "engine/html/filter.h"
#include "engine/html/text/ascii.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) try {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    const bool isMessage = kx::html::FindNoCase(bytes, "content-type:") != bytes.npos;
    kx::CWpDocument document;
    kx::initDocument(document, kx::DocumentType::html);
    document.m_pDocFilter = isMessage ? kx::OpenMhtMessage(bytes) : kx::OpenHtmlPage({.bytes = bytes});
    kx::fitLongPage(document, 6000);
    kx::finishLoading(document);
    kx::EngineBitmap bitmap;
    kx::renderToBitmap(*document.m_AltPages.getPage(1), 96, 100, bitmap);
    return 0;
} catch (const kx::EngineError&) {
    return 0;
}
