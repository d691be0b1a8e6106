// Saving a document that has not changed: its file is copied, and so keeps what the engine does not read.
#pragma once

#include <optional>
#include <string>

#include "engine/common/platform.h"
#include "engine/common/text/utf8_text.h"

namespace kx {

// A document's file as the engine last read or wrote it. Another program may change or delete it while the
// document is open; then a copy would have other content than the document.
class FileVersion {
public:
    FileVersion() = default;  // of no file
    explicit FileVersion(std::string path) : m_path(std::move(path)), m_info(GetFileInfo(m_path)) {}

    const std::string& path() const { return m_path; }
    bool isOnDisk() const;

private:
    std::string m_path;
    std::optional<FileInfo> m_info;
};

// The target is replaced in one step, and stays as it was when anything fails. A file that is saved under its
// own name is not written. Throws EngineError. May yield.
void CopyFileForSave(const Utf8Text& source, const Utf8Text& target);

}  // namespace kx
