// Saves a presentation as a PPTX file. If it was read from a PPTX file, the password and all unchanged
// content are kept, including unsupported content; any other is written from its pages.
#pragma once

#include <string>

namespace kx {
class CWpDocument;
}

namespace kx::pptx {

// A WriteDocument (xwp/model/document_filter.h).
void PptxFileSave(CWpDocument& document, const std::string& path);

}  // namespace kx::pptx
