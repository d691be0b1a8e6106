// The folders that hold what was copied: thirty in rotation, so that the app's clipboard can still hand out
// the last ones.
#pragma once

#include <string>

namespace kx {

// Their parent, within the clipboard directory.
constexpr char kClipboardFolders[] = "/qdclip1";

// The next folder, empty and with no slash at its end. It is in the clipboard directory or, when that
// cannot be used, in the folder that the app lends for temporary files. Throws EngineError when neither can.
std::string NextClipboardDirectory();

}  // namespace kx
