// Word-processor documents of all formats, notes among them. Opening one also fills the word-processor model.
#pragma once

#include "engine/viewer/document_reader.h"

namespace kx {

std::unique_ptr<DocumentReader> OpenTextReader(const DocumentFile& file, MemoObject& document);

}  // namespace kx
