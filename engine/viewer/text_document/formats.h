// The file formats of the word processor, each with its reader and writer. A new format needs one row in the
// table in formats.cpp, with the functions declared in xwp/model/document_filter.h.
#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "engine/api/protocol/document_kinds.h"
#include "engine/xwp/model/contents.h"

namespace kx {

class CWpDocument;

// Determines the type from the extension, ignoring case. Without an extension the requested format is used;
// unknown types are plain text.
DocumentType ClassifyDocumentPath(std::string_view path, FileFormat requested = FileFormat::none);

// Creates a document with the reader of its file, which has not read any text yet. If a DOC file is not
// valid, it is opened as DOCX, and vice versa. Notes, web pages and plain text may be named like either.
// Throws EngineError: kErrorUnknownFileKind for a type without a reader, and the errors of the reader.
std::unique_ptr<CWpDocument> DocumentOpenByType(const std::string& path, DocumentType type,
                                                const std::string& password);

// Loads the rest of the document, and writes it in the format given by the extension; a note that replaces
// one stays a note. On failure an existing file is unchanged. What could be read of a damaged file is written
// as well, but only to other files. Throws EngineError: kErrorUnknownFileKind for a type without a writer,
// kErrorReadInPart for the damaged file itself, and the errors of the writer. False when the document's file
// holds more than was read of it.
bool SaveAsDispatch(CWpDocument& document, const std::string& path);

// What the document has, and the file lacks that is saved there.
Contents FindLostContents(CWpDocument& document, const std::string& path);

}  // namespace kx
