// Opens memo files in the viewer.
#pragma once

#include "engine/viewer/memo/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenMemoReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
