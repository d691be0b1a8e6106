// The folders that hold copied content. There are thirty, used in rotation, because the app's clipboard keeps
// a history and may still paste from an earlier one.
#pragma once

#include <string>

namespace kx {

// Their parent, within the clipboard directory.
constexpr char kClipboardFolders[] = "/qdclip1";

// The next folder, empty and with no slash at its end. It is in the clipboard directory or, when that
// cannot be used, in the folder that the app lends for temporary files. Throws EngineError when neither can.
std::string NextClipboardDirectory();

}  // namespace kx
