// What a save loses of an open document.
#pragma once

#include <memory>
#include <string>

#include "tests/saving/transcript.h"

namespace kx {

class CWpDocument;

// Wholly read and laid out.
std::unique_ptr<CWpDocument> OpenForEditing(const std::string& path, const std::string& password = "");

// Saves the document as if it was changed, and opens the file: what has come out otherwise. The document is
// that of the new file from then on.
std::string LossOf(CWpDocument& document, const std::string& path, Detail detail);

}  // namespace kx
