// The folders that hold copied content. There are thirty, used in rotation, because the app's clipboard keeps
// a history and may still paste from an earlier one.
#pragma once

#include <array>
#include <cstddef>
#include <string>

namespace kx {

// The parents of these folders: in the clipboard directory, and in the app's folder for temporary files, which
// takes its place where that is not usable. Neither has to exist.
std::array<std::string, 2> ClipboardParents();

// Returns the path of the next folder, emptied, without a trailing slash. Throws EngineError if neither parent
// is usable.
std::string NextClipboardDirectory();

// Writes a new file there. Only its owner may read it: the folder is often one that all apps share. Throws
// EngineError when that fails.
void WriteClipboardFile(const std::string& path, const void* bytes, size_t size);

}  // namespace kx
