// Determines the type of a file from its extension. The file need not exist.
#pragma once

#include <string>
#include <string_view>

#include "engine/api/protocol/document_kinds.h"

namespace kx {

// Includes the dot; empty if there is no extension, or if it has more than six letters.
std::string GetExtensionLower(std::string_view path);

struct FileClass {
    FileFormat format = FileFormat::none;
    EngineKind kind = EngineKind::none;
};

// Throws EngineError: kErrorCannotOpen for an empty path, kErrorUnknownFileKind for a type that the engine
// does not open.
FileClass ClassifyFileByExtension(std::string_view path);

}  // namespace kx
