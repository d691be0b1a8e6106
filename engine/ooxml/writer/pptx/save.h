// Saves a presentation as a PPTX file. One that was read from such a file keeps its password and all of it
// that the user has not changed, also what the engine does not read; any other is written from its pages.
#pragma once

#include <string>

namespace kx {
class CWpDocument;
}

namespace kx::pptx {

// A WriteDocument (xwp/model/document_filter.h).
void PptxFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx::pptx
