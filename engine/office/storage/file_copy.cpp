/*
 * Tells by size and time of change whether a file is still the one last seen, and copies a file in
 * pieces to a replacement that counts only from its commit.
 */
#include "engine/office/storage/file_copy.h"

#include <algorithm>

#include "engine/common/stream/file.h"
#include "engine/common/task/task.h"

namespace kx {

bool FileVersion::isOnDisk() const {
    const std::optional<FileInfo> now = m_info ? GetFileInfo(m_path) : std::nullopt;
    return now && now->size == m_info->size && now->modified == m_info->modified;
}

void CopyFileForSave(const Utf8Text& source, const Utf8Text& target) {
    constexpr size_t kBytesBetweenYields = 1 << 20;
    CFile original(source, FileMode::read);
    if (source.str() == target.str()) return;
    FileReplacement copy(target);
    // A file of 2.5 MiB takes three turns, with a yield after each.
    while (original.left() > 0) {
        copy.file().copyFrom(original, std::min(original.left(), kBytesBetweenYields));
        YieldToNextTask();
    }
    copy.commit();
}

}  // namespace kx
