// Writes a document as a note: its master pages and pages, then the side parts that these need.
//
// The file depends only on the document, not on its history, so a note that is opened and saved does not
// change by a single byte.
#pragma once

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/note/format/note_settings.h"
#include "engine/note/format/note_styles.h"
#include "engine/note/writer/note_package.h"
#include "engine/note/writer/note_pictures.h"

namespace kx {
class CFrame;
class CFrameList;
class CLine;
class CPage;
class CPageList;
struct CSectionBreak;
}  // namespace kx

namespace kx::note {

// Where a text is written.
struct WritePlace {
    std::string part;
    int depth = 0;  // of the frames around it

    // The place within a frame. Throws EngineError when frames are nested too deeply for a reader.
    WritePlace inner() const;
};

class TvkWriteContext {
public:
    TvkWriteContext(CWpDocument& source, const std::string& path);

    // Throws EngineError; the old file is then unchanged.
    void writePackage(const NewCover& cover);

    // ---- For the writers of lines, objects and tables

    // Both return the id, and record that the file uses it.
    int32_t useId(int32_t id);
    int32_t useField(int32_t id);
    // Its position in the drawing order, from the bottom; nothing for a frame that is not in one.
    std::optional<int32_t> rankOf(const CFrame& frame) const;
    void writeSection(XmlElementNode& line, const CSectionBreak& section);

    CWpDocument& document;
    NotePackage package;
    NotePictures pictures;
    UsedStyles styles;

private:
    void rankFrames(const CFrameList& frames);
    void writePages(const NotePart& part, const CPageList& pages);
    void writePage(XmlElementNode& body, const WritePlace& place, CPage& page, CPage& content);
    void writePageFiles(XmlElementNode& element, const std::string& source, const CPage& page);
    void writePageFile(XmlElementNode& reference, const std::string& source, const char* kind,
                       const RefString& path);
    void writeFurniture(XmlElementNode& parent, const std::string& source, const char* type,
                        const CFrame* frame);
    void writeNotes(const NotePart& part, const char* element, const std::vector<CLine*>& lines);
    void writeSideParts();
    // Stores the picture and returns the id of its relationship; empty if it cannot be stored.
    std::string relatePicture(const NotePart& part, CPictureData& picture, const std::string& name);
    void writeThumbnailsAndCover(const NewCover& cover);
    void rememberFile();

    const std::string m_path;
    TvkSettingsRecord m_settings;
    std::set<int32_t> m_fieldIds;
    std::unordered_map<const CFrame*, int32_t> m_ranks;
    std::unordered_map<const CPage*, std::vector<CFrame*>> m_looseFrames;
    std::vector<CLine*> m_footnoteLines;
    std::vector<CLine*> m_endnoteLines;
    std::map<const CFrame*, std::string> m_furnitureIds;  // of the relationships
    std::map<std::string, std::string> m_fileParts;       // by path
};

}  // namespace kx::note
