// Saves a presentation as a binary file. If it was read from such a file, all unchanged content is kept,
// including unsupported content; any other is written from its pages.
#pragma once

#include <string>

namespace kx {
class CWpDocument;
}

namespace kx::ppt {

// A WriteDocument (xwp/model/document_filter.h).
void PptFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx::ppt
