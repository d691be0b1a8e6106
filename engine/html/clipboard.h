// HTML as the form in which formatted text passes between the editor and other programs.
#pragma once

#include <string>
#include <string_view>

namespace kx {
class CClipContent;
class CWpDocument;
}  // namespace kx

namespace kx::html {

// Writes the clip into the folder, as a page without a head and the files of its pictures, and answers the
// page's path. Throws EngineError when a file cannot be written.
std::string ExportClipboardHtml(const CClipContent& clip, const std::string& folder);

// One step of the history, which replaces the selection. The markup is UTF-8. False when it holds nothing to
// paste, or the document takes nothing.
bool pasteMarkupText(CWpDocument& document, std::string_view markup);

}  // namespace kx::html
