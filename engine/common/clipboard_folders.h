// The folders that hold copied content. There are thirty, used in rotation, because the app's clipboard keeps
// a history and may still paste from an earlier one.
#pragma once

#include <string>

namespace kx {

// The parent of these folders, relative to the clipboard directory.
constexpr char kClipboardFolders[] = "/qdclip1";

// Returns the path of the next folder, emptied, without a trailing slash. It is in the clipboard directory
// or, if that is not usable, in the app's folder for temporary files. Throws EngineError if neither is
// usable.
std::string NextClipboardDirectory();

}  // namespace kx
