/*
 * Chooses the function that opens a document by its engine kind, from one table for the whole
 * program. A ReaderReplacement swaps an entry of that table for as long as it lives.
 */
#include "engine/common/errors.h"
#include "engine/pdf4/pdf_reader.h"
#include "engine/sheet/frame/sheet_reader.h"
#include "engine/viewer/memo/document_reader.h"
#include "engine/viewer/open/memo_reader.h"
#include "engine/viewer/open/picture_reader.h"
#include "engine/viewer/open/text_reader.h"
#include "engine/viewer/slides/slides_reader.h"

namespace kx {

namespace {

struct FormatReader {
    EngineKind kind;
    OpenReader open;
};

// Not const, because ReaderReplacement writes to it.
FormatReader readers[] = {
    {EngineKind::memo, OpenMemoReader},   {EngineKind::picture, OpenPictureReader},
    {EngineKind::text, OpenTextReader},   {EngineKind::xls, OpenSheetReader},
    {EngineKind::xlsx, OpenSheetReader},  {EngineKind::ppt, OpenSlidesReader},
    {EngineKind::pptx, OpenSlidesReader}, {EngineKind::pdf, OpenPdfDocument},
};

// Returns a reference to the entry itself, so that the same lookup serves for calling a reader and
// for replacing it.
OpenReader& ReaderOf(EngineKind kind) {
    for (FormatReader& reader : readers) {
        if (reader.kind == kind) return reader.open;
    }
    throw EngineError(kErrorUnknownFileKind, "documents of this kind have no reader");
}

}  // namespace

std::unique_ptr<DocumentReader> OpenDocumentReader(EngineKind kind, const DocumentFile& file,
                                                   MemoObject& document) {
    return ReaderOf(kind)(file, document);
}

// Installs the new reader and keeps the old one in a single step. For a kind without an entry the
// constructor throws and the table stays unchanged.
ReaderReplacement::ReaderReplacement(EngineKind kind, OpenReader open)
    : m_kind(kind), m_before(std::exchange(ReaderOf(kind), open)) {}
// Replacements of the same kind must end in reverse order, or an earlier reader comes back too
// soon.
ReaderReplacement::~ReaderReplacement() { ReaderOf(m_kind) = m_before; }

}  // namespace kx
