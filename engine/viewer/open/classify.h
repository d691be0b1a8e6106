// What a file is, by its name alone. The file need not exist.
#pragma once

#include <string>
#include <string_view>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

// With its dot, in lower case; empty for none, and for one of more than six letters.
std::string GetExtensionLower(std::string_view path);

struct FileClass {
    FileFormat format = FileFormat::none;
    EngineKind kind = EngineKind::none;
};

// For a file that is to be opened. Throws EngineError: kErrorCannotOpen without a path, kErrorUnknownFileKind
// for a file that the engine doesn't open.
FileClass ClassifyFileByExtension(std::string_view path);

}  // namespace kx
