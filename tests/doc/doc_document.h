// Documents from the bytes of a DOC file, and back.
#pragma once

#include "engine/common/errors.h"
#include "engine/common/stream/stream.h"
#include "engine/image/bitmap/engine_bitmap.h"
#include "engine/office/doc/filter.h"
#include "engine/office/doc/writer/save.h"
#include "engine/xwp/draw/page_draw.h"
#include "engine/xwp/host/document_init.h"
#include "engine/xwp/host/step_load.h"
#include "engine/xwp/model/document.h"

namespace kx {

// With its reader, which has read nothing yet.
inline std::unique_ptr<CWpDocument> OpenDoc(std::shared_ptr<CStream> file) {
    auto document = std::make_unique<CWpDocument>();
    initDocument(*document, DocumentType::doc);
    document->m_pDocFilter = std::make_unique<doc::DocFilter>(std::move(file));
    return document;
}

// Read to its end, and not laid out: each paragraph is one line.
inline std::unique_ptr<CWpDocument> ReadDoc(std::shared_ptr<CStream> file) {
    std::unique_ptr<CWpDocument> document = OpenDoc(std::move(file));
    document->m_pDocFilter->load(*document, DocumentFilter::kAllPages);
    return document;
}

// Lays the document out first, as a save does.
inline std::shared_ptr<CStream> WriteDoc(std::unique_ptr<CWpDocument> document) {
    finishLoading(*document);
    auto file = std::make_shared<CMemStream>();
    doc::WriteDocFile(*document, *file);
    return file;
}

// Any bytes as a file that is read, drawn and, when it is short, saved.
inline void ShowAndSaveDoc(std::span<const uint8_t> bytes) {
    try {
        auto document = OpenDoc(std::make_shared<CMemStream>(bytes));
        loadMorePages(*document, 1);
        loadMorePages(*document, 8);
        EngineBitmap bitmap;
        renderToBitmap(*document->m_Pages.getPage(1), 96, 10, bitmap);
        if (isLayoutFinished(*document)) WriteDoc(std::move(document));
    } catch (const EngineError&) {
    }
}

}  // namespace kx
