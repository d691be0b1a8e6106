// What a note's file holds and its document only names: recordings, drawing histories, the cover and the
// capture. The app may delete its own files once a save has taken them, so the next save takes them from the
// note's last file.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/common/platform.h"

namespace kx {
class CStream;
class CWpDocument;
class OpcPackage;
}  // namespace kx

namespace kx::note {

class StoredFiles {
public:
    // Made when the document has none.
    static StoredFiles& of(CWpDocument& document);

    // The file that was opened or saved last; null for none.
    const std::shared_ptr<OpcPackage>& package() const { return m_package; }
    void setPackage(std::shared_ptr<OpcPackage> package);
    // Whether that file is still at its path.
    bool isPackageOnDisk() const;

    // That package has this file as a part.
    void remember(const std::string& path, std::string part);
    // A path that a note's file has named. What lies there is never taken in: it could be any file of the
    // user.
    void distrust(const std::string& path);
    // From the disk, else from a package. Null when neither has it.
    std::unique_ptr<CStream> open(const std::string& path) const;

private:
    struct Source {
        std::shared_ptr<OpcPackage> package;
        std::string part;
        bool isTrusted = true;
    };

    std::shared_ptr<OpcPackage> m_package;
    std::optional<FileInfo> m_packageInfo;
    std::map<std::string, Source> m_sources;  // by path; undoing a page's deletion may need any of them
};

}  // namespace kx::note
