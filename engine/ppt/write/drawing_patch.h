// Carries what the user has changed on a slide into the slide's own records, and leaves the rest of them byte
// for byte. What was changed is found by comparing: the slide is read once more, and both its frames and the
// page's are turned into shapes.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <vector>

#include "engine/ppt/read/source_file.h"
#include "engine/ppt/write/shapes.h"
#include "engine/ppt/write/text_patch.h"

namespace kx::ppt {

class PptDrawingRewriter {
public:
    // `asRead` are the frames that the drawing gives, and `edited` what has become of them.
    PptDrawingRewriter(CWpDocument& document, DocumentTables& tables, const PptSourceFile& source,
                       const SlidePersistEntry& entry, std::vector<CFrame*> asRead, std::vector<CFrame*> edited);

    // Either is null for that of the master.
    void setBackground(CFrame* asRead, CFrame* edited);
    bool hasOtherBackground() const { return m_newBackground.has_value(); }

    // The whole PPDrawing. Throws DamagedData where there is none that can hold the frames.
    Bytes rewriteDrawing(const art::Record* drawing);

    // Set it to have the texts of the document's outline moved into their shapes. It sets itself where one of
    // them has changed.
    bool movesOutline = false;
    // The date, footer or number of the master that the slide no longer shows as it is.
    std::set<PlaceholderType> droppedFooters;
    std::set<uint32_t> deletedShapes;

private:
    struct SourceShape {
        art::Record record;  // a group's is its OfficeArtSpgrContainer
        bool isMember = false;
        CFrame* asRead = nullptr;
        const CFrame* edited = nullptr;
    };

    void indexShapes(ByteReader group, bool areMembers, int32_t depth);
    void matchShapes();
    const SourceShape* findFrameByShapeId(const CFrame& frame) const;
    bool needsRewrite(CFrame& frame, const SourceShape& source);
    Bytes describe(CFrame& frame);
    void leaveOutFooters();
    void rewriteContainers(CStream& out, const art::Record& drawing, const art::Record& patriarch,
                           uint32_t shapesBefore);
    void rewriteGroup(CStream& out, const art::Record& patriarch);
    void writeFrame(CStream& out, CFrame& frame, bool isMember);
    void copyShape(CStream& out, const art::Record& record);
    void rewriteShape(CStream& out, const art::Record& record, const SourceShape& source, CFrame& frame,
                      bool isMember);
    PatchedText patchText(ByteReader shape, CFrame& frame, const ShapeText& before, const ShapeText& now);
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
    DocumentTables m_scratch;  // of the shapes that are only compared
    ShapeWriter m_comparer{m_document, m_scratch, std::nullopt};
    std::optional<ShapeWriter> m_writer;
    std::map<uint32_t, SourceShape> m_shapes;  // by id
    std::optional<CFrame*> m_newBackground;
};

}  // namespace kx::ppt
