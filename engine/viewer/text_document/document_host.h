// Owns an open word-processor document and the state of its view. The viewer stores the host as the
// document's reader (EngineContext::reader).
//
// The pages that it creates for the viewer contain only text, for search, selection and links (page_text.h):
// the word processor paints them itself (PaintXwpPage), whether the document is edited or only viewed.
#pragma once

#include <memory>

#include "engine/office/storage/file_copy.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/paint_xwp/view_memory.h"

namespace kx {

class CWpDocument;
struct EngineContext;

class WpDocumentHost : public DocumentReader {
public:
    explicit WpDocumentHost(std::unique_ptr<CWpDocument> document);
    ~WpDocumentHost() override;

    CWpDocument& document() const { return *m_document; }
    XwpViewMemory view;
    FileVersion newFile;  // in which a new document was last saved

    int32_t pageCount() override;
    std::unique_ptr<MemoPage> readPage(int32_t page, MemoObject& pages) override;
    bool isComplete() override;
    bool readOn(int32_t page) override;
    bool isReadInPart() override;

private:
    std::unique_ptr<CWpDocument> m_document;
};

// Both return null for a document of another kind.
WpDocumentHost* GetDocumentHost(const EngineContext& context);
CWpDocument* GetTextDocument(const EngineContext& context);
// The open document, for code that has only a PageView.
CWpDocument* GetOpenTextDocument();

}  // namespace kx
