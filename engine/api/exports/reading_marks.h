// The exported functions for positions in documents: the outline of a PDF, bookclips named by the user, and
// the labels of the last position in each document.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "engine/api/protocol/events_view.h"
#include "engine/api/protocol/outline_item.h"

namespace kx {

// ---- The outline; empty unless a PDF is open

int32_t VxGetPDFTOCCount(int32_t parent) noexcept;
std::vector<VxOutlineItem> VxGetPDFTOCList(int32_t parent) noexcept;

// ---- Bookclips of the open document (engine/note/bookclip_file.h). A refused call returns 0 or no value.

int32_t VxSetBookClip(const BookclipEvent& clip) noexcept;
int32_t VxGetBookClipCount(const std::string& file) noexcept;
std::optional<std::string> VxGetBookClipName(int32_t index, const std::string& file) noexcept;
void VxDeleteBookClip(const BookclipEvent& clip) noexcept;

// Copy, move or delete the bookclips in `file` when the file of their document is copied, moved or deleted.
// They return false if refused.
bool VxCopyBookclipforFile(const std::string& source, const std::string& target,
                           const std::string& file) noexcept;
bool VxMoveBookclipforFile(const std::string& source, const std::string& target,
                           const std::string& file) noexcept;
bool VxDeleteBookclipforFile(const std::string& document, const std::string& file) noexcept;

// ---- Labels

struct VxBookmarkLabel {
    std::string label;
    std::string path;  // of the document
};
// Sets the label of a document with a stored position; an empty path means the open document, an empty label
// the file name. With `storesPlace` also stores the current position of the open document. Returns false if
// no document is open.
bool VxSetBookmarkLabel(const VxBookmarkLabel& label, bool storesPlace) noexcept;
// Oldest first; empty for an index outside the list. Does not require an open document.
VxBookmarkLabel VxGetBookmarkLabel(int32_t index) noexcept;
int32_t VxGetBookmarkCount() noexcept;
// Whether a position is stored for the current version of this document.
bool VxIsSavedBookmarkInfo(const std::string& path) noexcept;

}  // namespace kx
