// Writes the frames of a page as the shapes of a new drawing, or as new shapes of an existing one.
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/ppt/read/text_styles.h"
#include "engine/ppt/write/newer_shape.h"
#include "engine/ppt/write/shape_text.h"
#include "engine/xwp/model/slide_info.h"

namespace kx {
class CPage;
}

namespace kx::ppt {

// The contents of a shape's container.
struct PptShapeRecord : art::COfficeArtShape {
    VxRect anchor;  // master units; also for group members in slide coordinates
    PlaceholderType placeholder = PlaceholderType::none;
    bool isHalf = false;                             // one of two bodies side by side
    PlaceholderType footer = PlaceholderType::none;  // a date, footer or number in place of the master's
    std::u16string hyperlink;
    std::optional<int16_t> buildOrder;
    std::optional<TextType> textType;  // missing without a text box
    ShapeText text;
    Bytes tertiaryTable;  // the complete record
};

void WriteAnchor(CStream& out, const VxRect& anchor, bool isMember);
void WriteTextbox(CStream& out, TextType type, const ShapeText& text);

class ShapeWriter {
public:
    // Without a drawing, shapes get no ids, and can only be used for comparison.
    ShapeWriter(CWpDocument& document, DocumentTables& tables, std::optional<uint32_t> drawing)
        : m_document(document), m_tables(tables), m_drawing(drawing) {}

    // Does not set the id and the members.
    PptShapeRecord convertFrameToShape(CFrame& frame, bool isMember);
    // The complete record; empty for most shapes.
    Bytes buildTertiaryTable(CFrame& frame);
    // Includes its members. `id` is 0 for a new shape.
    void writeFrame(CStream& out, CFrame& frame, bool isMember, uint32_t id = 0);
    void writeShape(CStream& out, PptShapeRecord shape);
    // Writes the records after the group shape of a table: each cell with `writeCell`, then the borders.
    void writeTableMembers(CStream& out, CFrame& table, const std::function<void(CFrame&)>& writeCell);
    void writeBackground(CStream& out, CFrame* frame, uint32_t id);

    // The whole PPDrawing. `background` may be null.
    template <typename WriteShapes>
    void writeDrawing(CStream& out, CFrame* background, WriteShapes writeShapes) {
        const uint32_t patriarch = newShapeId(), backgroundId = newShapeId();
        writeDrawing(out, patriarch, Capture(writeShapes),
                     Capture([&](CStream& last) { writeBackground(last, background, backgroundId); }));
    }

    std::map<int32_t, int16_t> buildOrders;     // by CFrame::m_nOrderId
    std::vector<PlaceholderType> placeholders;  // those that were written

private:
    uint32_t newShapeId();
    void addNewerShape(CFrame& frame, NewerKind kind, art::CShapePropTable& table);
    void writeClientData(CStream& out, const PptShapeRecord& shape);
    void writeDrawing(CStream& out, uint32_t patriarch, const Bytes& shapes, const Bytes& background);

    CWpDocument& m_document;
    DocumentTables& m_tables;
    std::optional<uint32_t> m_drawing;
    uint32_t m_shapeCount = 0;
    uint32_t m_lastShapeId = 0;
};

}  // namespace kx::ppt
