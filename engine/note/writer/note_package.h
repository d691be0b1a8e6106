// The zip package of a note that is being written. Parts are written directly to the new file, so that
// nothing of a locked note is stored unencrypted anywhere; the old file is unchanged until the commit. All
// functions throw EngineError on failure.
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
#include "engine/ooxml/package/part_name.h"
#include "engine/ooxml/package/relationships.h"

namespace kx {
struct PackageChart;
}

namespace kx::note {

// A picture file for the cover; none without a path.
struct NewCover {
    std::string path;
    int32_t number = 0;
};

class NotePackage {
public:
    static constexpr int32_t kThumbnailPages = 4;

    // With an empty password the note is not encrypted.
    NotePackage(const std::string& path, const std::string& password);

    // To be called where a part of an older file is damaged.
    void noteDamage(const char* what);
    bool isWhole() const { return m_isWhole; }

    // `fill` may add other parts.
    void addXmlPart(const std::string& name, std::string_view root,
                    const std::function<void(XmlWriter&)>& fill);
    void addXmlPart(const NotePart& part, const std::function<void(XmlWriter&)>& fill) {
        addXmlPart(part.name, part.root, fill);
    }
    // Only the media file with this path, which is the part's name in an older package, may have that name.
    void keepMediaName(const std::string& part) { m_keptNames.emplace(PartKey(part), part); }
    // Returns the part's name: that of the file, unless it is taken.
    std::string addMedia(std::string_view path, CStream& bytes, ImageFormat format = kFormatUnknown);
    // Damaged bytes are added up to the damage.
    void addItem(const std::string& part, CStream& bytes);
    // Copies a chart of another package with all its related parts, and returns the name of its new part.
    // Throws DamagedData if it cannot be read.
    std::string copyChart(const PackageChart& chart);
    // Returns false when its file is missing or no picture.
    bool addCover(const NewCover& cover);

    // Both return the id of the new relationship. `kind` is the last word of an office relationship type.
    std::string relate(const std::string& source, std::string_view kind, const std::string& part);
    std::string relateExternal(const std::string& source, std::string_view kind, const std::string& path);
    // Adds a relationship from the main part, if there is none yet.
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
    std::map<std::string, std::string> m_keptNames;  // by key
    std::set<ImageFormat> m_pictureFormats;
    PartCopies m_chartParts;
    int32_t m_chartPartCount = 0;
    OpcContentTypes m_otherTypes;
    bool m_isWhole = true;
};

}  // namespace kx::note
