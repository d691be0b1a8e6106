// Plain text files.
#pragma once

#include <span>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

// Each line of the file becomes a paragraph.
std::unique_ptr<DocumentFilter> OpenTextDocument(CWpDocument& document, const std::string& path,
                                                 const std::string& password);
// The same for the text of a file in memory.
std::unique_ptr<DocumentFilter> OpenPlainText(std::span<const uint8_t> text);

// A text file keeps its encoding and line ends, as long as that has all characters and is recognized again,
// and in lines that were not edited what is no text (original_lines.h). Any other becomes UTF-16 with a byte
// order mark, and CR LF between paragraphs.
//
// Inline text boxes and tables are written at their place, each text in separate lines; any other object
// becomes a space. The text of a floating shape follows the paragraph with its anchor, or else the nearest
// one. Footnotes come last.
void SavePlainText(CWpDocument& document, const std::string& path);

}  // namespace kx
