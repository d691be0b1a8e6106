// Files to which a document refers only by path, and which its note contains: recordings, drawing histories,
// the cover and the capture. The app may delete its own files once they have been saved, so the next save
// copies them from the last saved package.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/office/storage/file_copy.h"

namespace kx {
class CStream;
class CWpDocument;
class OpcPackage;
}  // namespace kx

namespace kx::note {

class StoredFiles {
public:
    // Created when the document has none.
    static StoredFiles& of(CWpDocument& document);

    // The file that was opened or saved last; null for none.
    const std::shared_ptr<OpcPackage>& package() const { return m_package; }
    void setPackage(std::shared_ptr<OpcPackage> package);
    // Whether that file is still at its path.
    bool isPackageOnDisk() const { return m_packageFile.isOnDisk(); }

    // Records that the package contains this file as a part.
    void remember(const std::string& path, std::string part);
    // Marks a path that came from a note's file. The file at that path is never read, since it could be any
    // file of the user.
    void distrust(const std::string& path);
    // The paths by which the app knows files of this note: those of parts in the package that was opened.
    std::vector<std::string> partPaths() const;
    // Opens the file on the disk, or else the part of a package. Null when neither exists.
    std::unique_ptr<CStream> open(const std::string& path) const;
    // Whether the app's own file is gone, and in no package. What the note's file lacks already is not lost.
    bool isLost(const std::string& path) const;

private:
    struct Source {
        std::shared_ptr<OpcPackage> package;
        std::string part;
        bool isTrusted = true;
    };

    std::shared_ptr<OpcPackage> m_package;
    FileVersion m_packageFile;
    std::map<std::string, Source> m_sources;  // by path; undoing a page's deletion may need any of them
};

}  // namespace kx::note
