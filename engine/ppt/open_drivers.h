// Opens a presentation of either format.
#pragma once

#include <memory>
#include <string>

#include "engine/api/protocol/document_kinds.h"
#include "engine/ppt/model/presentation_loader.h"

namespace kx::ppt {

struct OpenedPresentation {
    DocumentType type = DocumentType::none;  // detected from the content, not from the name
    std::unique_ptr<PresentationLoader> loader;
};

// Throws EngineError: kErrorCannotOpen, kErrorDamagedPresentation, kErrorPasswordNeeded,
// kErrorWrongPassword.
OpenedPresentation OpenPresentation(const std::string& path, const std::string& password);

}  // namespace kx::ppt
