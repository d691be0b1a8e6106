// Plain text files.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

// UTF-16 and UTF-8 are detected by their byte order mark, else by zero bytes or by their validity. For other
// text the most probable code page is used.
std::u16string DecodePlainText(std::span<const uint8_t> bytes);

// Each line of the file becomes a paragraph.
std::unique_ptr<DocumentFilter> OpenTextDocument(CWpDocument& document, const std::string& path,
                                                 const std::string& password);

// Writes UTF-16 with a byte order mark, and CR LF between paragraphs. Inline text boxes and tables are
// written at their place, each text in separate lines; any other object becomes a space. The text of a
// floating shape follows the paragraph with its anchor, or else the nearest one.
void SavePlainText(CWpDocument& document, const std::string& path);

}  // namespace kx
