/*
 * Writes the drawing layer of each sheet: shapes, groups, charts, filter buttons and comment
 * boxes, either newly made or copied from the original file. writeSheet chooses what fits the
 * format and hands it to a SheetDrawing, which builds the whole drawing in memory and then writes
 * it in pieces, with the records of the objects in between. Clusters of shape ids, counts and
 * pictures are shared by all sheets and kept in ObjectWriter. writeDrawingGroup reports them for
 * the whole workbook, so it has to run after the last writeSheet.
 */
#include "engine/office/xls_writer/object_writer.h"

#include "engine/common/lengths.h"
#include "engine/common/numbers.h"
#include "engine/common/stream/file.h"
#include "engine/common/task/task.h"
#include "engine/common/text/wide_text.h"
#include "engine/office/art/art_reader.h"
#include "engine/office/xls/shape_codes.h"
#include "engine/office/xls_writer/chart/chart_writer.h"
#include "engine/office/xls_writer/save_state.h"
#include "engine/office/xls_writer/shape_writer.h"
#include "engine/shape/geometry/shape_item.h"
#include "engine/sheet/shapes/drawing_list.h"
#include "engine/sheet/shapes/preset_forms.h"

namespace kx::xls {

using namespace sheet;
using art::Property;
using Shape = art::COfficeArtShape;

namespace {

// Object ids are stored in 16 bits, and 0 is not given out.
constexpr size_t kMostObjects = UINT16_MAX;

// True if any row or column under the object is hidden. addObjects then writes the members of a
// group one by one.
bool HasHiddenCells(const xlsShapeBase* object) {
    const ShapeAnchor& cells = object->anchor;
    return object->sheet().rowRuns.hasHidden(cells.firstRow, cells.lastRow) ||
           object->sheet().colRuns.hasHidden(cells.firstCol, cells.lastCol);
}

// ---- [MS-ODRAW] 2.2

art::CShapePropTable TableOf(std::initializer_list<std::pair<Property, uint32_t>> properties) {
    art::CShapePropTable table;
    for (const auto& [id, value] : properties) table.addProperty(id, value);
    return table;
}

// Without a body only the header is written, as for client data and text boxes, whose content is
// in the record that follows.
void WriteAtom(CStream& out, art::RecordType type, uint8_t version, size_t instance,
               const ByteWriter& body = {}) {
    art::WriteRecord(out, type, version, static_cast<uint16_t>(instance), [&] {
        if (body.size() > 0) out.write(body.data().data(), body.size());
    });
}

// The right and bottom edges are stored, not the width and height.
ByteWriter SidesOf(const SheetRect& rect) {
    return ByteWriter().u32(rect.x).u32(rect.y).u32(rect.right()).u32(rect.bottom());
}

// [MS-XLS] 2.5.193 OfficeArtClientAnchorSheet
ByteWriter ClientAnchorOf(const xlsClientAnchor& anchor, Placement placement) {
    ByteWriter bytes;
    return bytes.u16(kAnchorFlags[static_cast<size_t>(placement)]).bytes(CornersOf(anchor).data());
}

// ---- [MS-XLS] 2.4.181 Obj

enum Subrecord : uint16_t {
    kFtEnd = 0x00,
    kFtGmo = 0x06,
    kFtCf = 0x07,
    kFtPioGrbit = 0x08,
    kFtSbs = 0x0C,
    kFtNts = 0x0D,
    kFtLbsData = 0x13,
    kFtCmo = 0x15
};

// Each part is an id, a size and that many bytes, and their order is fixed. The 18 bytes of the
// first part are the type, id and flags, 2 each, and 12 zeros.
void writeObj(BiffRecordWriter& records, ObjectType type, size_t id, uint16_t flags) {
    constexpr uint16_t kAnyPictureFormat = 0xFFFF;
    constexpr uint16_t kToTheRecordsEnd = 0x1FEE, kOfAutoFilter = 0x0301, kSimpleStyle = 2, kLinesShown = 8;
    records.beginRecord(Record::Obj).u16(kFtCmo).u16(18).u16(AtBit(0, type)).u16(id).u16(flags).zeros(12);
    if (type == ObjectType::group) records.u16(kFtGmo).u16(2).u16(0);
    if (type == ObjectType::picture)
        records.u16(kFtCf).u16(2).u16(kAnyPictureFormat).u16(kFtPioGrbit).u16(2).u16(0);
    if (type == ObjectType::comment) records.u16(kFtNts).u16(22).zeros(22);
    // The list data of a drop-down runs to the end of the record, so that type gets no end part.
    if (type != ObjectType::dropDown) return void(records.u16(kFtEnd).u16(0));
    records.u16(kFtSbs).u16(20).zeros(20).u16(kFtLbsData).u16(kToTheRecordsEnd).zeros(6);
    records.u16(kOfAutoFilter).u16(0).u16(kSimpleStyle).u16(kLinesShown).zeros(6);
}

// 2.4.329 TxO, followed by Continue records for its characters and its runs.
void writeBiffTextbox(BiffRecordWriter& records, const StyleWriter& styles, const ShapeText& shown) {
    constexpr uint32_t kLockedText = 0x0200;
    // With the closing run there are at most 1028 runs of 8 bytes, which is 8224, the most data
    // that one BIFF8 record can hold.
    constexpr size_t kRunSize = 8, kMostRuns = 1027;  // in one record
    const RefString text = shown.text.left(xlsCell::kMaxTextLength);
    std::vector<RichRun> runs;
    // The runs must cover the text from its first character, so a default run fills any gap before
    // the first one. A text of 10 characters with a single run at 4 gets runs at 0, 4 and 10, the
    // last of which only marks the end; they take 24 bytes.
    if (shown.textRuns.empty() || shown.textRuns.front().start > 0) runs.emplace_back();
    for (const RichRun& run : shown.textRuns) {
        if (run.start < text.length() && runs.size() < kMostRuns) runs.push_back(run);
    }
    runs.push_back({static_cast<uint16_t>(text.length())});

    // The record counts alignments from 1 and has room for just one of each kind, so the
    // horizontal one at index 0 stands for the whole text.
    records.beginRecord(Record::TxO)
        .u16(kLockedText | AtBit(kHorizontalAlignmentBit, static_cast<int>(shown.alignmentOf(0)) + 1) |
             AtBit(kVerticalAlignmentBit, static_cast<int>(shown.vertical) + 1));
    // The rotation is stored as its index in kTextRotations. Text turned by 180 degrees is written
    // as not rotated.
    records
        .u16(std::ranges::find(kTextRotations, shown.rotation == 180 ? 0 : shown.rotation) - kTextRotations)
        .zeros(6);
    records.u16(text.length()).u16(text.isEmpty() ? 0 : runs.size() * kRunSize).u32(0);
    // With both sizes 0 no Continue record may follow. Otherwise there are two, first the
    // characters and then the runs.
    if (text.isEmpty()) return;
    records.beginRecord(Record::Continue).writeStringBody(text.view());
    records.beginRecord(Record::Continue);
    for (const RichRun& run : runs) records.u16(run.start).u16(styles.fontNumberOf(run.font)).u32(0);
}

// The text of a note. Its fonts go into the workbook's list, which is written after the sheets.
ShapeText TextOf(const CellCommentRecord& note, xlsWorkbook& workbook) {
    ShapeText shown{note.text()};
    for (size_t start = 0; const CellCommentRun& run : note.runs) {
        // Run starts are stored in 16 bits, and writeBiffTextbox cuts the text at this same
        // length, so later runs would have no characters.
        if (start >= xlsCell::kMaxTextLength) break;
        // Each run starts from the first font of the workbook and replaces what it sets itself;
        // boldness is taken from the run in any case. A size of 9 points becomes a height of 180
        // twips.
        xlsFont font = workbook.fonts[0];
        if (!run.fontName.isEmpty()) font.name = run.fontName;
        if (run.size) font.height = ToInt(*run.size * kTwipsPerPoint);
        if (run.color && IsStandardColor(*run.color)) font.color = *run.color;
        font.bold = run.bold;
        shown.textRuns.push_back({static_cast<uint16_t>(start), workbook.addFont(font)});
        // The runs of a note have no positions, so the start is the sum of the lengths before it.
        start += run.text.length();
    }
    return shown;
}

}  // namespace

// Each corner is a column, the offset in it, a row and the offset in that. Only the far corner is
// limited to the sheet; writeSheet leaves out objects whose anchor begins beyond the last column.
ByteWriter CornersOf(const xlsClientAnchor& anchor) {
    ByteWriter bytes;
    bytes.u16(anchor.firstCol).u16(anchor.dx1).u16(anchor.firstRow).u16(anchor.dy1);
    return bytes.u16(std::min(anchor.lastCol, kLastBiffColumn))
        .u16(anchor.dx2)
        .u16(std::min(anchor.lastRow, kLastRow))
        .u16(anchor.dy2);
}

// The containers of a drawing enclose all its shapes, while the records of each object are between them. So
// the drawing is built first, together with the positions at which other records are inserted.
class ObjectWriter::SheetDrawing {
public:
    struct Comment {
        const CellCommentRecord* record;
        SourceShape* box;  // in the original file; null for a new one
        // Set by addComment and read by writeNote, which ties the note to its box.
        size_t objectId = 0;
    };

    // The owner's m_drawing must already be set for this sheet, since both the head of the drawing
    // and nextShapeId use it.
    SheetDrawing(ObjectWriter& owner, const xlsSheet& sheet) : m_owner(owner), m_sheet(sheet) {}

    // `connections` is empty, or an OfficeArtSolverContainer.
    void write(BiffRecordWriter& records, std::span<const DrawnItem> items, size_t buttonCount,
               std::span<Comment> comments, std::span<const uint8_t> connections) {
        // Copied shapes keep their object ids, so all of these are reserved before a new one is
        // given out. If the copies have 3 and 7, the first new object gets 8.
        for (const DrawnItem& item : items)
            if (item.shape) reserveObjectIds(*item.shape);
        for (const Comment& comment : comments)
            if (comment.box) reserveObjectIds(*comment.box);

        size_t idsPosition = 0;
        art::WriteContainer(m_art, art::kDgContainer, 0, [&] {
            // The shape count and the last id are known only when all shapes are written, so 8
            // zero bytes hold their place until then.
            WriteAtom(m_art, art::kFDG, 0, m_owner.m_drawing, ByteWriter().zeros(kIdsSize));
            idsPosition = m_art.tell() - kIdsSize;
            art::WriteContainer(m_art, art::kSpgrContainer, 0, [&] {
                // The patriarch is the group that contains all others and has to be the first
                // shape.
                addPatriarch();
                addItems(items);
                for (size_t index = 0; index < buttonCount; ++index) addButton(static_cast<int32_t>(index));
                for (Comment& comment : comments) addComment(comment);
            });
            if (!connections.empty()) m_art.write(connections.data(), connections.size());
        });
        // This leaves the stream position near the start. From here on the size of the drawing has
        // to come from the buffer, not from tell().
        m_art.seek(idsPosition);
        m_art << m_shapeCount << m_lastId;
        m_owner.m_shapeCount += m_shapeCount;

        size_t written = 0;
        // Writes the part of the drawing between the last position and this one. With records due
        // at 120 and 300 in a drawing of 340 bytes, the pieces have 120, 180 and 40 bytes. Two
        // interruptions can share a position, as with an object and its chart; then no empty
        // record comes between them.
        const auto writeUpTo = [&](size_t position) {
            if (position > written)
                records.beginRecord(Record::MsoDrawing)
                    .bytes(m_art.getBuffer().first(position).subspan(written));
            written = position;
        };
        // The positions must ascend. They do because each is added at the current end of the
        // drawing, in the order of writing.
        for (const auto& [position, writeRecords] : m_interruptions) {
            writeUpTo(position);
            writeRecords(records);
            YieldToNextTask();
        }
        writeUpTo(m_art.getBuffer().size());
        // By now addComment has set the object ids to which the notes refer.
        for (const Comment& comment : comments) writeNote(records, comment);
    }

private:
    static constexpr size_t kIdsSize = 8;
    using WriteRecords = std::function<void(BiffRecordWriter&)>;

    void writeShapeRecord(int32_t shapeType, uint32_t flags) {
        ++m_shapeCount;
        const uint32_t id = m_owner.nextShapeId();
        // A new id can be lower than one before it, because nextShapeId also fills clusters taken
        // over from the original file.
        m_lastId = std::max(m_lastId, id);
        WriteAtom(m_art, art::kFSP, 2, shapeType, ByteWriter().u32(id).u32(flags));
    }

    void reserveObjectIds(const SourceShape& shape) {
        for (const SourceShape::Object& object : shape.objects())
            m_lastObjectId = std::max<size_t>(m_lastObjectId, object.id);
    }

    // [MS-XLS] 2.4.179
    static void writeNote(BiffRecordWriter& records, const Comment& comment) {
        constexpr size_t kLongestAuthor = 54;
        const CellCommentRecord& note = *comment.record;
        // An author is required here, so an empty one becomes a space.
        records.beginRecord(Record::Note)
            .cell(note.cell)
            .u16(AtBit(1, note.alwaysShown))
            .u16(comment.objectId)
            .writeLongString(note.author.isEmpty() ? u" " : WStrCut(note.author.view(), kLongestAuthor))
            .u8(0);
    }

    // Copies a shape of the original file.
    void addSourceShape(SourceShape& shape) {
        // The pictures must be renumbered before the bytes are taken, since the shape refers to
        // them by their place in the picture list of the new file.
        shape.renumberPictures([&](uint32_t number) { return m_owner.copyPicture(number); });
        const size_t start = m_art.tell();
        m_art.write(shape.art().data(), shape.art().size());
        for (const SourceShape::Insertion& insertion : shape.insertions()) {
            // Insertion positions count from the start of the shape: 96 in a shape that begins at
            // 1000 becomes 1096. The function holds a reference to the insertion, so the shape
            // must stay alive until write() has run it.
            m_interruptions.emplace_back(start + insertion.position, [&](BiffRecordWriter& records) {
                for (const RawRecord& record : insertion.records)
                    records.beginRecord(record.id).bytes(record.data);
            });
        }
        // The ids stay as they are and are only counted here. There must be at least one, as max
        // needs an element.
        m_shapeCount += static_cast<uint32_t>(shape.allIds().size());
        m_lastId = std::max(m_lastId, std::ranges::max(shape.allIds()));
    }

    void writeClientData(ObjectType type, uint16_t flags) {
        WriteAtom(m_art, art::kClientData, 0, 0);
        // The id is taken when the function is created, not when it runs. So ids follow the order
        // of the drawing, and addComment can read m_lastObjectId right after this call.
        m_interruptions.emplace_back(m_art.tell(), [=, id = ++m_lastObjectId](BiffRecordWriter& records) {
            writeObj(records, type, id, flags);
        });
    }

    void writeClientTextbox(ShapeText text) {
        WriteAtom(m_art, art::kClientTextbox, 0, 0);
        // The function owns its text, so the shape it came from need not outlive this call. Font
        // numbers are looked up only when the records are written.
        m_interruptions.emplace_back(m_art.tell(), [this, text = std::move(text)](BiffRecordWriter& records) {
            writeBiffTextbox(records, m_owner.m_save.styles, text);
        });
    }

    void addPatriarch() {
        art::WriteContainer(m_art, art::kSpContainer, 0, [&] {
            WriteAtom(m_art, art::kFSPGR, 1, 0, SidesOf({}));
            writeShapeRecord(0, Shape::kGroup | Shape::kPatriarch);
        });
    }

    // Objects are gathered until a copied shape interrupts them, which keeps the stacking order
    // and still lets neighbours form a group. For A, B, a copied shape and C, addObjects gets A
    // and B, then the shape is copied, then addObjects gets C.
    void addItems(std::span<const DrawnItem> items) {
        std::vector<const xlsShapeBase*> objects;
        for (const DrawnItem& item : items) {
            if (item.object) {
                objects.push_back(item.object);
                continue;
            }
            addObjects(std::exchange(objects, {}));
            addSourceShape(*item.shape);
        }
        addObjects(objects);
    }

    // Adjacent objects from the same group are written as a group again, unless hidden cells distort them.
    void addObjects(std::span<const xlsShapeBase* const> objects) {
        while (!objects.empty()) {
            size_t count = 1;
            // Group id 0 means no group. Ids 5, 5, 0, 5 give a group of two and two single
            // objects, as only neighbours are joined.
            while (objects[0]->groupId != 0 && count < objects.size() &&
                   objects[count]->groupId == objects[0]->groupId)
                ++count;
            const auto members = objects.first(count);
            if (count > 1 && std::ranges::none_of(members, HasHiddenCells)) {
                addGroup(members);
            } else {
                for (const xlsShapeBase* object : members) writeShapeContainer(*object);
            }
            objects = objects.subspan(count);
        }
    }

    // The members of a group have coordinates in twips on the sheet, from left to right.
    void addGroup(std::span<const xlsShapeBase* const> members) {
        // The box of the group is the union of its members' boxes. It also serves as the group's
        // coordinate system, so the members can keep their positions in twips on the sheet without
        // scaling.
        SheetRect bounds = members[0]->boxInBinaryFiles();
        for (const xlsShapeBase* member : members) bounds.unionWith(member->boxInBinaryFiles());
        art::WriteContainer(m_art, art::kSpgrContainer, 0, [&] {
            art::WriteContainer(m_art, art::kSpContainer, 0, [&] {
                WriteAtom(m_art, art::kFSPGR, 1, 0, SidesOf(bounds));
                writeShapeRecord(0, Shape::kGroup | Shape::kHaveAnchor);
                WriteAtom(m_art, art::kClientAnchor, 0, 0,
                          ClientAnchorOf(twipsToAnchor(m_sheet, bounds), members[0]->anchor.placement));
                // The group itself takes a shape id and an object id besides those of its members.
                writeClientData(ObjectType::group, kObjectLocked | kObjectPrinted);
            });
            for (const xlsShapeBase* member : members) writeShapeContainer(*member, &bounds);
        });
    }

    SheetRect placeInGroup(const xlsShapeBase& member, const SheetRect& group) const {
        SheetRect box = member.boxInBinaryFiles();
        // On a sheet that runs from right to left the box is mirrored within the group. In a group
        // from 100 to 500, a box from 150 to 250 moves to 100 + 500 - 250 = 350, so its distance
        // of 50 from the left becomes 50 from the right.
        if (m_sheet.window.rightToLeft) box.x = group.x + group.right() - box.right();
        return box;
    }

    // `group` is the box of the group that it is in, or null.
    void writeShapeContainer(const xlsShapeBase& object, const SheetRect* group = nullptr) {
        // The replacement takes the same way through this method, so asBinaryArc must return
        // nothing for its own results, or this would not end.
        if (const auto arc = asBinaryArc(object)) return writeShapeContainer(*arc, group);
        const ShapePropertyWriter properties(object, m_owner.m_pictures);
        // One shape with something missing is enough to mark the whole save as truncated.
        m_owner.m_save.isTruncated |= properties.isIncomplete;
        const auto flagIf = [](bool isSet, uint32_t flag) { return isSet ? flag : 0; };
        art::WriteContainer(m_art, art::kSpContainer, 0, [&] {
            writeShapeRecord(
                properties.shapeType,
                Shape::kHaveAnchor | Shape::kHaveSpt | flagIf(group != nullptr, Shape::kChild) |
                    flagIf(object.flipHorizontal, Shape::kFlipH) |
                    flagIf(object.flipVertical, Shape::kFlipV) |
                    flagIf(IsLineType(object.kind) && object.kind != kLineShape, Shape::kConnector));
            // The properties, the anchor, the client data and the text box must follow the shape
            // record in this order.
            properties.table.serialize(m_art);
            // A member of a group is placed in the coordinates of the group, any other object by
            // the cells under its corners.
            if (group)
                WriteAtom(m_art, art::kChildAnchor, 0, 0, SidesOf(placeInGroup(object, *group)));
            else
                WriteAtom(m_art, art::kClientAnchor, 0, 0,
                          ClientAnchorOf(object.cornersInBinaryFiles(), object.anchor.placement));
            writeClientData(properties.objectType,
                            flagIf(object.locked, kObjectLocked) | flagIf(object.printable, kObjectPrinted));
            // Some programs refuse a text box that has none, even if it is empty.
            if (object.hasText() || object.getObjType() == ObjectType::text) writeClientTextbox(object.text);
            if (const auto* chart = chart::xlsChartObject::of(&object)) {
                // The chart follows the records of its object, at the same position unless
                // something was written in between. Only a pointer is kept, so the chart must live
                // until write() has finished.
                m_interruptions.emplace_back(m_art.tell(), [this, chart](BiffRecordWriter& records) {
                    WriteEmbeddedChart(records, m_owner.m_save, *chart);
                });
            }
        });
    }

    void addButton(int32_t index) {
        constexpr int32_t msosptHostControl = 201;
        constexpr uint16_t kAutomaticFill = 0x2000, kMovesWithCells = 1;
        const xlsCellRange& range = m_sheet.autoFilterInfo->filterRange;
        const int32_t row = range.firstRow, col = range.firstCol + index;
        art::WriteContainer(m_art, art::kSpContainer, 0, [&] {
            writeShapeRecord(msosptHostControl, Shape::kHaveAnchor | Shape::kHaveSpt);
            TableOf({{Property::protectionBooleans, 0x01040104},
                     {Property::textBooleans, 0x00080008},
                     {Property::lineBooleans, 0x00080000},
                     {Property::groupShapeBooleans, 0x00020000}})
                .serialize(m_art);
            // The anchor is the single cell under the button. Each 32-bit value holds a column or
            // row and, in its upper half, an offset of 0, so the layout is that of CornersOf. A
            // filter that starts in B5 gives 1, 4, 2, 5 for its first button.
            WriteAtom(m_art, art::kClientAnchor, 0, 0,
                      ByteWriter()
                          .u16(kMovesWithCells)
                          .u32(col)
                          .u32(row)
                          .u32(col + 1)
                          .u32(std::min(row + 1, kLastRow)));
            writeClientData(ObjectType::dropDown, kObjectLocked | kMadeByApplication | kAutomaticFill);
        });
    }

    void addComment(Comment& note) {
        const CellCommentRecord& comment = *note.record;
        if (note.box) {
            // The note has to refer to the id that the copied box already has. The anchor is
            // changed before the copy, so a moved or resized box is written at its new place.
            note.objectId = note.box->objects().front().id;
            note.box->setAnchor(comment.boxAnchor());
            return addSourceShape(*note.box);
        }
        const uint32_t color = comment.boxColor.value_or(kTooltipColor);
        constexpr uint16_t kAutomaticLine = 0x4000;
        art::WriteContainer(m_art, art::kSpContainer, 0, [&] {
            writeShapeRecord(kTextBoxShape, Shape::kHaveAnchor | Shape::kHaveSpt);
            // The last property hides the box unless the note is always shown. writeNote stores
            // the same choice the other way round in the Note record, so the two must change
            // together.
            TableOf({{Property::lTxid, 0},
                     {Property::textBooleans, 0x00080008},
                     {Property::fillColor, color},
                     {Property::fillBackColor, color},
                     {Property::fillBooleans, 0x00110010},
                     {Property::shadowColor, 0},
                     {Property::shadowBooleans, 0x00030003},
                     {Property::groupShapeBooleans, 0x00020000 | AtBit(1, !comment.alwaysShown)}})
                .serialize(m_art);
            WriteAtom(m_art, art::kClientAnchor, 0, 0, ClientAnchorOf(comment.boxAnchor(), Placement::free));
            writeClientData(ObjectType::comment, kObjectLocked | kObjectPrinted | kAutomaticLine);
            // This must come directly after writeClientData, which has just given out the id.
            note.objectId = m_lastObjectId;
            writeClientTextbox(TextOf(comment, m_owner.m_save.workbook));
        });
    }

    ObjectWriter& m_owner;
    const xlsSheet& m_sheet;
    CMemStream m_art;
    std::vector<std::pair<size_t, WriteRecords>> m_interruptions;  // by the size of the drawing before them
    // Includes the patriarch, the groups and the copied shapes.
    uint32_t m_shapeCount = 0;
    uint32_t m_lastId = 0;
    // The highest object id that is used or reserved on this sheet.
    size_t m_lastObjectId = 0;
};

// One button for each column of the filter, both ends included, as far as the format has columns.
// Columns 2 to 5 give 4 buttons, and 250 to 300 give 6, as the last column is 255. A range that
// begins beyond it would give a negative number, hence the 0.
int32_t FilterButtonCountOf(const xlsAutoFilter& filter) {
    if (!filter.hasFilterRange()) return 0;
    return std::max(std::min(filter.filterRange.lastCol, kLastBiffColumn) + 1 - filter.filterRange.firstCol,
                    0);
}

ObjectWriter::ObjectWriter(SaveState& save) : m_save(save) {
    if (!save.source) return;
    // The clusters must keep their order, because the place of a cluster in the list determines
    // its ids and copied shapes keep theirs. New drawings are numbered after the highest existing
    // one.
    for (const auto& [drawing, shapeCount] : save.source->idClusters()) {
        m_clusters.push_back({drawing, shapeCount});
        m_lastDrawing = std::max(m_lastDrawing, drawing);
    }
}

// An id is the place of its cluster, counted from 1, times the size of a cluster, plus the ids
// already used in it. With 1024 ids in a cluster, the third one with 5 used gives 3 * 1024 + 5 =
// 3077.
uint32_t ObjectWriter::nextShapeId() {
    const auto isFree = [&](const Cluster& cluster) {
        return cluster.drawing == m_drawing && cluster.idsUsed < kIdsPerCluster;
    };
    auto cluster = std::ranges::find_if(m_clusters, isFree);
    // A new cluster is added at the end, as anywhere else it would change the ids of those behind
    // it.
    if (cluster == m_clusters.end()) cluster = m_clusters.insert(cluster, {m_drawing, 0});
    const auto number = static_cast<uint32_t>(cluster - m_clusters.begin() + 1);
    return number * kIdsPerCluster + cluster->idsUsed++;
}

// Copies a picture of the original file.
uint32_t ObjectWriter::copyPicture(uint32_t number) {
    const DrawingGroup& pictures = m_save.source->pictures();
    // Pictures count from 1 and 0 stands for none, so a number outside the list leaves the shape
    // without a picture.
    if (number < 1 || number > pictures.pictureCount()) return 0;
    const HeapBlock record = pictures.readEntry(number - 1);
    return m_pictures.copy(art::readBlipStore(ByteReader(record.span())).front());
}

void ObjectWriter::writeSheet(BiffRecordWriter& records, const xlsSheet& sheet) {
    const size_t buttonCount = sheet.autoFilterInfo ? FilterButtonCountOf(*sheet.autoFilterInfo) : 0;
    // The ids are shared out in this order: filter buttons, comments, objects.
    size_t idCount = buttonCount;
    SourceBook* source = m_save.source.get();
    std::vector<SheetDrawing::Comment> comments;
    for (const CellCommentRecord& comment : sheet.comments.comments)
        if (comment.cell.col <= kLastBiffColumn && ++idCount <= kMostObjects)
            comments.push_back({&comment, source ? source->boxOf(sheet, comment) : nullptr});
    std::vector<const xlsShapeBase*> objects;
    for (const auto& object : xlsDrawingList::objectsOf(sheet)) {
        // An object in a group counts twice, to leave room for the id of the group. This is an
        // upper bound, since several members share one.
        idCount += object->groupId != 0 ? 2 : 1;
        if (object->anchor.firstCol <= kLastBiffColumn && idCount <= kMostObjects)
            objects.push_back(object.get());
        else
            m_save.isTruncated = true;
    }
    std::vector<DrawnItem> items;
    if (source)
        items = source->arrangeShapes(sheet, objects);
    else
        for (const xlsShapeBase* object : objects) items.push_back({object});
    // This comes before a drawing number is taken, so a sheet without objects neither uses one nor
    // counts as a drawing.
    if (buttonCount + comments.size() + items.size() == 0) return;

    const SourceShapes* shapes = source ? source->shapesOf(sheet) : nullptr;
    // The number of the original drawing is kept, as the clusters taken over from the file refer
    // to it.
    m_drawing = shapes ? shapes->drawing : ++m_lastDrawing;
    ++m_drawingCount;
    // The rules of connectors refer to shapes of the original file, which must all still exist.
    const auto isKept = [](const DrawnItem& item) { return item.shape != nullptr; };
    const bool isWhole = shapes && std::ranges::all_of(items, isKept);
    SheetDrawing(*this, sheet)
        .write(records, items, buttonCount, comments,
               isWhole ? std::span<const uint8_t>(shapes->connections) : std::span<const uint8_t>());
}

// A workbook has no delay stream: each entry contains its blip.
void ObjectWriter::writeBlipStore(CStream& out) {
    if (m_pictures.entries().empty()) return;
    art::WriteContainer(out, art::kBStoreContainer, static_cast<uint16_t>(m_pictures.entries().size()), [&] {
        // The entry is a copy, so clearing its offset does not affect the list. The old offset is
        // still needed to find the blip in m_blips.
        for (art::CBlipEntry entry : m_pictures.entries()) {
            m_blips.seek(std::exchange(entry.foDelay, 0));
            const HeapBlock blip = m_blips.readBlock(entry.size);
            // The entry only refers to the bytes of the block, so it has to be written before the
            // block is released.
            entry.embedded = blip.span();
            entry.write(out);
        }
    });
}

void ObjectWriter::writeDrawingGroup(BiffRecordWriter& records) {
    if (m_clusters.empty()) return;
    ByteWriter ids;
    // The first value lies above every id given out: with two clusters of 1024 and 7 ids used in
    // the last, it is 2055 and the highest id is 2054. The cluster count is stored as one more
    // than the entries that follow.
    ids.u32(m_clusters.size() * kIdsPerCluster + m_clusters.back().idsUsed)
        .u32(m_clusters.size() + 1)
        .u32(m_shapeCount)
        .u32(m_drawingCount);
    for (const Cluster& cluster : m_clusters) ids.u32(cluster.drawing).u32(cluster.idsUsed);

    // The group contains all pictures of the workbook, so it is built in a temporary file and not
    // in memory.
    CFile group = CFile::temporary();
    art::WriteContainer(group, art::kDggContainer, 0, [&] {
        WriteAtom(group, art::kFDGG, 0, 0, ids);
        writeBlipStore(group);
        TableOf({{Property::textBooleans, 0x00080008},
                 {Property::fillColor, 0x08000009},
                 {Property::lineColor, 0x08000040}})
            .serialize(group);
        WriteAtom(group, art::kSplitMenuColors, 0, 4,
                  ByteWriter().u32(0x0800000D).u32(0x0800000C).u32(0x08000017).u32(0x100000F7));
    });
    constexpr size_t kPieceSize = 1 << 16;
    records.beginRecord(Record::MsoDrawingGroup);
    // All pieces go into the one record begun above. Reading 64 KB at a time limits the memory in
    // use and lets other tasks run in between.
    for (group.seek(0); group.left() > 0; YieldToNextTask())
        records.bytes(group.readBlock(std::min(group.left(), kPieceSize)).span());
}

}  // namespace kx::xls
