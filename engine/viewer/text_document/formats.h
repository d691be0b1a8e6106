// The file formats of the word processor, each with its reader and writer. A new format is one row of the
// table in formats.cpp; xwp/model/document_filter.h says what it has to bring.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

class CWpDocument;

// By its extension, whatever the case of its letters. Without one the format of the request counts, and what
// is unknown is plain text.
DocumentType ClassifyDocumentPath(std::string_view path, FileFormat requested = FileFormat::none);

// A document with the reader of its file, which has read no text yet. A DOC file that is none is tried as
// DOCX and the other way round. Throws EngineError: kErrorUnknownFileKind for a type without a reader, and
// what the reader throws.
std::unique_ptr<CWpDocument> DocumentOpenByType(const std::string& path, DocumentType type,
                                                const std::string& password);

// Reads what is not read yet, and writes the document in the format that the name asks for. Whatever fails
// leaves an old file as it was. Throws EngineError: kErrorUnknownFileKind without a writer, kErrorCannotOpen
// for a document that could not be read to its end, and what the writer throws.
void SaveAsDispatch(CWpDocument& document, const std::string& path);

}  // namespace kx
