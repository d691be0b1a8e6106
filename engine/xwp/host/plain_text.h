// Plain text files.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/xwp/model/document_filter.h"

namespace kx {

// UTF-16 and UTF-8 are told by their byte order marks, else by zero bytes and by being valid; anything else
// is in the code page that it looks like most.
std::u16string DecodePlainText(std::span<const uint8_t> bytes);

// Each line of the file becomes a paragraph.
std::unique_ptr<DocumentFilter> OpenTextDocument(CWpDocument& document, const std::string& path,
                                                 const std::string& password);

// As UTF-16 with its mark, and CR LF between paragraphs. Text boxes and tables that are in a line are
// written there, each text in lines of its own; any other object in the text leaves a space. The text of a
// floating shape follows the paragraph in which it hangs, or else the one beside it.
void SavePlainText(CWpDocument& document, const std::string& path);

}  // namespace kx
