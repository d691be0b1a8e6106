// Memo files as documents that the viewer shows.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenMemoReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
