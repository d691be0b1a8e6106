// The zip package of a note while it is written. Parts go straight into the new file, so that nothing of a
// locked note lies anywhere in the clear; the old file stays whole until the commit. Whatever fails throws
// EngineError.
#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>

#include "engine/common/stream/file.h"
#include "engine/common/xml/xml_writer.h"
#include "engine/common/zip/zip_writer.h"
#include "engine/image/codec/image_detect.h"
#include "engine/note/format/note_names.h"
#include "engine/note/note_container.h"
#include "engine/office/storage/document_properties.h"
#include "engine/ooxml/package/content_types.h"
#include "engine/ooxml/package/part_copies.h"
#include "engine/ooxml/package/relationships.h"

namespace kx {
struct PackageChart;
}

namespace kx::note {

// A picture file that becomes the cover; none without a path.
struct NewCover {
    std::string path;
    int32_t number = 0;
};

class NotePackage {
public:
    static constexpr int32_t kThumbnailPages = 4;

    // An empty password leaves it open.
    NotePackage(const std::string& path, const std::string& password);

    // `fill` may add other parts meanwhile.
    void addXmlPart(const std::string& name, std::string_view root,
                    const std::function<void(XmlWriter&)>& fill);
    void addXmlPart(const NotePart& part, const std::function<void(XmlWriter&)>& fill) {
        addXmlPart(part.name, part.root, fill);
    }
    // Answers the part's name: that of the file, unless it is taken.
    std::string addMedia(std::string_view path, CStream& bytes, ImageFormat format = kFormatUnknown);
    void addItem(const std::string& part, CStream& bytes);
    // Takes a chart of another package over with all that it leads to, and answers its part here. Throws
    // DamagedData for one that cannot be read.
    std::string copyChart(const PackageChart& chart);
    // False when its file is not there.
    bool addCover(const NewCover& cover);

    // Both answer the new relationship's id. `kind` is the last word of an office type.
    std::string relate(const std::string& source, std::string_view kind, const std::string& part);
    std::string relateExternal(const std::string& source, std::string_view kind, const std::string& path);
    // From the main part, once.
    void require(const NotePart& part);
    bool isRequired(const NotePart& part) const { return m_required.contains(part.name); }

    // `properties` are those of the file that the document came from.
    void commit(int32_t pageCount, const DocumentProperties& properties = {});

private:
    OpcRelationshipList& relationshipsOf(const std::string& source);
    void addPart(const std::string& name, const std::function<void(CStream&)>& write);
    void writeProperties(int32_t pageCount, const DocumentProperties& properties);
    void writeContentTypes();

    std::string m_path;
    FileReplacement m_file;
    ZipWriter m_zip;
    std::map<std::string, OpcRelationshipList> m_relationships;
    std::set<std::string> m_required;
    std::set<std::string> m_mediaKeys;
    std::set<ImageFormat> m_pictureFormats;
    PartCopies m_chartParts;
    int32_t m_chartPartCount = 0;
    OpcContentTypes m_otherTypes;
};

}  // namespace kx::note
