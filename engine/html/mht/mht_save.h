// Saves a word-processor document as a web page in one file.
#pragma once

#include <string>

namespace kx {
class CWpDocument;
}

namespace kx::html {

// A WriteDocument.
void exportHtml(CWpDocument& document, const std::string& path);

}  // namespace kx::html
