// Any bytes as a text file: they are decoded, laid out on a narrow page, and painted.
#include <unistd.h>

#include <fstream>

#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/long_page.h"
#include "engine/xwp/host/plain_text.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // The process number keeps runs side by side from sharing a file.
    const std::string path = "/tmp/kx-fuzz-" + std::to_string(getpid()) + ".txt";
    // The stream is a temporary, closed at the end of this statement, so the file is complete
    // before it is opened.
    std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(data), size);
    kx::CWpDocument document;
    kx::initDocument(document, kx::DocumentType::plainText);
    document.m_pDocFilter = kx::OpenTextDocument(document, path, "");
    // The name goes before the layout, so a crash there leaves no file behind.
    unlink(path.c_str());
    kx::fitLongPage(document, 3000);
    kx::finishLoading(document);
    kx::EngineBitmap bitmap;
    kx::renderToBitmap(*document.m_AltPages.getPage(1), 96, 100, bitmap);
    return 0;
}
