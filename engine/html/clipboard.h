// Exchanges formatted text with other programs as HTML.
#pragma once

#include <string>
#include <string_view>

namespace kx {
class CClipContent;
class CWpDocument;
}  // namespace kx

namespace kx::html {

// Writes the clip into the folder, as a page without a head and the files of its pictures, and returns the
// path of the page. Throws EngineError when a file cannot be written.
std::string ExportClipboardHtml(const CClipContent& clip, const std::string& folder);

// Replaces the selection with the content of the markup, as one undoable step. The markup is UTF-8. Returns
// false when it has nothing to paste, or the document cannot be edited.
bool pasteMarkupText(CWpDocument& document, std::string_view markup);

// Its words for the cells of a sheet.
std::u16string sheetTextOfMarkup(std::string_view markup);

}  // namespace kx::html
