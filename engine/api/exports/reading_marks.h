// The exported functions for the places that a reader goes back to: a PDF's outline, the bookclips that the
// user names, and the labels of the places where documents were left.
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

// ---- Bookclips of the open document (engine/note/bookclip_file.h). A refused call answers 0 or nothing.

int32_t VxSetBookClip(const BookclipEvent& clip) noexcept;
int32_t VxGetBookClipCount(const std::string& file) noexcept;
std::optional<std::string> VxGetBookClipName(int32_t index, const std::string& file) noexcept;
void VxDeleteBookClip(const BookclipEvent& clip) noexcept;

// When a document's file is copied, moved or deleted, its bookclips in `file` go along. False when refused.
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
// Labels a document whose place is remembered; an empty path means the open one, an empty label its file
// name. With `storesPlace` the open document's present place is remembered under the label. Refused, with
// false, without an open document.
bool VxSetBookmarkLabel(const VxBookmarkLabel& label, bool storesPlace) noexcept;
// Oldest first; empty for an index outside the list. Needs no document.
VxBookmarkLabel VxGetBookmarkLabel(int32_t index) noexcept;
int32_t VxGetBookmarkCount() noexcept;
// Whether a place is remembered for this document as it is now.
bool VxIsSavedBookmarkInfo(const std::string& path) noexcept;

}  // namespace kx
