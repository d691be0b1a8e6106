// Saves a presentation as a binary file. One that was read from such a file keeps all of it that the user has
// not changed, also what the engine does not read; any other is written from its pages.
#pragma once

#include <string>

namespace kx {
class CWpDocument;
}

namespace kx::ppt {

// A WriteDocument (xwp/model/document_filter.h).
void PptFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx::ppt
