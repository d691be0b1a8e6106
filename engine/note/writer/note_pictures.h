// The pictures of a note that is being written. Each becomes one media part, however often it is shown.
#pragma once

#include <map>
#include <string>

#include "engine/ooxml/package/part_copies.h"
#include "engine/xwp/export/picture_export.h"

namespace kx {
class CPictureData;
}

namespace kx::note {

class NotePackage;

// All functions return the name of the part, which is empty if there is no picture.
class NotePictures {
public:
    explicit NotePictures(NotePackage& package) : m_package(package) {}

    std::string store(const ExportedPicture& picture, const std::string& path);
    // A picture that cannot be decoded is stored as it is, and one without an encoded file as a PNG.
    std::string store(CPictureData& picture, const std::string& path);
    // The same for a frame's own picture, which the caller may have exported already. A chart is drawn.
    std::string store(CPictureFrame& frame, const ExportedPicture* exported = nullptr);
    // Copies the picture as it is in the package that the frame was read from. Only if notes have its format.
    std::string takeOver(const CPictureFrame& frame);

private:
    std::string store(const SharedBytes& encoded, const std::string& path);
    std::string storeSource(CPictureFrame& frame, const std::string& path);

    NotePackage& m_package;
    std::map<ExportedPicture::Id, std::string> m_byContent;
    std::map<const void*, std::string> m_byHolder;  // a pool's entry, or a source
    PartCopies m_copies;
};

}  // namespace kx::note
