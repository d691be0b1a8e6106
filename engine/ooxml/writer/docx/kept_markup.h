// Markup of the file that goes back into a save (office/word/file_marks.h).
#pragma once

#include <memory>
#include <string_view>
#include <vector>

namespace kx {
class XmlElementNode;
}

namespace kx::docx_writer {

// The elements of a text, without the vocabularies that only the newest programs know. Those that our parts
// do not declare are the caller's to declare.
std::vector<std::unique_ptr<XmlElementNode>> ParseMarkup(std::string_view markup);

}  // namespace kx::docx_writer
