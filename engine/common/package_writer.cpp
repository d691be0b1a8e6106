#include "engine/common/package_writer.h"

#include <algorithm>
#include <ctime>

#include "engine/common/errors.h"
#include "engine/common/platform.h"
#include "engine/common/zip_writer.h"
#include "engine/viewer/progress.h"

namespace kx {

CStream& PackageWriter::openPart(const std::string& name) {
    if (!m_written.isOpen()) m_written = CFile::temporary();
    endPart();
    m_parts.push_back({name, {}, m_written.getSize()});
    return m_written;
}

void PackageWriter::endPart() {
    m_written.seekToEnd();
    auto last =
        std::find_if(m_parts.rbegin(), m_parts.rend(), [](const Part& part) { return part.file.empty(); });
    if (last != m_parts.rend()) last->size = m_written.getSize() - last->start;
}

void PackageWriter::addFileEntry(const std::string& name, const std::string& path) {
    m_parts.push_back({name, path});
}

bool PackageWriter::hasPart(std::string_view name) const {
    return std::any_of(m_parts.begin(), m_parts.end(), [&](const Part& part) { return part.name == name; });
}

void PackageWriter::commit(const Utf8Text& target, const std::string& password) {
    if (m_written.isOpen()) endPart();
    FileReplacement package(target);
    ZipWriter archive(package.file(), password);
    for (const Part& part : m_parts) {
        AdvanceProgress(20 / static_cast<int32_t>(m_parts.size()));
        if (part.file.empty()) {
            StreamRange written(Borrowed(m_written), part.start, part.size);
            archive.add(part.name, written, std::time(nullptr));
        } else if (FileExists(part.file)) {
            archive.addFile(part.name, part.file);
        } else {
            throw EngineError(kErrorCannotCreateFile, "the file of " + part.name + " is missing");
        }
    }
    archive.finish();
    package.commit();
}

}  // namespace kx
