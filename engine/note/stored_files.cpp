#include "engine/note/stored_files.h"

#include "engine/common/stream/file.h"
#include "engine/ooxml/package/package.h"
#include "engine/xwp/model/document.h"

namespace kx::note {

StoredFiles& StoredFiles::of(CWpDocument& document) {
    if (!document.m_pSaveState) document.m_pSaveState = MakePart<StoredFiles>();
    return *document.m_pSaveState;
}

void StoredFiles::setPackage(std::shared_ptr<OpcPackage> package) {
    m_package = std::move(package);
    m_packageFile = FileVersion(m_package->path());
}

void StoredFiles::remember(const std::string& path, std::string part) {
    Source& source = m_sources[path];
    source.package = m_package;
    source.part = std::move(part);
}

void StoredFiles::distrust(const std::string& path) { m_sources[path].isTrusted = false; }

std::vector<std::string> StoredFiles::partPaths() const {
    std::vector<std::string> paths;
    for (const auto& [path, source] : m_sources) {
        if (!source.isTrusted && source.package) paths.push_back(path);
    }
    return paths;
}

std::unique_ptr<CStream> StoredFiles::open(const std::string& path) const {
    const auto known = m_sources.find(path);
    if (known == m_sources.end() || known->second.isTrusted) {
        const std::optional<FileInfo> info = GetFileInfo(path);
        if (info && !info->isDirectory) return std::make_unique<CFile>(path, FileMode::read);
    }
    if (known == m_sources.end() || !known->second.package) return nullptr;
    return known->second.package->openItem(known->second.part);
}

bool StoredFiles::isLost(const std::string& path) const {
    const auto known = m_sources.find(path);
    return (known == m_sources.end() || known->second.isTrusted) && !open(path);
}

}  // namespace kx::note
