// A single picture as a document of one page, as large as the picture is at 96 pixels per inch.
#pragma once

#include "engine/viewer/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenPictureReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
