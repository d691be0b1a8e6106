// Merges the user's changes of a slide into its original records, and copies the others. Changes are detected
// by reading the slide again, converting its frames and those of the page to shapes, and comparing these.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "engine/ppt/read/source_file.h"
#include "engine/ppt/save/slide_frames.h"
#include "engine/ppt/write/shapes.h"
#include "engine/ppt/write/text_patch.h"

namespace kx::ppt {

class PptDrawingRewriter {
public:
    // `asRead` are the frames of the original drawing, `edited` the present ones.
    PptDrawingRewriter(CWpDocument& document, DocumentTables& tables, const PptSourceFile& source,
                       const SlidePersistEntry& entry, std::vector<CFrame*> asRead,
                       std::vector<CFrame*> edited);

    // Null means the background of the master.
    void setBackground(CFrame* asRead, CFrame* edited);
    bool hasOtherBackground() const { return m_newBackground.has_value(); }

    // Returns the complete PPDrawing. Throws DamagedData if the original one cannot be used.
    Bytes rewriteDrawing(const art::Record* drawing);

    // Whether the texts in the document's outline are moved into their shapes. Also set by rewriteDrawing
    // when one of them has changed.
    bool movesOutline = false;
    // The placeholders for date, footer or number of the master that the slide replaces or no longer shows.
    std::set<PlaceholderType> droppedFooters;
    std::set<uint32_t> deletedShapes;

    // What the slide's texts were like when it was read.
    TextsAsRead texts;

private:
    struct SourceShape {
        art::Record record;  // for a group, its OfficeArtSpgrContainer
        bool isMember = false;
        CFrame* asRead = nullptr;
        const CFrame* edited = nullptr;
    };

    void indexShapes(ByteReader group, bool areMembers, int32_t depth);
    void matchShapes();
    const SourceShape* findFrameByShapeId(const CFrame& frame) const;
    bool needsRewrite(CFrame& frame, const SourceShape& source);
    Bytes describe(CFrame& frame);
    bool areFootersBehind() const;
    void leaveOutFooters();
    void rewriteContainers(CStream& out, const art::Record& drawing, const art::Record& patriarch,
                           uint32_t shapesBefore);
    void rewriteGroup(CStream& out, const art::Record& patriarch);
    void writeFrame(CStream& out, CFrame& frame, bool isMember);
    void copyShape(CStream& out, const art::Record& record);
    void rewriteShape(CStream& out, const art::Record& record, const SourceShape& source, CFrame& frame,
                      bool isMember);
    PatchedText patchText(ByteReader shape, CFrame& frame, const TextChange& change);
    void rewriteClientData(CStream& out, ByteReader data, const std::u16string* hyperlink,
                           const Bytes* numbering);
    std::optional<size_t> outlineIndexOf(ByteReader shape) const;
    TextType textTypeOf(ByteReader shape) const;

    CWpDocument& m_document;
    DocumentTables& m_tables;
    const PptSourceFile& m_source;
    const SlidePersistEntry& m_entry;
    std::vector<CFrame*> m_asRead;
    std::vector<CFrame*> m_edited;
    DocumentTables m_scratch;  // for shapes that are only compared
    ShapeWriter m_comparer{m_document, m_scratch, std::nullopt};
    std::optional<ShapeWriter> m_writer;
    std::map<uint32_t, SourceShape> m_shapes;  // by id
    std::optional<CFrame*> m_newBackground;
};

}  // namespace kx::ppt
