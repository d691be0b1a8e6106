// The floating drawings of an edited file: what the user has made, changed or deleted, among those that it
// has. A shape that was changed keeps all that the document does not know of it.
#pragma once

#include <array>
#include <map>
#include <set>
#include <vector>

#include "engine/office/art/copy_records.h"
#include "engine/office/art/merge_shape.h"
#include "engine/office/doc/reader/doc_file.h"
#include "engine/office/doc/writer/writer_state.h"

namespace kx::doc {

struct ShapeLook {
    art::COfficeArtShape shape;
    art::AdjustValues adjusts;
    Fspa anchor;
    VxRect box;
    size_t memberCount = 0;
};

// A shape as it was read, and as the document has it now.
struct EditedShape {
    ShapeLook before;
    ShapeLook now;
};

// What differs between two states of a document, but for new and deleted shapes.
struct ShapeEdits {
    ShapeEdits(const DocWriterState& former, const DocWriterState& present);

    std::map<uint32_t, EditedShape> shapes;  // by spid, with the members of groups
    std::set<TextPart> restacked;            // where shapes have changed places in their stack
};

class DrawingUpdate {
public:
    // A shape with a text.
    struct TextBox {
        uint32_t spid;
        std::optional<size_t> inFile;  // its index among those of the file
    };

    // All must outlive it. Throws DamagedData. `anchors` is the main text or the headers.
    DrawingUpdate(const DocFile& file, const DocWriterState& present, const ShapeEdits& edits,
                  const std::set<uint32_t>& gone);

    uint32_t spidOf(uint32_t number) const;
    // Writes the anchor (FSPA) of a shape. `inFile` is the anchor that the file has, and empty for a new
    // shape.
    void writeAnchor(uint32_t number, ByteReader inFile, ByteWriter& out) const;
    // Sets the shapes with a text, in the order of their texts.
    void setTextBoxes(TextPart anchors, const std::vector<TextBox>& boxes);
    // The structure DggInfo. Pictures are appended to the stream "WordDocument". May yield.
    void write(CStream& out, CStream& wordDocument);

private:
    struct Drawing {
        uint16_t number = 0;
        std::optional<art::Record> record;  // an OfficeArtDgContainer
        art::Bytes own;                     // for one that the file lacks
        std::vector<PlacedShape> shapes;    // from the back to the front
        bool isRestacked = false;
        std::optional<size_t> newIds;              // the cluster that new shapes get their ids from
        std::map<uint32_t, uint32_t> textNumbers;  // what those in the file are now
    };
    // A shape among the others of its drawing.
    struct Slot {
        std::optional<art::Record> record;
        const PlacedShape* shape = nullptr;  // null for one that the document does not know
    };

    void readSource();
    void indexShapes(ByteReader group, int32_t depth);
    void takeShapes(Drawing& drawing, TextPart anchors);
    void createDrawing(Drawing& drawing);
    uint32_t newSpid(Drawing& drawing);
    PlacedShape nameShape(Drawing& drawing, PlacedShape shape);
    PlacedShape withTextNumbers(PlacedShape shape) const;

    void writeDrawing(CStream& out, const Drawing& drawing);
    std::vector<Slot> slotsOf(const Drawing& drawing, ByteReader group) const;
    void writeShape(CStream& out, const Drawing& drawing, const Slot& slot);
    void writeChanged(CStream& out, const Drawing& drawing, const PlacedShape& shape, bool isMember);
    void rewriteShape(CStream& out, const Drawing& drawing, const art::Record& own, const PlacedShape& shape,
                      bool isMember, bool isPlacedAnew);
    void copyShape(CStream& out, const Drawing& drawing, const art::Record& record) const;
    uint32_t textIdOf(const Drawing& drawing, uint32_t spid, uint32_t inFile) const;
    bool isSameInside(const PlacedShape& shape) const;
    bool hasNewText(const PlacedShape& shape) const;
    void writePictures(CStream& out, CStream& wordDocument, const std::set<uint32_t>& gone);
    uint32_t copyPicture(uint32_t foDelay, CStream& wordDocument);

    const DocFile& m_file;
    const DocWriterState& m_present;
    const ShapeEdits& m_edits;
    const std::set<uint32_t>& m_gone;
    art::COfficeArtReader m_source;
    std::optional<art::Record> m_group;          // the OfficeArtDggContainer
    std::map<uint32_t, art::Record> m_records;   // of the shapes, by spid
    std::array<Drawing, 2> m_drawings;           // of the main text, and of the headers
    std::map<uint32_t, uint32_t> m_newIds;       // by ShapeNumber
    std::map<uint32_t, CFrame*> m_frames;        // the same
    std::set<uint32_t> m_members;                // the spids of shapes in groups
    std::map<uint32_t, uint32_t> m_textNumbers;  // by spid
    std::set<uint32_t> m_newTexts;               // of these shapes, by spid
    std::optional<art::BlipStoreWriter> m_newPictures;
    std::map<uint32_t, uint32_t> m_pictures;  // where they are now, by where they were
};

}  // namespace kx::doc
