// Writes the pictures and shapes of a file. Inline ones are written to the stream "Data" immediately. The
// others are collected in two drawings, one for the main text and one for the headers.
#pragma once

#include <vector>

#include "engine/office/art/art_reader.h"
#include "engine/office/art/blip_store_writer.h"
#include "engine/office/doc/records/plex.h"
#include "engine/office/doc/records/shape_records.h"

namespace kx {
class CFrame;
class CWpDocument;
}  // namespace kx

namespace kx::doc {

struct PlacedShape {
    CFrame* frame;
    uint32_t spid;
    uint32_t textNumber = 0;  // among the text boxes of its drawing, from 1; 0 without text
    std::vector<PlacedShape> members;
};

// Whether the user has changed the frame or a member of it.
bool IsEdited(const CFrame& frame);
// The text box or note whose text a frame floats in, where the format has no place for it: it is on the page
// instead. Null for any other.
const CFrame* BoxAround(const CFrame& frame);
// The position of a floating frame, and how text flows around it. `box` is the frame's box in the file's
// coordinates.
Fspa AnchorOf(const CFrame& frame, const VxRect& box);
// What an FSPA cannot express of that.
art::CShapePropTable PositionPropertiesOf(const CWpDocument& document, const CFrame& frame);

// `part` is the main text or the headers, which must be written after the main text.
class DrawingWriter {
public:
    static constexpr uint32_t kIdsInCluster = 1024;
    static constexpr int kTextNumberShift = 16;  // in lTxid, before the index in a chain of linked boxes

    DrawingWriter(const CWpDocument& document, CStream& data) : m_document(document), m_data(data) {}

    // Both return the operand of sprmCPicLocation. A placeholder is an empty picture of the frame's size.
    uint32_t addInlinePicture(CFrame& picture);
    uint32_t addPlaceholder(const CFrame& frame);
    bool hasPictures() const { return m_inlineCount != 0; }

    uint32_t newShapeId(TextPart part);
    void addAnchor(TextPart part, Cp cp, PlacedShape shape);
    // Returns its number.
    uint32_t addTextBox(TextPart part, Cp start, uint32_t spid);

    struct TextBox {
        Cp start;
        uint32_t spid;
    };
    const std::vector<TextBox>& textBoxesOf(TextPart part) const { return drawingOf(part).textBoxes; }
    // From the back to the front.
    std::vector<const PlacedShape*> shapesOf(TextPart part) const;

    // The frame behind all text; null for a background of one colour.
    void setBackground(CFrame* frame) { m_background = frame; }

    // ---- Each writes nothing when there is nothing to write
    void writeAnchors(TextPart part, Cp end, ByteWriter& out) const;
    // `length` is that of the part with their texts, including its last paragraph mark.
    void writeTextBoxPlc(TextPart part, Cp length, ByteWriter& out) const;
    void writeTextBoxBreakPlc(TextPart part, Cp length, ByteWriter& out) const;
    // Appends the pictures to the stream "WordDocument". May yield.
    void writeDrawingGroup(CStream& out, CStream& wordDocument) const;
    // With its members. `isMember` is for one within a group.
    void writeShape(CStream& out, const PlacedShape& placed, bool isMember,
                    art::BlipStoreWriter& blips) const;

private:
    struct Drawing {
        uint32_t firstId = 0;
        uint32_t idCount = 0;  // with that of the patriarch
        std::vector<std::pair<Cp, PlacedShape>> anchors;
        std::vector<TextBox> textBoxes;
    };

    Drawing& drawingOf(TextPart part) { return part == TextPart::main ? m_main : m_header; }
    const Drawing& drawingOf(TextPart part) const { return part == TextPart::main ? m_main : m_header; }
    uint32_t writeInline(const CFrame& frame, art::COfficeArtShape shape, const art::CBlipEntry* blip);
    void writeFileIds(CStream& out) const;
    void writeDrawing(CStream& out, TextPart part, art::BlipStoreWriter& blips) const;
    void writeBackground(CStream& out, art::BlipStoreWriter& blips) const;

    const CWpDocument& m_document;
    CStream& m_data;
    CFrame* m_background = nullptr;
    uint32_t m_inlineCount = 0;
    Drawing m_main{kIdsInCluster, 2};  // its second shape is the background
    Drawing m_header;
};

}  // namespace kx::doc
